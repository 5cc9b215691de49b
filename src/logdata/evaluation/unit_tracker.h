#pragma once

#include <optional>
#include <span>
#include <vector>

#include "framework/units/units_model.h"
#include "logdata/evaluation/math_instruction.h"

namespace qtr {

/// Follows the unit that each value of a program carries, from instruction to instruction, in each layer. All
/// failures are MathVMExceptions.
class UnitTracker {
  public:
    /// Without a model no channel has a unit.
    UnitTracker(const quor::units::UnitsModel* model, size_t layerCount)
        : model(model), layerCount(layerCount) {}

    void pushChannel(std::span<const quor::units::UnitID> unitsInLayers);
    /// The last value gets this unit. Answers how in each layer; not at all where it only gets its label.
    std::vector<quor::units::UnitScaling> convertTo(const quor::units::Unit& target);
    /// The instruction is the last of those that give the layer's number.
    void enterLayer(const MathInstruction& number);
    /// For all other instructions.
    void follow(const MathInstruction& instruction);

  private:
    /// One for each layer, which may be null; none at all for a value without a unit.
    using Units = std::vector<const quor::units::Unit*>;

    quor::units::UnitScaling conversion(const quor::units::Unit& from, const quor::units::Unit& to) const;
    Units pop();
    void leaveLayer();

    const quor::units::UnitsModel* const model;
    const size_t layerCount;
    std::vector<Units> stack;
    std::vector<std::optional<size_t>> enteredLayers; ///< none where only a run tells which
};

} // namespace qtr
