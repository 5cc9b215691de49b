#pragma once

#include <cstddef>
#include <cstdint>
#include <map>
#include <mutex>
#include <vector>

#include "platform/file.h"

namespace qtr {

/// Room for samples that were computed, shared by all who cache some: what is small lies in memory while
/// there is room for it, all else in one temporary file, which has no name and so goes with the program. Any
/// thread may call.
class SampleStore {
  public:
    static constexpr uint64_t mostBytesOfOneInMemory = 1 << 20;

    /// A part of it, given back when it dies. Threads may read it at once; who writes is alone. Failures are
    /// quor::Exceptions.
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
        /// Of bytes that were written.
        void read(uint64_t position, void* bytes, size_t count) const;
        /// In memory it grows as needed.
        void write(uint64_t position, const void* bytes, size_t count);

      private:
        friend class SampleStore;
        void swap(Room& other) noexcept;

        SampleStore* store = nullptr;
        uint64_t start = 0, size = 0;
        uint64_t unwritten = 0; ///< bytes for which the file may still need space
        std::vector<std::byte> memory;
        platform::File file;
    };

    explicit SampleStore(uint64_t mostBytesInMemory) : mostBytesInMemory(mostBytesInMemory) {}
    /// It has 256 MiB of memory.
    static SampleStore& ofProgram();

    /// Throws a quor::Exception when the medium of temporary files lacks the space.
    Room reserve(uint64_t bytes);

  private:
    uint64_t takeFromFile(uint64_t bytes);
    void giveBack(const Room& room);

    const uint64_t mostBytesInMemory;
    std::mutex mutex;
    uint64_t bytesInMemory = 0;
    platform::File file; ///< open while anybody has room in it
    uint64_t fileSize = 0, unwritten = 0;
    std::map<uint64_t, uint64_t> gaps; ///< the ends of free parts by their starts; no two touch
};

} // namespace qtr
