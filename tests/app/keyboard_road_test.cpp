/*
 * Drives the main window and its dialogs by simulated key presses and checks that work can be done
 * without a mouse. The fixture offers steps such as reaching a control by Tab, choosing a page or
 * a table row, and adding a channel, and the tests chain them into longer tasks. Menus and modal
 * dialogs block the key press that opens them, so what is to happen inside them is handed to a
 * timer before that key is pressed. A second group of helpers walks whole rounds by Tab and checks
 * that controls are reached, in reading order and with a visible focus. Most steps start from the
 * control that has the focus, so their order matters.
 */
#include <cstring>

#include <gtk/gtk.h>
#include <wx/aui/auibar.h>
#include <wx/combo.h>
#include <wx/radiobut.h>
#include <wx/stopwatch.h>
#include <wx/timer.h>

#include "app/shell/configure_tab.h"
#include "app/shell/page_list.h"
#include "app/shell/setup_tab_pages.h"
#include "app/shell/shell.h"
#include "app/with_main_window.h"
#include "devices/device_list_ui.h"
#include "devices/dialogs/device_task_dialog.h"
#include "devices/links/simulated_display.h"
#include "exchange/command_line/test_setup.h"
#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"
#include "setup/sensors/maths_sensor.h"
#include "support/edit_checks.h"
#include "support/modal_dialog_test.h"
#include "widgets/actions/action.h"
#include "widgets/actions/help_id.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/abstract_grid.h"
#include "widgets/tabs/tab_bar.h"
#include "widgets/windows/app.h"
#include "widgets/windows/modal_dialogs.h"
#include "widgets/windows/window_nesting.h"

using quor::String;

namespace {

// Gives the names from the window up to its top-level window, with help ids in brackets, for
// messages of failed checks. Each name has a blank before it, so messages need none at their end.
// Without a window the result is empty.
std::string describe(const wxWindow* window) {
    std::string path;
    for (; window; window = window->IsTopLevel() ? nullptr : window->GetParent()) {
        path += ' ' + window->GetName().utf8_string();
        const std::string key = quor::helpIdOf(const_cast<wxWindow&>(*window));
        if (!key.empty()) path += '[' + key + ']';
    }
    return path;
}

/// Does much of docs/first-steps.md with the keyboard alone.
class KeyboardRoads : public WithMainWindow<ModalDialogTest> {
  protected:
    KeyboardRoads() {
        // Tests start with a new setup. The posted events are handled before the first key, so
        // that the window has followed the change.
        current.set(::Setup::createNew(DISPLAY_JW6));
        runPosted();
    }

    // Compares the name with the focused window and with its parents, so the name of a panel fits
    // while the focus is on a control in it. A window is known by its name, its label without the
    // mnemonic sign, its tooltip or its help id. Without a focus the answer is false.
    bool isIn(const std::string& name) const {
        for (const wxWindow* each = wxWindow::FindFocus(); each; each = each->GetParent())
            if (each->GetName().utf8_string() == name ||
                wxControl::GetLabelText(each->GetLabel()).utf8_string() == name ||
                each->GetToolTipText().utf8_string() == name ||
                quor::helpIdOf(const_cast<wxWindow&>(*each)) == name)
                return true;
        return false;
    }
    /// Presses Tab until the control with this name has the focus.
    void reach(const std::string& name) {
        // Collects the stops on the way, which show in the error where Tab went instead.
        std::string way;
        for (int tabs = 0; tabs < 60; ++tabs) {
            // Nothing is pressed if the focus is already there. To get from one control to another
            // one with the same name, a test has to press Tab itself first.
            if (isIn(name)) return;
            press(WXK_TAB);
            way += describe(wxWindow::FindFocus()) + '\n';
        }
        // An exception ends the whole test, whereas an ASSERT in a helper would only leave the
        // helper, and the following keys would go to the wrong control.
        throw std::runtime_error("Tab never leads to " + name + '\n' + way);
    }
    // Goes to the list of pages by Tab, then from its first entry downwards until the page with
    // this key is shown. A failed ASSERT leaves only this function.
    void choosePage(const char* key) {
        const auto isInList = [] {
            const wxWindow* each = wxWindow::FindFocus();
            while (each && !dynamic_cast<const PageList*>(each)) each = each->GetParent();
            return each != nullptr;
        };
        for (int tabs = 0; tabs < 120 && !isInList(); ++tabs) press(WXK_TAB);
        ASSERT_TRUE(isInList()) << describe(wxWindow::FindFocus());
        press(WXK_HOME);
        // The page is compared before each press, so a page at the top of the list needs no Down
        // at all.
        for (int page = 0; page < 15 && window->parts().pages.currentPageName() != key; ++page)
            press(WXK_DOWN);
        ASSERT_EQ(window->parts().pages.currentPageName(), key);
        runPosted();
    }

