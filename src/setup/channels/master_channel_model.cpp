/*
 * Keeps one channel object per channel item, in an ordered list that follows the setup. Events and
 * reports only note what has to be done, in needsListing, arrivals, stale and changed;
 * takeRemoved, updateOrder, reloadStale and takeChanged do the work later. takeRemoved has to run
 * before updateOrder, which clears needsListing, and before takeChanged, which empties the list
 * that takeRemoved searches. Ranks give the channels their order without renumbering the whole
 * list at each insertion.
 */
#include "setup/channels/master_channel_model.h"

#include <algorithm>
#include <unordered_set>
#include <utility>

#include "framework/services/work_pauses.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_order.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"

using quor::RCPtr;
using quor::String;

namespace {

/// The distance between ranks. Many channels can be inserted between two others before all need new ranks.
constexpr uint64_t widestRankStep = uint64_t(1) << 32;
// New channels take only this much of a gap. In a gap of 2^32, some 65,000 can follow one after
// another before it is used up.
constexpr uint64_t usualRankStep = uint64_t(1) << 16;

bool isAmongChannels(const SetupNode& node, const SetupItem& root) {
    const RCPtr<SetupItem> holder = node.getParent();
    return holder && holder->getParent() == &root &&
           std::ranges::find(channelTids, node.getTid()) != std::end(channelTids);
}

// A rank of 0 means that the item hasn't been listed yet. Listed channels get greater ranks.
uint64_t rankOfItem(const SetupItem& item) {
    return item.getChannel() ? item.getChannel()->rank() : 0;
}

} // namespace

MasterChannelModel::MasterChannelModel(Setup& setup) : setup(setup), root(setup.getRoot()) {
    root->addListener(this);
}

MasterChannelModel::~MasterChannelModel() {
    root->removeListener(this);
    // The channels announce their removal while their objects still exist, since `owned` is
    // destroyed after this body.
    for (const auto& entry : owned) entry.second->removed.emit(*entry.second);
}

SetupChannel& MasterChannelModel::findOrCreate(const RCPtr<SetupItem>& item) {
    if (SetupChannel* const known = item->getChannel()) return *known;
    auto made = std::make_unique<SetupChannel>(item, *this);
    SetupChannel& channel = *made;
    owned.emplace(&channel, std::move(made));
    // The channel has no place in `order` until updateOrder handles this entry. The event for the
    // item may add it a second time, which does no harm, as ranked items are skipped there.
    arrivals.push_back(item);
    // Also updates the channels that refer to a missing channel of this name.
    if (setup.isInitialized()) channel.markStale();
    return channel;
}

SetupChannel* MasterChannelModel::channelOfItem(const RCPtr<SetupItem>& item) {
    // Creates the channel object if the event for the item hasn't been delivered yet.
    return isAmongChannels(*item, *root) ? &findOrCreate(item) : nullptr;
}

SetupChannel& MasterChannelModel::createChannel(ChannelKind kind, const String& name) {
    return findOrCreate(addChannel(setup, kind, name));
}

// ---- Following the setup

void MasterChannelModel::onNodeEvent(const SetupNodeEvent& event) {
    if (!event.has(SetupNodeEvent::Group)) return;
    if (event.getNode().getParent() == root && event.getTid() != TID_TAG)
        needsListing = true; // the group may contain channels
    if (!isAmongChannels(event.getNode(), *root)) return;
    if (event.has(SetupNodeEvent::Moved)) needsListing = true;
    for (RCPtr<SetupItem>& item : event.getInsertedItems()) arrivals.push_back(std::move(item));
}

std::vector<std::unique_ptr<SetupChannel>> MasterChannelModel::takeRemoved() {
    // After a change of whole groups it isn't known which channels went, so each one is put into
    // `changed` for the search below.
    if (needsListing)
        for (const auto& entry : owned) reportStale(*entry.second);
    std::vector<std::unique_ptr<SetupChannel>> gone;
    for (const quor::GuardedPtr<SetupChannel>& channel : changed) {
        if (!channel || channel->item()->isValid()) continue;
        // A channel may have been reported more than once. The second extract finds nothing, so it
        // is taken over only once.
        if (auto entry = owned.extract(channel.get())) gone.push_back(std::move(entry.mapped()));
    }
    ChannelOrder::take(order, gone);
    for (const std::unique_ptr<SetupChannel>& channel : gone) {
        names.remove(channel->name(), *channel);
        channel->removed.emit(*channel);
    }
    // The caller receives the objects, so they outlive the signal and the clean-up of `order` and
    // `names`.
    return gone;
}

bool MasterChannelModel::updateOrder() {
    const bool isReordered = std::exchange(needsListing, false);
    if (isReordered) listAll();
    // The list is taken out first because listArrival can add to `arrivals` through findOrCreate.
    // Items that listAll, or an earlier arrival next to them, has already ranked are skipped.
    for (const RCPtr<SetupItem>& item : std::exchange(arrivals, {}))
        if (item->isValid() && rankOfItem(*item) == 0) listArrival(*item);
    arrivals.clear(); // the new channels have been listed meanwhile
    return isReordered;
}

