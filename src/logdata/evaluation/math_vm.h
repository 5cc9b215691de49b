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

/// Runs a prepared program, for up to 64 samples at once. Variables keep their values from run to run, so a
/// machine must only be used for one program. Only one thread may use it at a time.
///
/// Throws MathVMExceptions, and whatever functions and channels throw. The machine can still be used
/// afterwards.
class MathVM {
  public:
    static constexpr size_t deepestStack = 511;

    /// Returns the result of the last statement. Lane i belongs to sample `first` + i of the time base. The
    /// result is valid until the next run.
    const MathValueBlock& run(MathProgram& program, uint64_t first, size_t lanes);
    /// Computes a function that needs no log.
    MathValue callOnce(MathProgram& program, const MathInstruction& call,
                       std::span<const MathValue> arguments);
    /// Sets an input of a script whose inputs aren't channels, for all samples. Index 0 is "$1".
    void setInputVariable(uint64_t index, MathValue number) { inputs[index] = number; }

  private:
    friend class MathCall;
    enum class Reading { Physical, Raw };
    using Variables = std::vector<MathValueBlock>; ///< blocks have no lanes until the variable is assigned
    using LaneLayers = std::array<int64_t, MathValueBlock::mostLanes>;

    void begin(MathProgram& running, uint64_t first, size_t lanes);
    void execute(size_t firstInstruction, size_t endInstruction);
    void step(const MathInstruction& instruction, size_t place);
    void call(const MathInstruction& instruction, size_t place);
    void assign(MathOp op);
    void convertUnits(const MathInstruction& instruction);
    void enterLayer();
    /// Runs instructions for other samples, and calls `look` with the place of their results on the stack.
    /// Restores the machine's state afterwards.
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
    /// Converts a time of the main layer to the lane's layer.
    LogTime timeInLayer(LogTime time, size_t lane);

    MathProgram* program = nullptr;
    uint64_t firstSample = 0;
    size_t laneCount = 1;
    std::vector<std::unique_ptr<MathValueBlock>> stack; ///< pointers, since a block must not move
    size_t depth = 0;
    std::vector<LaneLayers> layers;
    Variables variables;
    std::map<uint64_t, MathValue> inputs;
};

} // namespace qtr
