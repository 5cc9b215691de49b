/*
 * Builds fresh setups and checks what LapTimingSetup puts into them: the collator, its monitor
 * gauge and the five output channels, plus the four inputs bound to the collator. Each edit runs
 * in one undo scope, and the outcome is read back by channel name, reference and type code.
 * Several tests look at a clone instead of the setup itself, because opening a setup again is when
 * missing or wrong items have to be put right. The last test checks that a package of screens gets
 * none of these items.
 */
#include "features/panels/lap_timing_setup.h"

#include <gtest/gtest.h>

#include "features/panels/display_types.h"
#include "features/panels/trip_inputs.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_pages.h"
#include "support/edit_checks.h"
#include "support/new_setup.h"

namespace {

using quor::RCPtr;
using Input = LapTimingSetup::Input;

class LapTiming : public testing::Test, protected NewSetup {
  protected:
    // The plug-in has to be passed here, because the collator that most tests read belongs to lap
    // timing.
    LapTiming() : NewSetup(DISPLAY_KLX_JW7, {plugInLapTiming}) {}

    void edit(const std::function<void()>& change) {
        const SetupUndoScope scope(*setup, "Edit");
        change();
    }

    // The NewSetup base is complete before this member is initialised, so the setup already
    // exists.
    const LapTimingSetup laps{*setup};
};

TEST_F(LapTiming, EveryDisplayThatTimesLapsGetsItsItemsOnce) {
    for (const uint16_t type : testedDisplayTypes()) {
        const NewSetup s(type);
        SCOPED_TRACE(s.setup->getDisplayType().name);
        const RCPtr<SetupItem> collator = LapTimingSetup(*s.setup).collator();
        ASSERT_EQ(bool(collator), s.setup->getDisplayType().hasLapTime);
        EXPECT_FALSE(s.setup->isModified());
        EXPECT_TRUE(reopensUnmodified(*s.setup));
        if (!collator) continue;

        EXPECT_EQ(collator->getValueTP<uint8_t>(VID_LT_TYPE), 6);
        EXPECT_TRUE(collator->isPredefined() && collator->getBool(VID_HIDDEN, false));
        EXPECT_TRUE(findMonitorGauge(*collator));
        EXPECT_EQ(s.info->itemCount(TID_LAP_TIME_SSR), 1u);
        // The codes follow on from the collator's 6: "Predicted Lap Time" is 7 and "Fastest Lap
        // Average Speed" is 11, so the order of the names below matters.
        uint8_t kind = 7;
        for (const char* const name :
             {"Predicted Lap Time", "Predicted Fastest Delta", "Predicted Last Delta",
              "Last Lap Average Speed", "Fastest Lap Average Speed"}) {
            const RCPtr<SetupItem> output = s.channels.findByName(name)->item();
            EXPECT_EQ(output->getValueTP<uint8_t>(VID_LT_TYPE), kind++);
            EXPECT_EQ(getReferenceName(*output, RID_SENSOR), "LAPTIME_SSR");
        }
    }
}

TEST_F(LapTiming, DefaultInputsAreBoundOnlyWhileNoneIs) {
    EXPECT_EQ(laps.trackWidth(), 10u);
    EXPECT_EQ(laps.beaconTimeout(), 15000u);
    EXPECT_TRUE(laps.input(Input::Latitude));
    edit([&] {
        if (!setup->findChannelItem("Speed Input"))
            addChannel(*setup, ChannelKind::Scalar, "Speed Input")->insertValueT<bool>(VID_PREDEFINED, true);
        // Clears all four inputs first, since one that is still bound would keep the defaults
        // away. An input's number is also the id of its reference on the collator, which the loop
        // below relies on.
        for (uint16_t number = 1; number <= 4; ++number) laps.setInput(Input(number), nullptr);
        laps.applyDefaultInputs();
    });
    const char* const names[] = {"Speed Input", "GPSi_Longitude", "GPSi_Latitude", "GPSi_Course"};
    for (uint16_t number = 1; number <= 4; ++number)
        EXPECT_EQ(getReferenceName(*laps.collator(), number), names[number - 1]);

    // Course stays bound here, so the three empty inputs are not filled again and the edit remains
    // one undo step.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        edit([&] {
            for (const Input which : {Input::Speed, Input::Longitude, Input::Latitude})
                laps.setInput(which, nullptr);
        });
    }));
    // Now no input is left, so the clone comes up with the defaults bound and counts as modified.
    edit([&] { laps.setInput(Input::Course, nullptr); });
    const auto reopened = setup->clone();
    EXPECT_TRUE(LapTimingSetup(*reopened).input(Input::Latitude));
    EXPECT_TRUE(reopened->isModified());
}

