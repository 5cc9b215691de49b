#pragma once

#include "logdata/channels/log_channel.h"

namespace qtr {

class LogDataSource;

/// A channel with the samples of the maths channel that its info is derived from. It has no samples if the
/// data source lacks that maths channel.
class DerivedMathChannel final : public LogChannel {
  public:
    DerivedMathChannel(LogDataSource& source, const LogChannelInfoPtr& info);

    size_t readSamples(SampleBlock& block, uint64_t first) override;
    std::optional<uint64_t> findSample(LogTime time) override;
    LogTime sampleTime(uint64_t index) override;
    LogTime endTime() override;
    bool hasData() const override;
    bool isCalculated() const override { return true; }
    bool isComputedByReaders() const override;
    /// Compiling copies the rate, number of samples and range of the maths channel.
    std::unique_ptr<ChannelCompilation> beginCompilation() override;
    void followList() override;

  private:
    class Compilation;

    quor::RCPtr<LogChannel> mathsChannel() const;

    const quor::Uuid mathsId;
    std::atomic<const LogChannel*> followed = nullptr;
};

} // namespace qtr
