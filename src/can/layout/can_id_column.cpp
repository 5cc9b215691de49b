#include "can/layout/can_id_column.h"

#include "framework/base/translate.h"
#include "widgets/inputs/can_id_edit.h"

quor::String canIdDisplayText(quor::CanId id) {
    return formatCanId(id, qwx::canIdDisplayFormat());
}

CanIdColumn::CanIdColumn(ItemListModel& model, Access access) : access(std::move(access)) {
    model.traits().keepsEditor = [this](const wxWindow* window) { return editor.keeps(window); };
}

ItemListModel::Column CanIdColumn::make(const quor::String& helpKey, int columnId) {
    ItemListModel::Column column;
    column.text = quor::translate("ID");
    column.helpId = helpKey;
    column.sizeText = "0x00000000XXX";
    column.columnId = columnId;
    column.alignment = quor::Alignment::Right;
    column.textGetter = [this](const Item& item) {
        const std::optional<quor::CanId> id = access.get(item);
        return id ? canIdDisplayText(*id) : quor::String("-");
    };
    column.roleGetters[quor::ValueRole::SortKey] = [this](const Item& item) {
        return quor::Variant(int64_t(access.get(item).value_or(quor::CanId::none()).bits()));
    };
    column.flagsGetter = [this](const Item& item) {
        const bool isFixed = !access.get(item) || (access.isReadOnly && access.isReadOnly(item));
        return isFixed ? quor::ModelFlag::ReadOnlyCell : quor::ModelFlag::OrdinaryCell;
    };
    column.editorFactory = [this](const Item& item, const auto& cell) {
        return editor.createEditor(cell, *access.get(item),
                                   [set = access.set, item](quor::CanId value) { set(item, value); });
    };
    return column;
}
