#pragma once

#include <optional>
#include <span>
#include <vector>

#include "logdata/evaluation/math_instruction.h"

namespace qtr {

class MathProgram;

/// Computes at once what is the same for all samples. Unlike the machine, it keeps sums, products and
/// quotients of integers whole, compares integers exactly, and takes any number but 0 as true.
class MathOptimiser {
  public:
    /// The program has the channels and conversions that the code refers to.
    explicit MathOptimiser(MathProgram& program) : program(program) {}

    /// Throws what functions throw, and MathVMException for code that is optimised already or lacks its
    /// units.
    std::vector<MathInstruction> optimise(std::span<const MathInstruction> original);

  private:
    void take(const MathInstruction& instruction);
    void takePush(MathValue value);
    void takeUnary(const MathInstruction& instruction);
    void takeBinary(const MathInstruction& instruction);
    void takeCall(const MathInstruction& instruction);
    void takeConversion(const MathInstruction& instruction);

    /// The value of an operand that is a number; 0 is the last one.
    std::optional<MathValue> constant(size_t fromLast) const;
    /// The instruction makes one operand of so many.
    void append(const MathInstruction& instruction, size_t operandCount);
    void replaceByConstant(size_t operandCount, MathValue value);

    MathProgram& program;
    std::vector<MathInstruction> code;
    std::vector<size_t> operands; ///< where each begins in the code
};

} // namespace qtr
