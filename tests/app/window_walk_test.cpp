/*
 * Uses the real main window as a user would, partly in fixed tours through pages, controls and
 * dialogs, and partly in random walks that a seed can repeat. Actions go through `doAndAnswer`,
 * whose timer answers the menus and dialogs that block them. Then `check` compares the setup's
 * hash with the one known for the same history stamp, so a change without an undo step is found.
 * Each action is noted beforehand, and failures and crashes print the latest notes. The history,
 * the saved file and the setup's memory are compared at the end of a walk.
 */
#include <algorithm>
#include <array>
#include <chrono>
#include <csignal>
#include <cstdlib>
#include <deque>
#include <map>
#include <random>
#include <set>
#include <span>
#include <sstream>
#include <string>
#include <string_view>
#include <vector>

#include <execinfo.h>
#include <gtk/gtk.h>
#include <malloc.h>
#include <unistd.h>
#include <wx/checkbox.h>
#include <wx/combo.h>
#include <wx/evtloop.h>
#include <wx/menu.h>
#include <wx/modalhook.h>
#include <wx/stopwatch.h>
#include <wx/timer.h>

#include "app/files_of_user.h"
#include "app/main_frame.h"
#include "app/plug_ins.h"
#include "app/room.h"
#include "app/settings/user_settings.h"
#include "app/shell/configure_tab.h"
#include "app/shell/setup_tab_pages.h"
#include "checks/conversion/setup_converter.h"
#include "devices/links/simulated_display.h"
#include "devices/tasks/driver_controller.h"
#include "docking/dock_site.h"
#include "docking/docked_window.h"
#include "docking/main_dock_panel.h"
#include "exchange/browse_setup_dialog.h"
#include "exchange/command_line/test_setup.h"
#include "exchange/setup_saver.h"
#include "exchange/xml/display_setup_xml.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "platform/loop_watch.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/item_references.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_file.h"
#include "setup/model/setup_item_walker.h"
#include "setup/model/unit_preferences.h"
#include "setup/panels/current_setup.h"
#include "setup/store/ids.h"
#include "support/edit_checks.h"
#include "support/held_key.h"
#include "support/reference_watch.h"
#include "support/temporary_folder.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/dialogs/html_print_frame.h"
#include "widgets/dialogs/progress_dialog.h"
#include "widgets/frames/dialog.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/windows/app.h"

#if __has_feature(address_sanitizer)
#include <sanitizer/common_interface_defs.h>
#endif

using quor::String;

namespace {

/// Commands that leave the program, or close the test's own window.
constexpr const char* commandsOutside[] = {
    "exit", "help", "about", "audit", "checkForUpdate", "checkForUpdateTest", "darkTheme"};

/// The last steps, which are printed even if the program crashes or ends with leaks.
std::string& lastSteps = *new std::string;

/// Prints the callers, as few faults can be repeated.
void tellCallers() {
    // The symbols go straight to the descriptor, without the allocation that `backtrace_symbols`
    // makes, as a crash may have left the heap unusable.
    std::array<void*, 60> callers;
    backtrace_symbols_fd(callers.data(), backtrace(callers.data(), int(callers.size())), STDERR_FILENO);
}

// The text is complete before a crash, so nothing has to be formatted here. The string is never
// freed and can still be read while the program ends.
void tellLastSteps() {
    [[maybe_unused]] const auto written = write(STDERR_FILENO, lastSteps.data(), lastSteps.size());
}

[[maybe_unused]] void tellOfCrash(int signal) {
    tellLastSteps();
    tellCallers();
    // With the default handler back in place, raising the signal again ends the program with the
    // status of the real crash.
    std::signal(signal, SIG_DFL);
    std::raise(signal);
}

/// Fails for messages of the toolkit, which would appear on the user's terminal.
GLogWriterOutput failOnComplaints(GLogLevelFlags level, const GLogField* fields, gsize count, gpointer) {
    std::string domain, message;
    for (const GLogField& field : std::span(fields, count)) {
        if (std::string_view(field.key) == "GLIB_DOMAIN") domain = static_cast<const char*>(field.value);
        if (std::string_view(field.key) == "MESSAGE") message = static_cast<const char*>(field.value);
    }
    // Only domains that start with G count, such as Gtk or Gdk. Messages of other libraries are
    // just passed on to the default writer below.
    const bool isToolkit = domain.starts_with("G") && domain != "GLib-GIO"; // reports missing services
    // This message comes when the toolkit's list of emoji (Ctrl+. in a text) is closed before it is loaded.
    const bool isOfEmoji = message == "g_variant_unref: assertion 'value != NULL' failed";
    if (isToolkit && !isOfEmoji && level & (G_LOG_LEVEL_CRITICAL | G_LOG_LEVEL_WARNING)) {
        ADD_FAILURE() << domain << ": " << message << lastSteps;
        tellCallers();
    }
    return g_log_writer_default(level, fields, count, nullptr);
}

/// Returns the temporary folder for the user's data.
String userFolder() {
    // The folder is static, so setups that one walk saves there are still found by the next walk
    // and by other tests of the same run.
    static const TemporaryFolder home;
    return quor::fromSystemPath(home.path);
}

// The desktop's file dialogs choose from this folder. The setups that the tests save themselves
// lie one level above it.
std::filesystem::path filesOfUser() {
    return quor::toSystemPath(quor::appendPath(userFolder(), "files"));
}

/// The windows that the user has to answer before anything else: menus, and dialogs of the desktop and of the
/// program.
class Obstacles : wxModalDialogHook {
  public:
    Obstacles() { Register(); }

    struct Obstacle {
        int number = 0; ///< never used twice
        wxDialog* dialog = nullptr;
    };
    /// Returns the newest obstacle. Its number is 0 if there is none, and a menu has no dialog. A dialog that
    /// has ended still counts until the functions that answer it have returned.
    Obstacle newest() {
        // An open menu holds the toolkit's grab. It has to be looked for here, as the hook below
        // is told only of dialogs.
        GtkWidget* const grab = gtk_grab_get_current();
        const bool isMenu = grab && GTK_IS_MENU_SHELL(grab);
        // A menu gets its number when it is first seen and keeps it while a menu holds the grab.
        // If dialog 1 opens a menu, that is 2, and a menu opened after it has closed is 3.
        if (isMenu && !menu) menu = ++count;
        if (!isMenu) menu = 0;
        // A menu goes before the dialogs, as it lies over the one it belongs to.
        if (isMenu) return {menu};
        return open.empty() ? Obstacle() : open.back();
    }

  private:
    int Enter(wxDialog* dialog) override {
        open.push_back({++count, dialog});
        return wxID_NONE;
    }
    // Each modal dialog runs its event loop inside that of the one before, so the last to open is
    // the first to end.
    void Exit(wxDialog*) override { open.pop_back(); }

    std::vector<Obstacle> open;
    // Menus and dialogs share this count, so one number can't stand for both.
    int count = 0;
    int menu = 0;
};

/// Finds the windows that the user can click on, except for top-level windows.
void findTargets(wxWindow& window, std::vector<wxWindow*>& targets) {
    // A hidden or disabled window also hides its children from the search. The menu bar is left
    // out, as `runCommand` and `openMainMenu` use it in their own ways.
    if (!window.IsShown() || !window.IsEnabled() || dynamic_cast<wxMenuBar*>(&window)) return;
    bool isLeaf = true;
    for (wxWindow* const child : window.GetChildren()) {
        // Hidden children are passed over before `isLeaf` is cleared, so a panel whose children
        // are all hidden is a target itself.
        if (child->IsTopLevel() || !child->IsShown()) continue;
        isLeaf = false;
        findTargets(*child, targets);
    }
    if (!isLeaf || window.GetSize().x < 3 || window.GetSize().y < 3) return;
    constexpr const char* still[] = {"staticText", "image", "quorpanel", "panel", "ConfigPageSidebar"};
    const bool isStill = std::ranges::find(still, window.GetName().utf8_string()) != std::end(still);
    // A window that reacts to input is listed ten times and a still one once. With one label and
    // one button, a random choice takes the button in 10 of 11 cases. Callers have to expect the
    // duplicates.
    targets.insert(targets.end(), isStill ? 1 : 10, &window);
}

// The result begins with a space and goes from the window up to its top-level window. Only the
// window itself adds its label, cut to 30 bytes. `kindOf` uses the text as a key, so a change here
// also changes which controls count as alike.
std::string describe(const wxWindow& window) {
    std::string path;
    for (const wxWindow* each = &window; each; each = each->GetParent()) {
        path += ' ' + each->GetName().utf8_string();
        if (const std::string label = each->GetLabel().utf8_string(); !label.empty() && each == &window)
            path += " \"" + label.substr(0, 30) + '"';
        if (each->IsTopLevel()) break;
    }
    return path;
}

/// Finds the visible buttons and drop-downs, except for those that end a dialog.
void findOpeners(wxWindow& window, std::vector<wxWindow*>& openers) {
    if (!window.IsShown() || !window.IsEnabled()) return;
    const bool isButton = dynamic_cast<qwx::ButtonBase*>(&window) && window.GetSize().x >= 3;
    // Pressing OK or Cancel would close the window that `openAll` is still going through.
    const bool ends = window.GetId() == wxID_OK || window.GetId() == wxID_CANCEL;
    if ((isButton && !ends) || dynamic_cast<wxComboCtrl*>(&window)) openers.push_back(&window);
    // The search goes on below a window that was found, unlike `findTargets`, which takes only
    // windows without visible children.
    for (wxWindow* const child : window.GetChildren())
        if (!child->IsTopLevel()) findOpeners(*child, openers);
}

/// Does at random in the real main window what a user may do. The same seed does the same.
class WindowWalks : public WindowTest, public quor::GuardedObject, quor::UndoHandlerListener {
  protected:
    WindowWalks() {
        using quor::ProgramFolder;
        // The folders are redirected before the settings and the window exist, as those could
        // otherwise use the real folders of whoever runs the tests.
        for (const auto kind : {ProgramFolder::UserData, ProgramFolder::State, ProgramFolder::Documents})
            quor::overrideKnownFolder(kind, userFolder());
        quor::setAppSettings(&UserSettings::instance());
        plugIntoSetups();
        // GLib accepts a log writer only once in a program, while this constructor runs for each
        // test.
        [[maybe_unused]] static const bool isWatched = [] {
            g_log_set_writer_func(failOnComplaints, nullptr, nullptr);
            return true;
        }();
#if __has_feature(address_sanitizer) // the sanitizer reports crashes itself
        // The callback runs when the sanitizer ends the program, so the steps appear below its own
        // report.
        __sanitizer_set_death_callback(tellLastSteps);
#else
        // With VARNETH_WALK_TRACE the steps have been printed one by one already, so the handlers
        // aren't needed.
        if (!std::getenv("VARNETH_WALK_TRACE"))
            for (const int signal : {SIGSEGV, SIGBUS, SIGABRT, SIGFPE}) std::signal(signal, tellOfCrash);
#endif
        SetupSaver::instance().saved.connect(this, [this](const ::Setup&) {
            // Edits may have followed the save. The start may be unmodified, too, as some steps only select.
            const bool isSaved = !current.get()->isModified();
            // `undoToStart` uses this hash: a setup that differs from its saved file has to be
            // marked as modified.
            savedHash = isSaved ? std::optional(treeHash(*current.get())) : std::nullopt;
            // Only a save at step 0 proves that the start is unmodified. After a save at a later
            // step, the state of the start isn't known until `check` sees another setup.
            isModifiedAtStart =
                isSaved && current.history()->position() == 0 ? std::optional(false) : std::nullopt;
            forgetContents(); // the setup now has its file's name and data that only files need
        });
        // Opens the window as the program does.
        qwx::App::useTheme(std::getenv("VARNETH_LIGHT") ? qwx::ThemeMode::Light : qwx::ThemeMode::Dark);
        qwx::registerThemeColours();
        // The window belongs to the toolkit, which deletes it after it is closed. `window` is a
        // weak reference and becomes null then.
        window = new AppMainFrame;
        window->Show();
        window->Maximize();
        // Keys go to the active window, so no test may begin before this one is active.
        EXPECT_TRUE(runUntil([&] { return window->IsActive(); }));
    }
    ~WindowWalks() override {
        if (window) {
            // Closing may ask about unsaved changes, and this question has to be answered like any
            // other.
            doAndAnswer([&] { window->Close(true); });
            // The toolkit deletes a closed window later, from the event loop.
            EXPECT_TRUE(runUntil([&] { return !window; }));
        }
        // The setup goes when no window shows it any more, and the settings go last, as the steps
        // before may still read them.
        current.set(nullptr);
        quor::setAppSettings(nullptr);
    }

