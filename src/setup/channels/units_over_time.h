#pragma once

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"
#include "setup/store/setup_item_adaptor.h"

// Integrators and differentiators count time in seconds.

/// Whether a sensor is one of these: "L/s" give "L", and never "L/s".
bool countsOverTime(const SetupItemAdaptor& sensor);

/// True if the sensor is an integrator and its input is a rate per hour or per minute.
bool comesPerHour(const SetupItem& sensor, const quor::units::UnitID& input);
/// Whether such a sensor counts in other units than those, as an integrator of "L/h" does that should give
/// "L".
bool countsOtherTime(const SetupItem& sensor, const quor::units::UnitID& input,
                     const quor::units::UnitID& output);
