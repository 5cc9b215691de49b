#include "store/find_index.h"

#include <algorithm>

#include "store/hashes.h"
#include "store/item_values.h"
#include "store/references.h"
#include "store/tree_session.h"

namespace Velmora5 {

namespace {

template <typename Visit>
void forEachValue(const Item& item, Visit visit) {
    for (Value* value : item.values()) visit(*value);
    for (const Group* group : item.groups())
        for (const Item* child : group->items()) forEachValue(*child, visit);
}

} // namespace

/// Clears the remembered targets of references that have this value as their key.
void FindIndex::forgetTargets(const Entry& entry, const Value& value) noexcept {
    if (value.item().tid() == TID_REFERENCE) return value.item().resolved.reset();
    const auto shelves = entry.find(TID_REFERENCE);
    if (shelves == entry.end()) return;
    const auto shelf = shelves->second.find(value.hash);
    if (shelf == shelves->second.end()) return;
    for (const Value* key : shelf->second) key->item().resolved.reset();
}

std::vector<Item*> FindIndex::find(uint16_t tid, Value& value) {
    std::vector<Item*> found;
    const Entry& entry = entryFor(value);
    const auto shelves = entry.find(tid);
    if (shelves == entry.end()) return found;
    const auto shelf = shelves->second.find(valueHash(value));
    if (shelf == shelves->second.end()) return found;
    for (const Value* filed : shelf->second)
        if (areEquivalent(*filed, value)) found.push_back(&filed->item());
    return found;
}

bool FindIndex::contains(uint16_t tid, Value& value) {
    const uint64_t hash = valueHash(value);
    const auto isAmong = [&](const auto& shelves) {
        if (tid && shelves.first != tid) return false;
        const auto shelf = shelves.second.find(hash);
        return shelf != shelves.second.end() &&
               std::any_of(shelf->second.begin(), shelf->second.end(),
                           [&](const Value* filed) { return areEquivalent(*filed, value); });
    };
    const Entry& entry = entryFor(value);
    return std::any_of(entry.begin(), entry.end(), isAmong);
}

void FindIndex::itemArrived(Item& item) noexcept {
    if (!entries.empty()) forEachValue(item, [&](Value& value) { tryToFile(value); });
}

void FindIndex::itemLeaving(Item& item) noexcept {
    if (!entries.empty()) forEachValue(item, [&](Value& value) { valueLeaving(value); });
}

void FindIndex::valueArrived(Value& value) noexcept {
    if (!entries.empty() && !value.item().isDetached()) tryToFile(value);
}

void FindIndex::valueLeaving(Value& value) noexcept {
    if (!value.shelfPlace) return;
    Entry& entry = entries.find(value.vid())->second;
    Shelves& shelves = entry.find(value.item().tid())->second;
    const auto found = shelves.find(value.hash);
    Shelf& shelf = found->second;
    shelf[value.shelfPlace - 1] = shelf.back();
    shelf.back()->shelfPlace = value.shelfPlace;
    shelf.pop_back();
    value.shelfPlace = 0;
    if (shelf.empty()) shelves.erase(found);
    forgetTargets(entry, value);
}

void FindIndex::clear() noexcept {
    entries.clear();
}

FindIndex::Entry& FindIndex::entryFor(const Value& value) {
    const auto [entry, isNew] = entries.try_emplace(value.vid());
    if (!isNew) return entry->second;
    try {
        fileAll(entry->second, value.vid(), value.item().session().root());
    } catch (...) {
        drop(entry);
        throw;
    }
    return entry->second;
}

void FindIndex::fileAll(Entry& entry, uint16_t vid, Item& item) {
    if (Value* value = item.findValue(vid)) file(entry, *value);
    for (const Group* group : item.groups())
        for (Item* child : group->items()) fileAll(entry, vid, *child);
}

void FindIndex::file(Entry& entry, Value& value) {
    Shelf& shelf = entry[value.item().tid()][valueHash(value)];
    shelf.push_back(&value);
    value.shelfPlace = static_cast<uint32_t>(shelf.size());
}

// Indexes a value. If this fails, drops the entry of the value's VID. The next search makes the entry anew.
void FindIndex::tryToFile(Value& value) noexcept {
    const auto entry = entries.find(value.vid());
    if (entry == entries.end()) return;
    try {
        file(entry->second, value);
        forgetTargets(entry->second, value);
    } catch (...) {
        drop(entry);
    }
}

void FindIndex::drop(Entries::iterator entry) noexcept {
    for (auto& [tid, shelves] : entry->second)
        for (auto& [hash, shelf] : shelves)
            for (Value* value : shelf) {
                value->shelfPlace = 0;
                value->item().resolved.reset();
            }
    entries.erase(entry);
}

} // namespace Velmora5
