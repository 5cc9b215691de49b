#pragma once

#include "logdata/evaluation/math_channel_evaluator.h"
#include "logdata/evaluation/math_layer.h"

namespace qtr {

/// A channel that a script computes from others. One of them is usually its time base: the channel has a
/// sample for each sample of the time base. While the channel is out of date, it has no samples. The host is
/// notified when compiling is needed.
///
/// When compiling fails, the error has the place of the syntax mistake, or else the offset -1. If a channel
/// that the script reads has failed, the error has no message.
class MathChannel final : public LogChannel {
  public:
    /// Copies the definition. The source may be null.
    MathChannel(const LogChannelInfo& definition, ILogDataSource* source);
    ~MathChannel() override;

    quor::String script() const { return info()->script; }
    void setScript(const quor::String& text);
    /// Copies the settings that a user can change. Returns true if any of them were different.
    bool updateDefinition(const LogChannelInfo& definition);

    std::unique_ptr<ChannelCompilation> beginCompilation() override;
    void followList() override;
    bool isSound() const override { return mathsState().status.ok; }
    bool isComputedByReaders() const override { return !isCached; }
    /// Includes errors that have occurred while samples were computed.
    MathsState mathsState() const override;

    size_t readSamples(SampleBlock& block, uint64_t first) override {
        return evaluatorInOrder().read(block, first);
    }
    std::optional<uint64_t> findSample(LogTime time) override;
    LogTime sampleTime(uint64_t index) override;
    LogTime endTime() override;
    bool hasData() const override { return !needsCompile() && LogChannel::hasData(); }
    bool isCalculated() const override { return true; }

    void setMathsContext(std::shared_ptr<const MathInfo> next) override {
        takeContext(std::move(next), false);
    }
    void refreshMathsContext() override;
    void setLayers(const MathLayers& next) override;
    void releaseEvaluation() override { evaluatorInOrder().releaseEvaluation(); }
    void resetEvaluation() override;
    bool onChannelNameChanged(const quor::String& functionName) override;
    bool onLapsChanged() override;
    bool onDistanceChanged() override;

  private:
    class Compilation;
    /// A channel name in the script, and the log's channel of that name; null if there is none.
    struct NamedChannel {
        quor::String name;
        const LogChannel* found;
    };

    MathChannelEvaluator& evaluatorInOrder();
    void setEvaluationError(const std::exception& error, const MathChannelEvaluator::Script& script);
    void takeContext(std::shared_ptr<const MathInfo> next, bool firstOneCounts);
    void invalidate();

    MathChannelEvaluator evaluator;
    MathsState state;
    std::vector<NamedChannel> names;
    const LogChannel* finestChannel = nullptr; ///< the log's finest channel, if it may be the time base
    MathLayers layers;
    std::shared_ptr<const MathInfo> context;
    bool waitsForContext = true;
    std::atomic<bool> isCached = true;
};

} // namespace qtr
