/*
 * Translates a formula into instructions for a stack program in a single pass, by recursive
 * descent. Operands are emitted before their operator, so "1 + 2" becomes 1, 2, plus. Each level
 * of the grammar calls the next tighter one, from conditionals through operators and signs to
 * primary expressions. Objects, versions and system constants are resolved during this pass, and
 * the text of a constant is compiled in place by a lexer of its own. The lexers report to
 * `FirstErrorEnds`, so that the first error leaves all levels as an exception, which `parse` turns
 * into its result.
 */
#include "ecu/formula/formula_a2l_parser.h"

#include <algorithm>
#include <charconv>
#include <limits>

#include "ecu/formula/formula_a2l_lexer.h"
#include "ecu/formula/formula_functions.h"
#include "ecu/model/i_calibration.h"
#include "ecu/model/qin.h"
#include "framework/base/string_list.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "framework/serial/parsers/version_range.h"

namespace quorcom {

using quor::parsers::Code;

namespace {

constexpr size_t mostConstants = 4096, mostConstantBytes = 1 << 20, longestLiteral = 63;

/// Thrown to leave the parser from any depth.
struct FormulaError {
    quor::parsers::Message message;
    // Set once the message names the innermost constant, so that outer constants don't add their
    // names.
    bool namesConstant = false;
};

struct FirstErrorEnds : quor::parsers::Reporter {
    void report(const quor::parsers::Message& message) override { throw FormulaError{message}; }
};

/// Returns the value of an integer literal, or INT64_MAX if it has more than 63 bits.
int64_t integerOfLiteral(std::string_view text) {
    text = text.substr(0, longestLiteral);
    const bool isHexadecimal = text.starts_with("0x") || text.starts_with("0X");
    int64_t number = 0;
    // `from_chars` doesn't understand the prefix 0x, so it is skipped: "0x10" is read as "10" in
    // base 16 and gives 16.
    const auto read = std::from_chars(text.data() + (isHexadecimal ? 2 : 0), text.data() + text.size(),
                                      number, isHexadecimal ? 16 : 10);
    return read.ec == std::errc::result_out_of_range ? INT64_MAX : number;
}

std::optional<double> realOfLiteral(std::string_view text) {
    text = text.substr(0, longestLiteral);
    double number = 0;
    const std::errc error = std::from_chars(text.data(), text.data() + text.size(), number).ec;
    if (error == std::errc::invalid_argument) return std::nullopt;
    if (error == std::errc()) return number;
    // `from_chars` reports values that are too large and too small alike and leaves the number
    // unchanged. Literals have no sign of their own, so a minus can only belong to the exponent:
    // 1e999 becomes infinity and 1e-999 becomes 0.
    return text.find('-') == text.npos ? std::numeric_limits<double>::infinity() : 0;
}

std::optional<ItemKind> kindNamedBy(FormulaSymbol keyword) {
    using enum FormulaSymbol;
    constexpr std::pair<FormulaSymbol, ItemKind> kinds[] = {{OptionReference, ItemKind::Option},
                                                            {TableReference, ItemKind::Table},
                                                            {MapReference, ItemKind::Map},
                                                            {ChannelReference, ItemKind::Parameter},
                                                            {EcuStringReference, ItemKind::String}};
    for (const auto& [symbol, kind] : kinds)
        if (symbol == keyword) return kind;
    return std::nullopt;
}

} // namespace

// Counts one level of nesting for as long as it lives, which bounds the recursion and thus the use
// of the call stack. The depth goes back even if the constructor throws, because the member is
// complete by then.
class FormulaA2LParser::Level {
  public:
    explicit Level(FormulaA2LParser& parser) : deeper(parser.depth, parser.depth + 1) {
        if (parser.depth > deepestNesting)
            parser.fail(Code::SyntaxError, "Expression is nested too deeply", parser.lexer->current().source);
    }

