/*
 * Turns the entries of a display's formula into a MathAst by recursive descent. The tree serves as
 * a stack: a term or expression that has been read leaves one expression on it, and operators and
 * calls take theirs off and push the combined node. Binary operators have no precedence and apply
 * from left to right. The methods that look for a term return false, with nothing read, if there
 * is none; where one is required, a MathVMException is thrown.
 */
#include "maths/operator_list_parser.h"

#include <algorithm>

#include "framework/base/translate.h"
#include "maths/math_errors.h"

namespace qtr {

namespace {

[[noreturn]] void fail(const quor::String& problem) {
    throw MathVMException(quor::translate("Syntax Error: %0").arg(problem).text());
}

MathOp operatorOf(DisplayOperator code) {
    switch (code) {
        case DisplayOperator::Add:
            return MathOp::Add;
        case DisplayOperator::Subtract:
            return MathOp::Subtract;
        case DisplayOperator::Multiply:
            return MathOp::Multiply;
        case DisplayOperator::Divide:
            return MathOp::Divide;
        case DisplayOperator::Power:
            return MathOp::Power;
        default:
            // None also tells isAtOperator() that the entry isn't a binary operator.
            return MathOp::None;
    }
}

class ListParser {
  public:
    ListParser(const MathOperatorList& list, MathAst& ast) : ast(ast) {
        // Empty entries are dropped here, so the methods below needn't expect them between the
        // others.
        std::ranges::copy_if(list.entries, std::back_inserter(entries),
                             [](const auto& entry) { return entry.code != DisplayOperator::Nothing; });
    }

    bool parseExpression() {
        if (!parseTerm()) return false;
        parseOperators();
        return true;
    }

  private:
    bool isAtEnd() const { return position == entries.size(); }
    bool isAtOperator() const { return !isAtEnd() && operatorOf(entries[position].code) != MathOp::None; }

    bool accept(DisplayOperator code) {
        if (isAtEnd() || entries[position].code != code) return false;
        ++position;
        return true;
    }

    void expect(DisplayOperator code, const char* sign) {
        if (!accept(code)) fail(quor::translate("Expected %0").arg(sign).text());
    }

    static void require(bool isThere, const char* problem) {
        if (!isThere) fail(quor::translate(problem));
    }

    void combine(MathOp op, size_t count) { ast.push(AstNode::ofOperator(op, ast.take(count))); }

    // The result so far is the left operand of the next operator: 1 + 2 * 3 gives (1 + 2) * 3 = 9.
    void parseOperators() {
        while (isAtOperator()) {
            const MathOp op = operatorOf(entries[position++].code);
            require(parseTerm(), "Binary op: Expected term");
            combine(op, 2);
        }
    }

    void requireArgument(const quor::String& function) {
        if (!parseTerm()) fail(quor::translate("%0 function: Expected term").arg(function).text());
    }

    bool parseTerm() {
        // All nesting passes through this method, so one counter limits the recursion. An
        // exception leaves it raised, which doesn't matter because the parser is then discarded.
        if (++depth > deepestNesting) fail(quor::translate("The formula is nested too deeply"));
        const bool isThere = parseSigned() || parseLeaf() || parseCall();
        --depth;
        return isThere;
    }

    bool parseSigned() {
        // A sign takes just the next term: -1 + 2 is (-1) + 2 = 1. A plus leaves no node.
        if (accept(DisplayOperator::Add)) {
            require(parseTerm(), "Binary op: Expected term");
        } else if (accept(DisplayOperator::Subtract)) {
            require(parseTerm(), "Negation: Expected term");
            combine(MathOp::Negate, 1);
        } else if (accept(DisplayOperator::OpenParen)) {
            require(parseExpression(), "(...): Expected Expression");
            expect(DisplayOperator::CloseParen, "')'");
        } else {
            return false;
        }
        return true;
    }

