#pragma once

#include "maths/math_ast.h"

namespace qtr::VelmoraMath {

/// Builds a formula for a display from a script. Comparisons and logic, which displays don't have, are
/// replaced by arithmetic that gives 0 or 1. Anything else that displays can't compute is added to the
/// formula's errors.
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