    // Leaves the focus in the editor of the new channel, where the tests go on. The name of the
    // field is a parameter because channels and logic have different editors.
    void addChannel(const char* page, const char* nameField, const char* name) {
        choosePage(page);
        reach("ChannelList/addButton");
        press(WXK_SPACE);
        runPosted();
        reach(nameField);
        typeOver(name);
        press(WXK_RETURN);
        // The channel is looked up in the setup and not on the screen, which shows that Enter has
        // stored the name.
        EXPECT_TRUE(current.get()->findChannelItem(name));
    }
    // Takes back all steps, then repeats as many, and compares the hash of the setup with the one
    // from before. It suits a setup that wasn't saved since it was made, because the state with
    // nothing left to undo must count as unmodified.
    void undoAndRedo(int leastSteps) {
        const uint64_t whole = treeHash(*current.get());
        int steps = 0;
        // The limit of 100 ends the loop if undoing never comes to an end.
        for (; current.history()->canUndo() && steps < 100; ++steps) press('Z', wxMOD_CONTROL);
        EXPECT_GE(steps, leastSteps);
        EXPECT_FALSE(current.get()->isModified());
        for (int step = 0; step < steps; ++step) press('Y', wxMOD_CONTROL);
        EXPECT_EQ(treeHash(*current.get()), whole);
    }
    // The focus may be on a window inside the grid, such as its viewport, so the parents are
    // searched too. Outside a grid the result is null.
    static const qwx::AbstractGrid* focusedGrid() {
        const wxWindow* each = wxWindow::FindFocus();
        while (each && !dynamic_cast<const qwx::AbstractGrid*>(each)) each = each->GetParent();
        return dynamic_cast<const qwx::AbstractGrid*>(each);
    }
    /// Selects the row with this text in the table that has the focus.
    void chooseRow(const char* text) {
        ASSERT_TRUE(focusedGrid());
        // Reads the first column of the first selected row, and an empty text if nothing is
        // selected. The focus must stay in the grid, as the pointer isn't checked again.
        const auto chosen = [] {
            const qwx::AbstractGrid& grid = *focusedGrid();
            return grid.selection().isEmpty() ? String() : grid.cellText(grid.selection().first().row(), 0);
        };
        // Down is the only key here, so the search runs from the selected row onwards.
        for (int row = 0; row < 200 && chosen() != String(text); ++row) press(WXK_DOWN);
        EXPECT_EQ(chosen(), String(text));
    }

    /// Calls `act` while a menu or a modal dialog is open. The `press` that opens it returns only at its end.
    void meanwhile(std::function<bool()> isOpen, std::function<void()> act) {
        // The vector holds pointers, so this reference stays valid when more watches are added.
        // The timers live as long as the fixture, because their handlers refer to them.
        wxTimer& watch = *watches.emplace_back(std::make_unique<wxTimer>());
        watch.Bind(wxEVT_TIMER, [&watch, isOpen = std::move(isOpen), act = std::move(act)](wxTimerEvent&) {
            // An event that was already waiting when the timer stopped must not start the action a
            // second time.
            if (!watch.IsRunning() || !isOpen()) return;
            // Stops before acting, since the keys in the action let events through and the timer
            // would otherwise fire again in the middle of it.
            watch.Stop();
            act();
        });
        // Looks every 20 ms. If the menu or dialog never opens, the action never runs, so the
        // tests check its effect afterwards.
        watch.Start(20);
    }
    // Has to be called before the key that opens the menu.
    void inNextMenu(std::function<void()> act) {
        meanwhile([] { return qwx::gtk::openMenuArea().has_value(); }, std::move(act));
    }
    // Compares only the beginning of the title, so an empty one fits whichever dialog is on top.
    void inNextModal(const char* title, std::function<void()> act) {
        // The title is kept as a pointer until the dialog opens, so it must live that long, as
        // string literals do. Waiting for the keyboard as well keeps the first keys from going to
        // the window behind.
        const auto isOpen = [title] {
            const auto dialogs = qwx::openModalDialogs();
            return !dialogs.empty() && String(dialogs.back()->GetTitle()).StartsWith(String(title)) &&
                   qwx::gtk::hasKeyboard(dialogs.back());
        };
        meanwhile(isOpen, std::move(act));
    }
    /// Enters a path in the next dialog. The desktop's dialog accepts no Enter while it is still looking for
    /// the file.
    void enterFile(const String& path) {
        const auto isOpen = [] {
            const auto dialogs = qwx::openModalDialogs();
            return !dialogs.empty() && qwx::gtk::hasKeyboard(dialogs.back());
        };
        meanwhile(isOpen, [this, path] {
            typeOver(path.toUtf8());
            // The dialog may be destroyed by the key press that closes it. The weak reference then
            // becomes null instead of dangling.
            const wxWeakRef<wxDialog> dialog = qwx::openModalDialogs().back();
            // The dialog counts as ended when it is destroyed, is no longer among the open modal
            // ones, or is hidden.
            const auto hasEnded = [&] {
                const auto open = qwx::openModalDialogs();
                return !dialog || std::ranges::find(open, dialog.get()) == open.end() ||
                       !gtk_widget_get_visible(dialog->GetHandle());
            };
            while (!hasEnded()) {
                // Enter is repeated after about 200 ms as long as the dialog stays. Without the
                // check in between, a further Enter could reach the window behind.
                press(WXK_RETURN);
                const wxStopWatch pause;
                EXPECT_TRUE(runUntil([&] { return hasEnded() || pause.Time() > 200; }));
            }
        });
    }
    /// Waits until a window whose title begins like this has the keyboard.
    void awaitWindow(const char* title) {
        // For windows that stay open after the key press has returned, unlike those for
        // inNextModal. An empty title fits whichever window has the keyboard.
        EXPECT_TRUE(runUntil([&] {
            const wxWindow* const focus = wxWindow::FindFocus();
            const wxWindow* const top = focus ? wxGetTopLevelParent(const_cast<wxWindow*>(focus)) : nullptr;
            return top && String(top->GetLabel()).StartsWith(String(title)) && qwx::gtk::hasKeyboard(top);
        })) << title;
    }

