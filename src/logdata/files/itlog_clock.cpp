/*
 * Maps the stamps of records to times, through a list of origins that each hold from one record
 * on. `add` must get the stamps in file order, since it counts the records itself and compares a
 * stamp with the two before it. `timeOf` then only subtracts the origin that applies, so it needs
 * at least one added record.
 */
#include "logdata/files/itlog_clock.h"

#include <algorithm>

namespace qtr {

namespace {

constexpr int64_t ticksPerSecond = 10'000'000, longestPause = 24 * 3600 * ticksPerSecond;

/// True if a record can follow another one after this many ticks.
bool mayFollow(int64_t ticks) {
    return ticks >= 0 && ticks <= longestPause;
}

} // namespace

void ITLogClock::setOrigin(uint64_t record, uint64_t origin) {
    // A second origin for the same record replaces the first, so `firstRecord` stays strictly
    // ascending for the search in `timeOf`.
    if (settings.empty() || settings.back().firstRecord != record) settings.push_back({record, origin});
    settings.back().origin = origin;
}

void ITLogClock::add(uint64_t stamp) {
    const uint64_t record = count++;
    if (record == 0) {
        setOrigin(0, stamp);
        last = {stamp, 0, stamp};
        return;
    }
    const auto ticksSince = [stamp](const Moment& moment) {
        return int64_t(stamp - moment.origin - uint64_t(moment.ticks));
    };
    const int64_t sinceLast = ticksSince(last), sinceBeforeLast = record > 1 ? ticksSince(beforeLast) : -1;
    Moment next{stamp};
    ++strayCount;
    if (mayFollow(sinceLast)) {
        next.ticks = last.ticks + sinceLast;
        next.origin = last.origin;
        if (sinceLast > 0 && sinceLast <= ticksPerSecond) interval = sinceLast;
        strayCount = 0;
    } else if (mayFollow(sinceBeforeLast)) { // only the stamp of the previous record is wrong
        // If the record before the wrong one had 0 ticks and this one has 20,000, the wrong one
        // gets 10,000. Its own origin makes `timeOf` return that in spite of its stamp.
        next.ticks = beforeLast.ticks + sinceBeforeLast;
        next.origin = beforeLast.origin;
        last.ticks = beforeLast.ticks + sinceBeforeLast / 2;
        setOrigin(record - 1, last.stamp - uint64_t(last.ticks));
        setOrigin(record, next.origin);
        strayCount = 0;
    } else { // the clock was set
        // The record is put one usual interval after the last, and counts as a stray until a later
        // stamp fits.
        next.ticks = last.ticks + interval;
        next.origin = stamp - uint64_t(next.ticks);
        setOrigin(record, next.origin);
    }
    beforeLast = last;
    last = next;
}

LogTime ITLogClock::timeOf(uint64_t record, uint64_t stamp) const {
    const auto setting =
        settings.size() == 1
            ? settings.begin()
            : std::prev(std::ranges::upper_bound(settings, record, {}, &Setting::firstRecord));
    return LogTime(stamp - setting->origin) * nanosecondsPerTick;
}

} // namespace qtr
