#pragma once

#include <functional>

#include "setup/panels/item_list_model.h"

// Functions for columns whose rows are signals or messages. `View` is the class that gives access to a row's
// item, such as `CanTransmitMsg`.

/// Turns a function of `View` into a function of a row.
template <class View, class Get>
auto ofRow(Get get) {
    return [get](const ItemListModel::Row& item) { return std::invoke(get, View(item)); };
}

/// Makes a column's cells read-only in the rows for which the test returns false.
template <class View, class Test>
void editOnlyWhere(ItemListModel::Column& column, Test test) {
    column.flagsGetter = [test, flags = std::move(column.flagsGetter)](const ItemListModel::Row& item) {
        if (!std::invoke(test, View(item))) return quor::ModelFlag::ReadOnlyCell;
        return flags ? flags(item) : quor::ModelFlag::OrdinaryCell;
    };
}

/// Sets the function that makes the editors of a column. Read-only rows have no editors.
template <class View, class MakeEditor>
void editCells(ItemListModel::Column& column, MakeEditor makeEditor) {
    column.editorFactory = [makeEditor](const ItemListModel::Row& item,
                                        const quor::FieldTraitsEditorParams& cell) -> wxWindow* {
        return makeEditor(View(item), cell);
    };
    editOnlyWhere<View>(column, [](const View& view) { return !view.isReadOnly(); });
}