    // ---- Rounds by Tab

    /// Presses Tab until a control has the focus again, and returns all controls on the way.
    std::vector<wxWindow*> walkRound(bool selectsRows = false) {
        std::vector<wxWindow*> stops;
        // The first stop is the control that has the focus at the start. The walk also ends when
        // nothing has the focus, or after 150 stops.
        for (wxWindow* at = wxWindow::FindFocus(); at && stops.size() < 150; at = wxWindow::FindFocus()) {
            // Ends at the first control seen before, which needn't be the first stop. The ways A,
            // B, C, A and A, B, C, B both return A, B, C, and only the focus afterwards tells them
            // apart.
            if (std::ranges::find(stops, at) != stops.end()) break;
            stops.push_back(at);
            // Editors beside a list may be disabled until a row is selected, and Tab would pass
            // them by.
            if (selectsRows && focusedGrid() && focusedGrid()->selection().isEmpty()) {
                press(WXK_HOME);
                runPosted();
            }
            press(WXK_TAB);
        }
        return stops;
    }
    // Tells whether Tab should stop at this window. Of nested controls only the innermost counts,
    // so a combo box with a text field inside is represented by that field.
    static bool isStop(const wxWindow& window) {
        if (dynamic_cast<const wxAuiToolBar*>(window.GetParent())) return false; // Tab doesn't reach tools
        // Panels without controls aren't counted, though they accept the focus.
        const bool isControl =
            dynamic_cast<const wxControl*>(&window) || window.GetName() == wxS("gridViewport");
        if (!isControl || !window.IsShownOnScreen() || !window.IsEnabled() ||
            !window.AcceptsFocusFromKeyboard())
            return false;
        return std::ranges::none_of(window.GetChildren(),
                                    [](const wxWindow* child) { return hasStop(*child); });
    }
    // Calls isStop, which calls this function for the children, so the two go down the tree
    // together. Top-level windows are left out, because a dialog can be the child of a window
    // without being part of its round.
    static bool hasStop(const wxWindow& window) {
        return !window.IsTopLevel() &&
               (isStop(window) || std::ranges::any_of(window.GetChildren(),
                                                      [](const wxWindow* child) { return hasStop(*child); }));
    }
    // Collects in the order of the children, which may differ from the order of Tab. The result
    // therefore only tells which controls are wanted.
    static void findStops(wxWindow& window, std::vector<wxWindow*>& found) {
        if (isStop(window)) found.push_back(&window);
        for (wxWindow* const child : window.GetChildren())
            if (!child->IsTopLevel()) findStops(*child, found);
    }
    /// True if the step goes up in a column, or back in a row.
    static bool isBackwards(const wxRect& from, const wxRect& to) {
        // A step from x 100 to x 10 between controls 80 wide at about the same height shares the
        // row but not the column, so it goes backwards. A step down to the left shares neither and
        // is allowed, like the start of a new line. Controls that overlap in both directions are
        // never backwards.
        const bool sharesColumn = from.x <= to.GetRight() && to.x <= from.GetRight();
        const bool sharesRow = from.y <= to.GetBottom() && to.y <= from.GetBottom();
        return sharesRow ? !sharesColumn && to.x < from.x : sharesColumn && to.y < from.y;
    }
    // Excludes stops outside the page, such as the list of pages, whose place says nothing about
    // the order within it.
    static bool isShownIn(const wxWindow& page, wxWindow* window) {
        return page.IsDescendant(window) && window->IsShownOnScreen();
    }
    // Checks three things: Tab comes back to where it started, it reaches the controls of the
    // page, and it moves in reading order. A control must have the focus when this is called,
    // since the first stop is compared.
    void expectWholeRound(wxWindow& page, const std::string& name) {
        walkRound(true); // selects rows first, so that the editors beside the lists are in use
        const std::vector<wxWindow*> stops = walkRound();
        // If Tab circles among some later controls, the walk ends on one of them and not on the
        // first stop.
        EXPECT_EQ(wxWindow::FindFocus(), stops.front()) << name << " traps Tab at" << describe(stops.back());
        std::vector<wxWindow*> wanted;
        // Searched after the walks, so that controls which a selected row has enabled are wanted
        // too.
        findStops(page, wanted);
        for (const wxWindow* const each : wanted) {
            // The focus may be on a part of the wanted control or on a window around it, so both
            // directions count.
            const auto isHere = [&](const wxWindow* stop) {
                return qwx::isInside(stop, each) || qwx::isInside(each, stop);
            };
            // Tab stops at one radio button of a group and the arrow keys lead to the others, so
            // they aren't expected as stops.
            const bool isReached =
                dynamic_cast<const wxRadioButton*>(each) || std::ranges::any_of(stops, isHere);
            EXPECT_TRUE(isReached) << name << ": Tab never leads to" << describe(each);
        }
        settle(); // controls have their new places only after they are drawn
        // Compares neighbouring stops only. The step from the last one to the first is left out,
        // because it has to go back.
        for (size_t stop = 1; stop < stops.size(); ++stop)
            if (isShownIn(page, stops[stop - 1]) && isShownIn(page, stops[stop]))
                EXPECT_FALSE(isBackwards(stops[stop - 1]->GetScreenRect(), stops[stop]->GetScreenRect()))
                    << name << ": backwards from" << describe(stops[stop - 1]) << "\n to"
                    << describe(stops[stop]);
    }
    // Takes a picture of each control with the focus and another one just after Tab has left it.
    // If both are the same, the user can't see where the focus is.
    void expectSeenFocus(const std::string& name) {
        if (qwx::isDarkTheme()) walkRound(true);
        const wxWindow* const start = wxWindow::FindFocus();
        int steps = 0;
        do {
            settle(); // a form may scroll to the control
            // Kept across the key press, because the second picture must show the control that was
            // left and not the new one.
            wxWindow* const at = wxWindow::FindFocus();
            const wxImage focused = picture(*at);
            press(WXK_TAB);
            const wxImage left = picture(*at);
            // The sizes are compared first, so that memcmp reads two buffers of equal length, with
            // three bytes for each pixel.
            EXPECT_TRUE(focused.GetSize() != left.GetSize() ||
                        std::memcmp(focused.GetData(), left.GetData(),
                                    size_t(left.GetWidth()) * size_t(left.GetHeight()) * 3) != 0)
                << name << ": nobody sees that the focus is on" << describe(at);
        } while (wxWindow::FindFocus() != start && ++steps < 150);
    }
    // Calls the action for the pages that the current display has, and on the setup page also for
    // its inner pages. That page is therefore visited once by itself and again for each inner
    // page, with names that end in "setup" and, for example, "setup/general".
    void forEachPage(const std::function<void(wxWindow& page, const std::string& name)>& act) {
        ConfigureTab& pages = window->parts().pages;
        for (const ConfigurePage& page : configurePages()) {
            // A page that can't be selected for this display is skipped without a failure.
            if (!pages.selectPageByName(page.key)) continue;
            runPosted();
            // The action measures and pictures controls, so the page has to be laid out and drawn
            // by now.
            settle();
            const std::string name = current.get()->getDisplayType().name + (" " + std::string(page.key));
            act(*pages.currentPage(), name);
            if (std::string(page.key) != "setup") continue;
            for (const SetupTabPage& each : setupTabPages()) {
                if (!pages.currentPage()->selectPageByName(each.key)) continue;
                runPosted();
                settle();
                act(*pages.currentPage(), name + "/" + each.key);
            }
        }
    }

