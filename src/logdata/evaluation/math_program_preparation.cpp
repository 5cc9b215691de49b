// The steps by which a MathProgram is bound to its logs.

#include <algorithm>
#include <cmath>

#include "logdata/channels/null_channel.h"
#include "logdata/evaluation/math_operations.h"
#include "logdata/evaluation/math_optimiser.h"
#include "logdata/evaluation/math_program.h"
#include "logdata/evaluation/unit_tracker.h"
#include "maths/math_errors.h"

namespace qtr {

namespace {

// `prepare` compares this with the length before optimisation, so expressions that are later
// replaced by constants count too. A script of 33 instructions is expensive, one of 32 only if its
// functions or layers make it so.
constexpr size_t mostCheapInstructions = 32;
// Both are in nanoseconds: 0.1 ms and 1 ms.
constexpr LogTime longestFoundPeriod = 100'000, fallbackPeriod = 1'000'000;

/// Returns the mean interval of the densest channel, but at most 0.1 ms, rounded to a power of ten.
LogTime periodForReaders(std::deque<MathChannelReader>& readers) {
    LogTime shortest = longestFoundPeriod;
    // Empty channels are left out because they would cause a division by zero, and constant ones
    // because they say nothing about density.
    for (MathChannelReader& reader : readers)
        if (reader.sampleCount() != 0 && !reader.isConstant())
            shortest = std::min(shortest, reader.channel()->endTime() / LogTime(reader.sampleCount()));
    // Rounds the exponent, not the period. A channel that ends at 10 s with 400,000 samples has a
    // mean interval of 25,000 ns; its logarithm 4.4 is rounded to 4, which gives 10,000 ns. The
    // interval is 0 if a channel ends at time 0, and then has no logarithm, hence the fallback.
    return shortest <= 0 ? fallbackPeriod : std::llround(std::pow(10, std::round(std::log10(shortest))));
}

} // namespace

std::vector<quor::String> MathProgram::namesOfChannels(const LogChannel* owner) const {
    std::vector<quor::String> names = channelNames;
    // The linked source matters only if the script reads an input. A script that also names this
    // channel directly gets the name twice in the result.
    const LogChannelInfoPtr input = owner && !inputTexts.empty() ? owner->info()->linkedSource() : nullptr;
    if (input) names.push_back(input->name);
    return names;
}

std::vector<quor::RCPtr<LogChannel>> MathProgram::findChannels(const MathLayers& layers,
                                                               const LogChannel* owner) const {
    const std::vector<quor::String> names = namesOfChannels(owner);
    std::vector<quor::RCPtr<LogChannel>> channels;
    const auto add = [&](const quor::RCPtr<LogChannel>& channel) {
        if (channel) channels.push_back(channel);
    };
    for (const MathLayer& layer : layers.layers) {
        if (!layer.source) continue;
        for (const quor::String& name : names) add(layer.source->findChannel(name));
        // Tests `isMultiLayer` as well, because only `prepare` adds the need for distance to
        // scripts with layers, and this method may be called before it.
        if (isMultiLayer || usesDistance()) add(layer.source->distanceChannel());
    }
    return channels;
}

// The order of the steps matters. The time base is chosen while only the main layer has readers,
// so the other layers don't affect its period or length. Units can be resolved only when all
// layers are bound, and the optimiser needs resolved units. `link` comes last since it stores
// places in the code, which the optimiser may shift. After a result of false, the program is only
// partly bound.
bool MathProgram::prepare(const MathLayers& layers, const LogChannel* owner) {
    layerStates = std::vector<MathLayerState>(layers.layers.begin(), layers.layers.end());
    alignsByDistance = layers.areAlignedByDistance;
    layer(0); // throws if there are no layers
    // Must precede the next statement, so that every script with layers also counts as expensive.
    if (isMultiLayer) needs |= MathFunction::Distance;
    isExpensive = (needs & (MathFunction::Order | MathFunction::Distance | MathFunction::Laps)) != 0 ||
                  instructions.size() > mostCheapInstructions;

    if (!bindChannels(owner)) return false;
    if (needs & MathFunction::Distance) alignLayers();
    chooseTimebase(owner);
    if (!bindOtherLayers(owner)) return false;
    resolveUnits();
    instructions = MathOptimiser(*this).optimise(instructions);
    link();
    return true;
}

// Binds the names in the main layer. A channel in front of the first EnterLayer is replaced by its
// reader's index. From there to the end of the code, names stay names, because the reader then
// depends on the layer that is current at run time.
bool MathProgram::bindChannels(const LogChannel* owner) {
    const LogChannelInfoPtr input = owner ? owner->info()->linkedSource() : nullptr;
    bool isBehindLayer = false;
    for (MathInstruction& instruction : instructions) {
        isBehindLayer |= instruction.op == MathOp::EnterLayer;
        // From here on, an input with a linked source is treated like a channel named in the
        // script, so it goes through the checks below. Without a linked source, the instruction
        // stays as it is.
        if (instruction.op == MathOp::PushInputVariable && input)
            instruction = MathInstruction::push(nameChannel(input->name));
        if (instruction.op != MathOp::PushChannelName) continue;
        if (!bindName(0, instruction.value.payload, owner)) return false;
        const size_t index = *layerStates[0].readers[instruction.value.payload];
        if (!isBehindLayer) instruction = MathInstruction::push({MathValueKind::Channel, index});
        // Only channels of the main layer are offered, including those that are named behind an
        // EnterLayer.
        offerTimebase(index);
    }
    return true;
}

bool MathProgram::bindOtherLayers(const LogChannel* owner) {
    // Only names behind an EnterLayer are left by now. A script without layers therefore finds
    // nothing here, and its further layers needn't have the channels.
    for (const MathInstruction& instruction : instructions)
        for (size_t index = 1; index < layerStates.size() && instruction.op == MathOp::PushChannelName;
             ++index)
            if (!bindName(index, instruction.value.payload, owner)) return false;
    return true;
}

bool MathProgram::bindName(size_t layerIndex, size_t name, const LogChannel* owner) {
    MathLayerState& state = layerStates[layerIndex];
    // `bindChannels` may have added the name of an input since the last call, so the list is
    // brought to the current size each time.
    state.readers.resize(channelNames.size());
    if (state.readers[name]) return true;
    const quor::String& text = channelNames[name];
    if (!state.source) throw MathVMException(quor::translate("Layer '%0' has no source").arg(layerIndex + 1));
    const quor::RCPtr<LogChannel> channel = state.source->findChannel(text);
    if (!channel)
        throw MathVMException(
            quor::translate("Layer '%0' does not have a channel named '%1'").arg(layerIndex + 1).arg(text));
    if (channel == owner) throwRecursiveReference(text);
    // A channel that failed is no exception here: the false is passed on as the result of
    // `prepare`.
    if (!channel->isSound()) return false;
    // Layers of one log are read at different times, so each has readers of its own.
    if (layerIndex != 0) readers.emplace_back(channel);
    // In the main layer, two names that lead to the same channel share one reader.
    state.readers[name] = layerIndex != 0 ? readers.size() - 1 : readerOf(channel);
    return true;
}

size_t MathProgram::readerOf(const quor::RCPtr<LogChannel>& channel) {
    const auto index =
        size_t(std::ranges::find(readers, channel, &MathChannelReader::channel) - readers.begin());
    if (index == readers.size()) readers.emplace_back(channel);
    return index;
}

// Takes over the first channel that isn't constant, then any with more samples, with a fixed rate
// instead of an irregular one, or with a shorter fixed period. One advantage is enough, so the
// order of offers can matter: of an irregular channel with 5000 samples and a fixed-rate one with
// 1000, the later one wins.
void MathProgram::offerTimebase(size_t index) {
    MathChannelReader &offered = readers[index], *const kept = timebase();
    if (offered.isConstant()) return;
    if (!kept || kept->sampleCount() < offered.sampleCount() ||
        (offered.rate().isFixed() &&
         (!kept->rate().isFixed() || offered.fixedPeriod() < kept->fixedPeriod())))
        timebaseReader = index;
}

void MathProgram::alignLayers() {
    for (size_t index = 0; index < layerStates.size(); ++index) {
        MathLayerState& state = layerStates[index];
        if (!state.source) continue;
        state.distanceLookup.bind(state.source->distanceChannel());
        // All layers, the main one included, are aligned to the start time of the main layer.
        state.align(layerStates[0].startTime, index + 1);
    }
}

// A resampled time base goes before the best channel of the script, then comes the distance
// channel, and last the log's finest channel. If none is found, the script has a single sample at
// time 0.
void MathProgram::chooseTimebase(const LogChannel* owner) {
    const auto isIrregular = [](MathChannelReader& reader) {
        return !reader.rate().isFixed() && !reader.isConstant();
    };
    const bool filtersIrregularSamples =
        (needs & MathFunction::Filter) && std::ranges::any_of(readers, isIrregular);
    const MathLayerState& main = layerStates[0];
    const quor::RCPtr<LogChannel>& distance = main.distanceLookup.channel();
    // Comes after the check for irregular samples, so the distance channel doesn't force
    // resampling. Its end time still counts for the length of a resampled time base.
    if (distance) readerOf(distance);

    quor::RCPtr<LogChannel> channel = timebase() ? timebase()->channel() : distance;
    if ((owner && owner->info()->isResampled) || filtersIrregularSamples)
        channel = makeResampledTimebase(owner);
    if (!channel && (needs & MathFunction::Timebase) && main.source) channel = main.source->finestChannel();
    if (!channel) return;
    // The reader is replaced in its slot, so instructions that already hold this index read
    // through the new one.
    timebaseReader = readerOf(channel);
    // Omits the additional first sample: it would be NaN, and falsify integrals.
    *timebase() = MathChannelReader(channel, MathChannelReader::Leading::Omitted);
}

quor::RCPtr<LogChannel> MathProgram::makeResampledTimebase(const LogChannel* owner) {
    const LogChannelInfoPtr settings = owner ? owner->info() : nullptr;
    // Converts milliseconds to nanoseconds: 2.5 ms becomes 2,500,000. A setting that isn't
    // positive leads to a period found from the readers.
    LogTime period =
        settings && settings->isResampled ? truncateToInt(std::round(settings->resampleMs * 1e6)) : 0;
    if (period <= 0) period = periodForReaders(readers);
    LogTime length = 0;
    for (const MathChannelReader& reader : readers) length = std::max(length, reader.channel()->endTime());
    const ILogDataSource* const log = owner ? owner->dataSource() : nullptr;
    // The length of the log is used only if no reader has an end time above 0, as in a script
    // without channels.
    if (length == 0 && log) length = std::max<LogTime>(log->length(), 0);

    const auto times = std::make_shared<LogChannelInfo>();
    times->name = "{8D858F0F-7FFD-4c9f-B6EB-94B76740F91A}";
    times->hasRawLayout = false;
    times->interpolation = Interpolation::Linear;
    times->ownRate = LogRate::fromNanoseconds(period);
    // The division drops an incomplete last period: 10.5 ms at a period of 1 ms give 10 samples.
    times->sampleCount = uint64_t(std::min(length, longestLog) / period);
    return new NullChannel(times);
}

// Follows the code from its beginning, so that the tracker knows the units of the operands at each
// conversion. The first Error in the code ends this with its message.
void MathProgram::resolveUnits() {
    const size_t layerCount = isMultiLayer ? layerStates.size() : 1;
    UnitTracker tracker(info && info->units ? &info->units->effective() : nullptr, layerCount);
    for (size_t place = 0; place < instructions.size(); ++place) {
        MathInstruction& instruction = instructions[place];
        const uint64_t index = instruction.value.payload;
        if (instruction.op == MathOp::Error) throw MathVMException(nameErrors[index].message);
        if (instruction.op == MathOp::PushChannel || instruction.op == MathOp::PushChannelName) {
            std::vector<quor::units::UnitID> units;
            // Each layer adds one unit. In front of an EnterLayer they are all the same, since the
            // instruction holds one fixed reader; behind it, each layer has its own channel and
            // perhaps its own unit.
            for (const MathLayerState& state : std::span(layerStates).first(layerCount)) {
                const MathChannelReader& read =
                    instruction.op == MathOp::PushChannel ? readers[index] : channelReader(state, index);
                units.push_back(read.channel()->info()->units());
            }
            tracker.pushChannel(units);
        } else if (instruction.op == MathOp::ConvertUnitsUnresolved) {
            const quor::units::Unit* const target = findUnit(unitTexts[index]);
            // Without an info, `emitUnits` adds no Error for unknown units, so such a script fails
            // here.
            if (!target)
                throw MathVMException(quor::translate("Invalid Unit Reference [%0]").arg(unitTexts[index]));
            instruction = {isMultiLayer ? MathOp::ConvertUnitsByLayer : MathOp::ConvertUnits,
                           conversions.size()};
            conversions.push_back(tracker.convertTo(*target));
        } else if (instruction.op == MathOp::EnterLayer) {
            // An EnterLayer can't be the first instruction: `at` would throw, as the place in
            // front of it wraps to a huge number.
            tracker.enterLayer(instructions.at(place - 1));
        } else {
            tracker.follow(instruction);
        }
    }
}

void MathProgram::link() {
    for (size_t place = 0; place < instructions.size(); ++place) {
        MathInstruction& instruction = instructions[place];
        if (instruction.op != MathOp::Call) continue;
        instruction.handler = handlerOf(*instruction.function);
        // Only functions that depend on order get the place where their arguments begin.
        if (instruction.function->needs & MathFunction::Order)
            instruction.argumentsStart = startOfOperands(instructions, place);
    }
}

} // namespace qtr
