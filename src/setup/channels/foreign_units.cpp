/*
 * Turns unit texts from elsewhere into the program's unit ids. unitsOfDatabase looks a text
 * without a quantity up in a fixed table of spellings, while namedUnits asks the setup's unit
 * system and holds back two texts that don't name one certain unit. Neither reports a failure: a
 * text that the table doesn't have comes back as it was.
 */
#include "setup/channels/foreign_units.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "framework/units/unit_system.h"
#include "setup/model/setup.h"

using quor::units::UnitID;

namespace {

/// Texts for units in CAN databases, in lower case and without blanks.
constexpr std::pair<const char*, const char*> textsOfDatabases[] = {
    {"km/h", "speed:km/h"},
    {"kmh", "speed:km/h"},
    {"kph", "speed:km/h"},
    {"mph", "speed:mph"},
    {"degc", "temperature:C"},
    {"degreesc", "temperature:C"},
    {"degf", "temperature:F"},
    {"degreesf", "temperature:F"},
    {"rpm", "angular_speed:rpm"},
    {"rev/min", "angular_speed:rpm"},
    {"r/min", "angular_speed:rpm"},
    {"l/s", "volume_flow:L/s"},
    {"bar", "pressure:bar"},
    {"mbar", "pressure:mbar"},
    {"kpa", "pressure:kPa"},
    {"psi", "pressure:psi"},
    {"volt", "voltage:V"},
    {"volts", "voltage:V"},
    {"amp", "current:A"},
    {"amps", "current:A"},
    {"deg", "angle:deg"},
    {"degrees", "angle:deg"},
    {"sec", "time:s"},
    {"percent", "fraction:%"},
};

} // namespace

UnitID namedUnits(const Setup& setup, const UnitID& text) {
    // Accelerometers use "g" for the acceleration, not for grams.
    const bool isGravityOrMass = text.quantity.empty() && text.unit == L"g";
    return hasUnknownFuel(text) || isGravityOrMass ? text : setup.getUnitSystem()->canonicalize(text);
}

UnitID unitsOfDatabase(const UnitID& text) {
    // An id with a quantity is complete, so just the bare texts are looked up.
    if (!text.quantity.empty()) return text;
    // The table's keys have neither capitals nor blanks, so "Deg C" becomes "degc" and yields
    // "temperature:C".
    quor::String plain = text.unit.lower();
    plain.eraseAllNoCase(" ");
    const auto* const known =
        std::ranges::find_if(textsOfDatabases, [&](const auto& each) { return plain == each.first; });
    return known == std::end(textsOfDatabases) ? text : UnitID::fromText(known->second);
}

bool hasUnknownFuel(const UnitID& units) {
    return units.quantity.empty() && units.unit.Upper() == L"AFR";
}
