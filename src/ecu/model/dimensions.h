#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <optional>

namespace quorcom {

/// The order of an object's elements in memory.
enum class IndexMode : uint32_t { FirstVariesFastest = 0, LastVariesFastest = 1 };

/// One number for each dimension of an object: either its shape, or a position in it. An empty position
/// stands for the whole object, or for its first element.
class Dimensions {
  public:
    constexpr Dimensions() = default;
    Dimensions(std::initializer_list<uint32_t> numbers);

    uint32_t size() const { return count; }
    bool empty() const { return count == 0; }
    /// Returns 0 if there is no such dimension.
    uint32_t operator[](uint32_t dimension) const { return dimension < count ? entries[dimension] : 0; }
    const uint32_t* begin() const { return entries.data(); }
    const uint32_t* end() const { return begin() + count; }
    /// Throws std::out_of_range for a fifth dimension.
    void append(uint32_t number);

    // The following functions are for shapes.

    /// Returns how many elements are before a position, or nothing if the position is outside the shape.
    /// Throws an Exception if the numbers of dimensions differ.
    std::optional<uint64_t> toOffset(const Dimensions& position, IndexMode mode) const;
    /// Returns the position that has `offset` elements before it.
    Dimensions offsetToAxes(uint64_t offset, IndexMode mode) const;
    /// Returns the number of elements, but at most UINT32_MAX. It is 1 without dimensions.
    uint32_t product() const;

    bool operator==(const Dimensions&) const = default;

  private:
    uint32_t fastest(uint32_t rank, IndexMode mode) const;

    std::array<uint32_t, 4> entries{};
    uint32_t count = 0;
};

inline constexpr Dimensions defaultPosition;

} // namespace quorcom
