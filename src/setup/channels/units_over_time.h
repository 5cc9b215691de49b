#pragma once

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"
#include "setup/store/setup_item_adaptor.h"

// Integrators and differentiators use seconds as their unit of time.

/// True if the sensor is an integrator or a differentiator. An integrator turns "L/s" into "L".
bool countsOverTime(const SetupItemAdaptor& sensor);

/// True if the sensor is an integrator and its input is a rate per hour or per minute.
bool comesPerHour(const SetupItem& sensor, const quor::units::UnitID& input);
/// True if the sensor's input and output units don't fit to each other, such as "L/h" and "L" for an
/// integrator.
bool countsOtherTime(const SetupItem& sensor, const quor::units::UnitID& input,
                     const quor::units::UnitID& output);
