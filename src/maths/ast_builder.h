#pragma once

#include "maths/math_ast.h"

namespace qtr::VelmoraMath {

/// Makes a formula for a display out of a script. Comparisons and logic, which displays don't know, become
/// arithmetic that gives 0 or 1. What can't be computed there is an error of the formula.
class AstBuilder : public IMathProgramBuilder {
  public:
    explicit AstBuilder(MathAst& ast) : ast(ast) {}

    void emitOperator(MathOp op) override;
    void emitInteger(std::int64_t value) override { emitReal(double(value)); }
    void emitUnsigned(std::uint64_t value) override { emitReal(double(value)); }
    void emitReal(double value) override;
    void emitChannel(const quor::String& name, ScriptRange place) override;
    void emitUnits(const quor::String& units, ScriptRange place) override;
    void emitVariable(const quor::String& name, ScriptRange place) override;
    void emitInputVariable(std::uint64_t index, ScriptRange place) override;
    void emitCall(const quor::String& name, int argumentCount, ScriptRange place) override;
    void emitConstant(const quor::String& name, ScriptRange place) override;

  private:
    MathAst& ast;
};

} // namespace qtr::VelmoraMath
