#pragma once

#include "framework/units/units_model.h"

namespace quor::units {

/// Returns the program's own quantities and units, with which every unit system begins. They are created at
/// the first call, in the language that is set then, and never change.
const UnitsModel& builtInUnits();

} // namespace quor::units
