/*
 * Runs edits through the models behind the Setup tab and checks that the setup's own checks accept
 * each result. Each test makes a setup for one or more display types, adds received channels with
 * speed(), and passes its changes one by one to expectSound(). The steps of a test build on each
 * other in the same setup, so a later step also shows whether the checks left the earlier settings
 * alone. The last test goes the other way and wants a change refused, with nothing altered.
 */
#include "checks/checked_setup.h"
#include "features/panels/event_manager_item.h"
#include "features/panels/lap_timing_setup.h"
#include "features/panels/low_side_drivers.h"
#include "features/panels/monitor_channel_model.h"
#include "features/panels/page_select_channel.h"
#include "features/panels/pdu_model.h"
#include "features/panels/trip_inputs.h"

namespace {

using Item = CheckedSetup::Item;

/// The checks must not change valid settings from the pages of the Setup tab.
struct DeviceSettings : CheckedSetup {
    // The comma operator runs plugInLapTiming() before the base class gets the display type, so
    // lap timing is plugged in before CheckedSetup creates its setup. A call in the constructor
    // body would come after that.
    explicit DeviceSettings(uint16_t displayType) : CheckedSetup((plugInLapTiming(), displayType)) {}

    // Applies one change and then looks at three things in order: the undo history, the messages
    // and a clone. The name given in what appears in the trace of any failure, which matters
    // because one test calls this many times.
    void expectSound(const char* what, const std::function<void()>& change) {
        SCOPED_TRACE(what);
        // The whole change runs inside a single edit(), so a lambda with several model calls, such
        // as "bind" below, must still end up as one undo step.
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { edit(change); }));
        using namespace testing;
        // Each() also accepts an empty list, so a change that gives no message passes. Any warning
        // other than the one about 'Page Select' taking 'Front' fails.
        EXPECT_THAT(newMessages(*setup),
                    Each(AnyOf(StartsWith("I+"), StartsWith("W: 'Page Select' takes 'Front' in"))))
            << "notes about tidying and other units are fine";
        // The clone stands for saving and opening again. It must have nothing to tell and the same
        // hash as the setup, or opening would still correct something that the edit had left
        // behind.
        const auto reopened = setup->clone();
        EXPECT_THAT(newMessages(*reopened), testing::IsEmpty());
        EXPECT_EQ(treeHash(*reopened), treeHash(*setup));
    }
    // Adds a received channel in km/h and returns its item. It uses a plain edit(), so this
    // preparation is not itself held to the rules of expectSound().
    Item speed(const char* name) {
        edit([&] { received(name).scaling().setUnits({.unit = "km/h", .quantity = "speed"}); });
        return item(name);
    }
};

TEST(CheckedDeviceSettings, APduGoesThroughItsModes) {
    DeviceSettings made(DISPLAY_KLX_JW7);
    // The index counts from zero while the names count from one: index 1 is the unit whose
    // channels are called "PDU2.…" below.
    const PduModel pdu(*made.setup, 1);
    made.speed("Wheel");
    made.expectSound("monitor", [&] { pdu.setModeMonitor(); });
    made.expectSound("control", [&] { pdu.setModeControl(); });
    made.expectSound("input", [&] { pdu.output(0).setControlInput(made.channels.findByName("Wheel")); });
    // Fan reads a current of the unit while the CAN port changes, and must still have
    // "PDU2.Current2" as its source afterwards.
    made.expectSound("reader", [&] { made.scalar("Fan", made.item("PDU2.Current2")); });
    made.expectSound("port", [&] { pdu.setCanPort(1); });
    EXPECT_EQ(made.channels.findByName("Fan")->sourceName(), "PDU2.Current2");
    // Fan goes before the unit is switched off, so that it no longer reads PDU2.Current2 at that
    // step.
    made.edit([&] { made.channels.findByName("Fan")->remove(); });
    made.expectSound("off", [&] { pdu.setModeOff(); });
    made.expectSound("control again", [&] { pdu.setModeControl(); });
    // The port set before "off" must still be there after the unit is switched back to control.
    EXPECT_EQ(pdu.canPort(), 1);
    EXPECT_EQ(getReferenceName(*made.item("PDU2.Status1"), RID_SENSOR), "PDUErrorStatusText");
}

