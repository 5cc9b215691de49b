/*
 * Checks how lap marks are read from the items of a log into sorted markers, and written back to
 * them. The fixture appends marks with a code and a run time in milliseconds, and read() makes new
 * LapMarks from the log's present items on each call. For writing, replace() gets the whole new
 * list and the lap start code, and leaves one item per marker.
 */
#include "logdata/stf/lap_mark.h"

#include <gmock/gmock.h>

#include "framework/base/narrow_cast.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

using qtr::LogMarker;
using qtr::stf::LapMarks;
using quor::DateTime;
using testing::ElementsAre;

namespace {

constexpr qtr::LogTime milliseconds = 1'000'000, seconds = 1'000 * milliseconds;

class LapMarkTest : public testing::Test {
  protected:
    /// Adds a mark like those of old loggers.
    SetupItemAdaptor append(uint8_t code, uint32_t runTimeMs = 0) {
        SetupItemAdaptor item = log.appendItem(TID_LAPMARK);
        item.insertValueT<uint8_t>(VID_LMCODE, code);
        item.insertValueT<uint32_t>(VID_RUNTIME, runTimeMs);
        return item;
    }
    LapMarks read() const { return LapMarks(log.storeItem()); }

    const Velmora5::Session session;
    SetupItemAdaptor log{session.root()};
};

} // namespace

TEST_F(LapMarkTest, TakeTheCodesOfOldLoggersTogether) {
    // Pairs of a stored code and the beacon that it is read as: 5, 20 and 35 all become 32, for
    // example, while 4 and 36 stay.
    const std::pair<int, int> codes[] = {{0, 0},   {4, 4},     {5, 32},    {20, 32},  {35, 32},
                                         {36, 36}, {39, 39},   {40, 42},   {41, 42},  {47, 49},
                                         {53, 53}, {236, 233}, {237, 237}, {255, 255}};
    for (const auto& [code, normalised] : codes) {
        append(uint8_t(code));
        EXPECT_EQ(read().markers()[0].beacon, normalised) << code;
        log.setItemCount(TID_LAPMARK, 0);
    }
    // With VID_MARKER_TYPE_EX the code is taken as it stands, so 20 is no longer turned into 32.
    append(20).insertValueT<uint8_t>(VID_MARKER_TYPE_EX, 7);
    EXPECT_EQ(read().markers()[0].beacon, 20);
    EXPECT_EQ(read().markers()[0].kind, 7);
}

TEST_F(LapMarkTest, TellWhichBeaconBeginsALap) {
    EXPECT_EQ(read().lapStartCode(), 32);
    // In order of time the codes are 2, 90, 40 and 50. The 2 and the 90, which has a marker type,
    // are passed over, and 40 is read as 42.
    append(2, 100);
    append(50, 300);
    append(40, 200);
    append(90, 150).insertValueT<uint8_t>(VID_MARKER_TYPE_EX, 1);
    EXPECT_EQ(read().lapStartCode(), 42);
    // A start code stored in the log wins over the one found from the marks.
    log.insertValueT<uint8_t>(VID_LAP_START_BEACON, 50);
    EXPECT_EQ(read().lapStartCode(), 50);
}

TEST_F(LapMarkTest, AreSortedAndCountFromTheFirstBeaconOn) {
    append(2, 500).setString(VID_NAME, "pit");
    append(3, 100).setString(VID_NAME, "first");
    append(50, 100).setString(VID_NAME, "second");
    const LapMarks marks = read();
    std::vector<std::string> names;
    for (const LogMarker& marker : marks.markers())
        names.push_back(marker.name.toUtf8() + (marker.isEnabled ? "" : " (off)"));
    EXPECT_THAT(names, ElementsAre("first", "second", "pit (off)"));
}

TEST_F(LapMarkTest, KeepAllThatAMarkerTells) {
    LogMarker full;
    full.kind = 2;
    full.time = 75'250 * milliseconds;
    full.beacon = 49;
    full.isEnabled = full.isVisible = false;
    full.isSplit = true;
    full.name = "Boxenstraße";
    full.comment = "two\nlines";
    full.clock = DateTime::fromCivil(2026, 3, 5, 23, 59, 58, 987);
    LogMarker undated;
    undated.time = 80 * seconds;
    undated.kind = 255;
    // Day 0 with a time of 25:01:01.5: it is read back as 1 January 2000, 01:01:01.500, so the
    // hours wrap after a day.
    undated.clock = {0, (25 * 3600 + 61) * seconds + 500 * milliseconds};

    LapMarks marks;
    marks.replace(log.storeItem(), {undated, full}, 49);
    std::vector<LogMarker> found = read().markers();
    ASSERT_EQ(found.size(), 2u);
    // Identifiers aren't part of what is compared, so they are copied first. Sorting by time puts
    // full, at 75.25 s, before undated, at 80 s.
    found[0].id = full.id;
    found[1].id = undated.id;
    undated.clock = DateTime::fromCivil(2000, 1, 1, 1, 1, 1, 500);
    EXPECT_EQ(found[0], full);
    EXPECT_EQ(found[1], undated);
    EXPECT_EQ(read().lapStartCode(), 49);
    EXPECT_FALSE(log.getItem(TID_LAPMARK, 0).hasValue(VID_NAME));
}