    // Owns the timers from meanwhile until the test is over, including those that have stopped.
    std::vector<std::unique_ptr<wxTimer>> watches;
};

} // namespace

// Imports a database, builds a maths and a logic channel on its signals, adds to the design, and
// saves. Later parts depend on earlier ones: both channels take DI_motorRPM from the import.
TEST_F(KeyboardRoads, LeadFromAnEmptySetupToASavedOne) {
    window->parts().pages.selectPageByName("screens");
    press(WXK_TAB); // leaves the tiles
    reach("ScreenLibraryPanel/itemGrid");

    const String database = quor::appendPath(userFolder(), "motor.dbc");
    // A small database with two signals, written here so that the expected names and units are
    // known.
    quor::writeFileBytes(database, R"(BO_ 264 Motor: 8 Drive
 SG_ DI_torqueMotor : 16|13@1- (0.25,0) [-750|750] "Nm" Display
 SG_ DI_motorRPM : 32|16@1- (1,0) [-17000|17000] "RPM" Display
)");
    choosePage("can");
    reach("CanReceiveTab/importDropButton");
    // The action for the menu is set before Space opens it, and within it the path is prepared
    // before Enter opens the file dialog.
    inNextMenu([&] {
        enterFile(database);
        press(WXK_HOME);
        press(WXK_RETURN);
    });
    press(WXK_SPACE);
    awaitWindow("Import CAN");
    press(WXK_RETURN);
    // The channel may appear some time after Enter, so the test waits for it and doesn't check at
    // once.
    EXPECT_TRUE(runUntil([&] { return current.get()->findChannelItem("DI_motorRPM") != nullptr; }));
    awaitWindow("");

    addChannel("channels", "ChannelEditor/channelName", "Motor Power");
    reach("ChannelEditor/channelType");
    // The types are gone through with Right until the focus is on the wanted one, so their order
    // may change without breaking the test.
    for (int kinds = 0; kinds < 20 && !isIn("ChannelType/math"); ++kinds) press(WXK_RIGHT);
    runPosted();
    reach("ChannelEditorPageMath/code");
    type("$1 * $2 / 9549");
    // Ctrl+Tab is the way out of the code field here, not Tab alone.
    press(WXK_TAB, wxMOD_CONTROL);
    reach("ChannelEditorPageMath/apply");
    press(WXK_SPACE);
    runPosted();
    // The script refers to $1 and $2, so two input fields are filled, in this order.
    for (const char* const input : {"DI_torqueMotor", "DI_motorRPM"}) {
        reach("text");
        type(input);
        press(WXK_RETURN);
        // Leaves the field that was just filled. Otherwise reach would find the focus on a "text"
        // already, and the second name would go into the first field.
        press(WXK_TAB);
    }
    auto& channels = current.get()->part<UnifiedChannelModel>();
    EXPECT_EQ(getMathScript(channels.findByName("Motor Power")->sensorItem().get()), "$1 * $2 / 9549");
    keepPicture(*window, "keyboard_road_maths");

    addChannel("logic", "LogicEditor/channelName", "Overspeed");
    reach("LogicEditorPageChannel/conditionGrid");
    press(WXK_F2);
    type("DI_motorRPM");
    press(WXK_TAB);
    // Two steps down in the list of operators lead to ">", as the text of the row shows below.
    press(WXK_DOWN);
    press(WXK_DOWN);
    press(WXK_TAB);
    typeOver("12000");
    press(WXK_RETURN);
    keepPicture(*window, "keyboard_road_logic");
    ASSERT_TRUE(focusedGrid());
    std::string condition;
    // A blank follows each cell, which is why the expected text ends with one.
    for (const int column : {0, 1, 2}) condition += focusedGrid()->cellText(0, column).toUtf8() + ' ';
    EXPECT_EQ(condition, "DI_motorRPM [rpm] > 12000 rpm ");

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

    // Comes before the save, because undoAndRedo expects an unmodified setup once all is undone.
    undoAndRedo(8);

    // The name has no extension. The last check shows that saving adds the one that fits the
    // setup.
    const String path = quor::appendPath(userFolder(), "road");
    enterFile(path);
    press('S', wxMOD_CONTROL);
    EXPECT_TRUE(runUntil([&] { return !current.get()->isModified(); }));
    EXPECT_EQ(current.get()->getFilePath(), withFileExtension(*current.get(), path));
}

