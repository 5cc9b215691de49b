#include "setup/model/concerned_items.h"

#include <algorithm>
#include <utility>

#include "setup/model/channel_items.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_node_event.h"
#include "setup/sensors/sensor_types.h"

using quor::RCPtr;

namespace {

/// With more changed items than this, it is faster to check the whole setup.
constexpr size_t mostChanged = 1'000;

/// True for the TIDs of channels, sensors and gauges.
bool isFollowed(uint16_t tid) {
    static const std::unordered_set<uint16_t> tids = [] {
        std::unordered_set<uint16_t> all(std::begin(channelTids), std::end(channelTids));
        for (const SensorTypeInfo& type : sensorTypeTable()) all.insert(type.tid);
        all.insert(TID_GAUGE);
        all.erase(0);
        return all;
    }();
    return tids.contains(tid);
}

/// True for the main items of the setup and for its pages. Their children are checked one by one.
bool isHolder(const SetupItem& item) {
    const RCPtr<SetupItem> above = item.getParent();
    return !above || !above->getParent() || item.getTid() == TID_SCREEN_PAGES;
}

/// Returns the channel, sensor or gauge that an item belongs to. Null if it belongs to anything else.
SetupItem* ownerOf(SetupItem& item) {
    SetupItem* owner = &item;
    while (owner && !isHolder(*owner)) {
        SetupItem* const above = owner->getParent().get();
        if (above && isHolder(*above)) return isFollowed(owner->getTid()) ? owner : nullptr;
        owner = above;
    }
    return nullptr;
}

template <class Visit>
void forEachReference(const SetupItem& item, Visit visit) {
    for (uint32_t at = 0; at < item.groupCount(); ++at) {
        const RCPtr<SetupGroup> group = item.groupAt(at);
        for (uint32_t index = 0; index < group->count(); ++index) {
            const RCPtr<SetupItem> child = group->itemAt(index);
            if (group->getTid() == TID_REFERENCE)
                visit(item, child->getValueOr<uint16_t>(VID_RID, 0));
            else
                forEachReference(*child, visit);
        }
    }
}

} // namespace

void SetupItemSet::add(const SetupItemSet& more) {
    areAll = areAll || more.areAll;
    items.insert(more.items.begin(), more.items.end());
}

// ---- Changes

ConcernedItems::ConcernedItems(Setup& setup) : setup(setup) {
    setup.eventsTold.connect(this, [this] { changed.add(std::exchange(untold, {})); });
}

void ConcernedItems::noteChange(const SetupNodeEvent& event) {
    if (event.getTid() == TID_TAG) return; // nothing depends on tags
    if (!areLinksKnown) return note({true, {}});
    if (const RCPtr<SetupItem> item = event.getItem()) {
        // Changes of a page's own values, such as its name or background, concern no other item.
        if (item->getTid() == TID_SCREEN_PAGES && item->isValid()) return;
        SetupItem* const owner = item->isValid() ? ownerOf(*item) : item.get();
        return owner ? note({false, {owner}}) : note({true, {}});
    }
    const RCPtr<SetupItem> parent = event.getGroup()->getParent();
    if (!parent) return; // the removed parent item has an event of its own
    if (!isHolder(*parent)) {
        SetupItem* const owner = ownerOf(*parent);
        return owner ? note({false, {owner}}) : note({true, {}});
    }
    // References find the first item with a given name, so the order of items matters, except for gauges.
    const bool isOrderKept = !event.has(SetupNodeEvent::Moved) || event.getTid() == TID_GAUGE;
    if (!isFollowed(event.getTid()) || !isOrderKept) {
        forgetLinks();
        return note({true, {}});
    }
    const std::vector<RCPtr<SetupItem>> inserted = event.getInsertedItems();
    note({false, {inserted.begin(), inserted.end()}});
}

void ConcernedItems::note(const SetupItemSet& news) {
    changed.add(news);
    if (setup.isInserting()) untold.add(news);
    if (changed.items.size() > mostChanged) forgetLinks();
}

// ---- Links

void ConcernedItems::forgetLinks() {
    areLinksKnown = false;
    links.clear();
    changed = {.areAll = true, .items = {}};
    untold = {.areAll = setup.isInserting(), .items = {}};
}

