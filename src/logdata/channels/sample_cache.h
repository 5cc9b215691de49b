#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <type_traits>

#include "logdata/channels/sample_store.h"

namespace qtr {

/// The part of a SampleCache that doesn't depend on the type of its records.
class SampleCacheBase {
  public:
    /// Discards all records, and reserves room for this many. Throws like `SampleStore::reserve`.
    void reserve(uint64_t count);
    /// Discards all records, and frees their room.
    void clear();
    bool isReserved() const { return room.isReserved(); }
    bool isInFile() const { return room.isInFile(); }

    /// Returns how many consecutive records have been written, beginning with this one.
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
    /// Written ranges: the end of each by its start. Ranges that touch are merged.
    std::map<uint64_t, uint64_t> filled;
    SampleStore::Room room;
};

/// Stores computed data of samples, which may be written in any order. Many threads may read at once, but a
/// thread that writes must be the only one. Throws quor::Exceptions if its file fails.
template <class Record>
    requires std::is_trivially_copyable_v<Record>
class SampleCache : public SampleCacheBase {
  public:
    SampleCache() : SampleCacheBase(sizeof(Record)) {}

    /// Returns how many records were read. Reading ends at the first missing record.
    size_t read(uint64_t index, std::span<Record> records) const {
        return readRecords(index, records.data(), records.size());
    }
    void write(uint64_t index, std::span<const Record> records) {
        writeRecords(index, records.data(), records.size());
    }
};

} // namespace qtr
