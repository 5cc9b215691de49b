/*
 * Reads numbers and truth values from text, and formats and rounds doubles. parseNumber chooses
 * the route by type: words and then whole numbers for bool, decimal text and then special words
 * for floating-point types, and a given or detected base for whole numbers. A text that can't be
 * read gives an empty optional, which requireNumber turns into an exception with a message.
 * formatDouble writes with a fixed precision and, if none was asked for, lets trimTrailingZeros
 * shorten the result.
 */
#include "framework/base/numbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <limits>
#include <string>

#include "framework/base/characters.h"
#include "framework/base/hex.h"
#include "framework/base/text_range.h"
#include "framework/base/translate.h"

namespace quor {

namespace {

// The names of the types in messages.
template <typename Number>
constexpr const char* typeName = nullptr;
template <>
constexpr const char* typeName<bool> = "bool";
template <>
constexpr const char* typeName<int> = "int";
template <>
constexpr const char* typeName<unsigned> = "unsigned int";
template <>
constexpr const char* typeName<int64_t> = "__int64";
template <>
constexpr const char* typeName<uint64_t> = "unsigned __int64";
template <>
constexpr const char* typeName<float> = "float";
template <>
constexpr const char* typeName<double> = "double";

// parseDecimal wants a digit or a point after the sign, so these words are left for parseReal to
// look up. The sign is kept apart and applied with copysign, which works for NaN too.
constexpr struct {
    const char* word;
    bool isNegative;
    double magnitude;
} specialNumbers[] = {
    {"nan", false, std::numeric_limits<double>::quiet_NaN()},
    {"-nan", true, std::numeric_limits<double>::quiet_NaN()},
    {"nan(ind)", false, std::numeric_limits<double>::quiet_NaN()},
    {"-nan(ind)", true, std::numeric_limits<double>::quiet_NaN()},
    {"inf", false, std::numeric_limits<double>::infinity()},
    {"-inf", true, std::numeric_limits<double>::infinity()},
    {"+inf", false, std::numeric_limits<double>::infinity()},
};

constexpr struct {
    const char* word;
    bool value;
} truthWords[] = {
    {"true", true},   {"t", true},  {"yes", true}, {"y", true},
    {"false", false}, {"f", false}, {"no", false}, {"n", false},
};

// Must be checked before parseWhole, since std::from_chars requires a base from 2 to 36. It also
// rejects the 0 that stands for a base that wasn't detected.
bool isKnownBase(int base) {
    return base == 2 || base == 8 || base == 10 || base == 16;
}

// Removes a sign from the beginning of the text. Returns true for a minus.
bool takeSign(std::string_view& text) {
    // At most one sign is taken. In "--5" the second one stays, and reading it as an unsigned
    // number fails.
    const bool isNegative = text.starts_with('-');
    if (isNegative || text.starts_with('+')) text.remove_prefix(1);
    return isNegative;
}

template <typename Number>
std::optional<Number> parseBinary(std::string_view digits) {
    constexpr size_t mostDigits = std::numeric_limits<Number>::digits;
    const size_t end = std::find_if(digits.begin(), digits.end(), isSpace) - digits.begin();
    // Reading ends at the first space, and at 31 digits for an int or 32 for an unsigned, so the
    // shifts below can't push a bit out.
    digits = digits.substr(0, std::min(end, mostDigits));
    if (digits.empty()) return {};
    Number value = 0;
    for (const char digit : digits) {
        if (digit != '0' && digit != '1') return {};
        // "101" goes through 1 and 2 to 5.
        value = static_cast<Number>(value << 1 | digitValue(digit));
    }
    return value;
}

template <typename Number>
std::optional<Number> parseWhole(std::string_view text, int base) {
    if (base == 2) return parseBinary<Number>(text);
    const bool isNegative = takeSign(text);
    const bool hasMark = base == 16 && text.size() > 2 && text[0] == '0' && lowerAscii(text[1]) == 'x';
    // The mark is removed only if a hexadecimal digit follows. Otherwise the text is read from its
    // 0, so "0xg" gives 0.
    if (hasMark && hexDigitValue(text[2])) text.remove_prefix(2);

    uint64_t magnitude = 0;
    // Reading stops at the first character that isn't a digit of the base: "12 mm" gives 12. It
    // fails if there is no digit at all or the number exceeds 64 bits.
    if (std::from_chars(text.data(), text.data() + text.size(), magnitude, base).ec != std::errc()) return {};
    // The negative range of an int reaches one further: 2147483648 is allowed after a minus, but
    // only 2147483647 without one. For unsigned types the limit after a minus is 0, so only "-0"
    // passes.
    const uint64_t most = isNegative ? 0 - static_cast<uint64_t>(std::numeric_limits<Number>::min())
                                     : static_cast<uint64_t>(std::numeric_limits<Number>::max());
    if (magnitude > most) return {};
    // Unsigned subtraction wraps, and the cast brings it back: 5 becomes 2^64 - 5 and then the int
    // -5.
    return static_cast<Number>(isNegative ? 0 - magnitude : magnitude);
}

template <typename Number>
std::optional<Number> parseDecimal(std::string_view text) {
    const bool isNegative = takeSign(text);
    // std::from_chars would also accept another minus, "inf" and "nan". This check keeps them out,
    // and an empty text too.
    if (!isDigit(text.empty() ? 0 : text[0]) && !text.starts_with('.')) return {};
    Number value = 0;
    const char* const end = text.data() + text.size();
    std::errc error = std::from_chars(text.data(), end, value).ec;
    // std::from_chars reports the same error for both ends of the range, so the text is read again
    // with a wider type.
    if (error == std::errc::result_out_of_range) {
        // A number that is too large is an error. One that is too small becomes 0.
        long double wide = std::numeric_limits<long double>::infinity();
        const auto [last, wideError] = std::from_chars(text.data(), end, wide);
        // The leading sign is already gone, so a minus within the number belongs to its exponent.
        const bool hasNegativeExponent = std::find(text.data(), last, '-') != last;
        // As a float, "1e-50" is below 1 when read wide, so the value stays 0, while "1e50"
        // remains an error. If even the wide type can't hold the number, the sign of the exponent
        // decides.
        if (wideError == std::errc() ? wide < 1 : hasNegativeExponent) error = {};
    }
    if (error != std::errc()) return {};
    return isNegative ? -value : value;
}

template <typename Number>
std::optional<Number> parseReal(std::string_view text) {
    if (const auto value = parseDecimal<Number>(trimmedLeft(text))) return value;
    const std::string word = lower(text);
    for (const auto& special : specialNumbers)
        if (word == special.word)
            return static_cast<Number>(std::copysign(special.magnitude, special.isNegative ? -1 : 1));
    return {};
}

std::optional<bool> parseTruth(std::string_view text) {
    const std::string word = lower(trimmed(text));
    for (const auto& truth : truthWords)
        if (word == truth.word) return truth.value;
    // Text that isn't a known word may still be a whole number: "0" is false and "1" is true.
    const std::optional<int> number = parseNumber<int>(text);
    if (!number) return {};
    return *number != 0;
}

} // namespace

// The marks are tested before plain decimals, because "0x1F" and "12h" start with a digit as well.
// "12h" gives base 16 and "12", which is 18. Base 8 is never detected, so "017" is the decimal 17.
NumberText detectNumberBase(std::string_view text) {
    const auto isBinary = [&](size_t mark) {
        // A 'b' counts as a mark only before a binary digit. So "b5h" isn't binary and is read as
        // hexadecimal B5.
        return text.size() > mark + 1 && lowerAscii(text[mark]) == 'b' &&
               (text[mark + 1] == '0' || text[mark + 1] == '1');
    };
    if (isBinary(0)) return {2, text.substr(1)};
    if (text.starts_with('0') && isBinary(1)) return {2, text.substr(2)};
    if (text.starts_with('$')) return {16, text.substr(1)};
    if (text.starts_with("0x") || text.starts_with("0X")) return {16, text.substr(2)};
    if (text.ends_with('h')) return {16, text.substr(0, text.size() - 1)};
    if (!text.empty() && (isDigit(text[0]) || text[0] == '-')) return {10, text};
    return {0, {}};
}

template <typename Number>
std::optional<Number> parseNumber(std::string_view utf8, int base) {
    if constexpr (std::same_as<Number, bool>) {
        return parseTruth(utf8);
    } else if constexpr (std::floating_point<Number>) {
        return parseReal<Number>(utf8);
    } else {
        const NumberText number = base == detectedBase ? detectNumberBase(utf8) : NumberText{base, utf8};
        if (!isKnownBase(number.base)) return {};
        // Spaces are removed after the mark is cut off, so they may also stand between the mark
        // and the digits.
        return parseWhole<Number>(trimmedLeft(number.digits), number.base);
    }
}

template <typename Number>
Number requireNumber(const String& text, int base) {
    // Empty text counts as 0 for numbers. For bool it goes on to the parser, which finds no value,
    // and so it throws.
    if (text.empty() && !std::same_as<Number, bool>) return {};
    const std::string utf8 = text.toUtf8();
    if (const auto number = parseNumber<Number>(utf8, base)) return *number;

    // parseNumber doesn't tell why it failed. The base is worked out again only to choose the
    // message.
    const int knownBase = base == detectedBase ? detectNumberBase(utf8).base : base;
    if (std::integral<Number> && !std::same_as<Number, bool> && !isKnownBase(knownBase))
        throw BadStringConversion(
            translate("Unknown base (%1) for conversion of \"%2\"").arg(knownBase).arg(text));
    throw BadStringConversion(translate("Converting: \"%1\" to type: %2").arg(text).arg(typeName<Number>));
}

// The template bodies are in this source file, so other files can link only to the types listed
// here and below. Another type needs its own line.
template std::optional<bool> parseNumber(std::string_view, int);
template std::optional<int> parseNumber(std::string_view, int);
template std::optional<unsigned> parseNumber(std::string_view, int);
template std::optional<uint16_t> parseNumber(std::string_view, int);
template std::optional<int64_t> parseNumber(std::string_view, int);
template std::optional<uint64_t> parseNumber(std::string_view, int);
template std::optional<float> parseNumber(std::string_view, int);
template std::optional<double> parseNumber(std::string_view, int);

template bool requireNumber(const String&, int);
template int requireNumber(const String&, int);
template unsigned requireNumber(const String&, int);
template uint16_t requireNumber(const String&, int);
template int64_t requireNumber(const String&, int);
template uint64_t requireNumber(const String&, int);
template float requireNumber(const String&, int);
template double requireNumber(const String&, int);

String formatDouble(double value, char format, int precision) {
    constexpr int mostDecimals = 128;
    const bool isScientific = format == 'e' || format == 'E';
    const auto notation = format == 'f'  ? std::chars_format::fixed
                          : isScientific ? std::chars_format::scientific
                                         : std::chars_format::general;
    // The longest fixed text has a sign, 309 digits, a point and 128 decimals. These 439
    // characters fit into the 308 + 128 + 8 = 444 here, so the conversion can't run out of space.
    char digits[std::numeric_limits<double>::max_exponent10 + mostDecimals + 8];
    const auto end = std::to_chars(std::begin(digits), std::end(digits), value, notation,
                                   precision < 0 ? 10 : std::min(precision, mostDecimals));
    // std::to_chars writes lower-case letters, so the exponent mark is raised afterwards.
    if (format == 'E' || format == 'G') std::transform(digits, end.ptr, digits, upperAscii<char>);
    const String text(std::string_view(digits, end.ptr - digits));
    return precision < 0 ? trimTrailingZeros(text) : text;
}

String trimTrailingZeros(const String& number) {
    const std::wstring_view text = number.view();
    const size_t point = text.find(L'.');
    if (point == text.npos) return number;
    // Zeros in the exponent stay.
    const size_t fractionEnd = std::min(text.find_first_of(L"eE", point), text.size());
    // In "1.500e+10" the last kept digit is the 5, and the exponent is appended again: "1.5e+10".
    // The search stops at the point at the latest.
    size_t kept = text.find_last_not_of(L'0', fractionEnd - 1) + 1;
    // With no decimals left, the point goes too: "2.000" becomes "2".
    if (kept == point + 1) kept = point;
    String trimmedNumber(text.substr(0, kept));
    trimmedNumber.append(text.data() + fractionEnd, text.size() - fractionEnd);
    return trimmedNumber;
}

int countDecimalPlaces(double value) {
    constexpr double precision = 1e-7;
    constexpr int mostCounted = 10;
    constexpr int endless = 15;
    if (!std::isfinite(value)) return 0;
    // The value is multiplied by 10 until it is nearly whole: 0.25, 2.5 and 25 give 2 places. The
    // tolerance absorbs binary rounding errors. A third never gets there and gives 15.
    double shifted = value;
    for (int places = 0; places <= mostCounted; ++places, shifted *= 10)
        if (std::abs(shifted - std::round(shifted)) <= precision) return places;
    return endless;
}

// Halves are rounded away from zero. Negative counts round before the point: 1234 with -2 is
// scaled to 12.34, rounded to 12 and scaled back to 1200.
double roundToDecimals(double value, int decimals) {
    const double scale = std::pow(10.0, decimals);
    const double scaled = value * scale;
    // A number that is too large to be scaled has no decimals.
    return std::isfinite(scaled) ? std::round(scaled) / scale : value;
}

} // namespace quor
