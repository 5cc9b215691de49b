/*
 * Computes operators on whole blocks, writing each lane's result over the left or only operand.
 * `applyBinary` is the centre: arithmetic and comparisons go through reals, the bitwise operators
 * through signed integers, and the remainder through the common kind of each pair of lanes.
 * `applyCompound` translates an assignment to its plain operator and hands it on. The right
 * operand may be converted too, so callers can't count on its old kinds afterwards.
 */
#include "logdata/evaluation/math_operators.h"

#include <cmath>
#include <functional>
#include <limits>

#include "maths/math_errors.h"

namespace qtr {

namespace {

constexpr uint64_t topBit = uint64_t(1) << 63;

// Each result depends on its own lane alone, which is what lets `left` be overwritten while it is
// read.
template <class Function>
void combineReals(MathValueBlock& left, MathValueBlock& right, Function function) {
    left.castF64();
    right.castF64();
    left.generate([&](size_t lane) { return function(left.real(lane), right.real(lane)); });
}

// Reads the raw integers without converting, so callers must cast both blocks first.
template <class Function>
void combineIntegers(MathValueBlock& left, MathValueBlock& right, Function function) {
    left.generate([&](size_t lane) { return int64_t(function(left.integer(lane), right.integer(lane))); });
}

/// Converts each pair of lanes to the same kind: the later one in MathValueKind.
void promoteOperands(MathValueBlock& left, MathValueBlock& right) {
    for (size_t lane = 0; lane < left.count; ++lane) {
        // Taken before either block is written, since `set` changes the kinds that are compared
        // here.
        const MathValueKind kind = std::max(left.kinds[lane], right.kinds[lane]);
        // Only reals need a numeric conversion. Between integers the bits stay: Int -1 beside a
        // UInt becomes 2^64 - 1.
        for (MathValueBlock* const block : {&left, &right})
            block->set(lane, kind == MathValueKind::F64 ? MathValue((*block)[lane].toReal())
                                                        : MathValue(kind, block->bits(lane)));
    }
}

// Expects operands of the same kind, as `promoteOperands` leaves them. The result takes the sign
// of the left operand: -7 and 3 give -7 - (-2 * 3) = -1.
MathValue remainderOf(MathValue left, MathValue right) {
    if (left.isReal()) return std::fmod(left.toReal(), right.toReal());
    // The same bits that `integerQuotient` returns for a zero divisor. Reals don't get here; for
    // them fmod gives NaN.
    if (right.payload == 0) return {left.kind, topBit};
    return {left.kind,
            left.payload - integerQuotient(left.payload, right.payload, left.kind == MathValueKind::Int) *
                               right.payload};
}

void applyBitwise(MathOp op, MathValueBlock& left, MathValueBlock& right) {
    promoteOperands(left, right);
    left.castInt();
    right.castInt();
    // The count is masked to 0 to 63 because a longer shift is undefined in C++, so a shift by 64
    // leaves the value as it is. The left operand is shifted as unsigned to let bits drop off the
    // top.
    if (op == MathOp::ShiftLeft)
        combineIntegers(left, right, [](int64_t a, int64_t b) { return uint64_t(a) << (b & 63); });
    // The shift is of a signed number and copies the sign bit: -8 >> 1 is -4.
    if (op == MathOp::ShiftRight)
        combineIntegers(left, right, [](int64_t a, int64_t b) { return a >> (b & 63); });
    if (op == MathOp::BitwiseAnd) combineIntegers(left, right, std::bit_and());
    if (op == MathOp::BitwiseOr) combineIntegers(left, right, std::bit_or());
    if (op == MathOp::BitwiseXor) combineIntegers(left, right, std::bit_xor());
}

// Pairs a compound assignment with the operator that computes it. With `isOfIntegers`, both sides
// are cast to signed integers first.
struct CompoundAssignment {
    MathOp assignment, operation;
    bool isOfIntegers;
};
constexpr CompoundAssignment compoundAssignments[] = {
    {MathOp::AddAssign, MathOp::Add, false},
    {MathOp::SubtractAssign, MathOp::Subtract, false},
    {MathOp::MultiplyAssign, MathOp::Multiply, false},
    {MathOp::DivideAssign, MathOp::Divide, false},
    {MathOp::ShiftLeftAssign, MathOp::ShiftLeft, true},
    {MathOp::ShiftRightAssign, MathOp::ShiftRight, true},
    {MathOp::ModuloAssign, MathOp::Modulo, true},
    {MathOp::AndAssign, MathOp::BitwiseAnd, true},
    {MathOp::OrAssign, MathOp::BitwiseOr, true},
    {MathOp::XorAssign, MathOp::BitwiseXor, true},
};

} // namespace

void throwUnhandledInstruction() {
    throw MathVMException("Unhandled Instruction.");
}

uint64_t integerQuotient(uint64_t left, uint64_t right, bool isSigned) {
    if (right == 0) return topBit;
    if (!isSigned) return left / right;
    // Dividing the lowest integer by -1 overflows, which is undefined and can trap. Negating by
    // unsigned subtraction wraps around to the lowest integer instead.
    return int64_t(right) == -1 ? 0 - left : uint64_t(int64_t(left) / int64_t(right));
}

void applyUnary(MathOp op, MathValueBlock& operand) {
    switch (op) {
        case MathOp::Negate:
            return operand.generate([&](size_t lane) {
                const MathValue value = operand[lane];
                // Flipping the top bit changes only the sign of a real, so 0 becomes -0. Integers
                // are negated in two's complement, and the kind is kept.
                return MathValue(value.kind, value.isReal() ? value.payload ^ topBit : 0 - value.payload);
            });
        case MathOp::LogicalNot:
            return operand.castBool().generate([&](size_t lane) { return operand.bits(lane) == 0; });
        case MathOp::BitwiseNot:
            return operand.castUInt().generate([&](size_t lane) { return ~operand.bits(lane); });
        default:
            throwUnhandledInstruction();
    }
}

void applyBinary(MathOp op, MathValueBlock& left, MathValueBlock& right) {
    switch (op) {
        case MathOp::Add:
            return combineReals(left, right, std::plus());
        case MathOp::Subtract:
            return combineReals(left, right, std::minus());
        case MathOp::Multiply:
            return combineReals(left, right, std::multiplies());
        case MathOp::Divide:
            return combineReals(left, right, [](double a, double b) {
                // A zero divisor gives plus infinity whatever the dividend, so also for -1 / 0 and
                // 0 / 0.
                return b == 0 ? std::numeric_limits<double>::infinity() : a / b;
            });
        case MathOp::Power:
            // Squares skip the costlier call of pow.
            return combineReals(left, right,
                                [](double a, double b) { return b == 2 ? a * a : std::pow(a, b); });
        case MathOp::Modulo:
            // Gives both lanes one kind, which `remainderOf` relies on when it looks at the left
            // kind only.
            promoteOperands(left, right);
            return left.generate([&](size_t lane) { return remainderOf(left[lane], right[lane]); });
        case MathOp::ShiftLeft:
        case MathOp::ShiftRight:
        case MathOp::BitwiseAnd:
        case MathOp::BitwiseOr:
        case MathOp::BitwiseXor:
            return applyBitwise(op, left, right);
        case MathOp::LogicalAnd:
            // The cast to truth values has to come first: 2 and 1 are both true, but 2 & 1 is 0.
            // Both operands are already computed, so nothing is short-circuited.
            return combineIntegers(left.castBool(), right.castBool(), std::bit_and());
        case MathOp::LogicalOr:
            return combineIntegers(left.castBool(), right.castBool(), std::bit_or());
        case MathOp::Equal:
            return combineReals(left, right, std::equal_to());
        case MathOp::NotEqual:
            return combineReals(left, right, std::not_equal_to());
        case MathOp::Greater:
            return combineReals(left, right, std::greater());
        case MathOp::Less:
            return combineReals(left, right, std::less());
        case MathOp::GreaterEqual:
            return combineReals(left, right, std::greater_equal());
        case MathOp::LessEqual:
            return combineReals(left, right, std::less_equal());
        default:
            throwUnhandledInstruction();
    }
}

void applyWithConstant(MathOp op, MathValueBlock& operand, double constant) {
    // Done before the switch because each operator here reads its lanes as reals.
    operand.castF64();
    switch (op) {
        case MathOp::MultiplyConst:
            return operand.generate([&, constant](size_t lane) { return operand.real(lane) * constant; });
        case MathOp::AddConst:
            return operand.generate([&, constant](size_t lane) { return operand.real(lane) + constant; });
        case MathOp::SubtractFromConst:
            return operand.generate([&, constant](size_t lane) { return constant - operand.real(lane); });
        case MathOp::DivideConst:
            return operand.generate([&, constant](size_t lane) { return constant / operand.real(lane); });
        default:
            throwUnhandledInstruction();
    }
}

void applyCompound(MathOp op, MathValueBlock& variable, MathValueBlock& right) {
    const auto* const row = std::ranges::find(compoundAssignments, op, &CompoundAssignment::assignment);
    if (row == std::end(compoundAssignments)) throwUnhandledInstruction();
    // The casts decide how `applyBinary` works: with both sides Int, `ModuloAssign` takes the
    // integer remainder, never fmod.
    if (row->isOfIntegers) {
        variable.castInt();
        right.castInt();
    }
    applyBinary(row->operation, variable, right);
}

} // namespace qtr
