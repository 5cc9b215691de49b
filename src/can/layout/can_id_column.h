#pragma once

#include <functional>
#include <optional>

#include "setup/panels/item_list_model.h"
#include "widgets/properties/cell_editors.h"

/// An identifier in the digits that the user prefers.
quor::String canIdDisplayText(quor::CanId id);

/// The column "ID" of a table. It is a member of the table's model, and keeps one editor for all its cells.
class CanIdColumn {
  public:
    using Item = quor::RCPtr<SetupItem>;

    struct Access {
        /// Nothing for an identifier that is secret: its cell shows "-", and has no editor.
        std::function<std::optional<quor::CanId>(const Item&)> get;
        std::function<void(const Item&, quor::CanId)> set;
        /// Without it, none is.
        std::function<bool(const Item&)> isReadOnly{};
    };

    CanIdColumn(ItemListModel& model, Access access);
    CanIdColumn(const CanIdColumn&) = delete;
    CanIdColumn& operator=(const CanIdColumn&) = delete;

    /// Standard identifiers sort before extended ones, each by their numbers.
    ItemListModel::Column make(const quor::String& helpKey, int columnId);

  private:
    const Access access;
    quor::CanIdCellEditor editor;
};
