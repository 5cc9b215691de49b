#pragma once

#include "framework/units/unit_system.h"
#include "widgets/properties/cell_editors.h"

namespace qtr {

class UnitSelector;

/// Creates an editor for the unit in a table's cell. See cell_editors.h.
UnitSelector* createUnitsEdit(const quor::FieldTraitsEditorParams& cell, const quor::units::UnitID& value,
                              quor::units::UnitSystemImmutable units,
                              quor::CellSetter<quor::units::UnitID> set);

/// The policy for properties that contain a unit.
class UnitsPropertyPolicy : public quor::PropertyPolicy {
  public:
    explicit UnitsPropertyPolicy(quor::units::UnitSystemImmutable units) : units(std::move(units)) {}

    quor::String toText(const quor::units::UnitID& unit) const { return unit.toText(); }
    std::optional<quor::units::UnitID> fromText(const quor::String& text) const {
        return quor::units::UnitID::fromText(text);
    }
    bool isDefault(const quor::units::UnitID& unit) const { return unit.isEmpty(); }
    wxWindow* createEditor(quor::TypedProperty<quor::units::UnitID>& property,
                           const quor::PropertyEditorContext& context, long style) const;

  private:
    quor::units::UnitSystemImmutable units;
};

} // namespace qtr

extern template class quor::Property2<quor::units::UnitID, qtr::UnitsPropertyPolicy>;
