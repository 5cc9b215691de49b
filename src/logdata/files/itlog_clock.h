#pragma once

#include <cstdint>
#include <vector>

#include "logdata/channels/time_span.h"

namespace qtr {

/// Computes the times of an ITLog file's records from their stamps. A stamp counts units of 100 ns. The
/// logger's clock may have been set while it recorded, and some stamps may be damaged. Even then, the
/// computed times never decrease, and no record is more than a day after the one before.
class ITLogClock {
  public:
    /// Adds the stamp of the next record.
    void add(uint64_t stamp);
    /// Returns a record's time. The first record has the time 0.
    LogTime timeOf(uint64_t record, uint64_t stamp) const;
    /// Returns the number of records, without garbage at the end.
    uint64_t recordCount() const {
        return count - (strayCount > 1 && strayCount + 1 < count ? strayCount : 0);
    }

  private:
    static constexpr int64_t nanosecondsPerTick = 100;

    struct Moment {
        uint64_t stamp = 0;
        int64_t ticks = 0;   ///< since the first record
        uint64_t origin = 0; ///< the stamp that belongs to the time 0
    };
    struct Setting {
        uint64_t firstRecord, origin;
    };

    void setOrigin(uint64_t record, uint64_t origin);

    std::vector<Setting> settings;
    Moment last, beforeLast;
    int64_t interval = 10'000; ///< usual ticks between two records
    uint64_t count = 0, strayCount = 0;
};

} // namespace qtr
