/*
 * Hands out rooms that lie either in memory, counted against a limit, or in one temporary file.
 * `reserve` takes file space from the first gap that is large enough, or else from the end of the
 * file. A room's destructor calls `giveBack`, which returns the space to the gaps or shortens the
 * file. The store's mutex guards the counters and gaps, while rooms copy their data without
 * holding it.
 */
#include "logdata/channels/sample_store.h"

#include <algorithm>
#include <cstring>
#include <system_error>
#include <utility>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "framework/services/temporary_files.h"

namespace qtr {

namespace {

constexpr uint64_t mebibyte = 1 << 20, spareSpace = 10 * mebibyte;

// `promised` counts bytes that earlier rooms reserved but may not have written, which the disk
// still reports as free. With 100 MiB free and 60 promised, the spare 10 leave 30 for a new room.
void requireSpace(const quor::String& folder, uint64_t bytes, uint64_t promised) {
    const auto space = quor::getDiskSpace(folder);
    if (!space)
        throw quor::Exception(quor::translate("Error getting free space for temp folder: %0").arg(folder));
    const uint64_t kept = spareSpace + promised;
    // The first test keeps the unsigned subtraction from wrapping.
    if (space->available >= kept && space->available - kept >= bytes) return;
    throw quor::Exception(
        quor::translate("Insufficient space in temp folder: %0, Requested: %1MB, Free: (%2MB)")
            .arg(folder)
            .arg(double(bytes) / mebibyte)
            .arg(double(space->available) / mebibyte));
}

platform::File namelessFile(const quor::String& path) {
    using enum platform::FileMode;
    platform::File file(quor::toSystemPath(path), Read | Write | Create);
    // From here on, the contents can be reached only through the open file.
    quor::deleteFile(path);
    return file;
}

} // namespace

SampleStore& SampleStore::ofProgram() {
    static SampleStore store(256 * mebibyte);
    return store;
}

SampleStore::Room SampleStore::reserve(uint64_t bytes) {
    Room room;
    const std::lock_guard lock(mutex);
    // Memory counts in full from the start, though a room's buffer grows later. Testing the single
    // size first also keeps the sum small.
    if (bytes <= mostBytesOfOneInMemory && bytesInMemory + bytes <= mostBytesInMemory) {
        bytesInMemory += bytes;
    } else {
        room.start = takeFromFile(bytes);
        room.unwritten = bytes;
        room.file = file;
        unwritten += bytes;
    }
    room.size = bytes;
    // Set last: if `takeFromFile` throws, the room has no store yet, and its destructor gives
    // nothing back.
    room.store = this;
    return room;
}

// The caller must hold the mutex.
uint64_t SampleStore::takeFromFile(uint64_t bytes) {
    const quor::String path = quor::temporaryFileName("SampleCache");
    requireSpace(quor::parentPath(path), bytes, unwritten);
    try {
        if (!file.isOpen()) file = namelessFile(path);
        const auto gap = std::ranges::find_if(
            gaps, [&](const auto& range) { return range.second - range.first >= bytes; });
        if (gap == gaps.end()) {
            // Resizing first leaves `fileSize` as it was if the disk refuses.
            file.resize(int64_t(fileSize + bytes));
            return std::exchange(fileSize, fileSize + bytes);
        }
        // Copies the bounds, because erasing invalidates the iterator. Taking 30 bytes from a gap
        // of 0 to 100 returns 0 and leaves 30 to 100.
        const auto [start, end] = *gap;
        gaps.erase(gap);
        if (end - start > bytes) gaps[start + bytes] = end;
        return start;
    } catch (const std::system_error&) {
        throw quor::Exception(
            quor::translate("Failed to create temporary cache file of %0 bytes, '%1'.").arg(bytes).arg(path));
    }
}

void SampleStore::giveBack(const Room& room) {
    const std::lock_guard lock(mutex);
    if (!room.isInFile()) {
        bytesInMemory -= room.size;
        return;
    }
    unwritten -= room.unwritten;
    uint64_t start = room.start, end = start + room.size;
    // Joins the part with its neighbours: with gaps 0 to 10 and 30 to 40, returning 10 to 30
    // leaves 0 to 40.
    const auto next = gaps.lower_bound(start);
    if (next != gaps.begin() && std::prev(next)->second == start) {
        start = std::prev(next)->first;
        gaps.erase(std::prev(next));
    }
    if (next != gaps.end() && next->first == end) {
        end = next->second;
        gaps.erase(next);
    }
    // A free part at the end shortens the file instead, so no gap ever touches `fileSize`.
    if (end != fileSize) {
        gaps[start] = end;
        return;
    }
    fileSize = start;
    try {
        // At size 0 no room is left in the file, and the next `takeFromFile` creates a new one.
        if (fileSize == 0)
            file.close();
        else
            file.resize(int64_t(fileSize));
    } catch (const std::system_error&) { // the file keeps its length
    }
}

SampleStore::Room::~Room() {
    if (store) store->giveBack(*this);
}

// Moving relies on this: the moved-from room gets a null store, so the space is given back once. A
// new member must be swapped here too.
void SampleStore::Room::swap(Room& other) noexcept {
    std::swap(store, other.store);
    std::swap(start, other.start);
    std::swap(size, other.size);
    std::swap(unwritten, other.unwritten);
    std::swap(memory, other.memory);
    std::swap(file, other.file);
}

void SampleStore::Room::read(uint64_t position, void* bytes, size_t count) const {
    if (!isInFile()) {
        std::memcpy(bytes, &memory[position], count);
        return;
    }
    int failure = EIO;
    try {
        // A short read falls through and fails with EIO.
        if (file.read(bytes, count, int64_t(start + position)) == count) return;
    } catch (const std::system_error& error) {
        failure = error.code().value();
    }
    throw quor::SystemException(quor::translate("Seek failed in SampleCache read"), failure);
}

void SampleStore::Room::write(uint64_t position, const void* bytes, size_t count) {
    const uint64_t end = position + count;
    if (!isInFile()) {
        // Doubles the buffer to save reallocations, up to the reserved size: with 1000 reserved,
        // writing up to 300 makes room for 600, and up to 700 for 1000.
        if (memory.size() < end) memory.resize(std::max(end, std::min(size, 2 * end)));
        std::memcpy(&memory[position], bytes, count);
        return;
    }
    int failure = EFBIG; // bytes after the end belong to other parts
    try {
        if (end <= size) {
            file.write(bytes, count, int64_t(start + position));
            // Stops at 0, since bytes may be written twice: with 100 unwritten, two writes of 80
            // leave 20, then 0.
            const uint64_t written = std::min<uint64_t>(unwritten, count);
            // Locked after the write, so that slow disk access doesn't hold up other rooms.
            const std::lock_guard lock(store->mutex);
            unwritten -= written;
            store->unwritten -= written;
            return;
        }
    } catch (const std::system_error& error) {
        failure = error.code().value();
    }
    throw quor::SystemException(quor::translate("Failed to seek sample cache file"), failure);
}

} // namespace qtr
