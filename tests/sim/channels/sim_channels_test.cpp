/*
 * Tests the simulated channels, from the bare waveforms up to the list of channels in a setup. A
 * SimWaveform computes its value from its settings and a time alone. The fixture adds a setup with
 * the signal Oil and a model whose rows are built when listed() or firstRow() is called. Waveform
 * settings are edits of the setup with undo steps, while values and watching leave the setup
 * unchanged. The later tests cover the filter of the list and the ways in which a channel gets a
 * value.
 */
#include <gmock/gmock.h>

#include "features/logic/notification_messages.h"
#include "setup/channels/channel_values.h"
#include "sim/channels/sim_channels_model.h"
#include "sim/sim_setup.h"
#include "support/edit_checks.h"
#include "support/ui_thread.h"
#include "widgets/properties/properties.h"

using enum WaveformType;
using testing::ElementsAre;

namespace {

TEST(SimWaveforms, HaveTheirShapes) {
    // The settings are type, enabled, rate, step, minimum and maximum. Square changes sides after
    // each rate: with 250 it is low at 0, 100 and 200, high at 300 and 400, and low again at 500.
    // SawUp wraps at its range: steps of 20 up to 50 give 0, 20, 40 and then 60 - 50 = 10.
    // Triangle turns back instead: steps of 4 up to 10 give 8 and then 20 - 12 = 8. A rate of 0
    // counts as 1. Sine and Cosine take their step in degrees.
    const std::pair<WaveformSettings, std::vector<double>> cases[] = {
        {{Minimum, true, 100, 1, 3, 9}, {3, 3}},
        {{Maximum, true, 100, 1, 3, 9}, {9, 9}},
        {{Square, true, 250, 1, 3, 9}, {3, 3, 3, 9, 9, 3}},
        {{Sine, true, 100, 90, 0, 10}, {5, 10, 5, 0}},
        {{Cosine, true, 100, 90, 0, 10}, {10, 5, 0, 5}},
        {{Triangle, true, 100, 4, 0, 10}, {0, 4, 8, 8, 4, 0}},
        {{SawUp, true, 100, 20, 0, 50}, {0, 20, 40, 10}},
        {{SawUp, true, 0, 1, 0, 150}, {0, 100, 50}},
        {{SawDown, true, 100, 3, 10, 20}, {20, 17, 14, 11, 18}},
        {{Random, true, 100, 1, 0, 1000}, {589}},
        {{WaveformType(11), true, 100, 2}, {0, 2, 4}},
        {{.type = Formula, .formula = "10*sin(2*PI*$1/400)"}, {0, 10, 0, -10}},
        {{.type = Formula, .formula = "1+2*3"}, {7}}};
    // Value number n is expected at the time 100 * n. In a formula, $1 is this time, so
    // 10*sin(2*PI*$1/400) reaches 10 at 100.
    for (const auto& [settings, values] : cases)
        for (uint32_t step = 0; step < values.size(); ++step)
            EXPECT_NEAR(SimWaveform(settings).valueAt(100 * step), values[step], 1e-4)
                << int(settings.type) << " " << step;
    // Equal limits leave a range of zero, by which the wrapping types must not divide; the result
    // is the limit itself.
    for (const WaveformType type : {Triangle, SawUp, SawDown, Random})
        EXPECT_EQ(SimWaveform({type, true, 100, 1, 7, 7}).valueAt(500), 7);
}

TEST(SimWaveforms, AreRandomBetweenCloseLimitsToo) {
    // Both ranges are at most 1 wide, so random values rounded to whole numbers would yield hardly
    // any different ones. Of 50 samples, more than 40 have to differ.
    for (const auto& [low, high] : {std::pair{0.0, 1.0}, {0.8, 1.2}}) {
        std::set<double> values;
        for (uint32_t time = 0; time < 5000; time += 100)
            values.insert(SimWaveform({Random, true, 100, 1, low, high}).valueAt(time));
        EXPECT_GT(values.size(), 40u);
        EXPECT_GE(*values.begin(), low);
        // The upper limit itself is never reached.
        EXPECT_LT(*values.rbegin(), high);
    }
}

TEST(SimWaveforms, TellWhatIsWrongWithAFormula) {
    for (const char* formula : {"1+", "$2", ""}) {
        // An incomplete formula, an unknown variable and an empty text each give NaN as the value,
        // and a message that isn't empty.
        const SimWaveform waveform({.type = Formula, .formula = formula});
        EXPECT_TRUE(std::isnan(waveform.valueAt(0))) << formula;
        EXPECT_NE(waveform.formulaError(), "") << formula;
    }
}

TEST(SimWaveforms, AreDueOnceInEachPeriod) {
    SimWaveform waveform({.type = SawUp});
    std::vector<uint32_t> due;
    // A time is due if its period differs from that of the last one, starting from period 0. With
    // the default rate of 100, 130 opens period 1 and 190 is still in it; 750 skips several
    // periods and is due once. Going back to 10 changes the period too, and so is due.
    for (const uint32_t time : {0, 99, 130, 190, 200, 750, 799, 10})
        if (waveform.update(time)) due.push_back(time);
    EXPECT_THAT(due, ElementsAre(130, 200, 750, 10));
}

class SimChannels : public UiThread, protected SimSetup {
  protected:
    // Switches off the restriction to used channels, since most signals in these tests are on no
    // page.
    SimChannels() { model.filter = {.showPredefined = false, .showUsedOnly = false}; }

