/*
 * Lists the references in a part of the store, and uses that list to delete items only if nothing
 * outside them depends on them.
 */
#include "exchange/export/stored_references.h"

#include <ranges>
#include <unordered_map>
#include <unordered_set>

#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"

using Velmora5::ItemHandle;

std::vector<StoredReference> listStoredReferences(ItemHandle item) {
    std::vector<StoredReference> references;
    std::vector<ItemHandle> owners{item};
    // The list of owners grows during the loop, so it is walked by index. Reference items aren't
    // searched themselves.
    for (size_t next = 0; next < owners.size(); ++next) {
        const ItemHandle owner = owners[next];
        for (const uint16_t tid : Velmora5::getTypeList(owner))
            for (const ItemHandle child : Velmora5::ItemIterator(owner, tid)) {
                if (tid != TID_REFERENCE) {
                    owners.push_back(child);
                    continue;
                }
                const auto number = Velmora5::getValueOr<uint16_t>(child, VID_RID, 0);
                references.push_back({child, owner, number, VM5_getReference(owner, number)});
            }
    }
    return references;
}

void deleteUnlessNeeded(ItemHandle root, const std::vector<ItemHandle>& items) {
    std::unordered_set<ItemHandle> unneeded(items.begin(), items.end());
    // The listed items that each item needs. The key null stands for all items that aren't listed.
    std::unordered_map<ItemHandle, std::vector<ItemHandle>> needs;
    for (const StoredReference& reference : listStoredReferences(root)) {
        if (!unneeded.contains(reference.target)) continue;
        ItemHandle user = reference.owner;
        while (user && !unneeded.contains(user)) user = VM5_getParent(user);
        needs[user].push_back(reference.target);
    }
    // Spares what can be reached from items that aren't listed. Listed items that need only each
    // other, even in a loop, are deleted.
    for (std::vector<ItemHandle> users{nullptr}; !users.empty();) {
        const ItemHandle user = users.back();
        users.pop_back();
        for (const ItemHandle needed : needs[user])
            if (unneeded.erase(needed)) users.push_back(needed);
    }
    // An item listed after its parent is deleted before it, while its handle is still valid.
    // Erasing again skips repeated entries.
    for (const ItemHandle item : items | std::views::reverse)
        if (unneeded.erase(item)) VM5_deleteItem(item);
}
