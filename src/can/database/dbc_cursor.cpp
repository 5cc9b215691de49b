/*
 * Splits one statement into names, numbers and quoted texts for the parsers that are built on it.
 * The only state is `rest`, a view of what hasn't been read yet, and each successful step cuts a
 * piece off its front. A failed read leaves `rest` at the first character that isn't blank, so the
 * caller can try something else there. Names, words and runs of digits all come from `takeWhile`;
 * the helpers at the top turn numbers and escapes into values.
 */
#include "can/database/dbc_cursor.h"

#include <charconv>
#include <limits>

namespace sdb::dbc {

namespace {

/// True for white space and other control characters, which can't be part of a name.
bool isBlank(char character) {
    constexpr char deleteCharacter = 0x7F;
    // Where char is signed, bytes beyond ASCII are negative. Without the first test they would
    // count as blank and end names.
    return (character >= 0 && character <= ' ') || character == deleteCharacter;
}

bool isDecimalDigit(char character) {
    return character >= '0' && character <= '9';
}

bool isNameCharacter(char character) {
    // The underscore is missing from this list, which makes it a part of names.
    constexpr std::string_view punctuation = R"(!"#$%&'()*+,-./:;<=>?@[\]^`{|}~)";
    return !isBlank(character) && punctuation.find(character) == std::string_view::npos;
}

/// Removes the number at the start of the text, and returns it. Empty if there is none.
std::optional<double> takeLeadingNumber(std::string_view& text) {
    // `from_chars` doesn't accept a leading plus.
    std::string_view digits = text.starts_with('+') ? text.substr(1) : text;
    double number = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    if (error == std::errc::invalid_argument) return std::nullopt;
    digits = digits.substr(0, end - digits.data());
    text.remove_prefix(size_t(end - text.data()));
    if (error != std::errc::result_out_of_range) return number;
    // `from_chars` reports numbers that are too large and too small with the same error, so the
    // sign of the exponent decides: 1e-999 becomes 0, -1e999 becomes minus infinity.
    const bool isTiny = digits.find("e-") != digits.npos || digits.find("E-") != digits.npos;
    return (digits.starts_with('-') ? -1 : 1) * (isTiny ? 0 : std::numeric_limits<double>::infinity());
}

/// Replaces escaped characters, and drops unknown ones. A doubled backslash also escapes the next character.
std::string withoutEscapes(std::string_view text) {
    constexpr std::string_view marked = "\"trn\\";
    constexpr std::string_view meant = "\"\t\r\n\\";
    std::string plain;
    bool isMarked = false;
    for (const char character : text) {
        const size_t known = marked.find(character);
        if (isMarked && known != std::string_view::npos) plain += meant[known];
        if (!isMarked && character != '\\') plain += character;
        // This also holds for a backslash that was itself escaped, in line with
        // `readQuotedString`, where a quote behind any backslash doesn't end the text.
        isMarked = character == '\\';
    }
    return plain;
}

} // namespace

std::string_view Cursor::takeWhile(bool (*accepts)(char)) {
    size_t length = 0;
    while (length < rest.size() && accepts(rest[length])) ++length;
    const std::string_view run = rest.substr(0, length);
    rest.remove_prefix(length);
    return run;
}

void Cursor::skipSpace() {
    takeWhile(isBlank);
}

bool Cursor::take(std::string_view text) {
    if (!rest.starts_with(text)) return false;
    rest.remove_prefix(text.size());
    return true;
}

bool Cursor::read(std::string_view text) {
    skipSpace();
    return take(text);
}

bool Cursor::takeKeyword(std::string_view keyword, std::string_view orBefore) {
    // The keyword needs a character behind it, which stays unread. This tells `BA_` from
    // `BA_DEF_`: there, a D follows.
    if (rest.size() <= keyword.size()) return false;
    const char next = rest[keyword.size()];
    return (isBlank(next) || orBefore.find(next) != std::string_view::npos) && take(keyword);
}

bool Cursor::skipBehind(char character) {
    const size_t found = rest.find(character);
    if (found == std::string_view::npos) return false;
    rest.remove_prefix(found + 1);
    return true;
}

bool Cursor::isAtEnd() {
    skipSpace();
    return rest.empty() || rest.front() == ';';
}

std::string Cursor::readName() {
    skipSpace();
    return std::string(takeWhile(isNameCharacter));
}

std::string Cursor::readWord() {
    skipSpace();
    return std::string(takeWhile([](char character) { return !isBlank(character) && character != ';'; }));
}

std::optional<uint64_t> Cursor::takeDigits() {
    const std::string_view digits = takeWhile(isDecimalDigit);
    if (digits.empty()) return std::nullopt;
    uint64_t number = 0;
    for (const char digit : digits) number = 10 * number + uint64_t(digit - '0');
    return number;
}

std::optional<int64_t> Cursor::readInt64() {
    skipSpace();
    const std::string_view start = rest;
    const bool isNegative = !take("+") && take("-");
    // Negating the unsigned number avoids a signed overflow for the lowest int64_t.
    if (const auto number = takeDigits()) return int64_t(isNegative ? 0 - *number : *number);
    // Gives back a sign that no digit follows.
    rest = start;
    return std::nullopt;
}

std::optional<uint32_t> Cursor::readUInt32() {
    skipSpace();
    const std::optional<uint64_t> number = takeDigits();
    return number ? std::optional(uint32_t(*number)) : std::nullopt;
}

std::optional<uint16_t> Cursor::readUInt16() {
    const std::optional<uint32_t> number = readUInt32();
    return number ? std::optional(quor::narrow_cast<uint16_t>(*number)) : std::nullopt;
}

std::optional<double> Cursor::readDouble() {
    skipSpace();
    const std::string_view start = rest;
    // Takes no other letters, so `from_chars` never sees words such as inf or nan, which it would
    // accept.
    std::string_view unread = takeWhile([](char character) {
        return isDecimalDigit(character) ||
               std::string_view("+-.eE").find(character) != std::string_view::npos;
    });
    const size_t length = unread.size();
    const std::optional<double> number = takeLeadingNumber(unread);
    // Gives back what the number didn't use: of 0-100, the run has five characters, the number
    // takes one, and -100 stays unread.
    rest = start.substr(length - unread.size());
    return number;
}

std::optional<std::string> Cursor::readQuotedString() {
    skipSpace();
    if (!rest.starts_with('"')) return std::nullopt;
    size_t end = rest.find('"', 1);
    while (end != std::string_view::npos && rest[end - 1] == '\\') end = rest.find('"', end + 1);
    if (end == std::string_view::npos) return std::nullopt;
    const std::string_view text = rest.substr(1, end - 1);
    rest.remove_prefix(end + 1);
    // C:\temp keeps its backslash, as the text has no quote in it.
    return text.find('"') == std::string_view::npos ? std::string(text) : withoutEscapes(text);
}

} // namespace sdb::dbc
