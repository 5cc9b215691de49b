/*
 * Hands out places for records from blocks of 128 and threads the list of free places through the
 * places themselves, so that make() and release() only touch its head.
 */
#pragma once

#include <cstddef>
#include <memory>
#include <new>
#include <utility>
#include <vector>

namespace Velmora5 {

/// Allocates records of one type in blocks. A record never moves. All records must have been released before
/// the pool is destroyed.
template <typename Record>
class RecordPool {
  public:
    RecordPool() = default;
    RecordPool(const RecordPool&) = delete;
    RecordPool& operator=(const RecordPool&) = delete;

    template <typename... Arguments>
    Record& make(Arguments&&... arguments) {
        if (!firstFree) addBlock();
        Place* place = firstFree;
        Place* next = place->next;
        // The list advances only after this, so a constructor that throws leaves the place free.
        // The next place must be read before, as the record overwrites it.
        Record* record = new (place->bytes) Record(std::forward<Arguments>(arguments)...);
        firstFree = next;
        return *record;
    }

    void release(Record& record) noexcept {
        record.~Record();
        firstFree = new (static_cast<void*>(&record)) Place{firstFree};
    }

  private:
    union Place {
        Place* next;
        alignas(Record) std::byte bytes[sizeof(Record)];
    };

    void addBlock() {
        constexpr size_t size = 128;
        Place* block = blocks.emplace_back(std::make_unique_for_overwrite<Place[]>(size)).get();
        // Goes backwards so that places are handed out from the block's start.
        for (size_t at = size; at-- > 0;) firstFree = new (block + at) Place{firstFree};
    }

    std::vector<std::unique_ptr<Place[]>> blocks;
    Place* firstFree = nullptr;
};

} // namespace Velmora5
