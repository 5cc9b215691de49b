#pragma once

#include <concepts>
#include <limits>
#include <source_location>
#include <stdexcept>
#include <string>

namespace quor {

/// A whole number did not fit the type that it was cast to. Its text names the cast. It is never logged.
class narrow_cast_error : public std::runtime_error {
  public:
    explicit narrow_cast_error(const char* cast) : std::runtime_error(std::string(cast) + " failed") {}
};

/// The value in another type, if casting it back gives the value again; otherwise throws narrow_cast_error.
/// So a floating type takes only whole numbers that it holds exactly, and 2^64 - 1 passes as the int -1.
template <typename To, std::integral From>
constexpr To narrow_cast(From value) {
    const To result = static_cast<To>(value);
    bool fits = true;
    // Rounding may have reached the first number beyond From, which must not be cast back.
    if constexpr (std::floating_point<To>)
        fits = result / 2 < static_cast<To>(std::numeric_limits<From>::max() / 2 + 1);
    if (!fits || static_cast<From>(result) != value)
        throw narrow_cast_error(std::source_location::current().function_name());
    return result;
}

} // namespace quor
