#pragma once

#include "logdata/evaluation/math_channel_evaluator.h"
#include "logdata/evaluation/math_layer.h"

namespace qtr {

/// A channel that a script computes from others, with one sample for each of the channel that paces it. After
/// any change it has no samples until it is compiled; the host hears when that is due.
///
/// A failure to compile that isn't one of syntax has the offset -1; one without a message is that of a
/// channel that it reads.
class MathChannel final : public LogChannel {
  public:
    /// It takes a copy of the definition. The source may be null.
    MathChannel(const LogChannelInfo& definition, ILogDataSource* source);
    ~MathChannel() override;

    quor::String script() const { return info()->script; }
    void setScript(const quor::String& text);
    /// Takes over what a user can change, and answers whether anything was different.
    bool updateDefinition(const LogChannelInfo& definition);

    std::unique_ptr<ChannelCompilation> beginCompilation() override;
    void followList() override;
    bool isSound() const override { return mathsState().status.ok; }
    bool isComputedByReaders() const override { return !isCached; }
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
    /// For the name of a function.
    bool onChannelNameChanged(const quor::String& name) override;
    bool onLapsChanged() override;
    bool onDistanceChanged() override;

  private:
    class Compilation;
    /// A channel that its script names, and what the log has of that name; null for none.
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
    const LogChannel* finestChannel = nullptr; ///< of the log, if the script may be paced by it
    MathLayers layers;
    std::shared_ptr<const MathInfo> context;
    bool waitsForContext = true;
    std::atomic<bool> isCached = true;
};

} // namespace qtr
