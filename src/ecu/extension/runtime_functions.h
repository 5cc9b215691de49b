#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "ecu/extension/runtime_function.h"

namespace quorcom {

class EcuDefExtension;

/// Switches the objects of a definition on and off, as the functions of an extension require.
///
/// A function is enabled if its condition is true. A nested function also needs an enabled parent.
///
/// An object is off if all functions that contain it are disabled. Functions without own or inherited
/// conditions don't count. Only the definition's current calibration switches objects.
class RuntimeFunctions {
  public:
    /// Switches no objects before the first `update`.
    RuntimeFunctions(ICalibration* calibration, const EcuDefExtension& extension,
                     quor::parsers::Reporter& reporter);
    RuntimeFunctions(const RuntimeFunctions&) = delete;
    /// Switches on all objects that it has switched off.
    ~RuntimeFunctions();

    /// Returns null for an unknown id.
    const RuntimeFunction* find(const std::string& id) const;
    const std::vector<RuntimeFunction*>& roots() const { return rootFunctions; }

    void markDirty() { isDirty = true; }
    /// Switches objects if a condition has changed. Returns true if any object was switched. Adds the places
    /// of these objects to `changes`, which may be null.
    bool update(std::vector<DataRef>* changes);

    // Only RuntimeFunction calls these. They limit the size of all formulas together, as templates and
    // constants can multiply it.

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
