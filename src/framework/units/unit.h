#pragma once

#include <list>
#include <map>

#include "framework/base/string.h"
#include "framework/units/unit_id.h"
#include "framework/units/unit_scaling.h"

namespace quor::units {

/// One unit of a quantity.
struct Unit {
    Unit() = default;
    /// A unit that is converted from the quantity's root unit: m * value + c.
    Unit(const String& name, const String& abbreviation, const String& id, double m, double c = 0);
    /// One whose abbreviation is also its id.
    Unit(const String& name, const String& abbreviation, double m, double c = 0);

    Unit withAliases(std::list<String> aliases) const;

    /// Its quantity is the one that holds the unit.
    UnitID id;
    /// "Kilopascal"
    String name;
    /// What stands behind values: "kPa".
    String abbreviation;
    /// Converts from the quantity's root unit.
    UnitScaling scaling;
    /// Converts from the unit named by `relativeTo`.
    UnitScaling relativeScaling;
    /// Other abbreviations by which the unit is found.
    std::list<String> aliases;
    /// The id of a unit in the same quantity; empty for the root unit.
    String relativeTo;
    /// Told by a user or an ECU definition, not by the program.
    bool fromUserFile = false;
    std::map<String, String> attributes;
    String description;
};

} // namespace quor::units
