/*
 * Reads a format text once and then writes numbers by it. The constructor takes one character
 * after the other and stops at the first error, but what it has read until then stays in effect.
 * From the digits it derives a rounding step and digit counts, which format() uses to round the
 * magnitude, pad it with zeros and add the point and the sign.
 */
#include "ecu/model/value_formatter.h"

#include <algorithm>
#include <cmath>

#include "framework/base/numbers.h"
#include "framework/base/tagged_number_text.h"

namespace quorcom {

using quor::String;
using quor::TaggedNumber;

namespace {

constexpr double largestFormatStep = 1e7;

std::string withLeadingZeros(std::string digits, size_t length) {
    if (digits.size() < length) digits.insert(0, length - digits.size(), '0');
    return digits;
}

} // namespace

ValueFormatter::ValueFormatter(const String& format) {
    const std::wstring_view text = format.view();
    const bool zeroIsDigit = text.find('.') != text.npos;
    for (size_t position = 0; position < text.size() && isWhole; ++position) {
        const wchar_t character = text[position] == '0' && zeroIsDigit ? '9' : text[position];
        if (std::wstring_view(L"XxBb").find(character) != text.npos) {
            if (position == 0) kind = character == 'X' || character == 'x' ? Kind::Hexadecimal : Kind::Binary;
            isWhole = text.size() == 1;
        } else if (character == '-') {
            isWhole = position == 0;
            alwaysSign = alwaysSign || isWhole;
        } else if (character == '.') {
            isWhole = !hasPoint;
            hasPoint = true;
        } else if (std::wstring_view(L"#905").find(character) != text.npos) {
            isWhole = hasPoint ? takeFractionDigit(character) : takeIntegerDigit(character);
        }
    }
}

bool ValueFormatter::takeIntegerDigit(wchar_t digit) {
    const bool rounds = digit == '0' || digit == '5';
    if (rounds && hasFive) return false;
    // Counting starts at the first 9, so "#9#" asks for at least two digits.
    if (digit == '9' || minIntegerDigits != 0) ++minIntegerDigits;
    // In "##0" the step becomes 10. In "#5#" the 5 makes it 5, and the digit after it makes it 50.
    if (rounds || hasFive) step *= digit == '5' ? 5 : 10;
    hasFive = hasFive || digit == '5';
    return true;
}

bool ValueFormatter::takeFractionDigit(wchar_t digit) {
    if (hasFive) return false;
    ++fractionDigits;
    hasFive = digit == '5';
    // The step counts in units of the last decimal, so "#.#5" rounds to multiples of 0.05.
    if (hasFive) step = 5;
    return true;
}

/// Returns the digits of the rounded magnitude, without the decimal point.
std::string ValueFormatter::digitsOf(const TaggedNumber& value) const {
    if (!value.isFloating()) {
        // Integers aren't converted to doubles, so that those of 64 bits keep all their digits.
        const uint64_t magnitude = value < 0 ? 0 - value.payload : value.payload;
        // No rounding is needed: in "#.#5", 7 is 700 hundredths, which is already a multiple of 5.
        if (fractionDigits > 0) return std::to_string(magnitude) + std::string(fractionDigits, '0');
        const auto unit = uint64_t(step);
        // With unit 10, 1235 becomes 1240 / 10 * 10 = 1240. If adding half a unit would overflow,
        // the calculation with doubles below is used.
        if (magnitude <= UINT64_MAX - unit / 2) return std::to_string((magnitude + unit / 2) / unit * unit);
    }
    const double magnitude = std::abs(value.toDouble());
    // In "#.5", 1.3 is 13 / 5 = 2.6 steps. This is rounded to 3 steps, which gives the digits 15.
    const double steps = std::round(magnitude * std::pow(10.0, fractionDigits) / step);
    if (std::isfinite(steps * step)) return quor::formatDouble(steps * step, 'f', 0).toUtf8();
    return quor::formatDouble(magnitude, 'f', 0).toUtf8() + std::string(fractionDigits, '0');
}

String ValueFormatter::format(const TaggedNumber& value) const {
    if (kind != Kind::Decimal) return quor::integerText(value, kind == Kind::Hexadecimal ? 16 : 2);
    if (step > largestFormatStep) return "+inf";
    if (!std::isfinite(value.toDouble())) return quor::toText(value);
    // In "#.##", 0.05 has the single digit 5. It is padded to 005, so that a digit is left before
    // the point.
    std::string text = withLeadingZeros(digitsOf(value), fractionDigits + std::max(minIntegerDigits, 1U));
    if (hasPoint) text.insert(text.size() - fractionDigits, fractionDigits > 0 ? "." : ".0");
    return String((value < 0 ? "-" : alwaysSign ? "+" : "") + text);
}

} // namespace quorcom