// Uses two channels in other parts of the setup: a light rule, an effect on a page of events, a
// transmitted message and a logging rate. Both are added first, because the dialogs only let
// existing names be chosen by typing.
TEST_F(KeyboardRoads, LeadToLightsEffectsMessagesAndRates) {
    addChannel("logic", "LogicEditor/channelName", "Overspeed");
    addChannel("channels", "ChannelEditor/channelName", "Motor Power");

    choosePage("setup");
    // Leads from the list of pages into the setup page, where the table of inner pages has to have
    // the focus for chooseRow.
    for (int tabs = 0; tabs < 20 && !isIn("SetupTab"); ++tabs) press(WXK_TAB);
    chooseRow("LEDs");
    reach("LEDRulesSetup/add_rule");
    inNextModal("", [&] {
        typeOver("Overspeed");
        press(WXK_RETURN);
    });
    press(WXK_SPACE);
    awaitWindow("Edit Rule");
    // The blanks at the end belong to the name, because isIn compares whole texts.
    reach("LEDRuleDialog/ledMask    ");
    press(WXK_SPACE);
    reach("Edit...");
    press(WXK_SPACE);
    // This window opens on top of the rule, and closing it leads back to "Edit Rule". The waits in
    // between make sure that the next keys go to the right one of the two.
    awaitWindow("Edit LED Rule Condition Logic");
    press(WXK_F2);
    type("Overspeed");
    press(WXK_RETURN);
    reach("Close");
    press(WXK_SPACE);
    awaitWindow("Edit Rule");
    reach("LEDStatesPicker/button");
    press(WXK_SPACE);
    awaitWindow("LED Pattern Editor");
    reach("LEDStatesDialog/propertiesForm");
    press(WXK_DOWN);
    press(WXK_RETURN);
    awaitWindow("Edit Rule");
    keepPicture(*wxGetTopLevelParent(wxWindow::FindFocus()), "keyboard_road_led");
    reach("LEDRuleDialog/ok");
    press(WXK_SPACE);
    awaitWindow("");

    choosePage("events");
    reach("EventsTab/actions");
    chooseRow("Overspeed");
    reach("Add");
    inNextModal("Add Effect", [&] {
        type("Open screen 2");
        press(WXK_RETURN);
    });
    press(WXK_SPACE);
    reach("EventsTab/effects");
    // The first row must be the new effect, as the channel had none before.
    EXPECT_EQ(focusedGrid()->cellText(0, 0), "Open screen 2");

    choosePage("can");
    // The tab bar has no name to reach it by here, so it is recognised by its type. Two steps to
    // the right then lead to the tab for transmitting.
    for (int tabs = 0; tabs < 20 && !dynamic_cast<qwx::TabBar*>(wxWindow::FindFocus()); ++tabs)
        press(WXK_TAB);
    press(WXK_RIGHT);
    press(WXK_RIGHT);
    reach("CanTransmitTab/insertSignalButton");
    press(WXK_SPACE);
    // A label such as "Add" may occur more than once on a page. Going to a nearby control first
    // decides which of them comes next.
    reach("CanTransmitTab/importSignalChannels");
    reach("Add");
    inNextModal("Channel Selection", [&] {
        type("Motor Power");
        press(WXK_RETURN);
    });
    press(WXK_SPACE);
    reach("CanTransmitTab/signalsGrid");
    keepPicture(*window, "keyboard_road_transmit");

    choosePage("logger");
    reach("LoggerTab/channelsGrid");
    // Typing in the table looks for the row that begins with this text, and Enter then opens the
    // menu of its cell.
    type("Speed 2");
    inNextMenu([&] {
        press(WXK_HOME);
        press(WXK_RETURN);
    });
    press(WXK_RETURN);
    keepPicture(*window, "keyboard_road_logger");
    const int chosen = focusedGrid()->selection().first().row();
    EXPECT_EQ(focusedGrid()->cellText(chosen, 0), "Speed 2 Raw");
    EXPECT_NE(focusedGrid()->cellText(chosen, 1), "-");
    undoAndRedo(12);
}

