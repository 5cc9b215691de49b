/*
 * Reads the short format text of a gauge and shows values accordingly. The GaugeFormat constructor
 * runs a GaugeFormatParser over the text once, which writes digits, rounding steps, time flags or
 * a label straight into the format's private members. Afterwards format() checks validity first,
 * then the label, then the kind, and passes the value on. Seconds are split into TimeFields before
 * formatTime shows them, and sampleText builds its example from the same members without a value.
 */
#include "setup/channels/gauge_format.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "framework/base/characters.h"
#include "framework/base/numbers.h"
#include "framework/base/translate.h"
#include "framework/models/variant.h"
#include "setup/model/setup_pages.h"

using quor::String;

/// Information that the display shows about itself. This program shows an example instead.
struct DisplayLabel {
    wchar_t letter; ///< the letter after "v"
    const char* text;
    String (*textOf)(const Setup& setup) = nullptr; ///< returns the text if the setup knows it
};

namespace {

constexpr DisplayLabel labels[] = {
    {L'v', "Version x.xx"},
    {L'V', "XXvXX"},
    {L's', "Serial number 25xxx"},
    {L'l', "Logging status"},
    {L'd', "CANDrv x.xx"},
    {L'n', "Network 255.255.255.255"},
    {L'f', "FRAM OK"},
    {L'u', "Used: 0 Hrs"},
    {L'r', "Reset Count: XXXXXX"},
    {L'c', "Current File Name"},
    {L'a', "fps:20"},
    {L'p', "CPU:396 MHz, BUS:132 MHz"},
    {L'w', "Boot version XX.xx"},
    {L'x', "?", getSetupVersionText},
    {L'z', "?", getSetupName},
    {L'g', "PCB SN: 12345"},
    {L'o', "OS version unknown"},
};
constexpr DisplayLabel networkClientLabel = {0, "NET NO CLIENT"};

// A capital also finds the entry of its small letter, so "S" gives the serial number. "V" is
// excepted, because the entry of "v" stands before its own and would be found first.
const DisplayLabel* findLabel(wchar_t letter) {
    const auto found = std::ranges::find_if(labels, [&](const DisplayLabel& label) {
        return label.letter == letter || (letter != L'V' && label.letter == quor::lowerAscii(letter));
    });
    return found == std::end(labels) ? nullptr : &*found;
}

// Rounds to a whole number and fills it up on the left: 7 with width 2 gives "07". The width is a
// minimum, so longer numbers aren't cut, and 0 means no filling.
String padded(double number, size_t width, char filling = '0') {
    const String text = quor::formatDouble(number, 'f', 0);
    return width > text.length() ? String(std::string(width - text.length(), filling)) + text : text;
}

const char* monthName(unsigned month) {
    constexpr const char* names[] = {"Jan", "Feb", "Mar", "Apr", "May", "Jun",
                                     "Jul", "Aug", "Sep", "Oct", "Nov", "Dec"};
    return month >= 1 && month <= std::size(names) ? names[month - 1] : "???";
}

String hexadecimalText(double value) {
    uint64_t bits = quor::Variant(value).toUInt64();
    // Negative numbers down to -2^31 keep their low 32 bits, so they show at most eight digits
    // instead of the sixteen of a 64-bit number.
    if (value < 0 && value >= -0x1p31) bits = static_cast<uint32_t>(bits);
    return "0x" + quor::formatInteger(bits, 0, 16).lower();
}

} // namespace

// ---- Reading the text

class GaugeFormatParser {
  public:
    GaugeFormatParser(GaugeFormat& format, const String& text) : format(format), text(text) {}

    bool parse() {
        const String word = String::fromTrimmed(text).lower();
        if (word == "vn") return showLabel(findLabel(L'n'));
        // Has to be compared as a whole word: read letter by letter, the "n" would already
        // complete the format with the network label.
        if (word == "vnc") return showLabel(&networkClientLabel);
        // A label, "b" or "x" completes the format, and what follows isn't read. An empty text
        // stays Open and is a valid number format without a minimum width.
        for (; position < text.length() && state == State::Open; ++position) read(text.view()[position]);
        return state != State::Failed;
    }

  private:
    enum class State : uint8_t { Open, Complete, Failed };

