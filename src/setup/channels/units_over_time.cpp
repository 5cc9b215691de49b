/*
 * Checks whether the units at the input and output of an integrator or differentiator agree on
 * seconds. findInputUnit derives the input unit that suits a given output unit, and
 * countsOtherTime compares it with the unit that is set. comesPerHour works separately, from the
 * ending of the input unit's name. Nothing here changes the sensor.
 */
#include "setup/channels/units_over_time.h"

#include <algorithm>

#include "framework/units/unit_system.h"
#include "setup/model/setup.h"
#include "setup/store/ids.h"

using quor::units::Unit;
using quor::units::UnitID;
using quor::units::UnitQuantity;

namespace {

// Revolutions have a rate unit of their own, so "rev" becomes "rps" and not "rev/s".
constexpr std::pair<const char*, const char*> turns{"rev", "rps"};

/// Returns "L/s" for "L", for example.
UnitID perSecond(const Unit& sum) {
    return {sum.id.unit == turns.first ? quor::String(turns.second) : sum.id.unit + "/s"};
}

/// Returns the input unit for which the sensor's result has the wanted unit.
const Unit* findInputUnit(const SetupItem& sensor, const UnitQuantity& inputs, const UnitID& wanted) {
    const quor::units::UnitsModel& known = sensor.getSetup().getUnitSystem()->effective();
    const UnitQuantity* const outputs = known.findQuantity(wanted.quantity);
    const Unit* const output = outputs ? outputs->findUnit(wanted) : nullptr;
    if (!output) return nullptr;
    if (sensor.getTid() == TID_INTEGRATOR) return inputs.findUnit(perSecond(*output));
    if (sensor.getTid() != TID_DIFFERENTIATOR) return nullptr;
    // Works backwards by trying the input units: for the output "L/s", the input "L" fits, as
    // perSecond turns it into "L/s". Pointers can be compared because both point into outputs.
    const auto found = std::ranges::find_if(
        inputs.units, [&](const Unit& unit) { return outputs->findUnit(perSecond(unit)) == output; });
    return found == inputs.units.end() ? nullptr : &*found;
}

const UnitQuantity* quantityOf(const SetupItem& sensor, const UnitID& units) {
    return sensor.getSetup().getUnitSystem()->findQuantity(units.quantity);
}

} // namespace

bool countsOverTime(const SetupItemAdaptor& sensor) {
    return sensor.getTid() == TID_INTEGRATOR || sensor.getTid() == TID_DIFFERENTIATOR;
}

bool comesPerHour(const SetupItem& sensor, const UnitID& input) {
    const UnitQuantity* const inputs = quantityOf(sensor, input);
    const Unit* const given = inputs ? inputs->findUnit(input) : nullptr;
    return given && sensor.getTid() == TID_INTEGRATOR &&
           (given->name.EndsWith(L" / Hour") || given->name.EndsWith(L" / Minute"));
}

bool countsOtherTime(const SetupItem& sensor, const UnitID& input, const UnitID& output) {
    const UnitQuantity *const inputs = quantityOf(sensor, input), *const outputs = quantityOf(sensor, output);
    if (!inputs || !outputs) return false;
    const Unit* const fitting = findInputUnit(sensor, *inputs, output);
    if (fitting) return fitting != inputs->findUnit(input);
    // No input unit suits this output unit. That is a mismatch only if another unit of the same
    // output quantity has a suitable input. Otherwise the two quantities aren't related through
    // time, and the answer is false.
    return std::ranges::any_of(outputs->units, [&](const Unit& other) {
        return findInputUnit(sensor, *inputs, other.id) != nullptr;
    });
}
