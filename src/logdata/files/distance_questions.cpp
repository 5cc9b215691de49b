/*
 * Splits a question about distances into two steps: finding the result with a `DistanceLookup`,
 * and reporting it later. `answer` does the finding at once and returns a function that only
 * delivers the finished result. The factories build the matching `Find` functions, which capture
 * everything by value because they outlive the call that made them.
 */
#include "logdata/files/distance_questions.h"

#include <algorithm>

#include "logdata/evaluation/distance_lookup.h"

namespace qtr {

DistanceQuestion::DistanceQuestion(const quor::GuardedObject* receiver, Find find)
    : guard(receiver), find(std::move(find)) {}

DistanceQuestion::Report DistanceQuestion::answer(DistanceLookup& distances) const {
    // `find` runs while this function is being created, so the report no longer needs the lookup.
    // Cancellation and the receiver are checked only when the report runs, since either may change
    // in between.
    return [future = future, guard = guard, report = find(distances)] {
        if (future->isCancelled() || !guard.isAlive()) return;
        // Set before the report, so that a receiver who looks at the future from there sees it
        // finished.
        future->finished = true;
        report();
    };
}

DistanceQuestion::Find DistanceQuestion::between(LogTime first, LogTime second,
                                                 std::function<void(double)> report) {
    return [=](DistanceLookup& lookup) -> Report {
        // The sign shows the order: 1500 m at `first` and 1200 m at `second` give 300, and the
        // reverse gives -300.
        return [=, metres = lookup.distanceAt(first) - lookup.distanceAt(second)] { report(metres); };
    };
}

DistanceQuestion::Find DistanceQuestion::rangeFrom(LogTime reference, LogTimeRange times,
                                                   std::function<void(DistanceRange)> report) {
    return [=](DistanceLookup& lookup) -> Report {
        const double from = lookup.distanceAt(reference);
        // Sorting keeps `start` at or below `end` even if the times are reversed. With the
        // reference at 1000 m and the times at 1300 m and 900 m, the range is -100 to 300. The
        // braces make `std::minmax` return copies; with two plain arguments it would return
        // references to temporaries that are gone after this statement.
        const auto [start, end] =
            std::minmax({lookup.distanceAt(times.start) - from, lookup.distanceAt(times.end) - from});
        return [=, found = DistanceRange{start, end}] { report(found); };
    };
}

DistanceQuestion::Find DistanceQuestion::timesFrom(LogTime reference, DistanceRange metres,
                                                   std::function<void(LogTimeRange)> report) {
    return [=](DistanceLookup& lookup) -> Report {
        const double from = lookup.distanceAt(reference);
        // The metres are relative to the reference, but the times found are not: with the
        // reference at 1000 m, -100 to 300 gives the times at 900 m and 1300 m.
        const auto [start, end] = std::minmax(
            {lookup.timeAtDistance(from + metres.start), lookup.timeAtDistance(from + metres.end)});
        return [=, found = LogTimeRange{start, end}] { report(found); };
    };
}

} // namespace qtr