void ConcernedItems::learnLinks() {
    if (std::exchange(areLinksKnown, true)) return;
    const auto learnBelow = [this](const SetupItem& holder) {
        for (uint32_t at = 0; at < holder.groupCount(); ++at)
            if (const RCPtr<SetupGroup> group = holder.groupAt(at); isFollowed(group->getTid()))
                for (uint32_t index = 0; index < group->count(); ++index) relink(*group->itemAt(index));
    };
    const RCPtr<SetupItem>& root = setup.getRoot();
    for (uint32_t at = 0; at < root->groupCount(); ++at)
        for (const RCPtr<SetupItem>& holder : root->groupAt(at)->items()) {
            learnBelow(*holder);
            if (const RCPtr<SetupGroup> pages = holder->findGroup(TID_SCREEN_PAGES))
                for (const RCPtr<SetupItem>& page : pages->items()) learnBelow(*page);
        }
}

std::vector<SetupItem*> ConcernedItems::relink(SetupItem& item) {
    std::vector<SetupItem*> targets;
    if (item.isValid()) {
        forEachReference(item, [&](const SetupItem& holder, uint16_t number) {
            const RCPtr<SetupItem> target = holder.getReference(number);
            SetupItem* const owner = target ? ownerOf(*target) : nullptr;
            if (owner && std::ranges::find(targets, owner) == targets.end()) targets.push_back(owner);
        });
    }
    std::vector<SetupItem*>& known = links[&item].targets;
    if (known == targets) return {};
    std::vector<SetupItem*> former = std::exchange(known, targets);
    for (const SetupItem* target : former) std::erase(links[target].users, &item);
    for (const SetupItem* target : targets) links[target].users.push_back(&item);
    former.insert(former.end(), targets.begin(), targets.end());
    return former;
}

const ConcernedItems::Links& ConcernedItems::linksOf(const SetupItem& item) const {
    static const Links none;
    const auto found = links.find(&item);
    return found == links.end() ? none : found->second;
}

std::unordered_set<SetupItem*> ConcernedItems::withUsers(const SetupItemSet& taken) const {
    std::unordered_set<SetupItem*> users;
    for (const RCPtr<SetupItem>& item : taken.items) {
        users.insert(item.get());
        const Links& former = linksOf(*item);
        users.insert(former.users.begin(), former.users.end());
        // Other items may have referred to the item's name before the item existed.
        if (!item->isValid()) continue;
        for (const RCPtr<SetupItem>& reference : item->getReferrers())
            if (SetupItem* const user = ownerOf(*reference)) users.insert(user);
    }
    return users;
}

SetupItemSet ConcernedItems::take() {
    const SetupItemSet taken = std::exchange(changed, {});
    if (taken.items.empty()) return taken;

    // Items that have lost or gained a user are concerned too.
    std::vector<SetupItem*> used;
    const auto use = [&](const std::vector<SetupItem*>& targets) {
        used.insert(used.end(), targets.begin(), targets.end());
    };
    std::vector<SetupItem*> waiting;
    for (SetupItem* const user : withUsers(taken)) {
        use(relink(*user));
        waiting.push_back(user);
    }
    for (const RCPtr<SetupItem>& item : taken.items) use(linksOf(*item).targets);

    SetupItemSet concerned{taken.areAll, {}};
    while (!used.empty()) {
        SetupItem* const target = used.back();
        used.pop_back();
        if (!target->isValid() || !concerned.items.insert(target).second) continue;
        // The items that a hidden channel refers to are concerned as well.
        if (modifierKindOf(*target) == ModifierKind::None) continue;
        waiting.push_back(target);
        use(linksOf(*target).targets);
    }
    std::unordered_set<const SetupItem*> visited;
    while (!waiting.empty()) {
        SetupItem* const item = waiting.back();
        waiting.pop_back();
        if (!visited.insert(item).second) continue;
        if (item->isValid()) concerned.items.insert(item);
        const std::vector<SetupItem*>& users = linksOf(*item).users;
        waiting.insert(waiting.end(), users.begin(), users.end());
    }
    for (const RCPtr<SetupItem>& item : taken.items)
        if (!item->isValid()) links.erase(item.get());
    return concerned;
}
