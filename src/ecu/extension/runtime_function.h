#pragma once

#include <memory>
#include <vector>

#include "ecu/extension/enabler_formula.h"
#include "ecu/extension/extension_function.h"

namespace quorcom {

class EcuObject;
class Qin;
class RuntimeFunctions;

/// A function of an extension in one calibration: its condition at work, and the objects that its names mean.
/// Names that mean none are passed over.
class RuntimeFunction {
  public:
    using Objects = std::vector<quor::GuardedPtr<EcuObject>>;

    /// What is wrong with its condition is reported at its place in the extension's text.
    RuntimeFunction(RuntimeFunctions& owner, std::shared_ptr<const edx::Function> definition,
                    ICalibration* calibration, quor::parsers::Reporter& reporter);

    const std::shared_ptr<const edx::Function> definition;
    Objects outputs, inputs, locals, channels;
    /// All but its inputs and outputs.
    Objects referencedObjects;
    /// Those of them that its condition doesn't exclude.
    Objects controlledObjects;

    // Its owner's business.

    std::vector<RuntimeFunction*> children;
    /// Those that follow its state.
    std::vector<RuntimeFunction*> inheritingChildren;
    bool enabled = true;
    /// Whether it has a condition, or inherits one.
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
