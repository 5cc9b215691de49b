/*
 * Computes a list of display entries by recursive descent, without building a tree. An expression
 * reads operands and applies each operator at once to the value so far; an operand calls back into
 * an expression for parentheses and function arguments. All of them advance one shared position in
 * the entries. What can't be read is thrown as Unreadable, which `value` turns into `invalid`.
 */
#include "maths/formula_evaluator.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>

#include "maths/math_op.h"

namespace qtr {

namespace {

using enum DisplayOperator;

struct Unreadable {};

double applied(DisplayOperator function, double x) {
    switch (function) {
        case ArcCosine:
            return std::acos(x);
        case ArcSine:
            return std::asin(x);
        case ArcTangent:
            return std::atan(x);
        case Cosine:
            return std::cos(x);
        case Exponential:
            return std::exp(x);
        case NaturalLogarithm:
            return std::log(x);
        case Logarithm10:
            return std::log10(x);
        case Sine:
            return std::sin(x);
        case Square:
            return x * x;
        case SquareRoot:
            return std::sqrt(x);
        case Tangent:
            return std::tan(x);
        case Absolute:
            return std::abs(x);
        // Codes without a computation here, such as Derivative, make the whole formula unreadable.
        // The root of a negative number doesn't: it gives NaN.
        default:
            throw Unreadable();
    }
}

double combined(DisplayOperator op, double left, double right) {
    switch (op) {
        case Add:
            return left + right;
        case Subtract:
            return left - right;
        case Multiply:
            return left * right;
        case Divide:
            if (right == 0) throw Unreadable();
            return left / right;
        default:
            return std::pow(left, right);
    }
}

class Evaluation {
  public:
    Evaluation(const std::vector<MathOperatorEntry>& entries, std::span<const double> inputs)
        : entries(entries), inputs(inputs) {}

    double run() {
        const double value = expression();
        // Entries left over, such as a second closing parenthesis, make the formula unreadable
        // even though a value was found.
        if (position != entries.size()) throw Unreadable();
        return value;
    }

  private:
    bool isNext(DisplayOperator code) const {
        return position < entries.size() && entries[position].code == code;
    }
    bool accept(DisplayOperator code) {
        if (!isNext(code)) return false;
        ++position;
        return true;
    }
    void expect(DisplayOperator code) {
        if (!accept(code)) throw Unreadable();
    }

    // All operators rank the same: 2 + 3 * 4 is computed as 5 * 4 = 20.
    double expression() {
        double value = operand();
        while (isNext(Add) || isNext(Subtract) || isNext(Multiply) || isNext(Divide) || isNext(Power)) {
            const DisplayOperator op = entries[position++].code;
            value = combined(op, value, operand());
        }
        return value;
    }

    // Counts the operands being read within each other, so nesting beyond `deepestNesting` ends in
    // Unreadable instead of deeper recursion.
    double operand() {
        if (position == entries.size() || ++depth > deepestNesting) throw Unreadable();
        const double value = operandOf(entries[position++]);
        --depth;
        return value;
    }

    double operandOf(const MathOperatorEntry& entry) {
        // The index is in range because `value` checks all entries before it starts an evaluation.
        if (entry.isInput()) return inputs[entry.inputIndex()];
        if (entry.code == Number) return entry.constant;
        if (entry.code == Pi) return std::numbers::pi;
        // Where an operand is due, Subtract is a negation. It takes just the next operand, so -2
        // ** 2 is (-2) ** 2 = 4.
        if (entry.code == Subtract) return -operand();
        // Any other code has to be a function, followed by its opening parenthesis. If the entry
        // is a parenthesis itself, it has already been consumed.
        if (entry.code != OpenParen) expect(OpenParen);
        double value = expression();
        if (entry.code == Minimum || entry.code == Maximum) {
            while (accept(Comma)) {
                const double next = expression();
                value = entry.code == Minimum ? std::min(value, next) : std::max(value, next);
            }
        } else if (entry.code != OpenParen) {
            value = applied(entry.code, value);
        }
        expect(CloseParen);
        return value;
    }

    const std::vector<MathOperatorEntry>& entries;
    const std::span<const double> inputs;
    size_t position = 0;
    int depth = 0;
};

} // namespace

double FormulaEvaluator::value(std::span<const double> inputs) const {
    const bool hasInputs = std::ranges::all_of(entries, [&](const MathOperatorEntry& entry) {
        return !entry.isInput() || entry.inputIndex() < inputs.size();
    });
    if (!hasInputs) return std::numeric_limits<double>::quiet_NaN();
    try {
        return Evaluation(entries, inputs).run();
    } catch (const Unreadable&) {
        return invalid;
    }
}

} // namespace qtr
