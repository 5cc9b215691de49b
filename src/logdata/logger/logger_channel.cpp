#include "logdata/logger/logger_channel.h"

#include <algorithm>
#include <functional>
#include <unordered_set>

#include "framework/base/translate.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/rate_code.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/ids.h"

using quor::RCPtr;

namespace {

/// The inputs from which a reader of the log can compute the channel.
std::vector<RCPtr<SetupItem>> loggedInputsOf(const SetupItem& channel) {
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    const uint16_t tid = sensor ? sensor->getTid() : 0;
    const bool isScaled =
        tid == TID_SCALAR || tid == TID_FUNCTION || tid == TID_BIT_STRING || tid == TID_BITMASK;
    const uint16_t last = tid == TID_MATHS ? RID_LAST_INPUT : isScaled ? RID_INPUT : 0;
    std::vector<RCPtr<SetupItem>> inputs;
    for (uint16_t number = RID_INPUT; number <= last && channel.getReference(number); ++number)
        inputs.push_back(channel.getReference(number));
    return inputs;
}

} // namespace

LoggerChannel::LoggerChannel(Channel* channel) : channel(channel) {
    if (sources().empty()) this->channel = nullptr;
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

std::vector<RCPtr<SetupItem>> LoggerChannel::sources() const {
    if (!channel || !channel->item()->isValid()) return {};
    std::vector<RCPtr<SetupItem>> found;
    std::vector<RCPtr<SetupItem>> met{channel->item()};
    std::unordered_set<RCPtr<SetupItem>> known{channel->item()};
    for (size_t next = 0; next < met.size(); ++next) {
        if (isInputSourceTid(met[next]->getTid())) {
            found.push_back(met[next]);
            continue;
        }
        const std::vector<RCPtr<SetupItem>> inputs = loggedInputsOf(*met[next]);
        if (inputs.empty()) return {};
        for (const RCPtr<SetupItem>& input : inputs)
            if (known.insert(input).second) met.push_back(input);
    }
    return found;
}

uint8_t LoggerChannel::rate() const {
    const std::vector<RCPtr<SetupItem>> all = sources();
    uint8_t slowest = all.empty() ? notLogged : 0;
    for (const RCPtr<SetupItem>& source : all)
        slowest = std::max(slowest, source->getValueOr<uint8_t>(VID_ABS_RATE, notLogged));
    return slowest;
}

void LoggerChannel::setRate(uint8_t code) const {
    const std::vector<RCPtr<SetupItem>> all = sources();
    if (all.empty()) return;
    const SetupUndoScope scope(channel->getSetup(), quor::translate("Set channel log rate"));
    for (const RCPtr<SetupItem>& source : all) {
        if (code == notLogged) {
            source->deleteValue(VID_ABS_RATE);
            source->deleteValue(VID_LOG_INDEX);
        } else {
            source->changeValueT<uint8_t>(VID_ABS_RATE, code);
        }
    }
}

quor::String LoggerChannel::name() const {
    return channel ? channel->name() : quor::String();
}

quor::String LoggerChannel::storedName() const {
    const SetupChannel* const number = channel ? channel->firstMatching(ChannelFlag::Numeric) : nullptr;
    return number ? number->name() : name();
}

std::vector<LoggedChannel> listLogged(std::span<const LoggerChannel> channels) {
    std::vector<LoggedChannel> logged;
    for (const LoggerChannel& channel : channels)
        if (const uint8_t rate = channel.rate(); rate != LoggerChannel::notLogged)
            logged.push_back({channel, rate});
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