    void begin(uint16_t displayType, unsigned newSeed) {
        seed = newSeed;
        trail.clear();
        // An earlier walk may have deleted, replaced or added files there, so the folder is filled
        // again for each walk.
        writeFilesOfUser(filesOfUser());
        current.set(::Setup::createNew(displayType));
        note("new setup for " + std::to_string(displayType));
        // The empty action gives the event loop a turn, so that the pages have reacted to the new
        // setup and questions are answered before the check.
        doAndAnswer([] {});
        // This first check of the setup records the hash and the contents with which later states
        // are compared.
        check();
    }

    /// Opens a setup with channels and gauges of all kinds. Returns false if the user refuses to discard
    /// changes.
    bool openTestSetup() {
        const uint16_t type = current.get()->getDisplayType().id;
        const String path = quor::appendPath(userFolder(), "test." + setupExtension(type));
        // The setup is written by a separate object and then opened from its file, so it takes the
        // same way as a file of the user.
        createTestSetup(type)->saveAs(path);
        note("open the test setup");
        // A question about unsaved changes may open here. It is answered only if the caller runs
        // inside `doAndAnswer`, as `openAnother` does.
        const bool isOpen = window->parts().setups.open(path);
        check();
        return isOpen;
    }

    /// Adds channels, so that there is something to edit.
    void addChannels() {
        // The channels are created in the model without a window. They are ordinary steps of the
        // history, so `undoToStart` has to remove them again.
        auto& channels = current.get()->part<UnifiedChannelModel>();
        for (const ChannelKind kind : {ChannelKind::Scalar, ChannelKind::FunctionTable, ChannelKind::Text,
                                       ChannelKind::Logic, ChannelKind::Filter, ChannelKind::Stopwatch})
            channels.createChannel(kind);
        check();
    }

    void visitAllPages() {
        for (const ConfigurePage& page : configurePages()) {
            if (!pages().isOffered(page.key)) continue;
            showPage(page.key);
            // Only the page "setup" has pages of its own, which are visited right after it is
            // shown.
            if (std::string(page.key) != "setup") continue;
            for (const SetupTabPage& each : setupTabPages()) showSetupPage(each.key);
        }
    }

    void openToolWindows() {
        // The actions have to know the present setup first, as `trigger` is expected to succeed
        // for each of the keys.
        window->updateActions();
        for (const char* const key :
             {"unitPreferences", "uniqueFonts", "uploadToDisplay", "downloadFromDisplay", "programClock",
              "uploadFirmware", "trackDB", "preferences", "keyboardShortcuts", "canPorts", "undoHistory",
              "setupCheck"}) {
            note(std::string("tool window ") + key);
            doAndAnswer([&] { EXPECT_TRUE(window->parts().actions.find(key)->trigger()) << told(); });
        }
    }

    /// Presses each button and opens each drop-down of the window, and of all that opens then.
    void openAll(wxWindow& top) {
        // The flag isn't reset. For the rest of the test, menus and dialogs are looked at and
        // closed instead of being used at random.
        opensAll = true;
        look(top);
        // While a window is listed here, a nested `closeOthers` leaves it open, as this loop still
        // works on it.
        visited.push_back(&top);
        // The openers are searched anew after each press, as a press may rebuild the page or
        // destroy the window, and old pointers would then be invalid. The loop ends when the
        // window is gone or shows no new kind of opener.
        for (const wxWeakRef<wxWindow> stays(&top); stays && !HasFailure();) {
            std::vector<wxWindow*> openers;
            findOpeners(top, openers);
            // Asking also marks the control as used. `find_if` stops at the first new one, so just
            // that one is added in each round.
            const auto isNew = [this](wxWindow* each) { return opened.insert(kindOf(*each)).second; };
            const auto next = std::ranges::find_if(openers, isNew);
            if (next == openers.end()) break;
            note("open" + describe(**next));
            if (auto* const box = dynamic_cast<wxComboCtrl*>(*next))
                openList(*box);
            else
                doAndAnswer([&] { static_cast<qwx::ButtonBase*>(*next)->press(); });
            // A window that isn't modal stays open after the press. It is gone through and closed
            // here before the next opener is used.
            closeOthers();
        }
        visited.pop_back();
    }
    /// Records the controls that are cut off, for `expectRoom`.
    void look(wxWindow& seen) {
        // The toolkit shows a dialog with a small size until it knows the size of its frame.
        const wxWindow& top = *wxGetTopLevelParent(&seen);
        EXPECT_TRUE(runUntil([&] { return top.GetClientSize().x > 100; })) << told();
        runPosted();
        keep(seen.GetName());
        std::vector<std::string> found;
        const wxStopWatch waited; // a dialog may get its size later
        EXPECT_TRUE(runUntil([&] {
            // Each try replaces the former result, so controls that are cut off only while the
            // layout settles don't count. After 3 seconds the last result stands.
            found = findWhatIsCut(seen);
            return found.empty() || waited.Time() > 3000;
        }));
        // The results are only collected, so one page that is too small doesn't stop the tour. The
        // set keeps equal findings once.
        cut.insert(found.begin(), found.end());
    }
    void expectRoom() const {
        for (const std::string& each : cut) ADD_FAILURE() << each;
    }

    /// Uses each control of the window once, and undoes its edit. The edit has to be one step with a readable
    /// name.
    void editAll(wxWindow& top) {
        // While this is set, menus are closed and dialogs cancelled, so an edit can come only from
        // the control itself.
        cancelsAll = true;
        for (const wxWeakRef<wxWindow> stays(&top); stays && !HasFailure();) {
            std::vector<wxWindow*> targets;
            findTargets(top, targets);
            // `findTargets` may list a control ten times. The first look adds its kind to
            // `opened`, so the copies are passed over.
            const auto next = std::ranges::find_if(
                targets, [this](wxWindow* each) { return opened.insert(kindOf(*each)).second; });
            if (next == targets.end()) break;
            auto* const grid = dynamic_cast<qwx::AbstractModelGrid*>((*next)->GetParent());
            // A table is one window for the toolkit, so its cells need their own clicks and
            // positions.
            if (grid && *next == &grid->viewport())
                editCells(*grid);
            else
                expectOneStep(describe(**next), [&] { editBy(**next); });
            closeOthers(); // a chooser of channels would take the next click
        }
        // Unlike `opensAll`, this mode ends with the function, and later dialogs are answered as
        // before.
        cancelsAll = false;
    }

    void openAllCommands() {
        opensAll = true;
        std::vector<wxMenuItem*> items;
        for (size_t menu = 0; menu < window->GetMenuBar()->GetMenuCount(); ++menu)
            findCommands(*window->GetMenuBar()->GetMenu(menu), items);
        for (wxMenuItem* const item : items) {
            // By the usual convention, a command whose name ends in three dots opens a dialog. The
            // others would act at once.
            if (!item->GetItemLabelText().EndsWith(wxS("..."))) continue;
            doAndAnswer([&] { run(*item); });
            closeOthers();
        }
    }

    /// Opens another setup, then none, then one of the first type again.
    void replaceSetup() {
        const uint16_t type = current.get()->getDisplayType().id;
        note("replace the setup");
        // The type changes in each case: DISPLAY_MVK4 is followed by DISPLAY_JW34, and any other
        // type by DISPLAY_MVK4. Open pages and tool windows thus have to cope with another
        // display, too.
        doAndAnswer(
            [&] { current.set(::Setup::createNew(type == DISPLAY_MVK4 ? DISPLAY_JW34 : DISPLAY_MVK4)); });
        note("close it");
        doAndAnswer([&] { current.set(nullptr); });
        note("open another one");
        doAndAnswer([&] { current.set(::Setup::createNew(type)); });
        check();
    }

    void walk(int steps) {
        for (int step = 1; step <= steps && !HasFailure(); ++step) {
            // Each step has its own random numbers: step 5 starts with 200011 for seed 2 and with
            // 300014 for seed 3. A step that draws more or fewer numbers than in another run
            // doesn't change the choices of the next.
            random.seed(seed * 100003 + step); // differences in time affect only one step
            SCOPED_TRACE("seed " + std::to_string(seed) + ", step " + std::to_string(step));
            doAndAnswer([&] { actAnywhere(); });
            check();
            // Opening the setup again after each step would be slow. A walk of 60 steps does it
            // after steps 25 and 50.
            if (step % 25 == 0) checkFile();
        }
    }

