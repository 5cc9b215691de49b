/*
 * Drives the logger tab with real mouse, key and menu events and compares the result with the
 * setup. open() builds a new tab on the fixture's setup, the helpers click cells, choose rates in
 * the popup menu or answer file dialogs, and settle() lets pending events finish before a check.
 * Column 0 of the grid holds the channel names and column 1 their rates. Many actions run inside
 * isOneUndoStep(), because a user must be able to take back one gesture with one undo.
 */
#include "logdata/logger/logger_tab.h"

#include <gmock/gmock.h>
#include <wx/uiaction.h>

#include "logdata/logger/logger_setup_file.h"
#include "logdata/logger/logging_setup.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/can_port_items.h"
#include "setup/panels/main_window.h"
#include "setup/pickers/channel_picker.h"
#include "setup/store/can_identifiers.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/dialogs/last_folder.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/row_search.h"
#include "widgets/inputs/check_box.h"
#include "widgets/windows/app.h"

using testing::ElementsAre;

namespace {

class LoggerTabs : public ModalDialogTest, protected LoggingSetup {
  protected:
    LoggerTabs() { frame->SetClientSize(900, 400); }
    // The tab goes first, while the setup in the base class still exists. The theme belongs to the
    // whole application, so it is reset for the tests that follow.
    ~LoggerTabs() override {
        delete tab;
        qwx::App::useTheme(qwx::ThemeMode::Native);
    }

    void open() {
        // A test may open the tab repeatedly; deleting the null pointer of the first call does
        // nothing.
        delete tab;
        tab = new LoggerTab(frame);
        tab->setSetup(setup);
        settle();
    }
    template <class Window = wxWindow>
    Window& control(const std::string& key) const {
        // A control of another class than Window makes the cast throw std::bad_cast, which fails
        // the test.
        return dynamic_cast<Window&>(*tab->FindWindow(quor::String("LoggerTab/" + key)));
    }
    qwx::AbstractModelGrid& grid() const { return control<qwx::AbstractModelGrid>("channelsGrid"); }
    std::string runTime() const { return control("runTimeLabel").GetLabel().utf8_string(); }

    void clickCell(const char* name, int column, int modifiers = wxMOD_NONE, int button = wxMOUSE_BTN_LEFT) {
        const int row = findRow(grid(), name, 0);
        // Scrolling moves the cells, so the row must be in view before its rectangle is read.
        grid().ensureVisible(row, column);
        const wxRect cell = grid().cellClientRect(row, column);
        click(grid().viewport(), cell.GetPosition() + cell.GetSize() / 2, button, modifiers);
    }
    std::vector<std::string> selectedNames() const {
        std::vector<std::string> names;
        for (const int row : grid().selection().rows()) names.push_back(grid().cellText(row, 0).toUtf8());
        return names;
    }

    /// Chooses a rate in the menu that `openMenu` opens, and returns the menu's place on the screen.
    /// Before the choice, calls `useFirstMenu`, which may open a new menu.
    wxPoint chooseRate(const std::string& text, const std::function<void()>& openMenu,
                       std::function<void()> useFirstMenu = {}) {
        // Stays empty until a menu was used, which is what the wait at the end looks for.
        std::optional<wxPoint> place;
        wxTimer watch;
        // A timer looks for the menu, so this also works if openMenu() doesn't return while the
        // menu is open. It must be started before that call.
        watch.Bind(wxEVT_TIMER, [&](wxTimerEvent&) {
            GtkWidget* const menu = gtk_grab_get_current();
            if (!menu || !GTK_IS_MENU(menu) || !gtk_widget_get_mapped(menu)) return;
            // Stops before acting, because the actions below may handle events and would otherwise
            // let the timer fire again.
            watch.Stop();
            // The exchange empties the function, so it runs for the first menu alone. The timer
            // then starts again and picks the rate in whichever menu is open by that time.
            if (const auto use = std::exchange(useFirstMenu, {})) {
                use();
                watch.Start(10);
                return;
            }
            place.emplace();
            gdk_window_get_origin(gtk_widget_get_window(menu), &place->x, &place->y);
            wxUIActionSimulator().MouseMove(*place); // as a user does to choose
            // GTK returns a new list of widgets that the menu keeps owning, so just the list is
            // freed. Labels must match exactly; a rate that isn't in the menu chooses nothing.
            GList* const items = gtk_container_get_children(GTK_CONTAINER(menu));
            EXPECT_EQ(g_list_length(items), 11u);
            for (const GList* each = items; each; each = each->next)
                if (text == gtk_menu_item_get_label(GTK_MENU_ITEM(each->data)))
                    gtk_menu_shell_activate_item(GTK_MENU_SHELL(menu), GTK_WIDGET(each->data), true);
            g_list_free(items);
        });
        watch.Start(10);
        openMenu();
        EXPECT_TRUE(runUntil([&] { return place.has_value(); }));
        settle();
        return place.value_or(wxPoint());
    }

