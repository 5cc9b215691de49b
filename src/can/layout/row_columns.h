#pragma once

#include <functional>

#include "setup/panels/item_list_model.h"

// For columns whose rows are signals or messages: `View` is a view of a row's item, such as `CanTransmitMsg`.

/// Makes a function of the view one of a row.
template <class View, class Get>
auto ofRow(Get get) {
    return [get](const ItemListModel::Row& item) { return std::invoke(get, View(item)); };
}

/// An editor for the cells of what isn't read-only.
template <class View, class MakeEditor>
auto editorOfRow(MakeEditor makeEditor) {
    return
        [makeEditor](const ItemListModel::Row& item, const quor::FieldTraitsEditorParams& cell) -> wxWindow* {
            const View view(item);
            return view.isReadOnly() ? nullptr : makeEditor(view, cell);
        };
}
