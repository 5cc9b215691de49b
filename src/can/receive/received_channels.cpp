#include "can/receive/received_channels.h"

#include <algorithm>

#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/item_references.h"

using quor::RCPtr;

RCPtr<SetupItem> ownerOfCompanion(const RCPtr<SetupItem>& member) {
    const RCPtr<SetupItem> primary = getXref(*member, RID_SENSOR_OUTPUT);
    return primary ? primary : member;
}

bool isReceivedChannel(const RCPtr<SetupItem>& member) {
    return computeChannelFlags(*ownerOfCompanion(member)) & ChannelFlag::Can;
}

std::vector<RCPtr<SetupItem>> channelsReading(const RCPtr<SetupItem>& input) {
    std::vector<RCPtr<SetupItem>> channels;
    std::vector<RCPtr<SetupItem>> read{input};
    for (size_t next = 0; next < read.size(); ++next) {
        for (const RCPtr<SetupItem>& consumer : getConsumers(*read[next])) {
            if (consumer->getReference(RID_INPUT) != read[next]) continue;
            const bool isStage = InputModifierChain::isModifier(*consumer);
            std::vector<RCPtr<SetupItem>>& list = isStage ? read : channels;
            const RCPtr<SetupItem> found = isStage ? consumer : ownerOfCompanion(consumer);
            if (std::ranges::find(list, found) == list.end()) list.push_back(found);
        }
    }
    return channels;
}

void removeWithCompanions(const RCPtr<SetupItem>& member) {
    if (!member->isValid()) return;
    const RCPtr<SetupItem> primary = ownerOfCompanion(member);
    for (const uint16_t number : {RID_UNITS_COMPANION, RID_RAW_COMPANION, RID_REVERT_COMPANION})
        if (const RCPtr<SetupItem> companion = getXref(*primary, number)) removeChannelItem(*companion);
    removeChannelItem(*member);
    removeChannelItem(*primary);
}