    std::vector<std::string> listed() {
        model.rebuild(*setup);
        std::vector<std::string> names;
        for (const auto& row : model.rows()) names.push_back(row->name().toUtf8());
        return names;
    }

    // Rebuilds the list and returns its first row. A later rebuild keeps the row of a channel that
    // is still listed, so tests may hold on to the reference. Throws if the list is empty.
    SimChannel& firstRow() {
        model.rebuild(*setup);
        return *model.rows().at(0);
    }

    const CanSetupSignal oil = addSignal("Oil");
    SimChannelsModel model;
};

TEST_F(SimChannels, KeepTheirWaveformsInTheSetup) {
    // Watching a channel and giving it a value belong to the simulation, so the setup must stay as
    // it is.
    EXPECT_TRUE(changesNothing(*setup, [&] {
        EXPECT_EQ(firstRow().waveform(), WaveformSettings());
        firstRow().setWatched(true);
        firstRow().setValue(5);
        firstRow().setWatched(false);
    }));
    SimChannel& channel = firstRow();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { channel.setWaveformType(Sine); }));
    EXPECT_EQ(channel.waveformTypeText(), "Sine");
    history.undo();
    EXPECT_EQ(channel.waveformTypeText(), "-");

    channel.setWaveformMaximum(50);
    // Setting one limit leaves the other at its default.
    EXPECT_EQ(channel.waveform().minimum, 0);
    channel.setWaveformType(Formula);
    channel.setWaveformEnabled(false);
    // Exceeds the range of a signed 32-bit number, so it shows that the rate is kept unsigned.
    channel.setWaveformRate(4000000000);
    channel.setWaveformStep(0.5);
    channel.setWaveformMinimum(-3);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { channel.setWaveformFormula("$1+"); }));
    // A new SimChannel for the same channel reads the settings back, which shows that they are
    // stored in the setup and not in the row.
    EXPECT_EQ(SimChannel(*oil.unifiedChannel()).waveform(),
              (WaveformSettings{Formula, false, 4000000000, 0.5, -3, 50, "$1+"}));
    // The formula is incomplete, so its column has a second text for the fault.
    EXPECT_NE(model.getText(model.index(0, 2), quor::ValueRole::SecondText), "");
}

TEST_F(SimChannels, ShowThePropertiesOfTheirWaveform) {
    Properties set;
    firstRow().defineProperties(set);
    for (const auto& [type, count] : {std::pair{None, 1}, {Formula, 4}, {Square, 6}}) {
        firstRow().setWaveformType(type);
        // The visibility of the properties follows the type only after a refresh.
        set.refresh();
        EXPECT_EQ(std::ranges::count_if(set.list().rows(),
                                        [](const auto& row) { return row.property->isVisible(); }),
                  count);
    }
    firstRow().setWaveformType(Formula);
    for (const auto& [formula, fault] : {std::pair{"$1*2", ""},
                                         {"$2", "Only $1 has a value"},
                                         {"1,5*$1", "Not computed: \",5*$1\". Decimals take a point"}}) {
        firstRow().setWaveformFormula(formula);
        set.refresh();
        // The last property reports the fault of the formula, and is visible only if there is one.
        // The comma in "1,5*$1" ends the part that can be computed, so the message quotes the rest
        // from there.
        const quor::Property& told = *set.list().rows().back().property;
        EXPECT_EQ(told.getStringValue(), fault);
        EXPECT_EQ(told.isVisible(), *fault != 0);
    }
}

TEST_F(SimChannels, TellTheirKindOfValue) {
    // A single bit is shown as On or Off instead of a number, and has no range. Before it gets a
    // value, the text is a dash.
    SimChannel flag(*addSignal("Flag", quor::CanId(5), {0, 1}).unifiedChannel());
    EXPECT_EQ(flag.valueText(), "-");
    flag.setValue(1);
    EXPECT_EQ(flag.valueText(), "On");
    EXPECT_FALSE(flag.range());
    oil.scaling().setMultiplier(0.5);
    // The largest value of 8 bits times the multiplier: 255 * 0.5.
    EXPECT_EQ(firstRow().range()->maximum, 127.5);
    EXPECT_FALSE(SimChannel(add(ChannelKind::Logic, "Alarm")).isSettable());
}

