#pragma once

#include <charconv>
#include <concepts>
#include <iterator>
#include <string>

#include "framework/base/numbers.h"

namespace quor {

/// Returns the shortest text that reads back as the same float or double, in any locale.
std::string shortestText(std::floating_point auto number, std::same_as<std::chars_format> auto... format) {
    char text[330]; // enough for the smallest double
    return {text, std::to_chars(text, std::end(text), number, format...).ptr};
}

/// Returns the text of a number with all its digits if there are at most 13, since a user may have typed
/// them. A number with more digits was computed, and gets six.
inline String typedNumberText(double number) {
    const String typed = formatDouble(number, 'g', 13);
    return stringToDouble(typed) == number ? typed : toString(number);
}

} // namespace quor
