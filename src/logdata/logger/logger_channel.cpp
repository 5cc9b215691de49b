#include "logdata/logger/logger_channel.h"

#include <algorithm>
#include <functional>
#include <unordered_set>

#include "framework/base/translate.h"
#include "logdata/logger/record_table.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/can_port_items.h"
#include "setup/model/rate_code.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"

using quor::RCPtr;

namespace {

using Item = RCPtr<SetupItem>;
constexpr uint8_t notLogged = LoggerChannel::notLogged;

bool hasFormula(const SetupItem& channel) {
    const Item sensor = channel.getReference(RID_SENSOR);
    return sensor && sensor->getTid() == TID_MATHS;
}

bool isFilterStage(const SetupItem& item) {
    return InputModifierChain::isModifier(item) &&
           InputModifierChain::kindOf(item) == InputModifierChain::Kind::Filter;
}

/// The inputs from which a reader of the log can compute the channel.
std::vector<Item> loggedInputsOf(const SetupItem& channel) {
    const Item sensor = channel.getReference(RID_SENSOR);
    const uint16_t tid = sensor ? sensor->getTid() : 0;
    const bool hasOneInput = tid == TID_SCALAR || tid == TID_FUNCTION || tid == TID_BIT_STRING ||
                             tid == TID_BITMASK || isFilterStage(channel);
    const uint16_t last = tid == TID_MATHS ? RID_LAST_INPUT : hasOneInput ? RID_INPUT : 0;
    std::vector<Item> inputs;
    for (uint16_t number = RID_INPUT; number <= last && channel.getReference(number); ++number)
        inputs.push_back(channel.getReference(number));
    return inputs;
}

struct LoggedWay {
    std::vector<Item> sources; // each once
    bool isComplete = true;    // none of the ways ends elsewhere
    bool meetsFormula = false;
};

LoggedWay findSources(const Item& channel) {
    LoggedWay way;
    std::vector<Item> met{channel};
    std::unordered_set<Item> known{channel};
    for (size_t next = 0; next < met.size(); ++next) {
        const Item item = met[next];
        if (isInputSourceTid(item->getTid())) {
            way.sources.push_back(item);
            continue;
        }
        way.meetsFormula |= hasFormula(*item);
        const std::vector<Item> inputs = loggedInputsOf(*item);
        way.isComplete &= !inputs.empty();
        for (const Item& input : inputs)
            if (known.insert(input).second) met.push_back(input);
    }
    way.isComplete &= !way.sources.empty(); // channels may read one another
    return way;
}

uint8_t ownRate(const SetupItem& channel) {
    return channel.getValueOr<uint8_t>(VID_ABS_RATE, notLogged);
}

bool hasOwnRate(const Item& channel) {
    return channel->hasValue(VID_ABS_RATE);
}

/// The channels that can be computed from a log of the source, each once.
std::vector<Item> findReaders(const Item& source) {
    std::vector<Item> readers;
    std::vector<Item> met{source};
    std::unordered_set<Item> known{source};
    for (size_t next = 0; next < met.size(); ++next) {
        const Item item = met[next];
        for (const Item& reader : getConsumers(*item)) {
            if (known.contains(reader) || !std::ranges::count(loggedInputsOf(*reader), item)) continue;
            known.insert(reader);
            met.push_back(reader);
            readers.push_back(reader);
        }
    }
    return readers;
}

/// Whether nobody has chosen to log the channel, but another one that is read from the same sources.
bool isLoggedForOthers(const Item& channel) {
    return !hasOwnRate(channel) && std::ranges::any_of(findSources(channel).sources, [](const Item& source) {
        return std::ranges::any_of(findReaders(source), hasOwnRate);
    });
}

void stopLogging(SetupItem& item) {
    item.deleteValue(VID_ABS_RATE);
    item.deleteValue(VID_LOG_INDEX);
}

void updateSource(const Item& source) {
    uint8_t fastest = notLogged;
    for (const Item& reader : findReaders(source))
        if (ownRate(*reader) < fastest && findSources(reader).isComplete) fastest = ownRate(*reader);
    if (fastest == notLogged)
        stopLogging(*source);
    else
        source->changeValueT<uint8_t>(VID_ABS_RATE, fastest);
}

} // namespace

LoggerChannel::LoggerChannel(Channel* channel) : channel(channel) {
    if (channel && !(channel->item()->isValid() && findSources(channel->item()).isComplete))
        this->channel = nullptr;
}

std::vector<LoggerChannel> LoggerChannel::listAll(Setup& setup) {
    const auto channels = setup.findPart<UnifiedChannelModel>();
    if (!channels || !setup.getDisplayType().hasLogging) return {};
    const auto outputs = channels->getChannelFilterModel(FilterWord::Outputs);
    std::vector<LoggerChannel> all;
    for (int row = 0; row < outputs->rowCount(); ++row) {
        const LoggerChannel logged(outputs->getChannel(row));
        if (logged && isChannelLoggable(logged.channel->item())) all.push_back(logged);
    }
    return all;
}

quor::StringList LoggerChannel::namesOfOthers(Setup& setup, std::span<const LoggerChannel> listed) {
    const auto channels = setup.findPart<UnifiedChannelModel>();
    if (!channels || !setup.getDisplayType().hasLogging) return {};
    const auto own =
        channels->getChannelFilterModel(FilterWord::ValueChannels | FilterWord::WithoutPredefined);
    std::unordered_set<const Channel*> known;
    for (const LoggerChannel& each : listed) known.insert(each.getChannel());
    quor::StringList names;
    for (int row = 0; row < own->rowCount(); ++row)
        if (const Channel* const channel = own->getChannel(row); !known.contains(channel))
            names.push_back(channel->name());
    return names;
}

