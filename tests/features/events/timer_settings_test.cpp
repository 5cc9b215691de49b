/*
 * Checks how the settings of a timer are read, limited and written, and what a change of its kind
 * drops. The usual path is to read a channel into a TimerSettings value, change fields of it and
 * write it back, expecting one undo step, or no change if nothing differs. Quick setups for speed
 * and distance write to the same channel and are checked by reading it again. Unit texts are also
 * compared with the GNU units program, which therefore has to be installed.
 */
#include "features/events/timer_settings.h"

#include <cmath>

#include "features/events/event_setup.h"
#include "framework/units/unit_system.h"
#include "setup/displaytypes/display_type_table.h"
#include "support/printed_by.h"

namespace {

// Kept apart from testing::Test so that a plain TEST can create one for another display type;
// Timers adds the test base for the rest.
struct TimerSetup : EventSetup {
    explicit TimerSetup(uint16_t displayType = DISPLAY_JW24) : EventSetup(displayType) {}

    Channel& timer() { return channel("Stint"); }
    TimerSettings read() { return TimerSettings::read(timer()); }
    // Reads before writing so that the other settings keep their stored values, except for those
    // that write() drops for the new kind.
    void setKind(TimerKind kind) {
        TimerSettings settings = read();
        settings.kind = kind;
        settings.write(timer());
    }
};

/// Returns the factor that GNU units calculates.
std::string factorBetween(const quor::String& have, const quor::String& want) {
    // With -t the program prints only the factor and a line break, so equal units give "1\n". The
    // quotes keep an expression with spaces and parentheses together as one argument.
    return printedBy("units -t '" + have.toUtf8() + "' '" + want.toUtf8() + "'");
}

class Timers : public testing::Test, protected TimerSetup {};

TEST(TimerValues, AreRoundedAndLimited) {
    // Seconds become whole milliseconds from 0 to 65535. 0.0005 is half a millisecond and gives 0,
    // while 0.0006 gives 1. 70 would be 70000 and is cut to 65535. NAN fails every comparison with
    // a limit, so it needs an answer of its own, which is 0.
    const std::pair<double, int> cases[] = {{1.001, 1001}, {0.0005, 0}, {0.0006, 1}, {65.535, 65535},
                                            {70, 65535},   {-1, 0},     {NAN, 0},    {INFINITY, 65535}};
    for (const auto& [seconds, held] : cases) EXPECT_EQ(adjustDeltaOfSeconds(seconds), held) << seconds;
    EXPECT_EQ(valueUnitsText(TimerOperation::Summed, {"m/s", "speed"}), "m/s");
    // An integrated value gets the sign ∫ before its unit if no plain unit is at hand. Distances
    // per second lose their "/s" instead, as the distance test below shows.
    EXPECT_EQ(valueUnitsText(TimerOperation::Integrated, {"mph", "speed"}), "∫mph");
    EXPECT_EQ(valueUnitsText(TimerOperation::Integrated, {"l/s", "flow"}), "∫l/s");
}

TEST(TimerValues, HaveTheTriggersOfTheirKindOnEveryDisplay) {
    for (const uint16_t type : selectableDisplayTypes()) {
        const auto rowsOf = [type](TimerKind kind) {
            std::vector<int> rows;
            // The rows come in the order of timerEffects, not sorted by number, which is why 19
            // stands before 17 in the expected lists.
            for (const EventEffectCode effect : timerEffects)
                if (hasTimerTrigger(displayTypeInfo(type), kind, effect)) rows.push_back(int(effect));
            return rows;
        };
        // The outer parentheses keep the preprocessor from splitting the macro argument at the
        // commas inside the braces.
        EXPECT_EQ(rowsOf(TimerKind::Stopwatch), (std::vector{0, 1, 2, 19, 17})) << type;
        EXPECT_EQ(rowsOf(TimerKind::Performance), std::vector{2}) << type;
        // A count down has effects 3 and 4 as well, except on DISPLAY_KLX_JW7.
        EXPECT_EQ(rowsOf(TimerKind::CountDown),
                  (type == DISPLAY_KLX_JW7 ? std::vector{0, 1, 2, 17} : std::vector{0, 1, 2, 17, 3, 4}))
            << type;
    }
}

TEST_F(Timers, KeepTheirValuesAndGetAMonitorGauge) {
    EXPECT_EQ(read().adjustDelta, 1000);
    const TimerSettings settings{
        .hours = 1, .minutes = 2, .seconds = 3, .milliseconds = 400, .adjustDelta = 5};
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { settings.write(timer()); }));
    const Item stint = item("Stint");
    EXPECT_EQ(stint->getReference(RID_SENSOR)->getTid(), TID_JW_TIMER_SSR);
    // adjustDelta is stored under VID_WORD. VID_GAUGE has no field in the settings, yet write()
    // sets it to 10.
    const std::pair<uint16_t, uint64_t> values[] = {{VID_HOURS, 1},       {VID_MINUTES, 2}, {VID_SECONDS, 3},
                                                    {VID_MILLISECS, 400}, {VID_WORD, 5},    {VID_GAUGE, 10}};
    for (const auto& [vid, value] : values) EXPECT_EQ(stint->getInteger(vid), value) << vid;
    EXPECT_TRUE(findMonitorGauge(*stint));
    // Writing back what was just read must not leave an undo step.
    EXPECT_TRUE(changesNothing(*setup, [&] { read().write(timer()); }));
}

