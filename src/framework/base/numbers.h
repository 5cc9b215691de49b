#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "framework/base/exception.h"
#include "framework/base/string.h"

namespace quor {

/// Thrown when a text is no number, or one that doesn't fit the requested type.
class BadStringConversion : public Exception {
    using Exception::Exception;
};

/// A value for parameters named `base`. It means the base that the text itself shows (see
/// `detectNumberBase`).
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
/// The base is 2, 8, 10, 16 or `detectedBase`, for which the text must begin with the number. Returns nothing
/// for any other base, and for numbers beyond the type's range. Binary numbers have no sign and end at white
/// space, and only as many digits are read as fit the type. Floating types accept decimal numbers, and texts
/// that consist only of a word like "nan" or "inf". Truth values are "true", "t", "yes", "y", "false", "f",
/// "no", "n" in any case, or a number.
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

/// Returns the text of a number as `printf` writes it with the format letter 'f', 'e', 'E', 'g' or 'G'. Any
/// other letter counts as 'g'. A negative precision counts as 10, and removes the zeros that end the
/// fraction. The precision is limited to 128. The decimal sign is always a point.
String formatDouble(double value, char format = 'g', int precision = -1);

/// Removes the zeros that end a number's fraction, and the point if no digit follows it.
String trimTrailingZeros(const String& number);

/// Returns how many decimals a number needs. A remainder of up to 1e-7 of the last decimal's unit is ignored.
/// If the number needs more than ten, returns 15.
int countDecimalPlaces(double value);

/// Returns the nearest number with this many decimals. Halves are rounded away from zero.
double roundToDecimals(double value, int decimals);

} // namespace quor
