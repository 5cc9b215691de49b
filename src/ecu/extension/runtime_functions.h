#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "ecu/extension/runtime_function.h"

namespace quorcom {

class EcuDefExtension;

/// Switches the objects of a definition on and off as the functions of an extension say. An object is off
/// while a controlled function lists it, and no controlled function that is enabled does. A function is
/// enabled when all conditions hold on some way to it from one that is nested in no other, and when there is
/// no such way. While the definition is bound to another calibration, its objects are left to that one.
class RuntimeFunctions {
  public:
    /// Nothing is switched before the first `update`.
    RuntimeFunctions(ICalibration* calibration, const EcuDefExtension& extension,
                     quor::parsers::Reporter& reporter);
    RuntimeFunctions(const RuntimeFunctions&) = delete;
    /// Switches on again what it has switched off.
    ~RuntimeFunctions();

    /// Null for an unknown id.
    const RuntimeFunction* find(const std::string& id) const;
    const std::vector<RuntimeFunction*>& roots() const { return rootFunctions; }

    void markDirty() { isDirty = true; }
    /// Switches objects if a condition has changed, and answers whether it did. The list, which may be null,
    /// gets the place of each that has one.
    bool update(std::vector<DataRef>* changes);

    // For its functions. Templates and constants multiply formulas, so that their text has a limit in all.
    // Conditions beyond it aren't compiled, and hold.

    bool admitFormula(size_t bytes);
    void countConstants(size_t bytes) { formulaBytes += bytes; }

  private:
    bool isDisplaced() const;
    void linkFunctions();
    void recomputeEnables();

    quor::GuardedPtr<ICalibration> calibration;
    quor::GuardedPtr<Qin> definition;
    bool isDirty = true;
    size_t formulaBytes = 0;
    bool hasRefusedFormula = false;
    std::map<std::string, std::unique_ptr<RuntimeFunction>> functionsById;
    std::vector<RuntimeFunction*> rootFunctions;
    RuntimeFunction::Objects disabledObjects;
};

} // namespace quorcom
