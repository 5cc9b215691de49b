#pragma once

#include <span>

#include "logdata/evaluation/math_value.h"
#include "maths/math_op.h"

namespace qtr {

class MathCall;
struct MathFunction;

/// Computes a function.
using MathHandler = void (*)(MathCall& call);

/// One step of a program. Its operands are the results of earlier steps.
struct MathInstruction {
    MathOp op = MathOp::None;
    /// The value that is pushed or computed with. Errors and units are given by their index.
    MathValue value{};

    // For calls only. The last two are set when the program is prepared.

    const MathFunction* function = nullptr;
    size_t argumentCount = 0;
    MathHandler handler = nullptr;
    size_t argumentsStart = 0; ///< place of the first instruction that computes the arguments

    /// Returns the instruction that pushes a number or a reference.
    static MathInstruction push(MathValue value);
    bool isPush() const;
    /// Returns the number of operands. Throws MathVMException for an instruction that isn't part of an
    /// expression.
    size_t arity() const;
};

/// Returns the place of the first instruction that computes the operands of the instruction at `place`.
size_t startOfOperands(std::span<const MathInstruction> code, size_t place);

} // namespace qtr
