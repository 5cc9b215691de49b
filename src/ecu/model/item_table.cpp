/*
 * Keeps the items in the order of their indexes, with a name index that is built at the first
 * search and dropped when the items change.
 */
#include "ecu/model/item_table.h"

#include "framework/base/narrow_cast.h"

namespace quorcom {

const NameIndex& ItemTable::names() const {
    if (!nameIndex) {
        // Built in a local variable, so an exception halfway leaves no incomplete index behind.
        NameIndex index;
        for (const auto& item : items) index.add(*item);
        nameIndex = std::move(index);
    }
    return *nameIndex;
}

int ItemTable::firstIndexAnsweringTo(const String& name) const {
    for (const auto& item : items)
        if (item->answersTo(name)) return item->index();
    return -1;
}

QinItem& ItemTable::append(std::unique_ptr<QinItem> item) {
    item->setIndex(quor::narrow_cast<int>(items.size()));
    markDirty();
    return *items.emplace_back(std::move(item));
}

// The old items are deleted before the other table is read, so `other` must be a different table.
void ItemTable::copyFrom(const ItemTable& other, Qin& definition) {
    deleteItems();
    for (const QinItem& item : other.all<QinItem>())
        append(std::unique_ptr<QinItem>(static_cast<QinItem*>(item.clone().release())))
            .setDefinition(&definition);
}

void ItemTable::deleteItems() {
    markDirty();
    items.clear();
}

} // namespace quorcom
