#pragma once

#include <map>
#include <memory>
#include <vector>

namespace quorcom::edx {

/// Records with an `id`, in the order in which they were first declared.
template <class Record>
class RecordList {
  public:
    using Id = decltype(Record::id);

    auto begin() const { return records.begin(); }
    auto end() const { return records.end(); }
    size_t size() const { return records.size(); }
    Record& operator[](size_t index) const { return *records[index]; }
    /// Returns null if there is no record with this id.
    Record* find(const Id& id) const {
        const auto found = byId.find(id);
        return found == byId.end() ? nullptr : found->second;
    }
    Record& findOrAdd(const Id& id) {
        if (Record* const known = find(id)) return *known;
        Record& added = *records.emplace_back(std::make_shared<Record>());
        added.id = id;
        byId.emplace(id, &added);
        return added;
    }

  private:
    std::vector<std::shared_ptr<Record>> records;
    std::map<Id, Record*> byId;
};

} // namespace quorcom::edx
