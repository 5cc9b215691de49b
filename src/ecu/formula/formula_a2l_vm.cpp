/*
 * Compiles a formula to a list of instructions and runs them on a stack of values. The parser
 * fills a fresh program, which becomes the current one only once parsing has succeeded. Values are
 * pushed, while operators and calls take their operands from the top of the stack and leave one
 * result there. Objects stay references until a number or a text is needed, so each run reads
 * their present values. Inputs that are objects have to be set before compile(), which lists them
 * among the referenced objects.
 */
#include "ecu/formula/formula_a2l_vm.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "ecu/formula/formula_a2l_parser.h"
#include "ecu/formula/formula_functions.h"
#include "ecu/formula/interpolation.h"
#include "ecu/model/ecu_object.h"
#include "framework/serial/parsers/reporter.h"

namespace quorcom {

namespace {

/// Converts a number to an integer. NaN and numbers that are too large give the lowest integer.
int64_t bitsOfNumber(double number) {
    // Casting a double outside the range of int64_t is undefined, so the range is checked first.
    // Within it the fraction is cut off: -2.7 gives -2.
    return std::abs(number) < 0x1p63 ? int64_t(number) : INT64_MIN;
}

double applyToNumbers(FormulaSymbol code, double left, double right) {
    using enum FormulaSymbol;
    switch (code) {
        case Plus:
            return left + right;
        case Minus:
            return left - right;
        case Star:
            return left * right;
        case Slash:
            return left / right;
        case Percent:
            return std::fmod(left, right);
        case LtOp:
            return left < right;
        case LeOp:
            return left <= right;
        case GtOp:
            return left > right;
        case GeOp:
            return left >= right;
        case EqOp:
            return left == right;
        case NeOp:
            return left != right;
        case LogicalAnd:
            return left != 0 && right != 0;
        case LogicalOr:
            return left != 0 || right != 0;
        case And:
            return double(bitsOfNumber(left) & bitsOfNumber(right));
        case Xor:
            return double(bitsOfNumber(left) ^ bitsOfNumber(right));
        case BitOr:
            return double(bitsOfNumber(left) | bitsOfNumber(right));
        case ShiftLeft:
            // The mask keeps the shift count between 0 and 63, as other counts are undefined. So 1
            // << 65 gives 2.
            return double(bitsOfNumber(left) << (bitsOfNumber(right) & 63));
        default:
            return double(bitsOfNumber(left) >> (bitsOfNumber(right) & 63));
    }
}

void becomeNumber(FormulaA2LValue& value, double number) {
    value.kind = FormulaSymbol::Number;
    value.number = number;
    value.text.reset();
}

} // namespace

bool FormulaA2LVM::compile(std::string_view formula, const ICalibration* context,
                           quor::parsers::Reporter* reporter) {
    reset();
    calibration = context;
    FormulaProgram compiled;
    for (const FormulaA2LValue& input : inputValues)
        if (input.kind == FormulaSymbol::ObjectReference) compiled.refer(input.object);
    FormulaA2LParser parser(compiled, context, reporter);
    const auto error = parser.parse(formula);
    constantBytes = parser.bytesOfConstants();
    if (error) {
        // Without a reporter this throws, so false is returned only to callers that passed one.
        // Either way the machine is left without a formula.
        quor::parsers::ThrowingReporter throwing;
        (reporter ? *reporter : throwing).report(*error);
        return false;
    }
    program = std::move(compiled);
    return true;
}

void FormulaA2LVM::setInputs(std::vector<FormulaA2LValue> values) {
    // resolved() takes a single step, so an input must not stand for another one. A refused list
    // leaves the old inputs in place.
    if (std::ranges::count(values, FormulaSymbol::InputVariable, &FormulaA2LValue::kind) != 0)
        throw FormulaA2LVMException("An input cannot be an input variable");
    inputValues = std::move(values);
}

const FormulaA2LValue& FormulaA2LVM::resolved(const FormulaA2LValue& value) const {
    if (value.kind != FormulaSymbol::InputVariable) return value;
    // Inputs can be replaced after compile(), so the index is checked at each use.
    if (value.input >= inputValues.size()) throw FormulaA2LVMException("Input variable index out of range");
    return inputValues[value.input];
}

double FormulaA2LVM::numberOfOther(const FormulaA2LValue& value) const {
    const FormulaA2LValue& meant = resolved(value);
    if (meant.kind == FormulaSymbol::ObjectReference)
        return currentValueOf(toObject(meant), CellValues::Physical, calibration);
    return meant.kind == FormulaSymbol::Number ? meant.number : 0;
}

const EcuObject& FormulaA2LVM::toObject(const FormulaA2LValue& value) const {
    const FormulaA2LValue& meant = resolved(value);
    if (meant.kind != FormulaSymbol::ObjectReference || !meant.object)
        throw FormulaA2LVMException("Object reference is null");
    return *meant.object;
}

std::string FormulaA2LVM::toText(const FormulaA2LValue& value) const {
    if (value.kind == FormulaSymbol::StringLiteral) return *value.text;
    if (value.kind != FormulaSymbol::ObjectReference)
        throw FormulaA2LVMException("getString called for non-string value");
    return toObject(value).readText(defaultPosition, calibration).value.toUtf8();
}

bool FormulaA2LVM::applyToTexts(FormulaSymbol code, FormulaA2LValue& left,
                                const FormulaA2LValue& right) const {
    using enum FormulaSymbol;
    // Input variables aren't resolved here. They count as no text, and their operators work on
    // numbers.
    const auto hasText = [](const FormulaA2LValue& value) {
        return value.kind == StringLiteral || value.kind == ObjectReference;
    };
    // With a text and a number, the caller falls back to numbers: "a" + 1 gives 1, as a text
    // counts as 0.
    if (!hasText(left) || !hasText(right)) return false;
    // A literal on the stack shares its text with the instruction that pushed it. Copying it
    // before the first addition keeps the program unchanged for the next run. An object has no
    // shared text, so its count is 0 and it is read into a new one.
    if (code == Plus) {
        // A text that no other value shares is extended in place. Otherwise a long sum of texts would copy
        // its beginning again and again.
        if (left.text.use_count() != 1) left = FormulaA2LValue::of(toText(left));
        *left.text += toText(right);
        return true;
    }
    if (code != LtOp && code != LeOp && code != GtOp && code != GeOp && code != EqOp && code != NeOp)
        return false;
    // The result of compare() is set against 0: for "a" < "b" it is negative, and the value
    // becomes 1.
    becomeNumber(left, applyToNumbers(code, toText(left).compare(toText(right)), 0));
    return true;
}

void FormulaA2LVM::applyOperator(FormulaSymbol code) {
    FormulaA2LValue &left = stack[stack.size() - 2], &right = stack.back();
    // Two objects are taken as numbers. An object counts as a text only if the other operand holds
    // one.
    if (!(left.text || right.text) || !applyToTexts(code, left, right))
        becomeNumber(left, applyToNumbers(code, toNumber(left), toNumber(right)));
    stack.pop_back();
}

void FormulaA2LVM::call(const FormulaA2LInstruction& instruction) {
    const size_t first = stack.size() - instruction.operand;
    // The result takes the place of the first argument, so a call needs at least one. The function
    // has returned before the slot is overwritten, as it reads its arguments from the stack.
    stack[first] = instruction.function->apply(*this, std::span(stack).subspan(first));
    stack.resize(first + 1);
}

// The parser ensures that each instruction finds its operands on the stack.
double FormulaA2LVM::evaluate() {
    using enum FormulaSymbol;
    // An exception in an earlier run can have left values behind.
    stack.clear();
    for (size_t next = 0; next < program.instructions.size();) {
        const FormulaA2LInstruction& instruction = program.instructions[next++];
        switch (instruction.code) {
            case Number:
            case StringLiteral:
            case InputVariable:
            case ObjectReference:
                stack.push_back(instruction.pushed);
                break;
            case FunctionCall:
                call(instruction);
                break;
            case Negate:
                becomeNumber(stack.back(), -toNumber(stack.back()));
                break;
            case LogicalNot:
                becomeNumber(stack.back(), toNumber(stack.back()) == 0);
                break;
            case JumpIfZero:
                // The condition is popped whether or not the jump is taken. NaN isn't 0 and
                // doesn't jump.
                if (toNumber(stack.back()) == 0) next = instruction.operand;
                stack.pop_back();
                break;
            case Jump:
                next = instruction.operand;
                break;
            default:
                applyOperator(instruction.code);
        }
    }
    const bool isNumber = !stack.empty() && stack.back().kind != StringLiteral;
    return isNumber ? toNumber(stack.back()) : std::numeric_limits<double>::quiet_NaN();
}

} // namespace quorcom
