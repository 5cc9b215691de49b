#pragma once

#include <optional>
#include <vector>

#include "logdata/channels/sample_cache.h"
#include "logdata/channels/time_span.h"

namespace qtr {

/// Values of consecutive samples from the first on. The newest are kept in memory, all others in a cache.
class ValueSequence {
  public:
    uint64_t size() const { return storedCount + newest.size(); }
    double operator[](uint64_t index) const;
    /// Adds the next value. `sampleCount` is the most values that there can be.
    void append(double value, uint64_t sampleCount);

  private:
    SampleCache<double> stored;
    uint64_t storedCount = 0;
    std::vector<double> newest;
};

/// Data that one function call in a script keeps from sample to sample. Each function uses only some of the
/// members.
struct CallState {
    struct Point {
        uint64_t index = 0;
        double value = 0;
    };
    /// The good samples before and after those that `declick_if` replaces.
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

    SampleCache<double> arguments; ///< values of the first argument
    ValueSequence totals;
    double lastSummand = 0; ///< the argument at the last sample in `totals`
    std::optional<Gap> gap;
    bool hasNoGoodSample = false;
    Kernel kernel;
    std::optional<Position> position;
    std::optional<Fetched> fetched[2]; ///< the last values that were read at an even and at an odd index
};

} // namespace qtr
