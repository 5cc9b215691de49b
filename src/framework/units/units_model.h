#pragma once

#include <memory>
#include <optional>

#include "framework/base/string_list.h"
#include "framework/models/random_access_model.h"
#include "framework/units/unit_quantity.h"

namespace quor::units {

/// Describes one column with the names of the quantities.
class UnitQuantityFieldTraits : public FieldTraitsColumns<std::unique_ptr<UnitQuantity>> {
  public:
    UnitQuantityFieldTraits();
};

/// Quantities with their units. If several quantities have a unit, the first quantity counts.
class UnitsModel : public VectorModel<std::unique_ptr<UnitQuantity>, UnitQuantityFieldTraits> {
  public:
    UnitsModel() = default;
    /// Copies have no listeners. Assigning doesn't notify anybody.
    UnitsModel(const UnitsModel& other);
    UnitsModel(UnitsModel&& other) noexcept;
    UnitsModel& operator=(const UnitsModel& other);
    UnitsModel& operator=(UnitsModel&& other) noexcept;

    UnitQuantity& addQuantity(const String& id, const String& name);
    UnitQuantity& addQuantity(UnitQuantityData quantity);

    const UnitQuantity* findQuantity(const String& id) const;
    UnitQuantity* findQuantity(const String& id);
    /// Returns -1 if there is none.
    int indexOfQuantity(const String& id) const;

    /// Returns the unit with a stored id. Without a quantity, the id may also contain a unit's name.
    const Unit* findUnit(const UnitID& id) const;
    /// Returns the unit that a user means. The id may also contain an abbreviation or an alias.
    const Unit* lookupUnit(const UnitID& id) const;

    /// Returns the stored form of an id that a user has typed. The qualifier stays.
    UnitID canonicalize(UnitID id) const;
    /// Returns the whole id of the unit that a user means. Returns unknown ids unchanged.
    UnitID canonicalUnitId(const UnitID& id) const;
    String abbreviationOf(const UnitID& id) const;
    /// Returns the ids of all quantities to which an id may belong.
    StringList quantitiesOfUnit(const UnitID& id) const;

    /// Returns the conversion between two units, whose ids must contain the same quantity. Returns nothing if
    /// there is no conversion. Throws like `UnitQuantity::conversion`.
    std::optional<UnitScaling> convert(const UnitID& from, const UnitID& to) const;
    /// Does the same for units of the given quantity, whatever quantity the ids contain.
    std::optional<UnitScaling> conversion(const String& quantity, const UnitID& from, const UnitID& to) const;

  private:
    using Search = const Unit* (UnitQuantity::*)(const String&) const;

    const Unit* findInAll(Search search, const String& text) const;
};

} // namespace quor::units
