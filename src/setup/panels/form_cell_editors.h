#pragma once

#include <functional>

#include <wx/weakref.h>

#include "framework/models/model_editor_factory.h"
#include "setup/panels/item_form.h"

class ItemTable;

/// Edits the cells of a table beside which a form shows what is selected. Several rows are edited as in the
/// form, with its "{Multiple}": what is entered into one cell counts for all of them. The table owns it.
class FormCellEditors final : public quor::ModelEditorFactory {
  public:
    /// The name of the form's property for a column, by its id. Without one, cells are edited one by one.
    using Naming = std::function<quor::String(int columnId)>;

    FormCellEditors(ItemTable& table, ItemForm& form, Naming nameOf);

    wxWindow* createEditor(wxWindow* parent, quor::Model* model, const quor::ModelIndex& index,
                           const quor::ModelEditorStyle& style, quor::ModelEditorHost* host) override;
    bool finishEditor(wxWindow* editor, quor::Model* model, const quor::ModelIndex& index,
                      const quor::ModelEditorStyle& style, quor::ModelEditorHost* host) override;

  private:
    quor::RCPtr<quor::Property> sharedProperty(const quor::ModelIndex& index) const;

    ItemTable& table;
    const wxWeakRef<ItemForm> form;
    const Naming nameOf;
};
