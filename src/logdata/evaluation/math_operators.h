#pragma once

#include "logdata/evaluation/math_value.h"
#include "maths/math_op.h"

// What operators compute, lane by lane, of blocks without references. The result takes the place of the first
// operand. Integers wrap around. All throw MathVMException for an operator that isn't theirs.

namespace qtr {

void applyUnary(MathOp op, MathValueBlock& operand);
/// From `Add` to `LessEqual`.
void applyBinary(MathOp op, MathValueBlock& left, MathValueBlock& right);
/// From `MultiplyConst` to `DivideConst`.
void applyWithConstant(MathOp op, MathValueBlock& operand, double constant);
/// What the variable of a compound assignment becomes.
void applyCompound(MathOp op, MathValueBlock& variable, MathValueBlock& right);

/// Of two integers, with the bits of the lowest one for a divisor of 0.
uint64_t integerQuotient(uint64_t left, uint64_t right, bool isSigned);

[[noreturn]] void throwUnhandledInstruction();

} // namespace qtr