void MasterChannelModel::listAll() {
    order.clear();
    for (const RCPtr<SetupItem>& item : getChannelItems(setup)) order.push_back(&findOrCreate(item));
    spreadRanks();
    changed.insert(changed.end(), order.begin(), order.end());
}

/// Lists a new channel together with its new neighbours.
void MasterChannelModel::listArrival(const SetupItem& item) {
    const RCPtr<SetupGroup> group = item.getGroup();
    const std::vector<RCPtr<SetupGroup>> groups = getChannelGroups(setup);
    if (std::ranges::find(groups, group) == groups.end()) return;
    // Goes back to the start of the run of unlisted items, so that channels inserted together are
    // listed at once and in their order, whichever of them arrived first.
    auto first = static_cast<uint32_t>(item.indexInGroup());
    while (first > 0 && rankOfItem(*group->itemAt(first - 1)) == 0) --first;
    std::vector<SetupChannel*> added;
    for (uint32_t index = first; index < group->count() && rankOfItem(*group->itemAt(index)) == 0; ++index)
        added.push_back(&findOrCreate(group->itemAt(index)));

    uint64_t rank = rankBefore(*group, first);
    // The first channel with a greater rank is the one that the new channels go in front of.
    const auto next = std::ranges::upper_bound(order, rank, {}, ChannelOrder::rankOf);
    // Dividing by one more than the number of channels keeps the last new rank below the next one.
    // Three channels in a gap of 4 get a step of 1 and the ranks +1, +2 and +3. In a gap of 3 the
    // step is 0.
    const uint64_t step = next == order.end()
                              ? widestRankStep
                              : std::min(usualRankStep, ((*next)->rank() - rank) / (added.size() + 1));
    for (SetupChannel* channel : added) channel->setRank(rank += step);
    order.insert(next, added.begin(), added.end());
    // With a step of 0 the new ranks are equal, but the positions in `order` are already right, so
    // renumbering by position settles it.
    if (step == 0) spreadRanks();
    changed.insert(changed.end(), added.begin(), added.end());
}

uint64_t MasterChannelModel::rankBefore(const SetupGroup& group, uint32_t index) const {
    // The item before must be listed already, which listArrival ensures by going back to the start
    // of the run.
    if (index > 0) return rankOfItem(*group.itemAt(index - 1));
    uint64_t rank = 0;
    for (const RCPtr<SetupGroup>& earlier : getChannelGroups(setup)) {
        if (earlier == &group) break;
        // Items at the end of an earlier group may be unlisted themselves, so the last ranked one
        // counts. If no earlier group has one, the result is 0 and the new channels go to the
        // front.
        uint32_t end = earlier->count();
        while (end > 0 && rankOfItem(*earlier->itemAt(end - 1)) == 0) --end;
        if (end > 0) rank = rankOfItem(*earlier->itemAt(end - 1));
    }
    return rank;
}

void MasterChannelModel::spreadRanks() {
    // The first channel gets a full step instead of 0, which leaves room before it and keeps 0 for
    // unlisted items.
    uint64_t rank = 0;
    for (SetupChannel* channel : order) channel->setRank(rank += widestRankStep);
}

void MasterChannelModel::reloadStale() {
    std::vector<RCPtr<SetupItem>> different;
    std::unordered_set<const SetupItem*> reloaded;
    // Taking the list out first means that channels reported during a reload wait for the next
    // call.
    for (const quor::GuardedPtr<SetupChannel>& channel : std::exchange(stale, {})) {
        if (!channel || !channel->item()->isValid()) continue;
        quor::WorkPauses::pause();
        channel->reload();
        reloaded.insert(channel->item().get());
        if (channel->takeOutlookChange()) different.push_back(channel->item());
    }
    // Only a changed outlook concerns the dependants. Those reloaded in the first loop aren't
    // reloaded again.
    for (const RCPtr<SetupItem>& item : withDependants(different))
        if (SetupChannel* const channel = item->getChannel(); channel && !reloaded.contains(item.get()))
            channel->reload();
}

std::vector<SetupChannel*> MasterChannelModel::takeChanged() {
    std::vector<SetupChannel*> channels;
    // A channel that was reported twice is also returned twice.
    for (const quor::GuardedPtr<SetupChannel>& channel : std::exchange(changed, {}))
        if (channel && channel->item()->isValid()) channels.push_back(channel.get());
    return channels;
}

void MasterChannelModel::reportStale(SetupChannel& channel) {
    // `stale` leads to a reload, `changed` to the search for removed channels and to the result of
    // takeChanged.
    stale.emplace_back(&channel);
    changed.emplace_back(&channel);
}

void MasterChannelModel::reportName(SetupChannel& channel, const String& oldName) {
    // Must be called after the renaming, because the new name is read from the channel. The old
    // entry can then be found only by the name passed in.
    names.remove(oldName, channel);
    names.add(channel.name(), channel);
}

// ---- As a list

String MasterChannelModel::getText(const quor::ModelIndex& index, quor::ValueRole role) const {
    const bool exists = index.row() >= 0 && index.row() < rowCount();
    return exists && role == quor::ValueRole::Text ? order[index.row()]->name() : String();
}

int MasterChannelModel::rowCount(const quor::ModelIndex& parent) const {
    // The list is flat, so a row has no rows below it.
    return parent.isNull() ? static_cast<int>(order.size()) : 0;
}
