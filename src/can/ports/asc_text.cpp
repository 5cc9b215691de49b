/*
 * Converts between captured records and the lines of ASC traces. For writing, formatAscLine turns
 * down records that the format can't express and joins the pieces that the smaller format
 * functions return. For reading, a parser takes the words of a line one after another and fills a
 * single frame, so the order of its calls is the grammar of the line. No state is kept between
 * lines: a caller that has read a "base" line must pass its base on to parseAscFrame.
 */
#include "can/ports/asc_text.h"

#include <charconv>
#include <iomanip>
#include <sstream>

#include <wx/datetime.h>

#include "framework/base/hex.h"

using quor::CanFrame;
using quor::CanId;

namespace {

constexpr uint64_t microsecondsOfASecond = 1'000'000;

// Pads with zeros on the left, and never cuts: with width 3 and base 16, 0x2A gives "02A" and
// 0x1A2B gives "1A2B". The inner minimum keeps the unsigned subtraction from wrapping for such
// long numbers. The buffer of 20 characters holds the largest 64-bit number in base 10, and so in
// base 16 too.
std::string zeroPadded(uint64_t number, size_t width, int base) {
    char digits[20];
    std::string text(digits, std::to_chars(digits, std::end(digits), number, base).ptr);
    // The conversion writes small letters for digits above 9; in ASCII, decimal digits lie below
    // 'a' and stay unchanged.
    for (char& digit : text)
        if (digit >= 'a') digit = char(digit - 'a' + 'A');
    return std::string(width - std::min(width, text.size()), '0') + text;
}

/// Splits a line into words.
class AscWords {
  public:
    explicit AscWords(std::string_view line) : rest(line) {}

    /// Returns the next word; empty after the last one.
    std::string_view next() {
        constexpr const char* blanks = " \t\r";
        // The search finds nothing if only blanks are left. The minimum then removes the whole
        // rest, so this call and all later ones return an empty word.
        rest.remove_prefix(std::min(rest.find_first_not_of(blanks), rest.size()));
        const std::string_view word = rest.substr(0, rest.find_first_of(blanks));
        rest.remove_prefix(word.size());
        return word;
    }
    // Works on a copy, so the word is still there for the next call of next().
    std::string_view peek() const { return AscWords(*this).next(); }

  private:
    std::string_view rest;
};

// Compares without regard to case. Setting the bit 0x20 turns an ASCII capital into its small
// letter, so "CANFD" equals "canfd". The second argument must already be in small letters.
bool isAscWord(std::string_view word, std::string_view lowerCase) {
    return std::ranges::equal(word, lowerCase, {}, [](char letter) { return char(letter | 0x20); });
}

/// Returns the number that a word begins with; empty if there is none.
std::optional<uint64_t> leadingNumber(std::string_view word, int base) {
    // Stops at the first character that is no digit of the base: "12ab" gives 12 in base 10 and
    // 0x12AB in base 16, while "x1" gives nothing. Very long numbers wrap around at 64 bits, so
    // the result needs a range check where its size matters.
    std::optional<uint64_t> number;
    for (const char character : word) {
        const auto digit = quor::hexDigitValue(char32_t(character));
        if (!digit || *digit >= base) break;
        number = number.value_or(0) * uint64_t(base) + *digit;
    }
    return number;
}

std::optional<uint64_t> readAscTime(std::string_view word) {
    constexpr uint64_t latestSecond = 4'000'000'000; // traces may count from 1970
    const auto seconds = leadingNumber(word, 10);
    // The limit also keeps the multiplication below far from overflowing 64 bits.
    if (!seconds || *seconds > latestSecond) return std::nullopt;
    const size_t point = word.find_first_not_of("0123456789");
    // Some programs write the comma of the user's locale.
    if (point == word.npos || (word[point] != '.' && word[point] != ','))
        return *seconds * microsecondsOfASecond;
    // Cuts or fills the fraction to exactly six digits, which are then microseconds: "1.5" becomes
    // "500000" and gives 1500000, and "1.2345678" uses "234567" without rounding.
    std::string fraction(word.substr(point + 1, 6));
    fraction.erase(std::min(fraction.find_first_not_of("0123456789"), fraction.size()));
    fraction.resize(6, '0');
    return *seconds * microsecondsOfASecond + leadingNumber(fraction, 10).value_or(0);
}

/// Reads the frame of a line. Each step takes the words that it needs, and returns false if they are wrong.
class AscFrameParser {
  public:
    AscFrameParser(std::string_view line, AscBase base) : words(line), base(int(base)) {}

    std::optional<AscFrame> parse() {
        const auto time = readAscTime(words.next());
        if (!time) return std::nullopt;
        result.time = *time;
        // The word is only peeked at, because in a classic line it is the channel, which
        // readChannel still has to take.
        const bool isRead = isAscWord(words.peek(), "canfd") ? readFdLine() : readClassicLine();
        return isRead ? std::optional(result) : std::nullopt;
    }

