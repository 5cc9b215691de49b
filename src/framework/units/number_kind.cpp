/*
 * Takes a unit's text from its system, or from the built-in units if that is null.
 */
#include "framework/units/number_kind.h"

#include "framework/units/built_in_units.h"
#include "framework/units/unit_system.h"

namespace quor::units {

String NumberKind::abbreviation() const {
    return system ? system->abbreviationOf(unit) : builtInUnits().abbreviationOf(unit);
}

} // namespace quor::units
