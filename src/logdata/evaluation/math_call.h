#pragma once

#include <functional>
#include <vector>

#include "logdata/evaluation/math_program.h"
#include "logdata/evaluation/math_vm.h"

namespace qtr {

/// What a function sees of the machine while it is computed. Its result takes the place of its first
/// argument.
class MathCall {
  public:
    MathCall(MathVM& machine, const MathInstruction& instruction, size_t place, size_t base)
        : machine(machine), instruction(instruction), place(place), base(base) {}

    const MathFunction& function() const { return *instruction.function; }
    size_t argumentCount() const { return instruction.argumentCount; }
    size_t lanes() const { return machine.laneCount; }

    /// As it was left, references included.
    MathValueBlock& argument(size_t index) const { return *machine.stack[base + index]; }
    // These resolve and convert an argument where it stands.
    MathValueBlock& values(size_t index) const { return machine.resolve(argument(index)); }
    MathValueBlock& reals(size_t index) const { return values(index).castF64(); }
    MathValueBlock& integers(size_t index) const { return values(index).castInt(); }
    MathValueBlock& unsigneds(size_t index) const { return values(index).castUInt(); }
    MathValueBlock& truths(size_t index) const { return values(index).castBool(); }
    /// Channels give their raw integers.
    MathValueBlock& raws(size_t index) const {
        return machine.resolve(argument(index), MathVM::Reading::Raw).castRaw();
    }
    /// The channel that a lane refers to. Throws MathVMInvalidArgument for anything else.
    MathChannelReader& channelOf(size_t index, size_t lane) const;

    /// As `MathValueBlock::generate`.
    template <class Function>
    void give(Function valueOf) const {
        argument(0).generate(valueOf);
    }

    MathProgram& program() const { return *machine.program; }
    CallState& state() const { return program().callState(place); }
    /// Indexes of the time base.
    uint64_t sampleOf(size_t lane) const { return machine.firstSample + lane; }
    uint64_t sampleCount() const { return program().timebaseSampleCount(); }
    LogTime timeOfSample(uint64_t index) const { return program().timebaseTimeOf(index); }
    LogTime time(size_t lane) const { return timeOfSample(sampleOf(lane)); }

    size_t layerIndex(size_t lane) const { return size_t(machine.layerIndexOf(lane)); }
    MathLayerState& layer(size_t lane) const { return machine.layerOf(lane); }
    LogTime timeInLayer(size_t lane) const { return machine.timeInLayer(time(lane), lane); }
    /// That of any sample, in a lane's layer.
    LogTime timeInLayer(size_t lane, uint64_t index) const {
        return machine.timeInLayer(timeOfSample(index), lane);
    }
    /// Whether a lap of its layer has begun since the sample before.
    bool isLapStart(size_t lane) const;

    /// Shows the function the same call at other samples, some at a time, in a lane's layer. Variables, the
    /// position and the stack are untouched afterwards. Only for functions that need `MathFunction::Order`.
    void visit(uint64_t first, uint64_t end, const std::function<void(MathCall& there)>& look,
               size_t lane = 0) const;
    /// The first argument at these samples. Each is computed once, and what the lanes hold is taken.
    std::vector<double> lookAround(uint64_t first, uint64_t end) const;
    /// What the whole script gives at a sample.
    double ownValueAt(uint64_t index) const;

  private:
    MathVM& machine;
    const MathInstruction& instruction;
    const size_t place; ///< of the instruction
    const size_t base;  ///< of the first argument on the stack
};

} // namespace qtr
