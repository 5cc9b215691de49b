/*
 * Drives the real main window through its actions, menus and pages, and checks the view commands,
 * tool windows, locked setups and CAN ports. The fixture moves the user's folders into a temporary
 * one, registers the application settings and waits for the window to be active before a test
 * begins. Commands that open a modal dialog block until it is closed, so a test arranges the
 * answer first and triggers the command afterwards. The folder and the user settings are shared by
 * the tests, so a test that changes a setting has to put it back.
 */
#include "app/shell/view_commands.h"

#include <wx/filedlg.h>
#include <wx/modalhook.h>
#include <wx/utils.h>

#include "app/main_frame.h"
#include "app/settings/theme_setting.h"
#include "app/settings/user_settings.h"
#include "app/shell/can_databases.h"
#include "app/shell/configure_tab.h"
#include "app/shell/file_info_tab.h"
#include "app/shell/main_tool_bar.h"
#include "app/shell/shell.h"
#include "app/shell/undo_history_panel.h"
#include "can/ports/can_ports_window.h"
#include "checks/setup_check_frame.h"
#include "docking/dock_panel.h"
#include "docking/docked_window.h"
#include "docking/main_dock_panel.h"
#include "exchange/locked/locked_setup.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "framework/services/installation.h"
#include "framework/services/known_folders.h"
#include "framework/services/message_suppression.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/current_setup.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "support/thrown_message.h"
#include "widgets/actions/action_handler.h"
#include "widgets/actions/aui_tool_bar.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/html_view.h"
#include "widgets/frames/dialog.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/inputs/hyperlink.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/settings_changed_event.h"

using quor::String;

namespace {

// Runs a function just before a file dialog opens, and then lets the dialog open as usual. It
// works for as long as the object lives, since the base class takes the hook away when it is
// destroyed.
class BeforeFileDialog final : private wxModalDialogHook {
  public:
    explicit BeforeFileDialog(std::function<void()> prepare) : prepare(std::move(prepare)) { Register(); }

  private:
    int Enter(wxDialog* dialog) override {
        if (dynamic_cast<wxFileDialog*>(dialog)) prepare();
        return wxID_NONE;
    }
    void Exit(wxDialog*) override {}

    const std::function<void()> prepare;
};

class MainWindows : public ModalDialogTest {
  protected:
    MainWindows() {
        using enum quor::ProgramFolder;
        // The folders must be redirected before the settings and the window are used, or the test
        // would work on the real files of the user.
        for (const auto kind : {UserData, State, Documents, SharedData})
            quor::overrideKnownFolder(kind, folder);
        quor::setAppSettings(&UserSettings::instance());
        qwx::registerThemeColours();
        window = new AppMainFrame;
        window->Show();
        EXPECT_TRUE(runUntil([&] { return window->IsActive(); }));
    }
    ~MainWindows() override {
        // The setup is taken away first, so no open setup is left when the window closes.
        CurrentSetup::instance().set(nullptr);
        window->Close();
        // Close() destroys a frame later, when events are handled. The weak reference tells when
        // that is done, and only then may the settings be unregistered.
        EXPECT_TRUE(runUntil([&] { return !window; }));
        quor::setAppSettings(nullptr);
    }

    static qwx::Action& action(const std::string& key) {
        return *qwx::ActionHandler::instance().findByName(String("actions/" + key));
    }

    template <class Window>
    static Window& control(wxWindow& page, const std::string& key) {
        // Looks at the direct children only. An unknown key throws out_of_range and a control of
        // another type bad_cast, so a test can't go on with the wrong control.
        for (wxWindow* const child : page.GetChildren())
            if (quor::helpIdOf(*child) == "FileInfoTab/" + key) return dynamic_cast<Window&>(*child);
        throw std::out_of_range(key);
    }

