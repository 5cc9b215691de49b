#pragma once

#include <map>
#include <optional>
#include <vector>

#include "framework/models/model.h"
#include "framework/units/unit.h"

namespace quor::units {

/// The data of a quantity such as "Pressure".
struct UnitQuantityData {
    String id;
    /// May be empty.
    String name;
    /// For a user's quantity: true if it replaces the program's quantity with the same id, false if it only
    /// adds units to it.
    bool override = false;
    /// The order decides which unit is the root, and which one is found first.
    std::vector<Unit> units;
    std::map<String, String> attributes;
    String description;
};

/// A quantity, and the list of its units. Searches compare texts exactly, and return the first unit that
/// matches. Adding or removing a unit moves the others in memory.
class UnitQuantity : public Model, public UnitQuantityData {
  public:
    UnitQuantity() = default;
    explicit UnitQuantity(UnitQuantityData data) : UnitQuantityData(std::move(data)) {}
    UnitQuantity(const String& id, const String& name);
    /// The copy has no listeners.
    UnitQuantity(const UnitQuantity& other) : UnitQuantity(static_cast<const UnitQuantityData&>(other)) {}
    UnitQuantity& operator=(const UnitQuantity&) = delete;

    /// Returns the name, or the id if there is no name.
    const String& displayText() const { return name.empty() ? id : name; }

    /// Adds the unit, and gives it this quantity. A unit without an id gets no quantity, since it is the
    /// unitless unit.
    void addUnit(Unit unit);
    /// Removes the first unit with the same id in the quantity. Returns false if there is none.
    bool removeUnit(const Unit& unit);
    void eraseUnit(int row);

    const Unit* findUnitById(const String& text) const;
    /// Also searches the aliases, if no abbreviation matches.
    const Unit* findUnitByAbbreviation(const String& text) const;
    const Unit* findUnitByName(const String& text) const;
    /// Searches the ids first, then the abbreviations and aliases, and then the names.
    const Unit* findUnit(const UnitID& id) const;

    /// Returns the unit from which all others are converted, if there is one. Prefers the program's units to
    /// those of users.
    const Unit* rootUnit() const;

    /// Returns the conversion from one of the units to another. Returns nothing if a necessary factor is
    /// unknown. If units are relative to others, this throws like `checkRelativeUnits`, and also if the units
    /// are defined in a circle.
    std::optional<UnitScaling> conversion(const Unit& from, const Unit& to) const;

    /// Throws an Exception if there is no root unit, or if a unit is relative to one that doesn't exist.
    void checkRelativeUnits() const;
    /// Computes missing scalings, as far as that is possible. Returns true if any were missing. Does nothing
    /// without a root unit.
    bool resolveRelativeUnits();
    /// Copies scalings that are missing here from the same units of another quantity.
    void copyResolvedScales(const UnitQuantity& source);

    /// Returns a unit's name and abbreviation as text, its whole id as second text, and its id without the
    /// quantity as `ValueRole::Name`.
    String getText(const ModelIndex& index, ValueRole role = ValueRole::Text) const override;
    Variant getValue(const ModelIndex& index, ValueRole role) const override;
    int rowCount(const ModelIndex& parent = {}) const override;
    int getFlags(const ModelIndex& index) const override;

  private:
    const Unit* unitAt(const ModelIndex& index) const;
};

} // namespace quor::units
