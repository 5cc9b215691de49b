#pragma once

#include <memory>
#include <optional>

#include "framework/base/signal.h"
#include "framework/units/units_model.h"

namespace quor::units {

/// All units that a setup or an ECU definition knows: the program's own units, and those that users have
/// added.
class UnitSystem {
  public:
    UnitSystem();

    /// Emitted when the user's units have changed. All units that were found before are invalid then.
    Signal<> changed;

    /// The units that all searches and conversions use.
    const UnitsModel& effective() const { return effectiveUnits; }
    /// The user's units, with their scalings computed.
    const UnitsModel& user() const { return userUnits; }

    /// Replaces the user's units. Throws like `UnitQuantity::checkRelativeUnits`, and changes nothing then.
    void setUserUnits(UnitsModel user);

    /// Adds a quantity to those of the program. Call `setUserUnits` afterwards to use it. Throws an Exception
    /// if the id exists already.
    UnitQuantity& addPredefinedQuantity(const UnitQuantity& quantity);
    const UnitQuantity* findDefaultQuantity(const String& id) const { return defaults.findQuantity(id); }

    // These call the UnitsModel of the effective units.

    const UnitQuantity* findQuantity(const String& id) const { return effectiveUnits.findQuantity(id); }
    const Unit* findUnit(const UnitID& id) const { return effectiveUnits.findUnit(id); }
    String abbreviationOf(const UnitID& id) const { return effectiveUnits.abbreviationOf(id); }
    UnitID canonicalize(const UnitID& id) const { return effectiveUnits.canonicalize(id); }
    std::optional<UnitScaling> convert(const UnitID& from, const UnitID& to) const {
        return effectiveUnits.convert(from, to);
    }
    StringList quantitiesOfUnit(const UnitID& id) const { return effectiveUnits.quantitiesOfUnit(id); }

  private:
    UnitsModel defaults;
    UnitsModel effectiveUnits;
    UnitsModel userUnits;
};

/// A unit system that can only be read.
using UnitSystemImmutable = std::shared_ptr<const UnitSystem>;

} // namespace quor::units