    void read(wchar_t character) {
        const wchar_t letter = quor::lowerAscii(character);
        // Comes before the time letters, as "s" means seconds but "vs" the serial number. After
        // the "v", a letter without a label is read like any other.
        if (isLabel && quor::isAsciiLetter(character)) {
            if (const DisplayLabel* const label = findLabel(character)) {
                showLabel(label);
                return;
            }
        }
        // A reader that has reported an error still returns true, or failAtUnknown would replace
        // its message. Times get the character itself, because "H" and "h" differ.
        if (!readDigit(character) && !readMark(letter) && !readTime(character)) failAtUnknown(letter);
    }

    // Digits

    bool readDigit(wchar_t character) {
        switch (character) {
            case L'#':
            case L'9':
                readPlainDigit(character == L'9');
                return true;
            case L'0':
                if (isRounded) return failAfterRounding();
                if (format.hasPoint) return failAfterPoint();
                addDigit();
                // Each "0" makes the rounding ten times coarser: "900" has the step 100, so 1234
                // becomes "1200".
                format.step *= 10;
                return true;
            case L'5':
                readHalf();
                return true;
            case L'.':
                if (format.hasPoint) return failAfterPoint();
                if (isRounded || format.step > 1) return failAfterRounding();
                format.hasPoint = true;
                return true;
            default:
                return false;
        }
    }

    // Once a digit is padded, the later ones are too, whichever character they have: "9##" pads to
    // three digits and "#99" to two.
    void addDigit(bool isPadded = false) {
        ++format.digits;
        if (isPadded || format.paddedDigits > 0) ++format.paddedDigits;
    }

    void readPlainDigit(bool isPadded) {
        if (!format.hasPoint) {
            addDigit(isPadded);
            // Digits behind a "5" are zeros, so they make the step coarser: "959" rounds to
            // fifties, and 130 becomes "150".
            if (isRounded) format.step *= 10;
        } else if (isRounded) {
            failAfterRounding();
        } else {
            ++format.decimals;
            format.fractionSteps *= 10;
        }
    }

    /// Reads a "5": the value is rounded so that this digit is 0 or 5.
    void readHalf() {
        if (isRounded) {
            failAfterRounding();
            return;
        }
        isRounded = true;
        if (format.hasPoint) {
            // Adds a decimal but doubles the steps instead of multiplying them by ten, and each
            // step counts 5 in the last decimal. "9.5" thus has two steps to a whole number, and
            // 0.7 is shown as "0.5".
            ++format.decimals;
            format.fractionSteps *= 2;
            format.fractionFactor *= 5;
        } else {
            addDigit();
            format.step *= 5;
        }
    }

    // Marks that are only allowed at the start

    bool readMark(wchar_t letter) {
        switch (letter) {
            case L'-':
                if (position > 0) return failBehindStart();
                format.showSign = true;
                return true;
            case L'b':
                if (position > 0) return failBehindStart();
                format.kind = GaugeFormat::Kind::Binary;
                state = State::Complete;
                return true;
            case L'x':
                format.kind = GaugeFormat::Kind::Hexadecimal;
                state = position > 0 ? State::Failed : State::Complete;
                return true;
            case L'v':
                isLabel = isLabel || position == 0;
                return true;
            default:
                return false;
        }
    }

    // Times

    bool readTime(wchar_t character) {
        const unsigned flags = timeFlags(character);
        if (flags == 0) return false;
        format.kind = GaugeFormat::Kind::Time;
        format.timeFormat |= flags;
        return true;
    }

    // The result depends on the letters read before. Hours set Minutes as well, so "H" alone shows
    // "12:05", and "S" in "HS" means the seconds within the minute. On its own, "S" means the
    // total seconds.
    unsigned timeFlags(wchar_t character) const {
        switch (character) {
            case L'H':
                return GaugeFormat::Hours24 | GaugeFormat::Minutes;
            case L'h':
                return GaugeFormat::Hours12 | GaugeFormat::Minutes;
            case L'S':
                return format.has(GaugeFormat::Minutes) ? GaugeFormat::Seconds : GaugeFormat::TotalSeconds;
            case L's':
                return GaugeFormat::Seconds;
            default:
                return timeFlagsOfAnyCase(quor::lowerAscii(character));
        }
    }