    /// Opens a locked setup. If there is a password, it contains its source.
    void openLocked(const char* password) {
        const std::shared_ptr<::Setup> draft = Setup::createNew(DISPLAY_JW34);
        // The items below are put in without becoming undo steps.
        const NoUndoScope scope(*draft);
        // The draft serves only to build the items. The file gets copies of this one and of the
        // notes, and it is the file that is then opened as a locked setup.
        const quor::RCPtr<SetupItem> binary = draft->getRoot()->appendItem(TID_SETUP);
        binary->insertValueT<uint16_t>(VID_DISPLAY_TYPE, DISPLAY_JW34);
        binary->insertValueT<uint64_t>(VID_SIZE_64, 1536);
        binary->setUtf8(VID_RAW_MD5, "0CC175B9C0F1B6A831C399E269772661");
        binary->setUtf8(VID_SHA_DIGEST, "86F7E437FAA5A7FCE15D1DDCB9EAEAEA377667B8");
        binary->setUtf8(VID_SETUP_NAME, "Spa wet");
        setNotes(*draft, "For the night stint");
        // Without a password there is no source item, so the file has nothing to extract.
        if (password) {
            const quor::RCPtr<SetupItem> source = binary->appendItem(TID_EXPORT_TEMPLATE);
            source->setUtf8(VID_FILE_NAME, "D:\\Setups\\spa.jw34.qvn");
            embedSourceSetup(*source, "abc", password);
        }
        Velmora5::Session session;
        binary->copyInto(session.root());
        draft->getRoot()->itemAt(TID_NOTES, 0)->copyInto(session.root());
        const String path = quor::appendPath(folder, password ? "with_source.qvn" : "bare.qvn");
        writeSetupFile(session, path);
        CurrentSetup::instance().set(Setup::openShared(path));
        settle();
    }

    // One folder for the whole run, so the files and settings in it last from one test to the
    // next.
    static inline const TemporaryFolder home;
    const String folder = quor::fromSystemPath(home.path);
    wxWeakRef<AppMainFrame> window;
};

} // namespace

TEST_F(MainWindows, LinkToTheMakerWhereTheBuildNamesItsSite) {
    // The link is in the tool bar exactly if makerSite() isn't empty, so this holds for builds
    // with and without a site.
    EXPECT_EQ(bool(findIn<qwx::Hyperlink>(*findIn<qwx::AuiToolBar>(*window))), !makerSite().empty());
    auto* const bar = createMainToolBar(frame, window->parts().actions, "https://www.example.com/displays");
    const auto* const link = findIn<qwx::Hyperlink>(*bar);
    ASSERT_TRUE(link);
    // Only the host name is shown, while the link keeps the full address with its path.
    EXPECT_EQ(link->GetLabel(), L"www.example.com");
    EXPECT_EQ(link->GetURL(), L"https://www.example.com/displays");
    frame->Raise();
    settle();
    // The link starts in the last quarter of the bar, so it stands at the right end and not
    // directly behind the buttons.
    EXPECT_GT(link->GetPosition().x, bar->GetSize().x * 3 / 4);
    keepPicture(*bar, "maker_link");
}

TEST_F(MainWindows, FullScreenLeavesTheMenusAndTellsTheUsersKey) {
    // The hint has to name the key that is set now, so the test gives the command a new one first.
    action("toggleFullscreen").setAccelerator(wxACCEL_CTRL, 'K');
    settle();
    press('k', wxMOD_CONTROL);
    ASSERT_TRUE(runUntil([&] { return window->IsFullScreen() && findIn<wxHtmlWindow>(*window); }));
    EXPECT_TRUE(findIn<wxHtmlWindow>(*window)->ToText().Contains(wxS("Press 'Ctrl+K' to exit")));
    EXPECT_FALSE(findIn<qwx::AuiToolBar>(*window)->IsShown());
    EXPECT_FALSE(window->GetStatusBar()->IsShown());
    EXPECT_TRUE(window->GetMenuBar()->IsShown());

    action("toggleFullscreen").trigger();
    EXPECT_TRUE(runUntil([&] { return !findIn<wxHtmlWindow>(*window); }));
    EXPECT_TRUE(findIn<qwx::AuiToolBar>(*window)->IsShown());
    EXPECT_TRUE(window->GetStatusBar()->IsShown());
}

