#pragma once

#include "logdata/channels/log_channel.h"

namespace qtr {

class MathChannel;

/// Stands for a channel that can be zeroed. Its zero is recorded in a channel of the same name with "~Z:" in
/// front. If the log has that channel, and zeroing is wanted, the proxy has the samples of a maths channel
/// that subtracts the zero. This maths channel is called the override.
class LogChannelProxy final : public LogChannel {
  public:
    explicit LogChannelProxy(const quor::RCPtr<LogChannel>& proxied);
    ~LogChannelProxy() override;

    /// Returns the override or, without one, the channel that the proxy stands for.
    quor::RCPtr<LogChannel> target() const;
    /// Makes, replaces or removes the override, if that is needed. Returns true if it has changed. A new
    /// override isn't compiled yet.
    bool refreshOverride();

    /// Returns 0 for a block that has the layout of an earlier target.
    size_t readSamples(SampleBlock& block, uint64_t first) override;
    std::optional<uint64_t> findSample(LogTime time) override { return target()->findSample(time); }
    LogTime sampleTime(uint64_t index) override { return target()->sampleTime(index); }
    LogTime endTime() override { return proxied->endTime(); }
    bool hasData() const override { return proxied->hasData(); }
    bool isCalculated() const override { return proxied->isCalculated(); }
    bool isComputedByReaders() const override { return target()->isComputedByReaders(); }
    bool loadCache() override { return target() == proxied && loadCacheOf(*proxied); }
    /// Refreshes the override. Compiling then copies the description of the target's samples.
    std::unique_ptr<ChannelCompilation> beginCompilation() override;
    void followList() override;
    void notifyChanged() override;

  private:
    class Compilation;

    /// Returns a pair that changes with the settings of the proxy or of its channel.
    std::pair<int, int> versions() const { return {infoVersion(), proxied->infoVersion()}; }
    quor::String overrideScript() const;
    quor::String presentScript() const;
    quor::RCPtr<MathChannel> makeOverride(const quor::String& script, ILogDataSource& log) const;
    void rebuildInfo();

    const quor::RCPtr<LogChannel> proxied;
    quor::RCPtr<MathChannel> zeroed;
};

} // namespace qtr
