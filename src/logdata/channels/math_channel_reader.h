#pragma once

#include <optional>
#include <span>

#include "framework/units/unit_scaling.h"
#include "logdata/channels/log_channel.h"

namespace qtr {

/// A cursor over a channel's physical values, by index or by time. It reads them in windows, and keeps the
/// one before, so that short steps back cost nothing. One thread uses it at a time; what the channel throws
/// passes.
class MathChannelReader {
  public:
    /// Whether a channel that begins after 0 gets one more sample in front: no number, at 0.
    enum class Leading { Added, Omitted };

    MathChannelReader() = default;
    /// The channel may be null.
    explicit MathChannelReader(quor::RCPtr<LogChannel> channel, Leading leading = Leading::Added,
                               size_t windowSize = 256);

    /// Applied to the value at the cursor, and so to those at times.
    quor::units::UnitScaling scaling;
    /// Goes before the channel's own.
    std::optional<Interpolation> interpolationOverride;

    const quor::RCPtr<LogChannel>& channel() const { return source; }

    // These follow the channel's info.

    uint64_t sampleCount() { return current().sampleCount; }
    bool isConstant() { return current().isConstant; }
    /// A fixed rate that begins after 0 counts as variable.
    LogRate rate() { return current().rate; }
    /// 0 unless the rate is fixed.
    LogTime fixedPeriod() { return current().fixedPeriod; }
    /// 0 for what never changes, -1 without a period.
    double rateHz();
    LogTime timeOfIndex(uint64_t index);
    /// The last sample at or before a time; for a fixed rate also one beyond the end.
    std::optional<uint64_t> indexAtTime(LogTime time);

    // Moves answer whether there is a sample. Without one, the cursor stands nowhere.

    /// A constant channel has its one sample at any index.
    bool seek(uint64_t index) { return moveTo(isConstant() ? 0 : index); }
    bool seekLast() { return sampleCount() != 0 && seek(sampleCount() - 1); }
    /// A constant channel has its sample at 0 alone.
    bool seekTime(LogTime time);
    bool advance(uint64_t count) { return hasSample() && moveTo(position() + count); }
    bool nextWindow() { return hasSample() && moveTo(window.end()); }
    void releaseWindows();

    bool hasSample() const { return window.block.size() != 0; }
    uint64_t position() const { return window.start + cursor; }
    LogTime timeAtCursor() const;
    /// No number where it stands nowhere.
    quor::TaggedNumber valueAtCursor() const;
    /// The integer that a sensor would scale; none where the channel has no raw integers.
    quor::TaggedNumber rawValueAtCursor() const;
    /// To the end of its window, without `scaling`.
    std::span<const quor::TaggedNumber> valuesFromCursor() const {
        return std::span(window.block.cells).subspan(cursor);
    }

    /// Interpolated; none outside of the samples. It moves the cursor.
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