TEST_F(MainWindows, SwitchesAndTheirSettingsFollowOneAnother) {
    int changes = 0;
    frame->Bind(qwx::EVT_SETTINGS_CHANGED, [&](qwx::SettingsChangedEvent&) { ++changes; });
    EXPECT_TRUE(action("hexCanIDs").isChecked());
    action("hexCanIDs").trigger();
    EXPECT_NE(qwx::canIdDisplayFormat(), quor::CanIdFormat::Hexadecimal);
    // Writes the setting past the action, so the switch and the format can follow only by reading
    // the setting in updateActions().
    quor::appSettings().setValue("app/hex_can_ids", true);
    window->updateActions();
    EXPECT_TRUE(action("hexCanIDs").isChecked());
    EXPECT_EQ(qwx::canIdDisplayFormat(), quor::CanIdFormat::Hexadecimal);
    // Two changes were made, one by the action and one directly in the settings, but this other
    // window is told just once.
    EXPECT_EQ(changes, 1);

    // Here the switch is set without being triggered. If the setting didn't follow,
    // updateActions() would read the old value and take the tick away again.
    action("lockLayout").setChecked(true);
    window->updateActions();
    EXPECT_TRUE(action("lockLayout").isChecked());
    EXPECT_EQ(action("lockLayout").label(), "Unlock Layout");
    action("lockLayout").trigger();
    EXPECT_EQ(action("lockLayout").label(), "Lock Layout");
}

TEST_F(MainWindows, ALockedLayoutIsStillLockedAfterTheNextStart) {
    action("lockLayout").trigger();
    window->Close();
    // The old window has to be gone before the next is made, so that the new one finds what the
    // old one left.
    EXPECT_TRUE(runUntil([&] { return !window; }));
    window = new AppMainFrame;
    EXPECT_TRUE(action("lockLayout").isChecked());
    EXPECT_EQ(action("lockLayout").label(), "Unlock Layout");
    // The user settings outlive this test, so the layout has to be unlocked again for those that
    // follow.
    action("lockLayout").trigger();
    EXPECT_FALSE(action("lockLayout").isChecked());
}

TEST_F(MainWindows, TheAboutBoxAndTheFilesOfTheHelpMenuAreThere) {
    // Arranged before the command, as trigger() doesn't return until Escape has closed the box.
    inNextDialog([this](wxDialog& dialog) {
        EXPECT_EQ(dialog.GetTitle(), wxS("About QUOR Varneth"));
        keepPicture(dialog, "about");
        press(WXK_ESCAPE);
    });
    action("about").trigger();
    for (const char* const file : {"help/index.html", "licenses/libraries.txt"})
        EXPECT_TRUE(quor::findInstalledFile(file)) << file;
}

TEST_F(MainWindows, ThePageTakesKeysWhileTheWorkspaceIsReset) {
    action("undoHistory").trigger();
    settle();
    answerNextNativeDialog(GTK_RESPONSE_YES);
    action("resetWorkspaceLayout").trigger();
    // Asked directly after the command, without settle(): a GTK widget that isn't mapped can't
    // have the focus, so keys pressed at this moment would be lost.
    EXPECT_TRUE(gtk_widget_get_mapped(window->parts().pages.GetHandle()));
    EXPECT_FALSE(findDockedWindow(findIn<UndoHistoryPanel>(*window)));
}

TEST_F(MainWindows, TheCommandOfAToolWindowShowsIt) {
    CurrentSetup::instance().set(Setup::createNew(DISPLAY_JW34));
    // The second round finds the window already open. The command must leave it visible and not
    // work as a switch.
    for (int time = 0; time < 2; ++time) {
        action("setupCheck").trigger();
        settle();
        EXPECT_TRUE(findIn<SetupCheckFrame>(*window)->IsShownOnScreen());
    }
}

TEST_F(MainWindows, AToolWindowComesBackWhereTheUserHasPutIt) {
    action("undoHistory").trigger();
    const wxWeakRef<UndoHistoryPanel> panel = findIn<UndoHistoryPanel>(*window);
    // Keeps the docked window alive while it is closed, so that it can come back.
    const quor::RefCountedGuardedPtr<DockedWindow> docked(panel->dockedWindow());
    window->parts().area.add(docked, DockRight);
    settle();
    const wxRect place = panel->GetScreenRect();
    docked->closeActive();
    settle();
    // Closing only hides the panel; if it were destroyed, the weak reference would be null here.
    ASSERT_TRUE(panel);
    EXPECT_FALSE(panel->IsShownOnScreen());
    action("undoHistory").trigger();
    settle();
    EXPECT_TRUE(panel->IsShownOnScreen());
    EXPECT_EQ(panel->GetScreenRect(), place);
}

