/*
 * Damages a setup in the way older programs or displays left it, opens it again and checks what
 * the startup checks repaired, kept and reported. Each damage is a function that open() passes to
 * the CheckedSetup; the reopened setup is kept in the fixture, where item() and sourceOf() look up
 * channels by name. Many cases concern channels that a display now has of its own, such as the
 * odometer, and user channels that already bear those names. One test runs the legacy check
 * directly instead of reopening.
 */
#include <array>
#include <set>

#include "can/receive/dudaz_z800.h"
#include "checks/checked_setup.h"
#include "features/events/keypad_events.h"
#include "logdata/logger/logger_channel.h"
#include "setup/channels/channel_companions.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/can_port_items.h"
#include "setup/sensors/maths_sensor.h"
#include "setup/sensors/sensor_items.h"
#include "support/ui_thread.h"

using quor::units::UnitID;
using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;
using testing::UnorderedElementsAre;
using Item = CheckedSetup::Item;

namespace {

class StartupChecks : public UiThread {
  protected:
    /// Opens a damaged setup and returns the new messages. Also expects that the next opening changes
    /// nothing.
    Texts open(CheckedSetup& s, const std::function<void()>& damage) {
        // The member is replaced only after the damage has been done, so a damage function that
        // reads it still sees the setup from before.
        opened = s.openedAfter(damage);
        EXPECT_TRUE(reopensUnmodified(*opened));
        return s.newMessages(*opened);
    }
    // Looks in the reopened setup, so a test has to call open() or set the member first. The
    // result is null when there is no such channel.
    Item item(const char* name) const { return opened->findChannelItem(name); }
    Item sourceOf(const char* name) const { return InputModifierChain(item(name), RID_INPUT).source(); }

    /// Makes the odometer of older setups, which have no speed input.
    static Item makeOldOdometer(CheckedSetup& s, const Item& input) {
        // Referrers are removed before the channel itself. The three names are then free, so a
        // test can add its own channels under them.
        for (const char* name : {"Distance Trip", "Odometer", "Speed Input"}) {
            s.item(name)->removeReferrers();
            s.channels.findByName(name)->remove();
        }
        const Item odometer = s.channel(TID_ODOMETER_SSR, "ODOMETER km", input);
        s.channel(TID_JW99_DISTANCE, "Distance Trip km", odometer);
        return odometer;
    }
    // Both values are written: the flag that says the units are overridden, and the units
    // themselves.
    static void overrideUnits(const Item& channel, const char* units) {
        channel->insertValueT<bool>(VID_IS_UNITS_OVERRIDE, true);
        channel->setUtf8(VID_UNITS_OVERRIDE, units);
    }

