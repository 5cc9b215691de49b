/*
 * Moves cursors through channels by sample index and by time, interpolates between samples, and
 * converts between time and distance. The fixture's fixed() and timed() make channels with even
 * and with irregular sample times, and the expected values follow from those times. Readers are
 * reused within a test, so the result of a seek must not depend on where the previous one left the
 * cursor.
 */
#include "logdata/channels/math_channel_reader.h"

#include <numbers>
#include <random>

#include "logdata/script_test.h"

using namespace qtr;

using ChannelReaders = ScriptTest;

TEST_F(ChannelReaders, FindAnySampleFromAnyOther) {
    std::vector<LogTime> times;
    for (LogTime index = 0; index < 100; ++index) times.push_back(50 + index * index);
    const std::vector<double> values = valuesBy(100, std::identity());
    MathChannelReader late(timed("Late", times, values), MathChannelReader::Leading::Added, 8);
    MathChannelReader even(fixed("Even", 100, values), MathChannelReader::Leading::Added, 8);
    // Leading::Added puts a sample without a value at time 0, so 100 samples count as 101 and
    // sample n sits at position n + 1.
    EXPECT_EQ(late.sampleCount(), 101u);
    std::mt19937 random(1);
    LogTime time = 0;
    for (int round = 0; round < 3000; ++round) {
        // Steps of -600 to 600 go both ways, and the clamp lets the walk run past the end of both
        // channels.
        time = std::clamp<LogTime>(time + LogTime(random() % 1201) - 600, 0, 10'200);
        const auto index = std::ranges::upper_bound(times, time) - times.begin();
        ASSERT_TRUE(late.seekTime(time));
        ASSERT_EQ(late.position(), uint64_t(index));
        ASSERT_EQ(late.timeAtCursor(), index == 0 ? 0 : times[index - 1]);
        ASSERT_THAT(late.valueAtCursor().toDouble(),
                    testing::NanSensitiveDoubleEq(index == 0 ? none : double(index - 1)));
        ASSERT_EQ(even.valueAtTime(time).tag == quor::TaggedNumber::None, time >= 10'000);
        ASSERT_TRUE(time >= 10'000 || even.valueAtCursor() == quor::TaggedNumber(time / 100));
    }
    EXPECT_FALSE(even.seekTime(-1) || even.hasSample());
    EXPECT_FALSE(MathChannelReader().seek(0) || MathChannelReader().seekTime(0));
}

TEST_F(ChannelReaders, ReadEachWindowOnceOnTheWayBack) {
    MathChannelReader reader(fixed("A", 1, valuesBy(1000, std::identity())),
                             MathChannelReader::Leading::Added, 100);
    // Each step back is followed by a hop of up to 3 samples forward, which would cost extra reads
    // if a window ended at the index just sought.
    for (uint64_t index = 1000; index-- > 0;)
        ASSERT_TRUE(reader.seek(index) && reader.seek(std::min<uint64_t>(index + 3, 999)));
    EXPECT_EQ(source->reads, 11);
}

TEST_F(ChannelReaders, Interpolate) {
    MathChannelReader even(fixed("Even", 10, {0, 1, 3, 4})),
        uneven(timed("Uneven", {0, 5, 20, 22}, {0, 10, 40, 44}));
    // Time 14 lies 0.4 of the way from 1 to 3, so linear gives 1 + 0.4 * 2 = 1.8. The cubic
    // matches 2t³ - 3t² + 3t + 1, which is 1.848 at t = 0.4; at 25 it lacks a fourth sample and
    // gives none. An unknown mode holds.
    const std::tuple<Interpolation, LogTime, double> cases[] = {
        {Interpolation::Hold, 14, 1},      {Interpolation::Hold, 20, 3},
        {Interpolation(9), 14, 1},         {Interpolation::Linear, 14, 1.8},
        {Interpolation::Linear, 35, 4},    {Interpolation::Cosine, 14, 2 - std::cos(0.4 * std::numbers::pi)},
        {Interpolation::Cubic, 14, 1.848}, {Interpolation::Cubic, 25, none}};
    for (const auto& [mode, time, value] : cases) {
        even.interpolationOverride = mode;
        EXPECT_THAT(even.valueAtTime(time).toDouble(), testing::NanSensitiveDoubleNear(value, 1e-12))
            << int(mode);
    }
    uneven.channel()->changeInfo([](LogChannelInfo& info) { info.interpolation = Interpolation::Cubic; });
    EXPECT_NEAR(uneven.valueAtTime(8).toDouble(), 16, 1e-12); // a straight line stays straight

    // A single sample counts as constant: it still holds at time 999 and has rate 0, while
    // irregular times give -1.
    MathChannelReader constant(fixed("Constant", 10, {200}));
    constant.scaling = {2, 1};
    EXPECT_EQ(constant.valueAtTime(999).toDouble(), 401);
    EXPECT_EQ(std::tuple(constant.rateHz(), uneven.rateHz(), even.rateHz()), std::tuple(0, -1, 1e8));
}

TEST_F(ChannelReaders, GoBetweenTimesAndMetres) {
    const Channel distance =
        fixed("Distance", second, valuesBy(1000, [](double index) { return 1 + index / 100; }),
              [](LogChannelInfo& info) { info.sourceUnits = {"km", "distance"}; });
    distance->setValueIndex(buildValueIndex(*distance));
    DistanceLookup lookup;
    EXPECT_EQ(lookup.distanceAt(second), 0);
    lookup.bind(distance);
    // Sample n holds 1 + n / 100 km, so 6005 m is reached at sample 500.5. Distances and times
    // outside the recording stop at its ends.
    for (const auto& [metres, seconds] :
         {std::pair(6005.0, 500.5), {6007.5, 500.75}, {1015, 1.5}, {0, 0}, {1e9, 999}})
        EXPECT_NEAR(secondsOf(lookup.timeAtDistance(metres)), seconds, 1e-6) << metres;
    for (const auto& [time, metres] : {std::pair(-second, 1000), {2 * second, 1020}, {5000 * second, 10'990}})
        EXPECT_NEAR(lookup.distanceAt(time), metres, 1e-6);
}
