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

/// Quantities with their units. Finds units by their ids or other texts, and converts between them. If
/// several quantities have a unit, the first of them counts. Quantities don't move in memory until they are
/// removed.
class UnitsModel : public VectorModel<std::unique_ptr<UnitQuantity>, UnitQuantityFieldTraits> {
  public:
    UnitsModel() = default;
    /// Copies have quantities of their own, and no listeners. Assigning doesn't notify anybody.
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

    /// Returns the unit for a stored id: the one with that id in its quantity. If the id has no quantity,
    /// returns the first unit with that id, or else with that name.
    const Unit* findUnit(const UnitID& id) const;
    /// Returns the unit that a user means. It may also be given by its abbreviation or an alias. If the id
    /// has no quantity, abbreviations and aliases are searched first.
    const Unit* lookupUnit(const UnitID& id) const;

    /// Returns the stored form of an id that a user has typed. The qualifier stays, and so do unknown ids.
    UnitID canonicalize(UnitID id) const;
    /// Returns the whole id of the unit that a user means. Returns unknown ids unchanged.
    UnitID canonicalUnitId(const UnitID& id) const;
    /// Returns the abbreviation, such as "kPa".
    String abbreviationOf(const UnitID& id) const;
    /// Returns the ids of all quantities to which an id may belong.
    StringList quantitiesOfUnit(const UnitID& id) const;

    /// Returns the conversion between two units of the same quantity, which both ids have to contain. The
    /// units may also be given by their names, abbreviations or aliases. Returns nothing if there is no
    /// conversion. Throws like `UnitQuantity::conversion`.
    std::optional<UnitScaling> convert(const UnitID& from, const UnitID& to) const;
    /// Does the same for units of the given quantity, whatever quantity the ids contain.
    std::optional<UnitScaling> conversion(const String& quantity, const UnitID& from, const UnitID& to) const;

  private:
    using Search = const Unit* (UnitQuantity::*)(const String&) const;

    const Unit* findInAll(Search search, const String& text) const;
};

} // namespace quor::units
