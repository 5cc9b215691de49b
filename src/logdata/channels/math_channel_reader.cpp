/*
 * Finds a channel's sample by index or by time and serves its physical value from a window of
 * converted samples. Calls that depend on the channel's description first refresh it if the info
 * version has changed. Seeks then end in `moveTo`, which reuses one of the two windows or loads a
 * new one, and the cursor's accessors read only that window. If a NaN sample is added at time 0,
 * indices here are one higher than those of the source, so `hasLeadingSample` is subtracted or
 * added where the two meet.
 */
#include "logdata/channels/math_channel_reader.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "logdata/channels/sensor_conversion.h"

namespace qtr {

using quor::TaggedNumber;

MathChannelReader::MathChannelReader(quor::RCPtr<LogChannel> channel, Leading leading, size_t windowSize)
    : source(std::move(channel)), leading(leading), windowSize(windowSize) {
    // Without a channel the default description stays. Its count is 0, so seeks find nothing.
    if (source) refresh();
}

void MathChannelReader::refresh() {
    // The version is read before the info. If the info changes in between, the older version is
    // kept, and the next call of `current` refreshes again.
    Description next{.version = source->infoVersion()};
    next.info = source->info();
    next.layout = next.info->rawSampleLayout();
    next.isConstant = next.info->isConstant();
    next.rate = next.isConstant ? LogRate{LogRateKind::Constant} : next.info->rate();
    next.sampleCount = next.info->sampleCount;
    next.startTime = next.sampleCount == 0 ? 0 : source->sampleTime(0);
    if (next.startTime > 0) {
        // A fixed rate implies that sample n is at n periods, which is wrong for a late start. As
        // a variable rate, the channel gets its times from the source.
        if (next.isConstant || next.rate.isFixed()) next.rate = {LogRateKind::Variable};
        next.isConstant = false;
        next.hasLeadingSample = leading == Leading::Added;
        next.sampleCount += next.hasLeadingSample;
    }
    if (next.rate.isFixed()) next.fixedPeriod = periodNs(next.rate);
    // Without a period, no index could be turned into a time, so the channel counts as empty.
    if (next.rate.isFixed() && next.fixedPeriod == 0) next.sampleCount = 0;
    // The windows stay valid if only settings such as the limits have changed.
    if (next.sampleCount != known.sampleCount || next.fixedPeriod != known.fixedPeriod ||
        next.startTime != known.startTime || next.layout.declaredType != known.layout.declaredType)
        releaseWindows();
    known = std::move(next);
}

double MathChannelReader::rateHz() {
    const LogRate now = rate();
    if (periodNs(now) != 0) return 1 / secondsOf(periodNs(now));
    // Constant and switched-off channels give 0, other rates without a period give -1.
    return now.kind == LogRateKind::Constant || now.kind == LogRateKind::Off ? 0 : -1;
}

LogTime MathChannelReader::timeOfIndex(uint64_t index) {
    // `current` brings `known` up to date, so the lines below can read `known` directly.
    if (current().rate.isFixed()) return LogTime(index * uint64_t(known.fixedPeriod));
    if (known.isConstant) return known.startTime;
    if (known.rate.kind == LogRateKind::Undefined || (known.hasLeadingSample && index == 0)) return 0;
    if (window.holds(index) && !window.block.times.empty()) return window.block.times[index - window.start];
    return source->sampleTime(index - known.hasLeadingSample);
}

std::optional<uint64_t> MathChannelReader::indexAtTime(LogTime time) {
    if (current().fixedPeriod != 0) return uint64_t(std::max<LogTime>(time, 0) / known.fixedPeriod);
    if (known.isConstant || known.sampleCount == 0 || known.rate.kind == LogRateKind::Undefined)
        return std::nullopt;
    // Times before the first real sample belong to the added NaN sample, if there is one.
    if (time < known.startTime) return known.hasLeadingSample ? std::optional(0) : std::nullopt;
    const std::vector<LogTime>& times = window.block.times;
    // The window's last time is excluded, because a later window may hold a sample at or nearer to
    // the time. With times 10, 20 and 30, time 25 finds 30 at place 2, so the result is `start` +
    // 1.
    if (!times.empty() && time >= times.front() && time < times.back())
        return window.start + uint64_t(std::ranges::upper_bound(times, time) - times.begin()) - 1;
    const std::optional<uint64_t> index = source->findSample(time);
    return index ? std::optional(*index + known.hasLeadingSample) : std::nullopt;
}

bool MathChannelReader::seekTime(LogTime time) {
    if (isConstant()) return seek(0) && time == 0;
    // `indexAtTime` raises negative times to 0, so they must be refused here for a fixed rate. An
    // index past the end is refused by `moveTo`.
    const std::optional<uint64_t> index = known.rate.isFixed() && time < 0 ? std::nullopt : indexAtTime(time);
    return index ? moveTo(*index) : leave();
}

bool MathChannelReader::leave() {
    // An empty window isn't swapped, or it would displace the useful spare.
    if (hasSample()) std::swap(window, spare);
    window.block.truncate(0);
    cursor = 0;
    return false;
}

bool MathChannelReader::moveTo(uint64_t index) {
    if (index >= current().sampleCount) return leave();
    if (spare.holds(index) && !window.holds(index)) std::swap(window, spare);
    if (!window.holds(index)) {
        // After a step back, further steps back are likely. So the new window ends where the present one
        // begins.
        const uint64_t earliest = known.hasLeadingSample && index != 0 ? 1 : 0;
        const bool stepsBack = hasSample() && index < window.start && window.start - index <= windowSize;
        // With a window size of 256, a step from a window that starts at 1000 to index 999 loads
        // 744 to 999. The maximum keeps the subtraction from going below 0, and keeps the start
        // off the added sample, which is loaded separately.
        const uint64_t start = stepsBack ? std::max(window.start, windowSize + earliest) - windowSize : index;
        leave();
        load(start);
        // The source may deliver fewer samples than it has announced.
        if (!window.holds(index)) return leave();
    }
    cursor = index - window.start;
    return true;
}

void MathChannelReader::load(uint64_t start) {
    SampleBlock block = std::exchange(window.block, {}); // the window stays empty if this throws
    block.layout = known.layout;
    // The added sample gets a window of its own, since the source can't deliver it.
    if (known.hasLeadingSample && start == 0) {
        block.resize(1, true);
        block.cells[0] = TaggedNumber::quietNaN();
    } else {
        // Times are stored only if they can't be calculated from the index. The subtraction can't
        // wrap, as `moveTo` has checked the index, and `start` isn't above it.
        block.resize(std::min(windowSize, known.sampleCount - start),
                     !known.rate.isFixed() && !known.isConstant);
        block.truncate(source->readSamples(block, start - known.hasLeadingSample));
        if (block.hasRaw())
            known.info->convertBlock(block);
        else if (known.info->sensor())
            scaleBlock(*known.info->sensor(), block);
    }
    window = {start, std::move(block)};
}

void MathChannelReader::releaseWindows() {
    window = Window();
    spare = Window();
    cursor = 0;
}

LogTime MathChannelReader::timeAtCursor() const {
    if (!hasSample()) return 0;
    return window.block.times.empty() ? LogTime(position() * uint64_t(known.fixedPeriod))
                                      : window.block.times[cursor];
}

TaggedNumber MathChannelReader::valueAtCursor() const {
    if (!hasSample()) return TaggedNumber::quietNaN();
    const TaggedNumber& cell = window.block.cells[cursor];
    // Without a scaling, the cell keeps its own number type instead of becoming a real number.
    return scaling.isIdentity() ? cell : scaling.apply(realOfSample(cell));
}

TaggedNumber MathChannelReader::rawValueAtCursor() const {
    const RawSampleLayout& layout = window.block.layout;
    if (!hasSample() || !window.block.hasRaw() || layout.decodeType == TaggedNumber::Float ||
        layout.arithmetic == Arithmetic::Floating)
        return {};
    const uint64_t bits = known.info->rawValueOf(window.block.fetch(cursor)).payload;
    return {bits, layout.decodeType == TaggedNumber::UInt64 ? TaggedNumber::UInt64 : TaggedNumber::Int64};
}

TaggedNumber MathChannelReader::valueAtTime(LogTime time) {
    // A constant channel has its value at all times, but `seekTime` would accept only time 0.
    if (!(isConstant() ? seek(0) : seekTime(time))) return {};
    const TaggedNumber before = valueAtCursor();
    const LogTime start = timeAtCursor();
    const uint64_t index = position();
    const Interpolation mode = interpolationOverride.value_or(known.info->interpolation);
    const bool holds = mode < Interpolation::Linear || mode > Interpolation::Cubic;
    // `advance` moves the cursor, so the first sample was copied before. The last check also
    // prevents a division by zero below if two samples have the same time.
    if (holds || time == start || !advance(1) || timeAtCursor() <= start) return before;

    const TaggedNumber after = valueAtCursor();
    if (before.tag == TaggedNumber::None || after.tag == TaggedNumber::None) return before;
    const double fraction = double(time - start) / double(timeAtCursor() - start);
    if (mode == Interpolation::Cubic) return cubicBetween(index, fraction);
    // Modes between linear and cubic follow half a cosine wave: a fraction of 0.25 becomes about
    // 0.146.
    return lerp(before, after,
                mode == Interpolation::Linear ? fraction : (1 - std::cos(fraction * std::numbers::pi)) / 2);
}

double MathChannelReader::cubicBetween(uint64_t index, double h) {
    const auto pointAt = [this](uint64_t place) {
        moveTo(place);
        return std::pair(double(timeAtCursor()), realOfSample(valueAtCursor()));
    };
    // The first sample has no predecessor and stands in for it.
    const auto [t0, y0] = pointAt(std::max<uint64_t>(index, 1) - 1);
    const auto [t1, y1] = pointAt(index);
    const auto [t3, y3] = pointAt(index + 2);
    // Read last, so that the cursor ends at `index` + 1, as in the other modes.
    const auto [t2, y2] = pointAt(index + 1);
    if (known.rate.isFixed()) {
        const double a0 = y3 - y2 - y0 + y1, a1 = y0 - y1 - a0, a2 = y2 - y0;
        return ((a0 * h + a1) * h + a2) * h + y1;
    }
    // The slopes at both ends are scaled to the middle interval, so uneven spacing is allowed for.
    // With equal spacing, `m0` is (y2 - y0) / 2. The curve gives y1 at h = 0 and y2 at h = 1.
    const double m0 = (y2 - y0) / ((t1 - t0) / (t2 - t1) + 1), m1 = (y3 - y1) / ((t3 - t2) / (t2 - t1) + 1);
    return y1 + (m0 + (3 * (y2 - y1) - 2 * m0 - m1 + (m0 + m1 - 2 * (y2 - y1)) * h) * h) * h;
}

} // namespace qtr
