/*
 * Checks how markers divide a log into laps and splits, how laps are looked up, and how markers
 * are timed and sorted. Helpers build markers from whole seconds and can be nested, as in
 * disabled(split(at(15))). Lap tables are compared as short texts, which show ends and splits at a
 * glance.
 */
#include "logdata/channels/log_data_lap_info.h"

#include <gmock/gmock.h>

using namespace qtr;
using testing::ElementsAre;

namespace {

constexpr LogTime second = nanosecondsPerSecond;
constexpr uint8_t lapBeacon = 32, otherBeacon = 7;

LogMarker at(LogTime seconds, uint8_t beacon = lapBeacon) {
    LogMarker marker;
    marker.time = seconds * second;
    marker.beacon = beacon;
    return marker;
}

LogMarker split(LogMarker marker) {
    marker.isSplit = true;
    return marker;
}

LogMarker disabled(LogMarker marker) {
    marker.isEnabled = false;
    return marker;
}

/// Returns the ends of the laps and their splits in seconds, such as "10: 20:15+17+ 30: ".
std::string textOf(const LogDataLapInfo& info) {
    std::string text;
    for (const LogDataLapInfo::Lap& lap : info.laps) {
        text += std::to_string(lap.end / second) + ":";
        for (const LogTime split : lap.splits) text += std::to_string(split / second) + "+";
        text += " ";
    }
    return text;
}

} // namespace

TEST(LogLaps, LieBetweenTheMarkersOfTheirBeacon) {
    // Enabled markers of the lap beacon end laps; split markers and those of other beacons become
    // splits, and disabled ones are ignored. The rest of the log up to 30 s forms the last lap.
    // That lap lists no split for the marker at 25 when laps precede it, but a log with one single
    // lap keeps its splits, as in 30:5+.
    const struct {
        LogDataMarkerInfo markers;
        uint8_t beacon;
        const char* laps;
    } cases[] = {
        {{}, lapBeacon, "30: "},
        {{at(10), at(15, otherBeacon), at(20)}, lapBeacon, "10: 20:15+ 30: "},
        {{at(10), split(at(12)), at(20), at(25, otherBeacon)}, lapBeacon, "10: 20:12+ 30: "},
        {{at(5, otherBeacon), disabled(at(10)), disabled(split(at(15)))}, lapBeacon, "30:5+ "},
        {{at(10), at(20, noLapBeacon)}, noLapBeacon, "30:10+20+ "},
    };
    for (const auto& [markers, beacon, laps] : cases)
        EXPECT_EQ(textOf(buildLapTable(markers, beacon, 30 * second)), laps);
}

TEST(LogLaps, AreFoundByTimeAndByNumber) {
    const LogDataLapInfo info = buildLapTable({at(10), at(20)}, lapBeacon, 30 * second);
    EXPECT_EQ(LogDataLapInfo().lapAt(5), -1);
    // A boundary belongs to the lap it starts, so 10 is in lap 1. Times outside the log are
    // clamped to the first or last lap.
    const std::pair<LogTime, int> times[] = {{-5, 0}, {0, 0}, {9, 0}, {10, 1}, {29, 2}, {99, 2}};
    for (const auto& [time, lap] : times) EXPECT_EQ(info.lapAt(time * second), lap) << time;
    // Lap -1 stands for the whole log, and numbers beyond the table give an empty range.
    const std::pair<int, LogTimeRange> ranges[] = {
        {-2, {}}, {-1, {0, 30 * second}}, {1, {10 * second, 20 * second}}, {3, {}}};
    for (const auto& [lap, range] : ranges) EXPECT_EQ(info.lapRange(lap), range) << lap;
}

TEST(LogMarkers, TellTheTimeSinceTheLapBegan) {
    LogDataMarkerInfo markers{split(at(5)), at(10), split(at(30)), at(50, 7), disabled(at(60)), at(70)};
    markers.front().lapTime = markers.front().splitTime = 99;
    timeMarkers(markers, lapBeacon);
    std::vector<LogTime> laps, splits;
    for (const LogMarker& marker : markers) {
        laps.push_back(marker.lapTime / second);
        splits.push_back(marker.splitTime / second);
    }
    // The marker at 70 counts from the one at 10, giving 60, because neither the other beacon at
    // 50 nor the disabled marker at 60 starts a lap. The first lap marker has no predecessor and
    // gets 0.
    EXPECT_THAT(laps, ElementsAre(0, 0, 0, 0, 0, 60));
    // The split at 30 is 20 after the lap marker at 10; the split at 5 precedes any lap and stays
    // at 0.
    EXPECT_THAT(splits, ElementsAre(0, 0, 20, 0, 0, 0));
}

TEST(LogMarkers, HaveOneOrder) {
    LogMarker named = at(10), laterKind = at(10), earlier = at(9);
    named.name = "Box";
    laterKind.kind = 3;
    earlier.kind = 255;
    LogDataMarkerInfo markers{laterKind, named, at(10), earlier};
    // Copied before sorting, which moves the elements.
    const LogMarker plain = markers[2];
    sortMarkers(markers);
    // Time decides first, even against kind 255, then kind, then name. Comparing names before
    // kinds would put the unnamed laterKind ahead of named.
    EXPECT_THAT(markers, ElementsAre(earlier, plain, named, laterKind));
}
