#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "setup/panels/item_list_model.h"
#include "widgets/grid/generic_model_editor.h"
#include "widgets/windows/panel.h"

/// A table of a setup's items with the buttons that add, remove and move them, which show what goes wrong.
/// One cell is selected, or else whole rows, and stay so where their items change places.
class ItemTable : public qwx::Panel {
  public:
    using Editor = qwx::GenericModelEditor;

    ItemTable(wxWindow* parent, std::unique_ptr<ItemListModel> list, Editor::Options options);
    ~ItemTable() override;

    /// What the button "Add" does. It may ask the user, and answers the new items, which are then selected.
    std::function<SetupItems(SetupGroup& group)> addItems;
    /// The id of the column with the names. A new row is opened there; without one, its first cell is
    /// selected.
    std::optional<int> nameColumnId;
    /// Other items are selected, for whatever reason.
    const quor::Signal<const SetupItems&> selectionChanged;

    /// Null shows nothing. The same group again changes nothing.
    void setGroup(const quor::RCPtr<SetupGroup>& group);

    ItemListModel& model() const { return *list; }
    Editor& editor() const;
    qwx::AbstractModelGrid& grid() const { return editor().grid(); }

    const SetupItems& selectedItems() const { return selected; }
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
    void readSelection();

    const std::unique_ptr<ItemListModel> list;
    const std::unique_ptr<Buttons> buttons;
    SetupItems selected;
};
