/*
 * Shows the elements of a bit gauge as table rows that can be sorted, edited, added and removed.
 * An element stores a 32-bit mask, which bitNumber turns into the number shown and setBitNumber
 * builds again from the number typed. The masks stay in the children of the gauge's item, so the
 * model keeps no copy of them. BitGaugeItemsPolicy opens the table for the item that its property
 * holds.
 */
#include "gauges/types/bit_gauge_item_model.h"

#include <bit>

#include "framework/base/translate.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"
#include "widgets/grid/model_grid.h"
#include "widgets/properties/cell_editors.h"
#include "widgets/properties/property_errors.h"

using quor::translate;

BitGaugeItemModel::BitGaugeItemModel(SetupItem& gauge) {
    eraseOneName = eraseSeveralName = translate("Erase bit gauge item(s)");
    const auto addNumberColumn = [this](const quor::String& title,
                                        int (*numberOf)(const SetupItem&)) -> Column& {
        Column& column =
            addColumn(title, [numberOf](const Row& row) { return quor::formatInteger(numberOf(*row)); });
        // Sorting needs the number itself: as text, "10" would come before "2".
        column.roleGetters[quor::ValueRole::SortKey] = [numberOf](const Row& row) {
            return quor::Variant(numberOf(*row));
        };
        return column;
    };
    addNumberColumn(translate("Position"), [](const SetupItem& element) { return element.indexInGroup(); });
    addNumberColumn(translate("Bit"), bitNumber).editorFactory = [](const Row& row, const auto& cell) {
        // The callback holds its own copy of the row, since it runs after this factory has
        // returned.
        return quor::createUIntEdit(cell, bitNumber(*row),
                                    [row](uint64_t number) { setBitNumber(*row, number); });
    };
    setGroup(gauge.getGroup(TID_GROUP));
}

uint32_t BitGaugeItemModel::maskOf(const SetupItem& element) {
    const std::optional<uint32_t> mask = element.getValueTP<uint32_t>(VID_LONG_BITMASK);
    return mask ? *mask : defaultMask(element.indexInGroup());
}

int BitGaugeItemModel::bitNumber(const SetupItem& element) {
    // Setting bit 0 first gives an empty mask the width 1 and so the number 0. The mask 0x14
    // becomes 0x15, which is 5 bits wide, so the result is 4.
    return static_cast<int>(std::bit_width(maskOf(element) | 1u)) - 1;
}

void BitGaugeItemModel::setBitNumber(SetupItem& element, uint64_t number) {
    if (!element.isValid()) return;
    const SetupUndoScope step(element, translate("Set bit gauge mask at %0").arg(element.indexInGroup()));
    // The new mask replaces the whole old one, so an element that had several bits keeps just this
    // one. Numbers from 32 wrap round: 35 gives bit 3, the mask 8.
    element.changeValueT<uint32_t>(VID_LONG_BITMASK, 1u << number % 32);
}

ItemListModel::Row BitGaugeItemModel::addRow(const Row& before) {
    const SetupUndoScope step(*getGroup(), translate("Insert bit gauge bit"));
    const Row added = before ? getGroup()->insert(before->indexInGroup()) : getGroup()->append();
    // The position is read after the insertion, when the element has its final index. Elements
    // behind it that have a stored mask keep it, so two elements may then share a bit.
    added->insertValueT<uint32_t>(VID_LONG_BITMASK, defaultMask(added->indexInGroup()));
    return added;
}

BitGaugeItemsEditor::BitGaugeItemsEditor(wxWindow* parent, SetupItem& gauge)
    : ItemTable(parent, std::make_unique<BitGaugeItemModel>(gauge),
                Editor::AddButton | Editor::RemoveButton | Editor::Header | Editor::Sortable |
                    Editor::EditOnTyping) {
    addItems = [this](SetupGroup&) {
        // Without a selection, the null row makes addRow append.
        const ItemListModel::Row current = selectedItems().empty() ? nullptr : selectedItems().front();
        return SetupItems{static_cast<BitGaugeItemModel&>(model()).addRow(current)};
    };
    SetMinSize({wxDefaultCoord, static_cast<int>(8 * grid().rowAxis().defaultItemSize())});
}

quor::String BitGaugeItemsPolicy::toText(const Value&) const {
    return translate("{items}");
}

quor::Variant BitGaugeItemsPolicy::toVariant(const Value&) const {
    throw quor::PropertyError(translate("BitGauge: Property not convertable to variant"));
}

std::optional<BitGaugeItemsPolicy::Value> BitGaugeItemsPolicy::fromVariant(const quor::Variant&) const {
    throw quor::PropertyError(translate("BitGauge: Property not convertable from variant"));
}

wxWindow* BitGaugeItemsPolicy::createEditor(quor::TypedProperty<Value>& property,
                                            const quor::PropertyEditorContext& context, long) const {
    // The property must hold an item here, as its value is dereferenced.
    return new BitGaugeItemsEditor(context.parent, *property.getValue());
}
