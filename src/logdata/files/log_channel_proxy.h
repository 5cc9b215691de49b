#pragma once

#include "logdata/channels/log_channel.h"

namespace qtr {

class MathChannel;

/// Stands for a channel that can be zeroed. Where the log has "~Z:" and that channel's name, its samples are
/// those of a maths channel that subtracts the one from the other: the override.
class LogChannelProxy final : public LogChannel {
  public:
    explicit LogChannelProxy(const quor::RCPtr<LogChannel>& proxied);
    ~LogChannelProxy() override;

    /// The override, or else the channel itself.
    quor::RCPtr<LogChannel> target() const;
    /// Makes, replaces or drops the override, and answers whether it is another one. That has to be compiled.
    bool refreshOverride();

    /// None for a block that was laid out for an earlier target.
    size_t readSamples(SampleBlock& block, uint64_t first) override;
    std::optional<uint64_t> findSample(LogTime time) override { return target()->findSample(time); }
    LogTime sampleTime(uint64_t index) override { return target()->sampleTime(index); }
    LogTime endTime() override { return proxied->endTime(); }
    bool hasData() const override { return proxied->hasData(); }
    bool isCalculated() const override { return proxied->isCalculated(); }
    bool isComputedByReaders() const override { return target()->isComputedByReaders(); }
    bool loadCache() override { return target() == proxied && loadCacheOf(*proxied); }
    /// Refreshes the override, and takes what it tells of its samples.
    std::unique_ptr<ChannelCompilation> beginCompilation() override;
    void followList() override;
    void notifyChanged() override;

  private:
    class Compilation;

    /// Changes with the settings of both.
    std::pair<int, int> versions() const { return {infoVersion(), proxied->infoVersion()}; }
    quor::String overrideScript() const;
    quor::String presentScript() const;
    quor::RCPtr<MathChannel> makeOverride(const quor::String& script, ILogDataSource& log) const;
    void rebuildInfo();

    const quor::RCPtr<LogChannel> proxied;
    quor::RCPtr<MathChannel> zeroed;
};

} // namespace qtr