  private:
    bool readClassicLine() {
        // Here the identifier comes before the direction; in the CANFD form it is the other way
        // round.
        if (!readChannel() || !readIdentifier() || !readDirection()) return false;
        const std::string_view type = words.next();
        if (type.size() != 1) return false;
        // The length is read before the type is examined. If a remote frame has none, next()
        // returns an empty word and the length becomes 0 below.
        const auto length = leadingNumber(words.next(), 10);
        if (!isAscWord(type, "r")) return length && readData(uint8_t(*length));
        // Older tools don't write the length of remote frames.
        result.frame.isRemote = true;
        result.frame.length = std::min(uint8_t(length.value_or(0)), CanFrame::classicCapacity);
        return true;
    }

    bool readFdLine() {
        // Takes the "CANFD" that parse has only peeked at.
        words.next();
        if (!readChannel() || !readDirection() || !readIdentifier()) return false;
        if (!leadingNumber(words.peek(), 10)) words.next(); // the message's name
        const auto switchesBitRate = leadingNumber(words.next(), 10);
        const auto errorState = leadingNumber(words.next(), 10);
        const auto lengthCode = leadingNumber(words.next(), 16);
        const auto length = leadingNumber(words.next(), 10);
        if (!switchesBitRate || !errorState || !lengthCode || !length || !readData(uint8_t(*length)))
            return false;

        // Some tools write classic frames in this form, too. The flags, after the next two words, tell the
        // frame's kind.
        constexpr uint64_t remoteFlag = 0x10, fdFlag = 0x1000;
        words.next();
        words.next();
        // A line that ends before the flags counts as FD. If the flags are 0, as in the lines of
        // formatAscLine, a switched bit rate or more than 8 bytes still makes the frame FD.
        const uint64_t flags = leadingNumber(words.next(), 16).value_or(fdFlag);
        CanFrame& frame = result.frame;
        frame.switchesBitRate = *switchesBitRate != 0;
        frame.isFd = (flags & fdFlag) || frame.switchesBitRate || frame.length > CanFrame::classicCapacity;
        frame.isRemote = !frame.isFd && (flags & remoteFlag);
        // A remote frame carries no bytes, so the length that readData has set says nothing about
        // the requested one. The length code holds that instead.
        if (frame.isRemote)
            frame.length = uint8_t(std::min<uint64_t>(*lengthCode, CanFrame::classicCapacity));
        return true;
    }

    bool readChannel() {
        const auto channel = leadingNumber(words.next(), 10);
        result.channel = uint8_t(channel.value_or(0));
        return channel.has_value();
    }

    bool readIdentifier() {
        const std::string_view word = words.next();
        const auto number = leadingNumber(word, base);
        // If anything but an "x" follows the digits, the word is the name of a message or an event.
        const size_t digits = word.find_first_not_of(base == 16 ? "0123456789abcdefABCDEF" : "0123456789");
        if (!number || (digits != word.npos && !isAscWord(word.substr(digits), "x"))) return false;
        // Hexadecimal identifiers are padded, so the length of the word counts: "00000123" is
        // extended although its value is small, and "123" is standard. Decimal ones aren't padded,
        // so there only a value above the standard range tells. In both bases, a final "x" marks
        // an extended identifier.
        const bool isLong = base == 16 ? word.size() >= 5 : *number > CanId::standardMask;
        CanFrame& frame = result.frame;
        frame.isExtended = isLong || word.ends_with('x') || word.ends_with('X');
        frame.identifier = uint32_t(*number) & (frame.isExtended ? CanId::extendedMask : CanId::standardMask);
        return true;
    }

    bool readDirection() {
        const std::string_view word = words.next();
        result.isReceived = isAscWord(word, "rx");
        return result.isReceived || isAscWord(word, "tx");
    }

    bool readData(uint8_t length) {
        result.frame.length = std::min(length, CanFrame::fdCapacity);
        // All announced bytes must be present and are taken, so that the words after them are
        // found in the right place. Those beyond the frame's capacity are read but not stored.
        for (size_t index = 0; index < length; ++index) {
            const auto byte = leadingNumber(words.next(), base);
            if (!byte) return false;
            if (index < CanFrame::fdCapacity) result.frame.data[index] = uint8_t(*byte);
        }
        return true;
    }

    AscWords words;
    const int base;
    AscFrame result;
};

} // namespace

