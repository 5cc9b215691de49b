/*
 * Gathers the data of an audit: the channels that feed a channel, and the items that read it.
 * Inputs are followed one level up. Users are found through the references to an item;
 * nodesOfReferrer() turns a reference into the nodes that users of the program would recognize,
 * and collectUsers() repeats this for the users of users if the full chain is wanted. Nodes are
 * told apart by their item, which is also what keeps loops and repeated uses from being listed
 * twice.
 */
#include "features/channels/editor/channel_audit_data.h"

#include <algorithm>
#include <ranges>
#include <unordered_set>

#include "can/transmit/conversion_channel.h"
#include "features/events/event_effect_model.h"
#include "features/events/keypad_events.h"
#include "framework/base/translate.h"
#include "gauges/gauge.h"
#include "gauges/gauge_model.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/sensors/sensor_types.h"

using quor::RCPtr;

namespace {

using AuditKind = ChannelAuditNode::Kind;

// Filters that are recognized by the type of their sensor item. Other stages are named by their
// scaling kind in filterKindName().
constexpr std::pair<uint16_t, const char*> modifierNames[] = {
    {TID_MAX, "Maximum"},
    {TID_MIN, "Minimum"},
    {TID_AVERAGE, "Average"},
    {TID_LIMIT_FILTER, "Limit Filter"},
    {TID_RATE_FILTER, "Rate Filter"},
    {TID_TIME_FILTER_SSR, "Time Filter"},
    {TID_TIMEOUT_SSR, "Timeout Filter"},
    {TID_VALUE_OUT_OF_RANGE, "Range Rejection"},
};

// While this is null, references are named by the item that holds them.
AuditNamer auditNamer = nullptr;

/// Returns the name of a filter's kind; empty if the channel isn't a filter.
quor::String filterKindName(const SetupChannel& modifier) {
    const RCPtr<SetupItem> sensor = modifier.sensorItem();
    for (const auto& [tid, name] : modifierNames)
        if (sensor && sensor->getTid() == tid) return quor::translate(name);
    using enum ScalingKind;
    const ScalingKind kind = scalingKindOfChannel(*modifier.item());
    for (const ScalingKind named : {Filter, Differentiator, Integrator, OnChange, Toggle, Freeze})
        if (kind == named) return scalingKindName(kind);
    return {};
}

/// Returns the channel that users see for this member.
Channel& asSeen(SetupChannel& member) {
    // The members of a family are separate items in the setup, but the family stands for all of
    // them in an audit.
    return member.ownFamily() ? static_cast<Channel&>(*member.ownFamily()) : member;
}

ChannelAuditNode nodeOfChannel(SetupChannel& member) {
    // A stage in a modifier chain is shown by what it does, for instance "Average", and by its own
    // name if its kind is unknown.
    if (member.isStage()) {
        const quor::String kind = filterKindName(member);
        return {kind.empty() ? member.name() : kind, {}, AuditKind::Modifier, member.item()};
    }
    const Channel& channel = asSeen(member);
    return {channel.name(), {}, AuditKind::Channel, channel.item()};
}

bool isLedGauge(const SetupItem& gauge) {
    const std::optional<LedLayout>& leds = gauge.getSetup().getDisplayType().leds;
    const auto type = gauge.getValueOr<uint16_t>(VID_GAUGE, 0);
    // Type 0 is also what a gauge without a stored type yields, so it must not match a layout.
    return leds && type != 0 && (type == leds->ledGaugeType || type == leds->ruleGaugeType);
}

std::optional<ChannelAuditNode> nodeOfGauge(const RCPtr<SetupItem>& item) {
    const RCPtr<SetupItem> pageItem = item->findAncestorOfTid(TID_SCREEN_PAGES);
    const auto screen = item->getSetup().findPart<Screen>();
    // This comes before the checks of the screen, as an LED gauge gets its node without needing a
    // page.
    if (isLedGauge(*item)) return ChannelAuditNode{quor::translate("LEDs"), {}, AuditKind::Gauge, item};
    if (!screen || !pageItem || !Screen::isValidPageItem(*pageItem)) return std::nullopt;
    const ScreenPage* const page = screen->page(pageItem->getValueOr<uint16_t>(VID_IDNUM, 0));
    const auto gauge = page ? page->gaugeModel().findGaugeByItem(*item) : nullptr;
    if (!gauge) return std::nullopt;
    const quor::String& name = gauge->displayName().empty() ? gauge->name() : gauge->displayName();
    return ChannelAuditNode{name, page->displayName(), AuditKind::Gauge, item};
}

bool isSentSignal(const SetupItem& item) {
    return item.getTid() == TID_SIGNAL || item.getTid() == TID_GROUP;
}

std::optional<ChannelAuditNode> nodeOfReferrer(const RCPtr<SetupItem>& reference) {
    RCPtr<SetupItem> holder = reference->getParent();
    // Transmitted signals are children of their message's channel.
    while (isSentSignal(*holder)) holder = holder->getParent();
    // The node keeps the reference and not its holder, so that several named uses with one holder
    // remain separate when nodes are compared by item.
    if (const quor::String use = auditNamer ? auditNamer(*reference) : quor::String(); !use.empty())
        return ChannelAuditNode{use, {}, AuditKind::Channel, reference};
    if (holder->getTid() == TID_GAUGE) return nodeOfGauge(holder);
    SetupChannel* const channel = holder->getTid() == TID_OUTPUT ? channelOfItem(holder) : nullptr;
    // Conversion channels and stages without a filter kind are helpers that would mean nothing in
    // the audit.
    const bool isProgramsOwn = isConversionChannelName(holder->getString(VID_NAME)) ||
                               (channel && channel->isStage() && filterKindName(*channel).empty());
    // Passes over a helper to the first of its users that isn't a gauge, which may be a helper
    // again. If there is no such user, the helper's own channel is shown.
    if (isProgramsOwn)
        for (const RCPtr<SetupItem>& user : holder->getReferrers())
            if (user->getParent()->getTid() != TID_GAUGE) return nodeOfReferrer(user);
    return channel ? std::optional(nodeOfChannel(*channel)) : std::nullopt;
}

std::vector<RCPtr<SetupItem>> referencesToFamily(const RCPtr<SetupItem>& item) {
    const SetupChannel* const channel = channelOfItem(item);
    // References point to single members, so those of the whole family have to be put together. An
    // item without a family has just its own.
    if (!channel || !channel->ownFamily()) return item->getReferrers();
    std::vector<RCPtr<SetupItem>> references;
    for (const SetupChannel* const member : channel->ownFamily()->liveMembers())
        std::ranges::copy(member->item()->getReferrers(), std::back_inserter(references));
    return references;
}

/// Returns the effects that a channel has through an event gauge.
std::vector<ChannelAuditNode> nodesOfEvents(const SetupItem& eventGauge) {
    Setup& setup = eventGauge.getSetup();
    const KeypadEvents events(setup);
    std::vector<ChannelAuditNode> nodes;
    // One event gauge can stand for several events, on different screens. The ones with the
    // gauge's key and a known effect become nodes, with the name of the page as detail.
    for (const uint16_t screen : events.screens())
        for (const RCPtr<SetupItem>& event : events.keypadEvents(screen))
            if (const auto effect = EventEffectEntry::ofEvent(event);
                effect && keyOf(*event) == keyOf(eventGauge))
                nodes.push_back(
                    {effect->displayText(setup), pageName(setup, screen), AuditKind::Channel, event});
    return nodes;
}

std::vector<ChannelAuditNode> nodesOfReferrer(const RCPtr<SetupItem>& reference) {
    const RCPtr<SetupItem> holder = reference->getParent();
    // Has to come before nodeOfReferrer(), which would show the event gauge itself instead of its
    // effects.
    if (holder->getTid() == TID_GAUGE && holder->getValueOr<uint16_t>(VID_GAUGE, 0) == GAUGE_EVENT)
        return nodesOfEvents(*holder);
    const std::optional<ChannelAuditNode> node = nodeOfReferrer(reference);
    return node ? std::vector{*node} : std::vector<ChannelAuditNode>();
}

/// Returns the inputs of a channel, each once.
std::vector<ChannelAuditNode> nodesOfInputs(const RCPtr<SetupItem>& channel) {
    std::vector<ChannelAuditNode> nodes;
    for (const uint16_t number : getReferenceNumbers(*channel)) {
        SetupChannel* const source = InputModifierChain(channel, number).sourceChannel();
        // An input without a source channel has nothing to show.
        if (!source) continue;
        const ChannelAuditNode node = nodeOfChannel(*source);
        // Two inputs may read the same channel, or two members of one family, which
        // nodeOfChannel() maps to the same item.
        if (std::ranges::count(nodes, node.item, &ChannelAuditNode::item) == 0) nodes.push_back(node);
    }
    return nodes;
}

std::vector<ChannelAuditNode> nodesOfUsers(const RCPtr<SetupItem>& item) {
    std::vector<ChannelAuditNode> nodes;
    for (const RCPtr<SetupItem>& reference : referencesToFamily(item))
        for (const ChannelAuditNode& node : nodesOfReferrer(reference))
            if (std::ranges::count(nodes, node.item, &ChannelAuditNode::item) == 0) nodes.push_back(node);
    return nodes;
}

// Walks the users depth first with a stack. If B and C use A, and D uses B, the result is B
// (parent -1), D (parent 0), C (parent -1).
std::vector<ChannelAuditData::User> collectUsers(const RCPtr<SetupItem>& audited, bool isFullChain) {
    std::vector<ChannelAuditData::User> users, open;
    // Starts with the audited item, so a loop that leads back to it ends there. An item that is
    // reached in several ways is listed once, under the parent from which it was first taken off
    // the stack.
    std::unordered_set<RCPtr<SetupItem>> known{audited};
    const auto openUsersOf = [&](const RCPtr<SetupItem>& item, int place) {
        // The stack returns the last node first, so pushing in reverse keeps the order of the
        // references.
        for (const ChannelAuditNode& node : nodesOfUsers(item) | std::views::reverse)
            open.push_back({node, place});
    };
    openUsersOf(audited, -1);
    while (!open.empty()) {
        const ChannelAuditData::User user = open.back();
        open.pop_back();
        if (!known.insert(user.item).second) continue;
        users.push_back(user);
        // The user has just been appended, so its index is the size less one. It becomes the
        // parent of the users opened here. Gauges end a chain.
        if (isFullChain && user.kind != AuditKind::Gauge) openUsersOf(user.item, int(users.size()) - 1);
    }
    return users;
}

} // namespace

void plugInAuditNamer(AuditNamer namer) {
    auditNamer = namer;
}

ChannelAuditData::ChannelAuditData(Channel& channel, bool isFullChain) {
    // An item that is no longer valid leaves the audit empty. Its empty name is what the graph
    // takes as "no channel".
    if (!channel.item()->isValid()) return;
    audited.name = channel.name();
    audited.item = channel.item();
    inputs = nodesOfInputs(audited.item);
    users = collectUsers(audited.item, isFullChain);
}
