/*
 * Reads and changes the rates at which channels are logged. setRate stores a rate in the sources
 * that a channel is computed from, so channels with a common source affect each other. Sources are
 * looked up anew for each operation that needs them, which keeps a LoggerChannel usable when the
 * setup changes. setRate and clearLogRates open an undo scope for their changes;
 * endImpossibleLogging opens none.
 */
#include "logdata/logger/logger_channel.h"

#include <algorithm>
#include <functional>

#include "framework/base/translate.h"
#include "logdata/logger/record_table.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/log_sources.h"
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

/// Returns a channel's sources, or none if the channel can't be logged.
std::vector<Item> findSources(const Channel* channel) {
    if (!channel || !channel->item()->isValid()) return {};
    LogSources sources = findLogSources(channel->item());
    // If some sources are missing, the others are dropped too, since the channel can't be computed
    // from a part of them.
    return sources.isComplete ? std::move(sources.items) : std::vector<Item>();
}

// Removes the index along with the rate, so that a source that isn't logged doesn't keep one.
void stopLogging(SetupItem& item) {
    item.deleteValue(VID_ABS_RATE);
    item.deleteValue(VID_LOG_INDEX);
}

} // namespace

// A channel that can't be logged is replaced by null. listAll relies on this to skip it.
LoggerChannel::LoggerChannel(Channel* channel) : channel(findSources(channel).empty() ? nullptr : channel) {}

std::vector<LoggerChannel> LoggerChannel::listAll(Setup& setup) {
    const auto channels = setup.findPart<UnifiedChannelModel>();
    if (!channels || !setup.getDisplayType().hasLogging) return {};
    const auto outputs = channels->getChannelFilterModel(FilterWord::Outputs);
    std::vector<LoggerChannel> all;
    for (int row = 0; row < outputs->rowCount(); ++row) {
        if (const LoggerChannel logged(outputs->getChannel(row)); logged) all.push_back(logged);
    }
    return all;
}

uint8_t LoggerChannel::rate() const {
    // The item is checked again, as it may have become invalid since the constructor ran.
    return channel && channel->item()->isValid() ? logRateOf(channel->item()) : notLogged;
}

void LoggerChannel::setRate(uint8_t code) const {
    const std::vector<Item> sources = findSources(channel.get());
    if (sources.empty()) return;
    // The scope is opened only after the check for sources, and covers the changes to all of them.
    const SetupUndoScope scope(channel->getSetup(), quor::translate("Set channel log rate"));
    for (const Item& source : sources) {
        if (code == notLogged)
            stopLogging(*source);
        else
            source->changeValueT<uint8_t>(VID_ABS_RATE, code);
    }
}

bool LoggerChannel::isRecorded(const RecordTable& table) const {
    // One source that is left out is enough to make this false. Without any sources the result is
    // true, because none_of holds for an empty list.
    return table.isComplete() || std::ranges::none_of(findSources(channel.get()), [&](const Item& source) {
               return table.leavesOut(source->storeItem());
           });
}

quor::String LoggerChannel::name() const {
    return channel ? channel->name() : quor::String();
}

quor::String LoggerChannel::storedName() const {
    // The name of the numeric channel comes first. Without such a channel, the name of the channel
    // itself is used, which is empty if there is none.
    const SetupChannel* const number = channel ? channel->firstMatching(ChannelFlag::Numeric) : nullptr;
    return number ? number->name() : name();
}

bool endImpossibleLogging(const Channel& channel) {
    bool wasLogged = false;
    // This calls findLogSources directly, since findSources returns nothing for incomplete
    // channels, and their remaining sources may still have a rate.
    for (const Item& source : findLogSources(channel.item()).items) {
        // Skipping sources without a rate makes the result true only if logging was really ended.
        if (canBeLogged(*source) || !source->hasValue(VID_ABS_RATE)) continue;
        stopLogging(*source);
        wasLogged = true;
    }
    return wasLogged;
}

void clearLogRates(Setup& setup) {
    const SetupUndoScope scope(setup, quor::translate("Clear log setup"));
    // CAN transmit messages are among the channel items, but keep their values.
    for (const Item& channel : getChannelItems(setup))
        if (!isCanTransmitMessage(channel->storeItem())) stopLogging(*channel);
}

std::vector<LoggedChannel> listLogged(std::span<const LoggerChannel> channels) {
    std::vector<LoggedChannel> logged;
    for (const LoggerChannel& channel : channels)
        if (const uint8_t rate = channel.rate(); rate != notLogged) logged.push_back({channel, rate});
    // The highest code, which is the slowest rate, comes first: codes 0, 5, 2 become 5, 2, 0.
    // Channels with equal rates keep their order.
    std::ranges::stable_sort(logged, std::greater(), &LoggedChannel::rate);
    return logged;
}

std::vector<LogRateChoice> logRateChoices() {
    std::vector<LogRateChoice> choices;
    for (uint8_t code = 0; code <= LoggerChannel::slowestRate; ++code)
        choices.push_back({code, rateText(code)});
    // Not logging has a code outside the range of the loop, so it is added separately, as the last
    // choice.
    choices.push_back({LoggerChannel::notLogged, rateText(LoggerChannel::notLogged)});
    return choices;
}