  private:
    quor::ValueScope<int> deeper;
};

std::optional<quor::parsers::Message> FormulaA2LParser::parse(std::string_view formula) {
    quor::parsers::SourceStack source(formula);
    FirstErrorEnds errors;
    try {
        // The lexer reads its first token in the constructor, which can already throw, so it must
        // be inside the try block. Instructions emitted before an error stay in the program.
        FormulaA2LLexer own(source, &errors);
        const quor::ValueScope reading(lexer, &own);
        parseConditional();
        return std::nullopt;
    } catch (const FormulaError& error) {
        return error.message;
    }
}

// Skips comments, so the grammar doesn't see them. Only `expectAtOnce` looks at the current token
// directly.
FormulaSymbol FormulaA2LParser::ahead() {
    while (lexer->current().symbol == FormulaSymbol::Comment) lexer->advance();
    return lexer->current().symbol;
}

bool FormulaA2LParser::accept(FormulaSymbol symbol) {
    if (ahead() != symbol) return false;
    lexer->advance();
    return true;
}

void FormulaA2LParser::expect(FormulaSymbol symbol) {
    if (!accept(symbol)) lexer->reportExpected(symbol);
}

// Doesn't skip comments, unlike `expect`, so a comment within a version test is an error.
void FormulaA2LParser::expectAtOnce(FormulaSymbol symbol) {
    if (lexer->current().symbol != symbol) lexer->reportExpected(symbol);
    lexer->advance();
}

// Callers count on not getting control back, as the reporter of the lexer throws. Some use a value
// right after the check that it exists.
void FormulaA2LParser::fail(Code code, std::string text, std::string_view place) {
    lexer->report(code, std::move(text), place);
}

// Returns the index of the instruction, so that a jump can get its target later. A reference
// wouldn't do, because further instructions can move the storage.
size_t FormulaA2LParser::emit(FormulaSymbol code) {
    program.instructions.push_back({code});
    return program.instructions.size() - 1;
}

void FormulaA2LParser::push(FormulaA2LValue value) {
    program.instructions.push_back({value.kind, std::move(value)});
}

void FormulaA2LParser::parseNested() {
    const Level level(*this);
    parseConditional();
}

void FormulaA2LParser::parseConditional() {
    parseOperators(1);
    if (!accept(FormulaSymbol::Question)) return;
    // Jump targets are indexes in the whole program. In an empty program, "X ? 1 : 2" gives X at
    // 0, the conditional jump at 1, the value 1 at 2, the jump at 3 and the value 2 at 4. The
    // first jump then goes to 4, and the second to 5, just past the end.
    const size_t toOtherwise = emit(FormulaSymbol::JumpIfZero);
    parseNested();
    expect(FormulaSymbol::Colon);
    const size_t toEnd = emit(FormulaSymbol::Jump);
    parseNested();
    program.instructions[toOtherwise].operand = toEnd + 1;
    program.instructions[toEnd].operand = program.instructions.size();
}

void FormulaA2LParser::parseOperators(int lowestPrecedence) {
    parseUnary();
    for (FormulaSymbol sign = ahead(); factsOf(sign).precedence >= lowestPrecedence; sign = ahead()) {
        lexer->advance();
        // The right side takes only operators that bind tighter, so equal ones group from the
        // left: "8 - 4 - 2" is emitted as 8, 4, minus, 2, minus. The precedence rises with each
        // call, so this recursion needs no level of its own.
        parseOperators(factsOf(sign).precedence + 1);
        emit(sign);
    }
}

void FormulaA2LParser::parseUnary() {
    using enum FormulaSymbol;
    const FormulaSymbol sign = ahead();
    if (sign != Bang && sign != Minus && sign != Plus) return parsePrimary();
    lexer->advance();
    // Each sign counts as a level, since a long row of signs recurses just as parentheses do.
    const Level level(*this);
    parseUnary();
    // A minus sign before an operand needs its own code, as `Minus` is the operator with two
    // operands. A plus sign has no effect.
    if (sign != Plus) emit(sign == Bang ? LogicalNot : Negate);
}

void FormulaA2LParser::parsePrimary() {
    using enum FormulaSymbol;
    if (accept(LeftParen)) {
        parseNested();
        return expect(RightParen);
    }
    if (accept(DoubleLiteral)) {
        const auto number = realOfLiteral(lexer->last().text);
        if (!number) fail(Code::SyntaxError, "Invalid number: " + lexer->last().text, lexer->last().source);
        return push(FormulaA2LValue::of(*number));
    }
    if (accept(IntLiteral)) return push(FormulaA2LValue::of(double(integerOfLiteral(lexer->last().text))));
    if (accept(StringLiteral)) return push(FormulaA2LValue::of(lexer->last().text));
    if (accept(Sysc)) return parseSystemConstant();
    if (accept(InputVariable)) return parseInputVariable();
    if (accept(Exists)) return parseReference(true);
    // The keyword is only looked at here, because `parseReference` reads it itself to find the
    // kind.
    if (kindNamedBy(ahead())) return parseReference(false);
    if (!accept(Identifier)) return lexer->reportExpected(Expression);
    if (!parseVersionTest()) parseCall();
}

void FormulaA2LParser::parseInputVariable() {
    const std::string& text = lexer->last().text;
    // Variables are numbered from 1 and inputs from 0, so X3 reads input 2, and a plain X is the
    // same as X1. The number 0 and the hexadecimal form are errors.
    const int64_t number = text == "X" ? 1 : text.starts_with("X0x") ? 0 : integerOfLiteral(text.substr(1));
    if (number == 0) fail(Code::SyntaxError, "Invalid input variable: " + text, lexer->last().source);
    push({.kind = FormulaSymbol::InputVariable, .input = size_t(number - 1)});
}

void FormulaA2LParser::parseReference(bool isOnlyAsked) {
    const FormulaSymbol keyword = ahead();
    const auto kind = kindNamedBy(keyword);
    if (!kind) return lexer->reportExpected(FormulaSymbol::ObjectReference);
    lexer->advance();
    expect(FormulaSymbol::LeftParen);
    const Qin* const definition = context ? context->definition() : nullptr;
    const QinItem* found = nullptr;
    quor::StringList names;
    std::string_view place;
    do {
        expect(FormulaSymbol::StringLiteral);
        if (names.empty()) place = lexer->last().source;
        names.push_back(lexer->last().text);
        // The names are alternatives, and the first one that exists wins. The others must still be
        // read for their syntax and for the error message.
        if (!found && definition) found = definition->findObject(*kind, names.back());
    } while (accept(FormulaSymbol::Comma));
    expect(FormulaSymbol::RightParen);
    // The answer is fixed during compilation, and a missing object is no error here. The object
    // isn't added to the program's references.
    if (isOnlyAsked) return push(FormulaA2LValue::of(found ? 1.0 : 0.0));
    if (!found) {
        const String text = quor::translate("%0 not found: '%1'")
                                .arg(String(formulaSymbolName(keyword)))
                                .arg(quor::join(names, "', '"));
        return fail(Code::UndeclaredIdentifier, text.toUtf8(), place);
    }
    program.refer(found->as<EcuObject>());
    push(FormulaA2LValue::of(found->as<EcuObject>()));
}

void FormulaA2LParser::parseCall() {
    // The name must be kept now, since reading the arguments changes the last token.
    const std::string_view name = lexer->last().source;
    if (!accept(FormulaSymbol::LeftParen)) return lexer->reportExpected(FormulaSymbol::ArgumentList);
    size_t count = 0;
    if (!accept(FormulaSymbol::RightParen)) {
        do {
            parseNested();
            ++count;
        } while (accept(FormulaSymbol::Comma));
        expect(FormulaSymbol::RightParen);
    }
    const FormulaFunction* const function = findFormulaFunction(name);
    if (!function) return fail(Code::UndeclaredIdentifier, "Unknown function: " + std::string(name), name);
    if (count < function->arity)
        fail(Code::SyntaxError, "Too few arguments for function: " + std::string(name), name);
    if (count > function->arity && !function->takesMore)
        fail(Code::SyntaxError, "Too many arguments for function: " + std::string(name), name);
    // The arguments have left their instructions in order before the call, which carries their
    // number for functions that take more than their arity.
    program.instructions.push_back(
        {.code = FormulaSymbol::FunctionCall, .operand = count, .function = function});
}

bool FormulaA2LParser::parseVersionTest() {
    const std::string_view name = lexer->last().source;
    // Nothing has been consumed yet, so `parseCall` can go on with the same identifier.
    if (name != "version" && name != "version_raw" && name != "version_extension") return false;
    expectAtOnce(FormulaSymbol::LeftParen);
    expectAtOnce(FormulaSymbol::StringLiteral);
    // The range must be read before the closing parenthesis, which then becomes the last token.
    // Its errors go to the reporter of the parser and don't end the compilation.
    const quor::VersionRangeExpr range(lexer->last().text, reporter);
    expectAtOnce(FormulaSymbol::RightParen);
    const Qin* const definition = context ? context->definition() : nullptr;
    push(FormulaA2LValue::of(definition && range.matches(definition->versionCalled(name)) ? 1.0 : 0.0));
    return true;
}

void FormulaA2LParser::parseSystemConstant() {
    expect(FormulaSymbol::LeftParen);
    expect(FormulaSymbol::Identifier);
    const std::string_view place = lexer->last().source;
    const std::string name(place);
    const auto text = context ? context->systemConstant(name) : std::nullopt;
    if (!text) return fail(Code::UndeclaredIdentifier, "System constant not defined: " + name, place);
    constantBytes += text->size();
    // A constant is compiled anew at each mention, so constants that mention others several times
    // can grow quickly. The limits apply to all mentions together, and a constant that is still
    // open would contain itself.
    if (++constantCount > mostConstants || constantBytes > mostConstantBytes ||
        std::ranges::count(openConstants, name) != 0)
        fail(Code::ExecutionError, "Too many system constants included, possible infinite recursion", place);
    try {
        parseConstantText(name, *text);
    } catch (FormulaError& error) {
        // Moves the error to the constant's name, as authors only see the formula.
        if (!std::exchange(error.namesConstant, true))
            error.message.text += " (in system constant " + name + ")";
        // Unwinding has already restored the outer lexer, which knows this place. If A mentions B
        // and B has an error, the message names B, but its location ends up at A in the formula.
        error.message.location = lexer->locationOf(place);
        throw;
    }
    expect(FormulaSymbol::RightParen);
}

void FormulaA2LParser::parseConstantText(const std::string& name, const std::string& text) {
    quor::parsers::SourceStack source(text, name);
    FirstErrorEnds errors;
    FormulaA2LLexer own(source, &errors);
    const quor::ValueScope reading(lexer, &own);
    openConstants.push_back(name);
    // The constant is a complete expression of its own, as if in parentheses. If its text is "1 +
    // 2", then doubling the constant gives 6 and not 5.
    parseNested();
    // A constant must be used up entirely, unlike a formula. `ahead` goes first to skip trailing
    // comments, and the empty source tells the end from an invalid character.
    if (ahead() != FormulaSymbol::Undefined || !own.current().source.empty()) own.reportUnexpected();
    openConstants.pop_back();
}

} // namespace quorcom
