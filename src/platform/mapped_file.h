#pragma once

#include <cstddef>
#include <cstdint>

#include "platform/file.h"

namespace platform {

enum class MappingMode {
    Read,
    Write,       ///< changes reach the file
    CopyOnWrite, ///< changes stay in this view
};

/// A part of a file that is mapped into memory. If the medium is gone or full, accessing this memory ends the
/// program. So map only files on a fixed disk, with their space reserved.
class MappedView {
  public:
    /// The offset must be a multiple of the granularity, and the part must be within the file. Throws a
    /// `std::system_error` if the system refuses.
    MappedView(const File& file, std::int64_t offset, std::size_t length, MappingMode mode);
    MappedView(MappedView&& other) noexcept;
    MappedView& operator=(MappedView&& other) noexcept;
    /// Writes all changes that haven't reached the file yet.
    ~MappedView();

    std::byte* data() const { return address; }
    std::size_t size() const { return length; }

    static std::size_t granularity();

  private:
    std::byte* address;
    std::size_t length;
    bool isShared;
};

} // namespace platform