TEST_F(SimChannels, NameTheUnitsOfTheirValues) {
    UnifiedChannel& speed = *addSignal("Speed").unifiedChannel();
    speed.setSensorUnits(quor::units::UnitID::fromText("mph"));
    speed.overrideDisplayUnits(quor::units::UnitID::fromText("km/h"));
    // The label names the unit of the gauges, while the list below names that of the sensor, as
    // this is the unit in which a simulated value is set.
    EXPECT_EQ(speed.label(), "Speed [km/h]");
    model.rebuild(*setup);
    EXPECT_EQ(model.getText({1, 0}), "Speed [mph]");
}

TEST_F(SimChannels, TakeNothingOnceTheirChannelIsGone) {
    SimChannel& channel = firstRow();
    channel.setWaveformType(Maximum);
    // The row outlives its channel here, since the model isn't rebuilt until listed() is called
    // below. Its setters must then do nothing.
    oil.erase();
    EXPECT_TRUE(changesNothing(*setup, [&] {
        channel.setWaveformType(Sine);
        channel.setValue(1);
        EXPECT_FALSE(model.updateWaveforms(100));
    }));
    EXPECT_EQ(channel.valueText(), "");
    EXPECT_THAT(listed(), ElementsAre());
    history.undo();
    // The channel returns with the waveform it had when it was erased; Sine was never stored.
    EXPECT_EQ(firstRow().waveform().type, Maximum);
}

TEST_F(SimChannels, AreListedAsTheFilterSays) {
    const auto water = addSignal("Water");
    addSignal("Unused");
    UnifiedChannel& scaled = add(ChannelKind::Scalar, "Scaled");
    // Makes Water a channel that is used only through Scaled.
    scaled.setSource(1, water.unifiedChannel());
    add(ChannelKind::Scalar, "Without a source");
    showOnPage(oil.channelItem(), 1);
    showOnPage(scaled.item(), 2);
    // The channel without a source is missing even though unused channels are shown.
    EXPECT_THAT(listed(), ElementsAre("Oil", "Water", "Unused", "Scaled"));
    model.filter.showPredefined = true;
    EXPECT_GT(listed().size(), 4u);

    model.filter = {.showPredefined = false};
    // Unused is dropped by the default of showUsedOnly. Water stays, because Scaled is on a page
    // and reads it.
    EXPECT_THAT(listed(), ElementsAre("Oil", "Water", "Scaled"));
    const quor::RCPtr<SetupItem> pit = addSignal("Pit").channelItem();
    UnifiedChannel& warning = add(ChannelKind::Notification, "Warning");
    // Pit is the condition of a notification that nothing shows yet, so it doesn't count as used.
    // The gauge added below changes that.
    NotificationMessages(warning.item()).setInput(0, NotificationMessages::Input::Condition, pit);
    EXPECT_THAT(listed(), testing::Not(testing::Contains("Pit")));
    addGauge(GAUGE_TEXT_INPUT, "Warning");
    EXPECT_THAT(listed(), testing::Contains("Pit")) << "without it, the message never comes";
    UnifiedChannel& driver = *addSignal("Driver").unifiedChannel();
    UnifiedChannel& anna = add(ChannelKind::Logic, "Anna drives");
    driver.changeSensorType(TID_BIT_STRING);
    EXPECT_THAT(listed(), testing::Not(testing::Contains("Driver")));
    // Driver now feeds a logic channel that is shown on a page, and thereby becomes used itself.
    anna.setSource(1, driver.member(UnifiedChannel::Member::Raw));
    showOnPage(anna.item(), 1);
    EXPECT_THAT(listed(), testing::Contains("Driver")) << "its number is compared";
    model.filter.pages = {2};
    model.filter.directUseOnly = true;
    // Water is on no page itself, so the restriction to direct use leaves it out.
    EXPECT_THAT(listed(), ElementsAre("Scaled"));

    // Set through a separate SimChannel, yet the list knows about it: watching is a state of the
    // channel, not of a row.
    SimChannel(*water.unifiedChannel()).setWatched(true);
    model.filter = {.showUsedOnly = false, .showWatchedOnly = true};
    EXPECT_THAT(listed(), ElementsAre("Water"));
    firstRow().setWatched(false);
}

