#pragma once

#include <cstddef>
#include <limits>
#include <vector>

#include "logdata/channels/raw_sample_layout.h"
#include "logdata/channels/time_span.h"

namespace qtr {

/// Returns a sample's value as a double, or NaN if it has no value.
inline double realOfSample(const quor::TaggedNumber& sample) {
    if (sample.tag == quor::TaggedNumber::Double) return std::bit_cast<double>(sample.payload);
    return sample.tag == quor::TaggedNumber::None ? std::numeric_limits<double>::quiet_NaN()
                                                  : sample.toDouble();
}

/// Consecutive samples of a channel. The reader sets the channel's layout and the size of the block. The
/// channel then fills `raw` if `hasRaw` is true, and `cells` otherwise. It also fills `times`, unless that is
/// empty.
struct SampleBlock {
    RawSampleLayout layout;
    std::vector<uint8_t> raw{}; ///< little-endian, `RawSampleLayout::rawBytes` for each sample
    std::vector<quor::TaggedNumber> cells{};
    std::vector<LogTime> times{};

    size_t size() const { return cells.size(); }
    bool hasRaw() const { return layout.rawBytes() != 0; }

    /// Makes room for this many samples.
    void resize(size_t count, bool withTimes);
    /// Keeps only the first samples.
    void truncate(size_t count) { resize(count, !times.empty()); }
    /// Sets the times of the first samples, for a channel with a fixed rate. Does nothing if the block has no
    /// times.
    void fillTimes(uint64_t firstIndex, size_t count, LogTime period);

    /// Returns a raw sample after the bit operations; empty if `raw` doesn't contain it.
    quor::TaggedNumber fetch(size_t index) const;
    /// Puts the results of `fetch` for all samples into `cells`.
    void fetchAll();
    /// Decodes all raw samples to numbers in `cells`. Does nothing if there are no raw samples.
    void convertGeneric();
};

} // namespace qtr
