#pragma once

#include <functional>
#include <vector>

#include "logdata/evaluation/math_program.h"
#include "logdata/evaluation/math_vm.h"

namespace qtr {

/// Gives a function access to its arguments and to the machine that runs it. The function's result replaces
/// its first argument.
class MathCall {
  public:
    MathCall(MathVM& machine, const MathInstruction& instruction, size_t place, size_t base)
        : machine(machine), instruction(instruction), place(place), base(base) {}

    const MathFunction& function() const { return *instruction.function; }
    size_t argumentCount() const { return instruction.argumentCount; }
    size_t lanes() const { return machine.laneCount; }

    /// Returns an argument as it is. It may refer to channels or variables.
    MathValueBlock& argument(size_t index) const { return *machine.stack[base + index]; }
    // These replace references in an argument by their values, and then convert the argument in place.
    MathValueBlock& values(size_t index) const { return machine.resolve(argument(index)); }
    MathValueBlock& reals(size_t index) const { return values(index).castF64(); }
    MathValueBlock& integers(size_t index) const { return values(index).castInt(); }
    MathValueBlock& unsigneds(size_t index) const { return values(index).castUInt(); }
    MathValueBlock& truths(size_t index) const { return values(index).castBool(); }
    /// Channels are read as raw integers.
    MathValueBlock& raws(size_t index) const {
        return machine.resolve(argument(index), MathVM::Reading::Raw).castRaw();
    }
    /// Returns the channel that a lane of the argument refers to. Throws MathVMInvalidArgument if it doesn't
    /// refer to a channel.
    MathChannelReader& channelOf(size_t index, size_t lane) const;

    /// Sets the function's result. See `MathValueBlock::generate`.
    template <class Function>
    void give(Function valueOf) const {
        argument(0).generate(valueOf);
    }

    MathProgram& program() const { return *machine.program; }
    CallState& state() const { return program().callState(place); }
    /// Returns the index of the lane's sample in the time base.
    uint64_t sampleOf(size_t lane) const { return machine.firstSample + lane; }
    uint64_t sampleCount() const { return program().timebaseSampleCount(); }
    LogTime timeOfSample(uint64_t index) const { return program().timebaseTimeOf(index); }
    LogTime time(size_t lane) const { return timeOfSample(sampleOf(lane)); }

    size_t layerIndex(size_t lane) const { return size_t(machine.layerIndexOf(lane)); }
    MathLayerState& layer(size_t lane) const { return machine.layerOf(lane); }
    LogTime timeInLayer(size_t lane) const { return machine.timeInLayer(time(lane), lane); }
    /// Returns the time of any sample of the time base, in the lane's layer.
    LogTime timeInLayer(size_t lane, uint64_t index) const {
        return machine.timeInLayer(timeOfSample(index), lane);
    }
    /// True if a lap of the lane's layer has begun since the previous sample.
    bool isLapStart(size_t lane) const;

    /// Computes the arguments of this call at other samples, in a lane's layer. Calls `look` for each block
    /// of samples. Only for functions that need `MathFunction::Order`.
    void visit(uint64_t first, uint64_t end, const std::function<void(MathCall& there)>& look,
               size_t lane = 0) const;
    /// Returns the first argument's values at these samples. Each value is computed only once.
    std::vector<double> lookAround(uint64_t first, uint64_t end) const;
    /// Returns the result of the whole script at a sample.
    double ownValueAt(uint64_t index) const;

  private:
    MathVM& machine;
    const MathInstruction& instruction;
    const size_t place; ///< the place of `instruction` in the program
    const size_t base;  ///< the place of the first argument on the stack
};

} // namespace qtr
