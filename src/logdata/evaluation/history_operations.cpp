// Functions that use the values of their argument at other samples.

#include <cmath>
#include <limits>

#include "logdata/evaluation/math_call.h"
#include "logdata/evaluation/math_operations.h"
#include "maths/math_errors.h"

namespace qtr {

namespace {

// Chooses at compile time what a sample adds to the running total: the interval times the mean of
// two neighbouring values, the same but starting again at each lap, the interval times the current
// value, or the bare value without any time.
enum class SumRule { Trapezoids, TrapezoidsOfLap, Rectangles, Values };

/// Appends the running total of each lane that has none yet.
template <SumRule rule>
void extendTotals(MathCall& call) {
    // The state belongs to the place of the call in the program, so totals from earlier blocks are
    // still here when the next block is run.
    CallState& state = call.state();
    const MathValueBlock& values = call.reals(0);
    // An optional second argument decides where totals restart. If it is given, lap starts are
    // ignored, even for TrapezoidsOfLap.
    const MathValueBlock* const resets = call.argumentCount() > 1 ? &call.truths(1) : nullptr;
    const uint64_t sampleCount = call.sampleCount();
    // Skips lanes whose totals are known. With 100 totals and a block that starts at sample 96,
    // work begins at lane 4. The totals must already reach the block's first sample, or else the
    // subtraction wraps around and no lane is handled.
    for (size_t lane = state.totals.size() - call.sampleOf(0); lane < call.lanes(); ++lane) {
        const uint64_t index = call.sampleOf(lane);
        const double value = values.real(lane);
        const bool isReset =
            resets ? resets->bits(lane) != 0 : rule == SumRule::TrapezoidsOfLap && call.isLapStart(lane);
        // The first sample and each reset sample get a total of 0, so their own summand isn't
        // counted. With the rule Values, 5, 3, 2 gives 0, 3, 5.
        double total = 0;
        if (index != 0 && !isReset) {
            // Equal times are accepted and add nothing to an integral. Time that runs backwards
            // ends the evaluation with an error.
            const LogTime before = call.timeOfSample(index - 1), interval = call.time(lane) - before;
            if (interval < 0) throw MathVMException(quor::translate("Integration time ordering error."));
            // For the values 2 and 4 that are 0.5 seconds apart, the trapezoid adds 1.5, the
            // rectangle 2 and the rule Values 4.
            const double height = rule == SumRule::Rectangles ? value : (value + state.lastSummand) * 0.5,
                         summand = rule == SumRule::Values ? value : secondsOf(interval) * height;
            // A missing sample counts as 0, since NaN would make all later totals NaN.
            total = state.totals[index - 1] + (std::isnan(summand) ? 0 : summand);
        }
        state.totals.append(total, sampleCount);
        // This is the plain value, not the summand. It is stored on a reset too, so that the next
        // trapezoid starts from the reset sample. After a NaN, the next trapezoid is also NaN and
        // counts as 0.
        state.lastSummand = value;
    }
}

template <SumRule rule>
void sumUp(MathCall& call) {
    const ValueSequence& totals = call.state().totals;
    // A total depends on all samples before it, so a block that is read out of order first needs
    // the gap before it filled. If the totals already reach this block, the range is empty and
    // nothing is visited.
    call.visit(totals.size(), call.sampleOf(0), extendTotals<rule>);
    extendTotals<rule>(call);
    call.give([&](size_t lane) { return totals[call.sampleOf(lane)]; });
}

void meanSlope(MathCall& call) {
    const MathValueBlock* const windows = call.argumentCount() > 1 ? &call.integers(1) : nullptr;
    // The sign of a window is ignored. Widening to 64 bits before `std::abs` keeps the most
    // negative 32 bit integer from overflowing. Without a window, two samples on each side are
    // used.
    const auto reachOf = [&](size_t lane) {
        return windows ? uint64_t(std::abs(int64_t(int32_t(windows->bits(lane))))) : 2;
    };
    // Goes back at least one sample, so that a window of 0 still has the slope that leads to the
    // lane's sample. The inner minimum stops at sample 0 instead of wrapping around.
    const auto startOf = [&](size_t lane) {
        return call.sampleOf(lane) - std::min(call.sampleOf(lane), std::max<uint64_t>(reachOf(lane), 1));
    };
    // Is at least the end of this block, so that `endOf` can't fall below a lane's own sample.
    const uint64_t sampleCount = std::max(call.sampleCount(), call.sampleOf(call.lanes()));
    const auto endOf = [&](size_t lane) {
        return std::min(call.sampleOf(lane) + reachOf(lane) + 1, sampleCount);
    };
    // Windows can differ between lanes, so the range that is read has to cover the widest reach on
    // both sides.
    uint64_t first = startOf(0), end = 0;
    for (size_t lane = 0; lane < call.lanes(); ++lane) {
        first = std::min(first, startOf(lane));
        end = std::max(end, endOf(lane));
    }

    const std::vector<double> values = call.lookAround(first, end);
    std::vector<double> slopes(values.size()); // the slope that leads to each sample
    LogTime time = call.timeInLayer(0, first);
    for (size_t place = 1; place < values.size(); ++place) {
        // `time` moves on to this sample while `before` takes the time of the previous one, so
        // each time is looked up once.
        const LogTime before = std::exchange(time, call.timeInLayer(0, first + place));
        slopes[place] = (values[place] - values[place - 1]) / secondsOf(time - before);
    }
    // With a window of 2, sample 10 averages the four slopes that lead to samples 9 to 12. Each
    // slope has the same weight, whatever its interval: slopes of 1 over 1 second and 6 over 0.5
    // seconds give 3.5. A lane without any slope gets 0.
    call.give([&](size_t lane) {
        const uint64_t from = startOf(lane) + 1, to = endOf(lane);
        double sum = 0;
        for (uint64_t index = from; index < to; ++index) sum += slopes[index - first];
        return from < to ? sum / double(to - from) : 0;
    });
}

/// Returns the first argument's values one sample earlier, and 0 for the first sample.
MathValueBlock valuesOneEarlier(MathCall& call) {
    const MathValueBlock& now = call.values(0);
    MathValueBlock earlier;
    earlier.fill(0.0, call.lanes());
    // The value before lane 0 lies outside of this block, so the argument is computed again for
    // that one sample.
    if (call.sampleOf(0) != 0)
        call.visit(call.sampleOf(0) - 1, call.sampleOf(0),
                   [&](MathCall& there) { earlier.set(0, there.values(0)[0]); });
    for (size_t lane = 1; lane < call.lanes(); ++lane) earlier.set(lane, now[lane - 1]);
    return earlier;
}

template <bool isAbsolute>
void firstDifference(MathCall& call) {
    const MathValueBlock& now = call.reals(0);
    // For sample 0 this is sample 0 itself, so the first difference is 0 rather than the first
    // value.
    const uint64_t before = std::max<uint64_t>(call.sampleOf(0), 1) - 1;
    double last = call.lookAround(before, before + 1)[0];
    call.give([&](size_t lane) {
        // `last` passes the value on from lane to lane, so the lanes have to be asked for in
        // rising order. A NaN spoils two differences: its own and the next one.
        const double difference = now.real(lane) - std::exchange(last, now.real(lane));
        return isAbsolute ? std::abs(difference) : difference;
    });
}

// With an argument, this shifts the argument by one sample. Without one, it reads the script's own
// result at the previous sample, which is how a script can build on itself.
void previousValue(MathCall& call) {
    if (call.argumentCount() != 0)
        call.argument(0) = valuesOneEarlier(call);
    else
        call.give([&](size_t lane) {
            return call.sampleOf(lane) == 0 ? 0 : call.ownValueAt(call.sampleOf(lane) - 1);
        });
}

/// Returns the first argument at a sample, or NaN after the last sample. Without a time base, returns its
/// only value.
double argumentAt(MathCall& call, uint64_t index, size_t lane) {
    if (!call.program().timebase()) index = 0;
    if (index >= call.sampleCount()) return std::numeric_limits<double>::quiet_NaN();
    // Interpolation needs two neighbouring samples, which have different parity and so don't
    // displace each other. After samples 6 and 7, a step to 7 and 8 computes just 8, which takes
    // the place of 6.
    std::optional<CallState::Fetched>& known = call.state().fetched[index % 2];
    // The layer has to match as well, since the same sample can have another value in another
    // layer.
    if (!known || known->point.index != index || known->layer != call.layerIndex(lane)) {
        double value = 0;
        call.visit(index, index + 1, [&](MathCall& there) { value = there.reals(0).real(0); }, lane);
        known = {{index, value}, call.layerIndex(lane)};
    }
    return known->point.value;
}

void valueAtSample(MathCall& call) {
    const MathValueBlock& indexes = call.integers(1);
    call.give([&](size_t lane) {
        // A negative index reads sample 0, while one past the end gives NaN.
        return argumentAt(call, uint64_t(std::max<int64_t>(indexes.integer(lane), 0)), lane);
    });
}

template <bool interpolates>
void valueAtSeconds(MathCall& call) {
    const MathValueBlock& seconds = call.reals(1);
    MathChannelReader* const timebase = call.program().timebase();
    call.give([&](size_t lane) {
        // Rounds to whole nanoseconds. Otherwise, 1.001 seconds would be truncated to 1000999999 ns, which is
        // before the sample at that time.
        const double nanoseconds =
            std::round(std::max(0.0, seconds.real(lane)) * double(nanosecondsPerSecond));
        // The cap lets even an infinite number of seconds be converted to an integer. NaN has
        // become 0 by now, since `std::max` returns its first argument if the comparison is false.
        const LogTime time = truncateToInt(std::min(nanoseconds, 0x1p62));
        const uint64_t index = timebase ? timebase->indexAtTime(time).value_or(0) : 0;
        const double before = argumentAt(call, index, lane);
        if (!interpolates || index + 1 >= call.sampleCount()) return before;
        const LogTime start = call.timeOfSample(index), end = call.timeOfSample(index + 1);
        // A time on the sample, or before the first one, needs no second value and isn't
        // extrapolated.
        if (time <= start) return before;
        // With 10 at 1 second and 20 at 3 seconds, 1.5 seconds gives 0.25 * 10 + 10 = 12.5.
        return double(time - start) / double(end - start) * (argumentAt(call, index + 1, lane) - before) +
               before;
    });
}

constexpr MathOperationRow historyRows[] = {
    {MathOperation::Integrate, sumUp<SumRule::Trapezoids>},
    {MathOperation::IntegrateLap, sumUp<SumRule::TrapezoidsOfLap>},
    {MathOperation::IntegrateAdd, sumUp<SumRule::Rectangles>},
    {MathOperation::IntegrateSum, sumUp<SumRule::Values>},
    {MathOperation::Derivative, meanSlope},
    {MathOperation::Delta, firstDifference<false>},
    {MathOperation::AbsDelta, firstDifference<true>},
    {MathOperation::Prev, previousValue},
    {MathOperation::AtSample, valueAtSample},
    {MathOperation::AtSeconds, valueAtSeconds<false>},
    {MathOperation::AtSecondsLerp, valueAtSeconds<true>},
};

} // namespace

std::span<const MathOperationRow> historyOperations() {
    // The table has static storage, so the span stays valid.
    return historyRows;
}

} // namespace qtr