    /// Edits once and undoes it. Nothing that the walk has left open may disturb that.
    void editOnce() {
        if (HasFailure() || !current.isEditable()) return;
        note("add a channel, undo and redo");
        doAndAnswer([&] { window->SetFocus(); }); // the text of an open field becomes a step of its own
        // The hash is taken after the focus has moved, so a text that this completes is already
        // part of the state to which undo returns.
        const uint64_t before = treeHash(*current.get());
        doAndAnswer([&] { current.get()->part<UnifiedChannelModel>().createChannel(ChannelKind::Scalar); });
        check();
        const uint64_t after = treeHash(*current.get());
        // If the hash missed the new channel, the comparisons after undo and redo would prove
        // nothing.
        EXPECT_NE(after, before) << told();
        // Undo and redo run as commands of the window, so that their enabled state is tested as
        // well. The focus is moved first, so that they don't apply to a text field.
        const auto run = [&](const char* command) {
            window->SetFocus();
            window->updateActions();
            doAndAnswer([&] { EXPECT_TRUE(window->parts().actions.find(command)->trigger()) << told(); });
            check();
        };
        run("undo");
        EXPECT_EQ(treeHash(*current.get()), before) << told();
        run("redo");
        EXPECT_EQ(treeHash(*current.get()), after) << told();
    }

    /// Expects the list of problems to be the same as after opening the setup again.
    void expectSameIssues() {
        if (HasFailure() || !current.isEditable()) return;
        // The copy stands for the setup opened again. A difference means that an edit left an old
        // problem in the list or missed a new one.
        EXPECT_EQ(issuesOf(*current.get()), issuesOf(*current.get()->clone())) << told();
    }

    /// Closes the setup, and expects that no window, worker or undo step keeps it.
    void closeSetup() {
        // The weak pointer doesn't keep the setup alive, so it expires as soon as the last owner
        // lets go.
        const std::weak_ptr<::Setup> closed = current.get();
        note("close the setup");
        doAndAnswer([&] { current.set(nullptr); });
        // Events that wait in the queue and workers may hold the setup a little longer, so the
        // loop runs until they are done.
        EXPECT_TRUE(runUntil([&] { return closed.expired(); })) << "The setup is still in memory" << told();
        // Free memory goes back to the system before the measurement. If the number grows from
        // seed to seed, something is kept.
        malloc_trim(0);
        if (std::getenv("VARNETH_WALKS"))
            fprintf(stderr, "seed %u: %zu KB in use\n", seed, mallinfo2().uordblks / 1024);
    }

    void undoToStart() {
        if (HasFailure()) return;
        // Row 0 of the history is the state before the first step, so there is one step fewer than
        // there are rows.
        note("undo all " + std::to_string(current.history()->rowCount() - 1) + " steps, redo and undo");
        quor::CommandHistory& history = *current.history();
        const auto moveTo = [&](unsigned step) {
            doAndAnswer([&] { history.moveTo(step); });
            check();
        };
        // A walk may end in the middle of its history. All steps are redone first, so that `last`
        // holds the final state.
        moveTo(unsigned(history.rowCount()));
        const std::string last = savedContents();
        while (history.canUndo() && !HasFailure()) {
            // The steps are undone one by one with a check after each, so a step that restores the
            // wrong contents is found by itself and not only at the start.
            doAndAnswer([&] { history.undo(); });
            check();
        }
        if (isModifiedAtStart) EXPECT_EQ(current.get()->isModified(), *isModifiedAtStart) << told();
        // This works in one direction only: contents that differ from the file need the mark,
        // while equal contents don't forbid it.
        if (savedHash && treeHash(*current.get()) != *savedHash)
            EXPECT_TRUE(current.get()->isModified()) << told();
        // After a save, or for a setup that already had steps when it was first checked, the
        // contents at the start aren't known and nothing is compared.
        if (!contentsAtStart.empty()) expectSameFile(contentsAtStart, savedContents());
        // All steps are redone in one jump, which has to lead to the same file as the steps did
        // one by one.
        moveTo(unsigned(history.rowCount()));
        expectSameFile(last, savedContents());
        moveTo(0);
    }

    wxWeakRef<AppMainFrame> window;
    CurrentSetup& current = CurrentSetup::instance();

  private:
    /// Returns the problems without messages about repairs, as those are gone when the setup is opened again.
    static std::multiset<std::string> issuesOf(const ::Setup& setup) {
        // A multiset ignores the order of the problems but notices if the same message comes twice
        // instead of once.
        std::multiset<std::string> issues;
        for (const auto& item : setup.getSetupCheck().rows())
            if (!item->fixed)
                issues.insert(setupCheckSeverityName(item->severity).toUtf8() + ": " +
                              item->message.toUtf8());
        return issues;
    }

    /// Returns the bytes that a save would write.
    std::string savedContents() const {
        const String path = quor::appendPath(userFolder(), "contents");
        // A copy is written, as a check must leave the setup's own file and its modified state
        // alone.
        current.get()->saveCopy(path);
        return quor::readFileBytes(path);
    }
    /// Returns the lines of an XML file, without the setup's path and values that nothing reads. Their order
    /// isn't compared, as an import may order channels differently.
    static std::multiset<std::string> linesOf(const String& path) {
        std::istringstream text(quor::readFileBytes(path));
        std::multiset<std::string> lines;
        for (std::string line; std::getline(text, line);)
            if (!line.starts_with("<display_setup ") && !line.starts_with("<stored>")) lines.insert(line);
        return lines;
    }
    /// Compares two files, of which up to 8 bytes may differ.
    void expectSameFile(const std::string& before, const std::string& after) const {
        // Only the common length is compared byte by byte, and the sizes have to be equal. Three
        // other bytes are accepted, while a single additional byte at the end fails.
        size_t differing = 0;
        for (size_t at = 0; at < std::min(before.size(), after.size()); ++at)
            differing += before[at] != after[at];
        EXPECT_TRUE(before.size() == after.size() && differing <= 8)
            << "The file has " << differing << " other bytes, and " << after.size() << " in place of "
            << before.size() << told();
    }

    // Without digits, "Channel 1" and "Channel 2" are the same kind, so only one of many similar
    // controls is opened or edited.
    static std::string kindOf(const wxWindow& window) {
        std::string kind = describe(window);
        std::erase_if(kind, [](char letter) { return letter >= '0' && letter <= '9'; });
        return kind;
    }

    void editBy(wxWindow& control) {
        // A text gets a number and Enter, a drop-down the next entry of its list, and all else,
        // such as a check box, a click.
        if (dynamic_cast<wxTextCtrl*>(&control)) {
            typeOver(control, "7");
            press(WXK_RETURN);
        } else if (dynamic_cast<wxComboCtrl*>(&control)) {
            control.SetFocus();
            press(WXK_DOWN);
            press(WXK_RETURN);
        } else {
            click(control);
        }
    }
    /// Edits cells by a click, as on a check box, or by typing.
    void editCells(qwx::AbstractModelGrid& grid) {
        // The description is made beforehand, as an edit may destroy the grid while later columns
        // still need the name.
        const std::string where = describe(grid) + ", column ";
        const wxWeakRef<wxWindow> stays(&grid);
        // Only the first row is edited, but in each column, as the columns have the different
        // editors.
        for (int column = 0; stays && grid.rowCount() > 0 && column < grid.columnCount(); ++column) {
            grid.ensureVisible(0, column);
            const wxRect cell = grid.cellClientRect(0, column);
            // A column this narrow offers no place to click on.
            if (cell.width < 3) continue;
            const wxPoint middle = cell.GetPosition() + cell.GetSize() / 2;
            // A click alone changes a check box. If it makes no step, the same cell is edited by
            // typing.
            if (expectOneStep(where + std::to_string(column), [&] { click(grid.viewport(), middle); }))
                continue;
            expectOneStep("type into " + where + std::to_string(column), [&] {
                // The click before may have closed the page, so the grid is checked again before
                // it is used.
                if (!stays || !grid.editCell(0, column, true)) return;
                runPosted();
                typeOver("7");
                press(WXK_RETURN);
                // Escape closes an editor that is still open after Enter, for example because it
                // refused the text.
                press(WXK_ESCAPE);
            });
        }
    }
    /// Expects the edit to be one step, and undoes it. Returns false if it changes nothing.
    bool expectOneStep(const std::string& what, const std::function<void()>& edit) {
        note("edit by " + what);
        quor::CommandHistory& history = *current.history();
        const unsigned start = history.position();
        const uint64_t before = treeHash(*current.get());
        doAndAnswer(edit);
        // A second, empty turn lets events that the edit has posted run, so that steps made by
        // them are counted, too.
        doAndAnswer([] {});
        check();
        // An unchanged position means that the control only selected or opened something, so there
        // is nothing to undo.
        if (history.position() == start) return false;
        const uint64_t after = treeHash(*current.get());
        const std::string name = history.getText(history.currentIndex()).toUtf8();
        EXPECT_EQ(history.position(), start + 1) << name << told();
        // A name that ends in a bracket with a number, such as "Set value (12)", comes from the
        // store and tells the user little. A name like "Rename (Oil)" passes, as its bracket
        // starts with a letter.
        const bool isOfStore = name.ends_with(')') && name[name.rfind('(') + 1] <= '9';
        EXPECT_FALSE(name.empty() || isOfStore) << name << told();
        doAndAnswer([&] { history.undo(); });
        EXPECT_EQ(treeHash(*current.get()), before) << name << told();
        doAndAnswer([&] { history.redo(); });
        EXPECT_EQ(treeHash(*current.get()), after) << name << told();
        // The jump goes to `start` and not back by one step, so a control that wrongly made two
        // steps doesn't disturb the next one.
        doAndAnswer([&] { history.moveTo(start); });
        return true;
    }

    void openList(wxComboCtrl& box) {
        // Opening the list handles events, which may destroy the drop-down before it is closed
        // again.
        const wxWeakRef<wxComboCtrl> stays(&box);
        doAndAnswer([&] { box.Popup(); });
        if (!stays) return;
        keep(box.GetName());
        box.Dismiss();
        runPosted();
    }
    /// Closes the windows beside the main one. If `opensAll` is set, calls `openAll` for them first.
    void closeOthers() {
        // Closing windows changes the toolkit's own list, so a copy is used. Its weak references
        // become null for windows that are gone.
        const std::vector<wxWeakRef<wxWindow>> tops(wxTopLevelWindows.begin(), wxTopLevelWindows.end());
        for (const auto& top : tops) { // closing one window may close the next
            const bool isMain = top == frame || top == window || !top || !top->IsShown();
            // A window without a close box, or one that isn't on the screen yet, can't be closed
            // by a user either.
            if (isMain || !top->HasFlag(wxCLOSE_BOX) || !gtk_widget_get_mapped(top->GetHandle())) continue;
            if (std::ranges::count(visited, top.get())) continue;
            keep(top->GetLabel());
            // The test can't detect the desktop's printing dialogs, and would wait for ever.
            if (opensAll && !dynamic_cast<qwx::HtmlPrintFrame*>(top.get())) openAll(*top);
            // `openAll` may have closed the window already, so the reference is checked once more.
            if (top) doAndAnswer([&] { top->Close(); });
        }
    }

