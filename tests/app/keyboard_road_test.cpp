#include <wx/timer.h>

#include "app/main_frame.h"
#include "app/plug_ins.h"
#include "app/settings/user_settings.h"
#include "app/shell/configure_tab.h"
#include "app/shell/page_list.h"
#include "framework/base/paths.h"
#include "framework/services/known_folders.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"
#include "setup/panels/current_setup.h"
#include "setup/sensors/maths_sensor.h"
#include "support/edit_checks.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/actions/help_id.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/windows/app.h"
#include "widgets/windows/modal_dialogs.h"

using quor::String;

namespace {

String userFolder() {
    static const TemporaryFolder home;
    return quor::fromSystemPath(home.path);
}

std::string describe(const wxWindow* window) {
    std::string path;
    for (; window; window = window->IsTopLevel() ? nullptr : window->GetParent()) {
        path += ' ' + window->GetName().utf8_string();
        const std::string key = quor::helpIdOf(const_cast<wxWindow&>(*window));
        if (!key.empty()) path += '[' + key + ']';
    }
    return path;
}

/// Much of the road of docs/first-steps.md, walked without the mouse.
class KeyboardRoads : public ModalDialogTest {
  protected:
    KeyboardRoads() {
        using quor::ProgramFolder;
        for (const auto kind : {ProgramFolder::UserData, ProgramFolder::State, ProgramFolder::Documents})
            quor::overrideKnownFolder(kind, userFolder());
        quor::setAppSettings(&UserSettings::instance());
        plugIntoSetups();
        qwx::App::useTheme(qwx::ThemeMode::Dark);
        qwx::registerThemeColours();
        window = new AppMainFrame;
        window->Show();
        EXPECT_TRUE(runUntil([&] { return window->IsActive(); }));
        current.set(::Setup::createNew(DISPLAY_JW6));
        runPosted();
    }
    ~KeyboardRoads() override {
        current.set(nullptr);
        window->Close(true);
        EXPECT_TRUE(runUntil([&] { return !window; }));
        quor::setAppSettings(nullptr);
    }

    bool isIn(const std::string& name) const {
        for (const wxWindow* each = wxWindow::FindFocus(); each; each = each->GetParent())
            if (each->GetName().utf8_string() == name || quor::helpIdOf(const_cast<wxWindow&>(*each)) == name)
                return true;
        return false;
    }
    /// Goes from control to control.
    void reach(const std::string& name) {
        std::string way;
        for (int tabs = 0; tabs < 120; ++tabs) {
            if (isIn(name)) return;
            press(WXK_TAB);
            way += describe(wxWindow::FindFocus()) + '\n';
        }
        FAIL() << "Tab never leads to " << name << '\n' << way;
    }
    void choosePage(const char* key) {
        const auto isInList = [] {
            const wxWindow* each = wxWindow::FindFocus();
            while (each && !dynamic_cast<const PageList*>(each)) each = each->GetParent();
            return each != nullptr;
        };
        for (int tabs = 0; tabs < 120 && !isInList(); ++tabs) press(WXK_TAB);
        ASSERT_TRUE(isInList()) << describe(wxWindow::FindFocus());
        press(WXK_HOME);
        for (int page = 0; page < 15 && window->parts().pages.currentPageName() != key; ++page)
            press(WXK_DOWN);
        ASSERT_EQ(window->parts().pages.currentPageName(), key);
        runPosted();
    }

    /// In the dialog that opens next. Whoever opens it waits for its end.
    void enterFile(const String& path) {
        fileWatch.Bind(wxEVT_TIMER, [this, path](wxTimerEvent&) {
            const auto dialogs = qwx::openModalDialogs();
            if (!fileWatch.IsRunning() || dialogs.empty() || !qwx::gtk::hasKeyboard(dialogs.back())) return;
            fileWatch.Stop();
            typeOver(path.toUtf8());
            press(WXK_RETURN);
        });
        fileWatch.Start(20);
    }

