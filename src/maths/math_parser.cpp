/*
 * Reads a maths script by recursive descent and hands it to a builder in postfix order, without
 * building a tree. The parse methods share one lexer and emit what they have read, so operands
 * reach the builder before their operator. A syntax error doesn't unwind the calls: the lexer
 * reports it, hasStopped() then ends the loops and holds back operators, and the first message
 * becomes the result. On request, names and units are also recorded with their places.
 */
#include "maths/math_parser.h"

#include <charconv>
#include <limits>

#include "framework/base/numbers.h"
#include "maths/math_lexer.h"

namespace qtr {

namespace {

// A higher number binds more loosely. Statements, arguments and parenthesised expressions start
// from this limit, so they also take assignments.
constexpr int loosestPrecedence = 14;
constexpr int assignmentPrecedence = 14;

/// Reads an unsigned number. If it needs more than 64 bits, returns the highest possible number.
std::uint64_t toUnsigned(std::string_view text, int base = 10) {
    // from_chars() stops at the first character that isn't a digit, so "12u" gives 12. Without any
    // digit it leaves the value alone, hence the 0.
    std::uint64_t value = 0;
    const auto result = std::from_chars(text.data(), text.data() + text.size(), value, base);
    return result.ec == std::errc::result_out_of_range ? std::numeric_limits<std::uint64_t>::max() : value;
}

std::uint64_t integerOf(std::string_view text) {
    // "0x1F" is read as "1F" with base 16, which gives 31. With the prefix, from_chars() would
    // stop at the x and return 0.
    const bool isHexadecimal = text.size() > 1 && (text[1] == 'x' || text[1] == 'X');
    return isHexadecimal ? toUnsigned(text.substr(2), 16) : toUnsigned(text);
}

double realOf(std::string_view text) {
    return quor::parseNumber<double>(text).value_or(std::numeric_limits<double>::infinity());
}

bool endsWithLetter(std::string_view text, char letter) {
    return (text.back() | 0x20) == letter;
}

class Parser {
  public:
    using Token = MathLexer::Token;

    Parser(quor::parsers::SourceStack& source, quor::parsers::Reporter& reporter,
           IMathProgramBuilder& builder, std::vector<MathTokenRecord>* records)
        : start(source.position()), lexer(source, &reporter), builder(builder), records(records) {}

    void parseScript() {
        requireStatement();
        // The statement after a semicolon may be missing, so "x;" is complete. An empty statement
        // also ends the loop: in "x;;y", the second semicolon and the y are left over.
        while (lexer.accept(MathOp::Semicolon) && parseExpression(loosestPrecedence)) {
        }
        if (lexer.current().symbol == MathOp::Error) lexer.fail(MathOp::None);
        emitOperator(MathOp::End);
    }

    /// Returns the range of the current token; empty at the end of the script.
    ScriptRange placeOfCurrent() const { return placeOf(lexer.current()); }

  private:
    ScriptRange placeOf(const Token& token) const {
        return {int(token.source.data() - start), int(token.source.size())};
    }

    ScriptRange record(const Token& token, MathOp kind, int argumentCount = 0) {
        const ScriptRange place = placeOf(token);
        if (records) records->push_back({place, quor::String(token.text), kind, argumentCount});
        return place;
    }

    void emitOperator(MathOp op) {
        if (!lexer.hasStopped()) builder.emitOperator(op);
    }

    void emitInput(const Token& name, std::uint64_t index) {
        const ScriptRange place = record(name, MathOp::PushInputVariable);
        if (records) records->back().input = index;
        builder.emitInputVariable(index, place);
    }

    void requireStatement() { require(parseExpression(loosestPrecedence)); }

    void require(bool isThere) {
        // This doesn't throw. The callers go on, and the checks of hasStopped() keep later
        // operators from the builder.
        if (!isThere) lexer.fail(MathOp::Expression);
    }

