#pragma once

#include <memory>
#include <vector>

#include "ecu/extension/enabler_formula.h"
#include "ecu/extension/extension_function.h"

namespace quorcom {

class EcuObject;
class Qin;
class RuntimeFunctions;

/// A function of an extension in one calibration. It evaluates the function's condition, and contains the
/// objects that the function names. Names without an object are ignored.
class RuntimeFunction {
  public:
    using Objects = std::vector<quor::GuardedPtr<EcuObject>>;

    /// Errors in the condition are reported with their location in the extension's text.
    RuntimeFunction(RuntimeFunctions& owner, std::shared_ptr<const edx::Function> definition,
                    ICalibration* calibration, quor::parsers::Reporter& reporter);

    const std::shared_ptr<const edx::Function> definition;
    Objects outputs, inputs, locals, channels;
    /// All objects except the inputs and outputs.
    Objects referencedObjects;
    /// The referenced objects that the condition doesn't exclude.
    Objects controlledObjects;

    // RuntimeFunctions sets the following members.

    std::vector<RuntimeFunction*> children;
    /// The children that inherit the conditions of this function.
    std::vector<RuntimeFunction*> inheritingChildren;
    bool enabled = true;
    /// True if the function has a condition or inherits one.
    bool controlled = false;

    bool hasCondition() const { return formula != nullptr; }
    bool conditionResult() const { return isConditionMet; }

  private:
    void setUpCondition(ICalibration* calibration, quor::parsers::Reporter& reporter);
    void setConditionResult(bool result);
    void bindObjects(Qin& qin);

    RuntimeFunctions& owner;
    std::unique_ptr<EnablerFormula> formula;
    bool isConditionMet = true;
};

} // namespace quorcom