TEST_F(MainWindows, AToolWindowThatWasPinnedComesBackPinnedAndAHiddenOneHidden) {
    action("setupCheck").trigger();
    DockedWindow* const docked = findIn<SetupCheckFrame>(*window)->dockedWindow();
    // The same window goes through both states, so the second round also shows that it doesn't
    // stay hidden from the first.
    for (const bool hides : {true, false}) {
        docked->setAutoHide(hides);
        docked->closeActive();
        settle();
        action("setupCheck").trigger();
        settle();
        EXPECT_EQ(docked->state(), hides ? DockStateAutoHidden : DockStateDocked);
    }
}

TEST_F(MainWindows, TheThemeStaysForWhoGoesOnWithTheProgram) {
    const bool wasDark = readDarkThemeSetting();
    bool isAsked = false;
    auto& checks = window->parts().closeChecks;
    // This check refuses to close the window, as a user does who cancels a question about unsaved
    // changes.
    checks.emplace_back([&] {
        isAsked = true;
        return false;
    });
    // Makes the main window the top window of the application for the command; afterwards the
    // test's own frame takes that place again.
    wxTheApp->SetTopWindow(window);
    answerNextNativeDialog(GTK_RESPONSE_YES);
    action("darkTheme").trigger();
    wxTheApp->SetTopWindow(frame);
    // The check must go before the fixture closes the window: it would refuse that too, and it
    // refers to a local variable.
    checks.pop_back();
    EXPECT_TRUE(isAsked);
    // The restart was agreed to but then refused, so the setting must not already name the other
    // theme.
    EXPECT_EQ(readDarkThemeSetting(), wasDark);
}

TEST_F(MainWindows, OnlyALockedSetupHasFileInfo) {
    ConfigureTab& tab = *findIn<ConfigureTab>(*window);
    CurrentSetup::instance().set(Setup::createNew(DISPLAY_JW34));
    EXPECT_FALSE(tab.isOffered("file_info"));
    ASSERT_TRUE(tab.selectPageByName("setup"));

    openLocked(nullptr);
    // The setup page isn't offered for a locked setup, so the tab has to leave it.
    EXPECT_NE(tab.currentPageName(), "setup");
    for (const ConfigurePage& page : configurePages())
        EXPECT_EQ(tab.isOffered(page.key), String(page.key) == "screens" || String(page.key) == "file_info")
            << page.key;
    AppPanel& page = *tab.ensurePage("file_info");
    // The size given in openLocked() is 1536 bytes, and 1536 / 1024 = 1.5.
    EXPECT_EQ(control<qwx::TextEdit>(page, "rawSizeText").text(), "1.50 KiB");
    EXPECT_EQ(control<qwx::TextEdit>(page, "sourceSizeText").text(), "Source setup not embedded");
    EXPECT_FALSE(control<qwx::Button>(page, "exploreSource").IsEnabled());
    EXPECT_FALSE(control<qwx::Button>(page, "extractSetup").IsEnabled());
}

TEST_F(MainWindows, ALockedSetupTakesNothingThatIsDropped) {
    openLocked(nullptr);
    const quor::MessageSuppression quiet;
    for (const char* const name : {"car.dbc", "rain.qvnscreen", "abs.jwxmodel"}) {
        // Cleared each time, or the message of the previous file could pass for that of this one.
        quor::MessageSuppression::setLastMessage({});
        // The test creates none of these files. The message is about the lock, so that has to be
        // checked before the file is read.
        window->parts().openers.open(name);
        EXPECT_EQ(quor::MessageSuppression::lastMessage(), "Can't import into a locked setup.") << name;
    }
    // A direct call throws the text, while the openers above turn it into a message.
    EXPECT_EQ(messageThrownBy([&] { importCanDbc(window->parts().pages, "car.dbc"); }), // as scripts call it
              "Can't import into a locked setup.");
}

