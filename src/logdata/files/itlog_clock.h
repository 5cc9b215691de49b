#pragma once

#include <cstdint>
#include <vector>

#include "logdata/channels/time_span.h"

namespace qtr {

/// Tells when the records of an ITLog file were taken. Their stamps count 100 ns each, by a clock that may be
/// set while it records, and some may be damaged. Times go on over all that: they never fall, and no pause is
/// longer than a day.
class ITLogClock {
  public:
    /// Takes the stamps in the order of their records.
    void add(uint64_t stamp);
    /// That of the first record is 0.
    LogTime timeOf(uint64_t record, uint64_t stamp) const;
    /// Without those at the end that follow no clock, unless that is so from the start: they are none.
    uint64_t recordCount() const {
        return count - (strayCount > 1 && strayCount + 1 < count ? strayCount : 0);
    }

  private:
    static constexpr int64_t nanosecondsPerTick = 100;

    struct Moment {
        uint64_t stamp = 0;
        int64_t ticks = 0;   ///< since the first record
        uint64_t origin = 0; ///< the stamp that would lie at 0
    };
    struct Setting {
        uint64_t firstRecord, origin;
    };

    void setOrigin(uint64_t record, uint64_t origin);

    std::vector<Setting> settings;
    Moment last, beforeLast;
    int64_t interval = 10'000; ///< between two records, as a rule
    uint64_t count = 0, strayCount = 0;
};

} // namespace qtr
