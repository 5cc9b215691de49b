#pragma once

#include "logdata/evaluation/math_value.h"
#include "maths/math_op.h"

// Applies operators to blocks without references, lane by lane. The result replaces the first operand.
// Integers wrap around. Each function throws MathVMException for operators that it doesn't know.

namespace qtr {

void applyUnary(MathOp op, MathValueBlock& operand);
/// Takes the operators from `Add` to `LessEqual`.
void applyBinary(MathOp op, MathValueBlock& left, MathValueBlock& right);
/// Takes the operators from `MultiplyConst` to `DivideConst`.
void applyWithConstant(MathOp op, MathValueBlock& operand, double constant);
/// Applies a compound assignment to the value of its variable.
void applyCompound(MathOp op, MathValueBlock& variable, MathValueBlock& right);

/// Divides two integers. For a divisor of 0, returns the bits of the lowest integer.
uint64_t integerQuotient(uint64_t left, uint64_t right, bool isSigned);

[[noreturn]] void throwUnhandledInstruction();

} // namespace qtr
