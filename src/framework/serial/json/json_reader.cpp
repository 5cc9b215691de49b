/*
 * Splits JSON with extensions into tokens, and offers calls with which a caller walks through the
 * text by what it expects. `read` makes one token from the source; the parsing methods look at
 * `now` and `ahead`, and leave the token they took in `taken`. Calls such as `key` and `literal`
 * return false without taking anything if something else stands there, so alternatives can be
 * tried in turn; the `require` methods turn such a false into an error. `scopes` holds the closing
 * brackets still awaited. Commas are taken along with the value before them, so a caller's loop
 * needs no code for them.
 */
#include "framework/serial/json/json_reader.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <limits>

#include "framework/base/characters.h"
#include "framework/base/hex.h"
#include "framework/base/numbers.h"
#include "framework/base/text_encoding.h"
#include "framework/base/text_range.h"
#include "framework/base/translate.h"
#include "framework/serial/json/json_value.h"
#include "framework/serial/parsers/keyword_tree.h"

namespace quor::parsers {

namespace {

// Also bounds the recursion of `skipValue`, which calls itself for each level.
constexpr size_t deepestNesting = 1000;

const KeywordTree<JsonSymbol>& signs() {
    static const KeywordTree<JsonSymbol> tree = {
        {"{", JsonSymbol::BeginObject}, {"}", JsonSymbol::EndObject}, {"[", JsonSymbol::BeginArray},
        {"]", JsonSymbol::EndArray},    {",", JsonSymbol::Comma},     {":", JsonSymbol::Colon},
    };
    return tree;
}

const KeywordTree<JsonSymbol>& words() {
    static const KeywordTree<JsonSymbol> tree = {
        {"true", JsonSymbol::True}, {"false", JsonSymbol::False}, {"null", JsonSymbol::Null}};
    return tree;
}

bool isWordStart(char character) {
    return isAsciiLetter(character) || character == '$' || character == '_';
}

bool isWordCharacter(char character) {
    return isWordStart(character) || isDigit(character) || character == '-' || character == '.';
}

bool isSign(char character) {
    return character == '+' || character == '-';
}

size_t wordLength(std::string_view text) {
    return size_t(std::ranges::find_if_not(text, isWordCharacter) - text.begin());
}

/// Returns the length of a number. A sign may only stand at its start, or after an "e".
size_t numberLength(std::string_view text) {
    // The caller has already checked the first character, a digit or a sign. Letters are taken
    // freely, so `12abc` becomes one bad number instead of a number and a word. `1e+5` is taken
    // whole, but `1+5` ends after the 1.
    size_t length = 1;
    while (length < text.size() &&
           (isDigit(text[length]) || isAsciiLetter(text[length]) || text[length] == '.' ||
            (isSign(text[length]) && lowerAscii(text[length - 1]) == 'e')))
        ++length;
    return length;
}

struct Integer {
    bool isNegative;
    int base;
    std::string_view digits;
};

// Splits `-0x1F` into negative, base 16 and the digits `1F`. The text must not be empty.
Integer integerParts(std::string_view text) {
    Integer parts{text.starts_with('-'), 10, text};
    if (isSign(text.front())) parts.digits.remove_prefix(1);
    for (const auto& [prefix, base] : {std::pair("0x", 16), std::pair("0b", 2), std::pair("0o", 8)}) {
        if (!lower(parts.digits.substr(0, 2)).starts_with(prefix)) continue;
        parts.base = base;
        parts.digits.remove_prefix(2);
        break;
    }
    return parts;
}

/// Reads a whole number. A number beyond 64 bits becomes the nearest that fits.
std::optional<JsonNumber> toInteger(std::string_view text) {
    const auto [isNegative, base, digits] = integerParts(text);
    std::uint64_t size = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), size, base);
    // With no digits at all, as in `0x`, the end matches and only the error tells.
    if (end != digits.data() + digits.size() || error == std::errc::invalid_argument) return std::nullopt;
    // from_chars leaves `size` unchanged on overflow, so the limit is set here.
    if (error == std::errc::result_out_of_range) size = std::numeric_limits<std::uint64_t>::max();
    if (!isNegative) return JsonNumber(size);
    // The magnitude may reach 2^63, one more than the largest int64_t. The unsigned subtraction
    // wraps: 5 becomes 2^64 - 5, which is -5 after the cast.
    constexpr std::uint64_t lowest = std::uint64_t(1) << 63;
    return JsonNumber(std::int64_t(0 - std::min(size, lowest)));
}