uint8_t LoggerChannel::rate() const {
    if (!channel || !channel->item()->isValid()) return notLogged;
    const Item item = channel->item();
    const LoggedWay way = findSources(item);
    if (!way.isComplete) return notLogged;
    if (way.meetsFormula && hasOwnRate(item)) return ownRate(*item);
    uint8_t slowest = 0;
    for (const Item& source : way.sources) slowest = std::max(slowest, ownRate(*source));
    return slowest;
}

void LoggerChannel::setRate(uint8_t code) const {
    if (!channel || !channel->item()->isValid()) return;
    const Item item = channel->item();
    const LoggedWay way = findSources(item);
    if (!way.isComplete) return;
    const SetupUndoScope scope(channel->getSetup(), quor::translate("Set channel log rate"));
    std::vector<Item> changed{item};
    if (!way.meetsFormula)
        for (const Item& reader : findReaders(way.sources.front()))
            if (hasOwnRate(reader) && !findSources(reader).meetsFormula) changed.push_back(reader);
    for (const Item& each : changed)
        code == notLogged ? each->deleteValue(VID_ABS_RATE) : each->changeValueT<uint8_t>(VID_ABS_RATE, code);
    updateLoggedSources(way.sources);
    // Its inputs may be logged for their own sake.
    if (way.meetsFormula && rate() != code) item->changeValueT<uint8_t>(VID_ABS_RATE, code);
}

bool LoggerChannel::isComputed() const {
    return channel && channel->item()->isValid() && findSources(channel->item()).meetsFormula;
}

Channel* LoggerChannel::findCause() const {
    const uint8_t shown = rate();
    if (shown == notLogged || isComputed() || ownRate(*channel->item()) <= shown) return nullptr;
    for (const Item& reader : findReaders(findSources(channel->item()).sources.front()))
        if (ownRate(*reader) == shown && findSources(reader).meetsFormula)
            return unifiedChannelOfItem(reader);
    return nullptr;
}

Item LoggerChannel::findSource() const {
    if (!channel || !channel->item()->isValid()) return {};
    const LoggedWay way = findSources(channel->item());
    return way.isComplete && !way.meetsFormula ? way.sources.front() : nullptr;
}

bool LoggerChannel::isRecorded(const RecordTable& table) const {
    if (table.isComplete() || !channel || !channel->item()->isValid()) return true;
    return std::ranges::none_of(findSources(channel->item()).sources,
                                [&](const Item& source) { return table.leavesOut(source->storeItem()); });
}

quor::String LoggerChannel::name() const {
    return channel ? channel->name() : quor::String();
}

quor::String LoggerChannel::storedName() const {
    const SetupChannel* const number = channel ? channel->firstMatching(ChannelFlag::Numeric) : nullptr;
    return number ? number->name() : name();
}

void updateLoggedSources(std::span<const Item> channels) {
    std::unordered_set<Item> updated;
    for (const Item& channel : channels)
        for (const Item& source : findSources(channel).sources)
            if (updated.insert(source).second) updateSource(source);
}

void adoptSourceRates(Setup& setup) {
    if (std::ranges::none_of(getChannelItems(setup), hasOwnRate)) return;
    const std::vector<LoggerChannel> channels = LoggerChannel::listAll(setup);
    for (const bool areComputed : {false, true}) {
        for (const LoggerChannel& logged : channels) {
            const Item channel = logged.getChannel()->item();
            const LoggedWay way = findSources(channel);
            if (way.meetsFormula != areComputed || channel->hasValue(VID_ABS_RATE)) continue;
            uint8_t fastest = notLogged;
            for (const Item& source : way.sources)
                if (ownRate(*source) < fastest && std::ranges::none_of(findReaders(source), hasOwnRate))
                    fastest = ownRate(*source);
            if (fastest != notLogged) channel->insertValueT<uint8_t>(VID_ABS_RATE, fastest);
        }
    }
}

void clearLogRates(Setup& setup) {
    const SetupUndoScope scope(setup, quor::translate("Clear log setup"));
    for (const Item& channel : getChannelItems(setup))
        if (!isCanTransmitMessage(channel->storeItem())) stopLogging(*channel);
}

std::vector<LoggedChannel> listLogged(std::span<const LoggerChannel> channels) {
    std::vector<LoggedChannel> logged;
    for (const LoggerChannel& channel : channels) {
        const Item item = channel.getChannel() ? channel.getChannel()->item() : nullptr;
        if (!item || isLoggedForOthers(item)) continue;
        const uint8_t rate = hasOwnRate(item) ? ownRate(*item) : channel.rate();
        if (rate != notLogged) logged.push_back({channel, rate});
    }
    std::ranges::stable_sort(logged, std::greater(), &LoggedChannel::rate);
    return logged;
}

std::vector<LogRateChoice> logRateChoices() {
    std::vector<LogRateChoice> choices;
    for (uint8_t code = 0; code <= LoggerChannel::slowestRate; ++code)
        choices.push_back({code, rateText(code)});
    choices.push_back({LoggerChannel::notLogged, rateText(LoggerChannel::notLogged)});
    return choices;
}
