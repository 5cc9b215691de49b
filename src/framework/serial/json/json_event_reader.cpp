/*
 * Turns JSON text into events with a state machine that takes one character at a time. `feed`
 * sends characters outside quotes through a comment filter, then `step` hands them to the method
 * of the current state. These methods collect keys and scalars in `token`, check brackets against
 * the `containers` stack, and report through `tell`, which calls the handler while `feed` is still
 * running. Numbers and bare words have no end mark of their own, so they are reported when the
 * character behind them arrives.
 */
#include "framework/serial/json/json_event_reader.h"

#include <algorithm>

#include "framework/base/characters.h"
#include "framework/base/hex.h"
#include "framework/base/text_encoding.h"
#include "framework/base/translate.h"

namespace quor {

namespace {

constexpr std::size_t deepestNesting = 64;
/// The characters that may follow a backslash, and those for which they stand.
constexpr std::string_view escapes = "\"/\\bfnrt";
// Matches `escapes` index by index: `n` and the line feed are both at 5.
constexpr std::string_view escapedCharacters = "\"/\\\b\f\n\r\t";

bool isBlank(char character) {
    return character == ' ' || character == '\t' || character == '\n' || character == '\r';
}

bool isKeyStart(char character) {
    return isAsciiLetter(character) || character == '_';
}

// Signs and dots are let in at any place here; `isNumber` checks them once the word is complete.
bool isWordCharacter(char character) {
    return isKeyStart(character) || isDigit(character) || character == '-' || character == '+' ||
           character == '.';
}

/// Removes the digits at the beginning of the text. Returns false if there are none.
bool takeDigits(std::string_view& text) {
    const auto end = std::ranges::find_if_not(text, isDigit);
    const std::size_t count = end - text.begin();
    text.remove_prefix(count);
    return count > 0;
}

bool takeOneOf(std::string_view& text, std::string_view characters) {
    const bool found = !text.empty() && characters.find(text.front()) != std::string_view::npos;
    if (found) text.remove_prefix(1);
    return found;
}

bool isHexadecimal(std::string_view digits) {
    return !digits.empty() &&
           std::ranges::all_of(digits, [](char digit) { return hexDigitValue(digit).has_value(); });
}

// Cuts off what it has recognised from its own copy of the view. Accepted are `-0x1F`, `1.` and
// `2e+5`; rejected are `007`, `.5` and `1e`.
bool isNumber(std::string_view text) {
    takeOneOf(text, "-");
    if (text.starts_with("0x")) return isHexadecimal(text.substr(2));
    if (text.size() > 1 && text[0] == '0' && isDigit(text[1])) return false;
    if (!takeDigits(text)) return false;
    if (takeOneOf(text, ".")) takeDigits(text);
    if (!takeOneOf(text, "eE")) return text.empty();
    takeOneOf(text, "+-");
    return takeDigits(text) && text.empty();
}

} // namespace

void JsonEventReader::read(std::string_view utf8) {
    const bool isWhole = std::ranges::all_of(utf8, [this](char character) { return feed(character); });
    // The zero character completes a number at the end, such as `12`, and is refused if a
    // container or a string is still open. `place` then names the refused character, since `feed`
    // moves it only on success.
    if (!isWhole || !feed('\0')) throw JsonParserException(translate("Invalid JSON text").toUtf8(), place);
}

bool JsonEventReader::feed(char character) {
    if (failed) return false;
    // A failure is final: the state may be half changed by then, so later characters are refused
    // unseen.
    failed = !(isInQuotes() ? step(character) : stepOutsideQuotes(character));
    if (failed) return false;
    if (character == '\n') {
        place = {place.line + 1, 0};
    } else if (character != '\r') {
        ++place.column;
    }
    return true;
}

bool JsonEventReader::isInQuotes() const {
    return state == State::Quoted || state == State::Escape || state == State::Unicode;
}

bool JsonEventReader::stepOutsideQuotes(char character) {
    switch (comment) {
        case Comment::None:
            if (character != '/') return step(character);
            comment = Comment::Slash;
            return true;
        case Comment::Slash:
            if (character != '/' && character != '*') return false;
            comment = character == '/' ? Comment::Line : Comment::Block;
            return step(' ');
        case Comment::Line:
            // A line comment may end the text, while an open block comment makes it invalid.
            if (character == '\0') return step(character);
            if (character == '\n' || character == '\r') comment = Comment::None;
            return true;
        case Comment::Star:
            if (character == '/') {
                comment = Comment::None;
                return true;
            }
            [[fallthrough]];
        case Comment::Block:
            comment = character == '*' ? Comment::Star : Comment::Block;
            return character != '\0';
    }
    return false;
}

bool JsonEventReader::step(char character) {
    switch (state) {
        case State::Value:
        case State::FirstElement:
            return beginValue(character);
        case State::AfterValue:
            return afterValue(character);
        case State::Key:
            return beginKey(character);
        case State::BareKey:
            return inBareKey(character);
        case State::AfterKey:
            return afterKey(character);
        case State::Quoted:
            return inQuotes(character);
        case State::Escape:
            return escaped(character);
        case State::Unicode:
            return unicodeDigit(character);
        case State::Word:
            return inWord(character);
    }
    return false;
}

bool JsonEventReader::beginValue(char character) {
    if (isBlank(character)) return true;
    if (character == '{') return open(Container::Object);
    if (character == '[') return open(Container::Array);
    // Allowed only in an empty array, not after a comma, so `[1,]` is invalid.
    if (character == ']') return state == State::FirstElement && close(Container::Array);
    isKey = false;
    if (character == '"') return beginText(State::Quoted, character);
    return isWordCharacter(character) && beginText(State::Word, character);
}

bool JsonEventReader::afterValue(char character) {
    if (isBlank(character)) return true;
    if (character == '}') return close(Container::Object);
    if (character == ']') return close(Container::Array);
    // Behind the outermost value, only blanks, comments and the end may follow.
    if (containers.empty()) return character == '\0';
    state = containers.back() == Container::Array ? State::Value : State::Key;
    return character == ',';
}

bool JsonEventReader::beginKey(char character) {
    if (isBlank(character)) return true;
    // Also reached after a comma, so `{"a":1,}` is valid.
    if (character == '}') return close(Container::Object);
    isKey = true;
    if (character == '"') return beginText(State::Quoted, character);
    return isKeyStart(character) && beginText(State::BareKey, character);
}

bool JsonEventReader::inBareKey(char character) {
    // The character that ends the key may be the colon itself, so it is passed on. `tell` has to
    // run first, since `afterKey` may then move the state on to `Value`.
    if (!isKeyStart(character) && !isDigit(character))
        return tell(JsonEvent::Key, State::AfterKey) && afterKey(character);
    token += character;
    return true;
}

bool JsonEventReader::afterKey(char character) {
    if (character == ':') state = State::Value;
    return character == ':' || isBlank(character);
}

bool JsonEventReader::inQuotes(char character) {
    if (character == '\\') {
        // Pending `units` are not flushed yet, as this escape may bring the second half of a
        // surrogate pair.
        state = State::Escape;
        return true;
    }
    flushUnits();
    if (character == '"')
        return isKey ? tell(JsonEvent::Key, State::AfterKey) : tellValue(JsonScalar::String);
    token += character;
    // A zero character means that the text ended inside the quotes.
    return character != '\0';
}

bool JsonEventReader::escaped(char character) {
    if (character == 'u') {
        units += u'\0';
        unicodeDigits = 0;
        state = State::Unicode;
        return true;
    }
    const std::size_t place = escapes.find(character);
    if (place == std::string_view::npos) return false;
    // Units collected before must reach `token` ahead of this character.
    flushUnits();
    token += escapedCharacters[place];
    state = State::Quoted;
    return true;
}

bool JsonEventReader::unicodeDigit(char character) {
    const auto value = hexDigitValue(character);
    if (!value) return false;
    // Each digit shifts the former ones by 4 bits: `0041` grows through 0, 0 and 4 to 0x41.
    units.back() = static_cast<char16_t>(units.back() << 4 | *value);
    if (++unicodeDigits == 4) state = State::Quoted;
    return true;
}

bool JsonEventReader::inWord(char character) {
    if (isWordCharacter(character)) {
        token += character;
        return true;
    }
    // The word is reported before the character behind it is handled, so `[1]` gives the value
    // first and the end of the array second.
    if (token == "true") return tellValue(JsonScalar::True) && afterValue(character);
    if (token == "false") return tellValue(JsonScalar::False) && afterValue(character);
    if (token == "null") return tellValue(JsonScalar::Null) && afterValue(character);
    return isNumber(token) && tellValue(JsonScalar::Number) && afterValue(character);
}

bool JsonEventReader::open(Container container) {
    if (containers.size() == deepestNesting) return false;
    containers.push_back(container);
    return container == Container::Array ? tell(JsonEvent::BeginArray, State::FirstElement)
                                         : tell(JsonEvent::BeginObject, State::Key);
}

bool JsonEventReader::close(Container container) {
    if (containers.empty() || containers.back() != container) return false;
    containers.pop_back();
    // The closed container is itself a value of its parent, hence `AfterValue`.
    return tell(container == Container::Array ? JsonEvent::EndArray : JsonEvent::EndObject,
                State::AfterValue);
}

bool JsonEventReader::beginText(State kindOfText, char firstCharacter) {
    // The previous text lasts until here, so `text` still returns the key while the handler gets
    // the `BeginObject` or `BeginArray` of its value.
    token.clear();
    if (kindOfText != State::Quoted) token += firstCharacter;
    state = kindOfText;
    return true;
}

void JsonEventReader::flushUnits() {
    if (units.empty()) return;
    // The units `D83D` and `DE00` must be decoded together to give U+1F600.
    token += encodeUtf8(decodeUtf16(units));
    units.clear();
}

bool JsonEventReader::tell(JsonEvent event, State next) {
    state = next;
    handler(event);
    return true;
}

bool JsonEventReader::tellValue(JsonScalar scalar) {
    // Set before the handler runs, which may ask for `scalar`.
    kind = scalar;
    return tell(JsonEvent::Value, State::AfterValue);
}

} // namespace quor