    wxTimer fileWatch;
    CurrentSetup& current = CurrentSetup::instance();
    wxWeakRef<AppMainFrame> window;
};

} // namespace

TEST_F(KeyboardRoads, LeadFromAnEmptySetupToASavedOne) {
    choosePage("channels");
    for (const char* const name : {"DI_motorRPM", "DI_torqueMotor", "Motor Power"}) {
        reach("ChannelList/addButton");
        press(WXK_SPACE);
        runPosted();
        reach("ChannelEditor/channelName");
        typeOver(name);
        press(WXK_RETURN);
        EXPECT_TRUE(current.get()->findChannelItem(name));
    }
    reach("ChannelEditor/channelType");
    for (int kinds = 0; kinds < 20 && !isIn("ChannelType/math"); ++kinds) press(WXK_RIGHT);
    runPosted();
    reach("ChannelEditorPageMath/code");
    type("$1 * $2 / 9549");
    press(WXK_TAB, wxMOD_CONTROL);
    reach("ChannelEditorPageMath/apply");
    press(WXK_SPACE);
    runPosted();
    for (const char* const input : {"DI_torqueMotor", "DI_motorRPM"}) {
        reach("text");
        type(input);
        press(WXK_RETURN);
        press(WXK_TAB);
    }
    auto& channels = current.get()->part<UnifiedChannelModel>();
    EXPECT_EQ(getMathScript(channels.findByName("Motor Power")->sensorItem().get()), "$1 * $2 / 9549");
    keepPicture(*window, "keyboard_road_maths");

    choosePage("logic");
    reach("ChannelList/addButton");
    press(WXK_SPACE);
    runPosted();
    reach("LogicEditor/channelName");
    typeOver("Overspeed");
    press(WXK_RETURN);
    reach("LogicEditorPageChannel/conditionGrid");
    press(WXK_DOWN);
    press(WXK_F2);
    type("DI_motorRPM");
    press(WXK_TAB);
    press(WXK_DOWN);
    press(WXK_DOWN);
    press(WXK_TAB);
    typeOver("12000");
    press(WXK_RETURN);
    keepPicture(*window, "keyboard_road_logic");
    const wxWindow* conditions = wxWindow::FindFocus();
    while (conditions && !dynamic_cast<const qwx::AbstractGrid*>(conditions))
        conditions = conditions->GetParent();
    ASSERT_TRUE(conditions);
    std::string condition;
    for (const int column : {0, 1, 2})
        condition += dynamic_cast<const qwx::AbstractGrid&>(*conditions).cellText(0, column).toUtf8() + ' ';
    EXPECT_EQ(condition, "DI_motorRPM > 12000 ");

    choosePage("design");
    reach("GaugeListPanel");
    press(WXK_RIGHT);
    press(WXK_RIGHT);
    press(WXK_RETURN);
    runPosted();
    press(WXK_TAB, wxMOD_CONTROL);
    keepPicture(*window, "keyboard_road_screens");
    press(WXK_ESCAPE);
    keepPicture(*window, "keyboard_road_gauge");

    const uint64_t whole = treeHash(*current.get());
    int steps = 0;
    for (; current.history()->canUndo() && steps < 100; ++steps) press('Z', wxMOD_CONTROL);
    EXPECT_GT(steps, 8);
    EXPECT_FALSE(current.get()->isModified());
    for (int step = 0; step < steps; ++step) press('Y', wxMOD_CONTROL);
    EXPECT_EQ(treeHash(*current.get()), whole);

    const String path = quor::appendPath(userFolder(), "road");
    enterFile(path);
    press('S', wxMOD_CONTROL);
    EXPECT_TRUE(runUntil([&] { return !current.get()->isModified(); }));
    EXPECT_EQ(current.get()->getFilePath(), withFileExtension(*current.get(), path));
}
