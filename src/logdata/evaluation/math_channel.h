#pragma once

#include <map>

#include "logdata/evaluation/math_channel_evaluator.h"
#include "logdata/evaluation/math_layer.h"

namespace qtr {

/// A channel that a script computes from others, with one sample for each of the channel that paces it. After
/// any change it has no samples until somebody calls `compile`; the host hears when that is due.
class MathChannel final : public LogChannel {
  public:
    /// It takes a copy of the definition. The source may be null.
    MathChannel(const LogChannelInfo& definition, ILogDataSource* source);
    ~MathChannel() override;

    quor::String script() const { return info()->script; }
    void setScript(const quor::String& text);
    /// Takes over what a user can change, and answers whether anything was different.
    bool updateDefinition(const LogChannelInfo& definition);

    /// Also compiles the channels that it reads. A failure that isn't one of syntax has the offset -1; one
    /// without a message is that of such a channel.
    MathParseResult compile() override;
    bool needsCompile() const override;
    int compiledGeneration() const override;
    /// With what failed while samples were computed. That lasts until it is compiled again.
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
    bool onChannelChanged(LogChannel& other) override;
    /// For the name of a function.
    bool onChannelNameChanged(const quor::String& name) override;
    bool onLapsChanged() override;
    bool onDistanceChanged() override;
    void notifyHostChannelsChanged() override;

  private:
    struct Compilation;

    std::vector<quor::RCPtr<LogChannel>> directDependencies() const override;
    MathChannelEvaluator& evaluatorInOrder();
    std::unique_ptr<Compilation> beginCompilation();
    void build(Compilation& compilation);
    /// False when it was made of settings that are old by now.
    bool publish(const Compilation& compilation);
    void setEvaluationError(const std::exception& error);
    void takeContext(std::shared_ptr<const MathInfo> next, bool firstOneCounts);
    void invalidate();
    void invalidateAndNotify();
    void tellOtherChannels();

    MathChannelEvaluator evaluator;
    MathsState state;
    int requested = 1, compiled = 0; ///< generations of the settings
    std::map<std::thread::id, int> compilingThreads;
    std::vector<quor::RCPtr<LogChannel>> dependencies;
    MathLayers layers;
    std::shared_ptr<const MathInfo> context;
    bool waitsForContext = true;
};

} // namespace qtr
