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
/// Functions can be nested in others. A function is enabled if its own condition is true, and also those of
/// the functions around it, up to the outermost one. If it is nested in several functions, one such path is
/// enough. Functions that only contain each other have no outermost one, and are always enabled. A function
/// is also always enabled if the functions around it exclude it from their conditions.
///
/// An object is off if functions with own or inherited conditions contain it, and all of these are disabled.
/// Nothing is switched while another calibration is the definition's current one.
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
    /// Switches objects if a condition has changed. Returns true if any object was switched. Adds the first
    /// bytes of these objects to the list, which may be null.
    bool update(std::vector<DataRef>* changes);

    // Only RuntimeFunction calls these. Templates and constants can multiply the text of formulas, so that
    // there is a limit for all formulas together. Conditions beyond it aren't compiled, and are true.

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
