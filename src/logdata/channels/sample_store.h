#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <mutex>
#include <vector>

#include "platform/file.h"

namespace qtr {

/// Storage for computed samples, shared by all caches. Small parts are kept in memory while there is room for
/// them. All others are in one temporary file. The file has no name, so the system deletes it when the
/// program ends. Thread-safe.
class SampleStore {
  public:
    static constexpr uint64_t mostBytesOfOneInMemory = 1 << 20;

    /// A reserved part of the store. Its destructor frees it. Many threads may read it at once, but a thread
    /// that writes must be the only one. Failures throw quor::Exceptions.
    class Room {
      public:
        Room() = default;
        Room(Room&& other) noexcept { swap(other); }
        Room& operator=(Room&& other) noexcept {
            Room(std::move(other)).swap(*this);
            return *this;
        }
        ~Room();

        bool isReserved() const { return store != nullptr; }
        bool isInFile() const { return file.isOpen(); }
        /// Reads bytes that have been written before.
        void read(uint64_t position, void* bytes, size_t count) const;
        /// Writes bytes. A part in memory grows as needed.
        void write(uint64_t position, const void* bytes, size_t count);

      private:
        friend class SampleStore;
        void swap(Room& other) noexcept;

        SampleStore* store = nullptr;
        uint64_t start = 0, size = 0;
        uint64_t unwritten = 0; ///< bytes for which the file may still need disk space
        std::vector<std::byte> memory;
        platform::File file;
    };

    explicit SampleStore(uint64_t mostBytesInMemory) : mostBytesInMemory(mostBytesInMemory) {}
    /// Returns the program's store, which may use 256 MiB of memory.
    static SampleStore& ofProgram();

    /// Reserves a part for this many bytes. Throws a quor::Exception if there is too little disk space for
    /// temporary files.
    Room reserve(uint64_t bytes);

  private:
    uint64_t takeFromFile(uint64_t bytes);
    void giveBack(const Room& room);

    const uint64_t mostBytesInMemory;
    std::mutex mutex;
    uint64_t bytesInMemory = 0;
    platform::File file; ///< open while a reserved part is in the file
    uint64_t fileSize = 0, unwritten = 0;
    /// Maps the start of each free part to its end. Parts that touch are merged.
    std::map<uint64_t, uint64_t> gaps;
};

} // namespace qtr