    unsigned timeFlagsOfAnyCase(wchar_t letter) const {
        switch (letter) {
            case L'm':
                return format.has(GaugeFormat::Hours24 | GaugeFormat::Hours12) ? GaugeFormat::Minutes
                                                                               : GaugeFormat::TotalMinutes;
            case L'f':
                // Each further "f" adds one decimal of the second, up to three.
                if (!format.has(GaugeFormat::Tenths)) return GaugeFormat::Tenths;
                return format.has(GaugeFormat::Hundredths) ? GaugeFormat::Thousandths
                                                           : GaugeFormat::Hundredths;
            case L'y':
                return GaugeFormat::Date;
            case L'z':
                return GaugeFormat::DateWithName;
            default:
                return 0;
        }
    }

    bool showLabel(const DisplayLabel* label) {
        format.label = label;
        state = State::Complete;
        return true;
    }

    // Errors. The result is true, as the character has been handled.

    bool fail(const char* message) {
        // The column counts from 1: in "9.9." the second point has position 3 and is reported at
        // column 4.
        format.error = quor::translate("Error at column %0: %1.")
                           .arg(static_cast<unsigned>(position + 1))
                           .arg(quor::translate(message).arg(text.substr(position, 1)));
        state = State::Failed;
        return true;
    }
    bool failBehindStart() { return fail("'%0' may only be placed at the start of the format text"); }
    bool failAfterRounding() { return fail("Rounding mode already specified before '%0'"); }
    bool failAfterPoint() {
        return fail("'%0': floating point already specified earlier in the format text");
    }

    void failAtUnknown(wchar_t letter) {
        // These two letters are only valid after a "v".
        if (letter == L'o' || letter == L'w')
            state = State::Failed;
        else
            fail("Unexpected character '%0'");
    }

    GaugeFormat& format;
    const String& text;
    size_t position = 0;
    State state = State::Open;
    bool isRounded = false; // a "5" was read: digits after it are always 0
    bool isLabel = false;   // the text begins with a "v"
};

GaugeFormat::GaugeFormat(const String& text, const Setup* setup) : setup(setup) {
    // The parser fills the members in place, so after a failure they hold what was read until
    // then. That's why format() tests valid before anything else.
    valid = GaugeFormatParser(*this, text).parse();
}

// ---- Numbers

String GaugeFormat::labelText() const {
    return label->textOf && setup ? label->textOf(*setup) : String(label->text);
}

String GaugeFormat::format(double value) const {
    if (!valid) return quor::formatDouble(value, 'g', 7);
    if (label) return labelText();
    switch (kind) {
        case Kind::Number:
            return formatNumber(value, paddedDigits);
        case Kind::Hexadecimal:
            return hexadecimalText(value);
        case Kind::Binary:
            return "BINARY";
        case Kind::Time:
            return formatSeconds(value);
    }
    return {};
}

String GaugeFormat::formatNumber(double value, size_t width) const {
    // Counts in the smallest steps first and splits afterwards, so that rounding carries over.
    // With "9.95" there are 20 steps to a whole number: 1.98 gives floor(39.6 + 0.5) = 40 steps,
    // hence 2 and no rest, "2.00". With "90" the step is 10, and 47 gives 5 steps, "50".
    const double steps = std::floor(std::abs(value) * fractionSteps / step + 0.5);
    // Infinity, NaN and values that overflow here are shown as plain numbers.
    if (!std::isfinite(steps)) return quor::formatDouble(value, 'g', 7);
    const String sign = value < 0 ? "-" : showSign ? "+" : "";
    const String whole = sign + padded(std::floor(steps / fractionSteps) * step, width);
    if (!hasPoint) return whole;
    // The rest becomes the decimals: for "9.95", 1.05 has 21 steps, the rest of 1 counts 5, and
    // padding makes it "05".
    return whole + "." + padded(std::fmod(steps, fractionSteps) * fractionFactor, decimals);
}

// ---- Times

