#include "app/shell/tool_windows.h"

#include <wx/weakref.h>

#include "app/main_frame.h"
#include "app/plug_ins.h"
#include "app/settings/user_settings.h"
#include "framework/base/paths.h"
#include "framework/services/known_folders.h"
#include "setup/model/setup.h"
#include "setup/model/unit_preferences.h"
#include "setup/panels/current_setup.h"
#include "setup/store/ids.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"
#include "widgets/actions/action.h"

namespace {

class ToolWindows : public WindowTest {
  protected:
    ToolWindows() {
        using quor::ProgramFolder;
        static const TemporaryFolder home;
        for (const auto kind : {ProgramFolder::UserData, ProgramFolder::State, ProgramFolder::Documents})
            quor::overrideKnownFolder(kind, quor::fromSystemPath(home.path));
        quor::setAppSettings(&UserSettings::instance());
        plugIntoSetups();
        window = new AppMainFrame;
        window->Show();
        current.set(::Setup::createNew(DISPLAY_JW6));
    }
    ~ToolWindows() override {
        current.set(nullptr);
        window->Close(true);
        EXPECT_TRUE(runUntil([&] { return !window; }));
        quor::setAppSettings(nullptr);
    }

    void open(const char* command, const wxString& name) {
        window->updateActions();
        window->parts().actions.find(command)->trigger();
        EXPECT_TRUE(runUntil([&] {
            const wxWindow* const focus = wxWindow::FindFocus();
            return focus && wxGetTopLevelParent(const_cast<wxWindow*>(focus))->GetName() == name;
        }));
    }

    wxWeakRef<AppMainFrame> window;
    CurrentSetup& current = CurrentSetup::instance();
};

TEST_F(ToolWindows, ThatEditTheSetupHaveTheKeysOfUndo) {
    const auto& preferences = current.get()->part<UnitPreferences>();
    const bool isAutomatic = preferences.isAutoApplied();
    current.get()->part<UnitPreferences>().setAutoApply(!isAutomatic);
    open("unitPreferences", wxS("UnitPreferencesDialog"));
    press('Z', wxMOD_CONTROL);
    EXPECT_EQ(preferences.isAutoApplied(), isAutomatic);
    press('Y', wxMOD_CONTROL);
    EXPECT_NE(preferences.isAutoApplied(), isAutomatic);

    open("preferences", wxS("PreferencesDialog"));
    press('Z', wxMOD_CONTROL);
    EXPECT_NE(preferences.isAutoApplied(), isAutomatic) << "it has nothing to do with the setup";
}

} // namespace