/// Reads a real number. A number beyond the range of a double becomes infinite, or 0.
std::optional<JsonNumber> toReal(std::string_view text) {
    // from_chars accepts a minus, but no plus.
    if (text.starts_with('+')) text.remove_prefix(1);
    double number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (end != text.data() + text.size() || error == std::errc::invalid_argument) return std::nullopt;
    if (error != std::errc::result_out_of_range) return JsonNumber(number);
    // The same error stands for `1e999` and `1e-999`, so a second parser has to tell them apart.
    // If it gives nothing, the result is infinity with the sign of the text.
    constexpr double infinity = std::numeric_limits<double>::infinity();
    return JsonNumber(parseNumber<double>(text).value_or(text.starts_with('-') ? -infinity : infinity));
}

} // namespace

// Tells whether a text without quotes would be read as one Identifier; `true`, `false` and `null`
// have symbols of their own.
bool isJsonWord(std::string_view text) {
    return !text.empty() && isWordStart(text.front()) && wordLength(text) == text.size() &&
           !words().find(text);
}

JsonReader::JsonReader(SourceStack& source, Reporter* reporter) : TokenLexer(source, reporter) {
    start();
}

std::string_view JsonReader::nameOf(JsonSymbol symbol) const {
    // Indexed by the value of the symbol, so the order must match JsonSymbol. A forgotten name
    // still compiles, but shifts those behind it and leaves the last one empty.
    static constexpr std::array<std::string_view, size_t(JsonSymbol::Value) + 1> names = {
        "Undefined",
        "IntegerLiteral",
        "DoubleLiteral",
        "StringLiteral",
        "Identifier",
        "BeginObject",
        "EndObject",
        "BeginArray",
        "EndArray",
        "Comma",
        "Colon",
        "True",
        "False",
        "Null",
        "Key",
        "NumericLiteral",
        "StringLiteralOrNumber",
        "StringLiteralOrObject",
        "ObjectOrArray",
        "Value"};
    return names[size_t(symbol)];
}

void JsonReader::skipBlanks() {
    while (true) {
        const std::string_view rest = source.rest();
        if (rest.starts_with("/*")) {
            const size_t end = rest.find("*/", 2);
            source.skip(end == std::string_view::npos ? rest.size() : end + 2);
        } else if (rest.starts_with("//") || rest.starts_with('#')) {
            source.skip(std::min(rest.find('\n'), rest.size()));
        } else if (rest.empty() || rest.front() == '\0') {
            if (!source.leave()) return;
        } else if (const auto [character, length] = firstCharacter(rest);
                   isSpace(character) || character == 0xFEFF) {
            source.skip(length);
        } else {
            return;
        }
    }
}

Token<JsonSymbol> JsonReader::token(JsonSymbol symbol, size_t length) {
    const SourceView view = source.rest().substr(0, length);
    source.skip(length);
    return {symbol, view, std::string(view)};
}

Token<JsonSymbol> JsonReader::read() {
    skipBlanks();
    const std::string_view rest = source.rest();
    // The end has the same symbol as an unknown character, but an empty source, by which `require`
    // and `requireEnd` recognise it.
    if (rest.empty() || rest.front() == '\0') return {JsonSymbol::Undefined, rest.substr(0, 0), {}};
    const char first = rest.front();
    if (isDigit(first) || isSign(first)) return readNumber();
    if (first == '"' || first == '\'' || first == '`') return readQuoted();
    if (isWordStart(first)) {
        // The whole word is measured before the lookup, so `nullable` is an Identifier and not
        // `null` with a rest.
        const size_t length = wordLength(rest);
        return token(words().find(rest.substr(0, length)).value_or(JsonSymbol::Identifier), length);
    }
    if (const auto sign = signs().longestAt(rest)) return token(sign->symbol, sign->length);
    return token(JsonSymbol::Undefined, firstCharacter(rest).length);
}

