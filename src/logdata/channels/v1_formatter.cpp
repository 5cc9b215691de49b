/*
 * Parses a display picture once, in the constructor, and then formats values by the fields this
 * has set. read takes one character and hands digits and clock letters on to readDigit and
 * readClockLetter; the first error ends the parsing and makes format fall back to seven digits.
 * Otherwise format chooses by kind: whole numbers are rounded in integers, fractions in steps of
 * their last decimal, and clock values are unpacked byte by byte.
 */
#include "logdata/channels/v1_formatter.h"

#include <algorithm>
#include <bitset>
#include <cinttypes>
#include <cmath>

#include "framework/base/characters.h"
#include "framework/base/format_text.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"

namespace qtr {

namespace {

constexpr const char* unexpectedCharacter = "Unexpected character '%0'";
constexpr const char* onlyAtStart = "'%0' may only be placed at the start of the format text";
constexpr const char* roundedAlready = "Rounding mode already specified before '%0'";
constexpr const char* pointAlready = "'%0': floating point already specified earlier in the format text";

struct StatusLabel {
    wchar_t letter;
    const char* text;
};
constexpr StatusLabel statusLabels[] = {
    {'V', "Version x.xx"}, {'S', "Serial number 25xxx"},     {'L', "Logging status"},
    {'D', "CANDrv x.xx"},  {'N', "Network 255.255.255.255"}, {'F', "FRAM OK"},
    {'U', "Used: 0 Hrs"},  {'R', "Reset Count: XXXXXX"},     {'C', "Current File Name"},
    {'A', "fps:20"},       {'P', "CPU: 132, BUS: 396 MHz"},
};

constexpr const char* shortMonths[] = {"???", "Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                       "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};

} // namespace

V1Formatter::V1Formatter(const quor::String& picture) {
    int column = 0;
    for (const wchar_t character : picture.view()) {
        ++column;
        if (const char* const message = read(character, column == 1)) {
            const quor::String reason = quor::translate(message).arg(character);
            problem = quor::translate("Error at column %0: %1.").arg(column).arg(reason);
            return;
        }
        // A status letter, X or B settles the format, so the rest of the picture isn't read.
        // Digits and clock letters may go on.
        if (kind != Kind::Number && kind != Kind::Clock) return;
    }
}

const char* V1Formatter::read(wchar_t character, bool isFirst) {
    const wchar_t letter = quor::upperAscii(character);
    const auto* const status = std::ranges::find(statusLabels, letter, &StatusLabel::letter);
    // Tested before the switch, because S and F are clock letters too: "VS" is the serial number,
    // "S" alone the seconds.
    if (mayBeLabel && status != std::end(statusLabels)) {
        kind = Kind::Label;
        label = status->text;
        return nullptr;
    }
    switch (letter) {
        case '-':
            showsPlus = true;
            return isFirst ? nullptr : onlyAtStart;
        case 'X':
        case 'B':
            kind = letter == 'X' ? Kind::Hexadecimal : Kind::Binary;
            return isFirst ? nullptr : onlyAtStart;
        case 'V':
            mayBeLabel = isFirst;
            return nullptr;
        case '.':
            if (std::exchange(hasPoint, true)) return pointAlready;
            // Once whole numbers are rounded there can be no decimals: "#0.#" is an error.
            return isRounded ? roundedAlready : nullptr;
        case '#':
        case '9':
        case '0':
        case '5':
            return readDigit(letter);
        default:
            // Gets the character as typed, since H and h differ.
            return readClockLetter(character) ? nullptr : unexpectedCharacter;
    }
}

const char* V1Formatter::readDigit(wchar_t digit) {
    const bool rounds = digit == '0' || digit == '5';
    // A picture has at most one rounding digit, and after the point it must be the last: "#.5#" is
    // refused.
    if (isRounded && (rounds || hasPoint)) return roundedAlready;
    isRounded |= rounds;
    if (hasPoint) {
        ++decimals;
        endsInHalves = digit == '5';
        return digit == '0' ? pointAlready : nullptr;
    }
    // Counts the places from the first 9 on, so "#9#" shows at least two digits.
    if (digit == '9' || width != 0) ++width;
    // The places behind the rounding digit multiply the step: "5##" rounds to multiples of 5 * 10
    // * 10 = 500.
    if (isRounded) wholeStep *= digit == '5' ? 5 : 10;
    return nullptr;
}

bool V1Formatter::readClockLetter(wchar_t letter) {
    switch (quor::upperAscii(letter)) {
        case 'H':
            (letter == 'H' ? clock.hours24 : clock.hours12) = true;
            [[fallthrough]];
        case 'M':
            clock.minutes = true;
            break;
        case 'S':
            clock.seconds = true;
            break;
        case 'F':
            ++clock.decimals;
            break;
        case 'Y':
            clock.numericDate = true;
            break;
        case 'Z':
            clock.namedDate = true;
            break;
        default:
            return false;
    }
    kind = Kind::Clock;
    return true;
}

quor::String V1Formatter::format(const quor::TaggedNumber& value) const {
    if (!isValid()) return quor::formatDouble(value.toDouble(), 'g', 7);
    switch (kind) {
        case Kind::Label:
            return label;
        case Kind::Hexadecimal:
            return quor::formatText("0x%" PRIx64, value.convertedTo(quor::TaggedNumber::UInt64).payload);
        case Kind::Binary:
            // to_string puts the highest bit first, so the last eight characters per byte are
            // kept: a two-byte 5 gives 0000000000000101.
            return std::bitset<64>(uint64_t(value.toInt64()))
                .to_string()
                .substr(64 - 8 * std::min(value.byteSize(), 8u));
        case Kind::Clock:
            return clockText(value.payload);
        case Kind::Number:
            break;
    }
    // Integers get no decimals, even if the picture has some.
    if (!value.isFloating()) return wholeText(value);
    // Negated so that NaN ends up here too, along with infinities and numbers too large for
    // int64_t.
    if (!(std::abs(value.toDouble()) < 0x1p63)) return quor::formatDouble(value.toDouble(), 'g', 7);
    return isRounded && !endsInHalves ? wholeText(value.toInt64()) : fractionText(value.toDouble());
}

std::string V1Formatter::wholeText(const quor::TaggedNumber& value) const {
    const bool isNegative = value.isSigned() && value.toInt64() < 0;
    const uint64_t magnitude = isNegative ? 0 - value.payload : value.payload;
    // A long picture can give a step beyond uint64_t, which couldn't be converted; 1e19 still
    // fits.
    const auto step = uint64_t(std::min(wholeStep, 1e19));
    const uint64_t rest = magnitude % step, below = magnitude - rest;
    // Halves round away from zero: with a step of 10, -15 gives -20. Comparing with step - rest
    // avoids doubling rest, which could overflow. The last test keeps the lower multiple if the
    // upper one would wrap.
    const bool roundsUp = rest >= step - rest && below + step > below;
    return quor::formatText("%s%0*" PRIu64, signOf(isNegative), width, roundsUp ? below + step : below);
}

std::string V1Formatter::fractionText(double value) const {
    // With "#.#5" there are 100 / 5 = 20 steps per unit: 1.23 gives 25.1 after adding the half,
    // cut to 25, which is 1 whole and 5 steps of 5 hundredths, so 1.25. Rounding before the split
    // lets a carry reach the whole part.
    const double stepsPerUnit = std::pow(10.0, decimals) / (endsInHalves ? 5 : 1);
    const double steps = std::abs(value) * stepsPerUnit + 0.5;
    // Beyond this the steps can't be split as 64-bit integers.
    if (!(steps < 0x1p63 && stepsPerUnit < 0x1p63))
        return signOf(value < 0) + quor::formatDouble(std::abs(value), 'f', decimals).toUtf8();
    const auto whole = uint64_t(steps) / uint64_t(stepsPerUnit);
    const auto fraction = uint64_t(steps) % uint64_t(stepsPerUnit) * (endsInHalves ? 5 : 1);
    return quor::formatText("%s%0*" PRIu64 ".%0*" PRIu64, signOf(value < 0), width, whole, decimals,
                            fraction);
}

std::string V1Formatter::clockText(uint64_t packed) const {
    const auto [minutes, hours, hundredths, seconds, day, month, year, extraDigit] =
        std::bit_cast<std::array<uint8_t, 8>>(packed);
    std::string text;
    // On a 12-hour clock, 0 becomes 12 and 13 becomes 1. If the picture has both H and h, the 24
    // hours win.
    if (clock.hours24 || clock.hours12)
        text += quor::formatText("%2d:", clock.hours24 ? hours : (hours + 11) % 12 + 1);
    if (clock.minutes) text += quor::formatText("%2d%s", minutes, clock.seconds ? ":" : "");
    if (clock.seconds) text += quor::formatText("%2d%s", seconds, clock.decimals > 0 ? "." : "");
    // hundredths holds the first two decimals and extraDigit the third: 47 and 3 give 473. Further
    // F add nothing.
    if (clock.decimals > 0) text += std::to_string(hundredths / 10);
    if (clock.decimals > 1) text += std::to_string(hundredths % 10);
    if (clock.decimals > 2) text += std::to_string(extraDigit);
    const char* const gap = text.empty() ? "" : " ";
    if (clock.numericDate) text += quor::formatText("%s%02d-%02d-%02d", gap, day, month, year);
    if (clock.namedDate)
        text += quor::formatText("%s%02d %s %02d", gap, day, shortMonths[month <= 12 ? month : 0], year);
    return text;
}

} // namespace qtr
