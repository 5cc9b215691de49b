#include "setup/channels/foreign_units.h"

#include "framework/units/unit_system.h"
#include "setup/model/setup.h"

using quor::units::UnitID;

UnitID namedUnits(const Setup& setup, const UnitID& text) {
    // Accelerometers use "g" for the acceleration, not for grams.
    const bool isGravityOrMass = text.quantity.empty() && text.unit == L"g";
    return hasUnknownFuel(text) || isGravityOrMass ? text : setup.getUnitSystem()->canonicalize(text);
}

bool hasUnknownFuel(const UnitID& units) {
    return units.quantity.empty() && units.unit.Upper() == L"AFR";
}
