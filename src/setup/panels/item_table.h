#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "setup/panels/item_list_model.h"
#include "widgets/grid/generic_model_editor.h"
#include "widgets/windows/panel.h"

/// A table of a setup's items, with buttons to add, remove and move them. Failures are shown to the user. The
/// selection is a single cell or whole rows. It stays with its items when these move.
class ItemTable : public qwx::Panel {
  public:
    using Editor = qwx::GenericModelEditor;

    ItemTable(wxWindow* parent, std::unique_ptr<ItemListModel> list, Editor::Options options);
    ~ItemTable() override;

    /// Adds items when the user clicks the button "Add". It may ask the user first. The returned items are
    /// selected.
    std::function<SetupItems(SetupGroup& group)> addItems;
    /// The id of the column with the names. After a row has been added, its name is opened for editing.
    std::optional<int> nameColumnId;
    /// Emitted whenever the selected items have changed.
    const quor::Signal<const SetupItems&> selectionChanged;

    /// Shows nothing if the group is null. Setting the same group again has no effect.
    void setGroup(const quor::RCPtr<SetupGroup>& group);

    ItemListModel& model() const { return *list; }
    Editor& editor() const;
    qwx::AbstractModelGrid& grid() const { return editor().grid(); }

    const SetupItems& selectedItems() const { return selected; }
    /// Selects the items that are listed, and scrolls to them. If none is listed, returns false and changes
    /// nothing.
    bool select(const SetupItems& items);

    // For the commands of the Edit menu
    void selectAll();
    void selectNone();
    bool canDelete() const { return !selected.empty() && list->isEditable(); }
    /// False if there was nothing to delete.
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
