#pragma once

#include "framework/units/unit_id.h"
#include "setup/model/setup_item.h"

// Texts for units from databases and older programs, such as "MPH".

/// Returns the unit with this name, or the text itself if the name is unknown or ambiguous.
quor::units::UnitID namedUnits(const Setup& setup, const quor::units::UnitID& text);
/// Returns the unit that a CAN database means by a text that the program doesn't know, such as "Deg C". Other
/// units stay as they are.
quor::units::UnitID unitsOfDatabase(const quor::units::UnitID& text);
/// True for a unit that other programs use for air-fuel ratios of any fuel. Its values can't be converted.
bool hasUnknownFuel(const quor::units::UnitID& units);
