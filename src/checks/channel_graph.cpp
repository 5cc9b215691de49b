/*
 * Answers questions about references between channels: which of them form loops, what uses them,
 * and which visible item a hidden one belongs to. `ChannelLoops` makes a graph of the references
 * and takes its strongly connected components as loops. `loops` maps each member to a list that
 * the whole loop shares, so two channels are in the same loop if their pointers are equal. The
 * other functions follow referrers upwards and treat monitor gauges apart from real users.
 */
#include "checks/channel_graph.h"

#include <boost/graph/compressed_sparse_row_graph.hpp>
#include <boost/graph/strong_components.hpp>
#include <unordered_set>

#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/setup_group.h"
#include "setup/store/ids.h"

using quor::RCPtr;

namespace {

// A channel that is referenced twice appears twice; `circularInputs` removes such duplicates
// itself.
ChannelLoops::Items referencedChannels(const SetupItem& channel) {
    ChannelLoops::Items targets;
    for (uint32_t index = 0; index < channel.itemCount(TID_REFERENCE); ++index) {
        const auto number = channel.itemAt(TID_REFERENCE, index)->getValueOr<uint16_t>(VID_RID, 0);
        RCPtr<SetupItem> target = channel.getReference(number);
        if (target && target->getTid() == TID_OUTPUT) targets.push_back(std::move(target));
    }
    return targets;
}

/// Returns the item that has the reference.
RCPtr<SetupItem> holderOfReference(const SetupItem& reference) {
    // A reference may sit in a `TID_XREF` item, which in turn belongs to the real holder.
    const RCPtr<SetupItem> holder = reference.getParent();
    return holder->getTid() == TID_XREF ? holder->getParent() : holder;
}

} // namespace

void ChannelLoops::findAmong(const Items& channels) {
    std::unordered_map<const SetupItem*, size_t> places(channels.size());
    for (size_t place = 0; place < channels.size(); ++place) places[channels[place].get()] = place;
    // The outer loop goes through the places in ascending order, so the edges are sorted by their
    // source, as `edges_are_sorted` demands. References to channels outside the list are left out.
    std::vector<std::pair<size_t, size_t>> edges;
    for (size_t place = 0; place < channels.size(); ++place)
        for (const RCPtr<SetupItem>& target : referencedChannels(*channels[place]))
            if (const auto found = places.find(target.get()); found != places.end())
                edges.emplace_back(place, found->second);
    if (edges.empty()) return;

    const boost::compressed_sparse_row_graph<> graph(boost::edges_are_sorted, edges.begin(), edges.end(),
                                                     channels.size());
    std::vector<size_t> components(channels.size());
    boost::strong_components(
        graph, boost::make_iterator_property_map(components.begin(), get(boost::vertex_index, graph)));

    // A component with only one channel is a loop only if the channel reads itself.
    std::unordered_map<size_t, std::shared_ptr<Items>> members;
    for (const auto& [from, to] : edges) {
        // Only edges within a component belong to a loop. With A→B, B→A and B→C, the edge to C is
        // skipped, and A and B share a list. `contains` keeps a channel with several such edges
        // from being listed twice.
        if (components[from] != components[to] || contains(*channels[from])) continue;
        std::shared_ptr<Items>& loop = members[components[from]];
        if (!loop) loop = std::make_shared<Items>();
        loop->push_back(channels[from]);
        loops[channels[from].get()] = loop;
    }
}

ChannelLoops::Items ChannelLoops::circularInputs(const SetupItem& channel) const {
    const auto own = loops.find(&channel);
    if (own == loops.end()) return {};
    Items inputs;
    for (const RCPtr<SetupItem>& target : referencedChannels(channel)) {
        const auto other = loops.find(target.get());
        const bool leadsBack = other != loops.end() && other->second == own->second;
        if (leadsBack && std::ranges::find(inputs, target) == inputs.end()) inputs.push_back(target);
    }
    return inputs;
}

void ChannelLoops::update(const SetupItem& channel) {
    if (!contains(channel)) return;
    // This copy of the pointer keeps the list alive while the entries that share it are erased.
    // Lost references can split a loop but not extend it, so searching among its former members is
    // enough.
    const std::shared_ptr<const Items> former = loops.at(&channel);
    for (const RCPtr<SetupItem>& member : *former) loops.erase(member.get());
    findAmong(*former);
}

bool isMonitorGauge(const SetupItem& item) {
    const RCPtr<SetupItem> page = item.getParent();
    return item.getValueOr<uint16_t>(VID_GAUGE, 0) == GAUGE_HIDDEN && page &&
           page->getValueTP<uint16_t>(VID_IDNUM) == PAGE_ALL_SCREENS;
}

bool isUsed(const SetupItem& channel) {
    return channel.hasReferrer([](SetupItem& reference) {
        const RCPtr<SetupItem> holder = reference.getParent();
        return holder->getTid() != TID_KEYPAD_EVENT && !isMonitorGauge(*holder);
    });
}

bool isUnreferencedModifier(const SetupItem& item) {
    if (!item.hasValue(VID_NJ_MOD_TYPE)) return false;
    const std::vector<RCPtr<SetupItem>> referrers = item.getReferrers();
    return referrers.empty() || (referrers.size() == 1 && isMonitorGauge(*referrers.front()->getParent()));
}

RCPtr<SetupItem> findOwningChannel(const RCPtr<SetupItem>& item) {
    // Hidden items may refer to each other in a circle. The search stops at the first one that it
    // meets again.
    std::unordered_set<RCPtr<SetupItem>> known;
    RCPtr<SetupItem> owner = item;
    while (owner->getBool(VID_HIDDEN, false) && known.insert(owner).second) {
        RCPtr<SetupItem> next;
        for (const RCPtr<SetupItem>& reference : owner->getReferrers()) {
            const RCPtr<SetupItem> holder = holderOfReference(*reference);
            // The first visible holder that isn't a monitor gauge ends the search at once.
            if (!holder->getBool(VID_HIDDEN, false) && !isMonitorGauge(*holder)) return holder;
            // Otherwise the search goes on from the first hidden holder, and from a monitor gauge
            // only if there is no other.
            if (!next || isMonitorGauge(*next)) next = holder;
        }
        // Without a referrer the owner stays the same, so the next `insert` fails and ends the
        // loop.
        if (next) owner = next;
    }
    return owner;
}

RCPtr<SetupItem> findShownItem(const RCPtr<SetupItem>& channel) {
    if (!InputModifierChain::isModifier(*channel)) return channel;
    const RCPtr<SetupItem> owner = findOwningChannel(channel);
    const RCPtr<SetupItem> source = InputModifierChain::skipModifiers(channel);
    // An owner without a name would be no help in a message, so the channel behind the modifiers
    // takes its place if there is one.
    return source && itemDisplayName(*owner).empty() ? source : owner;
}

quor::String itemDisplayName(const SetupItem& item) {
    return item.getTid() == TID_OUTPUT ? channelDisplayName(item) : item.getString(VID_NAME);
}
