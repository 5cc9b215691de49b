// Functions that replace wrong samples by interpolating between good ones.

#include <cmath>

#include "logdata/evaluation/math_call.h"
#include "logdata/evaluation/math_operations.h"
#include "maths/math_errors.h"

namespace qtr {

namespace {

using Point = CallState::Point;

// Interpolates by time and not by index, so uneven sample spacing is respected. From 10 at time
// 100 to 20 at time 300, a lane at time 150 gets 50 / 200 * 10 + 10 = 12.5.
double bridgeBetween(const MathCall& call, size_t lane, const Point& before, const Point& after) {
    const LogTime start = call.timeOfSample(before.index), length = call.timeOfSample(after.index) - start;
    // Two samples with the same time would otherwise lead to a division by 0.
    if (length == 0) return before.value;
    return double(call.time(lane) - start) / double(length) * (after.value - before.value) + before.value;
}

/// Looks for a click around a value. Step i leads from value i - 1 to value i.
class ClickFinder {
  public:
    struct Click {
        size_t before, after; ///< the good values next to it
    };

    ClickFinder(std::span<const double> values, double threshold, size_t width)
        : values(values), threshold(threshold), width(width) {}

    // Finds the jump that leads to this place, then looks ahead at most `width` steps for a jump
    // back. With the values 1 1 9 9 1 1, threshold 5, width 3 and place 2, the leading step is 2
    // and the trailing step is 4, so the good neighbours are places 1 and 4. From place 4 the last
    // jump is step 4 itself, no jump back follows, and nothing is returned.
    std::optional<Click> around(size_t place) const {
        std::optional<size_t> leading = edgeUpTo(place), trailing;
        if (!leading) return std::nullopt;
        for (size_t step = place + 1; step <= *leading + width && step < values.size(); ++step) {
            if (!isJump(step)) {
                // Once a jump back has been found, a small change ends it, while flat steps are
                // passed over. Further jumps in the same direction still extend it.
                if (trailing && riseOf(step) != 0) break;
                continue;
            }
            if (isAlike(step, *leading)) {
                // After the jump back, a jump in the leading direction belongs to the next click.
                if (trailing) break;
                // Another jump in the same direction: both may be the end of a click that begins earlier.
                const std::optional<size_t> earlier = edgeUpTo(*leading - 1);
                if (earlier && step - *earlier <= width) leading = earlier;
            }
            // The direction is compared again because `leading` may have just been moved to an
            // earlier edge, which makes this step the jump back.
            if (!isAlike(step, *leading)) trailing = step;
        }
        if (!trailing) return std::nullopt;
        const Click click{*leading - 1, *trailing};
        return isConfirmed(click, values[place]) ? std::optional(click) : std::nullopt;
    }

  private:
    double riseOf(size_t step) const { return values[step] - values[step - 1]; }
    bool isJump(size_t step) const { return std::abs(riseOf(step)) >= threshold; }
    bool isAlike(size_t step, size_t other) const { return (riseOf(step) > 0) == (riseOf(other) > 0); }

    /// Returns where the last jump up to this place begins. A jump can have several steps in the same
    /// direction.
    std::optional<size_t> edgeUpTo(size_t place) const {
        // Walks backwards. Small changes are passed over until a jump is found; after that, a
        // small change or an opposite jump ends the search, and flat steps don't. For 0 0 6 12 12
        // with threshold 5, place 4 finds step 3, then step 2, and returns 2. Place 0 has no step
        // and gives nothing.
        std::optional<size_t> edge;
        for (size_t step = place; step >= 1; --step) {
            if (edge && (isJump(step) ? !isAlike(step, *edge) : riseOf(step) != 0)) break;
            if (isJump(step)) edge = step;
        }
        return edge;
    }

    /// False if `value` is closer to the mean than a good value: it then lies between two clicks.
    bool isConfirmed(const Click& click, double value) const {
        double sum = 0, count = 0;
        for (size_t step = 1; step < values.size(); ++step) {
            // The mean leaves out values that were reached by a larger step. The negated
            // comparison also leaves out steps that are NaN.
            if (!(std::abs(riseOf(step)) <= threshold)) continue;
            sum += values[step];
            ++count;
        }
        const auto isFurther = [&](size_t place) {
            return std::abs(values[place] - sum / count) > std::abs(value - sum / count);
        };
        // Without a mean to compare with, the click is accepted.
        return count == 0 || !(isFurther(click.before) || isFurther(click.after));
    }

