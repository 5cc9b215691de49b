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

/// Holds one compiled formula, and evaluates it with the present values of its objects. The caller has to
/// keep the formula's calibration alive. Only one thread may use the machine at a time.
class FormulaA2LVM {
  public:
    /// Replaces the formula. Without a reporter, an error is thrown as a quor::parsers::ReporterError.
    bool compile(std::string_view formula, const ICalibration* context, quor::parsers::Reporter* reporter);
    void reset() { program = {}; }
    bool isCompiled() const { return !program.instructions.empty(); }
    /// Returns how many bytes of system constants the last compilation has read.
    size_t bytesOfConstants() const { return constantBytes; }
    /// Returns the objects on which the result depends.
    const std::vector<const EcuObject*>& referencedObjects() const { return program.referencedObjects; }
    /// Sets the values of the input variables X1, X2 and so on.
    void setInputs(std::vector<FormulaA2LValue> values);

    /// Returns the value of the formula. It is NaN if there is no formula, or if the value is a text. Throws
    /// FormulaA2LVMException.
    double evaluate();

    // For the functions that formulas can call.

    const ICalibration* context() const { return calibration; }
    std::span<const FormulaA2LValue> inputs() const { return inputValues; }
    /// Returns the input for which an input variable stands. Any other value is returned as it is.
    const FormulaA2LValue& resolved(const FormulaA2LValue& value) const;
    /// Returns the number for a value. A text gives 0. A table or a map is interpolated at the values of its
    /// input channels.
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