Token<JsonSymbol> JsonReader::readNumber() {
    const size_t length = numberLength(source.rest());
    const std::string text = lower(source.rest().substr(0, length));
    // The prefix letters are tested first, as `0x1E` contains an `e` but is whole. `1e5` counts as
    // real.
    const bool isWhole =
        text.find_first_of("xbo") != std::string::npos || text.find_first_of(".e") == std::string::npos;
    return token(isWhole ? JsonSymbol::IntegerLiteral : JsonSymbol::DoubleLiteral, length);
}

Token<JsonSymbol> JsonReader::readQuoted() {
    const std::string_view start = source.rest();
    const char quote = start.front();
    std::string text;
    source.skip(1);
    while (!source.rest().empty()) {
        const char character = source.rest().front();
        source.skip(1);
        if (character == quote) break;
        if (character == '\\') {
            readEscape(text);
        } else if (quote != '`' && character == '\n') {
            report(Code::SyntaxError,
                   translate("Newline character encountered in non-backtick delimited string.").toUtf8(),
                   start.substr(0, 1));
        } else if (quote != '`' && character == '\r') {
            report(
                Code::SyntaxError,
                translate("Carriage return character encountered in non-backtick delimited string.").toUtf8(),
                start.substr(0, 1));
        } else if (character != '\r') {
            // In backticks a line feed is kept and a carriage return dropped, so CR LF becomes LF.
            text += character;
        }
    }
    // The source part includes the quotes and the raw escapes, while the text holds the decoded
    // content.
    return {JsonSymbol::StringLiteral, start.substr(0, size_t(source.position() - start.data())),
            std::move(text)};
}

/// Reads what follows a backslash. Two escapes may form one character.
void JsonReader::readEscape(std::string& text) {
    static constexpr std::string_view letters = "\"'/\\`bfnrt", characters = "\"'/\\`\b\f\n\r\t";
    std::u16string units;
    std::string_view rest = source.rest();
    while (rest.starts_with(units.empty() ? "u" : "\\u")) {
        const size_t start = rest.front() == 'u' ? 1 : 2;
        char16_t unit = 0;
        for (size_t digit = start; digit < start + 4; ++digit) {
            const auto value = digit < rest.size() ? hexDigitValue(rest[digit]) : std::nullopt;
            if (!value) {
                return report(Code::SyntaxError,
                              translate("Escape sequence \\u expected 4 hexadecimal digits.").toUtf8(),
                              rest.substr(0, 1));
            }
            unit = char16_t(unit << 4 | *value);
        }
        units += unit;
        source.skip(start + 4);
        rest = source.rest();
    }
    if (!units.empty()) {
        text += encodeUtf8(decodeUtf16(units));
        return;
    }
    // A line break after the backslash is skipped whole, be it one character or two; at the end of
    // the input the length is 0.
    const size_t length = rest.starts_with("\r\n") ? 2 : std::min<size_t>(1, rest.size());
    source.skip(length);
    // The text goes on in the next line.
    if (rest.empty() || rest.starts_with("\r\n") || rest.front() == '\n') return;
    const size_t place = letters.find(rest.front());
    if (place != std::string_view::npos) {
        text += characters[place];
    } else {
        report(Code::SyntaxError,
               translate("Unknown escape sequence \\%0.").arg(toPrintable(rest.substr(0, 1))).text().toUtf8(),
               rest.substr(0, 1));
    }
}

bool JsonReader::begin(JsonSymbol bracket) {
    if (!accept(bracket)) return false;
    if (scopes.size() == deepestNesting)
        stop(translate("Objects and arrays are nested too deeply.").toUtf8());
    // Remembers the bracket that has to close this level, for `end` and for the message in
    // `require`.
    scopes.push_back(bracket == JsonSymbol::BeginObject ? JsonSymbol::EndObject : JsonSymbol::EndArray);
    return true;
}

