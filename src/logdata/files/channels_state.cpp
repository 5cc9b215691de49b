/*
 * Sorts the channels of a log into lists by their origin and builds the indexes by which they are
 * found. `populate` fills the lists that depend on the file and leaves the host's maths channels,
 * external channels, distance and layers as they are. A `ChannelsState` then takes over such
 * lists, joins them into `all` and derives both maps and the finest channel from it. The order of
 * `all` matters, because it decides which of several channels with the same name or id is found.
 */
#include "logdata/files/channels_state.h"

#include <algorithm>

#include "logdata/files/derived_math_channel.h"
#include "logdata/files/internal_channels.h"
#include "logdata/files/log_channel_proxy.h"
#include "logdata/files/log_data_channel.h"
#include "logdata/files/log_data_source.h"

namespace qtr {

namespace {

constexpr LogTime internalPeriod = 1'000'000;

bool isBefore(const quor::String& left, const quor::String& right) {
    return left.CmpNoCase(right) < 0;
}

bool isRecorded(const LogChannelInfo& info) {
    const LogRate rate = info.rate();
    return info.sampleCount != 0 &&
           (rate.hasPeriod() || rate.kind == LogRateKind::Constant || rate.kind == LogRateKind::Variable);
}

ChannelLists::Channel makeRecordedChannel(LogDataSource& source, const LogChannelInfoPtr& info,
                                          size_t position) {
    // LogDataChannelFixedRate needs a first sample at time 0.
    if (info->isFixedRate() && source.startTime(position) == 0)
        return new LogDataChannelFixedRate(source, info, position);
    return new LogDataChannel(source, info, position);
}

/// True if `channel` isn't calculated, and has finer time steps than `other`, which may be null.
bool isFiner(LogChannel& channel, LogChannel* other) {
    // `kept` is null as long as no channel has been chosen, and then the first suitable channel
    // wins.
    const LogChannelInfoPtr info = channel.info(), kept = other ? other->info() : nullptr;
    if (!info->isEnabled || info->hasOwnData || channel.isCalculated() || info->isConstant()) return false;
    // One of these advantages is enough: a channel with a fixed rate replaces one without, even if
    // it has fewer samples.
    return !kept || kept->sampleCount < info->sampleCount ||
           (info->isFixedRate() && (!kept->isFixedRate() || info->rate() < kept->rate()));
}

} // namespace

void ChannelLists::populate(LogDataSource& source) {
    internal = {new InternalChannelTime(source, internalPeriod),
                new InternalChannelLapTime(source, internalPeriod),
                new InternalChannelLap(source, internalPeriod)};
    recorded = derived = proxies = {};
    fileMaths = {};
    const LogDataSource::Info summary = source.info();
    for (size_t position = 0; position < summary.channelCount; ++position) {
        const LogChannelInfoPtr info = source.channelInfo(position);
        // The order of the tests matters, as the first match decides the list. An info that
        // matches none, such as one with no samples, leaves `channel` null and gets no proxy
        // either.
        Channel channel;
        if (info->hasOwnData)
            channel = fileMaths.emplace_back(new MathChannel(*info, &source));
        else if (info->rateOwner())
            channel = derived.emplace_back(new DerivedMathChannel(source, info));
        else if (isRecorded(*info))
            channel = recorded.emplace_back(makeRecordedChannel(source, info, position));
        if (channel && info->zeroTriggerIndex >= 0) proxies.emplace_back(new LogChannelProxy(channel));
    }
    for (size_t position = 0; position < summary.outputCount; ++position)
        fileMaths.emplace_back(new MathChannel(*source.outputInfo(position), &source));
}

size_t ChannelsState::HashOfId::operator()(const quor::Uuid& id) const {
    // The view is given the length explicitly, so zero bytes within an id don't cut the hash
    // short.
    const auto& bytes = id.bytes();
    return std::hash<std::string_view>()({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

ChannelsState::ChannelsState(ChannelLists lists) : ChannelLists(std::move(lists)) {
    const auto add = [this](const auto& channels) {
        all.insert(all.end(), channels.begin(), channels.end());
    };
    // The order sets the precedence. `byName` keeps the first channel and `byId` the last, so if
    // `maths[2]` and `recorded` share a name, the name finds the maths channel, but if they share
    // an id, the id finds the recorded one. `maths[0]` comes late, so its names don't hide those
    // of the file's channels.
    add(proxies);
    add(maths[2]);
    add(maths[1]);
    add(internal);
    add(recorded);
    add(fileMaths);
    add(derived);
    // The loop below dereferences each entry, so a null channel must not get into `all`.
    if (calculatedDistance) all.push_back(calculatedDistance);
    add(maths[0]);
    add(external);

    byName.reserve(all.size());
    byId.reserve(all.size());
    for (const Channel& channel : all) {
        byName.try_emplace(channel->name(), channel);
        byId.insert_or_assign(channel->id(), channel);
        if (isFiner(*channel, finest.get())) finest = channel;
    }
}

std::vector<quor::String> ChannelsState::names() const {
    std::vector<quor::String> names;
    for (const auto& [name, channel] : byName) names.push_back(name);
    // Channels with a nil id share a single entry, so that id can't identify one of them. An id
    // text that is also a channel's name is already in the list.
    for (const auto& [id, channel] : byId)
        if (!id.isNil() && !byName.contains(channel->idText())) names.push_back(channel->idText());
    std::ranges::sort(names, isBefore);
    return names;
}

ChannelsState::Channel ChannelsState::find(const quor::String& name) const {
    // The text of an id takes precedence over an equal name. If no channel has that id, the text
    // is still tried as a name.
    if (const std::optional<quor::Uuid> id = LogChannel::idOfText(name))
        if (const Channel found = findById(*id)) return found;
    const auto found = byName.find(name);
    return found != byName.end() ? found->second : nullptr;
}

ChannelsState::Channel ChannelsState::findById(const quor::Uuid& id) const {
    const auto found = byId.find(id);
    return found != byId.end() ? found->second : nullptr;
}

ChannelsState::Channel ChannelsState::findFirst(const std::vector<quor::String>& candidates) const {
    // The order of the candidates counts for more than an exact match. With the candidates "Speed"
    // and "Velocity", a log that has "speed" and "Velocity" gives "speed". The scan of `all` is
    // needed because `byName` distinguishes case.
    for (const quor::String& candidate : candidates) {
        if (const Channel found = find(candidate)) return found;
        for (const Channel& channel : all)
            if (channel->name().CmpNoCase(candidate) == 0) return channel;
    }
    return nullptr;
}

} // namespace qtr
