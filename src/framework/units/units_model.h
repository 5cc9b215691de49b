#pragma once

#include <memory>
#include <optional>

#include "framework/base/string_list.h"
#include "framework/models/random_access_model.h"
#include "framework/units/unit_quantity.h"

namespace quor::units {

/// One column with the quantities' names.
class UnitQuantityFieldTraits : public FieldTraitsColumns<std::unique_ptr<UnitQuantity>> {
  public:
    UnitQuantityFieldTraits();
};

/// Quantities with their units: finds units by what texts call them, and converts between them. The order of
/// the quantities decides what a unit means that several of them have. Quantities stay where they are in
/// memory until they are removed.
class UnitsModel : public VectorModel<std::unique_ptr<UnitQuantity>, UnitQuantityFieldTraits> {
  public:
    UnitsModel() = default;
    /// Copies have quantities of their own, and nobody listens to them. Assigning tells nobody.
    UnitsModel(const UnitsModel& other);
    UnitsModel(UnitsModel&& other) noexcept;
    UnitsModel& operator=(const UnitsModel& other);
    UnitsModel& operator=(UnitsModel&& other) noexcept;

    UnitQuantity& addQuantity(const String& id, const String& name);
    UnitQuantity& addQuantity(UnitQuantityData quantity);

    const UnitQuantity* findQuantity(const String& id) const;
    UnitQuantity* findQuantity(const String& id);
    /// -1 when there is none.
    int indexOfQuantity(const String& id) const;

    /// The unit that a stored id means: its quantity's unit of that id. Without a quantity, the first unit of
    /// that id, or else of that name.
    const Unit* findUnit(const UnitID& id) const;
    /// The unit that a user means. Abbreviations and aliases count too, and come first without a quantity.
    const Unit* lookupUnit(const UnitID& id) const;

    /// The id as it is stored for what a user typed, with the qualifier given. Unknown ones stay.
    UnitID canonicalize(UnitID id) const;
    /// The whole id of the unit that a user means, or the given one when it is unknown.
    UnitID canonicalUnitId(const UnitID& id) const;
    /// What stands behind values in a unit.
    String abbreviationOf(const UnitID& id) const;
    /// The ids of all quantities that an id may belong to.
    StringList quantitiesOfUnit(const UnitID& id) const;

    /// How values in one unit become values in another of the same quantity, which both ids have to name.
    /// Here, names, abbreviations and aliases count as well as ids. Nothing when that can't be told; throws
    /// as `UnitQuantity::conversion` does.
    std::optional<UnitScaling> convert(const UnitID& from, const UnitID& to) const;
    /// The same for units of the given quantity, whatever quantity their ids name.
    std::optional<UnitScaling> conversion(const String& quantity, const UnitID& from, const UnitID& to) const;

  private:
    using Search = const Unit* (UnitQuantity::*)(const String&) const;

    const Unit* findInAll(Search search, const String& text) const;
};

} // namespace quor::units
