/*
 * Goes through a maths program with units in place of numbers, so that unit conversions can be
 * settled without any samples. Each entry of `stack` stands for one value: a unit pointer for each
 * layer, or an empty vector if the value has no unit. Callers must pass on the instructions in
 * program order, since each step pops what earlier ones pushed. Layers that were entered form a
 * second stack, from which leaving a layer takes the last entry.
 */
#include "logdata/evaluation/unit_tracker.h"

#include <algorithm>

#include "logdata/evaluation/math_operators.h"
#include "maths/math_errors.h"

namespace qtr {

using quor::units::Unit;
using quor::units::UnitScaling;

// The span needs one id for each layer, because `leaveLayer` indexes the entry by layer.
void UnitTracker::pushChannel(std::span<const quor::units::UnitID> unitsInLayers) {
    Units units;
    for (const quor::units::UnitID& id : unitsInLayers)
        units.push_back(model && !id.isEmpty() ? model->lookupUnit(id) : nullptr);
    // A value whose units are all null must become an empty vector, since `convertTo` and `follow`
    // recognise a value without a unit by `empty()`.
    if (std::ranges::count(units, nullptr) == std::ssize(units)) units.clear();
    stack.push_back(std::move(units));
}

UnitTracker::Units UnitTracker::pop() {
    if (stack.empty()) return {};
    Units units = std::move(stack.back());
    stack.pop_back();
    return units;
}

UnitScaling UnitTracker::conversion(const Unit& from, const Unit& to) const {
    if (!from.id.unit.empty() && from.id.quantity != to.id.quantity)
        throw MathVMException(quor::translate("Cannot convert between quantities: [%0] and [%1]")
                                  .arg(from.id.quantity)
                                  .arg(to.id.quantity));
    if (const std::optional<UnitScaling> scaling = model->convert(from.id, to.id)) return *scaling;
    throw MathVMException(
        quor::translate(
            "Cannot convert from [%0] to [%1].  Source unit scaling is not defined in this project.")
            .arg(from.id.toText())
            .arg(to.id.unit));
}

// The stack keeps the address of `target`, so the target must live as long as the entry is in use.
// Layers with a null unit stay null and get a default scaling, whereas a value without any unit
// takes on the target in all layers.
std::vector<UnitScaling> UnitTracker::convertTo(const Unit& target) {
    Units units = pop();
    std::vector<UnitScaling> scalings;
    for (const Unit*& unit : units) {
        scalings.push_back(unit && !unit->id.isEmpty() ? conversion(*unit, target) : UnitScaling());
        if (unit) unit = &target;
    }
    stack.push_back(units.empty() ? Units(layerCount, &target) : units);
    return scalings;
}

void UnitTracker::enterLayer(const MathInstruction& number) {
    pop();
    const bool isWritten = number.isPush() && number.value.isNumber();
    // Scripts count layers from 1. With 4 layers, number 2 gives index 1. Number 0 wraps round to
    // a huge index and 5 gives index 4, so both fail the comparison with `layerCount`, as does a
    // number that isn't written in the script.
    const uint64_t index = isWritten ? uint64_t(truncateToInt(number.value.toReal())) - 1 : layerCount;
    enteredLayers.push_back(index < layerCount ? std::optional(index) : std::nullopt);
}

void UnitTracker::leaveLayer() {
    if (enteredLayers.empty()) return;
    const std::optional<size_t> index = enteredLayers.back();
    enteredLayers.pop_back();
    if (!index) return;
    // Outside of the layer, the value keeps the unit that it had inside.
    const Units units = pop();
    stack.push_back(units.empty() || !units[*index] ? Units() : Units(layerCount, units[*index]));
}

void UnitTracker::follow(const MathInstruction& instruction) {
    switch (instruction.op) {
        case MathOp::Negate:
        case MathOp::LogicalNot:
        case MathOp::BitwiseNot:
        case MathOp::End:
            return;
        case MathOp::LeaveLayer:
            return leaveLayer();
        case MathOp::Add:
        case MathOp::Subtract:
        case MathOp::Multiply:
        case MathOp::Divide:
        case MathOp::ShiftLeft:
        case MathOp::ShiftRight:
        case MathOp::Power:
        case MathOp::BitwiseAnd:
        case MathOp::BitwiseOr:
        case MathOp::BitwiseXor: {
            // The right operand was pushed last, so it comes off first. Two different units leave
            // the result without a unit; the comparison is by pointer, layer by layer.
            const Units right = pop(), left = pop();
            return stack.push_back(left.empty() ? right : right.empty() || right == left ? left : Units());
        }
        default:
            if (instruction.op != MathOp::Call && operandCount(instruction.op) < 0)
                throwUnhandledInstruction();
            // Takes off all operands and leaves one result without a unit, which keeps the depth
            // of the stack right for the instructions that follow.
            for (size_t operand = 0; operand < instruction.arity(); ++operand) pop();
            stack.emplace_back();
    }
}

} // namespace qtr
