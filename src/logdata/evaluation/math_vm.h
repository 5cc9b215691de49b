#pragma once

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <vector>

#include "logdata/channels/time_span.h"
#include "logdata/evaluation/math_instruction.h"

namespace qtr {

class MathChannelReader;
class MathProgram;
struct MathLayerState;

/// Runs prepared programs, for up to 64 samples at once. Its variables live on from run to run, so a machine
/// serves one program. One thread uses it at a time.
///
/// Failures are MathVMExceptions, or what functions and channels throw. They leave it ready for the next run.
class MathVM {
  public:
    static constexpr size_t deepestStack = 511;

    /// Lane i of the result belongs to the time base's sample `first` + i. It is that of the last statement,
    /// and stays until the next run.
    const MathValueBlock& run(MathProgram& program, uint64_t first, size_t lanes);
    /// The value of a function that needs nothing of a log.
    MathValue callOnce(MathProgram& program, const MathInstruction& call,
                       std::span<const MathValue> arguments);
    /// For all samples of a script whose inputs are no channel; 0 is "$1".
    void setInputVariable(uint64_t index, MathValue number) { inputs[index] = number; }

  private:
    friend class MathCall;
    enum class Reading { Physical, Raw };
    using Variables = std::vector<MathValueBlock>; ///< without lanes until they are assigned
    using LaneLayers = std::array<int64_t, MathValueBlock::mostLanes>;

    void begin(MathProgram& running, uint64_t first, size_t lanes);
    void execute(size_t firstInstruction, size_t endInstruction);
    void step(const MathInstruction& instruction, size_t place);
    void call(const MathInstruction& instruction, size_t place);
    void assign(MathOp op);
    void convertUnits(const MathInstruction& instruction);
    void enterLayer();
    /// Runs instructions for other samples, and looks at what they have left from this depth on. Afterwards
    /// all is as it was, also when that throws.
    void visit(size_t firstInstruction, size_t endInstruction, uint64_t first, size_t lanes, int64_t layer,
               const std::function<void(size_t depth)>& look);

    MathValueBlock& push(MathValue value);
    MathValueBlock& top(size_t fromTop = 0) { return *stack[depth - 1 - fromTop]; }
    MathValueBlock& resolve(MathValueBlock& block, Reading reading = Reading::Physical);
    MathValue valueOf(MathValue reference, size_t lane, Reading reading);
    MathValue sampleOf(MathValue channel, size_t lane, Reading reading);
    bool isInStep(MathChannelReader& reader);
    void readInStep(MathChannelReader& reader, MathValueBlock& block);

    int64_t layerIndexOf(size_t lane) const { return layers.empty() ? 0 : layers.back()[lane]; }
    MathLayerState& layerOf(size_t lane);
    MathChannelReader& readerOf(MathValue channel, size_t lane);
    /// What a time of the main layer is in a lane's.
    LogTime timeInLayer(LogTime time, size_t lane);

    MathProgram* program = nullptr;
    uint64_t firstSample = 0;
    size_t laneCount = 1;
    std::vector<std::unique_ptr<MathValueBlock>> stack; ///< blocks stay where they are
    size_t depth = 0;
    std::vector<LaneLayers> layers;
    Variables variables;
    std::map<uint64_t, MathValue> inputs;
};

} // namespace qtr
