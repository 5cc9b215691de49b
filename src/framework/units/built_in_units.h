#pragma once

#include "framework/units/units_model.h"

namespace quor::units {

/// Returns the program's own quantities and units, with which every unit system begins. Set the language
/// before the first call.
const UnitsModel& builtInUnits();

} // namespace quor::units
