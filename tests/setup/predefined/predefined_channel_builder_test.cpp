/*
 * Builds setups for many display types and checks what becomes of the predefined contents when
 * they are built a second time, edited by hand or cloned. Some tests work on a bare store: they
 * build the contents once, change items directly and then bring them up to date. The others take a
 * whole setup, change it and clone it. Corrections are made on the way into the clone, so those
 * tests edit the source and look at the copy.
 */
#include "setup/predefined/predefined_channel_builder.h"

#include <gtest/gtest.h>

#include "framework/units/built_in_units.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/setup_channel.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/unit_preferences.h"
#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/store_values.h"
#include "support/new_setup.h"

using Builder = PredefinedChannelBuilder;
using Item = SetupItemAdaptor;

namespace {

/// The contents of a new setup in a store, without the nodes of an open setup.
struct BuiltSetup {
    explicit BuiltSetup(uint16_t displayType) : type(displayTypeInfo(displayType)) {
        Velmora5::setValueT<uint16_t>(info.storeItem(), VID_DISPLAY_TYPE, displayType);
        Builder(info, type).buildNewSetup();
    }

    // Makes a new builder for each call, so nothing carries over from the first build except what
    // the store and the display type hold.
    void update() { Builder(info, type).update(); }
    std::vector<char> bytes() const { return store.toBytes(); }
    Item channel(const char* name) const { return Builder(info, type).findChannel(name); }

    const DisplayTypeInfo& type;
    const Velmora5::Session store;
    // Members are initialised in the order of their declaration. This one calls store.root(), so
    // store has to stay above it.
    const Item info = Velmora5::appendItem(store.root(), EQUIP_JW24);
};

std::string sensorOf(const Item& channel) {
    return channel.getReference(RID_SENSOR).getUtf8String(VID_NAME);
}

} // namespace

// Compares the serialised store instead of chosen values, so an item that update() adds or writes
// differently is noticed wherever it is. The lookup of one channel makes sure that the two equal
// results aren't both empty.
TEST(PredefinedChannelBuilders, ASecondRunWritesNothing) {
    for (const DisplayTypeTableEntry& type : displayTypeTable()) {
        BuiltSetup setup(type.id);
        const std::vector<char> built = setup.bytes();
        setup.update();
        EXPECT_TRUE(setup.bytes() == built) << type.name;
        EXPECT_TRUE(setup.channel("EVENT MGR")) << type.name;
    }
}

TEST(PredefinedChannelBuilders, ScreensAreNumberedAndKeepWhatTheyHave) {
    BuiltSetup setup(DISPLAY_WZN8);
    ASSERT_TRUE(setup.type.hasNoCANScreen);
    EXPECT_EQ(setup.info.itemCount(TID_SCREEN_PAGES), setup.type.nScreens + 3);
    const Item third = setup.info.getItem(TID_SCREEN_PAGES, 3);
    EXPECT_EQ(third.getItem(TID_GAUGE, 0).getUtf8String(VID_VARSTR), "3.");
    EXPECT_FALSE(setup.info.getItem(TID_SCREEN_PAGES, 0).hasValue(VID_BK_RGB));
    // Takes out a screen from the middle. The last index is nScreens + 2, and the screen found
    // there afterwards has the number 4, so update() recreates the missing number at the end and
    // leaves the other screens where they are.
    setup.info.getItem(TID_SCREEN_PAGES, 4).remove();
    setup.update();
    EXPECT_EQ(setup.info.itemCount(TID_SCREEN_PAGES), setup.type.nScreens + 3);
    EXPECT_EQ(setup.info.getItem(TID_SCREEN_PAGES, setup.type.nScreens + 2).getInteger(VID_IDNUM), 4U);
}

