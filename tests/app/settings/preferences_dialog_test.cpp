/*
 * Checks how the preferences dialog's buttons treat values that take effect as soon as they are
 * edited. Cancel puts back the preferences, Apply saves them and makes them the values that a
 * later Cancel keeps, and closing the window leaves them as they are. Most tests edit through a
 * property model of their own on the dialog's settings, and one uses the grid with mouse and
 * keyboard. The tool tip service is shared by the process, so its dwell time shows whether a value
 * is in force.
 */
#include "app/settings/preferences_dialog.h"

#include "app/settings/preferences.h"
#include "app/settings/user_settings.h"
#include "can/ports/clear_capture_setting.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/popups/tool_tip.h"
#include "widgets/properties/property_grid.h"

namespace {

class PreferencesDialogs : public WindowTest {
  protected:
    UserSettings settings;
    // The weak reference becomes null when the dialog is destroyed. Tests wait for that, and
    // TearDown uses it to avoid destroying the dialog twice.
    wxWeakRef<PreferencesDialog> dialog = new PreferencesDialog(frame, settings);
    qwx::ToolTipService& toolTips = qwx::ToolTipService::instance();

    void SetUp() override {
        // The service outlives each test, so the dwell time that Cancel should return to is set
        // anew.
        toolTips.setDwellTime(0.5);
        frame->SetClientSize(640, 640);
        dialog->Show();
        settle();
    }
    void TearDown() override {
        if (dialog) dialog->Destroy();
    }
    // Edits the settings past the dialog, which must notice all the same and enable Apply.
    void change() {
        quor::PropertyModel preferences;
        defineUserPreferences(settings, preferences);
        preferences.findProperty("tooltip_dwell")->setStringValue("2");
        preferences.findProperty("ConfirmClearCanCapture")->setStringValue("No");
    }
    // Hides the press() for keys of the base class, which tests therefore call as
    // WindowTest::press.
    void press(wxWindowID button) { dynamic_cast<qwx::ButtonBase&>(*dialog->FindWindow(button)).press(); }
    bool isApplyEnabled() const { return dialog->FindWindow(wxID_APPLY)->IsEnabled(); }
};

TEST_F(PreferencesDialogs, CancelPutsBackThePreferencesAlone) {
    EXPECT_FALSE(isApplyEnabled());
    change();
    // This is no preference but a setting in the same store. Cancel must leave it as it is.
    settings.setValue("folders/last_setup", "elsewhere");
    EXPECT_FALSE(confirmClearCanCapture(settings));
    EXPECT_TRUE(isApplyEnabled());
    keepPicture(*dialog, "preferences");
    press(wxID_CANCEL);
    EXPECT_TRUE(confirmClearCanCapture(settings));
    EXPECT_EQ(0.5, toolTips.dwellTime());
    EXPECT_EQ(quor::Variant("elsewhere"), settings.getValue("folders/last_setup", ""));
    // wxWidgets destroys top-level windows later, from the event loop, so the dialog isn't gone
    // right after the button.
    EXPECT_TRUE(runUntil([this] { return !dialog; }));
}

TEST_F(PreferencesDialogs, ApplyKeepsWhatCancelWouldPutBack) {
    change();
    press(wxID_APPLY);
    EXPECT_FALSE(isApplyEnabled());
    press(wxID_CANCEL);
    EXPECT_EQ(2, toolTips.dwellTime());
    // Puts another time in force, so that the 2 expected below can only come from the saved file.
    toolTips.setDwellTime(0.5);
    UserSettings saved;
    saved.load();
    EXPECT_FALSE(confirmClearCanCapture(saved));
    EXPECT_EQ(2, toolTips.dwellTime());
}

TEST_F(PreferencesDialogs, ValuesAreEditedInTheGrid) {
    // Clicks and keys go astray until the dialog is the active window.
    ASSERT_TRUE(runUntil([this] { return dialog->IsActive(); }));
    auto* const cells = wxWindow::FindWindowByName(L"gridViewport", dialog);
    auto& grid = dynamic_cast<qwx::PropertyGrid&>(*cells->GetParent());
    const auto clickRow = [&](int row) {
        // Clicks on the viewport, a child of the grid, 9 pixels inside the corner of the value
        // cell.
        click(*cells, grid.cellClientRect(row, 1).GetPosition() + wxPoint(9, 9));
    };
    // Row 3 holds the dwell time and row 1 the question before clearing. The numbers must follow
    // if preferences are added above them.
    clickRow(3);
    WindowTest::press('A', wxMOD_CONTROL);
    type("1.5");
    WindowTest::press(WXK_PAGEDOWN);
    // The new time is in force once the key has left the cell, before OK or Apply.
    EXPECT_EQ(1.5, toolTips.dwellTime());
    EXPECT_TRUE(isApplyEnabled());
    clickRow(1);
    auto* const answers = dynamic_cast<qwx::ComboBox*>(grid.openEditor());
    ASSERT_TRUE(answers);
    answers->selectItem("No");
    keepPicture(*dialog, "preferences_editing");
    press(wxID_OK);
    EXPECT_FALSE(confirmClearCanCapture(settings));
    EXPECT_TRUE(runUntil([this] { return !dialog; }));
}

TEST_F(PreferencesDialogs, ClosingTheWindowChangesNothing) {
    change();
    dialog->Close();
    // Unlike Cancel, closing the window doesn't put the former 0.5 back.
    EXPECT_EQ(2, toolTips.dwellTime());
    EXPECT_TRUE(runUntil([this] { return !dialog; }));
}

} // namespace
