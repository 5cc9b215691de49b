/*
 * Follows the links between items from a source to the channels that read it, and removes received
 * signals together with their channels. A channel can consist of a primary item and companions, so
 * a member is first traced to its primary, which then stands for the whole channel. The search for
 * readers is the base for naming a signal and for choosing the sources that may be replaced.
 */
#include "can/receive/received_channels.h"

#include <algorithm>

#include "can/receive/can_port_setup.h"
#include "can/receive/dudaz_z800.h"
#include "setup/channels/can_receive.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/can_port_items.h"
#include "setup/model/item_references.h"

using quor::RCPtr;

bool isReceivedChannel(const RCPtr<SetupItem>& member) {
    return computeChannelFlags(*ownerOfCompanion(member)) & ChannelFlag::Can;
}

bool hasLostSignal(const RCPtr<SetupItem>& member) {
    // A lost input of another kind than a source gives false.
    const std::optional<LostChannel> lost = findLostChannel(*ownerOfCompanion(member), RID_INPUT);
    return lost && lost->tid == TID_SOURCE;
}

std::vector<RCPtr<SetupItem>> channelsReading(const RCPtr<SetupItem>& input) {
    std::vector<RCPtr<SetupItem>> channels;
    // Holds the items whose readers are still to be searched. Filter stages are appended during
    // the loop, so a source behind two filters still leads to the channel at their end. The loop
    // counts by index because the vector may move when it grows.
    std::vector<RCPtr<SetupItem>> read{input};
    for (size_t next = 0; next < read.size(); ++next) {
        for (const RCPtr<SetupItem>& consumer : getConsumers(*read[next])) {
            // A consumer may refer to the item in another role, for example as its sensor.
            if (consumer->getReference(RID_INPUT) != read[next]) continue;
            const bool isStage = InputModifierChain::isModifier(*consumer);
            std::vector<RCPtr<SetupItem>>& list = isStage ? read : channels;
            const RCPtr<SetupItem> found = isStage ? consumer : ownerOfCompanion(consumer);
            // A channel and its companion can both read the same item, but they share one primary,
            // which is listed once.
            if (std::ranges::find(list, found) == list.end()) list.push_back(found);
        }
    }
    return channels;
}

RCPtr<SetupItem> signalChannelOf(const RCPtr<SetupItem>& source) {
    const std::vector<RCPtr<SetupItem>> channels = channelsReading(source);
    const auto named = std::ranges::find(channels, channelBaseName(*source),
                                         [](const auto& channel) { return channelBaseName(*channel); });
    return named != channels.end() ? *named : channels.empty() ? nullptr : channels.front();
}

quor::String signalNameOf(const RCPtr<SetupItem>& source) {
    const RCPtr<SetupItem> channel = signalChannelOf(source);
    return channel ? channelBaseName(*channel) : source->getString(VID_NAME);
}

void removeWithCompanions(const RCPtr<SetupItem>& member) {
    // A companion in a caller's list may already have gone with its channel.
    if (!member->isValid()) return;
    const RCPtr<SetupItem> primary = ownerOfCompanion(member);
    // The companions are found through the primary, so they are removed before it.
    for (const uint16_t number : {RID_UNITS_COMPANION, RID_RAW_COMPANION, RID_REVERT_COMPANION})
        if (const RCPtr<SetupItem> companion = getXref(*primary, number)) removeChannelItem(*companion);
    removeChannelItem(*member);
    removeChannelItem(*primary);
}

std::vector<RCPtr<SetupItem>> replaceableSources(const Setup& setup, uint32_t port) {
    std::vector<RCPtr<SetupItem>> sources;
    const RCPtr<SetupItem> equipment = getCanPortItem(setup, port);
    // With three sources this visits 2, 1 and 0; without a port item it visits none.
    for (uint32_t index = equipment ? equipment->itemCount(TID_SOURCE) : 0; index-- > 0;) {
        const RCPtr<SetupItem> source = equipment->itemAt(TID_SOURCE, index);
        // A source also stays if a predefined channel reads it, as that channel would lose its
        // input.
        if (!source->isPredefined() &&
            std::ranges::none_of(channelsReading(source), &SetupItem::isPredefined))
            sources.push_back(source);
    }
    return sources;
}

void clearReceivedSignals(Setup& setup, uint32_t port) {
    CanPortSetup(setup, port).setObdiiMode(false);
    DudazZ800(setup, port).removeDataSet(); // otherwise its flags would stay
    clearCanReceive(setup, port);
}
