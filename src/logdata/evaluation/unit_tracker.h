#pragma once

#include <optional>
#include <span>
#include <vector>

#include "framework/units/units_model.h"
#include "logdata/evaluation/math_instruction.h"

namespace qtr {

/// Finds the unit of each value in a program, for all layers, by going through the program's instructions.
/// Throws MathVMExceptions.
class UnitTracker {
  public:
    /// Without a model no channel has a unit.
    UnitTracker(const quor::units::UnitsModel* model, size_t layerCount)
        : model(model), layerCount(layerCount) {}

    void pushChannel(std::span<const quor::units::UnitID> unitsInLayers);
    /// Converts the last value to this unit. Returns the scaling for each layer, or nothing if the value had
    /// no unit.
    std::vector<quor::units::UnitScaling> convertTo(const quor::units::Unit& target);
    /// Enters the layer whose number this instruction computes.
    void enterLayer(const MathInstruction& number);
    /// Goes through any other instruction.
    void follow(const MathInstruction& instruction);

  private:
    /// A value's unit in each layer, which may be null. Empty for a value without a unit.
    using Units = std::vector<const quor::units::Unit*>;

    quor::units::UnitScaling conversion(const quor::units::Unit& from, const quor::units::Unit& to) const;
    Units pop();
    void leaveLayer();

    const quor::units::UnitsModel* const model;
    const size_t layerCount;
    std::vector<Units> stack;
    /// An entry has no value if the layer is known only when the script runs.
    std::vector<std::optional<size_t>> enteredLayers;
};

} // namespace qtr
