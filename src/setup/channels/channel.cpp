/*
 * Derives a channel's label and the names, flags and items of its sources by following references
 * from its item.
 */
#include "setup/channels/channel.h"

#include "framework/units/unit_system.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"

using quor::RCPtr;
using quor::String;

String Channel::label() const {
    const quor::units::UnitSystem& units = *getSetup().getUnitSystem();
    const String sign = units.abbreviationOf(displayUnits());
    // Speed with the sign km/h gives "Speed [km/h]". Without a sign there are no empty brackets.
    return sign.empty() ? name() : name() + " [" + sign + "]";
}

SetupChannel* Channel::source(uint16_t number) const {
    return InputModifierChain(channelItem, number).sourceChannel();
}

SetupChannel* Channel::rootSource() const {
    // An item that is no longer valid gives null, and its references are not followed.
    return channelItem->isValid() ? channelOfItem(getRootSourceItem(channelItem)) : nullptr;
}

String Channel::sourceName() const {
    if (channelFlags & ChannelFlag::InputItem) return channelName;
    const RCPtr<SetupItem> input = channelItem->getReference(RID_INPUT);
    return input ? input->getString(VID_NAME) : String();
}

String Channel::sourceDisplayName() const {
    if (channelFlags & ChannelFlag::InputItem) return displayName();
    // Null if the first input has no source, so the result is then an empty text.
    const SetupChannel* const channel = source();
    return channel ? channel->displayName() : String();
}

bool Channel::isSourceCan() const {
    const SetupChannel* const channel = source();
    return channel && isCanInput(channel->flags());
}
