/*
 * Operates the dialog for unit preferences with keys and clicks and checks the result in the
 * setup, not just on the screen. The fixture shows the dialog for a new setup and waits until it
 * is active, because typed keys go to the active window. Each test then changes a unit, a preset
 * or the check box, and most go on to undo it through `history`.
 */
#include "features/units/unit_preferences_dialog.h"

#include "maths/unit_selector.h"
#include "setup/model/unit_preferences.h"
#include "support/modal_dialog_test.h"
#include "support/new_setup.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"

using quor::units::UnitID;

namespace {

class UnitPreferencesDialogs : public ModalDialogTest, protected NewSetup {
  protected:
    UnitPreferencesDialogs() : NewSetup(DISPLAY_JW6) {}

    UnitPreferences& preferences = setup->part<UnitPreferences>();
    // The setup and the frame come from the base classes, which are constructed before this
    // member. The weak reference turns null when the dialog is destroyed, so `TearDown` does not
    // destroy it twice.
    wxWeakRef<UnitPreferencesDialog> dialog = new UnitPreferencesDialog(frame, setup);

    void SetUp() override {
        dialog->Show();
        ASSERT_TRUE(runUntil([this] { return dialog->IsActive(); }));
        settle();
    }
    void TearDown() override {
        if (dialog) dialog->Destroy();
    }
    // Takes the first direct child of the type and does not look into nested windows. A second
    // button or check box placed earlier in the dialog would be found instead.
    template <class Control>
    Control& find() const {
        for (wxWindow* const child : dialog->GetChildren())
            if (auto* const control = dynamic_cast<Control*>(child)) return *control;
        throw std::logic_error("The dialog has no such control");
    }
    quor::String unitOf(const char* quantity) const {
        return UnitID::fromText(preferences.findPreference(quantity)->getString(VID_UNITS)).unit;
    }
};

TEST_F(UnitPreferencesDialogs, AUnitIsChosenAmongThoseOfItsQuantity) {
    auto& grid = find<qwx::AbstractModelGrid>();
    EXPECT_EQ("Speed", grid.cellText(2, 0));
    EXPECT_FALSE(grid.editCell(2, 0, true));
    auto* const units = dynamic_cast<qtr::UnitSelector*>(grid.editCell(2, 1, true));
    ASSERT_TRUE(units);
    settle();
    type("K"); // not a unit of speed
    keepPicture(*dialog, "unit_preferences");
    // Leaving the editor with Escape must not store what was typed.
    press(WXK_ESCAPE);
    press(WXK_ESCAPE);
    EXPECT_EQ("kph", unitOf("speed"));
    grid.editCell(2, 1, true);
    settle();
    type("mph");
    press(WXK_RETURN);
    EXPECT_EQ("mph", unitOf("speed"));
    EXPECT_FALSE(grid.openEditor());
    history.undo();
    EXPECT_EQ("kph", unitOf("speed"));
}

TEST_F(UnitPreferencesDialogs, ThePresetsStandBelowTheirButton) {
    // The keys are queued beforehand because `press` does not return while the menu is open.
    dialog->CallAfter([this] {
        press(WXK_DOWN);
        press(WXK_DOWN);
        press(WXK_RETURN);
    });
    find<qwx::Button>().press();
    EXPECT_EQ("F", unitOf("temperature"));
    EXPECT_EQ("psi", unitOf("pressure"));
    // One undo takes back all units of the preset, and nothing is left to undo after it.
    history.undo();
    EXPECT_EQ("C", unitOf("temperature"));
    EXPECT_FALSE(history.canUndo());
}

TEST_F(UnitPreferencesDialogs, ChannelsChangeInTheStepOfTheClick) {
    UnifiedChannel& speed = add(ChannelKind::Scalar, "Speed");
    speed.setSensorUnits({"kph", "speed"});
    preferences.applyPreset(UnitPreferences::Preset::US);
    EXPECT_EQ("mph", speed.displayUnits().unit);
    auto& autoApply = find<qwx::CheckBox>();
    // Switching the box off returns the channel from mph to the kph of its sensor, and both
    // changes have to share one undo step.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(autoApply, {10, autoApply.GetSize().y / 2}); }));
    EXPECT_EQ("kph", speed.displayUnits().unit);
}

TEST_F(UnitPreferencesDialogs, ChannelsFollowOnlyOnceTheUserHasAgreed) {
    auto& autoApply = find<qwx::CheckBox>();
    EXPECT_TRUE(autoApply.GetValue());
    click(autoApply, {10, autoApply.GetSize().y / 2});
    EXPECT_FALSE(preferences.isAutoApplied());
    // Cancelling comes first, as it leaves the box off for the second round.
    for (const int answer : {wxID_CANCEL, wxID_OK}) {
        inNextDialog([answer](wxDialog& question) { question.EndModal(answer); });
        // `SetValue` sends no event, so the signal is emitted by hand. The answer has to be
        // arranged before that, since the question is modal.
        autoApply.SetValue(true);
        autoApply.clicked.emit(true);
        EXPECT_EQ(answer == wxID_OK, preferences.isAutoApplied());
        EXPECT_EQ(answer == wxID_OK, autoApply.GetValue());
    }
    history.undo();
    EXPECT_FALSE(autoApply.GetValue());
}

} // namespace
