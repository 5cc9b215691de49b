#pragma once

#include <cstddef>
#include <cstdint>
#include <vector>

#include "framework/serial/streams/file_stream.h"
#include "platform/mapped_file.h"

namespace quor {

/// A large file that is read, or written, as memory. One thread uses it at a time. Only for files on fixed
/// disks: reading what has been unplugged ends the program.
class MemoryMappedFile {
  public:
    enum class Changes { ReachTheFile, StayPrivate };

    MemoryMappedFile() = default;
    /// Throws when the file can't be opened.
    MemoryMappedFile(const String& path, FileMode mode);

    /// Closes the file held before.
    void open(const String& path, FileMode mode);
    bool isOpen() const { return file.isOpen(); }
    /// The views are gone too. Does nothing to a closed file.
    void close();

    int64_t size() const { return length; }
    /// All views are gone afterwards. The medium then has space for the whole file, so that writing to views
    /// can't fail; throws when it hasn't.
    void resize(int64_t newLength);

    /// Views a part of the file, or all from the offset on when the length is 0. The offset has to be
    /// aligned. Null when the file is shorter than that or the system refuses. Views of read-only files are
    /// read-only, unless their changes stay private.
    std::byte* map(uint64_t offset, size_t viewLength = 0, Changes changes = Changes::ReachTheFile);
    /// What was written to the view is in the file afterwards.
    void unmap(const std::byte* address);
    void unmapAll() { views.clear(); }

    /// The last aligned offset that isn't behind this one.
    static uint64_t alignOffset(uint64_t offset);
    static size_t allocationGranularity() { return platform::MappedView::granularity(); }

  private:
    platform::File file;
    bool isWritable = false;
    int64_t length = 0;
    std::vector<platform::MappedView> views;
};

} // namespace quor
