#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "framework/base/exception.h"
#include "framework/base/string.h"

namespace quor {

/// Thrown when a text has no number that fits the requested type.
class BadStringConversion : public Exception {
    using Exception::Exception;
};

/// Stands for the base that the text itself shows (see `detectNumberBase`).
constexpr int detectedBase = -1;

struct NumberText {
    int base; ///< 2, 10, 16, or 0 if no base was found
    std::string_view digits;
};

/// Returns the base of a number, and its digits without a mark such as "0x". "b101" and "0b101" are binary,
/// "$1F", "0x1F" and "1Fh" hexadecimal. Any other text that begins with a digit or '-' is decimal.
NumberText detectNumberBase(std::string_view text);

/// Reads the number at the beginning of a text, after white space. Ignores what follows the number. `Number`
/// is an integer type, float, double or bool.
///
/// The base is 2, 8, 10, 16 or `detectedBase`. Returns nothing for numbers beyond the type's range. Floating
/// types also accept words like "nan" and "inf". Truth values are numbers, or words like "true" and "n".
template <typename Number>
std::optional<Number> parseNumber(std::string_view utf8, int base = 10);

/// Like `parseNumber`, but throws BadStringConversion if the text has no number. An empty text gives 0,
/// unless `Number` is bool.
template <typename Number>
Number requireNumber(const String& text, int base = 10);

/// Like `parseNumber`, but returns `whenEmpty` for an empty text.
template <typename Number>
std::optional<Number> stringToNumber(const String& text, int base, std::optional<Number> whenEmpty) {
    return text.empty() ? whenEmpty : parseNumber<Number>(text.toUtf8(), base);
}
inline std::optional<int> stringToInt(const String& text, int base = 10, std::optional<int> whenEmpty = {}) {
    return stringToNumber(text, base, whenEmpty);
}
inline std::optional<unsigned> stringToUInt(const String& text, int base = 10,
                                            std::optional<unsigned> whenEmpty = {}) {
    return stringToNumber(text, base, whenEmpty);
}
inline std::optional<int64_t> stringToInt64(const String& text, int base = 10,
                                            std::optional<int64_t> whenEmpty = {}) {
    return stringToNumber(text, base, whenEmpty);
}
inline std::optional<uint64_t> stringToUInt64(const String& text, int base = 10,
                                              std::optional<uint64_t> whenEmpty = {}) {
    return stringToNumber(text, base, whenEmpty);
}
inline std::optional<double> stringToDouble(const String& text, std::optional<double> whenEmpty = {}) {
    return stringToNumber(text, 10, whenEmpty);
}
inline std::optional<float> stringToFloat(const String& text, std::optional<float> whenEmpty = {}) {
    return stringToNumber(text, 10, whenEmpty);
}
inline std::optional<bool> stringToBool(const String& text) {
    return parseNumber<bool>(text.toUtf8());
}

/// Returns a number as `printf` writes it with the format letter 'f', 'e', 'E', 'g' or 'G'. A negative
/// precision counts as 10, and removes the zeros that end the fraction. The decimal sign is always a point.
String formatDouble(double value, char format = 'g', int precision = -1);

/// Removes the zeros that end a number's fraction, and the point if no digit follows it.
String trimTrailingZeros(const String& number);

/// Returns how many decimals a number needs, or 15 if it needs more than ten. Ignores rounding errors.
int countDecimalPlaces(double value);

/// Returns the nearest number with this many decimals. Halves are rounded away from zero.
double roundToDecimals(double value, int decimals);

} // namespace quor