TEST(CheckedDeviceSettings, SpeedTripsAndLapsTakeOtherInputs) {
    using enum TripInputs::Input;
    for (const uint16_t type : {DISPLAY_JW34, DISPLAY_QHW_43}) {
        SCOPED_TRACE(type);
        DeviceSettings made(type);
        made.speed("Wheel");
        const TripInputs trips(*made.setup);
        for (const auto input : {Speed, OdometerSpeed, Distance, Fuel}) {
            SCOPED_TRACE(int(input));
            // This relies on the order of the enumerators: Distance and Fuel come after
            // OdometerSpeed and are skipped on a display without trips, while the two speeds are
            // tried on every display here.
            if (input > OdometerSpeed && trips.trips().empty()) continue;
            made.expectSound("trip", [&] { trips.setSource(input, made.channels.findByName("Wheel")); });
            // An assertion rather than an expectation, because the next line dereferences the
            // source.
            ASSERT_TRUE(trips.source(input));
            EXPECT_EQ(trips.source(input)->name(), "Wheel");
        }
        const LapTimingSetup laps(*made.setup);
        if (!laps.isAvailable()) continue;
        // The lap timing still has its own default here, although the trips were given Wheel just
        // before.
        EXPECT_EQ(laps.input(LapTimingSetup::Input::Speed), made.item("Speed Input"));
        made.expectSound("laps", [&] { laps.setInput(LapTimingSetup::Input::Speed, made.item("Wheel")); });
        EXPECT_EQ(laps.input(LapTimingSetup::Input::Speed), made.item("Wheel"));
    }
}

TEST(CheckedDeviceSettings, PagesAreSelectedByAChannel) {
    for (const uint16_t type : {DISPLAY_JW34, DISPLAY_JW6, DISPLAY_KLX_JW7, DISPLAY_WZN_700}) {
        SCOPED_TRACE(type);
        DeviceSettings made(type);
        const Item dial = made.speed("Dial");
        const Item manager = made.setup->getEventManagerItem();
        const bool native = isNativelyOneBased(made.setup->getDisplayType());
        made.expectSound("native", [&] { setPageSelectChannel(manager, dial, native); });
        EXPECT_EQ(pageSelectChannel(manager), dial);
        // The numbering that is not native is tried only where the display lets the user choose;
        // elsewhere the native one is the only case.
        if (made.setup->getDisplayType().hasSelectablePageNumbering) {
            made.expectSound("other", [&] { setPageSelectChannel(manager, dial, !native); });
            EXPECT_EQ(isPageSelectOneBased(manager), !native);
        }
        made.expectSound("none", [&] { setPageSelectChannel(manager, nullptr, native); });
        EXPECT_FALSE(pageSelectChannel(manager));
    }
}

TEST(CheckedDeviceSettings, DriversAndSwitchesKeepTheirInputs) {
    DeviceSettings made(DISPLAY_JW6);
    const Item dial = made.speed("Dial");
    // at() throws if the display has fewer than two driver outputs, instead of going on with a bad
    // reference.
    const DriverOutput driver = DriverOutput::listAll(*made.setup).at(1);
    const EventManagerItem manager(*made.setup);
    made.expectSound("input", [&] { driver.setInputChannel(dial); });
    made.expectSound("duty", [&] { driver.setDuty(50); });
    made.expectSound("frequency", [&] { driver.setFrequencyInput(dial); });
    // The frequency input is set before the mode that uses it, so the mode finds an input as soon
    // as it is switched on.
    made.expectSound("mode", [&] { driver.setMode(OutputDriveMode::VariableFrequency); });
    made.expectSound("brightness", [&] { manager.setInput(EventManagerItem::Input::Brightness, dial); });
    made.expectSound("hud", [&] { manager.setInput(EventManagerItem::Input::PerformanceHud, dial); });
    made.expectSound("supply",
                     [&] { ensureSensorSupplyItem(*made.setup)->setReference(RID_SENSOR_SUPPLY, dial); });
    EXPECT_EQ(driver.inputChannel(), dial);
    EXPECT_EQ(driver.frequencyInput(), dial);
}

