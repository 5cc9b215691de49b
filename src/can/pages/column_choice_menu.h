#pragma once

#include <functional>

#include "can/layout/column_choice.h"
#include "setup/panels/item_table.h"

/// Lets the user choose the columns of a table: from a menu on its header, in a dialog, and by dragging
/// titles. Sorting, widths and selection survive each change, and all is kept in the program's settings.
///
/// It goes before its table, as a member of the page does.
class ColumnChoiceMenu final : public quor::GuardedObject {
  public:
    using MakeColumn = std::function<ItemListModel::Column(int id)>;

    /// The table is one of `CanPage::createTable`.
    ColumnChoiceMenu(ItemTable& table, MakeColumn makeColumn);
    ColumnChoiceMenu(const ColumnChoiceMenu&) = delete;
    ColumnChoiceMenu& operator=(const ColumnChoiceMenu&) = delete;
    ~ColumnChoiceMenu() override { save(); }

    /// Saves the present choice, and shows the one that is kept under `keyPrefix/columns` and
    /// `keyPrefix/grid`. Nothing happens for the prefix in force. Without the latter, widths and sorting come
    /// from the older key.
    void use(const quor::String& keyPrefix, ColumnChoice defaults, const quor::String& olderStateKey = {});
    void save() const;
    /// At the mouse, or below a button.
    void popUp(const wxWindow* button = nullptr);

    const ColumnChoice& choice() const { return current; }
    void setChoice(ColumnChoice newChoice);

  private:
    void askInDialog();
    void onColumnMoved(int from, int to);
    void rebuildColumns();

    ItemTable& table;
    const MakeColumn makeColumn;
    quor::String prefix;
    ColumnChoice defaults;
    ColumnChoice current;
};
