/*
 * Merges the user's quantities into a copy of the program's units, then checks the result and
 * computes its missing scalings. The members are replaced only after the steps that can throw on a
 * wrong definition, and the signal comes last, when listeners can read the new units.
 */
#include "framework/units/unit_system.h"

#include <utility>

#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/units/built_in_units.h"

namespace quor::units {

namespace {

void mergeQuantity(UnitsModel& units, const UnitQuantity& added) {
    const int row = units.indexOfQuantity(added.id);
    // Only the units are taken over here; the name and description of the added quantity are
    // dropped.
    if (row >= 0 && !added.override) {
        for (const Unit& unit : added.units) units.rows()[row]->addUnit(unit);
        return;
    }
    if (row >= 0) units.eraseRow(row);
    units.addQuantity(added);
}

/// Computes the missing scalings, and copies them to the user's quantities, too.
void resolveUnits(UnitsModel& units, UnitsModel& user) {
    for (const auto& quantity : units.rows()) {
        if (!quantity->resolveRelativeUnits()) continue;
        for (const auto& given : user.rows())
            if (given->id == quantity->id) given->copyResolvedScales(*quantity);
    }
}

} // namespace

UnitSystem::UnitSystem() : defaults(builtInUnits()), effectiveUnits(defaults) {}

void UnitSystem::setUserUnits(UnitsModel user) {
    UnitsModel merged = defaults;
    for (const auto& quantity : user.rows()) mergeQuantity(merged, *quantity);
    // Must precede the check, which throws for a quantity without a root unit.
    std::erase_if(merged.rows(), [](const auto& quantity) { return !quantity->rootUnit(); });
    for (const auto& quantity : merged.rows()) quantity->checkRelativeUnits();
    // Needs `user` before it is moved away, because the computed scalings are written into it,
    // too.
    resolveUnits(merged, user);

    userUnits = std::move(user);
    effectiveUnits = std::move(merged);
    changed.emit();
}

UnitQuantity& UnitSystem::addPredefinedQuantity(const UnitQuantity& quantity) {
    if (defaults.findQuantity(quantity.id))
        throw Exception(translate("Can't add predefined quantity (%0) - a default quantity of that type "
                                  "already exists.")
                            .arg(quantity.id));
    return defaults.addQuantity(quantity);
}

} // namespace quor::units
