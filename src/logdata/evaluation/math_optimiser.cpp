/*
 * Rewrites a program in one pass so that less is left to compute for each sample. Instructions go
 * one by one through `take`, which folds those with constant operands and otherwise appends them
 * to `code`. Beside it, `operands` works as a stack that holds, for each result not yet used, the
 * place in `code` where its computation starts. `constant` reads that stack, while `append` and
 * `replaceByConstant` keep it in step with the code, so both lists have to change together.
 */
#include "logdata/evaluation/math_optimiser.h"

#include <optional>

#include "logdata/evaluation/math_operations.h"
#include "logdata/evaluation/math_operators.h"
#include "logdata/evaluation/math_program.h"
#include "logdata/evaluation/math_vm.h"
#include "maths/math_errors.h"

namespace qtr {

namespace {

MathValueBlock singleLane(MathValue value) {
    MathValueBlock block;
    block.fill(value, 1);
    return block;
}

// Folds two integers without going through reals, so all 64 bits count and 7 / 2 gives 3. The
// result is signed if either operand is. Returns nothing for operators that `applyBinary` has to
// compute.
std::optional<MathValue> foldIntegers(MathOp op, MathValue left, MathValue right) {
    const bool isSigned = left.kind == MathValueKind::Int || right.kind == MathValueKind::Int;
    const MathValueKind kind = isSigned ? MathValueKind::Int : MathValueKind::UInt;
    // When compared with a signed number, an unsigned one loses its top bit.
    const auto asSigned = [](MathValue value) {
        // Shifting left and back clears the top bit, so an unsigned 2^63 + 5 is compared as 5.
        return int64_t(value.kind == MathValueKind::Int ? value.payload : value.payload << 1 >> 1);
    };
    const std::strong_ordering order =
        isSigned ? asSigned(left) <=> asSigned(right) : left.payload <=> right.payload;
    switch (op) {
        case MathOp::Add:
            return MathValue(kind, left.payload + right.payload);
        case MathOp::Subtract:
            return MathValue(kind, left.payload - right.payload);
        case MathOp::Multiply:
            return MathValue(kind, left.payload * right.payload);
        case MathOp::Divide:
            return MathValue(kind, integerQuotient(left.payload, right.payload, isSigned));
        case MathOp::Equal:
            // Comparisons give 1 or 0 in the kind of the left operand, not in the common kind.
            return MathValue(left.kind, order == 0);
        case MathOp::NotEqual:
            return MathValue(left.kind, order != 0);
        case MathOp::Greater:
            return MathValue(left.kind, order > 0);
        case MathOp::Less:
            return MathValue(left.kind, order < 0);
        case MathOp::GreaterEqual:
            return MathValue(left.kind, order >= 0);
        case MathOp::LessEqual:
            return MathValue(left.kind, order <= 0);
        default:
            return std::nullopt;
    }
}

MathValue foldBinary(MathOp op, MathValue left, MathValue right) {
    // Logical operators are settled by truth value before the integer path, which doesn't know
    // them.
    if (op == MathOp::LogicalAnd) return left.isNonZero() && right.isNonZero();
    if (op == MathOp::LogicalOr) return left.isNonZero() || right.isNonZero();
    // An integer exponent keeps its low 32 bits, read as signed.
    if (op == MathOp::Power && !right.isReal()) right = int64_t(int32_t(right.payload));
    // One real operand is enough to send the pair to `applyBinary`, as are integer operators that
    // `foldIntegers` declines.
    if (!left.isReal() && !right.isReal())
        if (const std::optional<MathValue> whole = foldIntegers(op, left, right)) return *whole;
    MathValueBlock result = singleLane(left), other = singleLane(right);
    applyBinary(op, result, other);
    return result[0];
}

/// True for a call that returns a property of a channel, such as its rate.
bool describesChannel(const MathInstruction& instruction) {
    if (instruction.op != MathOp::Call || instruction.argumentCount != 1) return false;
    const MathOperation operation = instruction.function->operation;
    return operation == MathOperation::SampleCount || operation == MathOperation::RateHz ||
           operation == MathOperation::RateSeconds;
}

// Depends on the order of MathOp, as do the range tests in `take`.
bool isPlainArithmetic(MathOp op) {
    return op >= MathOp::Add && op <= MathOp::Divide;
}

// Turns an operator with a constant on the right into one of two: x - 3 becomes x + -3, and x / 4
// becomes x * 0.25.
MathInstruction withRightConstant(MathOp op, double constant) {
    if (op == MathOp::Add || op == MathOp::Subtract)
        return {MathOp::AddConst, op == MathOp::Add ? constant : -constant};
    return {MathOp::MultiplyConst, op == MathOp::Multiply ? constant : 1 / constant};
}

// Subtraction and division need operators of their own, as their operands can't be swapped.
// Addition and multiplication can use the form for a constant on the right.
MathInstruction withLeftConstant(MathOp op, double constant) {
    if (op == MathOp::Subtract) return {MathOp::SubtractFromConst, constant};
    return op == MathOp::Divide ? MathInstruction{MathOp::DivideConst, constant}
                                : withRightConstant(op, constant);
}

} // namespace

std::vector<MathInstruction> MathOptimiser::optimise(std::span<const MathInstruction> original) {
    code.clear();
    operands.clear();
    for (size_t place = 0; place < original.size(); ++place) {
        const MathInstruction& instruction = original[place];
        // Copied without an entry in `operands`, as it leaves no result. Whatever follows it is
        // dropped.
        if (instruction.op == MathOp::End) {
            code.push_back(instruction);
            break;
        }
        // Such a call needs the channel itself. Through `takePush`, a constant channel would turn
        // into its value, and the call would lose what it has to describe.
        if (instruction.isPush() && place + 1 < original.size() && describesChannel(original[place + 1]))
            append(instruction, 0);
        else
            take(instruction);
    }
    // Leaves the member in an unspecified state, which the clearing at the start of the next run
    // puts right.
    return std::move(code);
}

void MathOptimiser::take(const MathInstruction& instruction) {
    const MathOp op = instruction.op;
    if (instruction.isPush()) return takePush(instruction.value);
    if (op >= MathOp::Negate && op <= MathOp::BitwiseNot) return takeUnary(instruction);
    if (op >= MathOp::Add && op <= MathOp::LessEqual) return takeBinary(instruction);
    if (op == MathOp::Call) return takeCall(instruction);
    if (op == MathOp::ConvertUnits || op == MathOp::ConvertUnitsByLayer) return takeConversion(instruction);
    if (op == MathOp::ConvertUnitsUnresolved) throw MathVMException("Unresolved Units.");
    // Assignments and layer changes act on more than their operands, so they are kept even if
    // those are constant.
    const bool isKept = (op >= MathOp::Assign && op <= MathOp::XorAssign) || op == MathOp::EnterLayer ||
                        op == MathOp::LeaveLayer;
    if (!isKept) throwUnhandledInstruction();
    append(instruction, instruction.arity());
}

void MathOptimiser::takePush(MathValue value) {
    if (value.kind == MathValueKind::Channel) {
        MathChannelReader& reader = program.reader(value.payload);
        // A constant channel has the same value at any time, so time 0 serves as well as another.
        // As a number it can then take part in folding.
        if (reader.isConstant()) value = realOfSample(reader.valueAtTime(0));
    }
    append(MathInstruction::push(value), 0);
}

void MathOptimiser::takeUnary(const MathInstruction& instruction) {
    const std::optional<MathValue> operand = constant(0);
    if (!operand) return append(instruction, 1);
    // For a logical not, the operand is reduced to its truth value first: 0.5 becomes true, and
    // the result false.
    MathValueBlock result =
        singleLane(instruction.op == MathOp::LogicalNot ? operand->isNonZero() : *operand);
    applyUnary(instruction.op, result);
    replaceByConstant(1, result[0]);
}

void MathOptimiser::takeBinary(const MathInstruction& instruction) {
    // Counted from the end of the stack, so the left operand is 1 and the right one 0.
    const std::optional<MathValue> left = constant(1), right = constant(0);
    if (left && right) return replaceByConstant(2, foldBinary(instruction.op, *left, *right));
    if (!isPlainArithmetic(instruction.op) || (!left && !right)) return append(instruction, 2);
    // Removes the constant's push, a single instruction. For 5 - x, `code` goes from 5, x to x,
    // and the start of 5 is now that of x. The outdated start of x goes when `append` merges the
    // two entries, hence the count of 2 for an instruction that takes one operand.
    code.erase(code.begin() + std::ptrdiff_t(operands[operands.size() - (left ? 2 : 1)]));
    append(left ? withLeftConstant(instruction.op, left->toReal())
                : withRightConstant(instruction.op, right->toReal()),
           2);
}

void MathOptimiser::takeCall(const MathInstruction& instruction) {
    const size_t count = instruction.argumentCount;
    // A function that needs more than its arguments can't be computed ahead.
    if (instruction.function->needs != MathFunction::Nothing) return append(instruction, count);
    std::vector<MathValue> arguments;
    // Runs from the deepest operand to the last, which puts the arguments in call order. A call
    // without arguments passes straight through and is folded too.
    for (size_t fromLast = count; fromLast-- > 0;) {
        const std::optional<MathValue> argument = constant(fromLast);
        if (!argument) return append(instruction, count);
        arguments.push_back(*argument);
    }
    MathInstruction call = instruction;
    // Set on a copy, because handlers are otherwise filled in only when the program is prepared.
    call.handler = handlerOf(*call.function);
    replaceByConstant(count, MathVM().callOnce(program, call, arguments));
}

void MathOptimiser::takeConversion(const MathInstruction& instruction) {
    const std::span<const quor::units::UnitScaling> scalings = program.conversion(instruction.value.payload);
    // Without scalings there is nothing to convert, so the instruction is dropped and its operand
    // stands as the result.
    if (scalings.empty()) return;
    const std::optional<MathValue> operand = constant(0);
    // If the scalings differ, the result depends on the layer, and even a constant operand has to
    // be converted at run time.
    const bool isAlikeInAllLayers = std::ranges::count(scalings, scalings[0]) == std::ssize(scalings);
    if (!operand || !isAlikeInAllLayers) return append(instruction, 1);
    replaceByConstant(1, scalings[0].apply(operand->toReal()));
}

// Returns the operand's value if its code is just one push of a number. `fromLast` is 0 for the
// last operand.
std::optional<MathValue> MathOptimiser::constant(size_t fromLast) const {
    if (fromLast >= operands.size()) throw MathVMException("Optimizer internal error");
    const size_t place = operands.size() - 1 - fromLast;
    // An operand's code reaches to the start of the next one, or to the end of `code` for the
    // last.
    const size_t start = operands[place], end = fromLast == 0 ? code.size() : operands[place + 1];
    const bool isNumber = end - start == 1 && code[start].isPush() && code[start].value.isNumber();
    return isNumber ? std::optional(code[start].value) : std::nullopt;
}

void MathOptimiser::append(const MathInstruction& instruction, size_t operandCount) {
    if (operandCount > operands.size()) throw MathVMException("Optimizer internal error");
    // A push starts a new entry at the place it is about to take, so this comes before the
    // `push_back`. Other instructions merge their operands into one result that starts where the
    // first did: with starts 0, 1, 2, a binary operator leaves 0, 1.
    if (operandCount == 0)
        operands.push_back(code.size());
    else
        operands.resize(operands.size() - operandCount + 1);
    code.push_back(instruction);
}

// Expects each of these operands to be a single push at the end of `code`, as `constant` has
// confirmed. Only then does the same count fit both lists.
void MathOptimiser::replaceByConstant(size_t operandCount, MathValue value) {
    if (!value.isNumber()) throw MathVMException("Optimizer: unexpected fold of non-const result.");
    code.resize(code.size() - operandCount);
    operands.resize(operands.size() - operandCount);
    append(MathInstruction::push(value), 0);
}

} // namespace qtr