    /// Saves a picture of the main window if VARNETH_PICTURES names a folder.
    void keep(const wxString& name) {
        const char* const folder = std::getenv("VARNETH_PICTURES");
        if (!folder) return;
        // The number is shared by all tests of a run, so the files sort in the order in which the
        // pictures were taken.
        static int number = 0;
        if (!wxImage::FindHandler(wxBITMAP_TYPE_PNG)) wxImage::AddHandler(new wxPNGHandler);
        wxString file = wxString::Format(wxS("%03d %s.png"), ++number, name);
        // A slash in a title or page name would be taken for a folder.
        file.Replace(wxS("/"), wxS("-"));
        picture(*window).SaveFile(wxString::FromUTF8(folder) + wxS("/") + file, wxBITMAP_TYPE_PNG);
    }

    // The count must not be 0, as that would divide by zero. Callers therefore return early for
    // empty lists.
    size_t pick(size_t count) { return random() % count; }
    ConfigureTab& pages() { return window->parts().pages; }

    void note(const std::string& what) {
        trail.push_back(what);
        if (trail.size() > 30) trail.pop_front();
        // The text for a crash is put together now, while the program still works, so that
        // `tellLastSteps` only has to write it.
        lastSteps = told();
        if (std::getenv("VARNETH_WALK_TRACE")) fprintf(stderr, "%s\n", what.c_str());
    }
    std::string told() const {
        std::string text = "\nSeed " + std::to_string(seed) + ", and the last steps:\n";
        for (const std::string& each : trail) text += each + '\n';
        return text;
    }

  protected:
    void showPage(const char* key) {
        // The note is made before the action, so a crash names the step that caused it.
        note(std::string("page ") + key);
        doAndAnswer([&] { EXPECT_TRUE(pages().selectPageByName(key)); });
        check();
        // The whole window is looked at, as a page can also take room from the parts around it.
        look(*window);
    }

    void showSetupPage(const char* key) {
        note(std::string("setup page ") + key);
        doAndAnswer([&] { pages().ensurePage("setup")->selectPageByName(key); });
        check();
        look(*window);
    }

    /// Does something, and answers all that opens meanwhile.
    void doAndAnswer(const std::function<void()>& act) {
        wxTimer watch;
        // `act` may not return while a menu or a modal dialog runs its own event loop. The timer
        // fires in that loop, too, and lets `answer` close what blocks it.
        watch.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { answer(); });
        watch.Start(20);
        // The calls around `act` mark it as one turn of the event loop for the loop watch. Code
        // that may take longer leaves the turn meanwhile.
        platform::beginLoopTurn();
        act();
        platform::endLoopTurn();
        // The outermost call waits until no menu or dialog is left. A call made while answering
        // must not wait for that, as the obstacle being answered is still open, so `answered` ends
        // the wait.
        EXPECT_TRUE(runUntil([&] { return answered || !obstacles.newest().number; })) << told();
        try {
            // An exception can't pass through the toolkit's C code, so the program's loop stores
            // it. Here it is thrown again and reported with the last steps.
            wxTheApp->RethrowStoredException();
        } catch (const std::exception& failure) {
            ADD_FAILURE() << "An exception in the main loop: " << failure.what() << told();
        }
    }

  private:
    void answer() {
        const int number = obstacles.newest().number;
        // The timers of nested calls fire here as well. They must leave alone the obstacle that an
        // outer call is answering, and act only on a newer one.
        if (!number || number == answered) return;
        if (number == fileDialog && sinceFile.Time() < 2000) return; // the dialog is still reading the folder
        // The outer number is kept, so answers can nest. If question 4 opens while dialog 3 is
        // being answered, `answered` goes from 3 to 4 and back to 3.
        const int below = std::exchange(answered, number);
        // The same obstacle may need several attempts, and the count tells the functions below
        // when to give up and cancel. The loop ends as soon as the obstacle is gone or a newer one
        // covers it.
        for (int attempt = 0; obstacles.newest().number == number; ++attempt) {
            wxDialog* const dialog = obstacles.newest().dialog;
            if (!dialog) {
                doAndAnswer([&] { answerMenu(attempt); }); // the menu command may open a dialog
            } else if (GTK_IS_DIALOG(dialog->GetHandle())) {
                // A question about the text that was typed before may open over the dialog.
                doAndAnswer([&] { answerNative(GTK_DIALOG(dialog->GetHandle())); });
                break; // the dialog ends when its event loop continues
            } else if (dialog->IsModal()) {
                answerDialog(*dialog, attempt);
            } else {
                // The dialog has ended but stays in the list until its event loop returns, which
                // can't happen before this function does.
                break;
            }
        }
        answered = below;
    }

    void answerMenu(int attempt) {
        // The tours only look at a menu, as its commands would change what they are going through.
        if (opensAll || cancelsAll) {
            keep(wxS("menu"));
            qwx::gtk::closeOpenMenu();
            return;
        }
        const int steps = int(pick(12));
        note("  menu, item " + std::to_string(steps));
        // A submenu or a disabled item can keep the menu open after Enter. After four attempts,
        // Escape closes it.
        if (attempt > 3) return press(WXK_ESCAPE);
        for (int step = 0; step < steps; ++step) press(WXK_DOWN);
        press(WXK_RETURN);
    }

    /// Chooses a file that the dialog shows, or enters the proposed name. Returns false to cancel.
    bool chooseFile(GtkFileChooser* chooser) {
        // One file dialog in four is cancelled, and all of them are during the tours.
        if (opensAll || cancelsAll || pick(4) == 0) return false;
        std::filesystem::path path = filesOfUser();
        const GtkFileChooserAction action = gtk_file_chooser_get_action(chooser);
        if (action == GTK_FILE_CHOOSER_ACTION_SAVE) {
            g_autofree char* name = gtk_file_chooser_get_current_name(chooser);
            // The name proposed by the program is used if there is one, so that its choice of
            // extension is tested, too.
            path /= name && *name ? name : "written";
            // Deletes the file, as the test can't detect the desktop's question whether to replace it.
            std::filesystem::remove_all(path);
            gtk_file_chooser_set_current_folder(chooser, path.parent_path().c_str());
            gtk_file_chooser_set_current_name(chooser, path.filename().c_str());
        } else if (action == GTK_FILE_CHOOSER_ACTION_OPEN) {
            // A folder lists its files in no fixed order. The set sorts them, so the same random
            // number chooses the same file in each run.
            std::set<std::filesystem::path> shown;
            for (const auto& file : std::filesystem::directory_iterator(path))
                if (isShown(chooser, file.path())) shown.insert(file.path());
            // If the filter leaves no file, false makes `answerNative` cancel the dialog.
            if (shown.empty()) return false;
            path = *std::next(shown.begin(), int(pick(shown.size())));
        }
        note("  file " + path.filename().string());
        // The dialog reads its folders in the background, and forgets a file that is set meanwhile.
        const wxStopWatch waited;
        long nextTry = 0;
        // The dialog is accepted only when it reports the wanted file and its button is enabled.
        // If that doesn't happen in time, the result is false and the dialog is cancelled.
        return runUntil([&] {
            g_autofree char* chosen = gtk_file_chooser_get_filename(chooser);
            GtkWidget* const accept =
                gtk_dialog_get_widget_for_response(GTK_DIALOG(chooser), GTK_RESPONSE_ACCEPT);
            if (chosen && path == chosen && gtk_widget_get_sensitive(accept)) {
                // `answer` leaves this dialog alone for the next two seconds, in which it would
                // otherwise be taken for one that still needs an answer.
                fileDialog = answered;
                sinceFile.Start();
                gtk_button_clicked(GTK_BUTTON(accept));
                return true;
            }
            // The file is set at once and then about once a second until the dialog keeps it. For
            // saving, folder and name were set above.
            if (action != GTK_FILE_CHOOSER_ACTION_SAVE && waited.Time() >= nextTry) {
                gtk_file_chooser_set_filename(chooser, path.c_str());
                nextTry += 1000;
            }
            return false;
        });
    }
    static bool isShown(GtkFileChooser* chooser, const std::filesystem::path& path) {
        GtkFileFilter* const filter = gtk_file_chooser_get_filter(chooser);
        const std::string name = path.filename();
        // `contains` tells the filter which of the fields are filled in. The others stay null.
        const GtkFileFilterInfo info{
            .contains = GtkFileFilterFlags(GTK_FILE_FILTER_FILENAME | GTK_FILE_FILTER_DISPLAY_NAME),
            .filename = path.c_str(),
            .uri = nullptr,
            .display_name = name.c_str(),
            .mime_type = nullptr};
        return !filter || gtk_file_filter_filter(filter, &info);
    }

    void answerNative(GtkDialog* dialog) {
        // If choosing a file fails or isn't wanted, the code below cancels the file dialog.
        if (GTK_IS_FILE_CHOOSER(dialog) && chooseFile(GTK_FILE_CHOOSER(dialog))) return;
        const char* const title = gtk_window_get_title(GTK_WINDOW(dialog));
        std::vector<int> answers;
        if (!GTK_IS_FILE_CHOOSER(dialog))
            for (const int each : {GTK_RESPONSE_OK, GTK_RESPONSE_CANCEL, GTK_RESPONSE_YES, GTK_RESPONSE_NO})
                if (gtk_dialog_get_widget_for_response(dialog, each)) answers.push_back(each);
        const int chosen = answers.empty() ? int(GTK_RESPONSE_CANCEL) : answers[pick(answers.size())];
        std::string text;
        if (GTK_IS_MESSAGE_DIALOG(dialog)) {
            gchar* content = nullptr;
            g_object_get(dialog, "text", &content, nullptr);
            text = content ? content : "";
            // `g_object_get` returns a copy of the text, which the caller has to free.
            g_free(content);
        }
        if (opensAll) keep(wxString::FromUTF8(title ? title : "native"));
        note("  desktop's dialog '" + std::string(title ? title : "") + "' " + text + ": " +
             std::to_string(chosen));
        gtk_dialog_response(dialog, chosen);
    }

