/*
 * Resolves a channel item to the pair of items that the signal classes work on, and reads the
 * basics from it. The constructor picks both items once. After that, the name comes from the
 * channel, while identifier, protocol and message key come from the source. `sourcesOf` lists the
 * sources of a message, which lets one signal update values that the message shares.
 */
#include "can/receive/can_signal_items.h"

#include "framework/base/translate.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/store/can_identifiers.h"

using quor::CanId;
using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

/// Returns the channel that the model already knows for an item. Unlike `unifiedChannelOfItem`, this doesn't
/// update the model.
const UnifiedChannel* knownFamilyOf(const RCPtr<SetupItem>& item) {
    return item && item->getChannel() ? item->getChannel()->ownFamily() : nullptr;
}

} // namespace

// The source is looked up from the item as given, before `channel` may be replaced by the family's
// item.
CanSignalItems::CanSignalItems(const Item& channelItem)
    : channel(channelItem), source(channelItem ? getRootSourceItem(channelItem) : nullptr) {
    // The item of a companion is replaced by that of the primary channel.
    if (const UnifiedChannel* const family = knownFamilyOf(channel)) channel = family->item();
}

CanSignalItems::Item CanSignalItems::scalingItem() const {
    return channel ? channel->getReference(RID_SENSOR) : nullptr;
}

UnifiedChannel* CanSignalItems::unifiedChannel() const {
    return unifiedChannelOfItem(channel);
}

String CanSignalItems::stepName(const char* text) const {
    return translate(text).arg(name());
}

std::vector<CanSignalItems::Item> CanSignalItems::sourcesOf(uint32_t key) const {
    if (index) return index->find(key);
    // Without an index, each call scans the whole group, and the result includes this signal's own
    // source if it has the key.
    const RCPtr<SetupGroup> group = source->getGroup();
    std::vector<Item> sources = group ? group->items() : std::vector<Item>();
    std::erase_if(sources, [key](const Item& each) { return CanSourceIndex::messageKey(*each) != key; });
    return sources;
}

String CanSignalItems::name() const {
    if (!channel) return {};
    const UnifiedChannel* const family = knownFamilyOf(channel);
    // A channel without a known family falls back to its own stored name.
    return family ? family->name() : channel->getString(VID_NAME);
}

CanId CanSignalItems::canId() const {
    return source ? readCanId(*source, canOutputId).value_or(CanId()) : CanId();
}

bool CanSignalItems::isCanFd() const {
    return sourceValue<uint16_t>(VID_PROTOCOL_TYPE, classicCanProtocol) == canFdProtocol;
}