TEST(PredefinedChannelBuilders, WhatUsersDeleteComesBackAndWhatTheyRenameStays) {
    BuiltSetup setup(DISPLAY_MVK4);
    EXPECT_EQ(sensorOf(setup.channel("Last Lap Time")), "LAPTIME_SSR");
    EXPECT_TRUE(setup.channel("Split Lap Time")) << "only this display has split times";
    EXPECT_EQ(sensorOf(setup.channel("TotalTrip")), "DistCvtSSR");
    EXPECT_EQ(setup.channel("TotalTrip").getReference(2), setup.channel("CalibFactor"));

    setup.channel("EVENT MGR").remove();
    // Channels are looked up by name, so a renamed one counts as missing: update() adds a new
    // "Time" and "Clock" stays beside it.
    setup.channel("Time").setUtf8(VID_NAME, "Clock");
    setup.update();
    EXPECT_EQ(sensorOf(setup.channel("EVENT MGR")), "EVENT MGR");
    EXPECT_TRUE(setup.channel("Clock"));
    EXPECT_TRUE(setup.channel("Time"));
}

TEST(PredefinedChannelBuilders, OlderNamesAreReplacedWithTheirReferences) {
    BuiltSetup setup(DISPLAY_MVK4);
    const Builder builder(setup.info, setup.type);
    const auto addScalar = [&](const char* name) {
        Item scalar = builder.appendItem(setup.info, TID_SCALAR);
        builder.setName(scalar, name);
        return scalar;
    };
    // The two names differ only in the case of one letter. Renaming the former item would leave
    // two called "x1 scalar", so the count of 1 below means that its references were moved to the
    // item that already has the newer name.
    const Item former = addScalar("x1 Scalar");
    addScalar("x1 scalar");
    Item channel = builder.ensureChannel("Mine").item;
    channel.createReference(RID_SENSOR, VID_NAME, former);
    Item gauge = setup.info.getItem(TID_SCREEN_PAGES, 0).getItem(TID_GAUGE, 0);
    setup.update();

    int scalars = 0;
    for (const Item scalar : setup.info.childRange(TID_SCALAR))
        scalars += scalar.getUtf8String(VID_NAME) == "x1 scalar";
    EXPECT_EQ(scalars, 1);
    EXPECT_EQ(sensorOf(channel), "x1 scalar");
    // The order of the values counts here, not just their presence: VID_GAUGE has to be the first
    // in the list after the update.
    EXPECT_EQ(gauge.getValueList().front(), VID_GAUGE);
}

TEST(PredefinedChannelBuilders, OnlyValuesOfTheDisplayAreSetBackAndTold) {
    plugInPredefinedChannels();
    uint16_t withGps = 0;
    // Keeps the last display type with this GPS. The 0 it starts from stands for no match, which
    // the assertion below turns into a failure.
    for (const DisplayTypeTableEntry& type : displayTypeTable())
        if (displayTypeInfo(type.id).hasUbloxGPS) withGps = type.id;
    ASSERT_NE(withGps, 0);
    const std::shared_ptr<::Setup> setup = ::Setup::createNew(withGps);
    const quor::RCPtr<SetupItem> scalar =
        setup->getInfoItem()->findLocalUtf8(TID_SCALAR, VID_NAME, "GPSi_DBHZ");
    const quor::RCPtr<SetupItem> speed = setup->findChannelItem("GPSi_Speed");
    ASSERT_TRUE(scalar && speed);
    // One edit of each kind: the multiplier is set back to 0.1 in the clone, while the units
    // chosen for the speed channel stay. Only the first is reported, hence the single row in the
    // check.
    scalar->insertValueT<double>(VID_MULTIPLIER, 5);
    speed->setString(VID_UNITS, "speed:kph");

    const std::shared_ptr<::Setup> opened = setup->clone();
    EXPECT_EQ(opened->getInfoItem()
                  ->findLocalUtf8(TID_SCALAR, VID_NAME, "GPSi_DBHZ")
                  ->getValueTP<double>(VID_MULTIPLIER),
              0.1);
    EXPECT_EQ(opened->findChannelItem("GPSi_Speed")->getString(VID_UNITS), "speed:kph");
    EXPECT_EQ(opened->getSetupCheck().rowCount(), 1);
}

