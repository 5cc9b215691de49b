/*
 * Checks the panels for general settings by operating their controls and reading the items,
 * references and channels they store. A test opens a panel for one display type, since that type
 * decides which controls are shown, and later steps build on the setup left by earlier ones.
 * Wrapped actions must produce a named undo step or change nothing at all. Where a test continues
 * with another display, it creates a new setup first and then hands it to the panel that is
 * already open.
 */
#include "features/events/timer_editor.h"
#include "features/panels/brightness_input_setup_panel.h"
#include "features/panels/brightness_setup_panel.h"
#include "features/panels/event_manager_item.h"
#include "features/panels/general_setup_panel.h"
#include "features/panels/lap_timing_setup_panel.h"
#include "features/panels/night_mode_setup_panel.h"
#include "features/panels/odometer_setup_panel.h"
#include "features/panels/page_select_channel.h"
#include "features/panels/page_select_setup_panel.h"
#include "features/panels/panel_test.h"
#include "features/panels/power_setup_panel.h"
#include "features/panels/setup_name_setup_panel.h"
#include "setup/channels/channel_companions.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_pages.h"
#include "setup/pickers/channel_selection_dialog.h"
#include "setup/pickers/kept_units_label.h"
#include "setup/store/can_identifiers.h"
#include "widgets/buttons/button.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/layout/page_container.h"

