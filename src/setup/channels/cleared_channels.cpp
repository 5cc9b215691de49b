/*
 * Stores log rates and the meaning of shown texts as named entries below the connection item of a
 * CAN port, and reads them back by channel name. A `ClearedChannels` map is the working form: a
 * change reads the map of a port, edits it and writes it back through `writeChannels`.
 * `keepChannels` fills the map from the port's sources and their output channels, so it has to run
 * while these still exist. An entry that equals a default `ClearedChannel` holds nothing and is
 * dropped before writing.
 */
#include "setup/channels/cleared_channels.h"

#include <unordered_map>

#include "setup/channels/channel_links.h"
#include "setup/channels/channel_names.h"
#include "setup/model/can_port_items.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/sensors/bit_string_table.h"
#include "setup/store/setup_item_adaptor.h"

using quor::RCPtr;
using quor::String;

namespace {

// The number that belongs to a text is in the mask of its entry, where `writeEntry` puts it. If
// two entries have the same number, the later text wins.
std::map<uint64_t, String> readTexts(const SetupItemAdaptor& item) {
    BitStringTable table;
    table.load(item);
    std::map<uint64_t, String> texts;
    for (const BitStringEntry& entry : table.items) texts[entry.mask] = entry.string;
    return texts;
}

ClearedChannel readEntry(const RCPtr<SetupItem>& entry) {
    ClearedChannel channel{entry->getValueTP<uint8_t>(VID_ABS_RATE), {}};
    // Nested groups are the sign that numbers were kept. Without them `numbers` stays empty, which
    // doesn't compare equal to a scaling of 1 and 0 without texts.
    if (entry->itemCount(TID_GROUP) != 0)
        channel.numbers = {
            {entry->getValueOr<double>(VID_MULTIPLIER, 1), entry->getValueOr<double>(VID_OFFSET, 0)},
            readTexts(entry.get())};
    return channel;
}

void writeEntry(SetupItem& entry, const ClearedChannel& channel) {
    if (channel.logRate) entry.insertValueT<uint8_t>(VID_ABS_RATE, *channel.logRate);
    if (!channel.numbers) return;
    entry.insertValueT<double>(VID_MULTIPLIER, channel.numbers->scaling.first);
    entry.insertValueT<double>(VID_OFFSET, channel.numbers->scaling.second);
    BitStringTable table{.items = {}, .matchOnValue = true};
    // The size before the insertion is the index: texts for 3 and 7 get the indexes 0 and 1.
    for (const auto& [number, text] : channel.numbers->texts)
        table.items.push_back({uint16_t(table.items.size()), number, text});
    table.save(&entry);
}

ClearedChannels readChannels(const SetupItem& connection) {
    ClearedChannels channels;
    for (uint32_t index = 0; index < connection.itemCount(TID_GROUP); ++index) {
        const RCPtr<SetupItem> entry = connection.itemAt(TID_GROUP, index);
        channels[entry->getString(VID_NAME)] = readEntry(entry);
    }
    return channels;
}

void writeChannels(SetupItem& connection, const ClearedChannels& channels) {
    // Equal maps leave the items untouched. Otherwise all entries are replaced, so `channels` must
    // hold everything that the port keeps, not just what changed.
    if (channels == readChannels(connection)) return;
    connection.deleteItems(TID_GROUP);
    for (const auto& [name, channel] : channels) {
        const RCPtr<SetupItem> entry = connection.appendItem(TID_GROUP);
        entry->setString(VID_NAME, name);
        writeEntry(*entry, channel);
    }
}

void changeChannels(Setup& setup, const std::function<void(ClearedChannels& channels)>& change) {
    // The first port without a connection item ends the loop.
    for (uint32_t port = 0; const RCPtr<SetupItem> connection = getConnectionItem(setup, port); ++port) {
        ClearedChannels channels = readChannels(*connection);
        change(channels);
        std::erase_if(channels, [](const auto& entry) { return entry.second == ClearedChannel(); });
        writeChannels(*connection, channels);
    }
}

} // namespace

ReceivedNumbers ReceivedNumbers::of(const RCPtr<SetupItem>& channel) {
    // With a raw companion, the companion's sensor has the scaling and the channel's own sensor
    // has the texts. Without one, the scaling comes from the channel's own sensor and the texts
    // stay empty.
    const RCPtr<SetupItem> number = getXref(*channel, RID_RAW_COMPANION);
    ReceivedNumbers numbers;
    if (const RCPtr<SetupItem> scale = (number ? number : channel)->getReference(RID_SENSOR))
        numbers.scaling = {scale->getValueOr<double>(VID_MULTIPLIER, 1),
                           scale->getValueOr<double>(VID_OFFSET, 0)};
    if (number) numbers.texts = readTexts(channel->getReference(RID_SENSOR).get());
    return numbers;
}

void keepChannels(Setup& setup, uint32_t port) {
    const RCPtr<SetupItem> connection = getConnectionItem(setup, port);
    const RCPtr<SetupItem> equipment = getCanPortItem(setup, port);
    if (!connection || !equipment) return;
    std::unordered_map<String, RCPtr<SetupItem>> outputs; // a search for each source would take seconds
    for (const RCPtr<SetupItem>& channel : getChannelItems(setup))
        if (channel->getTid() == TID_OUTPUT) outputs.emplace(channel->getString(VID_NAME), channel);
    // Starting from the kept entries preserves channels that the port doesn't receive at the
    // moment.
    ClearedChannels channels = readChannels(*connection);
    for (const RCPtr<SetupItem>& source : equipment->getGroup(TID_SOURCE)->items()) {
        const String name = channelBaseName(*source);
        // A source replaces its former entry completely, so a kept log rate goes if the source has
        // none now. The reference stays valid, as a `std::map` doesn't move its elements.
        ClearedChannel& kept = channels[name] = {source->getValueTP<uint8_t>(VID_ABS_RATE), {}};
        const auto channel = outputs.find(name);
        if (channel == outputs.end()) continue;
        if (ReceivedNumbers numbers = ReceivedNumbers::of(channel->second); !numbers.texts.empty())
            kept.numbers = std::move(numbers);
    }
    std::erase_if(channels, [](const auto& entry) { return entry.second == ClearedChannel(); });
    writeChannels(*connection, channels);
}

ClearedChannels clearedChannels(const Setup& setup) {
    ClearedChannels channels;
    for (uint32_t port = 0; const RCPtr<SetupItem> connection = getConnectionItem(setup, port); ++port)
        channels.merge(readChannels(*connection));
    return channels;
}

void forgetChannels(Setup& setup, const std::function<bool(const String& channel)>& isOver) {
    changeChannels(setup, [&](ClearedChannels& channels) {
        std::erase_if(channels, [&](const auto& entry) { return isOver(entry.first); });
    });
}

void forgetLogRates(Setup& setup) {
    changeChannels(setup, [](ClearedChannels& channels) {
        // Entries with numbers survive this. Those that had only a rate are empty now, and
        // `changeChannels` erases them.
        for (auto& [name, channel] : channels) channel.logRate.reset();
    });
}
