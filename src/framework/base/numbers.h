#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "framework/base/exception.h"
#include "framework/base/string.h"

namespace quor {

/// A text holds no number, or none that fits the type it was read for.
class BadStringConversion : public Exception {
    using Exception::Exception;
};

/// As a base, asks for the one that the text itself shows (`detectNumberBase`).
constexpr int detectedBase = -1;

struct NumberText {
    int base; ///< 2, 10, 16, or 0 for a text that begins no number
    std::string_view digits;
};

/// "b101" and "0b101" are binary, "$1F", "0x1F" and "1Fh" hexadecimal, and what begins with a digit or '-' is
/// decimal. The digits are those without the mark.
NumberText detectNumberBase(std::string_view text);

/// Reads a number from the beginning of a text, after white space; what follows the number is ignored. The
/// number is an int, an unsigned, int64_t, uint64_t, float, double or bool.
///
/// The base is 2, 8, 10, 16 or `detectedBase`; any other finds no number, and neither do numbers beyond the
/// type's range. Of binary digits only as many are read as the type has, without a sign. Floating types take
/// decimal numbers, and "nan", "inf" and their like when they are the whole text. Truth values are "true",
/// "t", "yes", "y", "false", "f", "no", "n" in any case, or a number.
template <typename Number>
std::optional<Number> parseNumber(std::string_view utf8, int base = 10);

/// The number that a text has to hold. An empty text gives 0, except for a truth value; any other text
/// without a number throws BadStringConversion.
template <typename Number>
Number requireNumber(const String& text, int base = 10);

/// As `parseNumber`, with an answer of the caller's for an empty text.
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

/// The text of a number as `printf` writes it with the format letter 'f', 'e', 'E', 'g' or 'G'; any other
/// letter counts as 'g'. A negative precision writes ten digits and drops the zeros that end the fraction; no
/// more than 128 are ever written. The decimal sign is always a point.
String formatDouble(double value, char format = 'g', int precision = -1);

/// A number's text without the zeros that end its fraction, and without a point that would be left last.
String trimTrailingZeros(const String& number);

/// How many decimals a number needs, to within 1e-7. One that needs more than ten has 15.
int countDecimalPlaces(double value);

/// The nearest number with so many decimals; halves are rounded away from zero.
double roundToDecimals(double value, int decimals);

} // namespace quor
