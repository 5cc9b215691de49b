#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <type_traits>

#include "logdata/channels/sample_store.h"

namespace qtr {

/// What a SampleCache does, whatever its records are.
class SampleCacheBase {
  public:
    /// Starts over with room for so many records. Throws as `SampleStore::reserve` does.
    void reserve(uint64_t count);
    /// Gives up the records and their room.
    void clear();
    bool isReserved() const { return room.isReserved(); }
    bool isInFile() const { return room.isInFile(); }

    /// How many records from this one on were written.
    uint64_t available(uint64_t index) const;

  protected:
    explicit SampleCacheBase(size_t recordSize) : recordSize(recordSize) {}
    SampleCacheBase(SampleCacheBase&&) = default;
    SampleCacheBase& operator=(SampleCacheBase&&) = default;

    size_t readRecords(uint64_t index, void* records, size_t count) const;
    void writeRecords(uint64_t index, const void* records, size_t count);

  private:
    void noteFilled(uint64_t first, uint64_t end);

    size_t recordSize;
    std::map<uint64_t, uint64_t> filled; ///< the ends of ranges by their starts; no two touch
    SampleStore::Room room;
};

/// What was computed for samples, written in any order. Threads may read at once; who changes it is alone.
/// Failures of its file are quor::Exceptions.
template <class Record>
    requires std::is_trivially_copyable_v<Record>
class SampleCache : public SampleCacheBase {
  public:
    SampleCache() : SampleCacheBase(sizeof(Record)) {}

    /// Answers how many there were, up to the first that is missing.
    size_t read(uint64_t index, std::span<Record> records) const {
        return readRecords(index, records.data(), records.size());
    }
    void write(uint64_t index, std::span<const Record> records) {
        writeRecords(index, records.data(), records.size());
    }
};

} // namespace qtr