    void chooseFile(const char* button, const std::string& path) {
        // The handler has to be in place before the button is clicked, as the click opens the
        // dialog.
        inNextNativeDialog([&](GtkDialog* dialog) {
            GtkFileChooser* const chooser = GTK_FILE_CHOOSER(dialog);
            if (gtk_file_chooser_get_action(chooser) == GTK_FILE_CHOOSER_ACTION_SAVE)
                type(path);
            else
                gtk_file_chooser_set_filename(chooser, path.c_str());
            GtkWidget* const accept = gtk_dialog_get_widget_for_response(dialog, GTK_RESPONSE_ACCEPT);
            // The chooser takes over a path with some delay. Accepting before it reports this
            // path, or while its button is disabled, would lose the choice.
            EXPECT_TRUE(runUntil([&] {
                g_autofree char* chosen = gtk_file_chooser_get_filename(chooser);
                return chosen && path == chosen && gtk_widget_get_sensitive(accept);
            }));
            gtk_button_clicked(GTK_BUTTON(accept));
        });
        control<qwx::Button>(button).clicked.emit();
        settle();
    }

    LoggerTab* tab = nullptr;
};

// Provides the least that MainWindow requires, so that a test can switch whether the display has a
// logger.
struct WindowWithDisplay final : MainWindow {
    AppPanel* currentPage() const override { return nullptr; }
    bool showNode(const quor::RCPtr<SetupNode>&) override { return false; }
    void updateActions() override {}
};

} // namespace

TEST_F(LoggerTabs, OnlyLookAtTheSetup) {
    logged("Oil").setRate(3);
    logged("Water").setRate(3);
    // Leaves a step to redo. An edit by the tab would discard it, so canRedo() at the end confirms
    // that there was none.
    history.undo();
    EXPECT_TRUE(changesNothing(*setup, [&] {
        open();
        turnWheel(grid().viewport(), -3);
        clickCell("Oil", 0);
        // Just Oil is logged after the undo. 0.20kBytes/s at 100Hz are 2 bytes per record, and the
        // time shown is 1,048,576 seconds, which at 200 bytes per second fills 200 MiB.
        EXPECT_EQ(runTime(),
                  "Nothing starts the logger  -  Run time: 12d:3h:16m:16s  -  Log Rate: 0.20kBytes/s");
        tab->setSetup(nullptr);
        settle();
        EXPECT_EQ(grid().rowCount(), 0);
        EXPECT_EQ(runTime(), "Run time: 0d:0h:0m:0s  -  Log Rate: 0.00kBytes/s");
        // Deleting the tab is part of what must not change the setup. The exchange leaves a null
        // pointer for the fixture's destructor.
        delete std::exchange(tab, nullptr);
    }));
    EXPECT_TRUE(history.canRedo());
}