TEST_F(MainWindows, TheSourceOfALockedSetupIsExtractedWithItsPassword) {
    openLocked("pit");
    ASSERT_TRUE(findIn<ConfigureTab>(*window)->selectPageByName("file_info"));
    AppPanel& page = *window->currentPage();
    settle();
    keepPicture(*window, "file_info");
    // The digest of the embedded source, which is the text abc from openLocked(), and not the one
    // stored for the setup itself.
    EXPECT_EQ(control<qwx::TextEdit>(page, "sourceMd5Text").text(), "900150983CD24FB0D6963F7D28E17F72");

    const String extracted = quor::appendPath(folder, "spa.jw34.qvn");
    const auto extractWith = [&](const wxString& password) {
        // Fills in the password dialog that the button opens, so it has to be arranged before
        // press().
        inNextDialog([&](wxDialog& dialog) {
            findIn<wxTextCtrl>(dialog)->SetValue(password);
            dynamic_cast<qwx::Dialog&>(dialog).accept();
        });
        control<qwx::Button>(page, "extractSetup").press();
    };
    {
        // Limited to this block, so that messages are no longer held back when the right password
        // is tried.
        const quor::MessageSuppression quiet;
        extractWith(wxS("lane"));
        EXPECT_EQ(quor::MessageSuppression::lastMessage(), "The password is incorrect.");
    }
    // The password dialog comes first and the file dialog second. The answer to the native dialog
    // is therefore arranged only when the file dialog is about to open.
    const BeforeFileDialog saving([this] {
        inNextNativeDialog([this](GtkDialog* dialog) {
            // The dialog accepts no answer before it has read its folder.
            EXPECT_TRUE(runUntil([&] {
                // GTK returns a new string on each call, which is freed at the end of each
                // attempt. It is null until the dialog has a file to name.
                g_autofree char* path = gtk_file_chooser_get_filename(GTK_FILE_CHOOSER(dialog));
                return path != nullptr;
            }));
            gtk_dialog_response(dialog, GTK_RESPONSE_ACCEPT);
        });
    });
    extractWith(wxS("pit"));
    // The proposed name was accepted unchanged. It is the last part of the stored path of the
    // source, placed in the test's folder.
    EXPECT_EQ(quor::readFileBytes(extracted), "abc");
}

TEST_F(MainWindows, ReachEachCanPortByItsMenuAndAnOpenOneByTheStatusBar) {
    action("canPorts").trigger();
    ASSERT_TRUE(findIn<CanPortsWindow>(*window));
    EXPECT_EQ(String(findIn<CanPortsWindow>(*window)->GetTitle()), "CAN1 Activity");

    CanPortsManager::instance().ensurePorts(4);
    wxMenuBar& bar = *window->GetMenuBar();
    wxMenu* const configure = bar.GetMenu(bar.FindMenu(L"Configure"));
    // The opening of the menu is only announced, not shown, so that its list of ports is brought
    // up to date with the four ports.
    wxMenuEvent opening(wxEVT_MENU_OPEN, 0, configure);
    configure->ProcessEvent(opening);
    wxMenu* const ports = configure->FindItemByPosition(0)->GetSubMenu();
    ports->SendEvent(ports->FindItem(L"CAN4..."));
    EXPECT_TRUE(wxWindow::FindWindowByLabel(L"CAN4 Activity"));

    const auto isShownOpen = [&] {
        const wxWindow* const field = wxWindow::FindWindowByLabel(L"CAN4", window->GetStatusBar());
        return field && field->IsShownOnScreen();
    };
    // Ports are counted from zero, so 3 is CAN4. An empty interface name closes the port again,
    // and its field in the status bar goes with it.
    bindCanPortInterface(3, "CAN over UDP", {});
    EXPECT_TRUE(runUntil(isShownOpen));
    bindCanPortInterface(3, {}, {});
    EXPECT_TRUE(runUntil([&] { return !isShownOpen(); }));
}
