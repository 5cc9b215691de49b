/*
 * Cuts the text of a formula into tokens for the parser. `read` skips blanks, looks at the next
 * characters and hands over to a reader for strings, numbers or words, or takes an operator
 * itself. The readers consume their text through `token`, which moves the source forward. An
 * undefined token has an empty source at the end of the text, and a message as its text only if a
 * number is malformed.
 */
#include "ecu/formula/formula_a2l_lexer.h"

#include <algorithm>

#include "framework/base/characters.h"
#include "framework/base/text_encoding.h"

namespace quorcom {

namespace {

constexpr std::string_view decimalDigits = "0123456789", hexadecimalDigits = "0123456789abcdefABCDEF";

bool isWordPart(char character) {
    return quor::isAsciiLetter(character) || quor::isDigit(character) || character == '_';
}

size_t endOfRun(std::string_view text, std::string_view characters, size_t start) {
    // Without another character, the search returns npos, which becomes the end of the text.
    return std::min(text.find_first_not_of(characters, start), text.size());
}

/// Returns the length of a number, which consists of digits, a point, and an exponent with its sign.
size_t decimalLiteralLength(std::string_view text) {
    bool hasPoint = false, hasExponent = false;
    // The caller has already seen a digit at the start, so the loop begins behind it.
    for (size_t length = 1; length < text.size(); ++length) {
        const char character = quor::lowerAscii(text[length]);
        // A sign belongs to the number only right after the exponent letter. In "1.5e-3+2" the
        // minus continues the number and the plus ends it, so the length is 6.
        const bool continues = character == '+' || character == '-'
                                   ? quor::lowerAscii(text[length - 1]) == 'e'
                               : character == '.' ? !std::exchange(hasPoint, true)
                               : character == 'e' ? !std::exchange(hasExponent, true)
                                                  : quor::isDigit(character);
        if (!continues) return length;
    }
    return text.size();
}

bool isInputVariable(std::string_view word) {
    // X0x1F is an input variable and so is a plain X, but X0x without digits is an identifier.
    if (word.starts_with("X0x") && word.size() > 3)
        return endOfRun(word, hexadecimalDigits, 3) == word.size();
    return word.starts_with('X') && endOfRun(word, decimalDigits, 1) == word.size();
}

} // namespace

FormulaA2LLexer::FormulaA2LLexer(quor::parsers::SourceStack& source, quor::parsers::Reporter* reporter)
    : TokenLexer(source, reporter) {
    // The first token is read here because the constructor of the base class couldn't reach the
    // override of `read`.
    start();
    reportSpoiltNumber();
}

void FormulaA2LLexer::advance() {
    take();
    reportSpoiltNumber();
}

void FormulaA2LLexer::reportSpoiltNumber() {
    // Only `readNumber` gives an undefined token a text. The end and invalid characters have none,
    // and are left to the parser.
    if (now.symbol == FormulaSymbol::Undefined && !now.text.empty())
        stop(now.text, quor::parsers::Code::SyntaxError);
}

FormulaA2LLexer::Token FormulaA2LLexer::token(FormulaSymbol symbol, size_t length) {
    // The length may go past the end, even up to npos, because `substr` cuts it. Unclosed comments
    // and strings rely on this.
    const std::string_view view = source.rest().substr(0, length);
    source.skip(view.size());
    return {symbol, view, symbol == FormulaSymbol::Undefined ? std::string() : std::string(view)};
}

FormulaA2LLexer::Token FormulaA2LLexer::read() {
    using enum FormulaSymbol;
    source.skip(endOfRun(source.rest(), formulaBlanks, 0));
    const std::string_view rest = source.rest();
    if (rest.empty()) return token(Undefined, 0);
    // Comments must be recognized before operators, as a slash can also be a sign of its own.
    if (rest.starts_with("//")) return token(Comment, rest.find_first_of("\r\n"));
    // The star that opens a comment can also be the one that closes it.
    if (rest.starts_with("/*")) return token(Comment, std::min(rest.find("*/", 1), rest.size()) + 2);
    if (rest[0] == '"' || rest[0] == '\'') return readString();
    // Digits are word parts too, so numbers must be tested before identifiers.
    if (quor::isDigit(rest[0])) return readNumber();
    if (isWordPart(rest[0])) return readIdentifier();
    const auto sign = quor::parsers::lang_formula_a2l::operatorAt(rest);
    // An invalid character is taken as a whole, so a multi-byte one isn't split.
    return sign ? token(*sign, factsOf(*sign).text.size())
                : token(Undefined, quor::firstCharacter(rest).length);
}

FormulaA2LLexer::Token FormulaA2LLexer::readString() {
    // Both strings run in parallel: the letter at an index stands for the character at the same
    // index in the other.
    constexpr std::string_view letters = "abtnvfr\"'?\\", meanings = "\a\b\t\n\v\f\r\"'?\\";
    const std::string_view rest = source.rest();
    std::string text;
    size_t place = 1;
    while (place < rest.size() && rest[place] != rest[0]) {
        if (rest[place] != '\\') {
            text += rest[place++];
        } else if (++place < rest.size()) {
            if (const size_t known = letters.find(rest[place]); known != letters.npos)
                text += meanings[known];
            // An unknown escape sequence adds nothing to the text, and its character is skipped
            // whole.
            place += quor::firstCharacter(rest.substr(place)).length;
        }
    }
    return {FormulaSymbol::StringLiteral, token(FormulaSymbol::Undefined, place + 1).source, std::move(text)};
}

FormulaA2LLexer::Token FormulaA2LLexer::readNumber() {
    using enum FormulaSymbol;
    const std::string_view rest = source.rest();
    const bool isHexadecimal = rest.starts_with("0x") || rest.starts_with("0X");
    const size_t length = isHexadecimal ? endOfRun(rest, hexadecimalDigits, 2) : decimalLiteralLength(rest);
    // The letter is included in the token, so "12ab" gives an undefined token with the source
    // "12a".
    if (length < rest.size() && quor::isAsciiLetter(rest[length]))
        return {Undefined, token(Undefined, length + 1).source, "Invalid character in numeric literal"};
    return token(isHexadecimal || endOfRun(rest, decimalDigits, 0) == length ? IntLiteral : DoubleLiteral,
                 length);
}

FormulaA2LLexer::Token FormulaA2LLexer::readIdentifier() {
    const std::string_view rest = source.rest(),
                           word(rest.begin(), std::ranges::find_if_not(rest, isWordPart));
    const FormulaSymbol other =
        isInputVariable(word) ? FormulaSymbol::InputVariable : FormulaSymbol::Identifier;
    // A keyword takes precedence over the other two meanings.
    return token(quor::parsers::lang_formula_a2l::findKeyword(word).value_or(other), word.size());
}

} // namespace quorcom
