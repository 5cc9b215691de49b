#pragma once

#include <memory>
#include <optional>

#include "framework/base/signal.h"
#include "framework/units/units_model.h"

namespace quor::units {

/// All units that a setup or an ECU definition knows: the program's, with those that its users add. Who needs
/// one for longer shares it. It belongs to the UI thread.
class UnitSystem {
  public:
    UnitSystem();

    /// The user's units are others now, and with them anything that was found before.
    Signal<> changed;

    /// What all searches and conversions here use.
    const UnitsModel& effective() const { return effectiveUnits; }
    /// The units last set, with the scalings that were derived for them.
    const UnitsModel& user() const { return userUnits; }

    /// Adds a user's units to the program's, in place of those set before. Quantities without a root unit are
    /// left out. Throws as `UnitQuantity::checkRelativeUnits` does, and changes nothing then.
    void setUserUnits(UnitsModel user);

    /// Adds a quantity to the program's own; it takes effect with the next user units. Throws an Exception
    /// when there is one of that id.
    UnitQuantity& addPredefinedQuantity(const UnitQuantity& quantity);
    const UnitQuantity* findDefaultQuantity(const String& id) const { return defaults.findQuantity(id); }

    // What UnitsModel tells of the effective units.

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

/// A unit system for those who only read it.
using UnitSystemImmutable = std::shared_ptr<const UnitSystem>;

} // namespace quor::units
