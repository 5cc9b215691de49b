#pragma once

#include "logdata/channels/log_channel.h"

namespace qtr {

class LogDataSource;

/// Shows the samples of the maths channel that its info is derived from. It has none while the data source
/// lacks that channel.
class DerivedMathChannel final : public LogChannel {
  public:
    DerivedMathChannel(LogDataSource& source, const LogChannelInfoPtr& info);

    size_t readSamples(SampleBlock& block, uint64_t first) override;
    std::optional<uint64_t> findSample(LogTime time) override;
    LogTime sampleTime(uint64_t index) override;
    LogTime endTime() override;
    bool hasData() const override;
    bool isCalculated() const override { return true; }
    /// Takes rate, sample count and range of its source.
    bool onChannelChanged(LogChannel& other) override;

  private:
    std::vector<quor::RCPtr<LogChannel>> directDependencies() const override;
    quor::RCPtr<LogChannel> mathsChannel() const;

    const quor::Uuid mathsId;
};

} // namespace qtr
