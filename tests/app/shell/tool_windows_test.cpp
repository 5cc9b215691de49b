/*
 * Checks that dialogs which edit the setup pass on the keys for undo, redo and save, while the
 * preferences dialog doesn't. Each round changes the automatic application of units, opens a
 * dialog over the main window and presses the keys with the focus inside it. The setup itself, not
 * the dialog, then shows whether the keys have arrived.
 */
#include "app/shell/tool_windows.h"

#include "app/with_main_window.h"
#include "features/leds/led_rule_dialog.h"
#include "features/leds/led_rule_items.h"
#include "framework/base/paths.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/new_channels.h"
#include "setup/model/setup.h"
#include "setup/model/unit_preferences.h"
#include "setup/pickers/channel_filter_list_panel.h"
#include "setup/pickers/channel_windows.h"
#include "setup/store/ids.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"
#include "widgets/actions/action.h"

namespace {

class ToolWindows : public WithMainWindow<WindowTest> {
  protected:
    ToolWindows() { current.set(::Setup::createNew(DISPLAY_JW6)); }

    // The focus is usually on some control within the dialog, so its top-level window is compared.
    // With no focus at all the answer is false.
    static bool hasFocusInside(const wxWindow& dialog) {
        wxWindow* const focus = wxWindow::FindFocus();
        return focus && wxGetTopLevelParent(focus) == &dialog;
    }
    wxWindow* open(const char* command, const wxString& name) {
        // Brings the state of the actions up to date with the setup before the command is
        // triggered.
        window->updateActions();
        window->parts().actions.find(command)->trigger();
        wxWindow* const dialog = wxWindow::FindWindowByName(name);
        EXPECT_TRUE(dialog && runUntil([&] { return hasFocusInside(*dialog); }));
        return dialog;
    }
};

TEST_F(ToolWindows, ThatEditTheSetupHaveTheKeysOfUndoAndSave) {
    const TemporaryFolder folder;
    const auto setup = current.get();
    const quor::RCPtr<SetupItem> channel = addChannel(*setup, ChannelKind::Scalar, "Oil");
    const quor::RCPtr<SetupItem> rule = addLedRule(*addLedGroup(*setup, "Lights"), "Shift");
    // Gives the setup a file, so that Ctrl+S below can save without asking for a name.
    setup->saveAs(quor::fromSystemPath(folder.path / "setup.jw6.qvn"));
    const auto show = [&](qwx::Dialog* dialog) {
        dialog->Show();
        return dialog;
    };
    const struct {
        const char* name;
        std::function<wxWindow*()> open;
    } dialogs[] = {
        {"units", [&] { return open("unitPreferences", wxS("UnitPreferencesDialog")); }},
        {"fonts", [&] { return open("uniqueFonts", wxS("UniqueFontsDialog")); }},
        {"filter",
         [&] { return show(new ChannelFilterListDialog(window, InputModifierChain(channel, RID_INPUT))); }},
        {"scaling",
         [&] {
             return show(
                 channelWindows().createScalingDialog(window, *unifiedChannelOfItem(channel), "Scaling"));
         }},
        {"rule", [&] { return show(new LEDRuleDialog(window, "Rule", rule)); }},
    };
    const auto& preferences = setup->part<UnitPreferences>();
    for (const auto& [name, openDialog] : dialogs) {
        SCOPED_TRACE(name);
        const bool before = preferences.isAutoApplied();
        // This is the latest undo step when the dialog opens. If before is false, the value is now
        // true, Ctrl+Z makes it false and Ctrl+Y true again, so the next round starts from the
        // opposite value.
        setup->part<UnitPreferences>().setAutoApply(!before);
        // The reference becomes null when the dialog is destroyed. The wait after Close() accepts
        // that as well as a dialog that is merely hidden.
        const wxWeakRef<wxWindow> dialog = openDialog();
        ASSERT_TRUE(runUntil([&] { return hasFocusInside(*dialog); }));
        press('Z', wxMOD_CONTROL);
        EXPECT_EQ(preferences.isAutoApplied(), before);
        press('Y', wxMOD_CONTROL);
        EXPECT_NE(preferences.isAutoApplied(), before);
        press('S', wxMOD_CONTROL);
        EXPECT_TRUE(runUntil([&] { return !setup->isModified(); }));
        dialog->Close();
        EXPECT_TRUE(runUntil([&] { return !dialog || !dialog->IsShown(); }));
    }

    const bool before = preferences.isAutoApplied();
    setup->part<UnitPreferences>().setAutoApply(!before);
    open("preferences", wxS("PreferencesDialog"));
    // The same change is waiting to be undone, but here the key must leave it as it is.
    press('Z', wxMOD_CONTROL);
    EXPECT_NE(preferences.isAutoApplied(), before) << "it has nothing to do with the setup";
}

} // namespace