// Deletes and edits rows in three kinds of tables, for signals, points and conditions, and takes
// back each change. The marked row must be the one that is affected, and undo must restore the
// same rows in the same order.
TEST_F(KeyboardRoads, ActOnWhatIsMarkedInTables) {
    using Rows = std::vector<std::vector<std::string>>;
    constexpr int compared = 3; // the operator after a condition moves with it, so it isn't compared
    // Handles posted events first, so that the table shows the last change when it is read.
    const auto rows = [&] {
        runPosted();
        const qwx::AbstractGrid& grid = *focusedGrid();
        Rows all(grid.rowCount());
        for (int row = 0; row < grid.rowCount(); ++row)
            for (int column = 0; column < std::min(compared, grid.columnCount()); ++column)
                all[row].push_back(grid.cellText(row, column).toUtf8());
        return all;
    };
    // A changed number may move its row, as in a table ordered by it. Sorting both sides checks
    // the contents without the order.
    const auto sorted = [](Rows all) {
        std::ranges::sort(all);
        return all;
    };
    // Needs the focus in a table with at least two rows. The column is the one whose cell gets the
    // number.
    const auto walk = [&](int column, const std::string& number) {
        press(WXK_HOME);
        // Home and Down mark the second row for the first round, and Home marks the first row for
        // the second round.
        for (const int way : {WXK_DOWN, WXK_HOME}) {
            press(way);
            const Rows before = rows();
            const int marked = focusedGrid()->selection().first().row();
            Rows rest = before;
            // What is expected is the old table without the marked row. With rows A, B and C and
            // the mark on B, A and C must remain.
            rest.erase(rest.begin() + marked);
            press(WXK_DELETE);
            EXPECT_EQ(rows(), rest);
            press('Z', wxMOD_CONTROL);
            EXPECT_EQ(rows(), before);

            while (focusedGrid()->selection().first().column() < column) press(WXK_RIGHT);
            // Read again, because deleting and undoing may have left the mark on another row.
            const int typed = focusedGrid()->selection().first().row();
            Rows changed = before;
            changed[typed][column] = number;
            type(number);
            press(WXK_RETURN);
            EXPECT_EQ(sorted(rows()), sorted(changed));
            press('Z', wxMOD_CONTROL);
            EXPECT_EQ(rows(), before);
        }
    };

    choosePage("can");
    for (const char* const name : {"Alpha", "Bravo", "Delta"}) {
        reach("CanReceiveTab/insertSignalButton");
        press(WXK_SPACE);
        type(name);
        press(WXK_RETURN);
        runPosted();
    }
    keepPicture(*window, "marked_signal");
    walk(2, "40"); // the start bit

    addChannel("channels", "ChannelEditor/channelName", "Oil");
    reach("ChannelEditor/channelType");
    for (int kinds = 0; kinds < 20 && !isIn("ChannelType/nonlinear"); ++kinds) press(WXK_RIGHT);
    runPosted();
    reach("FunctionTableEditorPanel/isSigned");
    // The table of points is the next stop after this box.
    press(WXK_TAB);
    press(WXK_HOME);
    // Each number is typed into both cells of a row, which gives the points (0, 0), (50, 50) and
    // (100, 100).
    for (const char* const number : {"0", "50", "100"}) {
        type(number);
        press(WXK_TAB);
        type(number);
        press(WXK_RETURN);
    }
    keepPicture(*window, "marked_point");
    walk(1, "7");

    addChannel("logic", "LogicEditor/channelName", "Low");
    for (int more = 0; more < 2; ++more) {
        reach("LogicEditorPageChannel/conditionGrid");
        reach("Add");
        press(WXK_SPACE);
        runPosted();
    }
    // Goes back from the button to the table, since walk works on the grid that has the focus.
    press(WXK_TAB, wxMOD_SHIFT);
    keepPicture(*window, "marked_condition");
    walk(2, "7"); // the limit
}