TimeFields TimeFields::ofSeconds(double seconds) {
    // The most days that fit into the 16 bits of day. Longer times are cut to this.
    constexpr double longest = 0xFFFF * 86400.0;
    // Rounds to milliseconds before splitting, so 59.9996 becomes one minute instead of 60
    // seconds. NaN must not get here, as it has no integer value; formatSeconds sorts it out.
    const auto total = static_cast<uint64_t>(std::round(std::min(std::abs(seconds), longest) * 1000));
    const uint64_t whole = total / 1000;
    TimeFields time;
    time.isNegative = seconds < 0;
    time.milliseconds = static_cast<uint16_t>(total % 1000);
    time.seconds = static_cast<uint8_t>(whole % 60);
    time.minutes = static_cast<uint8_t>(whole / 60 % 60);
    time.hours = static_cast<uint8_t>(whole / 3600 % 24);
    time.day = static_cast<uint16_t>(whole / 86400);
    return time;
}

String GaugeFormat::formatSeconds(double value) const {
    // format() passes times to this method and gets everything else back from it. They don't call
    // each other endlessly, because their conditions exclude each other.
    if (!valid || label || !isTime()) return format(value);
    return std::isnan(value) ? String("ERR") : formatTime(TimeFields::ofSeconds(value));
}

String GaugeFormat::formatTime(const TimeFields& time) const {
    if (!isTime()) return "ERR";
    const unsigned totalMinutes = time.hours * 60u + time.minutes;
    const char* const behindMinutes = has(Seconds) ? ":" : "";
    const char* const behindSeconds = has(Tenths) ? "." : "";

    String text = time.isNegative ? "-" : showSign ? "+" : "";
    // If both flags are set, 24 hours win, as in sampleText. With 12 hours, 0 and 12 both become
    // 12, and 13 becomes (13 + 11) % 12 + 1 = 1, filled up with a blank.
    if (has(Hours24))
        text += padded(time.hours, 2) + ":";
    else if (has(Hours12))
        text += padded((time.hours + 11) % 12 + 1, 2, ' ') + ":";
    if (has(Minutes)) text += padded(time.minutes, 2) + behindMinutes;
    if (has(TotalMinutes)) text += padded(totalMinutes, 0) + behindMinutes;
    if (has(Seconds)) text += padded(time.seconds, 2) + behindSeconds;
    if (has(TotalSeconds)) text += padded(totalMinutes * 60 + time.seconds, 0) + behindSeconds;
    // Each flag adds one digit, and what is left is cut, not rounded: 987 ms gives "9" with tenths
    // alone.
    if (has(Tenths)) text += padded(time.milliseconds / 100, 0);
    if (has(Hundredths)) text += padded(time.milliseconds / 10 % 10, 0);
    if (has(Thousandths)) text += padded(time.milliseconds % 10, 0);
    return text + formatDate(time);
}

String GaugeFormat::formatDate(const TimeFields& time) const {
    constexpr unsigned timeOfDay = Hours24 | Hours12 | Minutes | Seconds | Tenths | Hundredths;
    const String gap = has(timeOfDay) ? " " : "";
    const String day = padded(time.day, 2), year = padded(time.year, 2);
    String text;
    if (has(Date)) text += gap + day + "-" + padded(time.month, 2) + "-" + year;
    if (has(DateWithName)) text += gap + day + " " + monthName(time.month) + " " + year;
    return text;
}

String GaugeFormat::sampleText() const {
    if (label) return labelText();
    // Uses the count of all digits, not just of the padded ones, to get the full width: "#99.9"
    // gives "000.0".
    if (kind != Kind::Time) return kind == Kind::Number ? formatNumber(0, digits) : format(0);
    String text = showSign ? "+" : "";
    // Appends the separator if the part behind it is shown too, so "HMs" gives "24:mm:ss".
    const auto add = [&](unsigned timeFlags, const char* part, unsigned followingFlags = 0,
                         const char* separator = "") {
        if (has(timeFlags)) text += String(part) + (has(followingFlags) ? separator : "");
    };
    add(Hours24, "24:");
    if (!has(Hours24)) add(Hours12, "12:");
    add(Minutes, "mm", Seconds, ":");
    add(TotalMinutes, "mm", Seconds, ":");
    add(Seconds, "ss", Tenths, ".");
    add(TotalSeconds, "SS", Tenths, ".");
    for (const TimeFlag digit : {Tenths, Hundredths, Thousandths}) add(digit, "f");
    add(Date, " 01-01-09");
    add(DateWithName, " 01 Jan 09");
    return text;
}