TEST(LoggerChannelModels, DontClaimWhatTheLoggerDoesNotTake) {
    LoggingSetup s(DISPLAY_JW6);
    {
        // The block ends the undo scope before the model reads the setup.
        const SetupUndoScope scope(*s.setup, "Add signal");
        const LoggingSetup::Item source = getCanPortItem(*s.setup, 2)->appendItem(TID_SOURCE);
        source->setString(VID_NAME, "Model Source");
        writeCanId(*source, canOutputId, quor::CanId::standard(1));
        source->insertValueT<uint8_t>(VID_CAN_DBC_LENGTH, 8);
        source->insertValueT<uint8_t>(VID_CAN_DBC_START_BIT, 0);
        source->insertValueT<uint8_t>(VID_CAN_DBC_DATA_TYPE, 1);
        s.add(ChannelKind::Scalar, "Model").item()->setReference(RID_INPUT, source);
    }
    LoggerChannelModel model;
    // Reads the setup anew on each call, together with the logger's record table, so that the text
    // reflects the latest rates.
    const auto rateOf = [&](const char* name) {
        model.read(s.setup.get(), LoggerSetup(s.setup).recordTable());
        return model.getText({model.find(name, quor::ValueRole::Text, true).row(), 1}).toUtf8();
    };
    EXPECT_EQ(rateOf("Model"), "-");
    for (const char* const name : {"Model", "Oil"}) s.logged(name).setRate(3);
    // The channel has a rate, but the logger doesn't record it. Showing 100Hz here would promise
    // data that is never logged, while Oil, with the same rate, shows it.
    EXPECT_EQ(rateOf("Model"), "(not logged)");
    EXPECT_EQ(rateOf("Oil"), "100Hz");
}

TEST_F(LoggerTabs, ShowRatesThatChannelsShare) {
    addDerived("Power", TID_MATHS, {"Oil", "Water"});
    logged("Oil").setRate(1);
    open();
    const auto choose = [this](const char* rate) {
        return isOneUndoStep(*setup, [&] {
            clickCell("Power", 0);
            chooseRate(rate, [&] { press(WXK_RETURN); });
        });
    };
    const auto shown = [this] {
        std::vector<std::string> texts;
        for (const char* const name : {"Oil", "Water", "Power"})
            texts.push_back(grid().cellText(findRow(grid(), name, 0), 1).toUtf8());
        return texts;
    };
    // Power has no rate of its own and depends on both sources. With Oil at 500Hz and Water not
    // logged, it shows "-"; choosing 10Hz for Power sets both sources.
    EXPECT_THAT(shown(), ElementsAre("500Hz", "-", "-"));
    EXPECT_TRUE(choose("10Hz"));
    EXPECT_THAT(shown(), ElementsAre("10Hz", "10Hz", "10Hz"));
    history.undo();
    settle();
    EXPECT_THAT(shown(), ElementsAre("500Hz", "-", "-"));
    history.redo();
    EXPECT_TRUE(choose("-"));
    EXPECT_THAT(shown(), ElementsAre("-", "-", "-"));
}

TEST_F(LoggerTabs, SetTheRateOfAllSelectedRows) {
    open();
    // The range from Oil to Fuel includes Water, which the click with Control takes out again.
    // With a modifier, clicks on the rate column just select, and the plain click on Fuel then
    // opens the menu for both remaining rows.
    clickCell("Oil", 0);
    clickCell("Fuel", 1, wxMOD_SHIFT);
    clickCell("Water", 1, wxMOD_CONTROL);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { chooseRate("10Hz", [&] { clickCell("Fuel", 1); }); }));
    settle();
    EXPECT_THAT(rates(), ElementsAre(6, 255, 6));
    EXPECT_EQ(grid().cellText(findRow(grid(), "Oil", 0), 1), "10Hz");
    // Two channels of 2 bytes each at 10Hz make 40 bytes per second.
    EXPECT_THAT(runTime(), testing::EndsWith(" 0.04kBytes/s"));

    // Escape reduces the selection to Oil, so "-" applies to that row alone. The right click then
    // moves the choice to Water, and Fuel keeps its 6.
    press(WXK_ESCAPE);
    EXPECT_THAT(selectedNames(), ElementsAre("Oil"));
    chooseRate("-", [&] { press(WXK_RETURN); });
    chooseRate("1kHz", [&] { clickCell("Water", 0, wxMOD_NONE, wxMOUSE_BTN_RIGHT); });
    EXPECT_THAT(rates(), ElementsAre(255, 0, 6));
}

