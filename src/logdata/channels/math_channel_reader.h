#pragma once

#include <optional>
#include <span>

#include "framework/units/unit_scaling.h"
#include "logdata/channels/log_channel.h"

namespace qtr {

/// A cursor that moves through a channel's physical values, by index or by time. It reads them in windows,
/// and keeps the previous window, so that short steps back are cheap. Only one thread may use it at a time.
class MathChannelReader {
  public:
    /// Whether a channel that begins after time 0 gets an additional first sample: a NaN at time 0.
    enum class Leading { Added, Omitted };

    MathChannelReader() = default;
    /// The channel may be null.
    explicit MathChannelReader(quor::RCPtr<LogChannel> channel, Leading leading = Leading::Added,
                               size_t windowSize = 256);

    /// Applied by `valueAtCursor` and `valueAtTime`.
    quor::units::UnitScaling scaling;
    /// If set, it replaces the channel's own interpolation.
    std::optional<Interpolation> interpolationOverride;

    const quor::RCPtr<LogChannel>& channel() const { return source; }

    // These use the channel's present info.

    uint64_t sampleCount() { return current().sampleCount; }
    bool isConstant() { return current().isConstant; }
    /// Never fixed if the channel begins after time 0.
    LogRate rate() { return current().rate; }
    /// 0 unless the rate is fixed.
    LogTime fixedPeriod() { return current().fixedPeriod; }
    /// Returns the frequency; 0 or -1 if the channel has no period.
    double rateHz();
    LogTime timeOfIndex(uint64_t index);
    /// Returns the last sample at or before the time. For a fixed rate, the index may be past the end.
    std::optional<uint64_t> indexAtTime(LogTime time);

    // These move the cursor. They return false if there is no sample, and the cursor then has no position.

    bool seek(uint64_t index) { return moveTo(isConstant() ? 0 : index); }
    bool seekLast() { return sampleCount() != 0 && seek(sampleCount() - 1); }
    /// For a constant channel, returns true only for time 0.
    bool seekTime(LogTime time);
    bool advance(uint64_t count) { return hasSample() && moveTo(position() + count); }
    bool nextWindow() { return hasSample() && moveTo(window.end()); }
    void releaseWindows();

    bool hasSample() const { return window.block.size() != 0; }
    uint64_t position() const { return window.start + cursor; }
    LogTime timeAtCursor() const;
    /// NaN if the cursor has no position.
    quor::TaggedNumber valueAtCursor() const;
    /// The integer in the raw sample before scaling; empty if the channel has no raw integers.
    quor::TaggedNumber rawValueAtCursor() const;
    /// Returns the values from the cursor to the end of its window, without `scaling`.
    std::span<const quor::TaggedNumber> valuesFromCursor() const {
        return std::span(window.block.cells).subspan(cursor);
    }

    /// Returns the interpolated value at a time; empty outside of the samples. Moves the cursor.
    quor::TaggedNumber valueAtTime(LogTime time);

  private:
    struct Description {
        LogChannelInfoPtr info;
        int version = 0;
        RawSampleLayout layout;
        LogRate rate = LogRate::undefined();
        LogTime fixedPeriod = 0, startTime = 0;
        uint64_t sampleCount = 0;
        bool isConstant = false, hasLeadingSample = false;
    };
    struct Window {
        uint64_t start = 0;
        SampleBlock block{};

        uint64_t end() const { return start + block.size(); }
        bool holds(uint64_t index) const { return index >= start && index < end(); }
    };

    const Description& current() {
        if (source && source->infoVersion() != known.version) refresh();
        return known;
    }
    void refresh();
    bool moveTo(uint64_t index);
    bool leave();
    void load(uint64_t start);
    double cubicBetween(uint64_t index, double fraction);

    quor::RCPtr<LogChannel> source;
    Leading leading = Leading::Added;
    size_t windowSize = 256;
    Description known;
    Window window, spare;
    size_t cursor = 0;
};

} // namespace qtr
