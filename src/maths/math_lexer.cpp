/*
 * Cuts a maths script into tokens, one for each call of read(). It skips blanks and comments, then
 * lets the first character choose between numbers, variables, quoted texts, units, names and
 * signs. Helpers measure the token in the rest of the source, and take() or takeError() removes
 * that many bytes, so that the next read() goes on behind it. A malformed word doesn't stop the
 * reading: it becomes an Error token that carries its message, and fail() reports that message if
 * the token is the current one.
 */
#include "maths/math_lexer.h"

#include <algorithm>

#include "framework/base/characters.h"
#include "framework/base/text_encoding.h"
#include "framework/serial/parsers/keyword_tree.h"

namespace qtr {

namespace {

using quor::isAsciiLetter;
using quor::isDigit;
using quor::lowerAscii;
using quor::parsers::KeywordTree;
using quor::parsers::SourceView;

// The longest sign that fits is taken, so ">>=" is one token rather than ">>" and "=". A minus is
// Subtract even in front of an operand; Negate never comes from here.
const KeywordTree<MathOp>& signs() {
    static const KeywordTree<MathOp> tree = {
        {"(", MathOp::OpenParen},
        {")", MathOp::CloseParen},
        {">>=", MathOp::ShiftRightAssign},
        {"<<=", MathOp::ShiftLeftAssign},
        {"+=", MathOp::AddAssign},
        {"-=", MathOp::SubtractAssign},
        {"*=", MathOp::MultiplyAssign},
        {"/=", MathOp::DivideAssign},
        {"%=", MathOp::ModuloAssign},
        {"&=", MathOp::AndAssign},
        {"^=", MathOp::XorAssign},
        {"|=", MathOp::OrAssign},
        {">>", MathOp::ShiftRight},
        {"<<", MathOp::ShiftLeft},
        {"&&", MathOp::LogicalAnd},
        {"||", MathOp::LogicalOr},
        {"<=", MathOp::LessEqual},
        {">=", MathOp::GreaterEqual},
        {"==", MathOp::Equal},
        {"!=", MathOp::NotEqual},
        {";", MathOp::Semicolon},
        {",", MathOp::Comma},
        {":", MathOp::Colon},
        {"=", MathOp::Assign},
        {"&", MathOp::BitwiseAnd},
        {"!", MathOp::LogicalNot},
        {"~", MathOp::BitwiseNot},
        {"-", MathOp::Subtract},
        {"+", MathOp::Add},
        {"*", MathOp::Multiply},
        {"**", MathOp::Power},
        {"/", MathOp::Divide},
        {"%", MathOp::Modulo},
        {"<", MathOp::Less},
        {">", MathOp::Greater},
        {"^", MathOp::BitwiseXor},
        {"|", MathOp::BitwiseOr},
        {"?", MathOp::Question},
    };
    return tree;
}

bool isNameStart(char character) {
    return isAsciiLetter(character) || character == '_';
}

bool isNamePart(char character) {
    return isNameStart(character) || isDigit(character);
}

bool isHexDigit(char character) {
    const char lower = lowerAscii(character);
    return isDigit(character) || (lower >= 'a' && lower <= 'f');
}

// The result counts from the beginning of the text, including the part before `start`: "$12+" with
// start 1 gives 3 for digits. The start is clamped because substr() throws if it lies beyond the
// end.
template <class Test>
size_t lengthWhile(std::string_view text, Test test, size_t start) {
    return size_t(std::ranges::find_if_not(text.substr(std::min(start, text.size())), test) - text.begin());
}

/// Returns the length of a number, which consists of digits, a point, and an exponent with its sign.
size_t decimalLength(std::string_view text) {
    bool hasPoint = false, hasExponent = false;
    size_t length = 0;
    for (; length < text.size(); ++length) {
        const char character = lowerAscii(text[length]);
        const bool isSign = character == '+' || character == '-';
        // A sign belongs to the number only right behind the "e": "1.5e-3+2" gives 6, and the plus
        // is left for the next token. Looking back is possible because read() comes here only if
        // the first character is a digit.
        if (isDigit(character) || (isSign && lowerAscii(text[length - 1]) == 'e')) continue;
        // A second point, or a point in the exponent, ends the number: "1.2.3" gives 3.
        if (character == '.' && !hasPoint && !hasExponent) {
            hasPoint = true;
        } else if (character == 'e' && !hasExponent) {
            hasExponent = true;
        } else {
            break;
        }
    }
    return length;
}

/// Returns what a backslash and this character stand for. Empty if they stand for nothing.
std::string_view escaped(char character) {
    // Both strings have the same order, so a place in one is valid in the other: "n" is at place
    // 7, where the second has the line feed.
    static constexpr std::string_view letters = "\"'?\\abfnrtv", characters = "\"'?\\\a\b\f\n\r\t\v";
    const size_t place = letters.find(character);
    return place == std::string_view::npos ? std::string_view() : characters.substr(place, 1);
}

} // namespace

MathLexer::MathLexer(quor::parsers::SourceStack& source, quor::parsers::Reporter* reporter)
    : TokenLexer(source, reporter) {
    // A virtual call from the base constructor couldn't reach read() of this class, so the start
    // is made here.
    start();
}

void MathLexer::fail(MathOp expected) {
    // The text of an Error token is its message, which tells more than the name of the expected
    // token would.
    if (current().symbol == MathOp::Error) return fail(current().text, current().source);
    reportExpected(expected);
}

void MathLexer::fail(std::string message, SourceView place) {
    stop(std::move(message), quor::parsers::Code::SyntaxError, place);
}

MathLexer::Token MathLexer::take(MathOp op, size_t length) {
    // The view must be made before skip(), which moves the beginning of the rest.
    const SourceView view = source.rest().substr(0, length);
    source.skip(length);
    return {op, view, std::string(view)};
}

MathLexer::Token MathLexer::takeError(const char* message, size_t length) {
    Token token = take(MathOp::Error, length);
    // Only the text is replaced. The token's source still covers the faulty characters, so the
    // message can be placed there.
    token.text = message;
    return token;
}

void MathLexer::skipBlanks() {
    while (!source.rest().empty()) {
        const std::string_view rest = source.rest();
        if (rest.front() == '#') {
            // The line break stays, and the next round skips it as a blank. A comment on the last
            // line has no break, so the length is clamped to the rest.
            source.skip(std::min(rest.find_first_of("\r\n"), rest.size()));
        } else if (const auto [character, length] = quor::firstCharacter(rest); quor::isSpace(character)) {
            source.skip(length);
        } else {
            return;
        }
    }
}

MathLexer::Token MathLexer::read() {
    skipBlanks();
    const std::string_view rest = source.rest();
    // A zero byte ends the script like the real end. Nothing is taken, so reading again gives None
    // again.
    if (rest.empty() || rest.front() == '\0') return {MathOp::None, rest.substr(0, 0), {}};
    const char first = rest.front();
    if (isDigit(first)) return readNumber();
    if (first == '$') return readVariable();
    if (first == '\'') return readQuoted(MathOp::SingleQuotedString);
    if (first == '"') return readQuoted(MathOp::DoubleQuotedString);
    if (first == '[') return readUnits();
    if (isNameStart(first) || first == '@') {
        // "@" may begin a name, but only in front of a letter or underscore: "@a1" is one
        // identifier, while "@1" is the identifier "@" and then a number.
        const bool isLoneAtSign = first == '@' && (rest.size() == 1 || !isNameStart(rest[1]));
        const size_t length = isLoneAtSign ? 1 : lengthWhile(rest, isNamePart, 1);
        // The whole word is compared, so "layers" remains an identifier.
        return take(rest.substr(0, length) == "layer" ? MathOp::EnterLayer : MathOp::Identifier, length);
    }
    const auto sign = signs().longestAt(rest);
    return sign ? take(sign->symbol, sign->length) : take(MathOp::None, quor::firstCharacter(rest).length);
}

/// The suffix "u", "i" or "f" determines the type. Without a suffix, only hexadecimal numbers are integers.
MathLexer::Token MathLexer::readNumber() {
    const std::string_view rest = source.rest();
    const bool isHexadecimal = rest.size() > 1 && rest[0] == '0' && lowerAscii(rest[1]) == 'x';
    // "f" is a digit of a hexadecimal number and is already counted here: "0x1F" has length 4. It
    // can therefore be a suffix only for decimal numbers.
    size_t length = isHexadecimal ? lengthWhile(rest, isHexDigit, 2) : decimalLength(rest);
    const bool isReal =
        !isHexadecimal && rest.substr(0, length).find_first_of(".eE") != std::string_view::npos;
    const char suffix = length < rest.size() ? lowerAscii(rest[length]) : '\0';
    if (isReal && (suffix == 'u' || suffix == 'i'))
        return takeError("Invalid suffix on floating point number", length);
    const bool isWhole = suffix == 'u' || suffix == 'i';
    // The suffix becomes part of the token's text: "10i" is a PushInt of length 3, while plain
    // "10" is a PushF64.
    if (isWhole || (suffix == 'f' && !isHexadecimal)) ++length;
    // A number can't run into a word. In "10ms" the error token takes "10m", including the first
    // wrong letter.
    if (length < rest.size() && isAsciiLetter(rest[length]))
        return takeError("Invalid character in numeric literal", length + 1);
    if (suffix == 'u') return take(MathOp::PushUInt, length);
    return take(isHexadecimal || isWhole ? MathOp::PushInt : MathOp::PushF64, length);
}

MathLexer::Token MathLexer::readVariable() {
    const std::string_view rest = source.rest();
    if (rest.size() == 1)
        return takeError("Unexpected end of input in variable name / input variable index", 1);
    // The text keeps its "$". An index ends at the first character that isn't a digit, so "$12ab"
    // gives "$12" and then the identifier "ab".
    if (isDigit(rest[1])) return take(MathOp::PushInputVariable, lengthWhile(rest, isDigit, 1));
    if (isNameStart(rest[1])) return take(MathOp::PushVariable, lengthWhile(rest, isNamePart, 1));
    return takeError("Invalid character in variable name / input variable index", 1);
}

/// A text without its closing quote ends with the script.
MathLexer::Token MathLexer::readQuoted(MathOp op) {
    const std::string_view rest = source.rest();
    std::string text;
    size_t place = 1;
    // Only the kind of quote that opened the text closes it, so the other kind can stand inside
    // without a backslash.
    for (; place < rest.size() && rest[place] != rest[0]; ++place) {
        if (rest[place] != '\\') {
            // The step to the character behind the backslash also keeps an escaped quote from
            // ending the loop. An unknown escape adds nothing to the text.
            text += rest[place];
        } else if (++place < rest.size()) {
            text += escaped(rest[place]);
        }
    }
    // The extra 1 is for the closing quote. Without one, `place` is already at the end, or one
    // beyond it after a final backslash, so the length is clamped.
    Token token = take(op, std::min(place + 1, rest.size()));
    token.text = std::move(text);
    return token;
}

MathLexer::Token MathLexer::readUnits() {
    const std::string_view rest = source.rest();
    const size_t end = std::min(rest.find(']'), rest.size());
    // An end of 1 means "[]", or a lone "[" at the end of the script, where only one character can
    // be taken. For "[km/h]" the end is 5, and the text becomes "km/h".
    if (end == 1) return takeError("Empty units expression", std::min<size_t>(2, rest.size()));
    Token token = take(MathOp::ConvertUnitsUnresolved, std::min(end + 1, rest.size()));
    token.text = std::string(rest.substr(1, end - 1));
    return token;
}

} // namespace qtr