TEST_F(Timers, LoseWhatTheirNewKindLacks) {
    setKind(TimerKind::CountDown);
    // Start and Increase each get an output to Hot, which takes up user keys; Reset gets none. Of
    // these three, a performance timer has only Reset.
    for (const Effect effect : {Effect::Start, Effect::Reset, Effect::Increase})
        choose(3, effect, {upClick}, effect == Effect::Reset ? Texts{} : Texts{"Hot"});
    TimerSettings settings = read();
    settings.kind = TimerKind::Performance;
    settings.input = &add(ChannelKind::Scalar, "Wheel");
    settings.startCondition = &add(ChannelKind::Scalar, "Armed");
    settings.stopLimit = 100;
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { settings.write(timer()); }));
    // All events of screen 3 equal those for Reset, so the Start and Increase events are gone.
    // Their keys are freed in the same undo step.
    EXPECT_EQ(events.keypadEvents(3), events.keypadEvents(3, Effect::Reset, item("Stint")));
    EXPECT_EQ(summary(Effect::Reset), "Screen 3: Up Button [Click]");
    EXPECT_EQ(keysInUse(), 0);
    EXPECT_EQ(item("Stint")->getReference(2), item("Armed"));
    EXPECT_EQ(read().stopLimit, 100);
    EXPECT_TRUE(changesNothing(*setup, [&] { read().write(timer()); }));

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { setKind(TimerKind::Stopwatch); }));
    // A stopwatch has neither input nor start condition, so both references go, together with the
    // limits, comparators and operator of the former kind.
    EXPECT_FALSE(item("Stint")->hasReference(1) || item("Stint")->hasReference(2));
    for (const uint16_t vid : {VID_COMPARATOR, VID_COMPARATOR2, VID_LOW, VID_HIGH, VID_OPERATOR})
        EXPECT_FALSE(item("Stint")->hasValue(vid)) << vid;
}

TEST_F(Timers, WaitForTheirInputUntilTheyGetAnotherOrNone) {
    TimerSettings settings = read();
    settings.kind = TimerKind::Performance;
    settings.input = &add(ChannelKind::Scalar, "Wheel");
    settings.write(timer());
    edit([&] { item("Wheel")->remove(); });
    settings = read();
    settings.stopLimit = 50;
    // These settings were read while the input channel was missing. Writing them for the sake of
    // another value must keep the reference to it; assigning null below is what clears it.
    settings.write(timer());
    EXPECT_TRUE(item("Stint")->hasReference(RID_INPUT));
    settings.input = nullptr;
    settings.write(timer());
    EXPECT_FALSE(item("Stint")->hasReference(RID_INPUT));
}

TEST_F(Timers, RefuseAnInputThatReadsThemAndStayAsTheyWere) {
    UnifiedChannel& reader = add(ChannelKind::Scalar, "Reader");
    // Reader takes the timer as its source, so using Reader as the input of that timer would close
    // a loop.
    reader.setSource(1, &timer());
    // A performance timer has no Start trigger. If write() dropped this one before it throws, the
    // setup would differ afterwards.
    choose(1, Effect::Start, {upClick});
    const TimerSettings settings{.kind = TimerKind::Performance, .input = &reader};
    EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_THROW(settings.write(timer()), quor::Exception); }));
}

