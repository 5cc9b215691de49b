/*
 * Lets a user edit the entries of a menu, each a text and a page number, as a two-column table
 * opened from a property. The traits describe how a column reads and edits an entry, the model
 * supplies new entries, and the editor shows the model it is given without owning it. The policy
 * connects this table to a property whose value is a pointer to the model, so text and variant
 * conversions have nothing useful to carry.
 */
#include "gauges/types/menu_gauge_item_model.h"

#include <wx/sizer.h>

#include "framework/base/translate.h"
#include "widgets/grid/model_grid.h"
#include "widgets/properties/field_delegates.h"
#include "widgets/properties/property_errors.h"
#include "widgets/properties/string_policies.h"

using quor::String;
using quor::translate;

MenuGaugeItemTraits::MenuGaugeItemTraits() {
    using Row = std::shared_ptr<MenuGaugeItem>;
    closeAfterEdit = true;

    Column text{.text = translate("Menu Item")};
    // Rows are shared pointers, so the setters below change the entry in place and the row keeps
    // its pointer.
    text.textGetter = [](const Row& row) { return row->text; };
    text.editorFactory = quor::FieldDelegates::stringEditorFactory<Row>(
        text.textGetter, [](const Row& row, const String& entered) { row->text = entered; });

    Column page{.text = translate("Page")};
    page.textGetter = [](const Row& row) { return quor::formatInteger(row->page); };
    page.editorFactory = quor::FieldDelegates::uint32EditorFactory<Row>(
        [](const Row& row) -> unsigned { return row->page; },
        [](const Row& row, unsigned entered) { row->page = quor::NearestInteger{entered}; });

    columns = {std::move(text), std::move(page)};
}

void MenuGaugeItemModel::insertNew(const quor::ModelSelection& selection) {
    // The number comes from the row count, not from the names in use. With three rows the new
    // entry is number 4 and leads to page 4, even if it is inserted at the top; after a removal a
    // number can occur twice.
    const int number = rowCount() + 1;
    const MenuGaugeItem entry{translate("Menu Item %0").arg(number), quor::NearestInteger{number}};
    insertRow(selection.isEmpty() ? -1 : selection.rows().front(), std::make_shared<MenuGaugeItem>(entry));
}

void MenuGaugeItemsEditor::Table::add() {
    // The base call can run code that destroys this table, so the guard must exist before it, and
    // the grid may be touched only if the table is still alive.
    const quor::Guard guard(this);
    GenericModelEditor::add();
    if (guard.isAlive()) grid().editCurrentCell(true);
}

MenuGaugeItemsEditor::MenuGaugeItemsEditor(wxWindow* parent, MenuGaugeItemModel& model)
    : Panel(parent, wxTAB_TRAVERSAL | wxBORDER_NONE) {
    using enum qwx::GenericModelEditor::Option;
    SetSizer(table.create(this, AddButton | RemoveButton | UpButton | DownButton | Header |
                                    RemoveErasesSelection | AddInsertsRow | StretchLastColumn |
                                    EditOnTyping));
    table.setModel(&model);
    table.setEditorFactory(&model);
    // Leaves room for eight rows of default height; the width stays free.
    SetMinSize({wxDefaultCoord, int(8 * table.grid().rowAxis().defaultItemSize())});
}

String MenuGaugeItemsPolicy::toText(Value) const {
    return translate("{items}");
}

quor::Variant MenuGaugeItemsPolicy::toVariant(Value) const {
    throw quor::PropertyError(translate("Menu Gauge Item: Property not convertable to variant"));
}

// Throws instead of returning an empty optional, so callers must be ready for a PropertyError in
// both directions.
std::optional<MenuGaugeItemsPolicy::Value> MenuGaugeItemsPolicy::fromVariant(const quor::Variant&) const {
    throw quor::PropertyError(translate("Menu Gauge Item: Property not convertable from variant"));
}

wxWindow* MenuGaugeItemsPolicy::createEditor(quor::TypedProperty<Value>& property,
                                             const quor::PropertyEditorContext& context, long style) const {
    // This case must leave first, because the table below needs one model and dereferences the
    // property's pointer, which must not be null here.
    if (property.isMulti()) return quor::ReadOnlyStringPolicy().createEditor(property, context, style);
    return new MenuGaugeItemsEditor(context.parent, *property.getValue());
}
