/*
 * Builds push instructions and tells how many earlier results an instruction uses, so that a
 * caller can walk back through postfix code to where its operands begin.
 */
#include "logdata/evaluation/math_instruction.h"

#include "maths/math_errors.h"

namespace qtr {

namespace {

/// The push operation for each kind of value.
constexpr MathOp pushOperations[] = {MathOp::None,         MathOp::PushInt,          MathOp::PushUInt,
                                     MathOp::PushF64,      MathOp::PushChannelName,  MathOp::PushChannel,
                                     MathOp::PushVariable, MathOp::PushInputVariable};

} // namespace

MathInstruction MathInstruction::push(MathValue value) {
    return {pushOperations[size_t(value.kind)], value};
}

bool MathInstruction::isPush() const {
    // Without the first test, a value of the first kind in the table would make MathOp::None count
    // as a push.
    return op != MathOp::None && op == pushOperations[size_t(value.kind)];
}

size_t MathInstruction::arity() const {
    if (op == MathOp::Call) return argumentCount;
    if (op == MathOp::LeaveLayer) return 2; // the entry into the layer, and what is computed there
    const int count = operandCount(op);
    if (count < 0) throw MathVMException("MathProgram::getArity unhandled instruction type");
    return size_t(count);
}

size_t startOfOperands(std::span<const MathInstruction> code, size_t place) {
    // Each step back supplies one missing result but adds its own operands. From the + in `a b c *
    // +`, the count goes 2, 3, 2, 1, 0 and ends at `a`.
    for (size_t missing = code[place].arity(); missing != 0 && place != 0;)
        missing += code[--place].arity() - 1;
    return place;
}

} // namespace qtr