// The last reach is the check itself: it throws if Tab can't get to the control in the form.
TEST_F(KeyboardRoads, LeadIntoFormsThatWereMadeBeforeTheirSetup) {
    addChannel("channels", "ChannelEditor/channelName", "Oil");
    reach("ChannelEditor/channelType");
    for (int kinds = 0; kinds < 20 && !isIn("ChannelType/nonlinear"); ++kinds) press(WXK_RIGHT);
    runPosted();
    reach("FunctionTableEditorPanel/interpolate");
}

// Checks that one Tab from the list of inner pages leads to a real field of the page that is
// shown.
TEST_F(KeyboardRoads, LeadIntoSetupPages) {
    choosePage("setup");
    AppPanel& tab = *window->parts().pages.currentPage();
    PageList* list = nullptr;
    // The list is looked for among the direct children only.
    for (wxWindow* const child : tab.GetChildren())
        if (auto* const found = dynamic_cast<PageList*>(child)) list = found;
    ASSERT_TRUE(list);
    for (const char* const key : {"odometer", "brightness", "low_side_drivers", "general"}) {
        ASSERT_TRUE(tab.selectPageByName(key)) << key;
        list->SetFocus();
        press(WXK_TAB);
        wxWindow* const field = wxWindow::FindFocus();
        ASSERT_TRUE(field) << key;
        // The focus has to leave the list, stay on the page, and not rest on the scrolled area
        // around the fields, where typing would do nothing useful.
        EXPECT_TRUE(tab.IsDescendant(field) && !list->IsDescendant(field) &&
                    field->GetName() != wxS("scrolledWindow"))
            << key << describe(field);
    }

    // The text that is typed after Tab goes to the combo box, whose list was never opened.
    tab.selectPageByName("low_side_drivers");
    list->SetFocus();
    reach("LowSideDriverSetupPanel/channelGrid");
    press(WXK_HOME);
    reach("comboBox");
    type("Variable Duty");
    const auto* const mode = dynamic_cast<wxComboCtrl*>(wxWindow::FindFocus());
    ASSERT_TRUE(mode);
    // The beginning of the entry was typed, and the box must have completed it to the whole text.
    EXPECT_EQ(String(mode->GetValue()), "Variable Duty / Fixed Frequency");
}

// Sends a setup to a simulated display, then converts the setup for another type of display. The
// simulated one exists until the end of the test, so it can answer during the upload.
TEST_F(KeyboardRoads, LeadOntoADisplayAndToAnotherOne) {
    // The process id serves as serial number, so that test programs running at the same time can
    // tell their displays apart.
    const auto serial = uint32_t(getpid());
    Display::SimulatedDisplay display(Display::SimulatedDisplay::recordOf("JW6", serial),
                                      quor::discoveryPort);
    const String path = quor::appendPath(userFolder(), "sent");
    enterFile(path);
    press('S', wxMOD_CONTROL);
    press(WXK_F7);
    awaitWindow("Upload Setup");
    const auto* const upload =
        dynamic_cast<DeviceTaskDialog*>(wxWindow::FindWindowByName(wxS("UploadSetupDialog")));
    ASSERT_TRUE(upload);
    const auto isSelected = [&] { // other tests may have displays attached
        const Display::DriverFactoryPtr selected = upload->deviceList->selectedDevice();
        return selected && selected->serialNumber() == quor::toString(serial);
    };
    for (int tries = 0; tries < 100 && !isSelected(); ++tries) {
        // Moves ten rows down and ten up in turn, because the display may appear late and anywhere
        // in the list.
        press(tries % 20 < 10 ? WXK_DOWN : WXK_UP);
        const wxStopWatch pause;
        // Ends after 100 ms even without a selection, which gives the list time to find more
        // displays before the next key.
        EXPECT_TRUE(runUntil([&] { return isSelected() || pause.Time() > 100; }));
    }
    ASSERT_TRUE(isSelected());
    press(WXK_RETURN);
    // The file that has arrived at the simulated display proves the upload, and not just the
    // message in the dialog.
    EXPECT_TRUE(runUntil([&] { return !display.file(Display::Opcode::SetupImage).empty(); }));
    EXPECT_TRUE(runUntil([&] { return isIn("UploadSetup/closeOk"); }));
    press(WXK_RETURN);
    awaitWindow("sent");

    inNextModal("Convert JW6 Setup To", [&] {
        // When the conversion is done, its own dialog waits for OK.
        const auto isDone = [] {
            const auto dialogs = qwx::openModalDialogs();
            return !dialogs.empty() && dialogs.back()->GetTitle() == L"Convert Setup" &&
                   dialogs.back()->FindWindow(wxID_OK)->IsEnabled() && qwx::gtk::hasKeyboard(dialogs.back());
        };
        // Set before Enter starts the conversion, because that key press may return only after the
        // second dialog is closed.
        meanwhile(isDone, [this] { press(WXK_RETURN); });
        type("WZN700");
        press(WXK_RETURN);
    });
    // Opens a menu in the menu bar, and the letter then picks its item. Both watches depend on
    // being prepared before these keys.
    press('F', wxMOD_ALT);
    press('u');
    EXPECT_EQ(current.get()->getDisplayType().id, DISPLAY_WZN_700);
}