    void answerDialog(wxDialog& dialog, int attempt) {
        if (auto* const progress = dynamic_cast<qwx::ProgressDialog*>(&dialog)) {
            // Progress is mostly left to end by itself. A cancel comes at attempt 199 and then
            // every 200 attempts, so a task that doesn't end can't hold up the walk for good.
            if (attempt % 200 == 199) progress->cancel();
            wxEventLoopBase::GetActive()->DispatchTimeout(50); // ends by itself, even after "Abort"
            return;
        }
        // The first attempt opens all that the dialog offers. The next one comes to the end of
        // this function and cancels it.
        if (opensAll && attempt == 0) {
            keep(dialog.GetTitle());
            return openAll(dialog);
        }
        auto* const browser = dynamic_cast<BrowseSetupDialog*>(&dialog);
        // This is also true during the tours, so they skip the random input below and go straight
        // to the cancel.
        const bool isOfFiles = opensAll || cancelsAll || browser;
        // Half of the browsers get one of the setup files that `saveAndReopen`, `openTestSetup`
        // and `openByOtherProgram` write. The file may not exist yet, which the dialog has to
        // handle, too.
        if (browser && !opensAll && !cancelsAll && attempt == 0 && current.get() && pick(2)) {
            constexpr const char* names[] = {"walk", "test", "other"};
            const String path = withFileExtension(
                *current.get(), quor::appendPath(userFolder(), names[pick(std::size(names))]));
            note("  file " + path.toUtf8());
            return doAndAnswer([&] {
                browser->setPath(path);
                browser->accept();
            });
        }
        // A dialog gets six random actions, attempts 0 to 5. At attempt 6 it may be accepted, and
        // from attempt 7 on it is cancelled, so one that refuses to be accepted still ends.
        if (attempt < 6 && !isOfFiles) return doAndAnswer([&] { actIn(dialog); });
        auto* const own = dynamic_cast<qwx::Dialog*>(&dialog);
        const bool accepts = own && !isOfFiles && attempt == 6 && pick(2);
        note("  " + std::string(accepts ? "accept" : "cancel") + describe(dialog));
        // The program's own dialogs have `accept` and `cancel`, which may ask something first.
        // Others are just ended.
        doAndAnswer([&] {
            if (accepts)
                own->accept();
            else if (own)
                own->cancel();
            else
                dialog.EndModal(wxID_CANCEL);
        });
    }

    void actAnywhere() {
        // Removes the shortcuts that the walk may have given to these commands.
        for (const char* const key : commandsOutside)
            if (qwx::Action* const action = window->parts().actions.find(key)) action->setAccelerator(0, 0);
        // The limits below add up to percentages: 6 of 100 steps show a page, the next 10 run a
        // command, and so on. The numbers from 58 on, 42 of 100, go to clicks and keys in an open
        // window.
        const size_t choice = pick(100);
        if (choice < 6) return showRandomPage();
        if (choice < 16) return runCommand();
        if (choice < 22) return travel();
        if (choice < 23) return saveAndReopen();
        if (choice < 25) return openAnother();
        if (choice < 29) return deleteUsed();
        if (choice < 33) return dockSomewhere();
        if (choice < 35) return disturbFile();
        if (choice < 37) return importDatabase();
        if (choice < 40) return endOpenDialog();
        if (choice < 43) return changeUnderWindow();
        if (choice < 44) return changeDisplays();
        if (choice < 54) return editAnything();
        if (choice < 57) return editSeveral();
        if (choice < 58) return changeUnits();
        const std::vector<wxWindow*> tops = openWindows();
        // With more than three windows open, the last one is closed half of the time, so that they
        // don't pile up over a long walk.
        if (tops.size() > 3 && tops.back()->HasFlag(wxCLOSE_BOX) && pick(2)) {
            note("close" + describe(*tops.back()));
            tops.back()->Close();
        } else if (pick(5) && pages().currentPage()) {
            // Four in five of the remaining steps use the current page, where most of the editing
            // happens. The others take any open window.
            actIn(*pages().currentPage());
        } else {
            actIn(*tops[pick(tops.size())]);
        }
    }

    /// Returns the visible top-level windows, except for the test's own one.
    std::vector<wxWindow*> openWindows() const {
        std::vector<wxWindow*> tops;
        for (wxWindow* const top : wxTopLevelWindows)
            if (top != frame && top->IsShown() && gtk_widget_get_mapped(top->GetHandle()))
                tops.push_back(top);
        return tops;
    }

    void showRandomPage() {
        std::vector<const char*> offered;
        for (const ConfigurePage& page : configurePages())
            if (pages().isOffered(page.key)) offered.push_back(page.key);
        const char* const key = offered[pick(offered.size())];
        note(std::string("page ") + key);
        pages().selectPageByName(key);
    }

    void runCommand() {
        std::vector<wxMenuItem*> items;
        for (size_t menu = 0; menu < window->GetMenuBar()->GetMenuCount(); ++menu)
            findCommands(*window->GetMenuBar()->GetMenu(menu), items);
        // Only enabled commands were collected, as a user can't choose the others either.
        wxMenuItem& item = *items[pick(items.size())];
        run(item);
    }
    void run(wxMenuItem& item) {
        note("command " + item.GetItemLabelText().utf8_string());
        // The event is sent to the menu as if the item had been chosen, without opening the menu,
        // so it doesn't depend on the pointer.
        wxCommandEvent chosen(wxEVT_MENU, item.GetId());
        chosen.SetEventObject(item.GetMenu());
        // A click on an item with a check mark reports the state after the click, which is the
        // opposite of the present one.
        if (item.IsCheckable()) chosen.SetInt(!item.IsChecked());
        item.GetMenu()->ProcessEvent(chosen);
    }
    void findCommands(const wxMenu& menu, std::vector<wxMenuItem*>& items) {
        for (wxMenuItem* const item : menu.GetMenuItems()) {
            if (item->IsSubMenu())
                findCommands(*item->GetSubMenu(), items);
            else if (!item->IsSeparator() && item->IsEnabled() && !isOutside(item->GetId()))
                items.push_back(item);
        }
    }
    // A menu item knows only the number of its action, so the keys are translated to numbers for
    // the comparison.
    bool isOutside(int id) {
        return std::ranges::any_of(commandsOutside, [&](const char* key) {
            const qwx::Action* const action = window->parts().actions.find(key);
            return action && action->id() == id;
        });
    }

    /// Saves the setup and opens it again, while its pages and dialogs are open.
    void saveAndReopen() {
        if (!current.isEditable()) return;
        note("save and reopen");
        const String path = withFileExtension(*current.get(), quor::appendPath(userFolder(), "walk"));
        SetupCommands& commands = window->parts().setups;
        EXPECT_TRUE(commands.saveAs(path)) << told();
        // The setup has to be unmodified twice: after saving, and after opening the file, which
        // must find nothing to repair in it.
        EXPECT_FALSE(current.get()->isModified()) << told();
        EXPECT_TRUE(commands.open(path)) << told();
        EXPECT_FALSE(current.get()->isModified()) << told();
    }

    /// Opens another setup, while pages and tool windows are open.
    void openAnother() {
        SetupCommands& commands = window->parts().setups;
        const auto types = selectableDisplayTypes();
        const size_t choice = pick(4);
        const uint16_t type = types[pick(types.size())];
        if (choice == 0) {
            note("new setup for " + std::to_string(type));
            commands.createNew(type);
        } else if (choice == 1) {
            openTestSetup();
        } else if (!current.isEditable()) {
            return;
        } else if (choice == 2) {
            note("convert to " + std::to_string(type));
            // A conversion may take longer than a turn of the loop is allowed to, so it is left
            // out of the timing.
            platform::leaveLoopTurn();
            SetupConverter converter(*current.get(), type, pick(2) != 0);
            converter.convert({});
            const std::shared_ptr<::Setup> converted = converter.openResult();
            platform::beginLoopTurn();
            check(); // the conversion must not change the source
            current.set(converted);
        } else {
            note("export to XML, and import that");
            const String path = quor::appendPath(userFolder(), "walk.xml");
            // This isn't timed, as the program handles events meanwhile. A copy is used, as opening repairs
            // it like an import.
            platform::leaveLoopTurn();
            writeDisplaySetupXml(*current.get()->clone(), path);
            const ImportedSetup imported = readDisplaySetupXml(path);
            platform::beginLoopTurn();
            EXPECT_TRUE(imported.setup) << told();
            // EXPECT_TRUE doesn't leave the function, so this return keeps the code below from
            // using a null setup.
            if (!imported.setup) return;
            const std::multiset<std::string> lines = linesOf(path);
            platform::leaveLoopTurn();
            writeDisplaySetupXml(*imported.setup, path);
            platform::beginLoopTurn();
            std::vector<std::string> others;
            // Both sets are sorted, as this algorithm needs. A line that changed on the way
            // appears twice in `others`, in its old and its new form.
            std::ranges::set_symmetric_difference(lines, linesOf(path), std::back_inserter(others));
            EXPECT_EQ(others, std::vector<std::string>()) << told();
            current.set(imported.setup);
        }
    }

    void deleteUsed() {
        if (!current.isEditable()) return;
        std::vector<quor::RCPtr<SetupItem>> used;
        // The walk collects the targets of all references, so that deleting one leaves other items
        // that pointed to it. A target with several references is listed several times and is
        // chosen more often.
        SetupItemWalker().walk(current.get()->getRoot(), [&](const quor::RCPtr<SetupItem>& item) {
            if (item->getTid() != TID_REFERENCE) return;
            const auto target = item->getParent()->getReference(item->getValueOr<uint16_t>(VID_RID, 0));
            const UnifiedChannel* const channel = target ? unifiedChannelOfItem(target) : nullptr;
            // Predefined channels are left out, as the display brings them along.
            const bool isFixed = channel && channel->flags() & ChannelFlag::Predefined;
            if (target && !isFixed) used.push_back(target);
        });
        // Some items appear on no page, so up to ten are tried before the step is given up.
        for (int attempt = 0; attempt < 10 && !used.empty(); ++attempt) {
            const quor::RCPtr<SetupItem> target = used[pick(used.size())];
            if (!window->showNode(target)) continue; // no page shows the item
            note("delete " + target->getUtf8String(VID_NAME) + " of type " +
                 std::to_string(target->getTid()));
            runPosted(); // the page selects the item when it is idle
            window->updateActions();
            return deleteSelected();
        }
    }
    void deleteSelected() {
        // If the command isn't available, the key is pressed in the first table of the page
        // instead. The caller has to make sure that there is a current page.
        if (window->parts().actions.find("editDelete")->trigger()) return;
        std::vector<wxWindow*> targets;
        findTargets(*pages().currentPage(), targets);
        const auto list = std::ranges::find(targets, wxString(wxS("gridViewport")), &wxWindow::GetName);
        if (list == targets.end()) return;
        (*list)->SetFocus();
        press(WXK_DELETE);
    }

