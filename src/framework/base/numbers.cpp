#include "framework/base/numbers.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <string>

#include "framework/base/characters.h"

namespace quor {

namespace {

// Removes trailing zeros of the fraction, never those of an exponent.
void trimFraction(std::string& number) {
    const size_t point = number.find('.');
    if (point == number.npos) return;
    const size_t end = std::min(number.find_first_of("eE", point), number.size());
    size_t kept = number.find_last_not_of('0', end - 1) + 1;
    if (kept == point + 1) kept = point;
    number.erase(kept, end - kept);
}

} // namespace

String formatDouble(double value, char format, int precision) {
    constexpr int mostDecimals = 128;
    const bool isFixed = format == 'f';
    const bool isScientific = format == 'e' || format == 'E';
    const auto notation = isFixed        ? std::chars_format::fixed
                          : isScientific ? std::chars_format::scientific
                                         : std::chars_format::general;
    char digits[std::numeric_limits<double>::max_exponent10 + mostDecimals + 8];
    const auto end = std::to_chars(std::begin(digits), std::end(digits), value, notation,
                                   precision < 0 ? 10 : std::min(precision, mostDecimals));
    std::string text(digits, end.ptr);
    if (precision < 0) trimFraction(text);
    if (format == 'E' || format == 'G')
        std::transform(text.begin(), text.end(), text.begin(), upperAscii<char>);
    return String(text);
}

} // namespace quor