TEST_F(LoggerTabs, StopLoggingByDelete) {
    for (const char* const name : {"Oil", "Water", "Fuel"}) logged(name).setRate(3);
    open();
    const auto erase = [&](int key) {
        return isOneUndoStep(*setup, [&] {
            // Events are handled inside the step, so that an edit that follows the key late is
            // counted too.
            press(key);
            settle();
        });
    };
    clickCell("Fuel", 1);
    EXPECT_TRUE(erase(WXK_DELETE));
    EXPECT_THAT(rates(), ElementsAre(3, 3, 255));
    clickCell("Oil", 0);
    clickCell("Water", 0, wxMOD_CONTROL);
    EXPECT_TRUE(erase(WXK_BACK));
    EXPECT_THAT(rates(), ElementsAre(255, 255, 255));
    // The rows stay selected after their rates are gone, so that a new rate can be chosen for them
    // at once.
    EXPECT_THAT(selectedNames(), ElementsAre("Oil", "Water"));
}

TEST_F(LoggerTabs, KeepTheMenuOpenThroughADoubleClick) {
    open();
    clickCell("Oil", 0);
    clickCell("Fuel", 1, wxMOD_SHIFT);
    const auto clickRate = [this] { clickCell("Fuel", 1); };
    // On a busy machine, the two clicks of a double click may be far apart.
    g_object_set(gtk_settings_get_default(), "gtk-double-click-time", 60'000, nullptr);
    // The same click opens the menu and is repeated while it is open, as in a double click. The
    // second click must neither dismiss the menu for good nor reduce the selection to Fuel, so all
    // three channels get rate 6.
    chooseRate("10Hz", clickRate, clickRate);
    EXPECT_THAT(rates(), ElementsAre(6, 6, 6));

    // At the screen's lower edge, the menu opens under the pointer.
    const wxRect cell = grid().cellClientRect(findRow(grid(), "Fuel", 0), 1);
    const int belowCell = grid().viewport().ClientToScreen(cell.GetBottomLeft()).y;
    // Moves the window until the cell ends 40 pixels above the screen's lower edge. On a screen
    // 1080 high with the cell ending at 500, the window moves down by 540, which puts that end at
    // 1040.
    frame->Move(100, frame->GetPosition().y + wxGetDisplaySize().y - 40 - belowCell);
    settle();
    chooseRate("5Hz", clickRate, clickRate);
    EXPECT_THAT(rates(), ElementsAre(7, 7, 7));
    // These settings are shared by the whole process, so a changed value would reach later tests.
    gtk_settings_reset_property(gtk_settings_get_default(), "gtk-double-click-time");
}

TEST_F(LoggerTabs, TakeKeysRightAfterADoubleClick) {
    open();
    g_object_set(gtk_settings_get_default(), "gtk-double-click-time", 60'000, nullptr);
    for (const int key : {WXK_RETURN, WXK_ESCAPE}) {
        int menus = 0;
        wxTimer watch;
        watch.Bind(wxEVT_TIMER, [&](wxTimerEvent&) {
            GtkWidget* const menu = gtk_grab_get_current();
            if (!menu || !GTK_IS_MENU(menu) || !gtk_widget_get_mapped(menu)) return;
            watch.Stop();
            ++menus;
            for (const int each : {int(WXK_DOWN), int(WXK_DOWN), key}) press(each);
            // Keeps watching after the keys, so that a second menu from the same double click
            // would be counted as well.
            watch.Start(10);
        });
        watch.Start(10);
        // Without this, the second pass would begin with the row selected by the first.
        grid().clearSelection();
        for (int count = 0; count < 2; ++count) clickCell("Fuel", 1);
        settle();
        EXPECT_EQ(menus, 1) << key;
        // Two steps down and Return choose 500Hz. In the second pass, Escape closes the menu and
        // the rate from the first one has to remain.
        EXPECT_EQ(grid().cellText(findRow(grid(), "Fuel", 0), 1), "500Hz");
    }
    gtk_settings_reset_property(gtk_settings_get_default(), "gtk-double-click-time");
}

TEST_F(LoggerTabs, OpenTheMenuBelowTheCellOrAtItsColumn) {
    // Enough rows to make the grid scroll, so that Water can be moved out of view later.
    for (int number = 0; number < 40; ++number)
        addDerived(("Line " + std::to_string(number)).c_str(), TID_SCALAR, {"Oil"});
    open();
    clickCell("Water", 1);
    const wxRect cell = grid().cellClientRect(findRow(grid(), "Water", 0), 1);
    const auto distanceTo = [&](wxPoint corner) {
        const wxPoint way =
            chooseRate("5Hz", [&] { press(WXK_RETURN); }) - grid().viewport().ClientToScreen(corner);
        // Adds the horizontal and vertical distance between the menu and the expected corner; a
        // few pixels are allowed for the menu's border.
        return std::abs(way.x) + std::abs(way.y);
    };
    EXPECT_LT(distanceTo(cell.GetBottomLeft()), 8);
    // Scrolling to the end hides Water's row while it stays the current one. The menu then has no
    // cell to open under and appears at the top of the grid, still at the column's horizontal
    // position.
    grid().ensureVisible(grid().rowCount() - 1, 1);
    EXPECT_LT(distanceTo({cell.x, 0}), 8);
}

TEST_F(LoggerTabs, KeepTheSelectionOnItsChannels) {
    open();
    clickCell("Fuel", 0);
    clickCell("Water", 0, wxMOD_SHIFT);
    // Removing the channel moves the rows below it up. A selection kept by row number would now
    // cover the wrong channels.
    channels.findByName("Oil")->remove();
    settle();
    EXPECT_THAT(selectedNames(), ElementsAre("Water", "Fuel"));
    history.undo();
    // The undo puts Oil back above the selection, and the new name must not drop Fuel from it
    // either.
    channels.renameChannel(*channels.findByName("Fuel"), "Petrol");
    settle();
    EXPECT_THAT(selectedNames(), ElementsAre("Water", "Petrol"));
    tab->selectAll();
    EXPECT_EQ(int(selectedNames().size()), grid().rowCount());
}

TEST_F(LoggerTabs, ShowOneWayToStartAtATime) {
    open();
    auto& always = control<qwx::CheckBox>("triggerLogAlways");
    auto& start = control<ChannelPicker>("triggerChannelStart");
    const LoggerSetup logger(setup);
    // The point lies near the upper left corner, where the box itself is, not the middle of a wide
    // label.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(control("loopLogging"), {8, 8}); }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(always, {8, 8}); }));
    EXPECT_TRUE(logger.isLoopLogging() && logger.isLogAlways());
    logged("Oil").setRate(3);
    settle();
    // The hint that nothing starts the logger is gone, since permanent logging starts it.
    EXPECT_THAT(runTime(), testing::StartsWith("Run time: "));

    // Choosing a start channel also ends permanent logging, and both changes must share one undo
    // step. Clicking the box afterwards does the reverse and empties the picker.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        click(start);
        type("Water");
        press(WXK_RETURN);
        settle();
    }));
    settle();
    EXPECT_EQ(logger.trigger(LoggerSetup::Trigger::Start), item("Water"));
    EXPECT_FALSE(always.GetValue());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        click(always, {8, 8});
        settle();
    }));
    EXPECT_EQ(start.channel(), nullptr);
}