    std::shared_ptr<::Setup> opened;
};

TEST_F(StartupChecks, GiveADisplayWithAnOdometerItsChannels) {
    CheckedSetup s(DISPLAY_KLX_JW7);
    // Nothing is damaged yet, so the fixture is pointed at the fresh setup to let item() and
    // sourceOf() read it.
    opened = s.setup;
    EXPECT_EQ(sourceOf("Speed Input"), item("GPSi_Speed"));
    EXPECT_EQ(sourceOf("Odometer"), item("Speed Input"));
    EXPECT_EQ(sourceOf("Distance Trip"), item("Odometer"));
    EXPECT_TRUE(findMonitorGauge(*item("Odometer")));
    const auto resets = [&] {
        return KeypadEvents(*opened).buttonEvents(EventEffectCode::Reset, item("Distance Trip"));
    };
    EXPECT_EQ(resets().size(), 3u);
    EXPECT_EQ(s.channels.findByName("Distance Trip")->displayUnits().toText(), "distance:km");
    // While the damage runs, resets() still looks at the original setup and removes its three
    // events. Afterwards it looks at the reopened one, where the events must not have been added
    // again.
    open(s, [&] {
        for (const Item& event : resets()) event->remove();
    });
    EXPECT_THAT(resets(), testing::IsEmpty()) << "the button has another job now";
}

TEST_F(StartupChecks, DissolveTheRelaysAroundAnOldOdometer) {
    CheckedSetup s(DISPLAY_JW6);
    const Texts messages = open(s, [&] {
        // Builds the old chain Wheel, Per Second, ODOMETER km, Odometer. The outer two relays only
        // change units, one to km/s and one to miles, so they can be dissolved if those units are
        // moved elsewhere.
        const Item relay = s.scalar("Per Second", s.received("Wheel").channelItem());
        relay->setUtf8(VID_UNITS, "speed:kph");
        overrideUnits(relay, "speed:km/s");
        const Item odometer = makeOldOdometer(s, relay);
        overrideUnits(s.scalar("Odometer", odometer), "distance:mi");
        // This has to come after makeOldOdometer(), which removes the channel of that name. It
        // stands for a user's own channel that collides with the predefined one.
        s.scalar("Speed Input");
    });
    EXPECT_THAT(
        messages,
        IsSupersetOf(
            {"I+ Setup Upgrade: 'Speed Input' channel renamed to 'Speed Input.1' to avoid conflict with "
             "predefined channel.",
             "I+ Setup Upgrade: Set output units on 'Wheel' to kph.",
             "I+ Setup Upgrade: 'Per Second' channel removed to avoid conflict with predefined channel.",
             "I+ Setup Upgrade: 'Odometer' channel removed to avoid conflict with predefined channel."}));
    EXPECT_THAT(messages, testing::Not(Contains(testing::StartsWith("E"))));
    // With the relays gone the predefined input reads the received signal directly, and the miles
    // of the removed relay have moved to the predefined odometer.
    EXPECT_EQ(sourceOf("Speed Input"), item("Wheel"));
    EXPECT_FALSE(item("Per Second") || item("Per Second:Sensor") || item("ODOMETER km") ||
                 item("Distance Trip km"));
    const auto& channels = opened->part<UnifiedChannelModel>();
    EXPECT_EQ(channels.findByName("Odometer")->displayUnits().toText(), "distance:mi");
    EXPECT_TRUE(channels.findByName("Distance Trip")->flags() & ChannelFlag::Predefined);
}

TEST_F(StartupChecks, KeepWhatDoesMoreThanRelay) {
    CheckedSetup s(DISPLAY_JW6);
    const Texts messages = open(s, [&] {
        const Item odometer = makeOldOdometer(s, s.scalar("Wheel"));
        // The factor 2 makes this channel more than a relay. Removing it would change the numbers
        // that the user sees, so it is renamed and reads the predefined odometer instead.
        s.sensorOf(s.scalar("Odometer", odometer))->insertValueT<double>(VID_MULTIPLIER, 2);
        s.info->setString(VID_EDITOR_VERSION, "2.4.13");
    });
    EXPECT_THAT(messages,
                IsSupersetOf({"I+ Setup Upgrade: Forced override units on 'Wheel' to km/s.",
                              "I+ Setup Upgrade: 'Odometer' channel renamed to 'Odometer.1' to avoid "
                              "conflict with predefined channel."}));
    EXPECT_EQ(sourceOf("Odometer.1"), item("Odometer"));
    // There is no relay here to give the units, so the wheel channel itself is set to the km/s
    // that the odometer counts.
    EXPECT_EQ(unifiedChannelOfItem(item("Wheel"))->displayUnits(), UnitID::fromText("speed:km/s"));
}

/// The value of a channel as gauges show it.
double shownValue(const ::Setup& car, const char* name) {
    return getCurrentValue(*car.part<UnifiedChannelModel>().findByName(name)->displayChannel()).toDouble();
}

// Older displays had other channels of their own.
TEST_F(StartupChecks, KeepUsersChannelsThatHaveTheNamesOfNewOnes) {
    const std::vector<std::string> trip{"Odometer", "Distance Trip", "Speed Input"};
    const std::pair<uint16_t, std::vector<std::string>> displays[] = {
        {DISPLAY_KLX_JW7, trip},
        {DISPLAY_JW34, trip},
        {DISPLAY_JW6, {"Odometer", "Distance Trip", "Speed Input", "Accel X", "Supply Volts", "Button 1"}},
        {DISPLAY_WZN_510, {"Marshall LEDs", "SD Card Status"}}};
    for (const auto& [display, names] : displays)
        for (const bool isComputed : {false, true}) {
            CheckedSetup s(display);
            SCOPED_TRACE(s.setup->getDisplayType().name + (isComputed ? ", computed" : ", received"));
            const Texts messages = open(s, [&] {
                // Each name gets a different factor, 2 for the first, 3 for the second and so on,
                // so that a reader connected to the wrong channel shows a wrong value.
                uint8_t factor = 1;
                for (const std::string& name : names) {
                    s.item(name.c_str())->removeReferrers();
                    s.channels.findByName(name)->remove();
                    // A computed channel reads a received one with the suffix Signal, whereas
                    // otherwise the received channel itself has the contested name.
                    Item channel = s.received((isComputed ? name + " Signal" : name).c_str()).channelItem();
                    if (isComputed) channel = s.scalar(name.c_str(), channel);
                    // The sensor is unshared first, so that the factor applies to this channel
                    // alone.
                    setSensorMultiplier(*unshareSensor(*channel), ++factor);
                    s.scalar((name + " Reader").c_str(), channel);
                }
            });
            // Counts again in the same order as the damage did, so each name meets its own factor.
            double factor = 1;
            for (const std::string& name : names) {
                const std::string newName = name + ".1";
                EXPECT_THAT(messages, Contains("I+ Setup Upgrade: '" + name + "' channel renamed to '" +
                                               newName + "' to avoid conflict with predefined channel."));
                EXPECT_TRUE(opened->findChannelItem(name)->isPredefined()) << name;
                const Item kept = opened->findChannelItem(newName);
                ASSERT_TRUE(kept);
                const double value = 10 * ++factor;
                // A computed channel is tested through its input: 10 times the factor 2 must reach
                // the reader as 20. A received channel is given the 20 directly, which tests only
                // that the reader still follows the renamed channel.
                if (isComputed)
                    setCurrentValue(*kept->getReference(RID_INPUT)->getChannel(), 10);
                else
                    setCurrentValue(*kept->getChannel(), value);
                EXPECT_EQ(shownValue(*opened, (name + " Reader").c_str()), value) << name;
            }
        }
}

TEST_F(StartupChecks, KeepAComputedOdometer) {
    CheckedSetup s(DISPLAY_KLX_JW7);
    open(s, [&] {
        s.item("Odometer")->removeReferrers();
        s.channels.findByName("Odometer")->remove();
        setSensorMultiplier(*unshareSensor(*s.scalar("Odometer", s.received("Ticks").channelItem())), 3);
    });
    setCurrentValue(*item("Ticks")->getChannel(), 5);
    // 5 ticks times the factor 3 are 15, so the user's calculation still works under the new name,
    // while the old name belongs to a real odometer sensor.
    EXPECT_EQ(shownValue(*opened, "Odometer.1"), 15);
    EXPECT_EQ(item("Odometer")->getReference(RID_SENSOR)->getTid(), TID_ODOMETER_SSR);
}

// The odometer was shown in miles by a channel that converted it, and the trip by a factor.
TEST_F(StartupChecks, ConvertAnOldTripOnlyOnce) {
    CheckedSetup s(DISPLAY_JW34);
    open(s, [&] {
        // The two old conversions differ. The odometer is shown in miles by overridden units,
        // which the predefined channel can take over. The trip is multiplied by 0.621371, so its
        // channel has to stay and needs kilometres as input.
        const Item odometer = makeOldOdometer(s, s.scalar("Wheel"));
        overrideUnits(s.scalar("Odometer", odometer), "distance:mi");
        const Item trip = s.scalar("Distance Trip", s.item("Distance Trip km"));
        setSensorMultiplier(*unshareSensor(*trip), 0.621371);
        setSensorMultiplier(*unshareSensor(*s.scalar("Thousands", odometer)), 0.001);
        setMathScript(s.sensorOf(s.channel(TID_MATHS, "Formula", odometer)).get(), "$1 / 1000");
    });
    EXPECT_EQ(unifiedChannelOfItem(item("Odometer"))->displayUnits(), UnitID::fromText("distance:mi"));
    EXPECT_EQ(unifiedChannelOfItem(item("Distance Trip"))->displayUnits(), UnitID::fromText("distance:km"));
    // If the predefined trip delivered miles, the factor would be applied twice: 100 km would read
    // 38.6 instead of 62.1.
    EXPECT_EQ(sourceOf("Distance Trip.1"), item("Distance Trip"));
    // The odometer is now shown in miles, but its readers were written for kilometres. Their input
    // units are therefore fixed to km, so that a division by 1000 still counts thousands of
    // kilometres.
    for (const char* const name : {"Distance Trip", "Thousands", "Formula"})
        EXPECT_EQ(keptInputUnits(item(name), RID_INPUT), UnitID::fromText("distance:km")) << name;
}

TEST_F(StartupChecks, LetAnOldOdometerCountPerSecond) {
    CheckedSetup s(DISPLAY_JW34);
    open(s, [&] {
        const CanSetupSignal wheel = s.received("Wheel");
        wheel.scaling().setUnits(UnitID::fromText("speed:km/h"));
        const Item relay = s.scalar("Per Second", wheel.channelItem());
        relay->setUtf8(VID_UNITS, "speed:km/h");
        overrideUnits(relay, "speed:km/s");
        const Item sensor = makeOldOdometer(s, relay)->getReference(RID_SENSOR);
        // Without units on the sensor, the km/s can only be learned from the relay that fed it.
        for (const uint16_t vid : {VID_UNITS, VID_INPUT_UNITS}) sensor->deleteValue(vid);
    });
    EXPECT_EQ(sourceOf("Speed Input"), item("Wheel"));
    // The wheel gives km/h and the relay is gone, so the conversion has to take place at the
    // odometer's input. A speed of 72 km/h must still count as 0.02 km per second.
    EXPECT_EQ(keptInputUnits(item("Odometer"), RID_INPUT), UnitID::fromText("speed:km/s"));
}

TEST_F(StartupChecks, UpgradeTheLoggerAndRemoveTextMessages) {
    CheckedSetup s(DISPLAY_KLX_JW7);
    const Texts messages = open(s, [&] {
        // The name changes first, so the next line has to look the channel up by its older name.
        s.item("Log Mem Total (kB)")->setName("Log Mem Total");
        s.item("Log Mem Total")->insertValueT<bool>(VID_PREDEFINED, true);
        getPageItem(*s.setup, 0)
            ->findLocalUtf8(TID_GAUGE, VID_NAME, "LOGGER")
            ->insertValueT<uint16_t>(VID_GAUGE, 21);
        // An odometer without its sensor is a damage of its own, reported by a separate message.
        s.item("Odometer")->removeReference(RID_SENSOR);
        addChannel(*s.setup, ChannelKind::Numeric, "Sms")
            ->setReference(RID_SENSOR, s.addItem(TID_TXT_MSG_SSR, "S"));
    });
    // The list is complete, so a repair that reported anything more would fail here. The order is
    // left open.
    EXPECT_THAT(messages,
                UnorderedElementsAre("I+ Setup Upgrade: Renamed 'Log Mem Total' to 'Log Mem Total (kB)'.",
                                     "I+ Fixed an issue with the Odometer setup",
                                     "I+ Removed unsupported text message channel 'Sms'.",
                                     "I+ Removed unsupported text message sensor."));
    // The gauge that was set to 21 must have its proper type again.
    EXPECT_TRUE(getPageItem(*opened, 0)->findLocal<uint16_t>(TID_GAUGE, VID_GAUGE, GAUGE_LOGGER));
}

TEST_F(StartupChecks, LetEachReceivedValueFeedOneChannel) {
    CheckedSetup s;
    const Texts messages = open(s, [&] {
        // Three channels read one source: Oil, Oil Alarm and Oil Text. Water_raw has no reader,
        // and Secret has none either but is hidden, which decides whether a source gets an output
        // or is removed.
        const Item shared = s.received("Oil").sourceItem();
        s.scalar("Oil Alarm", shared);
        s.channel(TID_COMSTR, "Oil Text", shared);
        addCanSource(*s.setup, "Water_raw", 0);
        addCanSource(*s.setup, "Secret", 0)->insertValueT<bool>(VID_HIDDEN, true);
    });
    EXPECT_THAT(
        messages,
        ElementsAre("I+ CAN raw source was used directly by multiple outputs.  Inserted raw output 'Oil "
                    "Source' for correct operation in QUOR Varneth.",
                    "I+ CAN Source 'Water' has no outputs.  Added output 'Water' for correct operation in "
                    "QUOR Varneth.",
                    "W+ Unreferenced CAN source 'Secret' removed"));
    // The two scalar channels now read the inserted output. The text channel stays on the source
    // itself, next to that output.
    EXPECT_EQ(sourceOf("Oil"), item("Oil Source"));
    EXPECT_EQ(sourceOf("Oil Alarm"), item("Oil Source"));
    EXPECT_EQ(sourceOf("Oil Text"), sourceOf("Oil Source"));
    EXPECT_TRUE(opened->isModified());
}

TEST_F(StartupChecks, LeaveADataSetOfAZ800ThatCanBeRemovedAgain) {
    CheckedSetup s(DISPLAY_KLX_JW7);
    // Counted before the data set is added, so that the comparison at the end also finds outputs
    // which the startup checks inserted and the removal left behind.
    const uint32_t ownOutputs = s.info->itemCount(TID_OUTPUT);
    open(s, [&] { DudazZ800(*s.setup, 0).setDataSet(1, DudazZ800::usualCanId(1)); });
    EXPECT_TRUE(item("Auxiliary O/P 1-2 Duty Cycle_Z800_P1_Raw")); // between the source and its readers
    const SetupUndoScope scope(*opened, "Remove");
    DudazZ800(*opened, 0).removeDataSet();
    EXPECT_EQ(opened->getInfoItem()->itemCount(TID_OUTPUT), ownOutputs);
}

TEST_F(StartupChecks, InsertChannelsThatCanBeRemovedAgain) {
    for (const char* const units : {"", "speed:mph"}) {
        SCOPED_TRACE(units);
        CheckedSetup s(DISPLAY_WZN_700);
        // Looks the reference up at each call, because both the check and the removal change it.
        const auto inputOfLed = [&] {
            return s.info->findLocalUtf8(TID_OUTPUT, VID_NAME, "LED_drive_S11")->getReference(RID_INPUT);
        };
        const Item source = inputOfLed();
        // A second reader of the LED's source makes the check insert a channel between the source
        // and its readers.
        s.edit([&] { s.scalar("Fuel", source); });
        runSetupCheck(s.setup->getSetupCheck(), SetupCheckKind::Legacy);
        UnifiedChannel* const inserted = s.channels.findByName("LED_drive_S11 Source");
        // In the second round the inserted channel also converts, from kph to mph. Removing it
        // must restore the direct connection all the same.
        inserted->setInputUnits(UnitID::fromText(*units ? "speed:kph" : ""));
        inserted->overrideDisplayUnits(UnitID::fromText(units));
        // Without this the last comparison would also hold if the check had inserted nothing.
        ASSERT_NE(inputOfLed(), source);
        EXPECT_TRUE(isOneUndoStep(*s.setup, [&] { inserted->remove(); }));
        EXPECT_EQ(inputOfLed(), source);
    }
}

TEST_F(StartupChecks, GiveOldFormulasTheirScripts) {
    CheckedSetup s;
    const Texts messages = open(s, [&] {
        const Item twice = s.channel(TID_MATHS, "Twice", s.scalar("A"));
        setMathScript(s.sensorOf(twice).get(), "$1 * 2");
        // Removes the source text that setMathScript() has to have written before, which leaves a
        // formula as older setups stored it. The sensor is then shared, so two channels with
        // different inputs lack the text.
        s.sensorOf(twice)->deleteValue(VID_MATH_FUNCTION_SRC);
        setSharedSensor(*s.channel(TID_MATHS, "Double", s.scalar("B")), *s.sensorOf(twice));
    });
    EXPECT_THAT(messages,
                Contains("I+ Math Output 'Twice': updated for interoperability with log analysis software."));
    for (const auto& [name, input] : {std::pair("Twice", "A"), {"Double", "B"}}) {
        EXPECT_EQ(s.sensorOf(item(name))->getUtf8String(VID_MATH_FUNCTION_SRC), "$1 * 2");
        // The script is the same for both, but the other text names the input, so Twice needs one
        // with A and Double one with B.
        EXPECT_THAT(s.sensorOf(item(name))->getUtf8String(VID_LONG_VARSTR), testing::HasSubstr(input));
    }
}

TEST_F(StartupChecks, StopLoggingWhatCannotBeLogged) {
    CheckedSetup s;
    const Texts messages = open(s, [&] {
        // Both inputs have the same type and rate, whatever their names say. Only the number
        // differs: 255 can still be logged and 300 cannot.
        for (const auto& [name, number] : {std::pair("Analogue", 255), {"Digital", 300}}) {
            const Item input = s.addItem(TID_A2D, name);
            input->insertValueT<uint16_t>(VID_IDNUM, number);
            input->insertValueT<uint8_t>(VID_ABS_RATE, 3);
            s.scalar(name, input);
        }
    });
    EXPECT_THAT(
        messages,
        ElementsAre("W+ Fixed: Channel 'Digital' was configured for logging but it can't be logged."));
    EXPECT_EQ(LoggerChannel(item("Analogue")->getChannel()).rate(), 3);
    // Only the rate is taken away; the channel itself must still be there.
    EXPECT_EQ(LoggerChannel(item("Digital")->getChannel()).rate(), LoggerChannel::notLogged);
}

TEST_F(StartupChecks, LeaveRatesToSources) {
    CheckedSetup s(DISPLAY_JW6);
    const CanSetupSignal oil = s.received("Oil");
    // A rate on the channel alone is no conflict, so opening must leave the setup as it is.
    open(s, [&] { s.item("Oil")->insertValueT<uint8_t>(VID_ABS_RATE, 6); });
    EXPECT_FALSE(opened->isModified());
    open(s, [&] {
        // Now source and channel disagree, 3 against 6. The source wins and the channel's own
        // value is deleted, so that one rate is left. A transmitted message has no such source and
        // keeps its 5.
        oil.sourceItem()->insertValueT<uint8_t>(VID_ABS_RATE, 3);
        s.item("Oil")->insertValueT<uint8_t>(VID_ABS_RATE, 6);
        s.channel(TID_CAN_TRANSMIT, "Sent")->insertValueT<uint8_t>(VID_ABS_RATE, 5);
    });
    EXPECT_FALSE(item("Oil")->hasValue(VID_ABS_RATE));
    EXPECT_EQ(LoggerChannel(item("Oil")->getChannel()).rate(), 3);
    EXPECT_EQ(item("Sent")->getInteger(VID_ABS_RATE), 5u) << "the message's own rate";
}

TEST_F(StartupChecks, GiveEachFuelCounterItsOwnSettings) {
    CheckedSetup s(DISPLAY_KLX_JW7);
    const std::array names{"Fuel Left", "Fuel Total", "Fuel of Lap"};
    open(s, [&] {
        const Item first = s.channel(TID_FUEL, names[0]);
        s.sensorOf(first)->insertValueT<double>(VID_RESET_VALUE, 110);
        s.sensorOf(first)->insertValueT<bool>(VID_PREDEFINED, true);
        // The bare reference makes all three channels use one sensor item, so resetting or
        // changing one counter would affect the others.
        for (const char* const name : {names[1], names[2]})
            s.channel(TID_FUEL, name)->setReference(RID_SENSOR, s.sensorOf(first));
    });
    // Holds the distinct sensors: three entries for three names prove that none is shared any
    // more, while the 110 shows that each copy kept the settings.
    std::set<const SetupItem*> sensors;
    for (const char* const name : names) {
        EXPECT_EQ(s.sensorOf(item(name))->getValueOr<double>(VID_RESET_VALUE, 0), 110) << name;
        sensors.insert(s.sensorOf(item(name)).get());
    }
    EXPECT_EQ(sensors.size(), names.size());
}

TEST_F(StartupChecks, KeepSettingsThatTheUserSharesBetweenFuelCounters) {
    CheckedSetup s(DISPLAY_QHW_43);
    open(s, [&] {
        const Item first = s.channel(TID_FUEL, "Fuel Left");
        // Here the sharing is made with setSharedSensor() and the sensor is not marked as
        // predefined, unlike in the test before. Such sharing is the user's wish and must survive
        // the opening.
        setSharedSensor(*s.channel(TID_FUEL, "Fuel of Lap"), *s.sensorOf(first));
    });
    EXPECT_EQ(s.sensorOf(item("Fuel of Lap")), s.sensorOf(item("Fuel Left")));
}

TEST_F(StartupChecks, TellOfTheResetSourceThatTheyAdd) {
    CheckedSetup s(DISPLAY_KLX_JW7);
    // The filter is made without a reset source, so it could not be reset by the user. The check
    // connects it to the display's button and has to say so.
    EXPECT_THAT(open(s, [&] { s.channel(TID_MIN, "F"); }),
                Contains("I+ Added default reset source to resettable filter \"F\"."));
    EXPECT_EQ(item("F")->getReference(RID_RESET_SOURCE), item("Reset Button Hold"));
}

} // namespace
