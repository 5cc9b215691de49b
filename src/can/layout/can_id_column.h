#pragma once

#include <functional>
#include <optional>

#include "setup/panels/item_list_model.h"
#include "widgets/properties/cell_editors.h"

/// Returns an identifier in the number format that the user prefers.
quor::String canIdDisplayText(quor::CanId id);

/// Makes the column "ID" of a table. This object must be a member of the table's model.
class CanIdColumn {
  public:
    using Item = quor::RCPtr<SetupItem>;

    struct Access {
        /// Returns the identifier of a row. Empty if it is secret: the cell shows "-" then, and has no
        /// editor.
        std::function<std::optional<quor::CanId>(const Item&)> get;
        std::function<void(const Item&, quor::CanId)> set;
        /// True for rows that can't be edited. Without this function, all rows can be edited.
        std::function<bool(const Item&)> isReadOnly{};
    };

    CanIdColumn(ItemListModel& model, Access access);
    CanIdColumn(const CanIdColumn&) = delete;
    CanIdColumn& operator=(const CanIdColumn&) = delete;

    /// Makes the column. It sorts standard identifiers before extended ones, and both by their numbers.
    ItemListModel::Column make(const quor::String& helpKey, int columnId);

  private:
    const Access access;
    quor::CanIdCellEditor editor;
};
