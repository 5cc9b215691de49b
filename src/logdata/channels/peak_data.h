#pragma once

#include <limits>

#include "logdata/channels/sample_cache.h"

namespace qtr {

/// What the finite values of some samples lie within. Without one, its middle is no number.
struct PeakRecord {
    float mid = std::numeric_limits<float>::quiet_NaN();
    float halfRange = 0;

    static PeakRecord enclosing(double lowest, double highest);
    double minimum() const { return double(mid) - halfRange; }
    double maximum() const { return double(mid) + halfRange; }
};

/// The envelope of a channel's samples, by which a chart draws many of them at once.
struct PeakData {
    uint64_t samplesPerRecord = 0; ///< 0 where there is none
    SampleCache<PeakRecord> records;

    uint64_t recordCount() const { return records.available(0); }
};

/// Takes a channel's values in their order.
class PeakDataBuilder {
  public:
    /// Throws as `SampleCache::reserve` does.
    explicit PeakDataBuilder(uint64_t sampleCount);

    /// False for so few samples that charts draw them all.
    bool isNeeded() const { return data.samplesPerRecord != 0; }
    void add(double value);
    PeakData finish();

  private:
    void endGroup();
    void flush();

    PeakData data;
    std::vector<PeakRecord> unwritten;
    uint64_t groupSize = 0;
    double lowest = std::numeric_limits<double>::infinity(), highest = -lowest;
};

} // namespace qtr