    /// Shows a random item of the setup, and uses controls there.
    void editAnything() {
        if (!current.isEditable()) return;
        std::vector<quor::RCPtr<SetupItem>> items;
        SetupItemWalker().walk(current.get()->getRoot(), [&](const quor::RCPtr<SetupItem>& item) {
            // Outputs and gauges are all listed, and of the other items about one in eight, so
            // most edits go where the setup has most of its data.
            if (item->getTid() == TID_OUTPUT || item->getTid() == TID_GAUGE || pick(8) == 0)
                items.push_back(item);
        });
        for (int attempt = 0; attempt < 10 && !items.empty(); ++attempt) {
            const quor::RCPtr<SetupItem> item = items[pick(items.size())];
            if (!window->showNode(item)) continue; // no page shows the item
            note("edit " + item->getUtf8String(VID_NAME) + " of type " + std::to_string(item->getTid()));
            runPosted(); // the page selects the item when it is idle
            break;
        }
        for (size_t count = 1 + pick(3); count > 0 && pages().currentPage(); --count) {
            // The controls are searched again for each edit, as the one before may have rebuilt
            // the page.
            std::vector<wxWindow*> targets;
            findTargets(*pages().currentPage(), targets);
            std::erase_if(targets, [](wxWindow* each) {
                return !dynamic_cast<wxTextCtrl*>(each) && !dynamic_cast<wxComboCtrl*>(each) &&
                       !dynamic_cast<wxCheckBox*>(each) && !dynamic_cast<qwx::ButtonBase*>(each);
            });
            if (!targets.empty()) useControl(*targets[pick(targets.size())]);
        }
    }
    void useControl(wxWindow& control) {
        // The texts include ones that don't suit a number field, such as "Oil" or an empty text,
        // as fields have to refuse them without a crash.
        constexpr const char* texts[] = {"7", "0", "-1.5", "250", "Oil", "Channel 1", "", "0x1F"};
        if (dynamic_cast<wxTextCtrl*>(&control)) {
            const char* const text = texts[pick(std::size(texts))];
            note(std::string("  type ") + text + " into" + describe(control));
            typeOver(control, text);
            // Enter completes the text in two of three cases. Otherwise Tab does so by moving the
            // focus.
            press(pick(3) ? WXK_RETURN : WXK_TAB);
        } else if (dynamic_cast<wxComboCtrl*>(&control)) {
            note("  choose in" + describe(control));
            control.SetFocus();
            for (size_t count = 1 + pick(4); count > 0; --count) press(WXK_DOWN);
            press(WXK_RETURN);
        } else {
            note("  click" + describe(control));
            click(control);
        }
    }

    /// Selects several rows of a table with the keyboard, and edits them.
    void editSeveral() {
        if (!pages().currentPage()) return;
        std::vector<wxWindow*> tables;
        findTargets(*pages().currentPage(), tables);
        // `findTargets` returns all kinds of controls, and the rows to select exist only in
        // tables.
        std::erase_if(tables, [](wxWindow* each) { return each->GetName() != wxS("gridViewport"); });
        if (tables.empty()) return;
        wxWindow& table = *tables[pick(tables.size())];
        note("edit rows of" + describe(table));
        // The click goes to the upper 150 pixels, as a short table has its rows there.
        click(table, {20, int(pick(std::min(table.GetSize().y, 150)))});
        if (pick(2))
            press('A', wxMOD_CONTROL);
        else
            for (size_t count = pick(4); count > 0; --count) press(WXK_DOWN, wxMOD_SHIFT);
        // Each text is one sequence of keys, in which letters mean Ctrl with that letter, \x7f is
        // the Delete key and spaces only separate. "X V" cuts the rows and pastes them again.
        constexpr std::string_view keys[] = {"C V", "X V", "C V V", "D", "D D", "\x7f", "\x7f \x7f", "X Z V"};
        for (const char key : keys[pick(std::size(keys))]) {
            if (key == ' ') continue;
            note(key == WXK_DELETE ? "  Delete" : std::string("  Ctrl+") + key);
            press(key, key == WXK_DELETE ? wxMOD_NONE : wxMOD_CONTROL);
        }
    }

    /// Changes the units, even while a number is being typed.
    void changeUnits() {
        if (!current.isEditable()) return;
        note("change units");
        const bool isUS = pick(2);
        current.get()->part<UnitPreferences>().applyPreset(isUS ? UnitPreferences::Preset::US
                                                                : UnitPreferences::Preset::SI);
    }

    /// Deletes or overwrites the setup's file as another program might do, and then saves.
    void disturbFile() {
        if (!current.isEditable()) return;
        const String path = current.get()->getFilePath();
        // A setup without a file has nothing to disturb, so it is saved first and may be disturbed
        // by a later step.
        if (path.empty() || !quor::pathExists(path)) return saveAndReopen();
        const std::filesystem::path file = quor::toSystemPath(path);
        const size_t choice = pick(4);
        note("another program " +
             std::string(choice == 0   ? "renames"
                         : choice == 1 ? "removes"
                         : choice == 2 ? "cuts"
                                       : "replaces") +
             " the file, save");
        if (choice == 0)
            std::filesystem::rename(file, filesOfUser() / file.filename());
        else if (choice == 1)
            std::filesystem::remove(file);
        else if (choice == 2)
            std::filesystem::resize_file(file, std::filesystem::file_size(file) / 2);
        else
            ::Setup::createNew(current.get()->getDisplayType().id)->saveCopy(path);
        window->updateActions();
        // The save runs in its own `doAndAnswer`, as the program may ask what to do about the
        // changed file.
        doAndAnswer([&] { window->parts().actions.find("fileSave")->trigger(); });
        // If the setup counts as saved under the same path, a file that was renamed or removed has
        // to exist again.
        if (current.get() && !current.get()->isModified() && current.get()->getFilePath() == path &&
            choice < 2)
            EXPECT_TRUE(quor::pathExists(path)) << told();
    }

    /// Imports a CAN database. Mostly it contains signals that the setup has or had.
    void importDatabase() {
        if (!current.isEditable()) return;
        // In one of three cases the CAN port is cleared first, so that the import meets signals
        // that the setup had before.
        if (pick(3) == 0 && pages().selectPageByName("can")) {
            runPosted();
            auto* const clear = dynamic_cast<qwx::ButtonBase*>(
                wxWindow::FindWindowByName(wxS("CanReceiveTab/clearButton"), window));
            // The button may be missing, disabled or covered for the present display type, and is
            // pressed only as a user could.
            if (clear && clear->IsEnabled() && clear->IsShownOnScreen()) {
                note("clear the CAN port");
                clear->press();
            }
        }
        // Few different names are used, motor0.dbc to motor3.dbc, so the same database often comes
        // again within a walk.
        const std::string name = "motor" + std::to_string(pick(4)) + ".dbc";
        note("open " + name);
        window->parts().openers.open(quor::fromSystemPath(filesOfUser() / name));
        runPosted();
        endOpenDialog();
    }

    /// Ends a dialog that isn't modal.
    void endOpenDialog() {
        std::vector<qwx::Dialog*> dialogs;
        for (wxWindow* const top : openWindows())
            if (auto* const dialog = dynamic_cast<qwx::Dialog*>(top); dialog && !dialog->IsModal())
                dialogs.push_back(dialog);
        if (dialogs.empty()) return;
        qwx::Dialog& dialog = *dialogs.back();
        // Of six equal chances, three accept the dialog, one cancels it, and one each presses
        // Enter or Escape, which take the way through the keyboard.
        const size_t choice = pick(6);
        note(std::string(choice < 3 ? "accept" : choice < 4 ? "cancel" : "key in") + describe(dialog));
        if (choice < 3) return dialog.accept();
        if (choice < 4) return dialog.cancel();
        dialog.SetFocus();
        press(choice < 5 ? WXK_RETURN : WXK_ESCAPE);
    }

    /// Presses a button of the page, and changes the setup under the window that it may open.
    void changeUnderWindow() {
        if (!pages().currentPage()) return;
        std::vector<wxWindow*> openers;
        findOpeners(*pages().currentPage(), openers);
        std::erase_if(openers, [](wxWindow* each) { return !dynamic_cast<qwx::ButtonBase*>(each); });
        if (openers.empty()) return;
        wxWindow& opener = *openers[pick(openers.size())];
        note("press" + describe(opener));
        static_cast<qwx::ButtonBase&>(opener).press();
        runPosted();
        // The window that the button opened now shows data that changes below it, in half of the
        // cases by undo or redo and otherwise by a deletion.
        if (pick(2)) return travel();
        note("  delete what is selected");
        // The focus goes back to the main window, so that the command deletes what is selected
        // there and not in the new window.
        window->SetFocus();
        window->updateActions();
        if (pages().currentPage()) deleteSelected();
    }

    /// Attaches or removes displays. Other tests would find them, so this is only done if VARNETH_WALKS is
    /// set.
    void changeDisplays() {
        if (!std::getenv("VARNETH_WALKS")) return;
        // JW6 is listed twice, so two of three displays are of this model and two equal ones often
        // meet.
        constexpr const char* models[] = {"JW6", "WZN700", "JW6"};
        // At most two displays are connected at a time. With two, this step disconnects one.
        if (displays.size() < 2 && pick(3)) {
            const char* const model = models[pick(std::size(models))];
            note(std::string("connect a ") + model);
            const auto record = Display::SimulatedDisplay::recordOf(model, 9000 + uint32_t(pick(1000)));
            displays.push_back(std::make_unique<Display::SimulatedDisplay>(record, quor::discoveryPort));
        } else if (!displays.empty()) {
            note("disconnect a display");
            // The list owns the simulated displays, so erasing one ends it, as pulling the cable
            // would.
            displays.erase(displays.begin() + int(pick(displays.size())));
        }
        window->parts().devices.deviceModel().refresh();
    }