TEST_F(LoggerTabs, SaveLoadMergeAndClearRates) {
    const TemporaryFolder folder;
    const std::string path = folder.path / "race.dashlogsetup";
    open();
    // With no channel logged there is nothing to save, so a message has to appear instead of the
    // file chooser.
    inNextNativeDialog([](GtkDialog* refusal) {
        EXPECT_TRUE(GTK_IS_MESSAGE_DIALOG(refusal));
        gtk_dialog_response(refusal, GTK_RESPONSE_OK);
    });
    control<qwx::Button>("logSetupSave").clicked.emit();

    logged("Oil").setRate(3);
    chooseFile("logSetupSave", path);
    EXPECT_EQ(quor::getLastFolder("logsetup", {}), quor::String(folder.path.string()));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(control("logSetupClear")); }));
    EXPECT_THAT(rates(), ElementsAre(255, 255, 255));
    logged("Fuel").setRate(9);
    // The file holds just Oil with rate 3. Merging adds it and keeps Fuel's 9, while loading
    // replaces the rates and so removes Fuel's.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { chooseFile("logSetupMerge", path); }));
    EXPECT_THAT(rates(), ElementsAre(3, 255, 9));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { chooseFile("logSetupLoad", path); }));
    EXPECT_THAT(rates(), ElementsAre(3, 255, 255));
}

