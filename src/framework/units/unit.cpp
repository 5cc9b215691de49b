/*
 * Creates units from a factor and an offset to the root unit.
 */
#include "framework/units/unit.h"

#include <utility>

namespace quor::units {

// Both scalings start equal, because without `relativeTo` a unit is relative to the root itself.
Unit::Unit(const String& name, const String& abbreviation, const String& id, double m, double c)
    : id{id}, name(name), abbreviation(abbreviation), scaling{m, c}, relativeScaling(scaling) {}

Unit::Unit(const String& name, const String& abbreviation, double m, double c)
    : Unit(name, abbreviation, abbreviation, m, c) {}

Unit Unit::withAliases(std::list<String> aliases) const {
    Unit copy = *this;
    copy.aliases = std::move(aliases);
    return copy;
}

} // namespace quor::units
