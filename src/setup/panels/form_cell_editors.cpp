/*
 * Lets a table cell edit several selected items at once by borrowing the matching property of the
 * form. Otherwise the table's model creates its usual editor.
 */
#include "setup/panels/form_cell_editors.h"

#include <algorithm>
#include <utility>

#include "setup/panels/item_table.h"
#include "widgets/properties/selected_cells.h"

FormCellEditors::FormCellEditors(ItemTable& table, ItemForm& form, Naming nameOf)
    : table(table), form(&form), nameOf(std::move(nameOf)) {}

// Needs at least two selected items, with the cell's row among them. The form must already have
// the same items, or its property would change others. A column that nameOf gives no name has no
// shared property.
quor::RCPtr<quor::Property> FormCellEditors::sharedProperty(const quor::ModelIndex& index) const {
    const SetupItems& selected = table.selectedItems();
    const auto* const column = table.model().traits().columnAt(index.column());
    if (!form || !column || !column->editorFactory || selected.size() < 2 || form->items() != selected ||
        std::ranges::find(selected, table.model().rowAt(index)) == selected.end())
        return nullptr;
    const quor::String name = nameOf(column->columnId);
    return name.empty() ? nullptr : form->properties().tree().findProperty(name);
}

wxWindow* FormCellEditors::createEditor(wxWindow* parent, quor::Model* model, const quor::ModelIndex& index,
                                        const quor::ModelEditorStyle& style, quor::ModelEditorHost* host) {
    const quor::RCPtr<quor::Property> shared = sharedProperty(index);
    if (!shared) return table.model().createEditor(parent, model, index, style, host);
    // A disabled shared property gives no editor at all, instead of falling back to one for a
    // single item.
    return shared->isEnabled() ? quor::createCellEditor(shared, model, parent) : nullptr;
}

bool FormCellEditors::finishEditor(wxWindow* editor, quor::Model* model, const quor::ModelIndex& index,
                                   const quor::ModelEditorStyle& style, quor::ModelEditorHost* host) {
    return table.model().finishEditor(editor, model, index, style, host);
}
