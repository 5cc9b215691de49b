#pragma once

#include <charconv>
#include <concepts>
#include <iterator>
#include <string>

#include "framework/base/numbers.h"

namespace quor {

/// The shortest text that reads back as the same float or double, in any locale: in the format that is given,
/// or else with an exponent where that is shorter.
std::string shortestText(std::floating_point auto number, std::same_as<std::chars_format> auto... format) {
    char text[330]; // the smallest double, written out
    return {text, std::to_chars(text, std::end(text), number, format...).ptr};
}

/// With all the digits that somebody may have typed, 13 at most. One that was computed has six.
inline String typedNumberText(double number) {
    const String typed = formatDouble(number, 'g', 13);
    return stringToDouble(typed) == number ? typed : toString(number);
}

} // namespace quor