    /// Opens, hides or closes a tool window, or drags it by its caption to a random place.
    void dockSomewhere() {
        MainDockPanel& area = window->parts().area;
        std::vector<DockedWindow*> docked;
        // A lambda can't call itself by name, so the search through the nested components goes
        // through a `std::function`.
        const std::function<void(DockComponent&)> find = [&](DockComponent& component) {
            if (DockedWindow* const each = component.asDockedWindow(); each && each->panelWindow())
                docked.push_back(each);
            for (DockComponent* const child : component.children()) find(*child);
        };
        if (area.content()) find(*area.content());
        constexpr const char* openers[] = {"undoHistory", "setupCheck", "properties"};
        // Without a tool window there is nothing to move, so one is opened. In a quarter of the
        // other cases another one is opened or closed as well.
        if (docked.empty() || pick(4) == 0) {
            const char* const key = openers[pick(std::size(openers))];
            note(std::string("tool window ") + key);
            if (qwx::Action* const action = window->parts().actions.find(key)) action->trigger();
            return;
        }
        DockedWindow& chosen = *docked[pick(docked.size())];
        const std::string name = " tool window " + chosen.title().toUtf8();
        const size_t choice = pick(6);
        if (choice == 0) {
            note("close" + name);
            chosen.closeActive();
        } else if (choice == 1 || !chosen.panelWindow()->IsShownOnScreen()) {
            note("hide or pin" + name);
            chosen.setAutoHide(chosen.isDocked());
        } else {
            wxWindow& holder = *chosen.panelWindow();
            const wxRect room = area.GetScreenRect();
            const wxPoint goal = room.GetPosition() + wxPoint(int(pick(room.width)), int(pick(room.height)));
            note("drag" + name + " to " + std::to_string(goal.x) + ", " + std::to_string(goal.y));
            // The button stays pressed from here on, as the places for docking are windows that
            // appear only during a drag.
            holdMouse(holder, {60, 8}, holder.ScreenToClient(goal));
            std::vector<wxWindow*> sites;
            for (wxWindow* const top : openWindows())
                if (dynamic_cast<DockSite*>(top)) sites.push_back(top);
            // In four of five cases the pointer moves on to one of these places. Otherwise the
            // tool window is dropped wherever the pointer is.
            if (!sites.empty() && pick(5)) {
                note("  to site");
                moveMouse(*sites[pick(sites.size())], {10, 10});
            }
            // Escape comes while the button is still down, which is how a user gives up a drag.
            if (pick(8) == 0) press(WXK_ESCAPE);
            // The button has to be released on each way through this branch, as it would otherwise
            // stay pressed for the following steps.
            releaseMouse();
        }
    }

    void travel() {
        quor::CommandHistory& history = *current.history();
        const int last = history.rowCount() - 1;
        // The move is between 4 steps back and 2 forward, so undo prevails. From step 3 of 10 it
        // leads to a step from 0, limited from -1, up to 5. The conversion to int comes first, as
        // an unsigned position would wrap below 0.
        const int target = std::clamp(int(history.position()) + int(pick(7)) - 4, 0, last);
        note("to step " + std::to_string(target) + " of " + std::to_string(last));
        history.moveTo(target);
    }

    void actIn(wxWindow& top) {
        std::vector<wxWindow*> targets;
        findTargets(top, targets);
        if (targets.empty()) return;
        wxWindow& target = *targets[pick(targets.size())];
        const int height = target.GetSize().y; // most tables have rows only at their top
        const wxPoint place(int(pick(target.GetSize().x)),
                            int(pick(pick(3) ? std::min(height, 120) : height)));
        const std::string where =
            describe(target) + " at " + std::to_string(place.x) + ", " + std::to_string(place.y);
        // Of 100 actions, 45 are clicks, 10 type a number, 10 are double clicks, 7 right clicks, 3
        // drags and 3 turns of the wheel. The other 22 press keys.
        const size_t choice = pick(100);
        if (choice < 45) {
            note("click" + where);
            click(target, place);
        } else if (choice < 55) {
            // Half of the numbers have one digit and the others up to five, so values within and
            // beyond the usual ranges occur.
            const std::string text = std::to_string(pick(pick(2) ? 10 : 100000));
            note("type " + text + " into" + where);
            clickTimes(pick(2) ? 2 : 1, target, place);
            typeOver(text);
            interruptTyping();
        } else if (choice < 65) {
            note("double click" + where);
            clickTimes(2, target, place);
        } else if (choice < 72) {
            note("right click" + where);
            click(target, place, wxMOUSE_BTN_RIGHT);
        } else if (choice < 75) {
            note("drag" + where);
            wxWindow* goal = &target;
            if (pick(3) == 0) {
                std::vector<wxWindow*> goals;
                // In a third of the drags the goal is any control of any open window, so that
                // things are also dropped where they don't belong.
                for (wxWindow* const each : openWindows()) findTargets(*each, goals);
                if (!goals.empty()) goal = goals[pick(goals.size())];
                note("  to" + describe(*goal));
            }
            const wxPoint to(int(pick(goal->GetSize().x)), int(pick(goal->GetSize().y)));
            dragAndDrop(target, place, *goal, to);
            gdk_display_sync(gdk_display_get_default()); // the drop may close the dialog
            // Events of the drop that are still waiting would otherwise reach the next step,
            // perhaps for a window that is gone.
            EXPECT_TRUE(runUntil([] { return !gdk_events_pending(); }));
        } else if (choice < 78) {
            note("wheel" + where);
            turnWheel(target, pick(2) ? 2 : -3);
        } else {
            pressKeys();
        }
    }

    /// Interrupts the typing of a text, which must neither get the next input nor be lost.
    void interruptTyping() {
        constexpr std::pair<int, int> keys[] = {
            {WXK_RETURN, wxMOD_NONE}, {WXK_RETURN, wxMOD_NONE}, {WXK_TAB, wxMOD_NONE},
            {WXK_TAB, wxMOD_SHIFT},   {WXK_ESCAPE, wxMOD_NONE}, {'S', wxMOD_CONTROL},
            {'Z', wxMOD_CONTROL},     {'Y', wxMOD_CONTROL},     {'D', wxMOD_CONTROL},
        };
        // There are 9 keys and 5 more choices. Numbers 0 to 8 press a key, 9 opens a file, 10
        // opens a menu, 11 changes the units, and 12 and 13 leave the text as it is.
        const size_t choice = pick(std::size(keys) + 5);
        if (choice < std::size(keys)) {
            const auto [key, modifiers] = keys[choice];
            note("  key " + std::to_string(key) + " with " + std::to_string(modifiers));
            press(key, modifiers);
        } else if (choice == std::size(keys)) {
            openByOtherProgram();
        } else if (choice == std::size(keys) + 1) {
            openMainMenu();
        } else if (choice == std::size(keys) + 2) {
            changeUnits();
        } // otherwise the next step takes the focus away
    }

    void openByOtherProgram() {
        if (!current.get()) return;
        const String path = withFileExtension(*current.get(), quor::appendPath(userFolder(), "other"));
        // The file is created at its first use and stays for later walks with the same extension.
        if (!quor::pathExists(path)) ::Setup::createNew(current.get()->getDisplayType().id)->saveAs(path);
        note("  another program opens " + path.toUtf8());
        window->Raise();
        window->parts().openers.open(path);
    }

    void openMainMenu() {
        constexpr char letters[] = {'F', 'E', 'S', 'V'};
        const char letter = letters[pick(std::size(letters))];
        note(std::string("  menu ") + letter);
        press(letter, wxMOD_ALT);
        // Keys pressed over an open menu must not reach the text field below it. If the menu stays
        // open after Delete, `answer` closes it.
        press(pick(2) ? WXK_DELETE : WXK_ESCAPE);
    }

    void clickTimes(int count, wxWindow& target, wxPoint place) {
        // The first click may close the window.
        for (const wxWeakRef<wxWindow> stays(&target); count > 0 && stays; --count) click(target, place);
    }

    /// Holds a key down until the display server repeats it.
    void holdKey() {
        constexpr unsigned keys[] = {GDK_KEY_Down, GDK_KEY_Up,     GDK_KEY_Left,      GDK_KEY_Right,
                                     GDK_KEY_Tab,  GDK_KEY_Delete, GDK_KEY_BackSpace, GDK_KEY_Page_Down,
                                     GDK_KEY_7,    GDK_KEY_plus,   GDK_KEY_minus};
        const unsigned key = keys[pick(std::size(keys))];
        note("hold key " + std::to_string(key));
        {
            // The key is released at the end of this block, before Shift is pressed, so the
            // repeats have stopped by then.
            const HeldKey held(key);
            const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(1);
            EXPECT_TRUE(runUntil([&] { return std::chrono::steady_clock::now() > end; }));
        }
        press(WXK_SHIFT); // when this key has been handled, all events before it have been, too
    }

    void pressKeys() {
        // Enter is listed twice, so it comes twice as often as any other key here.
        constexpr int keys[] = {WXK_RETURN, WXK_RETURN, WXK_TAB, WXK_ESCAPE, WXK_DELETE, WXK_DOWN,
                                WXK_UP,     WXK_RIGHT,  WXK_F2,  '1',        '0',        '7',
                                'a',        'z',        '-',     '.',        ' ',        WXK_WINDOWS_MENU};
        constexpr const char* texts[] = {"Oil", "Channel 1", "$1 * $2", "-0.5", "1e9", "0x7F", "(", "   "};
        // The choices are made one after the other: one in 12 holds a key, one in 6 of the rest
        // types a text, and one in 5 of what remains is a shortcut. All others press one to three
        // single keys.
        if (pick(12) == 0) return holdKey();
        if (pick(6) == 0) {
            const char* const text = texts[pick(std::size(texts))];
            note(std::string("type ") + text);
            return type(text);
        }
        constexpr int shortcuts[] = {'A', 'C', 'V', 'X', 'Z', 'Y', 'D'};
        if (pick(5) == 0) {
            const int key = shortcuts[pick(std::size(shortcuts))];
            note(std::string("Ctrl+") + char(key));
            return press(key, wxMOD_CONTROL);
        }
        for (size_t count = 1 + pick(3); count > 0; --count) {
            const int key = keys[pick(std::size(keys))];
            note("key " + std::to_string(key));
            press(key);
        }
    }