    void requireSign(MathOp sign) {
        if (!lexer.accept(sign)) lexer.fail(sign);
    }

    /// Returns the precedence of the current operator, or 0 if there is none.
    int precedenceOfCurrent() const {
        const MathOp op = lexer.current().symbol;
        return !lexer.hasStopped() && operandCount(op) == 2 ? GetPrecedenceOf(op) : 0;
    }

    /// Reads an operand, and all following operators that bind at least as tightly as `loosest`. Operators
    /// with the same precedence are evaluated from left to right, even assignments.
    bool parseExpression(int loosest) {
        if (!parseOperand()) return false;
        for (int precedence = precedenceOfCurrent(); precedence != 0 && precedence <= loosest;
             precedence = precedenceOfCurrent()) {
            const MathOp op = lexer.current().symbol;
            lexer.accept(op);
            const bool isAssignment = precedence == assignmentPrecedence;
            // The right operand only takes operators that bind more tightly, so the next one of
            // the same precedence is left to this loop: "x - y - z" is emitted as x y - z -. After
            // an assignment the limit is 12, not 13, so an operator of precedence 13 would apply
            // to the result of the assignment.
            require(parseExpression(isAssignment ? assignmentPrecedence - 2 : precedence - 1));
            emitOperator(op);
        }
        return true;
    }

    bool parseOperand() {
        if (lexer.hasStopped()) return false;
        // Signs, parentheses, calls and layers all recurse through this method, so one counter
        // limits the nesting.
        if (depth == deepestNesting) {
            lexer.fail("The script is nested too deeply", lexer.current().source);
            return false;
        }
        ++depth;
        const bool isThere = parsePrefixed() || (parsePrimary() && parseUnits());
        --depth;
        return isThere;
    }

    bool parsePrefixed() {
        const MathOp sign = lexer.current().symbol;
        // Where an operand is expected, a minus sign is a negation. A plus sign is read too, but
        // emits nothing.
        const MathOp op = sign == MathOp::Subtract ? MathOp::Negate : sign;
        if (sign != MathOp::Add && (operandCount(op) != 1 || GetPrecedenceOf(op) != 2)) return false;
        lexer.accept(sign);
        require(parseOperand());
        if (sign != MathOp::Add) emitOperator(op);
        return true;
    }

    bool parseUnits() {
        while (lexer.accept(MathOp::ConvertUnitsUnresolved)) {
            const Token units = lexer.last();
            builder.emitUnits(units.text, record(units, MathOp::ConvertUnitsUnresolved));
        }
        return true;
    }

    bool parsePrimary() {
        if (lexer.accept(MathOp::OpenParen)) {
            requireStatement();
            requireSign(MathOp::CloseParen);
            return true;
        }
        if (lexer.accept(MathOp::PushF64)) return builder.emitReal(realOf(lexer.last().text)), true;
        if (lexer.accept(MathOp::PushInt) || lexer.accept(MathOp::PushUInt))
            return parseInteger(lexer.last().text);
        if (lexer.accept(MathOp::Identifier)) return parseName(lexer.last());
        if (lexer.accept(MathOp::EnterLayer)) return parseLayer(lexer.last());
        if (lexer.accept(MathOp::PushInputVariable)) return parseInput(lexer.last());
        if (lexer.accept(MathOp::PushVariable)) {
            const Token name = lexer.last();
            builder.emitVariable(name.text, record(name, MathOp::PushVariable));
            return true;
        }
        if (lexer.accept(MathOp::SingleQuotedString)) return parseChannel(lexer.last());
        return false;
    }

    /// Without a suffix, a number is only unsigned if it is too large for a signed type.
    bool parseInteger(std::string_view text) {
        // A minus sign isn't part of the text, as parsePrefixed() has read it. For
        // -9223372036854775808, the number here is one above the highest signed value, so it is
        // emitted as unsigned and then negated.
        const std::uint64_t value = integerOf(text);
        const bool isSigned =
            !endsWithLetter(text, 'u') &&
            (endsWithLetter(text, 'i') || value <= std::uint64_t(std::numeric_limits<std::int64_t>::max()));
        if (isSigned)
            builder.emitInteger(std::int64_t(value));
        else
            builder.emitUnsigned(value);
        return true;
    }

