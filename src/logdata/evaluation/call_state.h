#pragma once

#include <optional>
#include <vector>

#include "logdata/channels/sample_cache.h"
#include "logdata/channels/time_span.h"

namespace qtr {

/// Values of the first samples, computed in their order.
class ValueSequence {
  public:
    uint64_t size() const { return storedCount + newest.size(); }
    double operator[](uint64_t index) const;
    /// There will be no more than the given number.
    void append(double value, uint64_t sampleCount);

  private:
    SampleCache<double> stored;
    uint64_t storedCount = 0;
    std::vector<double> newest;
};

/// What one call in a script keeps from sample to sample. Each function uses its own parts.
struct CallState {
    struct Point {
        uint64_t index = 0;
        double value = 0;
    };
    /// Samples whose condition holds, between those where it doesn't.
    struct Gap {
        std::optional<Point> before, after;
    };
    struct Kernel {
        double lowFrequency = 0, highFrequency = 0;
        std::vector<double> taps{};
    };
    struct Position {
        uint64_t index;
        double longitude, latitude;
    };
    struct Fetched {
        Point point;
        size_t layer;
    };

    SampleCache<double> arguments; ///< values of the first one
    ValueSequence totals;
    double lastSummand = 0; ///< the argument at the last of those
    std::optional<Gap> gap;
    bool hasNoGoodSample = false;
    Kernel kernel;
    std::optional<Position> position;
    std::optional<Fetched> fetched[2]; ///< from an even and from an odd sample
};

} // namespace qtr