bool JsonReader::end(JsonSymbol bracket) {
    if (scopes.empty() || scopes.back() != bracket || !accept(bracket)) return false;
    scopes.pop_back();
    // The comma is optional, so one after the last element is accepted, as is none between two
    // elements.
    accept(JsonSymbol::Comma);
    return true;
}

bool JsonReader::key() {
    const bool isName = now.symbol == JsonSymbol::StringLiteral || now.symbol == JsonSymbol::Identifier;
    // The colon is checked before anything is taken, so a string that is no key stays in place as
    // a value.
    if (hasStopped() || !isName || ahead.symbol != JsonSymbol::Colon) return false;
    take();
    const Token<JsonSymbol> name = taken;
    take();
    // The colon was taken last, but the caller needs the name.
    taken = name;
    return true;
}

bool JsonReader::key(std::string_view name) {
    // The name is compared first, so a caller can try several names in turn without losing the
    // key.
    return now.text == name && key();
}

bool JsonReader::literal(JsonSymbol kind) {
    // What stands before a colon is the key of the next member, not a value.
    if (ahead.symbol == JsonSymbol::Colon || !accept(kind)) return false;
    // Outside of all brackets a comma separates nothing. It stays in place, so that `requireEnd`
    // reports it.
    if (scopes.empty() || now.symbol != JsonSymbol::Comma) return true;
    const Token<JsonSymbol> value = taken;
    take();
    taken = value;
    return true;
}

bool JsonReader::skipValue() {
    if (beginObject()) {
        while (key()) {
            // A key has to be followed by a value, whereas the loop over an array just ends where
            // no value follows.
            if (!skipValue()) require(false, JsonSymbol::Value);
        }
        requireEndObject();
        return true;
    }
    if (beginArray()) {
        while (skipValue()) {
        }
        requireClosing(JsonSymbol::EndArray);
        return true;
    }
    return number() || text() || literal(JsonSymbol::True) || literal(JsonSymbol::False) ||
           literal(JsonSymbol::Null);
}

void JsonReader::require(bool isThere, JsonSymbol expected) {
    if (isThere || hasStopped()) return;
    // An empty source means the end of the input; the innermost open bracket then decides the
    // message.
    if (now.source.empty() && !scopes.empty()) {
        const bool isObject = scopes.back() == JsonSymbol::EndObject;
        stop(translate(isObject ? "Unexpected end of input, expected }"
                                : "Unexpected end of input, expected ]")
                 .toUtf8(),
             Code::SyntaxError);
    } else {
        reportExpected(expected);
    }
}

void JsonReader::requireClosing(JsonSymbol bracket) {
    require(end(bracket), bracket);
}

void JsonReader::requireObject() {
    require(beginObject(), JsonSymbol::BeginObject);
}

void JsonReader::requireEndObject() {
    requireClosing(JsonSymbol::EndObject);
}

void JsonReader::requireText() {
    require(text(), JsonSymbol::Value);
}

void JsonReader::requireEnd() {
    if (!hasStopped() && !now.source.empty()) reportUnexpected();
}

// Works on `taken`, so it has to be called after a number was accepted and before another token is
// taken. A number that can't be parsed is reported and gives a default JsonNumber.
JsonNumber JsonReader::numberValue() {
    const bool isReal = taken.symbol == JsonSymbol::DoubleLiteral;
    const auto number = isReal ? toReal(taken.text) : toInteger(taken.text);
    if (number) return *number;
    const char* const message =
        isReal ? "Failed to parse double value %0" : "Failed to parse integer value %0";
    report(Code::SyntaxError, translate(message).arg(String(taken.text)).text().toUtf8(), taken.source);
    return {};
}

void JsonReader::restorePosition(const Position& position) {
    // `now` and `ahead` were already read from the source, so seeking alone would leave the old
    // tokens in use. Without the scopes, `end` could wait for the wrong bracket.
    source.seek(position.place);
    now = position.now;
    ahead = position.ahead;
    taken = position.taken;
    scopes = position.scopes;
}

} // namespace quor::parsers
