#pragma once

#include <limits>

#include "logdata/channels/sample_cache.h"

namespace qtr {

/// The range of the finite values among some samples. `mid` is NaN if there are none.
struct PeakRecord {
    float mid = std::numeric_limits<float>::quiet_NaN();
    float halfRange = 0;

    static PeakRecord enclosing(double lowest, double highest);
    double minimum() const { return double(mid) - halfRange; }
    double maximum() const { return double(mid) + halfRange; }
};

/// The envelope of a channel's samples. Charts can draw it instead of many samples.
struct PeakData {
    uint64_t samplesPerRecord = 0; ///< 0 if there is no peak data
    SampleCache<PeakRecord> records;

    uint64_t recordCount() const { return records.available(0); }
};

/// Builds peak data from a channel's values, which must be added in their order.
class PeakDataBuilder {
  public:
    explicit PeakDataBuilder(uint64_t sampleCount);

    /// False if there are so few samples that charts can draw them all.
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
