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
    /// True if a user's quantity replaces the program's quantity, and false if it only adds units.
    bool override = false;
    /// The order decides which unit is the root.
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

    /// Adds the unit, and sets the quantity in its id.
    void addUnit(Unit unit);
    /// Removes the unit with the same id. Returns false if there is none.
    bool removeUnit(const Unit& unit);
    void eraseUnit(int row);

    const Unit* findUnitById(const String& text) const;
    /// Also searches the aliases, if no abbreviation matches.
    const Unit* findUnitByAbbreviation(const String& text) const;
    const Unit* findUnitByName(const String& text) const;
    /// Searches the ids first, then the abbreviations and aliases, and then the names.
    const Unit* findUnit(const UnitID& id) const;

    /// Returns the unit from which all others are converted, if there is one.
    const Unit* rootUnit() const;

    /// Returns the conversion from one of the units to another, or nothing if a factor is unknown. Throws an
    /// Exception if a relative unit is defined wrongly.
    std::optional<UnitScaling> conversion(const Unit& from, const Unit& to) const;

    /// Throws an Exception if there is no root unit, or if a unit is relative to a missing unit.
    void checkRelativeUnits() const;
    /// Computes missing scalings, as far as that is possible. Returns true if any were missing.
    bool resolveRelativeUnits();
    /// Copies scalings that are missing here from the same units of another quantity.
    void copyResolvedScales(const UnitQuantity& source);

    String getText(const ModelIndex& index, ValueRole role = ValueRole::Text) const override;
    Variant getValue(const ModelIndex& index, ValueRole role) const override;
    int rowCount(const ModelIndex& parent = {}) const override;
    int getFlags(const ModelIndex& index) const override;

  private:
    const Unit* unitAt(const ModelIndex& index) const;
};

} // namespace quor::units