std::string ascHeader() {
    std::tm now = {};
    const std::time_t seconds = std::time(nullptr);
    wxLocaltime_r(&seconds, &now);
    std::ostringstream text;
    // The names of the day and month stay English in this way, whatever locale the program has
    // set.
    text.imbue(std::locale::classic());
    // The second line must agree with the functions below, which write identifiers and data in
    // hexadecimal. parseAscNotation reads it back as hexadecimal with absolute times.
    text << "date " << std::put_time(&now, "%a %b %d %H:%M:%S %Y") << '\n'
         << "base hex  timestamps absolute\n"
            "internal events logged\n"
            "// Timestamps are application-relative seconds, not wall clock.\n"
            "// QCap does not retain FD/BRS/ESI flags. Only payloads over 8 bytes\n"
            "// identify CAN FD. Payloads of 0-8 bytes are exported as classic CAN.\n"
            "// Mandatory CAN FD BRS/ESI fields are zero (unavailable).\n"
            "// Non-frame records and invalid/unrepresentable frames are omitted.\n";
    return text.str();
}

std::string formatAscLine(const quor::qcap::Record& record, uint32_t channel) {
    using quor::qcap::RecordKind;
    const auto id = record.canId();
    const RecordKind kind = record.head.kind;
    const auto lengthCode = quor::canLengthCode(record.data.size());
    const bool isFd = record.data.size() > CanFrame::classicCapacity;
    // CAN FD has no remote frames, so a remote request for more than 8 bytes has no valid line.
    // Neither has a size without a length code.
    if (channel == 0 || !id || id->isError() || (kind != RecordKind::Sent && kind != RecordKind::Received) ||
        !lengthCode || (isFd && id->isRemoteRequest()))
        return {};

    const std::string time = ' ' + formatAscTime(uint64_t(record.head.time)) + ' ';
    const std::string direction = kind == RecordKind::Sent ? "Tx" : "Rx";
    // For a remote request, the size of the record is the requested length. It is written, but no
    // bytes follow.
    const std::string content =
        std::to_string(record.data.size()) + (id->isRemoteRequest() ? "" : formatAscBytes(record.data));
    if (!isFd)
        return time + std::to_string(channel) + ' ' + formatAscCanId(*id) + ' ' + direction +
               (id->isRemoteRequest() ? " r " : " d ") + content + '\n';
    // The length appears twice, as a code of one hexadecimal digit and as a byte count: 12 bytes
    // give "9 12".
    return time + "CANFD " + std::to_string(channel) + ' ' + direction + ' ' + formatAscCanId(*id) + " 0 0 " +
           "0123456789abcdef"[*lengthCode] + ' ' + content + " 0 0 0 0 0 0 0 0\n";
}

std::string formatAscTime(uint64_t microseconds) {
    // The padding is essential: 1000050 microseconds are "1.000050", while without it they would
    // read as "1.50".
    return std::to_string(microseconds / microsecondsOfASecond) + '.' +
           zeroPadded(microseconds % microsecondsOfASecond, 6, 10);
}

std::string formatAscCanId(CanId id) {
    // The identifier 0x12 gives "012" if it is standard and "00000012x" if it is extended, so
    // readIdentifier can tell them apart again.
    return id.isExtended() ? zeroPadded(id.number(), 8, 16) + 'x' : zeroPadded(id.number(), 3, 16);
}

std::string formatAscBytes(quor::qcap::Bytes bytes) {
    const std::string digits = quor::toHexUpper(bytes);
    std::string text;
    // Each pair of digits gets a space in front, so "010A" becomes " 01 0A". Callers can append
    // the result directly to a length; no bytes give an empty text.
    for (size_t place = 0; place < digits.size(); place += 2) text.append(1, ' ').append(digits, place, 2);
    return text;
}

std::optional<AscFrame> parseAscFrame(std::string_view line, AscBase base) {
    return AscFrameParser(line, base).parse();
}

bool isAscFrameLine(std::string_view line) {
    AscWords words(line);
    if (words.peek().starts_with("//")) return false;
    bool hasDirection = false;
    // Looks through the whole line, because the place of the direction depends on the form. An
    // error frame is turned down even if it has a direction.
    for (std::string_view word = words.next(); !word.empty(); word = words.next()) {
        if (isAscWord(word, "errorframe")) return false;
        hasDirection |= isAscWord(word, "rx") || isAscWord(word, "tx");
    }
    return hasDirection;
}

std::optional<uint64_t> parseAscTime(std::string_view line) {
    return readAscTime(AscWords(line).next());
}

std::optional<AscNotation> parseAscNotation(std::string_view line) {
    AscWords words(line);
    if (!isAscWord(words.next(), "base")) return std::nullopt;
    AscNotation notation;
    if (isAscWord(words.next(), "dec")) notation.base = AscBase::Decimal;
    // Missing words are empty and match nothing, so a line with only "base dec" gives decimal
    // numbers and absolute times.
    notation.hasRelativeTimes = isAscWord(words.next(), "timestamps") && isAscWord(words.next(), "relative");
    return notation;
}