TEST_F(Timers, KeepTheirInputInAQuickSetupWithoutSpeedInput) {
    TimerSettings{.kind = TimerKind::Performance, .input = &add(ChannelKind::Scalar, "Wheel")}.write(timer());
    // No channel is called "Speed Input" yet, so the timer keeps Wheel. Once one is added below,
    // the quick setup prefers it.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { configureSpeedTimer(timer(), 30, 70, {"mph", "speed"}); }));
    EXPECT_EQ(read().input->name(), "Wheel");
    EXPECT_EQ(summary(Effect::Reset), "");

    add(ChannelKind::Scalar, "Speed Input");
    configureSpeedTimer(timer(), 0, 100, {"mph", "speed"});
    EXPECT_EQ(read().input->name(), "Speed Input");
}

TEST_F(Timers, MeasureSpeedingUpAndBraking) {
    setKind(TimerKind::Performance);
    using enum Comparator;
    // Starting from 0 needs Greater, because 0 >= 0 already holds at a standstill and the timer
    // would start too early. From 30 to 70 GreaterEqual does. Whether a run goes up or down
    // depends on comparing both limits, not on their signs: -10 to -20 counts as braking.
    for (const auto& [from, to, start, stop] : {std::tuple(0, 100, Greater, GreaterEqual),
                                                {30, 70, GreaterEqual, GreaterEqual},
                                                {100, 0, LessEqual, LessEqual},
                                                {-10, -20, LessEqual, LessEqual}}) {
        configureSpeedTimer(timer(), from, to, {"mph", "speed"});
        const TimerSettings settings = read();
        EXPECT_EQ(settings.startLimit, from);
        EXPECT_EQ(settings.stopLimit, to);
        EXPECT_EQ(std::pair(settings.startComparator, settings.stopComparator), std::pair(start, stop))
            << from << " to " << to;
    }
}

TEST_F(Timers, MeasureDistancesInUnitsThatTheWorldKnows) {
    setKind(TimerKind::Performance);
    for (const char* distance : {"m", "km", "mi", "ft"}) {
        configureDistanceTimer(timer(), 400, {quor::String(distance) + "/s", "speed"});
        const TimerSettings settings = read();
        EXPECT_TRUE(setup->getUnitSystem()->findUnit(settings.inputUnits)) << distance;
        const quor::String shown = valueUnitsText(settings.operation, settings.inputUnits);
        EXPECT_EQ(shown, distance);
        // A timer that adds up speed over seconds yields a distance only if the input is in that
        // distance per second: (mi/s) * 1 s is 1 mi.
        EXPECT_EQ(factorBetween("(" + settings.inputUnits.unit + ") * 1 s", shown), "1\n");
        EXPECT_EQ(settings.startComparator, Comparator::Greater);
        EXPECT_EQ(settings.stopLimit, 400);
    }
    configureSpeedTimer(timer(), 0, 60, {"mph", "speed"});
    // For mph the matching time is an hour, so the factor to miles is 1 again.
    EXPECT_EQ(factorBetween(read().inputUnits.unit + " * 1 hour", "mi"), "1\n");
}

TEST(TimerQuickSetups, GiveTheResetButtonWhereTriggersHoldForAllScreens) {
    TimerSetup jw7(DISPLAY_KLX_JW7);
    jw7.setKind(TimerKind::Performance);
    EXPECT_TRUE(
        isOneUndoStep(*jw7.setup, [&] { configureDistanceTimer(jw7.timer(), 1, {"km/s", "speed"}); }));
    // On this display the quick setup adds a trigger for all screens if the timer has none, with
    // one event for each of the three kinds of press.
    EXPECT_EQ(jw7.summary(EventEffectCode::Reset), "All Screens: Reset Button [Click, Long Click, Hold]");
    for (const auto& event : jw7.events.buttonEvents(EventEffectCode::Reset, jw7.item("Stint")))
        EXPECT_EQ(event->getInteger(VID_PRIORITY), 10u);

    // The user's own reset trigger replaces the one added before, and the next quick setup must
    // leave it alone.
    jw7.choose(0, EventEffectCode::Reset, {upHold});
    configureSpeedTimer(jw7.timer(), 0, 60, {"mph", "speed"});
    EXPECT_EQ(jw7.summary(EventEffectCode::Reset), "All Screens: Page Button [Hold]");
}

} // namespace
