#pragma once

#include <array>
#include <cstdint>
#include <initializer_list>
#include <optional>

namespace quorcom {

/// In which order the elements of an object lie in memory.
enum class IndexMode : uint32_t { FirstVariesFastest = 0, LastVariesFastest = 1 };

/// A number for each dimension of an object: its shape, or a position in it. The position without numbers
/// means the whole object, or its first element.
class Dimensions {
  public:
    constexpr Dimensions() = default;
    Dimensions(std::initializer_list<uint32_t> numbers);

    uint32_t size() const { return count; }
    bool empty() const { return count == 0; }
    /// 0 for the dimensions that it hasn't.
    uint32_t operator[](uint32_t dimension) const { return dimension < count ? entries[dimension] : 0; }
    const uint32_t* begin() const { return entries.data(); }
    const uint32_t* end() const { return begin() + count; }
    /// Throws std::out_of_range for a fifth dimension.
    void append(uint32_t number);

    // Of a shape. All throw an Exception for an unknown mode.

    /// How many elements lie before a position; nothing for one outside. Throws an Exception for a position
    /// of more or fewer dimensions.
    std::optional<uint64_t> toOffset(const Dimensions& position, IndexMode mode) const;
    /// The position behind so many elements. A dimension without elements has the index 0.
    Dimensions offsetToAxes(uint64_t offset, IndexMode mode) const;
    /// The number of elements, or the highest number when there are more; 1 without dimensions.
    uint32_t product() const;

    bool operator==(const Dimensions&) const = default;

  private:
    uint32_t fastest(uint32_t rank, IndexMode mode) const;

    std::array<uint32_t, 4> entries{};
    uint32_t count = 0;
};

inline constexpr Dimensions defaultPosition;

} // namespace quorcom