TEST_F(LapTiming, AWrongOutputIsMadeAnewAndAUsersChannelIsRenamed) {
    edit([&] {
        // 8 is the code of "Predicted Fastest Delta", so this channel has the right name but the
        // wrong type.
        setup->findChannelItem("Predicted Lap Time")->insertValueT<uint8_t>(VID_LT_TYPE, 8);
        setup->findChannelItem("Predicted Last Delta")->remove();
    });
    edit([&] {
        // Takes the name that the removal has just freed. The clone gives the name back to the
        // output with code 9, and this channel moves on to the suffix ".1".
        const RCPtr<SetupItem> own = addChannel(*setup, ChannelKind::Scalar, "Predicted Last Delta");
        addChannel(*setup, ChannelKind::Scalar, "Reader")->setReference(RID_INPUT, own);
    });
    const auto reopened = setup->clone();
    EXPECT_EQ(reopened->findChannelItem("Predicted Lap Time")->getValueTP<uint8_t>(VID_LT_TYPE), 7);
    EXPECT_FALSE(reopened->findChannelItem("Predicted Lap Time.1"));
    EXPECT_EQ(reopened->findChannelItem("Predicted Last Delta")->getValueTP<uint8_t>(VID_LT_TYPE), 9);
    const RCPtr<SetupItem> kept = reopened->findChannelItem("Predicted Last Delta.1");
    ASSERT_TRUE(kept);
    EXPECT_FALSE(kept->isPredefined());
    // The reference follows the item through the renaming and does not switch to the new owner of
    // the name.
    EXPECT_EQ(reopened->findChannelItem("Reader")->getReference(RID_INPUT), kept);
    EXPECT_TRUE(reopensUnmodified(*reopened));
}

TEST_F(LapTiming, AnOutputInOtherUnitsStays) {
    UnifiedChannel& speed = *channels.findByName("Last Lap Average Speed");
    UnifiedChannel& wheel = add(ChannelKind::Scalar, "Wheel");
    wheel.setSensorUnits({.unit = "km/h", .quantity = "speed"});
    edit([&] { laps.setInput(Input::Speed, wheel.item()); });
    speed.overrideDisplayUnits({.unit = "m/s", .quantity = "speed"});
    // Makes sure the name now leads to a different item than the channel's own one, or the check
    // below would prove nothing.
    ASSERT_NE(setup->findChannelItem("Last Lap Average Speed"), speed.item());
    EXPECT_TRUE(reopensUnmodified(*setup));
}

TEST_F(LapTiming, APackageOfScreensIsLeftAlone) {
    // Without a collator in the setup, one found in the package could only have been added while
    // cloning.
    edit([&] { laps.collator()->remove(); });
    const auto package = setup->cloneAsScreenPackage();
    EXPECT_FALSE(package->findChannelItem("_LTM_DATA_COLLATOR_"));
    EXPECT_FALSE(LapTimingSetup(*package).isAvailable());
    EXPECT_TRUE(TripInputs(*package).trips().empty());
    EXPECT_NO_THROW(TripInputs(*package).setSource(TripInputs::Input::Speed, nullptr));
}

} // namespace
