#pragma once

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"

// What databases and older programs write behind a value: bare texts, such as "MPH".

/// The unit that such a text names; the text itself where it names none, or may mean several.
quor::units::UnitID namedUnits(const Setup& setup, const quor::units::UnitID& text);
/// Whether others write this of ratios for different fuels. No value can be converted from or to it.
bool hasUnknownFuel(const quor::units::UnitID& units);
