#pragma once

#include <functional>

#include "setup/panels/item_list_model.h"

// For columns whose rows are signals or messages: `View` is a view of a row's item, such as `CanTransmitMsg`.

/// Makes a function of the view one of a row.
template <class View, class Get>
auto ofRow(Get get) {
    return [get](const ItemListModel::Row& item) { return std::invoke(get, View(item)); };
}

/// Makes cells read-only where the test of their row fails.
template <class View, class Test>
void editOnlyWhere(ItemListModel::Column& column, Test test) {
    column.flagsGetter = [test, flags = std::move(column.flagsGetter)](const ItemListModel::Row& item) {
        if (!std::invoke(test, View(item))) return quor::ModelFlag::ReadOnlyCell;
        return flags ? flags(item) : quor::ModelFlag::OrdinaryCell;
    };
}

/// Gives a column the editor of its cells, for rows that aren't read-only.
template <class View, class MakeEditor>
void editCells(ItemListModel::Column& column, MakeEditor makeEditor) {
    column.editorFactory = [makeEditor](const ItemListModel::Row& item,
                                        const quor::FieldTraitsEditorParams& cell) -> wxWindow* {
        return makeEditor(View(item), cell);
    };
    editOnlyWhere<View>(column, [](const View& view) { return !view.isReadOnly(); });
}
