/*
 * Cuts a script into consecutive pieces and gives each byte a style. A loop takes one piece at a
 * time off the front of the remaining text, going by its first character and the style of the
 * piece before. The pieces are views into the caller's text and cover it without gaps, so the text
 * must outlive them. Names are looked up in the word lists in a second step, which the splitting
 * doesn't need.
 */
#include "maths/script_colours.h"

#include <algorithm>

#include "framework/base/characters.h"

namespace qtr {

namespace {

bool isOneOf(std::string_view characters, char character) {
    return characters.find(character) != std::string_view::npos;
}

bool isWordPart(char character) {
    // Bytes from 0x80 belong to longer UTF-8 characters, so a name with an accented letter stays
    // whole. Without the cast they would be negative where `char` is signed.
    const bool isPartOfLongCharacter = static_cast<unsigned char>(character) >= 0x80;
    return quor::isAsciiLetter(character) || isPartOfLongCharacter || quor::isDigit(character) ||
           character == '_';
}

bool isOperator(char character) {
    return isOneOf("&*+-/<=>|", character);
}

/// True also for the characters of hexadecimal numbers, and for the suffixes of integers.
bool isNumberPart(char character) {
    // A point isn't included: "1.5" becomes the two numbers "1" and ".5", which have the same
    // style.
    return isOneOf("0123456789ABCDEFabcdefIUiux", character);
}

/// Returns a channel's name or a unit, including its closing sign.
ScriptPiece enclosedPiece(std::string_view rest, ScriptStyle style, size_t start) {
    const bool isName = style == ScriptStyle::ChannelName;
    const char end = isName ? '\'' : ']';
    // `start` is 1 to pass the opening sign, or 0 if the text continues a name or unit. In names,
    // a backslash skips the next character, so 'a\'b' is one piece. A final backslash can move
    // `place` past the end, which `substr` and the last test allow for.
    size_t place = start;
    while (place < rest.size() && rest[place] != end) place += isName && rest[place] == '\\' ? 2 : 1;
    return {style, rest.substr(0, place + 1), place >= rest.size()};
}

ScriptPiece nextPiece(std::string_view rest, ScriptStyle before) {
    const auto piece = [&](ScriptStyle style, bool (*isPart)(char)) {
        // The first character is taken untested. So no piece is empty, and ".5" can start with a
        // point.
        const auto end = std::find_if_not(rest.begin() + 1, rest.end(), isPart);
        return ScriptPiece{style, rest.substr(0, size_t(end - rest.begin()))};
    };
    const char first = rest[0];
    const bool isDigitNext = rest.size() > 1 && quor::isDigit(rest[1]);
    // Digits are also word parts, so this test must come first.
    if (before == ScriptStyle::VariableSign && quor::isDigit(first))
        return piece(ScriptStyle::InputNumber, [](char character) { return quor::isDigit(character); });
    if (before == ScriptStyle::VariableSign && isWordPart(first))
        return piece(ScriptStyle::Variable, isWordPart);
    if (first == '#') return {ScriptStyle::Comment, rest.substr(0, rest.find_first_of("\r\n"))};
    if (first == '\'') return enclosedPiece(rest, ScriptStyle::ChannelName, 1);
    if (first == '[') return enclosedPiece(rest, ScriptStyle::Units, 1);
    if (first == '$') return {ScriptStyle::VariableSign, rest.substr(0, 1)};
    if (quor::isDigit(first) || (first == '.' && isDigitNext))
        return piece(ScriptStyle::Number, isNumberPart);
    if (isOperator(first)) return piece(ScriptStyle::Operator, isOperator);
    if (isWordPart(first)) return piece(ScriptStyle::UnknownName, isWordPart);
    return {ScriptStyle::Other, rest.substr(0, 1)};
}

ScriptStyle styleOf(const ScriptPiece& piece, const ScriptWords& words) {
    if (piece.style != ScriptStyle::UnknownName) return piece.style;
    if (words.functions.contains(piece.text)) return ScriptStyle::Function;
    if (words.constants.contains(piece.text)) return ScriptStyle::Constant;
    // Reached only if neither list has the word, so a constant named "x" stays a constant.
    const bool isInput = piece.text.size() == 1 && isOneOf("WXYZwxyz", piece.text[0]);
    return isInput ? ScriptStyle::Variable : ScriptStyle::UnknownName;
}

} // namespace

std::vector<ScriptPiece> splitIntoPieces(std::string_view script, ScriptStyle before) {
    std::vector<ScriptPiece> pieces;
    const bool goesOn = before == ScriptStyle::ChannelName || before == ScriptStyle::Units;
    if (goesOn && !script.empty()) pieces.push_back(enclosedPiece(script, before, 0));
    size_t place = pieces.empty() ? 0 : pieces[0].text.size();
    while (place < script.size()) {
        const ScriptStyle last = pieces.empty() ? ScriptStyle::Other : pieces.back().style;
        pieces.push_back(nextPiece(script.substr(place), last));
        place += pieces.back().text.size();
    }
    return pieces;
}

std::string scriptStyles(std::string_view script, ScriptStyle before, const ScriptWords& words) {
    std::string styles;
    for (const ScriptPiece& piece : splitIntoPieces(script, before))
        styles.append(piece.text.size(), char(styleOf(piece, words)));
    return styles;
}

} // namespace qtr
