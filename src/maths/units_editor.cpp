#include "maths/units_editor.h"

#include "maths/unit_selector.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/properties/editor_binding.h"

namespace qtr {

using quor::units::UnitID;
using quor::units::UnitSystemImmutable;

namespace {

constexpr int leastCellWidth = 24; // as columns may be narrow

} // namespace

UnitSelector* createUnitsEdit(const quor::FieldTraitsEditorParams& cell, const UnitID& value,
                              UnitSystemImmutable units, quor::CellSetter<UnitID> set) {
    auto* const selector = new UnitSelector(cell.parent, std::move(units), value, wxBORDER_THEME);
    selector->SetMinSize({leastCellWidth, -1});
    const quor::CellWriter<UnitID> writer(cell, value, std::move(set));
    selector->unitChanged.connect([writer](const UnitID& unit) { writer.confirm(unit); });
    selector->edit->committed.connect(selector,
                                      [writer, selector] { writer.confirm(selector->givenUnit()); });
    selector->edit->SelectAll();
    return selector;
}

wxWindow* UnitsPropertyPolicy::createEditor(quor::TypedProperty<UnitID>& property,
                                            const quor::PropertyEditorContext& context, long style) const {
    auto* const selector = quor::takeEditor<UnitSelector>(context, units, UnitID(), style);
    selector->setUnits(units);
    quor::bindEditor(
        property, selector, selector->unitChanged,
        [&property, selector] { selector->showUnit(property.getValue()); },
        [&property](const UnitID& unit) { property.assignValue(unit); });
    return selector;
}

} // namespace qtr

template class quor::Property2<quor::units::UnitID, qtr::UnitsPropertyPolicy>;