/// Returns a unit for the same values, usually another one.
quor::units::UnitID otherUnitThan(const quor::units::UnitID& units) {
    const quor::units::UnitQuantity* const quantity =
        quor::units::builtInUnits().findQuantity(units.quantity);
    // The last unit listed can be the one passed in, and then the caller's override changes
    // nothing. A quantity that isn't built in gives a null pointer; its units are returned as they
    // are, or as psi if they are empty.
    if (quantity) return quantity->units.back().id;
    return units.isEmpty() ? quor::units::UnitID{"psi", "pressure"} : units;
}

TEST(PredefinedChannelBuilders, ChannelsInOtherUnitsAreFoundAgain) {
    for (const uint16_t type : selectableDisplayTypes()) {
        NewSetup made(type);
        made.setup->part<UnitPreferences>().applyPreset(UnitPreferences::Preset::US);
        // Both rounds use the same setup. The first clones it with just the US preset applied, the
        // second with overrides on top of that, so false has to come first.
        for (const bool overridesAll : {false, true}) {
            if (overridesAll) {
                // The scope ends with this block, so the overrides are complete before the setup
                // is cloned.
                const SetupUndoScope scope(*made.setup, "Override");
                for (const auto& channel : made.channels.rows())
                    if (channel->flags() & ChannelFlag::Output)
                        channel->overrideDisplayUnits(otherUnitThan(channel->sensorUnits()));
            }
            const std::shared_ptr<::Setup> opened = made.setup->clone();
            EXPECT_FALSE(opened->isModified()) << type;
            EXPECT_EQ(treeHash(*opened), treeHash(*made.setup)) << type;
        }
    }
}

TEST(PredefinedChannelBuilders, ThermocouplesAreCorrectedForTheDisplaysOwnTemperature) {
    for (const auto& [type, model] : {std::pair(DISPLAY_JW34, "(JW34)"), {DISPLAY_JW35, "(JW35)"}}) {
        const NewSetup made(type);
        const std::string name = std::string("Thermocouple ") + model;
        const quor::RCPtr<SetupItem> raw =
            made.setup->findChannelItem(std::string("Thermocouple Raw ") + model);
        {
            const SetupUndoScope scope(*made.setup, "As older programs had it");
            // Both references are fetched before either is set, as the first setReference() would
            // otherwise overwrite what the second one needs.
            const quor::RCPtr<SetupItem> first = raw->getReference(1), second = raw->getReference(2);
            raw->setReference(1, second);
            raw->setReference(2, first);
        }
        const std::shared_ptr<::Setup> older = made.setup->clone();
        // The single row is the report of the swapped references being put right. The temperatures
        // below are then calculated in the clone, not in the setup that was changed.
        EXPECT_EQ(older->getSetupCheck().rowCount(), 1);
        const auto channel = [&](const std::string& channelName) -> SetupChannel& {
            return *older->findChannelItem(channelName)->getChannel();
        };
        // At 0 °C and at 25 °C in the display
        for (const auto& [internal, measured, degrees] :
             {std::tuple(327, 205, 0), {327, 1755, 500}, {727, 1673, 500}, {727, 123, 0}}) {
            setCurrentValue(channel("A12 Raw"), measured);
            setCurrentValue(channel("A13 Raw"), internal);
            EXPECT_NEAR(getCurrentValue(channel(name)).toDouble(), degrees, 0.3) << name;
        }
    }
}

TEST(PredefinedChannelBuilders, TimersGetNoEventsBeyondEighteenOfButtons) {
    // Both rounds start from the same screen and have to end at 18 events. With 7 appended instead
    // of 6, update() therefore has to add one fewer.
    for (const int own : {6, 7}) {
        BuiltSetup setup(DISPLAY_KLX_JW7);
        Item screen = setup.info.getItem(TID_SCREEN_PAGES, 0);
        screen.getItem(TID_KEYPAD_EVENT, 11).remove();
        for (int each = 0; each < own; ++each) screen.appendItem(TID_KEYPAD_EVENT).setInteger(VID_KEY_ID, 2);
        setup.update();
        EXPECT_EQ(screen.itemCount(TID_KEYPAD_EVENT), 18) << own;
    }
}