TEST_F(SimChannels, SurviveARebuildThatAnnouncesOnlyNews) {
    const SimChannel* const row = &firstRow();
    int announced = 0;
    model.changed.connect([&] { ++announced; });
    listed();
    EXPECT_EQ(announced, 0);
    addSignal("Water");
    // The rebuild adds a row for Water but keeps the object for Oil.
    EXPECT_EQ(&firstRow(), row);
    oil.setName("Oil pressure");
    // Discards what the new row may have announced, so that the count covers the new name alone.
    announced = 0;
    EXPECT_THAT(listed(), ElementsAre("Oil pressure", "Water"));
    EXPECT_EQ(announced, 1);
}

TEST_F(SimChannels, TakeValuesFromWaveformsAndByName) {
    SimChannel& channel = firstRow();
    // Names are compared with their case, so the value for "oil" reaches no channel.
    model.setChannelValues({{"Oil", 12}, {"oil", 13}});
    EXPECT_EQ(channel.valueText(), "12");
    EXPECT_FALSE(model.updateWaveforms(100));

    channel.setWaveformType(Maximum);
    EXPECT_TRUE(model.updateWaveforms(200));
    // The waveform still yields 100, its default maximum, and an update without a new value
    // returns false.
    EXPECT_FALSE(model.updateWaveforms(300));
    EXPECT_EQ(channel.valueText(), "100");

    EXPECT_TRUE(isOneUndoStep(
        *setup, [&] { model.setValue(model.index(0, 2), quor::ValueRole::CheckState, false); }));
    // The value set by hand stays while the waveform is off. After the undo, the waveform replaces
    // 1 by 100, so that update reports a change.
    channel.setValue(1);
    EXPECT_FALSE(model.updateWaveforms(400));
    history.undo();
    EXPECT_TRUE(model.updateWaveforms(500));
}

TEST_F(SimChannels, TakeValuesByNameInTheUnitsOfGauges) {
    UnifiedChannel& shown = *oil.unifiedChannel();
    const SimChannel& channel = firstRow();
    // Values given by name are in the unit of the gauges and are converted to that of the sensor:
    // 500 kPa become 5 bar, 212 °F become 100 °C.
    for (const auto& [own, display, value, text] : {std::tuple("pressure:bar", "pressure:kPa", 500, "5"),
                                                    {"temperature:°C", "temperature:°F", 212, "100"}}) {
        shown.setSensorUnits(quor::units::UnitID::fromText(own));
        shown.overrideDisplayUnits(quor::units::UnitID::fromText(display));
        model.setChannelValues({{"Oil", value}});
        EXPECT_EQ(channel.valueText(), text) << display;
        // The display channel must give back the original number, apart from the rounding of the
        // two conversions.
        EXPECT_NEAR(getCurrentValue(*shown.displayChannel()).toDouble(), value, 1e-9) << display;
    }
}

TEST_F(SimChannels, SwitchASingleBitByASquareWave) {
    SimChannel flag(*addSignal("Flag", quor::CanId(5), {0, 1}).unifiedChannel());
    flag.setWaveformType(Square);
    // With the default rate of 100 the wave is high in period 1, low in period 2 and high in
    // period 3. The default maximum of 100 counts as On for a single bit.
    for (const auto& [time, text] : {std::pair{100, "On"}, {200, "Off"}, {300, "On"}}) {
        EXPECT_TRUE(flag.updateWaveform(uint32_t(time)));
        EXPECT_EQ(flag.valueText(), text);
    }
}

TEST_F(SimChannels, TakeNoValueOfTheirMaximumBesideTheirOwn) {
    const auto maximum = addChannelWithTID(*setup, TID_MAX, "AMax");
    // The maximum reads Oil, so a value meant for it could end up in its source.
    maximum->getChannel()->unifiedChannel()->setSource(1, oil.unifiedChannel());
    // One name sorts before Oil and the other after it, so Oil must keep its 80 in either order.
    for (const char* const name : {"AMax", "ZMax"}) {
        channels.renameChannel(*maximum->getChannel()->unifiedChannel(), name);
        SimChannel& channel = firstRow();
        model.setChannelValues({{"Oil", 80}, {name, 250}});
        EXPECT_EQ(channel.valueText(), "80");
    }
}

TEST_F(SimChannels, LeaveTheOdometerToTheDisplay) {
    const auto odometer = addChannelWithTID(*setup, TID_ODOMETER_SSR, "Distance");
    odometer->getChannel()->unifiedChannel()->setSource(1, oil.unifiedChannel());
    set(oil, 80);
    // The odometer reads Oil, which has a value by now, but the simulation neither computes a
    // distance from it nor lets one be set.
    const SimChannel channel(*odometer->getChannel()->unifiedChannel());
    EXPECT_FALSE(channel.isSettable());
    EXPECT_EQ(channel.valueText(), "-");
}

} // namespace
