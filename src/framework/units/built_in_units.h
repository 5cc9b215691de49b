#pragma once

#include "framework/units/units_model.h"

namespace quor::units {

/// The program's own quantities and units, with which every unit system starts. They are made on the first
/// call, in the language that is set then, and never change.
const UnitsModel& builtInUnits();

} // namespace quor::units
