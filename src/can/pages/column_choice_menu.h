#pragma once

#include <functional>

#include "can/layout/column_choice.h"
#include "setup/panels/item_table.h"

/// Lets the user choose the columns of a table: in a menu on the table's header, in a dialog, or by dragging
/// titles. The program's settings store the columns, their widths and the sorting. This object must be
/// destroyed before its table.
class ColumnChoiceMenu final : public quor::GuardedObject {
  public:
    using MakeColumn = std::function<ItemListModel::Column(int id)>;

    /// The table must have been created by `CanPage::createTable`.
    ColumnChoiceMenu(ItemTable& table, MakeColumn makeColumn);
    ColumnChoiceMenu(const ColumnChoiceMenu&) = delete;
    ColumnChoiceMenu& operator=(const ColumnChoiceMenu&) = delete;
    ~ColumnChoiceMenu() override { save(); }

    /// Saves the present columns, and loads those that are stored under `keyPrefix`. Widths and sorting that
    /// aren't stored there are loaded from `olderStateKey`.
    void use(const quor::String& keyPrefix, ColumnChoice defaults, const quor::String& olderStateKey = {});
    void save() const;
    /// Shows the menu below a button, or at the mouse if there is none.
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
