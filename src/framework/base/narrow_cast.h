#pragma once

#include <concepts>
#include <limits>
#include <source_location>
#include <stdexcept>
#include <string>

namespace quor {

/// Thrown when a whole number doesn't fit the type to which it is cast.
class narrow_cast_error : public std::runtime_error {
  public:
    explicit narrow_cast_error(const char* cast) : std::runtime_error(std::string(cast) + " failed") {}
};

/// Casts a value to another type. Throws narrow_cast_error unless casting it back gives the same value. A
/// change of the sign isn't noticed: 2^64 - 1 becomes the int -1.
template <typename To, std::integral From>
constexpr To narrow_cast(From value) {
    const To result = static_cast<To>(value);
    bool fits = true;
    // Rounding may lead beyond the range of From. Such a number must not be cast back.
    if constexpr (std::floating_point<To>)
        fits = result / 2 < static_cast<To>(std::numeric_limits<From>::max() / 2 + 1);
    if (!fits || static_cast<From>(result) != value)
        throw narrow_cast_error(std::source_location::current().function_name());
    return result;
}

} // namespace quor
