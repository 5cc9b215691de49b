/*
 * Lets a function that is being run get values at samples outside of its own block. `visit` has
 * the machine run the code of the arguments again and passes each block on as a new MathCall for
 * the same place, so all of them share one CallState. `lookAround` puts a cache of the first
 * argument on top of that, and `ownValueAt` does the same for the result of the whole script.
 */
#include "logdata/evaluation/math_call.h"

#include "maths/math_errors.h"

namespace qtr {

namespace {

void cacheFirstArgument(const MathCall& call, SampleCache<double>& cache) {
    // The payloads are doubles only after `reals` has converted the block. Lanes beyond the
    // current count hold no samples, so they are left out.
    const auto values = std::bit_cast<std::array<double, MathValueBlock::mostLanes>>(call.reals(0).payloads);
    cache.write(call.sampleOf(0), std::span(values).first(call.lanes()));
}

} // namespace

MathChannelReader& MathCall::channelOf(size_t index, size_t lane) const {
    const MathValue value = argument(index)[lane];
    if (value.kind != MathValueKind::Channel && value.kind != MathValueKind::ChannelName)
        throw MathVMInvalidArgument(function().name);
    return machine.readerOf(value, lane);
}

bool MathCall::isLapStart(size_t lane) const {
    const LogTime now = timeInLayer(lane);
    const int index = layer(lane).lapIndexAt(now);
    const LogDataLapInfo::Lap* const lap = layer(lane).findLap(index);
    if (!lap) return false;
    if ((index == 0 && now == 0) || now == lap->start) return true;
    // Laps rarely start exactly on a sample. If a lap starts at 10.0 with samples at 9.9, 10.1 and
    // 10.2, the sample at 10.1 is the lap start. Before sample 0, time 0 stands in for the
    // previous sample.
    return (sampleOf(lane) == 0 ? machine.timeInLayer(0, lane) : timeInLayer(lane, sampleOf(lane) - 1)) <
           lap->start;
}

void MathCall::visit(uint64_t first, uint64_t end, const std::function<void(MathCall&)>& look,
                     size_t lane) const {
    const size_t most = program().mostLanes();
    for (; first < end; first += most) {
        machine.visit(instruction.argumentsStart, place, first, std::min(end - first, most),
                      machine.layerIndexOf(lane), [&](size_t depth) {
                          MathCall there(machine, instruction, place, depth);
                          look(there);
                      });
    }
}

std::vector<double> MathCall::lookAround(uint64_t first, uint64_t end) const {
    SampleCache<double>& cache = state().arguments;
    if (!cache.isReserved()) cache.reserve(sampleCount());
    // The current block is stored first, so that the loop can skip it instead of computing it
    // again.
    cacheFirstArgument(*this, cache);
    for (uint64_t next = first + cache.available(first); next < end; next += cache.available(next)) {
        // Stops before the lanes, whose values are already known.
        const uint64_t limit = std::min(next < sampleOf(0) ? sampleOf(0) : end, end);
        visit(next, std::min(limit, next + program().mostLanes()),
              [&](MathCall& there) { cacheFirstArgument(there, cache); });
    }
    std::vector<double> values(end - first);
    cache.read(first, values);
    return values;
}

double MathCall::ownValueAt(uint64_t index) const {
    ValueSequence& known = program().ownValues();
    // Fills in rising order, so that a script which asks for its previous value finds it known,
    // instead of nesting one run per sample.
    while (known.size() <= index) {
        const uint64_t next = known.size();
        machine.visit(0, program().code().size() - 1, next, 1, 0, [&](size_t) {
            const double value = machine.resolve(machine.top()).castF64().real(0);
            // The run may itself have asked for this sample and appended it. A second entry would
            // shift all later ones.
            if (known.size() == next) known.append(value, sampleCount());
        });
    }
    return known[index];
}

} // namespace qtr