TEST(CheckedDeviceSettings, AMonitoredChannelComesAndGoes) {
    DeviceSettings made(DISPLAY_WZN_700);
    const Item dial = made.speed("Dial");
    made.expectSound("add", [&] { addMonitorChannel(dial); });
    // The gauge is looked up inside the change, after "add" has created it, and the result is
    // dereferenced without a test.
    made.expectSound("clear", [&] { MonitorChannelModel::setChannel(*findMonitorGauge(*dial), nullptr); });
}

TEST(CheckedDeviceSettings, InputsFollowTheirChannelUntilItGoes) {
    for (const uint16_t type : {DISPLAY_JW34, DISPLAY_JW6, DISPLAY_QHW_43}) {
        SCOPED_TRACE(type);
        DeviceSettings made(type);
        const Item wheel = made.speed("Wheel"), heading = made.speed("Heading");
        made.edit([&] { CanSetupSignal(heading).scaling().setUnits({.unit = "deg", .quantity = "angle"}); });
        const Item manager = made.setup->getEventManagerItem();
        const DisplayTypeInfo& display = made.setup->getDisplayType();
        // Picks the less usual numbering where there is a choice. Native true and selectable true
        // gives false; native true and not selectable gives true, the only numbering such a
        // display has.
        const bool isOneBased = isNativelyOneBased(display) != display.hasSelectablePageNumbering;
        const LapTimingSetup laps(*made.setup);
        const TripInputs trips(*made.setup);
        // Looks the channel up anew on each call. It finds nothing until Wheel has been renamed to
        // Front.
        const auto channel = [&] { return made.channels.findByName("Front"); };
        made.expectSound("bind", [&] {
            setPageSelectChannel(manager, wheel, isOneBased);
            laps.setInput(LapTimingSetup::Input::Speed, wheel);
            // Without any input, opening the setup would set the default ones.
            laps.setInput(LapTimingSetup::Input::Course, heading);
            trips.setSource(TripInputs::Input::Speed, made.channels.findByName("Wheel"));
        });
        made.expectSound("rename", [&] { made.channels.findByName("Wheel")->rename("Front"); });
        made.expectSound("units",
                         [&] { channel()->overrideDisplayUnits({.unit = "m/s", .quantity = "speed"}); });
        // Compares channels, not items, so an input may refer to any item that belongs to Front
        // after its units were overridden.
        EXPECT_EQ(unifiedChannelOfItem(pageSelectChannel(manager)), channel());
        EXPECT_EQ(isPageSelectOneBased(manager), isOneBased);
        if (laps.isAvailable())
            EXPECT_EQ(unifiedChannelOfItem(laps.input(LapTimingSetup::Input::Speed)), channel());
        if (trips.hasOdometer()) EXPECT_EQ(trips.source(TripInputs::Input::Speed)->name(), "Front");

        // Removal is checked for its undo step alone, without the limits that expectSound() puts
        // on messages.
        EXPECT_TRUE(isOneUndoStep(*made.setup, [&] { channel()->remove(); }));
        EXPECT_FALSE(pageSelectChannel(manager));
        const Item other = made.speed("Rear");
        made.expectSound("bind again", [&] {
            setPageSelectChannel(manager, other, isOneBased);
            laps.setInput(LapTimingSetup::Input::Speed, other);
            trips.setSource(TripInputs::Input::Speed, made.channels.findByName("Rear"));
        });
        EXPECT_EQ(pageSelectChannel(manager), other);
    }
}

TEST(CheckedDeviceSettings, LoopsAreRefused) {
    DeviceSettings made(DISPLAY_JW34);
    for (const char* const name : {"Odometer", "Speed Input"})
        EXPECT_TRUE(changesNothing(*made.setup, [&] {
            // The exception is caught inside the callback, so changesNothing() can still compare
            // the setup after the refused call.
            EXPECT_THROW(
                TripInputs(*made.setup).setSource(TripInputs::Input::Speed, made.channels.findByName(name)),
                quor::Exception);
        })) << name;
}

} // namespace
