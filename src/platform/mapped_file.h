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

/// A part of a file as memory. Touching it ends the program when the medium is gone or full, so map only what
/// lies on a fixed disk and has its space reserved.
class MappedView {
  public:
    /// The offset is a multiple of the granularity, and the part lies within the file. Throws a
    /// `std::system_error` when the system refuses.
    MappedView(const File& file, std::int64_t offset, std::size_t length, MappingMode mode);
    MappedView(MappedView&& other) noexcept;
    MappedView& operator=(MappedView&& other) noexcept;
    /// Changes reach the file at the latest now.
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