TEST_F(LapMarkTest, OfADayThatThereIsntKeepTheirTime) {
    for (const auto& [month, day, year, date] : {std::tuple(0, 5, 2026, DateTime()),
                                                 {13, 5, 2026, DateTime()},
                                                 {2, 30, 2026, DateTime()},
                                                 {12, 31, 79, DateTime::fromCivil(2079, 12, 31)},
                                                 {12, 31, 99, DateTime::fromCivil(1999, 12, 31)}}) {
        // Minutes and seconds are left out and count as zero, so the time is 2 h and 7 ms. Days
        // that don't exist leave only this time, and a year of two digits gets its century: 79 is
        // 2079, 99 is 1999.
        SetupItemAdaptor item = append(50);
        item.insertValueT<uint16_t>(VID_YEAR, uint16_t(year));
        item.insertValueT<uint8_t>(VID_MONTH, uint8_t(month));
        item.insertValueT<uint8_t>(VID_DAYS, uint8_t(day));
        item.insertValueT<uint8_t>(VID_HOURS, 2);
        item.insertValueT<uint16_t>(VID_MILLISECS, 7);
        EXPECT_EQ(read().markers()[0].clock, DateTime(date.julianDay, 7200 * seconds + 7 * milliseconds));
        log.setItemCount(TID_LAPMARK, 0);
    }
}

TEST_F(LapMarkTest, AreReplacedOneByOne) {
    for (const uint8_t code : {50, 60, 70}) append(code, code).setString(VID_COMMENT, std::to_string(code));
    LapMarks marks(log.storeItem());
    std::vector<LogMarker> changed = marks.markers();
    // After the swap and the erasure, the item commented 50 has 70 ms and the one commented 70 has
    // 50 ms, still in the old order of items.
    std::swap(changed[0].time, changed[2].time);
    changed.erase(changed.begin() + 1);
    changed.push_back({.kind = 255, .time = 10 * seconds, .beacon = 80});
    for (int run = 0; run < 2; ++run) {
        marks.replace(log.storeItem(), changed, 32);
        std::vector<std::string> items; // including a value that only newer programs know
        for (const SetupItemAdaptor item : log.childRange(TID_LAPMARK))
            items.push_back(std::to_string(item.getInteger(VID_LMCODE)) + " " +
                            std::to_string(item.getInteger(VID_RUNTIME)) + " " +
                            item.getUtf8String(VID_COMMENT));
        EXPECT_THAT(items, ElementsAre("49 70 50", "71 50 70", "80 10000 "));
    }
    EXPECT_THAT(marks.markers()[0].beacon, 71);
    // The copy gets an item of its own, but three runs add it only once: 3 + 1 = 4.
    changed.push_back(changed[0]); // has the same identifier, too
    for (int run = 0; run < 3; ++run) marks.replace(log.storeItem(), changed, 32);
    EXPECT_EQ(log.itemCount(TID_LAPMARK), 4);
    marks.replace(log.storeItem(), {}, 32);
    EXPECT_EQ(log.itemCount(TID_LAPMARK), 0);
}

TEST_F(LapMarkTest, StayWhenOneOfThemHasATimeThatFilesCantHold) {
    append(50, 1000);
    LapMarks marks(log.storeItem());
    // Run times are stored as unsigned 32-bit milliseconds, so -1 ms and 2^32 ms lie just outside
    // the range. The valid marker comes first in the list, and not even that one may reach the
    // log.
    for (const qtr::LogTime time : {-milliseconds, (qtr::LogTime(1) << 32) * milliseconds}) {
        std::vector<LogMarker> wrong = {{}, {.time = time}};
        EXPECT_THROW(marks.replace(log.storeItem(), wrong, 32), quor::narrow_cast_error);
        EXPECT_EQ(log.itemCount(TID_LAPMARK), 1);
        EXPECT_EQ(marks.markers().size(), 1u);
    }
}
