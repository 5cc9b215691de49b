/*
 * Checks the time at which a cursor is read and the value, text and sample it then shows. read()
 * hands the reader the cursors together with a function that finds channels by name, the distance
 * lookup and the laps. The lookup starts unbound, so a test that shifts cursors by distance must
 * bind the recorded distance to it first.
 */
#include "logdata/files/cursor_values.h"

#include "logdata/script_test.h"

using namespace qtr;
using testing::ElementsAre;

struct CursorValues : ScriptTest {
    CursorValues() {
        const auto isLinear = [](LogChannelInfo& info) {
            info.interpolation = Interpolation::Linear;
            info.sourceUnits = {"m", "distance"};
        };
        // The car stands still from 2 s to 4 s.
        distance = fixed("Distance", second, {0, 10, 20, 20, 20, 30, 40}, isLinear);
        fixed("Seconds", second, {0, 1, 2, 3, 4, 5, 6});
    }
    std::vector<CursorData> read(const LogCursors& cursors) {
        const auto find = [this](const quor::String& name) { return source->findChannel(name); };
        return reader.read(cursors, names, find, lookup, &laps);
    }
    /// Returns the times at which the channels are read.
    std::vector<double> timesAt(const LogCursors& cursors) {
        std::vector<double> times;
        for (const CursorData& data : read(cursors)) times.push_back(secondsOf(data.time));
        return times;
    }

    Channel distance;
    DistanceLookup lookup;
    LogDataLapInfo laps{.laps = {{0, second}, {second, 7 * second}}};
    std::vector<quor::String> names{"Seconds"};
    CursorValueReader reader;
};

TEST_F(CursorValues, AreThoseOfTheCursorsTime) {
    // Both times lie at 20 m, which the car first reaches at 2 s. Unshifted cursors must keep
    // their own time and not go by way of the distance, even once the lookup is bound.
    const LogCursors standing{.cursors = {{.time = 3 * second}, {.time = 4 * second}}};
    EXPECT_THAT(timesAt(standing), ElementsAre(3, 4)) << "without a distance channel";
    lookup.bind(distance);
    EXPECT_THAT(timesAt(standing), ElementsAre(3, 4));

    // The first cursor stands at 10 m, and 10 + 15 - 5 = 20 m is first reached at 2 s. The second
    // moves to 5 s and 30 m; 5 m less is 25 m, halfway between the samples of 4 s and 5 s.
    const LogCursors shifted{
        .cursors = {{.time = second, .distanceShift = 15}, {.time = second, .timeShift = 4 * second}},
        .distanceShift = -5};
    EXPECT_THAT(timesAt(shifted), ElementsAre(2, 4.5));
    // A following cursor is read at 2 s - 1 s = 1 s. Neither its own 6 s nor the shift of 99
    // changes that.
    const LogCursors following{.cursors = {{.time = 6 * second, .timeFromReference = -second}},
                               .followReference = true,
                               .referenceTime = 2 * second,
                               .distanceShift = 99};
    EXPECT_THAT(timesAt(following), ElementsAre(1));
    const CursorData data = read(following)[0];
    // 40 is the distance at the cursor's own 6 s, and from there to the 10 m at 1 s it is -30. The
    // second lap starts at 1 s, so time and distance within it are 0.
    EXPECT_EQ(std::tuple(data.distance, data.driven, data.lapTime, data.lapDistance),
              std::tuple(40, -30, 0, 0));
}

TEST_F(CursorValues, TellSampleAndText) {
    fixed("Gear", second, {3, 3, 4, 4, 5, 5, 5}, [](LogChannelInfo& info) {
        info.format = "#.##";
        info.updateFormatter();
    });
    fixed("Fuel", second, {1, 2, 3}, [](LogChannelInfo& info) {
        info.isSameForAllCursors = true;
        info.cursorDecimals = 1;
    });
    names = {"Gear", "Fuel", "Unknown"};
    // One tick after 1 s still gives the sample of 1 s. Fuel shows the first cursor's 2.0 at 4 s
    // too, because it is the same for all cursors.
    const std::vector<CursorData> data = read({.cursors = {{.time = second + 1}, {.time = 4 * second}}});
    std::vector<quor::String> texts;
    for (const CursorData& cursor : data)
        for (const CursorValue& value : cursor.values) texts.push_back(value.text);
    EXPECT_THAT(texts, ElementsAre("3.00", "2.0", "", "5.00", "2.0", ""));
    EXPECT_EQ(data[0].values[0].index, 1u);
    EXPECT_EQ(data[0].values[0].time, second);
    EXPECT_EQ(data[0].values[2].channel, nullptr);
    EXPECT_EQ(data[0].values[2].decimals, 4);
}

TEST_F(CursorValues, StandBesideAChannelThatCannotBeRead) {
    fixed("Torn", second, {1, 2, 3});
    // The channel was added last, so its position is the size less one, captured now.
    source->onRead = [torn = source->recordings.size() - 1](size_t position) {
        if (position == torn) throw quor::Exception("The samples can't be read");
    };
    names = {"Torn", "Seconds"};
    const std::vector<CursorData> data = read({.cursors = {{.time = second}}});
    ASSERT_EQ(data.size(), 1u);
    EXPECT_FALSE(data[0].values.at(0).index);
    EXPECT_EQ(data[0].values.at(1).value.toDouble(), 1);
}