    bool parseInput(Token variable) {
        // "$3" gives 3 and thus the input 2. A number with more than 64 bits becomes the highest
        // one, so the builder gets a huge index and not a wrapped one.
        const std::uint64_t number = toUnsigned(std::string_view(variable.text).substr(1));
        if (number == 0) {
            // Still returns true below, as with false the callers would also report a missing
            // expression.
            lexer.fail("Invalid input variable: " + variable.text + ", must be $1 or greater.",
                       variable.source);
        } else {
            emitInput(variable, number - 1);
        }
        return true;
    }

    bool parseChannel(Token name) {
        if (name.text.empty()) {
            lexer.fail("Empty channel reference", name.source);
        } else {
            builder.emitChannel(name.text, record(name, MathOp::PushChannelName));
        }
        return true;
    }

    bool parseName(Token name) {
        // The parenthesis is checked first, so "x(" begins a call of a function named x and isn't
        // an input.
        if (lexer.accept(MathOp::OpenParen)) return parseCall(name);
        static constexpr std::string_view inputs = "xyzw";
        const size_t input =
            name.text.size() == 1 ? inputs.find(char(name.text[0] | 0x20)) : std::string::npos;
        if (input != std::string::npos) {
            emitInput(name, input);
        } else {
            builder.emitConstant(name.text, record(name, MathOp::PushF64));
        }
        return true;
    }

    bool parseCall(Token name) {
        int count = 0;
        if (!lexer.accept(MathOp::CloseParen)) {
            do {
                requireStatement();
                ++count;
            } while (lexer.accept(MathOp::Comma));
            requireSign(MathOp::CloseParen);
        }
        // The count is known only now, so a call is recorded after the names in its arguments:
        // "f(x)" gives x, then f.
        const ScriptRange place = record(name, MathOp::Call, count);
        if (!lexer.hasStopped()) builder.emitCall(name.text, count, place);
        return true;
    }

    bool parseLayer(Token word) {
        record(word, MathOp::EnterLayer);
        requireSign(MathOp::OpenParen);
        requireStatement();
        requireSign(MathOp::CloseParen);
        emitOperator(MathOp::EnterLayer);
        // The body reaches as far as a statement would, so it also takes the binary operators that
        // follow its first operand.
        requireStatement();
        emitOperator(MathOp::LeaveLayer);
        return true;
    }

    const char* const start;
    MathLexer lexer;
    IMathProgramBuilder& builder;
    std::vector<MathTokenRecord>* const records;
    int depth = 0;
};

} // namespace

MathParseResult parseMathScript(const quor::String& script, IMathProgramBuilder& builder,
                                std::vector<MathTokenRecord>* records) {
    quor::parsers::ListReporter reporter;
    ScriptRange ignored;
    try {
        // The tokens point into this text, so it has to outlive the parser. Offsets count its
        // bytes.
        const std::string text = script.toUtf8();
        quor::parsers::SourceStack source(text);
        Parser parser(source, reporter, builder, records);
        parser.parseScript();
        // For "x;;y" the next token is at byte 2 of 4, so the ignored range is {2, 2}.
        if (const ScriptRange next = parser.placeOfCurrent(); next.length > 0)
            ignored = {next.offset, int(text.size()) - next.offset};
    } catch (const quor::Exception& error) {
        return {false, {}, error.message()};
    }
    if (reporter.isOk()) return {.ignored = ignored};
    // A failure can cause more messages while the callers return, so the first one is used.
    const auto& [code, location, text] = reporter.messages().front();
    return {false, {int(location.offset), int(location.length)}, quor::String(text)};
}

} // namespace qtr