    const std::span<const double> values;
    const double threshold;
    const size_t width;
};

void removeClicks(MathCall& call) {
    const MathValueBlock &values = call.reals(0), &thresholds = call.reals(1), &widths = call.integers(2);
    // Widening before `abs` matters, since the smallest 32-bit number has no positive counterpart
    // in 32 bits.
    const auto widthOf = [&](size_t lane) { return uint64_t(std::abs(int64_t(int32_t(widths.bits(lane))))); };
    uint64_t widest = 0;
    for (size_t lane = 0; lane < call.lanes(); ++lane) {
        requireCallWindow(call, int64_t(widthOf(lane)), lane);
        widest = std::max(widest, widthOf(lane));
    }
    const uint64_t lanesEnd = call.sampleOf(call.lanes());
    // One read covers the widest window of all lanes, with twice the width on both sides.
    // Subtracting the smaller of the two numbers stops at sample 0 instead of wrapping around.
    const uint64_t first = call.sampleOf(0) - std::min(call.sampleOf(0), 2 * widest);
    const uint64_t end = std::max(lanesEnd, std::min(lanesEnd + 2 * widest, call.sampleCount()));
    const std::vector<double> all = call.lookAround(first, end);

    call.give([&](size_t lane) {
        // Each lane searches a window of its own width. Index 100 with width 5 sees samples 90 to
        // 110, and its place in there is 10. Places in the click count from `start`, so it is
        // added again for the result.
        const uint64_t index = call.sampleOf(lane), width = widthOf(lane),
                       start = index - std::min(index, 2 * width);
        const auto window =
            std::span(all).subspan(start - first, std::min(index + 2 * width + 1, end) - start);
        const auto click = ClickFinder(window, std::abs(thresholds.real(lane)), width).around(index - start);
        if (!click) return values.real(lane);
        return bridgeBetween(call, lane, {start + click->before, window[click->before]},
                             {start + click->after, window[click->after]});
    });
}

/// Returns the first or the last of these lanes whose condition is false.
std::optional<Point> goodLane(MathCall& call, size_t first, size_t end, bool isLastWanted) {
    const MathValueBlock &conditions = call.truths(1), &values = call.reals(0);
    std::optional<Point> found;
    // For the first good lane the loop stops at a hit. For the last one it runs on, and later hits
    // replace earlier ones.
    for (size_t lane = first; lane < end && (isLastWanted || !found); ++lane)
        if (conditions.bits(lane) == 0) found = {call.sampleOf(lane), values.real(lane)};
    return found;
}

CallState::Gap gapAround(MathCall& call, size_t lane) {
    // The lanes at hand are searched first, since other samples need a `visit`.
    CallState::Gap gap{goodLane(call, 0, lane, true), goodLane(call, lane + 1, call.lanes(), false)};
    const size_t most = call.program().mostLanes();
    // Goes back block by block until a good sample turns up or the log begins. Within a block the
    // last good lane is wanted, as it is the nearest. With 256 lanes and a start at 1000, the
    // blocks are 744 to 1000, 488 to 744, and so on.
    for (uint64_t end = call.sampleOf(0); !gap.before && end != 0; end -= std::min(end, most))
        call.visit(end - std::min(end, most), end,
                   [&](MathCall& there) { gap.before = goodLane(there, 0, there.lanes(), true); });
    for (uint64_t first = call.sampleOf(call.lanes()); !gap.after && first < call.sampleCount();
         first += most)
        call.visit(first, std::min(first + most, call.sampleCount()),
                   [&](MathCall& there) { gap.after = goodLane(there, 0, there.lanes(), false); });
    return gap;
}

void bridgeWhere(MathCall& call) {
    const MathValueBlock &conditions = call.truths(1), &values = call.reals(0);
    CallState& state = call.state();
    // `gapAround` still reads the values, but only those that don't change.
    call.give([&](size_t lane) {
        if (conditions.bits(lane) == 0 || state.hasNoGoodSample) return values.real(lane);
        const uint64_t index = call.sampleOf(lane);
        // The gap that was found last is reused while the index lies strictly between its ends,
        // and a missing end sets no limit. A gap between samples 10 and 20 serves 11 to 19, so a
        // long run of replaced samples is searched for once.
        const bool isKnown = state.gap && (!state.gap->before || state.gap->before->index < index) &&
                             (!state.gap->after || index < state.gap->after->index);
        if (!isKnown) state.gap = gapAround(call, lane);
        const auto& [before, after] = *state.gap;
        if (before && after) return bridgeBetween(call, lane, *before, *after);
        // At the start or end of the log there is a good sample on one side only, and its value is
        // held.
        if (before || after) return (before ? before : after)->value;
        // Set before throwing, so that later lanes with this state return their values at once
        // instead of searching the log again.
        state.hasNoGoodSample = true;
        throw MathVMException(quor::translate("declick_if: condition is never true"));
    });
}

constexpr MathOperationRow declickRows[] = {
    {MathOperation::Declick, removeClicks},
    {MathOperation::DeclickIf, bridgeWhere},
};

} // namespace

std::span<const MathOperationRow> declickOperations() {
    return declickRows;
}

} // namespace qtr
