#pragma once

#include <charconv>
#include <concepts>
#include <iterator>
#include <string>

#include "framework/base/numbers.h"

namespace quor {

/// Returns the shortest text that reads back as the same float or double, in any locale. Without a format, it
/// has an exponent where that is shorter.
std::string shortestText(std::floating_point auto number, std::same_as<std::chars_format> auto... format) {
    char text[330]; // the smallest double, written out
    return {text, std::to_chars(text, std::end(text), number, format...).ptr};
}

/// Returns a number with all the digits that a user may have typed, up to 13. If it has more, it was
/// computed, and gets six.
inline String typedNumberText(double number) {
    const String typed = formatDouble(number, 'g', 13);
    return stringToDouble(typed) == number ? typed : toString(number);
}

} // namespace quor
