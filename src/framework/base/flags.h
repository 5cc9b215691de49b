#pragma once

#include <type_traits>

namespace quor {

/// A set of an enumeration's values, each of which is one bit or several. Define `|` beside the enumeration,
/// so that it joins two values to a set:
///
///     using CellStates = quor::Flags<CellState>;
///     constexpr CellStates operator|(CellState left, CellState right) { return CellStates(left) | right; }
template <class Enum>
class Flags {
  public:
    using Bits = std::underlying_type_t<Enum>;

    constexpr Flags() = default;
    constexpr Flags(Enum flag) : value(Bits(flag)) {}

    /// True if any bit of these values is set.
    constexpr bool has(Flags wanted) const { return (value & wanted.value) != 0; }
    /// Returns the set, with these values added if the condition is true.
    constexpr Flags withIf(bool condition, Flags added) const { return condition ? *this | added : *this; }
    constexpr Bits bits() const { return value; }

    constexpr Flags& operator|=(Flags added) {
        value |= added.value;
        return *this;
    }
    friend constexpr Flags operator|(Flags left, Flags right) { return left |= right; }
    constexpr bool operator==(const Flags&) const = default;

  private:
    Bits value = 0;
};

} // namespace quor
