#pragma once

#include <deque>
#include <map>
#include <memory>
#include <set>
#include <vector>

#include "logdata/evaluation/call_state.h"
#include "logdata/evaluation/math_instruction.h"
#include "logdata/evaluation/math_layer.h"
#include "maths/math_parser.h"

namespace qtr {

/// A script, compiled for a MathVM and bound to the logs that it reads: parse it, prepare it once, and run
/// it. One thread uses it at a time; others take clones.
class MathProgram final : public IMathProgramBuilder {
  public:
    /// Without an info it knows no functions and no units.
    MathProgram(std::shared_ptr<const MathInfo> info, quor::String script)
        : info(std::move(info)), script(std::move(script)) {}
    /// It reads the same channels, and remembers nothing of earlier runs.
    std::unique_ptr<MathProgram> clone() const {
        return std::unique_ptr<MathProgram>(new MathProgram(*this));
    }

    /// Tells of the syntax. Names that are unknown go into `errors`.
    MathParseResult parse() { return parseMathScript(script, *this); }
    const std::vector<MathParseResult>& errors() const { return nameErrors; }
    /// Those that preparing it reads, as far as there are any, with those that tell distance. The owner,
    /// which may be null, is the channel that it computes.
    std::vector<quor::RCPtr<LogChannel>> findChannels(const MathLayers& layers,
                                                      const LogChannel* owner = nullptr) const;
    /// By which the main layer's are found.
    std::vector<quor::String> namesOfChannels(const LogChannel* owner) const;
    /// Answers whether the channels that it names are sound; they have to be compiled before. Throws
    /// MathVMException for the first of `errors`, and for all else that keeps it from running.
    bool prepare(const MathLayers& layers, const LogChannel* owner = nullptr);

    std::span<const MathInstruction> code() const { return instructions; }
    bool usesLayers() const { return isMultiLayer; }
    bool usesLaps() const { return needs & MathFunction::Laps; }
    bool usesDistance() const { return needs & MathFunction::Distance; }
    bool callsFunction(const quor::String& name) const { return calledFunctions.contains(name); }
    bool hasVariables() const { return !variableNames.empty(); }
    /// In one run. Variables live on from each sample to the next.
    size_t mostLanes() const { return hasVariables() ? 1 : MathValueBlock::mostLanes; }
    /// Whether its values are worth keeping.
    bool needsCache() const { return isExpensive; }
    /// Whether the finest channel of the log paces it, unless others do.
    bool mayNeedTimebase() const { return needs & MathFunction::Timebase; }

    /// What paces it: it has one sample for each of that channel. Without one, it has a single sample at 0.
    MathChannelReader* timebase() { return timebaseReader ? &readers[*timebaseReader] : nullptr; }
    const MathChannelReader* timebase() const { return timebaseReader ? &readers[*timebaseReader] : nullptr; }
    uint64_t timebaseSampleCount() { return timebase() ? timebase()->sampleCount() : 1; }
    LogTime timebaseTimeOf(uint64_t index);
    /// As `MathChannelReader::rateHz`; -1 without one.
    double timebaseRate() { return timebase() ? timebase()->rateHz() : -1; }

    /// Forgets what calls remember, and the samples that were read.
    void resetRunState();

    // For the machine.

    /// From 0 on. Throws MathVMException for one that there isn't.
    MathLayerState& layer(int64_t index);
    bool areLayersAlignedByDistance() const { return alignsByDistance; }
    MathChannelReader& reader(size_t index) { return readers[index]; }
    MathChannelReader& channelReader(const MathLayerState& layer, size_t name) {
        return readers[layer.readers[name].value()];
    }
    /// One for each layer.
    std::span<const quor::units::UnitScaling> conversion(size_t index) const { return conversions[index]; }
    /// Of a script variable or an input, as it was written.
    quor::String variableName(MathValue reference) const;
    /// It stays where it is until `resetRunState`.
    CallState& callState(size_t instruction) { return runState.calls[instruction]; }
    /// What the whole script gives, as far as it has asked for that itself.
    ValueSequence& ownValues() { return runState.ownValues; }

    void emitOperator(MathOp op) override;
    void emitInteger(int64_t value) override { instructions.push_back(MathInstruction::push(value)); }
    void emitUnsigned(uint64_t value) override { instructions.push_back(MathInstruction::push(value)); }
    void emitReal(double value) override { instructions.push_back(MathInstruction::push(value)); }
    void emitChannel(const quor::String& name, ScriptRange place) override;
    void emitUnits(const quor::String& units, ScriptRange place) override;
    void emitVariable(const quor::String& name, ScriptRange place) override;
    void emitInputVariable(uint64_t index, ScriptRange place) override;
    void emitCall(const quor::String& name, int argumentCount, ScriptRange place) override;
    void emitConstant(const quor::String& name, ScriptRange place) override;

  private:
    struct RunState {
        RunState() = default;
        RunState(const RunState&) {}
        std::map<size_t, CallState> calls;
        ValueSequence ownValues;
    };

    MathProgram(const MathProgram&) = default;
    void emitError(const quor::String& message, ScriptRange place);
    MathValue nameChannel(const quor::String& name);
    const quor::units::Unit* findUnit(const quor::String& text) const;

    // The steps of preparing it.

    bool bindChannels(const LogChannel* owner);
    bool bindOtherLayers(const LogChannel* owner);
    bool bindName(size_t layerIndex, size_t name, const LogChannel* owner);
    size_t readerOf(const quor::RCPtr<LogChannel>& channel);
    void offerTimebase(size_t reader);
    void alignLayers();
    void chooseTimebase(const LogChannel* owner);
    quor::RCPtr<LogChannel> makeResampledTimebase(const LogChannel* owner);
    void resolveUnits();
    void link();

    std::shared_ptr<const MathInfo> info;
    quor::String script;
    std::vector<MathInstruction> instructions;
    std::vector<MathParseResult> nameErrors;
    std::vector<quor::String> channelNames, variableNames, unitTexts;
    std::map<uint64_t, quor::String> inputTexts;
    std::set<quor::String> calledFunctions;
    unsigned needs = MathFunction::Nothing; ///< of all its functions
    bool isMultiLayer = false, alignsByDistance = false, isExpensive = false;

    std::vector<MathLayerState> layerStates;
    std::deque<MathChannelReader> readers;
    std::optional<size_t> timebaseReader;
    std::vector<std::vector<quor::units::UnitScaling>> conversions;
    RunState runState;
};

[[noreturn]] void throwRecursiveReference(const quor::String& channelName);

} // namespace qtr
