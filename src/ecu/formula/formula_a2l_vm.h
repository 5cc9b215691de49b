#pragma once

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "ecu/formula/formula_program.h"
#include "framework/base/exception.h"

namespace quor::parsers {
class Reporter;
}

namespace quorcom {

class ICalibration;

/// A formula can't be evaluated.
class FormulaA2LVMException : public quor::Exception {
    using Exception::Exception;
};

/// Holds one compiled formula, and evaluates it with the values that its objects have now. It reads them
/// through the calibration that it was compiled for, which its user keeps alive. One thread uses it at a
/// time.
class FormulaA2LVM {
  public:
    /// Replaces the formula. At an error it has none, and the reporter is told; without a reporter that
    /// throws a quor::parsers::ReporterError.
    bool compile(std::string_view formula, const ICalibration* context, quor::parsers::Reporter* reporter);
    void reset() { program = {}; }
    bool isCompiled() const { return !program.instructions.empty(); }
    /// How much text of system constants the last compilation has read, also if it failed.
    size_t bytesOfConstants() const { return constantBytes; }
    /// Those whose changes may change the result: of the inputs as they were when it was compiled, and its
    /// own.
    const std::vector<const EcuObject*>& referencedObjects() const { return program.referencedObjects; }
    /// What X1, X2 and `arg` read. Throws FormulaA2LVMException for one that is itself an input variable.
    void setInputs(std::vector<FormulaA2LValue> values);

    /// NaN without a formula, and for a text. Throws FormulaA2LVMException.
    double evaluate();

    // For functions.

    const ICalibration* context() const { return calibration; }
    std::span<const FormulaA2LValue> inputs() const { return inputValues; }
    /// An input variable's input; any other value itself.
    const FormulaA2LValue& resolved(const FormulaA2LValue& value) const;
    /// A text is 0, a table or a map its value where the ECU is now.
    double toNumber(const FormulaA2LValue& value) const {
        return value.kind == FormulaSymbol::Number ? value.number : numberOfOther(value);
    }
    const EcuObject& toObject(const FormulaA2LValue& value) const;
    std::string toText(const FormulaA2LValue& value) const;

  private:
    double numberOfOther(const FormulaA2LValue& value) const;
    void applyOperator(FormulaSymbol code);
    bool applyToTexts(FormulaSymbol code, FormulaA2LValue& left, const FormulaA2LValue& right) const;
    void call(const FormulaA2LInstruction& instruction);

    const ICalibration* calibration = nullptr;
    FormulaProgram program;
    size_t constantBytes = 0;
    std::vector<FormulaA2LValue> stack, inputValues;
};

} // namespace quorcom