TEST_F(LoggerTabs, ClearAlsoWhatIsNotListedAnyMore) {
    for (const char* name : {"Oil", "Water"}) logged(name).setRate(3);
    Item received;
    // Makes three leftovers: a channel that lost its input, a source that no channel reads, and a
    // transmitted channel whose value under the same ID is its sending rate. Clearing must reach
    // the source's rate but leave the sending rate.
    if (const SetupUndoScope scope(*setup, "Edit"); true) {
        item("Oil")->removeReference(RID_INPUT);
        received = addCanSource(*setup, "Unread", 0);
        received->insertValueT<uint8_t>(VID_ABS_RATE, 3);
        addDerived("Sent", TID_CAN_TRANSMIT, {});
        item("Sent")->insertValueT<uint8_t>(VID_ABS_RATE, 3);
    }
    open();
    EXPECT_EQ(findRow(grid(), "Oil", 0), -1);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(control("logSetupClear")); }));
    EXPECT_FALSE(received->hasValue(VID_ABS_RATE));
    EXPECT_EQ(item("Sent")->getInteger(VID_ABS_RATE), 3u) << "this is the sending rate";
    settle();
    // With the forgotten rates gone, nothing is left that would add to the amount of logged data.
    EXPECT_THAT(runTime(), testing::EndsWith(" 0.00kBytes/s"));
}

TEST_F(LoggerTabs, WarnOfADisplayWithoutALogger) {
    WindowWithDisplay window;
    logged("Oil").setRate(3);
    // Each pass flips the state of the window once, so the second pass opens the tab in the state
    // opposite to the first. This covers the warning both on opening and on a change while the tab
    // is open.
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        // Runs after the theme is chosen and before the new tab is built, so that the tab is drawn
        // in matching colours.
        qwx::registerThemeColours();
        open();
        const wxWindow& warning = *findIn<qwx::IconLabel>(*tab);
        EXPECT_EQ(warning.IsShown(), !window.canDisplayLog());
        window.setCanDisplayLog(!window.canDisplayLog());
        EXPECT_EQ(warning.IsShown(), !window.canDisplayLog());
        settle();
        clickCell("Oil", 1);
        settle();
        keepPicture(*tab, mode == qwx::ThemeMode::Dark ? "logger_dark" : "logger_light");
    }
}
