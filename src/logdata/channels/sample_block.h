#pragma once

#include <cstddef>
#include <limits>
#include <vector>

#include "logdata/channels/raw_sample_layout.h"
#include "logdata/channels/time_span.h"

namespace qtr {

/// A sample's value as a double; one without a value is no number.
inline double realOfSample(const quor::TaggedNumber& sample) {
    if (sample.tag == quor::TaggedNumber::Double) return std::bit_cast<double>(sample.payload);
    return sample.tag == quor::TaggedNumber::None ? std::numeric_limits<double>::quiet_NaN()
                                                  : sample.toDouble();
}

/// Samples of a channel that follow one another. Its reader gives it the channel's layout and the room. The
/// channel fills `raw` where the block `hasRaw`, else `cells`, and `times` unless that is empty.
struct SampleBlock {
    RawSampleLayout layout;
    std::vector<uint8_t> raw{}; ///< little-endian, `RawSampleLayout::rawBytes` for each sample
    std::vector<quor::TaggedNumber> cells{};
    std::vector<LogTime> times{};

    size_t size() const { return cells.size(); }
    bool hasRaw() const { return layout.rawBytes() != 0; }

    /// Makes room for so many samples.
    void resize(size_t count, bool withTimes);
    /// Keeps only so many.
    void truncate(size_t count) { resize(count, !times.empty()); }
    /// Gives the first samples the times of a fixed rate, if times are wanted.
    void fillTimes(uint64_t firstIndex, size_t count, LogTime period);

    /// A raw sample after the bit operations, with the tag of its storage; none where the bytes lack it.
    quor::TaggedNumber fetch(size_t index) const;
    /// The same for all samples, into the cells.
    void fetchAll();
    /// Puts the numbers that the raw samples mean into the cells. Without raw samples these stay.
    void convertGeneric();
};

} // namespace qtr
