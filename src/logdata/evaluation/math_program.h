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

/// A script that is compiled for a MathVM, and bound to the logs that it reads. First parse it, then prepare
/// it once, then run it in a MathVM. Only one thread may use it at a time; other threads use clones.
class MathProgram final : public IMathProgramBuilder {
  public:
    /// Without an info, the program knows no functions and no units.
    MathProgram(std::shared_ptr<const MathInfo> info, quor::String script)
        : info(std::move(info)), script(std::move(script)) {}
    /// Returns a copy that reads the same channels, but has no data of earlier runs.
    std::unique_ptr<MathProgram> clone() const {
        return std::unique_ptr<MathProgram>(new MathProgram(*this));
    }

    /// Returns whether the syntax is correct. Unknown names are added to `errors`.
    MathParseResult parse() { return parseMathScript(script, *this); }
    const std::vector<MathParseResult>& errors() const { return nameErrors; }
    /// Returns the channels that the script reads, and the distance channels that it needs. Leaves out those
    /// that don't exist. `owner` is the channel that the script computes; it may be null.
    std::vector<quor::RCPtr<LogChannel>> findChannels(const MathLayers& layers,
                                                      const LogChannel* owner = nullptr) const;
    /// Returns the names of all channels that the script reads, in any layer.
    std::vector<quor::String> namesOfChannels(const LogChannel* owner) const;
    /// Binds the script to its channels, which must have been compiled. Returns false if one of them has
    /// failed. Throws MathVMException for the first of `errors`, and for anything else that makes the script
    /// unusable.
    bool prepare(const MathLayers& layers, const LogChannel* owner = nullptr);

    std::span<const MathInstruction> code() const { return instructions; }
    bool usesLayers() const { return isMultiLayer; }
    bool usesLaps() const { return needs & MathFunction::Laps; }
    bool usesDistance() const { return needs & MathFunction::Distance; }
    bool callsFunction(const quor::String& name) const { return calledFunctions.contains(name); }
    bool hasVariables() const { return !variableNames.empty(); }
    /// Returns how many samples one run can compute. A script with variables computes only one, since
    /// variables keep their values from each sample to the next.
    size_t mostLanes() const { return hasVariables() ? 1 : MathValueBlock::mostLanes; }
    /// True if the script is so expensive that its values should be cached.
    bool needsCache() const { return isExpensive; }
    /// True if the script needs a time base. If it reads no channel that can be the time base, the log's
    /// finest channel is used.
    bool mayNeedTimebase() const { return needs & MathFunction::Timebase; }

    /// The channel whose sample times the script has. Without one, the script has a single sample at time 0.
    MathChannelReader* timebase() { return timebaseReader ? &readers[*timebaseReader] : nullptr; }
    const MathChannelReader* timebase() const { return timebaseReader ? &readers[*timebaseReader] : nullptr; }
    uint64_t timebaseSampleCount() { return timebase() ? timebase()->sampleCount() : 1; }
    LogTime timebaseTimeOf(uint64_t index);
    /// Returns the time base's `MathChannelReader::rateHz`, or -1 without a time base.
    double timebaseRate() { return timebase() ? timebase()->rateHz() : -1; }

    /// Deletes the data of function calls, and the samples that were read.
    void resetRunState();

    // For the machine.

    /// Returns a layer. The main layer has the index 0. Throws MathVMException if there is no such layer.
    MathLayerState& layer(int64_t index);
    bool areLayersAlignedByDistance() const { return alignsByDistance; }
    MathChannelReader& reader(size_t index) { return readers[index]; }
    MathChannelReader& channelReader(const MathLayerState& layer, size_t name) {
        return readers[layer.readers[name].value()];
    }
    /// Returns the scalings of a unit conversion, one for each layer.
    std::span<const quor::units::UnitScaling> conversion(size_t index) const { return conversions[index]; }
    /// Returns the name of a script variable or an input, as it is written in the script.
    quor::String variableName(MathValue reference) const;
    /// Returns the data of the call at this instruction. The reference is valid until `resetRunState`.
    CallState& callState(size_t instruction) { return runState.calls[instruction]; }
    /// The results that the script itself reads by `prev()`.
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

    // The steps of `prepare`.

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
    unsigned needs = MathFunction::Nothing; ///< what all its functions need
    bool isMultiLayer = false, alignsByDistance = false, isExpensive = false;

    std::vector<MathLayerState> layerStates;
    std::deque<MathChannelReader> readers;
    std::optional<size_t> timebaseReader;
    std::vector<std::vector<quor::units::UnitScaling>> conversions;
    RunState runState;
};

[[noreturn]] void throwRecursiveReference(const quor::String& channelName);

} // namespace qtr
