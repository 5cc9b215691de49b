#pragma once

#include <span>

#include "logdata/evaluation/math_value.h"
#include "maths/math_op.h"

namespace qtr {

class MathCall;
struct MathFunction;

/// Computes a function.
using MathHandler = void (*)(MathCall& call);

/// One step of a program. Its operands are what the steps before it have left.
struct MathInstruction {
    MathOp op = MathOp::None;
    /// What it pushes or computes with; else just the index of its error, its units or their conversion.
    MathValue value{};

    // Of a call. Preparing the program finds the last two.

    const MathFunction* function = nullptr;
    size_t argumentCount = 0;
    MathHandler handler = nullptr;
    size_t argumentsStart = 0; ///< their first instruction

    /// The one that pushes a number or a reference.
    static MathInstruction push(MathValue value);
    bool isPush() const;
    /// How many expressions before it belong to it. Throws MathVMException for what is no part of one.
    size_t arity() const;
};

/// The first instruction of the expressions that end before this one.
size_t startOfOperands(std::span<const MathInstruction> code, size_t place);

} // namespace qtr
