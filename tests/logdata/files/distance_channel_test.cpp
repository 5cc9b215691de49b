/*
 * Checks which channel a log takes as its distance and what follows from the choice.
 * selectDistanceChannel looks for the names in the settings and returns a recorded distance, a
 * channel calculated by a script from speed or position, or null. The tests add channels step by
 * step and compare the script, then see how the choice reaches maths channels, limits, peaks and
 * the reference points of laps.
 */
#include "logdata/files/distance_channel.h"

#include "logdata/script_test.h"

using namespace qtr;
using testing::ElementsAre;

struct DistanceChannels : ScriptTest {
    DistanceChannels() { source->setSuspended(false); }

    Channel add(const quor::String& name, const quor::units::UnitID& units,
                std::vector<double> values = {1}) {
        return fixed(name, second, std::move(values),
                     [&](LogChannelInfo& info) { info.sourceUnits = units; });
    }
    quor::String chosenScript() {
        const quor::RCPtr<LogChannel> chosen = source->selectDistanceChannel(settings);
        return chosen ? chosen->info()->script : "none";
    }

    DistanceSettings settings{.distanceNames = {"Odometer", "Distance"},
                              .speedNames = {"speed"},
                              .latitudeNames = {"Lat"},
                              .longitudeNames = {"Lon"},
                              .validityNames = {"Valid"},
                              .distanceUnits = "km",
                              .speedUnits = "mph",
                              .positionUnits = "deg"};
};

TEST_F(DistanceChannels, AreCalculatedFromWhatTheLogHas) {
    EXPECT_EQ(chosenScript(), "none");
    add("Lon", {});
    // A longitude without a latitude gives no distance.
    EXPECT_EQ(chosenScript(), "none");
    const Channel latitude = add("Lat", {"rad"});
    // Lon has no unit, so the settings' deg is assumed and converted to rad. Lat is in rad already
    // and needs no conversion.
    EXPECT_EQ(chosenScript(), "integrate_sum(gps_haversine_delta('Lon'[deg][rad],'Lat'[rad],1000))");
    add("Valid", {});
    EXPECT_EQ(chosenScript(),
              "integrate_sum(if(prev('Valid'),gps_haversine_delta('Lon'[deg][rad],'Lat'[rad],1000),0))");

    // Speed wins over the position, which the log still has. A speed in km/h is converted to m/s,
    // one without a unit counts as mph, and "speed" in the settings finds "Speed".
    const std::pair<quor::units::UnitID, const char*> speeds[] = {
        {{"km/h", "speed"}, "integrate('Speed'[km/h][m/s])"},
        {{"m/s"}, "integrate('Speed'[m/s])"},
        {{}, "integrate('Speed'[mph][m/s])"},
    };
    for (const auto& [units, script] : speeds) {
        const Channel speed = add("Speed", units);
        EXPECT_EQ(chosenScript(), script);
        source->removeChannel(speed);
    }
    // The apostrophe must not end the quoted name within the script, which the empty message
    // proves. 10 m/s add 10 m from one sample to the next.
    settings.speedNames = {"Driver's"};
    add("Driver's", {"m/s"}, {10, 10, 10});
    const Channel chosen = source->selectDistanceChannel(settings);
    EXPECT_EQ(chosen->mathsState().message, "");
    EXPECT_THAT(valuesOf(chosen), areNear({0, 10, 20}));
}

TEST_F(DistanceChannels, StayWhileNothingChanges) {
    add("Speed", {"m/s"});
    const Channel calculated = source->selectDistanceChannel(settings);
    const auto state = source->channelsState();
    EXPECT_EQ(source->selectDistanceChannel(settings), calculated);
    EXPECT_EQ(source->channelsState(), state);
    EXPECT_EQ(source->findChannel("Calculated Distance"), calculated);

    const auto driven = maths("Driven", "metres_abs()");
    driven->compile();
    // A recorded distance replaces the calculated one, which then closes. It has no unit and
    // counts as km, so 0, 1, 2 become 0, 1000, 2000 m in the script compiled before.
    const Channel recorded = add("Distance", {}, {0, 1, 2});
    EXPECT_EQ(source->selectDistanceChannel(settings), recorded);
    EXPECT_TRUE(calculated->isClosing());
    EXPECT_EQ(source->findChannel("Calculated Distance"), nullptr);
    EXPECT_EQ(recorded->info()->units(), (quor::units::UnitID{"km", "distance"}));
    source->startChannels();
    EXPECT_THAT(valuesOf(driven), areNear({0, 1000, 2000}));
}

TEST_F(DistanceChannels, EndTheChoiceWithoutSamples) {
    add("Speed", {"m/s"});
    // This channel is found by its name but has no samples. The choice ends here and doesn't go on
    // to the speed.
    add("Distance", {}, {});
    EXPECT_EQ(chosenScript(), "none");
    EXPECT_EQ(source->distanceChannel(), nullptr);
}

TEST_F(DistanceChannels, ReachScriptsThatWereCompiledBefore) {
    const auto driven = maths("Driven", "metres_abs()");
    // No distance exists at this compile, so the script must pick up the one that is chosen
    // afterwards.
    driven->compile();
    add("Speed", {"m/s"}, {10, 10, 10});
    source->selectDistanceChannel(settings);
    source->startChannels();
    EXPECT_THAT(valuesOf(driven), areNear({0, 10, 20}));
}

TEST_F(DistanceChannels, HaveLimitsAtOnceAndPeaksSoon) {
    const Channel recorded = add("Distance", {"m", "distance"}, valuesBy(20'000, [](double x) { return x; }));
    source->findsLimits = true;
    source->selectDistanceChannel(settings);
    source->startChannels();
    // The range is there without waiting for the scheduler; the peaks are checked only once it is
    // idle.
    EXPECT_EQ(recorded->info()->dataRange, (ChannelRange{0, 19'999}));
    // 78 * 64 = 4992 is the last multiple of 64 up to 5000.
    EXPECT_EQ(recorded->lookupValue(5000.0), 4992u) << "1 in 64 is indexed";
    LimitsScheduler::instance().waitUntilIdle();
    EXPECT_GT(recorded->peakData()->recordCount(), 0u);
}

TEST_F(DistanceChannels, PlaceTheReferencePointsOfLaps) {
    LogDataLapInfo laps{.laps = {{0, 2 * second}, {2 * second, 4 * second}}};
    DistanceLookup lookup;
    const double metres[] = {5, 15};
    lookup.setReferencePoints(laps, metres);
    // An unbound lookup places no points.
    EXPECT_TRUE(laps.laps[0].referencePoints.empty());
    lookup.bind(add("Distance", {"m", "distance"}, {0, 10, 20, 30, 40}));
    lookup.setReferencePoints(laps, metres);
    // The second lap starts at 2 s and 20 m. Its point at 5 m therefore lies at 25 m, halfway
    // between the samples of 2 s and 3 s, and the one at 15 m lies at 35 m or 3.5 s.
    EXPECT_THAT(laps.laps[1].referencePoints,
                ElementsAre(LogDataLapInfo::ReferencePoint{5, 2 * second + second / 2},
                            LogDataLapInfo::ReferencePoint{15, 3 * second + second / 2}));
}
