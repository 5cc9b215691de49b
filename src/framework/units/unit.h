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
    /// Creates a unit that is converted from the quantity's root unit: m * value + c.
    Unit(const String& name, const String& abbreviation, const String& id, double m, double c = 0);
    /// Creates a unit whose abbreviation is also its id.
    Unit(const String& name, const String& abbreviation, double m, double c = 0);

    Unit withAliases(std::list<String> aliases) const;

    /// The id of the unit, including the id of its quantity.
    UnitID id;
    /// Such as "Kilopascal".
    String name;
    /// The text behind values, such as "kPa".
    String abbreviation;
    /// Converts from the quantity's root unit.
    UnitScaling scaling;
    /// Converts from the unit `relativeTo`.
    UnitScaling relativeScaling;
    /// Other abbreviations by which the unit is found.
    std::list<String> aliases;
    /// The id of the unit from which `relativeScaling` converts; empty for the root unit.
    String relativeTo;
    /// True if the unit comes from a user or an ECU definition.
    bool fromUserFile = false;
    std::map<String, String> attributes;
    String description;
};

} // namespace quor::units