// Uses two types of display, as they offer different pages.
TEST_F(KeyboardRoads, LeadThroughEachPageInTheOrderThatIsRead) {
    for (const uint16_t type : {DISPLAY_JW34, DISPLAY_KLX_JW7}) {
        current.set(createTestSetup(type));
        forEachPage([&](wxWindow& page, const std::string& name) { expectWholeRound(page, name); });
    }
}

// Opens dialogs one after the other from a text field, walks through those made with the toolkit,
// and leaves by Escape. The focus must be on the same field afterwards.
TEST_F(KeyboardRoads, ComeBackFromDialogs) {
    addChannel("channels", "ChannelEditor/channelName", "Oil");
    reach("ChannelEditor/channelName");
    const wxWindow* const field = wxWindow::FindFocus();
    for (const char* const command :
         {"preferences", "keyboardShortcuts", "unitPreferences", "uniqueFonts", "canPorts", "uploadToDisplay",
          "trackDB", "fileConvertCurrentSetup", "about", "fileNew", "fileOpen"}) {
        bool isOpen = false;
        // True when a window of this program other than the main one has the keyboard, which also
        // covers the desktop's own dialogs.
        const auto hasOpened = [&] { return qwx::gtk::hasKeyboard() && !qwx::gtk::hasKeyboard(window); };
        meanwhile(hasOpened, [&] {
            isOpen = true;
            wxWindow* const top =
                wxWindow::FindFocus() ? wxGetTopLevelParent(wxWindow::FindFocus()) : nullptr;
            if (top) expectWholeRound(*top, command); // the desktop's own dialogs have no toolkit window
            press(WXK_ESCAPE);
        });
        window->parts().actions.find(command)->trigger();
        // Asks for isOpen too, because the main window still has the keyboard before the dialog
        // appears, and the wait would end too early.
        EXPECT_TRUE(runUntil([&] { return isOpen && qwx::gtk::hasKeyboard(window); })) << command;
        EXPECT_TRUE(runUntil([&] { return wxWindow::FindFocus() == field; }))
            << command << describe(wxWindow::FindFocus());
    }
}

// Turns through the pages with Ctrl+PageDown and back with Ctrl+PageUp. Down is pressed on each
// page, and it may move a mark but not change a value in the setup.
TEST_F(KeyboardRoads, TurnThePagesAndChangeNothingThere) {
    const ConfigureTab& pages = window->parts().pages;
    for (const uint16_t type : {DISPLAY_JW6, DISPLAY_KLX_JW7}) {
        current.set(::Setup::createNew(type));
        runPosted();
        std::vector<const char*> offered;
        for (const ConfigurePage& page : configurePages())
            if (pages.isOffered(page.key)) offered.push_back(page.key);
        choosePage(offered.front());
        const auto expectPage = [&](size_t page) {
            // The remainder covers the step from the last page to the first: with 9 pages, index 9
            // stands for page 0.
            EXPECT_EQ(pages.currentPageName(), offered[page % offered.size()])
                << describe(wxWindow::FindFocus());
            runPosted();
            // The count is taken after the posted events, so that work which the page does on
            // being shown isn't blamed on the key.
            const uint64_t before = current.get()->getChangeCount();
            press(WXK_DOWN);
            EXPECT_EQ(current.get()->getChangeCount(), before) << describe(wxWindow::FindFocus());
        };
        for (size_t page = 1; page <= offered.size(); ++page) {
            press(WXK_PAGEDOWN, wxMOD_CONTROL);
            expectPage(page);
            press(WXK_TAB); // from a table to a field, or back
        }
        // The way forward ended on the first page, so the first step back must lead to the last
        // one. The index is unsigned and is therefore compared before it is reduced.
        for (size_t page = offered.size(); page-- > 0;) {
            press(WXK_PAGEUP, wxMOD_CONTROL);
            expectPage(page);
        }
    }
}

// Checks the pages in the theme that is set at the start, then three of them in the light theme.
TEST_F(KeyboardRoads, ShowWhereTheyAre) {
    current.set(createTestSetup(DISPLAY_JW6));
    forEachPage([&](wxWindow&, const std::string& name) { expectSeenFocus(name); });
    qwx::App::useTheme(qwx::ThemeMode::Light);
    // Comes after the change of theme, so that the colours are registered for the new one before
    // the pictures are taken.
    qwx::registerThemeColours();
    for (const char* const page : {"screens", "channels", "timers"}) {
        ASSERT_TRUE(window->parts().pages.selectPageByName(page));
        expectSeenFocus(std::string("light ") + page);
    }
}