    bool parseLeaf() {
        if (isAtEnd()) return false;
        const MathOperatorEntry& entry = entries[position];
        // Codes up to 0 are inputs: 0 is the input 0, and -2 is the input 2.
        if (!entry.isInput() && entry.code != DisplayOperator::Number) return false;
        ++position;
        ast.push(entry.isInput() ? AstNode::ofInput(entry.inputIndex()) : AstNode::ofNumber(entry.constant));
        return true;
    }

    bool parseCall() {
        const DisplayFunction* const function =
            isAtEnd() ? nullptr : findDisplayFunction(entries[position].code);
        if (!function) return false;
        ++position;
        const quor::String name(function->name);
        // The count has to match what was pushed, as take() below removes that many expressions.
        const int count = countArguments(*function, name);
        if (count < function->fewestArguments) {
            fail(quor::translate("%0 function: Expected at least %1 arguments")
                     .arg(name)
                     .arg(function->fewestArguments)
                     .text());
        }
        ast.push(AstNode::ofCall(*function, ast.take(size_t(count))));
        return true;
    }

    int countArguments(const DisplayFunction& function, const quor::String& name) {
        if (function.mostArguments == 0) {
            if (accept(DisplayOperator::OpenParen)) expect(DisplayOperator::CloseParen, "')'");
            return 0;
        }
        if (function.hasNumberFirst) return parseNumberFirst(name);
        if (function.mostArguments > 1) {
            expect(DisplayOperator::OpenParen, "'('");
            return parseArguments(function.mostArguments);
        }
        if (accept(DisplayOperator::OpenParen)) return parseArguments(1);
        // Without parentheses the function takes only one term, so f 1 + 2 is f(1) + 2.
        requireArgument(name);
        return 1;
    }

    int parseArguments(int most) {
        int count = 0;
        while (!accept(DisplayOperator::CloseParen)) {
            if (count > 0) expect(DisplayOperator::Comma, "','");
            // The list has to end here, as it is full or no argument follows. With at most 2
            // arguments, (a, b, c) fails at c, while (a,) is read as 1 argument.
            if (count == most || !parseExpression()) {
                expect(DisplayOperator::CloseParen, "')'");
                break;
            }
            ++count;
        }
        return count;
    }

    /// Reads the arguments of a function that may have a fixed number before its value. Parentheses and
    /// commas are optional. Returns the number of arguments.
    int parseNumberFirst(const quor::String& name) {
        const bool isEnclosed = accept(DisplayOperator::OpenParen);
        requireArgument(name);
        // In parentheses, (2, x) and (2 x) are a number and a value, but (2 * x) is a single
        // value. In (2 - x) the minus is read as a sign, so the value is -x.
        const bool hasNumber = ast.expressions().back().isConstant() && parseValueOfNumber(name, isEnclosed);
        if (isEnclosed) {
            // The remaining operators apply to the last expression: to x in (2, x + 1), and to 2
            // in (2 * x).
            parseOperators();
            expect(DisplayOperator::CloseParen, "')'");
        }
        if (!hasNumber) return 1;
        // The number is written first but goes behind its value in the call.
        std::vector<AstNode> arguments = ast.take(2);
        ast.push(std::move(arguments[1]));
        ast.push(std::move(arguments[0]));
        return 2;
    }

    /// Reads the value after the number. Returns false if the number begins a product, a quotient or a power.
    bool parseValueOfNumber(const quor::String& name, bool isEnclosed) {
        if (parseTerm()) return true;
        if (isEnclosed && isAtOperator()) return false;
        expect(DisplayOperator::Comma, "','");
        requireArgument(name);
        return true;
    }

    MathAst& ast;
    std::vector<MathOperatorEntry> entries;
    size_t position = 0;
    int depth = 0;
};

} // namespace

MathAst parseOperatorList(const MathOperatorList& list) {
    MathAst ast;
    // If the list doesn't begin with a term, the tree stays empty. Entries after the first
    // complete expression aren't read.
    ListParser(list, ast).parseExpression();
    return ast;
}

} // namespace qtr
