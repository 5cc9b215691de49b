#pragma once

#include <functional>
#include <memory>

#include "setup/panels/item_list_model.h"
#include "setup/panels/returned_rows.h"
#include "widgets/grid/generic_model_editor.h"
#include "widgets/windows/panel.h"

class FormCellEditors;
class ItemForm;

/// A table of a setup's items with the buttons that add, remove and move them, which show what goes wrong.
/// One cell is selected, or else whole rows, and stay so where their items change places. When they go, the
/// next ones are, until undo brings them back.
class ItemTable : public qwx::Panel {
  public:
    using Editor = qwx::GenericModelEditor;

    ItemTable(wxWindow* parent, std::unique_ptr<ItemListModel> list, Editor::Options options);
    ~ItemTable() override;

    /// What the button "Add" does. It may ask the user, and answers the new items, which are then selected.
    std::function<SetupItems(SetupGroup& group)> addItems;
    /// Other items are selected, for whatever reason.
    const quor::Signal<const SetupItems&> selectionChanged;

    /// Null shows nothing. The same group again changes nothing.
    void setGroup(const quor::RCPtr<SetupGroup>& group);

    /// Several selected rows are edited as in the form that shows them, but for columns without a property
    /// there.
    void editLikeForm(ItemForm& form, std::function<quor::String(int columnId)> propertyOf);

    ItemListModel& model() const { return *list; }
    Editor& editor() const;
    qwx::AbstractModelGrid& grid() const { return editor().grid(); }

    const SetupItems& selectedItems() const { return selected; }
    /// For who reads the rows later than the setup has changed: whether undo or redo did that.
    void refresh(bool wasReplay);
    /// Selects those that are listed, and brings them into view. False, and nothing changes, when none is.
    bool select(const SetupItems& items);

    // For the commands of the Edit menu.
    void selectAll();
    void selectNone();
    bool canDelete() const { return !selected.empty() && list->isEditable(); }
    /// False when there was nothing to delete.
    bool deleteSelection();

  private:
    class Buttons;

    void add();
    void move(int direction);
    void notePlace();
    void followRows();
    void readSelection();

    const std::unique_ptr<ItemListModel> list;
    const std::unique_ptr<Buttons> buttons;
    std::unique_ptr<FormCellEditors> sharedEditors;
    SetupItems selected;
    ReturnedRows<quor::RCPtr<SetupItem>> returned;
    bool isReplay = false;
    quor::ModelIndex place; // of the first of them in the grid
};
