#pragma once

#include <optional>
#include <span>
#include <vector>

#include "logdata/evaluation/math_instruction.h"

namespace qtr {

class MathProgram;

/// Replaces expressions that are the same for all samples by their values. Unlike the machine, it adds,
/// subtracts, multiplies, divides and compares integers as integers, and takes every number except 0 as true.
class MathOptimiser {
  public:
    /// The program must have the channels and conversions that the code refers to.
    explicit MathOptimiser(MathProgram& program) : program(program) {}

    /// Returns the optimised code. The original must have resolved units, and must not be optimised already.
    std::vector<MathInstruction> optimise(std::span<const MathInstruction> original);

  private:
    void take(const MathInstruction& instruction);
    void takePush(MathValue value);
    void takeUnary(const MathInstruction& instruction);
    void takeBinary(const MathInstruction& instruction);
    void takeCall(const MathInstruction& instruction);
    void takeConversion(const MathInstruction& instruction);

    /// Returns the value of an operand if that is a number. Operand 0 is the last one.
    std::optional<MathValue> constant(size_t fromLast) const;
    /// Adds an instruction that turns this many operands into one.
    void append(const MathInstruction& instruction, size_t operandCount);
    void replaceByConstant(size_t operandCount, MathValue value);

    MathProgram& program;
    std::vector<MathInstruction> code;
    std::vector<size_t> operands; ///< where each operand begins in the code
};

} // namespace qtr
