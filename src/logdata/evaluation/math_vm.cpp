/*
 * Runs a program's instructions in order on a stack of blocks, where a block holds one value per
 * lane and a lane stands for one sample. Channels and variables travel over the stack as
 * references, and resolve() replaces them by numbers once an operator, a conversion or the end of
 * the run needs them. Stack depth, first sample, lane count and layers belong to the current run
 * and are reset by begin(), while variables and inputs outlive it. visit() swaps that state for a
 * while, so that a function can compute a part of the program for other samples.
 */
#include "logdata/evaluation/math_vm.h"

#include "framework/base/value_scope.h"
#include "logdata/evaluation/math_call.h"
#include "logdata/evaluation/math_operators.h"
#include "logdata/evaluation/math_program.h"
#include "maths/math_errors.h"
#include "maths/math_operation.h"

namespace qtr {

namespace {

bool asksForOwnValue(const MathInstruction& instruction) {
    return instruction.op == MathOp::Call && instruction.function->operation == MathOperation::Prev &&
           instruction.argumentCount == 0;
}

/// Keeps a result if the script asks for its own earlier values. Computing the result again later would use
/// changed variables.
void keepOwnValue(MathProgram& program, uint64_t index, MathValue value) {
    // Values are appended strictly in sample order. With 5 known values, a run for sample 5 adds
    // one, while a repeated run for sample 4 or a jump to sample 7 leaves the sequence alone.
    ValueSequence& known = program.ownValues();
    if (known.size() == index && std::ranges::any_of(program.code(), asksForOwnValue))
        known.append(value.toReal(), program.timebaseSampleCount());
}

} // namespace

const MathValueBlock& MathVM::run(MathProgram& running, uint64_t first, size_t lanes) {
    static constexpr MathValueBlock nothing;
    begin(running, first, lanes);
    const std::span<const MathInstruction> code = running.code();
    // A final End is left out because step() throws on it. For an empty program nothing is
    // subtracted, so the unsigned size can't wrap around.
    execute(0, code.size() - (!code.empty() && code.back().op == MathOp::End));
    // An empty stack gives a block with a count of 0. It is static, so the returned reference
    // stays valid.
    if (depth == 0) return nothing;
    const MathValueBlock& result = resolve(top());
    if (running.hasVariables()) keepOwnValue(running, first, result[0]);
    return result;
}

MathValue MathVM::callOnce(MathProgram& running, const MathInstruction& instruction,
                           std::span<const MathValue> arguments) {
    // The call runs as a single lane for sample 0. The arguments are pushed in order, so the last
    // one is on top, where call() expects it, and the result replaces them.
    begin(running, 0, 1);
    for (const MathValue& argument : arguments) push(argument);
    call(instruction, 0);
    return top()[0];
}

void MathVM::begin(MathProgram& running, uint64_t first, size_t lanes) {
    program = &running;
    firstSample = first;
    // At least one lane is computed and at most as many as a block can hold: 0 becomes 1, and 100
    // becomes 64.
    laneCount = std::clamp<size_t>(lanes, 1, MathValueBlock::mostLanes);
    // Only the depth is reset. The blocks stay allocated and are filled again by later pushes.
    depth = 0;
    layers.clear();
}

void MathVM::execute(size_t firstInstruction, size_t endInstruction) {
    const std::span<const MathInstruction> code = program->code();
    for (size_t place = firstInstruction; place < endInstruction; ++place) step(code[place], place);
}

// The comparisons of `op` depend on the order of the enumerators in MathOp, so a new operation
// must be placed inside or outside of these ranges with care.
void MathVM::step(const MathInstruction& instruction, size_t place) {
    const MathOp op = instruction.op;
    if (instruction.isPush()) {
        push(instruction.value);
    } else if (op >= MathOp::Add && op <= MathOp::LessEqual) {
        // The left operand lies below the right one. Its block receives the result and becomes the
        // top when the depth shrinks.
        applyBinary(op, resolve(top(1)), resolve(top()));
        --depth;
    } else if (op >= MathOp::MultiplyConst && op <= MathOp::DivideConst) {
        applyWithConstant(op, resolve(top()), instruction.value.toReal());
    } else if (op == MathOp::Call) {
        call(instruction, place);
    } else if (op >= MathOp::Negate && op <= MathOp::BitwiseNot) {
        applyUnary(op, resolve(top()));
    } else if (op >= MathOp::Assign && op <= MathOp::XorAssign) {
        assign(op);
    } else if (op == MathOp::ConvertUnits || op == MathOp::ConvertUnitsByLayer) {
        convertUnits(instruction);
    } else if (op == MathOp::EnterLayer) {
        enterLayer();
    } else if (op == MathOp::LeaveLayer) {
        // The result must be read before the layer is left. A channel name that is still
        // unresolved would otherwise be looked up in the surrounding layer.
        resolve(top());
        if (!layers.empty()) layers.pop_back();
    } else if (op == MathOp::ConvertUnitsUnresolved) {
        throw MathVMException("Unresolved Units.");
    } else if (op == MathOp::End) {
        throw MathVMException("Unexpected program termination");
    } else {
        throwUnhandledInstruction();
    }
}

MathValueBlock& MathVM::push(MathValue value) {
    if (depth == deepestStack) throw MathVMException(quor::translate("Stack overflow error"));
    // Blocks are created when a depth is first reached. The vector holds pointers, so references
    // to lower blocks survive its growth.
    if (depth == stack.size()) stack.push_back(std::make_unique<MathValueBlock>());
    MathValueBlock& block = *stack[depth++];
    block.fill(value, laneCount);
    return block;
}

void MathVM::call(const MathInstruction& instruction, size_t place) {
    if (!instruction.handler) throw MathVMException("Unresolved function call");
    // A function without arguments gets a placeholder, so that there is a block for its result. At
    // depth 3 this makes the depth 4 and the base 3, and the result ends up on top at depth 4.
    if (instruction.argumentCount == 0) push(0.0);
    const size_t base = depth - std::max<size_t>(instruction.argumentCount, 1);
    MathCall running(*this, instruction, place, base);
    instruction.handler(running);
    // Drops the arguments except the first one's block, which holds the result. Three arguments at
    // depth 5 have base 2 and leave depth 3.
    depth = base + 1;
}

void MathVM::assign(MathOp op) {
    const MathValueBlock& target = top(1);
    MathValueBlock& value = top();
    if (!target.isAll(MathValueKind::Variable))
        throw MathVMException(op == MathOp::Assign
                                  ? quor::translate("operator=: assignment to a non-variable is not allowed.")
                                  : quor::String("Internal error: assigning to non-variable."));
    // A variable on the right is read at once. Otherwise `a = b` would follow later changes of b,
    // and `a = a` would refer to itself without end.
    if (op == MathOp::Assign) {
        // If a channel is assigned, the variable refers to it. The channel is read when the variable is read.
        value.generate([&](size_t lane) {
            return value.kinds[lane] == MathValueKind::Variable
                       ? valueOf(value[lane], lane, Reading::Physical)
                       : value[lane];
        });
    } else {
        // Works on a copy, because resolving the target in place would replace the variable
        // indexes that the loop below needs.
        MathValueBlock result = target;
        applyCompound(op, resolve(result), resolve(value));
        value = result;
    }
    for (size_t lane = 0; lane < laneCount; ++lane) {
        // Lanes may name different variables, so the index is taken for each lane. Index 5 grows
        // the list to 6 blocks, and lanes that were not set keep the kind None, which valueOf()
        // rejects.
        const uint64_t index = target.bits(lane);
        if (index >= variables.size()) variables.resize(index + 1);
        variables[index].count = laneCount;
        variables[index].set(lane, value[lane]);
    }
    // The target reference stays on the stack as the result. If `a = 3` is the last statement,
    // run() resolves it to 3.
    --depth;
}

void MathVM::convertUnits(const MathInstruction& instruction) {
    const std::span<const quor::units::UnitScaling> scalings = program->conversion(instruction.value.payload);
    MathValueBlock& block = resolve(top()).castF64();
    // Without scalings the values stay unscaled, but they have become real numbers.
    if (scalings.empty()) return;
    block.generate([&](size_t lane) {
        if (instruction.op == MathOp::ConvertUnits) return scalings[0].apply(block.real(lane));
        layerOf(lane); // throws if there is no such layer
        return scalings[size_t(layerIndexOf(lane))].apply(block.real(lane));
    });
}

void MathVM::enterLayer() {
    // Scripts count layers from 1, the machine from 0, so layer 1 is the main layer. The number is
    // resolved before the new entry is added, hence in the surrounding layer. Subtracting on
    // unsigned bits avoids signed overflow.
    const MathValueBlock& numbers = resolve(top()).castInt();
    LaneLayers& indexes = layers.emplace_back();
    for (size_t lane = 0; lane < laneCount; ++lane) indexes[lane] = int64_t(numbers.bits(lane) - 1);
    --depth;
}

// The visited code sees just the given layer, or none if it is 0. It works on a copy of the
// variables, so its assignments don't leak out. The caller must pass 1 to 64 lanes, as they aren't
// clamped here. Results must be used inside `look`, since later pushes overwrite them.
void MathVM::visit(size_t firstInstruction, size_t endInstruction, uint64_t first, size_t lanes,
                   int64_t layer, const std::function<void(size_t depth)>& look) {
    std::vector<LaneLayers> layersThere(layer != 0 ? 1 : 0);
    if (layer != 0) layersThere[0].fill(layer);
    const size_t base = depth;
    const quor::ValueScope sampleScope(firstSample, first);
    const quor::ValueScope laneScope(laneCount, lanes);
    const quor::ValueScope depthScope(depth, base);
    const quor::ValueScope layerScope(layers, std::move(layersThere));
    const quor::ValueScope variableScope(variables, Variables(variables));
    execute(firstInstruction, endInstruction);
    look(base);
}

MathValueBlock& MathVM::resolve(MathValueBlock& block, Reading reading) {
    const bool isUniform = block.isUniform();
    if (isUniform && !block[0].isReference()) return block;
    // Comparing the payloads with themselves shifted by one shows whether they are all equal: 4,
    // 4, 5 fails at the last pair. This needs a count of at least 1.
    const bool isOneChannel =
        isUniform && block.kinds[0] == MathValueKind::Channel &&
        std::equal(block.payloads.begin() + 1, block.payloads.begin() + block.count, block.payloads.begin());
    // The fast path yields real numbers only, so raw readings go lane by lane.
    if (isOneChannel && reading == Reading::Physical && isInStep(program->reader(block.bits(0))))
        readInStep(program->reader(block.bits(0)), block);
    else
        block.generate([&](size_t lane) { return valueOf(block[lane], lane, reading); });
    return block;
}

MathValue MathVM::valueOf(MathValue value, size_t lane, Reading reading) {
    if (!value.isReference()) return value;
    if (value.kind == MathValueKind::Channel || value.kind == MathValueKind::ChannelName)
        return sampleOf(value, lane, reading);
    // Stays None if the variable was not assigned in this lane or the input has no number. Both
    // cases end in the exception below.
    MathValue held;
    if (value.kind == MathValueKind::Variable && value.payload < variables.size())
        held = variables[value.payload][lane];
    if (value.kind == MathValueKind::InputVariable && inputs.contains(value.payload))
        held = inputs[value.payload];
    if (held.kind == MathValueKind::None)
        throw MathVMException(
            quor::translate("Variable '%0' does not have a value").arg(program->variableName(value)));
    // The held value can be a reference itself, such as a channel that was assigned to a variable.
    // It is then read for this lane's sample.
    return valueOf(held, lane, reading);
}

MathValue MathVM::sampleOf(MathValue channel, size_t lane, Reading reading) {
    MathChannelReader& reader = readerOf(channel, lane);
    // Only channel names depend on the layer. A Channel reference keeps its reader, whichever
    // layer was entered.
    const bool isInOtherLayer = channel.kind == MathValueKind::ChannelName && layerIndexOf(lane) != 0;
    if (!isInOtherLayer && isInStep(reader)) {
        reader.seek(firstSample + lane);
    } else {
        const LogTime mainTime = program->timebaseTimeOf(firstSample + lane);
        const LogTime time = isInOtherLayer ? timeInLayer(mainTime, lane) : mainTime;
        if (reading == Reading::Physical) return realOfSample(reader.valueAtTime(time));
        reader.seekTime(time);
    }
    const quor::TaggedNumber raw = reading == Reading::Raw ? reader.rawValueAtCursor() : quor::TaggedNumber();
    // The tag None means that there is no raw value to return, so the physical value is used.
    if (raw.tag == quor::TaggedNumber::None) return realOfSample(reader.valueAtCursor());
    return {raw.isSigned() ? MathValueKind::Int : MathValueKind::UInt, raw.payload};
}

// Readers in step share sample positions with the time base, so they can be read by index instead
// of by time. A period of 0 must not count as a match, or two channels without a fixed period
// would seem to be in step.
bool MathVM::isInStep(MathChannelReader& reader) {
    MathChannelReader* const timebase = program->timebase();
    return &reader == timebase ||
           (timebase && reader.fixedPeriod() != 0 && reader.fixedPeriod() == timebase->fixedPeriod());
}

void MathVM::readInStep(MathChannelReader& reader, MathValueBlock& block) {
    const size_t lanes = block.count;
    size_t lane = 0;
    while (lane < lanes && reader.seek(firstSample + lane)) {
        // One span may cover only some of the lanes. If 40 samples come back for 64 lanes, the
        // next seek starts 40 samples later. The loop needs at least one sample after a successful
        // seek to make progress.
        const std::span<const quor::TaggedNumber> samples = reader.valuesFromCursor();
        for (const quor::TaggedNumber& sample : samples.first(std::min(samples.size(), lanes - lane)))
            block.payloads[lane++] = std::bit_cast<uint64_t>(realOfSample(sample));
    }
    // Lanes beyond the end of the channel become NaN.
    for (; lane < lanes; ++lane) block.payloads[lane] = quor::TaggedNumber::quietNaN().payload;
    block.kinds.fill(MathValueKind::F64);
}

MathLayerState& MathVM::layerOf(size_t lane) {
    return program->layer(layerIndexOf(lane));
}

MathChannelReader& MathVM::readerOf(MathValue channel, size_t lane) {
    if (channel.kind == MathValueKind::Channel) return program->reader(channel.payload);
    if (channel.kind == MathValueKind::ChannelName)
        return program->channelReader(layerOf(lane), channel.payload);
    throw MathVMException("Failure to get channel from non-channel instruction");
}

LogTime MathVM::timeInLayer(LogTime time, size_t lane) {
    if (layerIndexOf(lane) == 0) return time;
    MathLayerState &layer = layerOf(lane), &main = program->layer(0);
    if (!program->areLayersAlignedByDistance()) return time + layer.timeOffset;
    // The message counts layers from 1, so 1 is added to the index.
    if (!layer.distanceLookup.channel()) throwInvalidDistanceChannel(size_t(layerIndexOf(lane)) + 1);
    if (!main.distanceLookup.channel())
        throw MathVMException(quor::translate("Invalid distance channel on main layer"));
    // Aligns by the distance driven since each layer's start. If the main layer started at 1000 m
    // and is at 1500 m, a layer that started at 200 m is read at the time when it reached 700 m.
    const double driven = main.distanceLookup.distanceAt(time + main.timeOffset) - main.startDistance;
    return layer.distanceLookup.timeAtDistance(layer.startDistance + driven);
}

} // namespace qtr
