/*
 * Tells a check which items it has to look at, by taking in the changes noted so far and then
 * picking a group's due items in the group's order.
 */
#include "setup/model/setup_check_algorithm.h"

#include <algorithm>

#include "setup/model/setup_check_model.h"
#include "setup/model/setup_group.h"

bool SetupCheckAlgorithm::areAllDue() {
    model.followChanges();
    return due.areAll;
}

std::vector<SetupCheckAlgorithm::Item> SetupCheckAlgorithm::dueItems(const quor::RCPtr<SetupGroup>& group) {
    if (!group) return {};
    // Calling `areAllDue` also brings `due` up to date, so it must come before the loop.
    if (areAllDue()) return group->items();
    std::vector<std::pair<int, Item>> places;
    for (const Item& item : due.items)
        if (item->getGroup() == group) places.emplace_back(item->indexInGroup(), item);
    std::ranges::sort(places, {}, [](const auto& place) { return place.first; });
    std::vector<Item> items;
    for (auto& [index, item] : places) items.push_back(std::move(item));
    return items;
}

uint64_t SetupCheckAlgorithm::reportCount() const {
    return model.reportCount;
}