namespace {

using quor::RCPtr;

class SettingPanels : public PanelTest {};

TEST_F(SettingPanels, EachKeyOfTheNameIsAStepAndLeavesTheCaret) {
    open<SetupNameSetupPanel>(DISPLAY_JW34);
    edit([&] { setSetupName(*setup, "Spa"); });
    ASSERT_EQ(textOf("setupNameEdit"), "Spa");
    click(control("setupNameEdit"));
    // Puts the caret behind the "S". The result "S12pa" needs the caret to stay behind the "1"
    // when the name is stored and shown again.
    press(WXK_HOME);
    press(WXK_RIGHT);
    EXPECT_TRUE(isStep("Set setup name", [&] {
        type("12");
        press(WXK_RETURN);
    }));
    EXPECT_EQ(getSetupName(*setup), "S12pa");
    click(control("setupNameEdit"));
    // These 33 characters exceed what the name can still take, so its length must end exactly at
    // the limit of the display type.
    type("345678901234567890123456789012345");
    press(WXK_RETURN);
    EXPECT_EQ(getSetupName(*setup).length(), setup->getDisplayType().setupNameLength);
}

TEST_F(SettingPanels, TheSensorSupplyGetsItsItemWithTheFirstChange) {
    auto* const panel = open<PowerSetupPanel>(DISPLAY_JW6);
    // Opening the panel must not create the item, or merely looking at a setup would change it.
    EXPECT_FALSE(findSensorSupplyItem(*setup));
    EXPECT_TRUE(isStep("Change sensor supply control setup", [&] { tick("sensorSupplyOn"); }));
    EXPECT_TRUE(isStep("Change sensor supply control setup", [&] { pick("sensorSupplyInput", "Dial"); }));
    EXPECT_EQ(findSensorSupplyItem(*setup)->getValueTP<uint8_t>(VID_JW6_SS1_ENABLE), 1);
    EXPECT_EQ(getReferenceName(*findSensorSupplyItem(*setup), 117), "Dial");
    EXPECT_TRUE(panel->showNode(findSensorSupplyItem(*setup)));
    // The channel is renamed behind the panel's back, and the field has to follow.
    edit([&] { channel("Dial")->rename("Knob"); });
    EXPECT_EQ(textOf("sensorSupplyInput"), "Knob");
    edit([&] { channel("Knob")->remove(); });
    // Storing another control of the panel must not drop the reference to the removed channel.
    tick("sensorSupplyOn");
    EXPECT_TRUE(findSensorSupplyItem(*setup)->findReferenceItem(117)) << "the channel may come back";
    // The five steps are the first tick, the input, the renaming, the removal and the last tick.
    // Undoing them leads back to a setup without any supply settings.
    for (int step = 0; step < 5; ++step) undo();
    EXPECT_FALSE(control<qwx::CheckBox>("sensorSupplyOn").GetValue());
    EXPECT_EQ(textOf("sensorSupplyInput"), "");

    createSetup(DISPLAY_JW34);
    panel->setSetup(setup);
    // The same panel hides these controls once it is given a display type without this supply
    // control.
    EXPECT_FALSE(control("sensorSupplyOn").IsShown() || control("sensorSupplyDiv").IsShown());
}

TEST_F(SettingPanels, DefaultSmoothingIsNoValue) {
    open<GeneralSetupPanel>(DISPLAY_JW6);
    const RCPtr<SetupItem> page = getPageItem(*setup, 0);
    // Both boxes have three states in one optional value: "Yes" stores 1, "No" stores 0 and
    // "Default" removes the value. Storing a number for "Default" would make it indistinguishable
    // from a choice.
    for (const auto& [key, vid, step] :
         {std::tuple("enableAA", VID_ENABLE_AA_SHAPE, "Set global anti-aliasing setting"),
          std::tuple("enableAAFont", VID_ENABLE_AA_FONT, "Set global font anti-aliasing setup")}) {
        auto& box = control<qwx::ComboBox>(key);
        EXPECT_TRUE(isStep(step, [&] { box.selectItem("Yes"); }));
        EXPECT_EQ(page->getValueTP<uint8_t>(vid), 1);
        box.selectItem("No");
        EXPECT_EQ(page->getValueTP<uint8_t>(vid), 0);
        box.selectItem("Default");
        EXPECT_FALSE(page->hasValue(vid));
        // Takes back the removal, so the 0 returns and the box has to show "No" rather than stay
        // at "Default".
        undo();
        EXPECT_EQ(box.GetValue(), L"No");
    }
    EXPECT_TRUE(
        isStep("Change performance HUD control setup", [&] { pick("channelPerformanceHud", "Dial"); }));
    EXPECT_EQ(getReferenceName(*manager(), 108), "Dial");
    // Choosing nothing removes the reference itself instead of leaving an empty one behind.
    pick("channelPerformanceHud", "");
    EXPECT_FALSE(manager()->hasReference(108));
}

TEST_F(SettingPanels, OneLevelOfBrightnessStoresAllFour) {
    open<BrightnessSetupPanel>(DISPLAY_KLX_JW7);
    EXPECT_EQ(textOf("editLightsNight"), "40");
    EXPECT_TRUE(isStep("Change brightness setup", [&] { enter(control("editScreenNight"), "25"); }));
    // One changed level writes the whole set: the 25 comes from the field, while 100, 100 and 40
    // are the levels that were merely shown before.
    EXPECT_EQ(EventManagerItem(*setup).brightness(), (EventManagerItem::Brightness{100, 25, 100, 40}));
    EXPECT_EQ(manager()->getValueTP<uint8_t>(VID_SHIFTLIGHT_BRIGHT_NIGHT), 40);
    // The level is 100 already and 250 is not taken, so there is nothing to store and no undo
    // step.
    EXPECT_TRUE(changesNothing(*setup, [&] { enter(control("editScreenNormal"), "250"); }));
}

TEST_F(SettingPanels, AnInputTellsTheUnitsInWhichItIsTakenUntilItIsChosenAnew) {
    const quor::units::UnitID kPa{"kPa", "pressure"}, psi{"psi", "pressure"};
    const auto expectUnits = [&](const char* key, uint16_t number) {
        SCOPED_TRACE(key);
        // A hidden label counts as no text, whatever it still contains.
        const auto told = [this] {
            const auto* const label = findIn<KeptUnitsLabel>(*frame);
            return label->IsShown() ? label->GetLabel().utf8_string() : std::string();
        };
        channel("Dial")->setSensorUnits(kPa);
        pick(key, "Dial");
        EXPECT_EQ(told(), "");
        channel("Dial")->overrideDisplayUnits(psi);
        // The channel is now displayed in psi, but the input is converted back to kPa, so its
        // numbers keep their meaning. That difference is what the label has to tell.
        edit([&] { convertInput(manager(), number, psi, kPa); });
        EXPECT_EQ(told(), "in kPa");
        // Clearing and choosing the channel again makes a plain reference without the conversion,
        // so the label disappears.
        pick(key, "");
        pick(key, "Dial");
        EXPECT_EQ(told(), "");
        // Two undos, one for the second choice and one for the clearing, bring back the converted
        // reference and with it the label.
        undo();
        undo();
        EXPECT_EQ(told(), "in kPa");
    };
    open<BrightnessInputSetupPanel>(DISPLAY_JW6);
    expectUnits("screenInput", uint16_t(EventManagerItem::Input::Brightness));
    open<PageSelectSetupPanel>(DISPLAY_JW6);
    expectUnits("channelPageSelect", pageSelectReference(setup->getDisplayType()));
}

TEST_F(SettingPanels, AMissingChannelIsShownAndWaitsUntilItIsCleared) {
    // Takes the item that owns the reference, the number of the reference and, if the panel has a
    // suitable one, another control to operate while the channel is missing.
    const auto expectWaiting = [&](const char* key, const RCPtr<SetupItem>& owner, uint16_t number,
                                   const char* otherControl) {
        SCOPED_TRACE(key);
        pick(key, "Dial");
        edit([&] { channel("Dial")->remove(); });
        EXPECT_EQ(textOf(key), "Missing channel 'Dial'");
        // A change elsewhere in the panel stores its settings again, and the waiting reference has
        // to survive that.
        if (otherControl) tick(otherControl);
        // The reference keeps the name of its channel, which is how the field can still tell what
        // is missing.
        EXPECT_EQ(owner->findReferenceItem(number)->getString(VID_NAME), "Dial");
        EXPECT_EQ(textOf(key), "Missing channel 'Dial'");
        // Emptying the field by keyboard is the deliberate way to give up the missing channel, and
        // it has to be a single undo step.
        EXPECT_TRUE(isOneUndoStep(*setup, [&] {
            click(control(key), {20, 10});
            press('A', wxMOD_CONTROL);
            press(WXK_DELETE);
            press(WXK_RETURN);
        }));
        EXPECT_FALSE(owner->hasReference(number));
        EXPECT_EQ(textOf(key), "");
    };
    open<BrightnessInputSetupPanel>(DISPLAY_JW6);
    expectWaiting("screenInput", manager(), 3, nullptr);
    open<PowerSetupPanel>(DISPLAY_JW6);
    // The item is created beforehand because the owner is passed before the first choice would
    // have made it.
    expectWaiting("sensorSupplyInput", ensureSensorSupplyItem(*setup), RID_SENSOR_SUPPLY, "sensorSupplyOn");
    open<PageSelectSetupPanel>(DISPLAY_JW34);
    expectWaiting("channelPageSelect", manager(), RID_PAGE_SELECT, "useCan2");
    // With its channel cleared, page selection falls back to the analogue source.
    EXPECT_TRUE(isOn("pageSelectUseAnalogue"));
    open<LapTimingSetupPanel>(DISPLAY_QHW_43);
    // The latitude field is disabled in beacon mode, so GPS mode has to come first.
    tick("modeGps");
    expectWaiting("channelGpsLatitude", LapTimingSetup(*setup).collator(), 3, "modeBeacon");
    open<OdometerSetupPanel>(DISPLAY_JW34);
    expectWaiting("speedInput", setup->findChannelItem("Speed Input"), RID_INPUT, nullptr);
}

TEST_F(SettingPanels, TheNightModeTriggerIsTheBrightnessInput) {
    open<NightModeSetupPanel>(DISPLAY_KLX_JW7);
    EXPECT_TRUE(isStep("Change night mode control setup", [&] { pick("channelNightMode", "Dial"); }));
    EXPECT_EQ(getReferenceName(*manager(), 3), "Dial");
    // Changes the panel but keeps the setup, so the second panel must find the channel chosen in
    // the first. Both edit reference 3 of the manager, and clearing it here clears the night mode
    // trigger too.
    show<BrightnessInputSetupPanel>();
    EXPECT_EQ(textOf("screenInput"), "Dial");
    EXPECT_TRUE(isStep("Change brightness setup", [&] { pick("screenInput", ""); }));
    EXPECT_FALSE(manager()->hasReference(3));
}

TEST_F(SettingPanels, PagesAreSelectedByOneSourceAtATime) {
    constexpr const char* step = "Change page select setup";
    open<PageSelectSetupPanel>(DISPLAY_JW34);
    // Reads the setup at each call, so this one object sees all later changes and undos.
    const EventManagerItem stored(*setup);
    EXPECT_FALSE(control("pageSelectOneBased").IsShown());
    EXPECT_TRUE(control("labelInfo").GetLabel().StartsWith(L"Page numbering depends"));
    // The digits are hexadecimal with or without a prefix: "300" is stored as 0x300 and shown as
    // "0x300".
    EXPECT_TRUE(isStep(step, [&] { enter(control("pageSelectCanID"), "300"); }));
    EXPECT_EQ(stored.canId(pageSelectCanId), quor::CanId::standard(0x300));
    EXPECT_EQ(textOf("pageSelectCanID"), "0x300");
    EXPECT_TRUE(isStep(step, [&] { tick("pageSelectUseAnalogue"); }));
    // Choosing another source removes the identifier, so no two sources are stored at once. The
    // port stays.
    EXPECT_FALSE(stored.canId(pageSelectCanId));
    EXPECT_EQ(manager()->getValueTP<uint8_t>(VID_CAN_PORT), 1);
    // The field still knows 0x300 while the analogue source is chosen. Its button makes CAN the
    // source again and switches the identifier to the extended form in one step.
    EXPECT_TRUE(isStep(step, [&] { click(*findIn<qwx::Button>(control("pageSelectCanID"))); }));
    EXPECT_EQ(stored.canId(pageSelectCanId), quor::CanId::extended(0x300)) << "the button makes it extended";
    undo();

    // The handler has to be set before the choice, because the modal dialog opens within it.
    // Cancelling must put the mark back on the former source.
    inNextDialog([](wxDialog& dialog) { dialog.EndModal(wxID_CANCEL); });
    EXPECT_TRUE(changesNothing(*setup, [&] { choose("pageSelectUseChannel"); }));
    EXPECT_TRUE(isOn("pageSelectUseAnalogue"));

    // Typing an identifier also chooses its source, so no separate click is needed.
    EXPECT_TRUE(isStep(step, [&] { enter(control("buttonSourceCanID"), "123"); }));
    EXPECT_TRUE(isOn("buttonSourceUseCanID"));
    EXPECT_EQ(stored.canId(externalButtonsCanId), quor::CanId::standard(0x123));
    // 0x1ABC is above 0x7FF, the largest standard identifier of 11 bits, so it is stored as an
    // extended one.
    EXPECT_TRUE(isStep(step, [&] { enter(control("pageSelectCanID"), "1ABC"); }));
    EXPECT_TRUE(isOn("pageSelectUseCanID"));
    EXPECT_EQ(stored.canId(pageSelectCanId), quor::CanId::extended(0x1ABC));

    inNextDialog([](wxDialog& dialog) { dynamic_cast<qwx::Dialog&>(dialog).cancel(); });
    EXPECT_TRUE(changesNothing(*setup, [&] { choose("pageSelectUseChannel"); }));
    EXPECT_TRUE(isOn("pageSelectUseCanID")) << "no channel was chosen";

    inNextDialog([this](wxDialog& dialog) {
        dynamic_cast<ChannelSelectionDialog&>(dialog).selectChannel(channel("Dial"));
        dynamic_cast<qwx::Dialog&>(dialog).accept();
    });
    EXPECT_TRUE(isStep(step, [&] { choose("pageSelectUseChannel"); }));
    EXPECT_EQ(pageSelectChannel(manager()), channel("Dial")->item());
    EXPECT_FALSE(stored.canId(pageSelectCanId));
    // An identifier also replaces a channel. The undo below brings the channel back, which is why
    // it is the chosen source at the end.
    EXPECT_TRUE(isStep(step, [&] { enter(control("pageSelectCanID"), "120"); }));
    EXPECT_EQ(stored.canId(pageSelectCanId), quor::CanId::standard(0x120));
    EXPECT_EQ(textOf("pageSelectCanID"), "0x120");
    undo();
    EXPECT_TRUE(isStep(step, [&] { tick("useCan2"); }));
    EXPECT_EQ(stored.canPort(), 2);
    EXPECT_TRUE(isOn("pageSelectUseChannel"));
}

TEST_F(SettingPanels, TheNumberingNeedsAChannel) {
    open<PageSelectSetupPanel>(DISPLAY_JW6);
    EXPECT_FALSE(control("pageSelectUseChannel").IsShown() || control("useCan1").IsShown());
    EXPECT_FALSE(control("pageSelectOneBased").IsEnabled());
    pick("channelPageSelect", "Dial");
    EXPECT_TRUE(control("labelInfo").GetLabel().Contains(L"0 selects page 1"));
    EXPECT_TRUE(isStep("Change page select setup", [&] { tick("pageSelectOneBased"); }));
    // The choice of numbering is stored as a conversion of the channel reference. The field must
    // still show the plain channel name.
    EXPECT_TRUE(pageSelectConversion(manager()));
    EXPECT_EQ(textOf("channelPageSelect"), "Dial");
    EXPECT_TRUE(control("labelInfo").GetLabel().Contains(L"matches the page number"));
    // This display type offers no choice of port, so no value may be stored for it.
    EXPECT_FALSE(manager()->hasValue(VID_CAN_PORT));
}

TEST_F(SettingPanels, LapsAreTimedByABeaconOrByGps) {
    constexpr const char* step = "Change lap timing setup";
    auto* const panel = open<LapTimingSetupPanel>(DISPLAY_QHW_43);
    const RCPtr<SetupItem> collator = LapTimingSetup(*setup).collator();
    // The panel answers for the collator alone, although the type of beacon is stored in the
    // manager.
    EXPECT_TRUE(panel->showNode(collator) && !panel->showNode(manager()));
    EXPECT_EQ(textOf("editBeaconTimeout"), "15");
    EXPECT_TRUE(isStep(step, [&] { tick("beaconTypeAIM"); }));
    EXPECT_EQ(manager()->getValueTP<uint8_t>(VID_USE_AIM_BEACON), 1);
    // The prediction mode is written along with the beacon type: 1 stands for timing by beacon
    // here, and GPS mode below stores 3.
    EXPECT_EQ(collator->getValueTP<uint8_t>(VID_LAP_PREDICT_MODE), 1);
    EXPECT_TRUE(control("channelSpeed").IsEnabled() && !control("channelGpsLatitude").IsEnabled());
    // Seconds are typed and milliseconds stored. 1.001 has to give exactly 1001, so the product
    // must be rounded and not cut off, and 4294967.295 gives 4294967295, the largest value of 32
    // bits.
    for (const auto& [text, milliseconds] :
         {std::pair("1.001", 1001u), std::pair("4294967.295", UINT32_MAX)}) {
        EXPECT_TRUE(isStep(step, [&] { enter(control("editBeaconTimeout"), text); }));
        EXPECT_EQ(collator->getValueTP<uint32_t>(VID_BEACON_TIMEOUT), milliseconds);
    }
    EXPECT_TRUE(isStep(step, [&] { tick("modeGps"); }));
    EXPECT_EQ(collator->getValueTP<uint8_t>(VID_LAP_PREDICT_MODE), 3);
    // GPS mode disables the type of beacon but keeps the choice.
    EXPECT_TRUE(isOn("beaconTypeAIM") && !control("beaconTypeAIM").IsEnabled());
    EXPECT_TRUE(isStep(step, [&] { pick("channelGpsLatitude", "Dial"); }));
    EXPECT_EQ(getReferenceName(*collator, 3), "Dial");

    createSetup(DISPLAY_JW24);
    panel->setSetup(setup);
    settle();
    EXPECT_FALSE(control("editBeaconTimeout").IsShown());
    EXPECT_TRUE(isStep(step, [&] { tick("modeGps"); }));
    EXPECT_TRUE(isStep(step, [&] { enter(control("editTrackWidth"), "25"); }));
    EXPECT_EQ(LapTimingSetup(*setup).trackWidth(), 25u);
    // A setting that this display type does not show must not be stored along with the track
    // width.
    EXPECT_FALSE(LapTimingSetup(*setup).collator()->hasValue(VID_BEACON_TIMEOUT));
}

TEST_F(SettingPanels, AllTripsFollowTheirInput) {
    auto* const panel = open<OdometerSetupPanel>(DISPLAY_JW34);
    EXPECT_TRUE(panel->showNode(channel("Odometer")->item()) && !panel->showNode(channel("Dial")->item()));
    EXPECT_TRUE(isStep("Change speed setup", [&] { pick("speedInput", "Dial"); }));
    EXPECT_TRUE(isStep("Change odometer setup", [&] { pick("odometerSpeed", "Paddle"); }));
    EXPECT_TRUE(isStep("Change fuel trip input", [&] { pick("tripFuelInput", "Dial"); }));
    EXPECT_TRUE(isStep("Change distance trip input", [&] { pick("tripDistanceInput", "Paddle"); }));
    // One choice is passed on to several channels: the fuel input reaches the total and the
    // interval trip, and the distance input below reaches three trips, while the odometer has a
    // choice of its own.
    for (const char* const name : {"Speed Input", "FuelTotal", "FuelInterval"})
        EXPECT_EQ(channel(name)->sourceName(), "Dial");
    for (const char* const name : {"Odometer", "TotalTripRaw", "IntTripRaw", "CDTripRaw"})
        EXPECT_EQ(channel(name)->sourceName(), "Paddle");

    // The first trip could have this input, but the last one would depend on itself.
    confirmNextMessage(told);
    // The change must be refused for all three trips together, or some would follow the new input
    // and others the old one.
    EXPECT_TRUE(changesNothing(*setup, [&] { pick("tripDistanceInput", "CountdownTrip"); }));
    EXPECT_NE(told.find("circular"), std::string::npos) << told;
    EXPECT_EQ(textOf("tripDistanceInput"), "Paddle");
    // A single undo takes back the earlier choice of "Paddle" for the three trips.
    undo();
    EXPECT_EQ(textOf("tripDistanceInput"), "");
}

TEST_F(SettingPanels, TheChosenTripSurvivesAnotherSetup) {
    auto* const panel = open<OdometerSetupPanel>(DISPLAY_JW34);
    auto& trips = control<qwx::ModelComboBox>("tripOption");
    // Asks the container anew at each call, and gives null if no channel page is current.
    const auto shownPage = [&] {
        return dynamic_cast<ChannelEditorPage*>(findIn<qwx::PageContainer>(*panel)->currentPage());
    };
    ASSERT_EQ(trips.model()->rowCount(), 7);
    EXPECT_EQ(shownPage()->channel(), channel("CalibFactor"));
    trips.selectText("Countdown Timer");
    EXPECT_TRUE(dynamic_cast<TimerEditor*>(shownPage()));
    trips.selectText("Total Distance");
    ChannelEditorPage* const distance = shownPage();
    trips.selectText("Interval Distance");
    // Compares addresses: both distance trips are edited by the same page object, which is only
    // given another channel.
    EXPECT_EQ(shownPage(), distance);

    createSetup(DISPLAY_JW23);
    panel->setSetup(setup);
    // Without trips in this setup there is no current page either, so the chosen trip has to be
    // remembered elsewhere than in the page.
    EXPECT_FALSE(trips.IsShown() || control("tripFuelInput").IsShown() || shownPage());
    EXPECT_TRUE(control("speedInput").IsShown());
    createSetup(DISPLAY_JW6);
    panel->setSetup(setup);
    // "Interval Distance" was chosen two setups ago and is chosen again, although its row may
    // differ between display types. Keeping the row number alone would not be enough.
    EXPECT_EQ(shownPage()->channel(), channel("IntTripRaw"));
    EXPECT_EQ(trips.selectedIndex().row(), 2);
}

} // namespace
