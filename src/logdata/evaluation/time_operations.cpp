// Functions that return where a sample is: in time, in its lap and in its layer.

#include <limits>

#include "logdata/evaluation/math_call.h"
#include "logdata/evaluation/math_operations.h"

namespace qtr {

namespace {

// Turns a function for one lane into a handler. Its return type decides the kind of the result:
// double gives real numbers, while int64_t and bool give signed integers.
template <auto valueOf>
void ofEachLane(MathCall& call) {
    call.give([&](size_t lane) { return valueOf(call, lane); });
}

template <LogTime unit>
double wholeTimeUnits(MathCall& call, size_t lane) {
    // Divides before converting to double, so the fraction is dropped: a time of 1,999,999 gives
    // 1999 with a unit of 1000, and 1 with a unit of 1,000,000.
    const LogTime count = call.time(lane) / unit;
    return double(count);
}

double secondsInLog(MathCall& call, size_t lane) {
    return secondsOf(call.time(lane));
}

int64_t samplePosition(MathCall& call, size_t lane) {
    return int64_t(call.sampleOf(lane));
}

int64_t countOfSamples(MathCall& call, size_t lane) {
    // Without an argument the samples of the time base are counted, otherwise those of the
    // channel, which may differ in each lane.
    return int64_t(call.argumentCount() == 0 ? call.sampleCount()
                                             : call.channelOf(0, lane).channel()->info()->sampleCount);
}

double periodInSeconds(MathCall& call, size_t lane) {
    MathChannelReader* const reader =
        call.argumentCount() == 0 ? call.program().timebase() : &call.channelOf(0, lane);
    // Two results aren't periods: 0 if there is no time base, and -1 if the rate isn't fixed.
    // rateInHertz() relies on both not being positive.
    return !reader ? 0 : reader->rate().isFixed() ? secondsOf(reader->fixedPeriod()) : -1;
}

double rateInHertz(MathCall& call, size_t lane) {
    const double period = periodInSeconds(call, lane);
    // A period of 0.01 s gives 100. The special results 0 and -1 are passed on, which also avoids
    // a division by 0.
    return period > 0 ? 1 / period : period;
}

double metresInLog(MathCall& call, size_t lane) {
    return call.layer(lane).distanceLookup.distanceAt(call.timeInLayer(lane));
}

int64_t lapNumber(MathCall& call, size_t lane) {
    // Uses the time in the lane's layer, since each layer has its own laps.
    return call.layer(lane).lapIndexAt(call.timeInLayer(lane));
}

template <LogTime LogDataLapInfo::Lap::* edge>
LogTime lapEdge(MathCall& call, size_t lane) {
    const LogDataLapInfo::Lap* const lap = call.layer(lane).findLap(lapNumber(call, lane));
    // Without a lap the edge is 0, so secondsInLap() then returns the time in the layer unchanged.
    return lap ? lap->*edge : 0;
}

template <LogTime LogDataLapInfo::Lap::* edge>
double lapEdgeSeconds(MathCall& call, size_t lane) {
    return secondsOf(lapEdge<edge>(call, lane));
}

double secondsInLap(MathCall& call, size_t lane) {
    // Both times belong to the lane's layer. At 75 s, in a lap that started at 60 s, the result is
    // 15.
    return secondsOf(call.timeInLayer(lane) - lapEdge<&LogDataLapInfo::Lap::start>(call, lane));
}

double metresAtLapStart(MathCall& call, size_t lane) {
    return call.layer(lane).lapStartDistance(int(lapNumber(call, lane)));
}

double metresAtLapEnd(MathCall& call, size_t lane) {
    return call.layer(lane).lapEndDistance(int(lapNumber(call, lane)));
}

double metresInLap(MathCall& call, size_t lane) {
    // At 5200 m, in a lap that started at 4000 m, the result is 1200.
    return metresInLog(call, lane) - metresAtLapStart(call, lane);
}

double secondsInLayer(MathCall& call, size_t lane) {
    // The aligned start is subtracted only if the program uses layers. Otherwise the time counts
    // from the log's own zero, as the distance does in metresInLayer().
    return secondsOf(call.timeInLayer(lane) -
                     (call.program().usesLayers() ? call.layer(lane).alignedStart : 0));
}

double metresInLayer(MathCall& call, size_t lane) {
    return metresInLog(call, lane) - (call.program().usesLayers() ? call.layer(lane).startDistance : 0);
}

bool beginsLap(MathCall& call, size_t lane) {
    return call.isLapStart(lane);
}

void lapDuration(MathCall& call) {
    // The optional argument selects a lap by the same index that lapNumber() returns. Without it,
    // each lane uses the lap it is in.
    const MathValueBlock* const numbers = call.argumentCount() > 0 ? &call.reals(0) : nullptr;
    call.give([&](size_t lane) {
        const auto* const lap =
            call.layer(lane).findLap(numbers ? truncateToInt(numbers->real(lane)) : lapNumber(call, lane));
        // A lap that isn't found gives NaN, unlike the lap edges, which become 0.
        return lap ? secondsOf(lap->duration()) : std::numeric_limits<double>::quiet_NaN();
    });
}

// Usecs and Msecs differ only in their unit, and the lap edges only in the member they read, so
// each pair shares a template.
constexpr MathOperationRow timeRows[] = {
    {MathOperation::Usecs, ofEachLane<wholeTimeUnits<1000>>},
    {MathOperation::Msecs, ofEachLane<wholeTimeUnits<1'000'000>>},
    {MathOperation::Seconds, ofEachLane<secondsInLog>},
    {MathOperation::SamplePos, ofEachLane<samplePosition>},
    {MathOperation::SampleCount, ofEachLane<countOfSamples>},
    {MathOperation::RateHz, ofEachLane<rateInHertz>},
    {MathOperation::RateSeconds, ofEachLane<periodInSeconds>},
    {MathOperation::MetresAbs, ofEachLane<metresInLog>},
    {MathOperation::Lap, ofEachLane<lapNumber>},
    {MathOperation::LapStartSeconds, ofEachLane<lapEdgeSeconds<&LogDataLapInfo::Lap::start>>},
    {MathOperation::LapEndSeconds, ofEachLane<lapEdgeSeconds<&LogDataLapInfo::Lap::end>>},
    {MathOperation::LapSeconds, ofEachLane<secondsInLap>},
    {MathOperation::LapStartMetres, ofEachLane<metresAtLapStart>},
    {MathOperation::LapEndMetres, ofEachLane<metresAtLapEnd>},
    {MathOperation::LapMetres, ofEachLane<metresInLap>},
    {MathOperation::LayerSeconds, ofEachLane<secondsInLayer>},
    {MathOperation::LayerMetres, ofEachLane<metresInLayer>},
    {MathOperation::IsLapStart, ofEachLane<beginsLap>},
    {MathOperation::LapDurationSeconds, lapDuration},
};

} // namespace

// The table is constant and lives as long as the program, so the span stays valid.
std::span<const MathOperationRow> timeOperations() {
    return timeRows;
}

} // namespace qtr
