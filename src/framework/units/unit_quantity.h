#pragma once

#include <map>
#include <optional>
#include <vector>

#include "framework/models/model.h"
#include "framework/units/unit.h"

namespace quor::units {

/// What a quantity such as "Pressure" keeps.
struct UnitQuantityData {
    String id;
    /// May be empty.
    String name;
    /// Among a user's units: replaces the program's quantity of that id instead of adding units to it.
    bool override = false;
    /// Their order decides which one is the root, and which one is found first.
    std::vector<Unit> units;
    std::map<String, String> attributes;
    String description;
};

/// A quantity, and the list of its units. Texts are compared exactly, and the first unit that fits is found.
/// Adding or removing a unit moves the others.
class UnitQuantity : public Model, public UnitQuantityData {
  public:
    UnitQuantity() = default;
    explicit UnitQuantity(UnitQuantityData data) : UnitQuantityData(std::move(data)) {}
    UnitQuantity(const String& id, const String& name);
    /// Nobody listens to the copy.
    UnitQuantity(const UnitQuantity& other) : UnitQuantity(static_cast<const UnitQuantityData&>(other)) {}
    UnitQuantity& operator=(const UnitQuantity&) = delete;

    /// The name, or else the id.
    const String& displayText() const { return name.empty() ? id : name; }

    /// Makes the unit one of this quantity, unless its id is empty: that stays the unitless unit's.
    void addUnit(Unit unit);
    /// Removes the first unit with the same id in the quantity, and answers whether there was one.
    bool removeUnit(const Unit& unit);
    void eraseUnit(int row);

    const Unit* findUnitById(const String& text) const;
    /// By an alias when no abbreviation fits.
    const Unit* findUnitByAbbreviation(const String& text) const;
    const Unit* findUnitByName(const String& text) const;
    /// By the id, else the abbreviation or an alias, else the name.
    const Unit* findUnit(const UnitID& id) const;

    /// The unit from which all others are converted, if there is one: preferably one of the program's.
    const Unit* rootUnit() const;

    /// How values get from one of the units to another. Nothing when a factor on the way is unknown. Where
    /// units relative to others take part, it throws as `checkRelativeUnits` does, and when the way leads
    /// through units that are defined in a circle.
    std::optional<UnitScaling> conversion(const Unit& from, const Unit& to) const;

    /// Throws an Exception when there is no root unit, or a unit is relative to one that doesn't exist.
    void checkRelativeUnits() const;
    /// Derives the scalings that units were read without, as far as what they are relative to is known.
    /// Answers whether any were missing; without a root unit nothing happens.
    bool resolveRelativeUnits();
    /// Takes the scalings that are missing here from the same units of another quantity.
    void copyResolvedScales(const UnitQuantity& source);

    /// The unit's name and abbreviation; its whole id as the second text, and its id in the quantity as the
    /// name.
    String getText(const ModelIndex& index, ValueRole role = ValueRole::Text) const override;
    Variant getValue(const ModelIndex& index, ValueRole role) const override;
    int rowCount(const ModelIndex& parent = {}) const override;
    int getFlags(const ModelIndex& index) const override;

  private:
    const Unit* unitAt(const ModelIndex& index) const;
};

} // namespace quor::units
