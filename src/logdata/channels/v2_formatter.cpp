/*
 * Formats a number by a text with printf-like directives. formatV2 copies plain characters and, at
 * each "%", lets readDirective parse the options up to the letter and converted produce the text.
 * The letter decides whether the value is read as a number, a time of day or a packed date.
 * numberField aligns and limits its text, while digitField only adds a sign and zeros.
 */
#include "logdata/channels/v2_formatter.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "framework/base/characters.h"
#include "framework/base/numbers.h"

namespace qtr {

namespace {

constexpr size_t longestV2Text = 256, longestV2Number = 32;

struct Directive {
    bool isLeftAligned = false, showsPlus = false, fillsWithZeros = false;
    uint8_t width = 0, precision = 0, fieldWidth = 0;
    char conversion = 0;
    size_t length = 0; ///< number of characters after the "%"
};

std::optional<Directive> readDirective(std::string_view text) {
    Directive directive;
    // Digits go to the number that this points to; "." and ":" redirect it. A 0 is a flag only
    // before the width has begun, so "%10v" has the width 10. Numbers wrap at 256: 300 becomes 44.
    uint8_t* number = &directive.width;
    for (const char character : text) {
        ++directive.length;
        if (quor::isAsciiLetter(character) || character == '%' || character == '{' || character == '}') {
            directive.conversion = character;
            return directive;
        }
        if (character == '<')
            directive.isLeftAligned = true;
        else if (character == '+')
            directive.showsPlus = true;
        else if (character == '.' || character == ':')
            number = character == '.' ? &directive.precision : &directive.fieldWidth;
        else if (character == '0' && number == &directive.width && *number == 0)
            directive.fillsWithZeros = true;
        else if (character >= '0' && character <= '9')
            *number = uint8_t(*number * 10 + character - '0');
        else
            break;
    }
    return std::nullopt;
}

std::string zeroFilled(const std::string& digits, size_t width) {
    // The min keeps the subtraction from wrapping when there are more digits than places.
    return std::string(width - std::min(width, digits.size()), '0') + digits;
}

std::string digitField(const Directive& directive, uint32_t number) {
    return (directive.showsPlus ? "+" : "") +
           zeroFilled(std::to_string(number), directive.fillsWithZeros ? directive.width : 0);
}

std::string finiteNumber(const Directive& directive, double value) {
    // A double has no more than 17 significant digits. One more, for rounding, still fits 64 bits.
    constexpr int mostDecimals = 17;
    const int decimals = std::min<int>(directive.precision, mostDecimals);
    const double unit = std::pow(10.0, decimals);
    double whole = std::trunc(std::abs(value));
    // Cuts after one extra digit and rounds by it. For 9.996 with two decimals this is (996 + 5) /
    // 10 = 100, a full unit, so the next lines carry it and the text is 10.00.
    uint64_t fraction = (uint64_t((std::abs(value) - whole) * unit * 10) + 5) / 10;
    if (fraction >= uint64_t(unit)) {
        fraction = 0;
        ++whole;
    }
    // Without decimals, -0.3 is shown as 0 and gets no minus; with one decimal it is -0.3.
    std::string text = value < 0 && (whole != 0 || decimals > 0) ? "-" : directive.showsPlus ? "+" : "";
    text += zeroFilled(quor::formatDouble(whole, 'f', 0).toUtf8(),
                       directive.fillsWithZeros ? directive.width : 0);
    if (decimals == 0) return text;
    return text + "." + zeroFilled(std::to_string(fraction), size_t(decimals)) +
           std::string(size_t(directive.precision - decimals), '0');
}

std::string numberField(const Directive& directive, double value) {
    const std::string text =
        (std::isfinite(value) ? finiteNumber(directive, value) : quor::formatDouble(value).toUtf8())
            .substr(0, longestV2Number);
    // The width counts only the places before the point, so "%5.1v" takes 5 + 1 + 1 = 7 and 12.3
    // gets three spaces.
    const size_t digits = directive.width + (directive.precision > 0 ? directive.precision + 1u : 0);
    const std::string gap(std::max({digits, size_t(directive.fieldWidth), text.size()}) - text.size(), ' ');
    return directive.isLeftAligned ? text + gap : gap + text;
}

std::string converted(Directive directive, double value) {
    // Clock and date parts without a width get two digits, the year four, so 5 becomes 05.
    if (directive.width == 0 && directive.conversion != 'v') {
        directive.width = directive.conversion == 'Y' ? 4 : 2;
        directive.fillsWithZeros = true;
    }
    const auto packed = uint32_t(quor::TaggedNumber(value).toInt64());
    switch (directive.conversion) {
        case 'v':
            return numberField(directive, value);
        case 'S':
            // Keeps the milliseconds as a fraction, so S can have decimals: 61500 with "%.1S"
            // gives 01.5.
            return numberField(directive, std::fmod(value / 1000, 60));
        case 'H':
            return digitField(directive, packed / 3'600'000 % 24);
        case 'h':
            // Runs from 0 to 11, so noon gives 00.
            return digitField(directive, packed / 3'600'000 % 12);
        case 'M':
            return digitField(directive, packed / 60'000 % 60);
        case 'Y':
            // The day has the low 5 bits, the month the next 4 and the year the rest: 1036485 is
            // 2024 * 512 + 6 * 32 + 5, so 5 June 2024.
            return digitField(directive, packed >> 9);
        case 'y':
            return digitField(directive, (packed >> 9) % 100);
        case 'm':
            return digitField(directive, packed >> 5 & 0xF);
        case 'd':
            return digitField(directive, packed & 0x1F);
        case '%':
        case '{':
        case '}':
            return {directive.conversion};
        default:
            return "ERR";
    }
}

} // namespace

std::string formatV2(std::string_view format, double value) {
    std::string text;
    for (size_t place = 0; place < format.size() && text.size() < longestV2Text; ++place) {
        if (format[place] == '%') {
            const std::optional<Directive> directive = readDirective(format.substr(place + 1));
            if (!directive) break;
            text += converted(*directive, value);
            // Moves from the "%" to the directive's letter; the loop then steps past it.
            place += directive->length;
        } else if (format[place] != '{' && format[place] != '}') {
            text += format[place];
        }
    }
    // The loop checks the length only between pieces, and the last one can go past the limit.
    return text.substr(0, longestV2Text);
}

} // namespace qtr
