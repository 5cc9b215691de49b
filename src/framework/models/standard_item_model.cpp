#include "framework/models/standard_item_model.h"

#include <utility>

namespace quor {
namespace {

const Variant noValue;

} // namespace

StandardModelItem::StandardModelItem(const String& text, int flags) : flags(flags) {
    values[ValueRole::Text] = text;
}

bool StandardModelItem::setData(ValueRole role, const Variant& value) {
    values[role] = value;
    return true;
}

const Variant& StandardModelItem::data(ValueRole role) const {
    const auto found = values.find(role);
    return found == values.end() ? noValue : found->second;
}

StandardModelItem* StandardModelItem::cellAt(int column) const {
    return column >= 0 && column < int(cells.size()) ? cells[column].get() : nullptr;
}

const StandardModelItem* StandardModelItem::itemFor(int column) const {
    if (!cells.empty()) return cellAt(column);
    return column == 0 ? this : nullptr;
}

const Variant& StandardModelItem::cellData(ValueRole role, int column) const {
    const StandardModelItem* item = itemFor(column);
    return item ? item->data(role) : noValue;
}

bool StandardModelItem::setCellData(ValueRole role, const Variant& value, int column) {
    auto* item = const_cast<StandardModelItem*>(itemFor(column));
    return item && item->setData(role, value);
}

int StandardModelItem::cellColumnSpan(int column) const {
    if (cells.empty()) return columnSpan;
    const StandardModelItem* cell = cellAt(column);
    return cell ? cell->columnSpan : 1;
}

int StandardModelItemTraits::columnCount() const {
    return narrow_cast<int>(headers.size());
}

String StandardModelItemTraits::text(const Item& item, const ModelIndex& index, ValueRole role) const {
    return item->cellText(role, index.column());
}

Variant StandardModelItemTraits::data(const Item& item, const ModelIndex& index, ValueRole role) const {
    return item->cellData(role, index.column());
}

bool StandardModelItemTraits::setData(Item& item, const ModelIndex& index, ValueRole role,
                                      const Variant& value) {
    return item->setCellData(role, value, index.column());
}

int StandardModelItemTraits::flags(const Item& item, const ModelIndex&) const {
    return item->flags;
}

String StandardModelItemTraits::headerText(int column) const {
    return column >= 0 && column < columnCount() ? headers[column] : String();
}

Variant StandardModelItemTraits::headerData(int, ValueRole) const {
    return Variant::null();
}

bool StandardModelItemTraits::showsIcon(const ModelIndex&) const {
    return true;
}

void StandardItemModel::setHeaders(std::vector<String> headers) {
    traits().headers = std::move(headers);
    notifyChanged();
}

int StandardItemModel::columnSpan(const ModelIndex& index) const {
    return isValid(index) ? rowAt(index)->cellColumnSpan(index.column()) : 1;
}

int StandardItemModel::rowSpan(const ModelIndex& index) const {
    return isValid(index) ? rowAt(index)->rowSpan : 1;
}

} // namespace quor
