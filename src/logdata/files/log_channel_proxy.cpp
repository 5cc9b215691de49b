/*
 * Passes on the samples of either a recorded channel or a maths channel that subtracts its zero.
 * `overrideScript` derives the wanted script from the current settings, and `refreshOverride`
 * exchanges the maths channel if its script differs. This happens when a compilation begins, and
 * its `finish` then copies the description of the new target. `followList` and `notifyChanged`
 * only invalidate the links, so that a later compilation does the work. `zeroed` may be exchanged
 * while other threads read, so `target` and `presentScript` take the lock.
 */
#include "logdata/files/log_channel_proxy.h"

#include "logdata/channels/channel_compilation.h"
#include "logdata/evaluation/math_channel.h"
#include "logdata/files/log_data_source.h"
#include "maths/setup_script.h"

namespace qtr {

namespace {

LogChannelInfoPtr proxyInfoOf(const LogChannel& channel) {
    const std::shared_ptr<LogChannelInfo> info = channel.info()->copyForChange();
    info->isProxy = true;
    return info;
}

} // namespace

LogChannelProxy::LogChannelProxy(const quor::RCPtr<LogChannel>& proxied)
    : LogChannel(proxyInfoOf(*proxied), proxied->dataSource()), proxied(proxied) {
    links.beginOutOfDate();
}

LogChannelProxy::~LogChannelProxy() = default;

// The returned pointer shares ownership, so the caller can go on using the channel after the
// override has been exchanged.
quor::RCPtr<LogChannel> LogChannelProxy::target() const {
    const Lock lock(*this);
    return zeroed ? quor::RCPtr<LogChannel>(zeroed) : proxied;
}

size_t LogChannelProxy::readSamples(SampleBlock& block, uint64_t first) {
    // The target is fetched once, so that the check of the type and the reading apply to the same
    // channel.
    const quor::RCPtr<LogChannel> channel = target();
    return block.layout.declaredType == channel->info()->layout.rawType ? channel->readSamples(block, first)
                                                                        : 0;
}

class LogChannelProxy::Compilation final : public ChannelCompilation {
  public:
    explicit Compilation(LogChannelProxy& channel) : channel(channel) {
        // The override is refreshed before the sources are listed, so that a new one is among them
        // and not the one it replaces.
        channel.withdrawLimits();
        channel.refreshOverride();
        // The proxied channel is always a source, since a change of its settings may change the override.
        sources = {channel.target()};
        if (sources[0] != channel.proxied) sources.push_back(channel.proxied);
    }

    void finish(int changes, bool) override {
        // For a new proxy, `rebuildInfo` would only lose the range that the user has set.
        const bool isAsMade = channel.links.generation() == 0 && channel.target() == channel.proxied;
        if (!isAsMade) channel.rebuildInfo();
        // If `settle` returns false, this result is neither announced nor used for new limits.
        if (!channel.links.settle(changes)) return;
        channel.notifyCompiled();
        channel.queueLimits();
    }

  private:
    LogChannelProxy& channel;
};

std::unique_ptr<ChannelCompilation> LogChannelProxy::beginCompilation() {
    return std::make_unique<Compilation>(*this);
}

// The zero channel may have been added to the log or removed from it, which changes the wanted
// script. If a compilation is due anyway, it will compare the scripts itself.
void LogChannelProxy::followList() {
    if (!needsCompile() && overrideScript() != presentScript()) links.invalidate();
}

void LogChannelProxy::notifyChanged() {
    links.invalidate();
    LogChannel::notifyChanged();
}

// Returns an empty script if no override is wanted or possible. Otherwise a channel "Oil" has its
// zero in "~Z:Oil": a sample of 5 with a zero of 2 gives 3, and where the zero isn't valid, 0 is
// subtracted and the sample stays 5.
quor::String LogChannelProxy::overrideScript() const {
    const LogChannelInfoPtr own = info(), recorded = proxied->info();
    const ILogDataSource* const log = dataSource();
    const quor::String zeroName = "~Z:" + recorded->name;
    if (!own->allowsZeroing || !own->wantsZeroing || !recorded->allowsZeroing ||
        recorded->zeroTriggerIndex < 0 || !log || !log->findChannel(zeroName))
        return {};
    const quor::String zero = quoteChannelName(zeroName);
    return quoteChannelName(proxied->idText()) + " - if (is_valid(" + zero + ")," + zero + ",0)";
}

quor::String LogChannelProxy::presentScript() const {
    const Lock lock(*this);
    return zeroed ? zeroed->script() : quor::String();
}

// The new channel is already in the log when this returns, so the caller has to remove it if it
// isn't used.
quor::RCPtr<MathChannel> LogChannelProxy::makeOverride(const quor::String& script,
                                                       ILogDataSource& log) const {
    LogChannelInfo definition;
    definition.name = idTextOf(definition.guid);
    definition.isVisible = false;
    definition.script = script;
    const quor::RCPtr channel = new MathChannel(definition, &log);
    log.addChannel(channel);
    channel->refreshMathsContext();
    return channel;
}

bool LogChannelProxy::refreshOverride() {
    ILogDataSource* const log = dataSource();
    for (bool isExchanged = false; !isExchanged;) {
        // The versions are read before the script. If they are still the same under the lock, the
        // script fits the settings. If not, the new channel is discarded and the loop starts
        // again.
        const std::pair<int, int> key = versions();
        const quor::String script = overrideScript();
        if (!log || script == presentScript()) return false;
        quor::RCPtr<MathChannel> channel = script.empty() ? nullptr : makeOverride(script, *log);
        {
            const Lock lock(*this);
            isExchanged = key == versions(); // otherwise the script may be from old settings
            if (isExchanged) {
                std::swap(zeroed, channel);
                rebuildInfo();
            }
        }
        // After an exchange, `channel` is the former override, otherwise the new one that wasn't
        // used. Either has to leave the log.
        if (channel) log->removeChannel(channel);
    }
    return true;
}

void LogChannelProxy::rebuildInfo() {
    changeInfo([this](LogChannelInfo& copy) {
        const LogChannelInfoPtr shown = target()->info();
        copy.layout = shown->layout;
        copy.hasRawLayout = shown->hasRawLayout;
        copy.hasOwnData = shown->hasOwnData;
        copy.ownRate = shown->ownRate;
        copy.sampleCount = shown->sampleCount;
        // The ranges belong to the samples of the former target, so they are cleared and not
        // copied. An override gets no sensor, since its samples are computed.
        copy.minimum = copy.maximum = 0;
        copy.limits.range = copy.dataRange = {};
        copy.setSensor(zeroed ? nullptr : shown->sensor());
    });
}

} // namespace qtr