    /// Expects the setup to have the same contents whenever its history is in the same state.
    void check() {
        // Another setup, or none, has taken the place of the last one. All that was remembered
        // belongs to the old setup and is dropped, and the listener is added to the new history.
        if (current.get() != checked.lock()) {
            checked = current.get();
            forgetContents();
            savedHash.reset();
            // A history with one row has no steps yet, so only then do the present contents belong
            // to the start.
            if (current.isEditable() && current.history()->rowCount() == 1) contentsAtStart = savedContents();
            if (current.get()) references.remember(*current.get());
            if (current.get()) current.history()->addListener(this);
            // A converted setup has no file yet, so it is modified from the start.
            isModifiedAtStart = current.get() && current.get()->isModified();
        }
        if (!current.get()) return;
        const uint64_t hash = treeHash(*current.get());
        // `emplace` keeps the hash that was stored first for a stamp. After an edit and an undo
        // the old stamp comes back, and the contents have to give the old hash again.
        const auto known = hashes.emplace(current.history()->currentStamp(), hash).first;
        EXPECT_EQ(known->second, hash) << "The contents change without a step" << told();
        // Undo and redo put new objects in the place of old ones, so the references are recorded
        // anew. After any other step they have to lead to the same items as before.
        if (std::exchange(hasMoved, false)) {
            note("  which undid or redid steps");
            references.remember(*current.get());
        } else {
            EXPECT_TRUE(references.look(*current.get())) << told();
        }
        // A macro that is still open would swallow the following edits into one step.
        EXPECT_FALSE(current.history()->isMacroOpen()) << told();
    }
    /// Notes each move in the history. Undo and redo replace removed items by new ones, even if the same step
    /// of the walk also edits.
    void notifyScopeBegun() override { hasMoved = true; }
    void notifyScopeEnded() override {}
    // Hashes and contents are dropped together, as both hold only for one setup with one file
    // name.
    void forgetContents() {
        hashes.clear();
        contentsAtStart.clear();
    }
    void checkFile() {
        if (current.get()) EXPECT_TRUE(reopensUnmodified(*current.get())) << told();
        expectSameIssues();
    }

    bool opensAll = false;
    bool cancelsAll = false;
    std::set<std::string> cut;
    std::set<std::string> opened;   ///< the controls that `openAll` and `editAll` have used
    std::vector<wxWindow*> visited; ///< the windows that `openAll` is working on
    unsigned seed = 0;
    std::mt19937 random;
    std::deque<std::string> trail;
    Obstacles obstacles;
    int answered = 0;   ///< the number of the obstacle that is being answered
    int fileDialog = 0; ///< the number of the dialog in which a file was chosen last
    wxStopWatch sinceFile;
    // The reference is weak, as this fixture itself must not keep a closed setup in memory, which
    // `closeSetup` would report.
    std::weak_ptr<::Setup> checked;
    bool hasMoved = false;       ///< true if undo or redo was used since the last check
    std::string contentsAtStart; ///< empty while they aren't known
    std::vector<std::unique_ptr<Display::SimulatedDisplay>> displays;
    std::optional<uint64_t> savedHash;     ///< the hash of the file's contents, if known
    std::optional<bool> isModifiedAtStart; ///< empty while it isn't known
    std::map<uint64_t, uint64_t> hashes;   // by the history's stamps
    ReferenceWatch references;
};

} // namespace

TEST_F(WindowWalks, EveryPageOfEveryDisplayTypeShowsWithoutAChange) {
    std::vector<uint16_t> types;
    // The table may have several entries with the same number. Each number is tested once, in the
    // table's order.
    for (const DisplayTypeTableEntry& type : displayTypeTable())
        if (std::ranges::find(types, type.id) == types.end()) types.push_back(type.id);
    for (const uint16_t type : types) {
        begin(type, type);
        visitAllPages();
        // One row means no steps, so showing the pages has edited nothing, not even in a way that
        // could be undone.
        EXPECT_EQ(current.history()->rowCount(), 1);
        if (HasFailure()) return;
    }
    expectRoom();
}

TEST_F(WindowWalks, ADialogOpensAgainAfterALateNoteThatItWasShown) {
    window->parts().actions.find("trackDB")->trigger();
    wxWindow* const dialog = wxWindow::FindWindowByName(wxS("TrackDbDialog"));
    dialog->Close();
    dialog->wxWindowBase::Show(); // the toolkit does this, too
    // The base class only sets the toolkit's note that the dialog is shown, while its widget is
    // still hidden. This call must not trust the note and has to show the widget.
    dialog->Show();
    EXPECT_TRUE(runUntil([&] { return gtk_widget_get_visible(dialog->GetHandle()); }));
}

TEST_F(WindowWalks, EachPageAndToolWindowOutlivesTheSetup) {
    for (const uint16_t type : {DISPLAY_JW34, DISPLAY_KLX_JW7}) {
        begin(type, type);
        for (const ConfigurePage& page : configurePages()) {
            if (!window->parts().pages.isOffered(page.key)) continue;
            // The tool windows are opened for each page, as replacing the setup may have closed
            // them in the round before.
            openToolWindows();
            showPage(page.key);
            replaceSetup();
            if (HasFailure()) return;
        }
    }
}

TEST_F(WindowWalks, EveryDialogAndDropDownOpens) {
    begin(DISPLAY_JW6, 1);
    addChannels();
    // The commands run first and switch on `opensAll`, so the dialogs of the pages are gone
    // through in the same way afterwards.
    openAllCommands();
    for (const ConfigurePage& page : configurePages()) {
        if (!window->parts().pages.isOffered(page.key)) continue;
        showPage(page.key);
        openAll(*window->parts().pages.currentPage());
        if (std::string(page.key) != "setup") continue;
        for (const SetupTabPage& each : setupTabPages()) {
            showSetupPage(each.key);
            openAll(*window->parts().pages.currentPage());
        }
    }
    expectRoom();
}

TEST_F(WindowWalks, EveryEditorOpensItsDialogsAndDropDowns) {
    begin(DISPLAY_JW6, 1);
    current.set(createTestSetup(DISPLAY_JW6));
    // Collects all channels, and one item of each other kind.
    std::map<std::pair<uint16_t, size_t>, quor::RCPtr<SetupItem>> kinds;
    SetupItemWalker().walk(current.get()->getRoot(), [&](const auto& item) {
        const size_t gauge = item->template getValueOr<uint16_t>(VID_GAUGE, 0);
        // Each output gets the present size of the map as its second number. The map grows with
        // each output added, so no two share a key and all are kept. Other items are kept once for
        // each type and gauge.
        kinds.emplace(std::pair(item->getTid(), item->getTid() == TID_OUTPUT ? kinds.size() : gauge), item);
    });
    for (const auto& [kind, item] : kinds) {
        // A dialog opened for an earlier item may have removed this one, so it is checked before
        // it is shown.
        if (!item->isValid() || !window->showNode(item)) continue;
        doAndAnswer([] {});
        openAll(*window->parts().pages.currentPage());
        if (HasFailure()) return;
    }
    expectRoom();
}

TEST_F(WindowWalks, EveryControlEditsInOneStepThatTellsIt) {
    begin(DISPLAY_JW6, 1);
    const std::shared_ptr<::Setup> setup = createTestSetup(DISPLAY_JW6);
    current.set(setup);
    for (const ConfigurePage& page : configurePages()) {
        if (!window->parts().pages.isOffered(page.key) || HasFailure()) continue;
        showPage(page.key);
        editAll(*window->parts().pages.currentPage());
        if (std::string(page.key) != "setup") continue;
        for (const SetupTabPage& each : setupTabPages()) {
            showSetupPage(each.key);
            editAll(*window->parts().pages.currentPage());
        }
    }
    // Collects the place of one item of each kind, as undo replaces items but not their places.
    std::map<std::pair<uint16_t, uint16_t>, ItemPath> places;
    SetupItemWalker().walk(setup->getRoot(), [&](const auto& item) {
        // One item is kept for each pair of its own type and the type that its sensor refers to,
        // as the editor may differ with the sensor.
        places.emplace(std::pair(item->getTid(), getReferenceTid(*item, RID_SENSOR)),
                       ItemPath(item->storeItem()));
    });
    for (const auto& [kind, place] : places) {
        // The item is looked up by its place just before its use, as undoing the edits of the last
        // editor may have replaced it.
        const auto item = setup->getItemOfHandle(place.find(setup->getRoot()->storeItem()));
        if (HasFailure() || !window->showNode(item)) continue;
        doAndAnswer([] {});
        editAll(*window->parts().pages.currentPage());
    }
}

TEST_F(WindowWalks, EveryPageFitsALaptop) {
    const wxSize screens[] = {{1280, 720}, {1366, 768}, {1600, 1000}, {1920, 1080}};
    // A maximized window keeps the size of the screen, so it has to be restored before it gets the
    // sizes below.
    window->Maximize(false);
    for (const uint16_t type : {DISPLAY_JW6, DISPLAY_KLX_JW7}) {
        begin(type, type);
        current.set(createTestSetup(type));
        for (const wxSize screen : screens) {
            // The 30 pixels are left for the desktop's own bar, so the smallest window is 1280 by
            // 690.
            window->SetSize(screen - wxSize(0, 30));
            // The window gets its size later, from the desktop. The status bar shows when that is
            // done: for 1280 it has to be wider than 1270.
            EXPECT_TRUE(runUntil([&] { return window->GetStatusBar()->GetSize().x + 10 > screen.x; }));
            visitAllPages();
        }
        openToolWindows();
        // A copy of the list is used, as `look` handles events that may open or close windows.
        const std::vector<wxWindow*> tops(wxTopLevelWindows.begin(), wxTopLevelWindows.end());
        for (wxWindow* const top : tops)
            if (top != frame && top->IsShown() && gtk_widget_get_mapped(top->GetHandle())) look(*top);
    }
    expectRoom();
}

// VARNETH_WALKS sets the number of walks, and VARNETH_WALK_TRACE prints each step.
TEST_F(WindowWalks, UndoneToTheStartTheSetupIsAsItWas) {
    const char* const asked = std::getenv("VARNETH_WALKS");
    const char* const first = std::getenv("VARNETH_WALK_SEED");
    const auto types = selectableDisplayTypes();
    for (int each = 0; each < (asked ? std::atoi(asked) : 2) && !HasFailure(); ++each) {
        // The seeds count up from the first, so a failure with seed 7 can be repeated alone with
        // VARNETH_WALK_SEED=7 and VARNETH_WALKS=1.
        const unsigned seed = unsigned(first ? std::atoi(first) : 1) + each;
        // Every eighth seed takes DISPLAY_KLX_JW7, and the others go through the selectable types
        // in turn.
        begin(seed % 8 ? types[seed % types.size()] : DISPLAY_KLX_JW7, seed);
        // Odd seeds start with a full setup from a file, and even ones with an almost empty one
        // that has never been saved.
        if (seed % 2)
            EXPECT_TRUE(openTestSetup());
        else
            addChannels();
        walk(asked ? 200 : 60);
        // The order matters: one controlled edit and the list of problems are checked in the state
        // that the walk has left, then the history is gone through, and only then is the setup
        // closed.
        editOnce();
        expectSameIssues();
        undoToStart();
        closeSetup();
    }
}
