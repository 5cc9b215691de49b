#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "framework/serial/streams/file_stream.h"
#include "platform/mapped_file.h"

namespace quor {

/// Gives access to a large file as memory, for reading or writing. Don't use it on several threads at once.
/// Use it only for files on fixed disks: reading from a medium that was unplugged ends the program.
class MemoryMappedFile {
  public:
    enum class Changes { ReachTheFile, StayPrivate };

    MemoryMappedFile() = default;
    /// Throws if the file can't be opened.
    MemoryMappedFile(const String& path, FileMode mode);

    /// Opens a file, after closing the present one.
    void open(const String& path, FileMode mode);
    bool isOpen() const { return file.isOpen(); }
    /// Closes the file, and removes all views.
    void close();

    int64_t size() const { return length; }
    /// Sets the file's length, and removes all views. Throws if the medium has too little space, so that
    /// writing to views can't fail later.
    void resize(int64_t newLength);

    /// Returns a view of a part of the file, or of all bytes from the offset on if the length is 0. The
    /// offset has to be aligned. Throws if the file is empty. Returns null if the part can't be mapped.
    std::byte* map(uint64_t offset, size_t viewLength = 0, Changes changes = Changes::ReachTheFile);
    void unmap(const std::byte* address);
    void unmapAll() { views.clear(); }

    /// Rounds the offset down, so that `map` accepts it.
    static uint64_t alignOffset(uint64_t offset);
    static size_t allocationGranularity() { return platform::MappedView::granularity(); }

  private:
    platform::File file;
    bool isWritable = false;
    int64_t length = 0;
    std::vector<platform::MappedView> views;
};

} // namespace quor
