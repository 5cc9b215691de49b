/*
 * Drives the LED pages, the rule tree and the rule dialogs with simulated clicks and keys, then
 * checks the setup, the undo history and what the windows show. `LedWindows` holds the shared
 * tools, and the fixtures for pages, tree and dialogs build on it. A test usually fills the setup,
 * opens a window through `show` or `await`, sends input, calls `settle` so that pending events are
 * handled, and reads cells or items back. Wrapping an action in `isOneUndoStep` or
 * `changesNothing` states what it may do to the undo history. The answer to a prompt has to be
 * prepared before the action that opens the prompt.
 */
#include <wx/dcmemory.h>

#include <future>

#include "features/leds/led_fixture.h"
#include "features/leds/led_rule_conditions_model.h"
#include "features/leds/led_rule_dialog.h"
#include "features/leds/led_rule_group_dialog.h"
#include "features/leds/led_rule_list_editor.h"
#include "features/leds/led_rule_logic_editor.h"
#include "features/leds/led_rules_clipboard.h"
#include "features/leds/led_rules_setup.h"
#include "features/leds/led_setup_panel.h"
#include "features/leds/led_states_dialog.h"
#include "features/leds/led_states_model.h"
#include "features/leds/screens_picker_dialog.h"
#include "features/leds/shift_light_setup_panel.h"
#include "framework/services/message_suppression.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/fonts/embedded_fonts.h"
#include "screens/screen.h"
#include "setup/channels/channel_links.h"
#include "setup/panels/item_form.h"
#include "setup/pickers/channel_picker.h"
#include "setup/pickers/channel_selection_dialog.h"
#include "support/modal_dialog_test.h"
#include "support/printed_by.h"
#include "widgets/actions/action.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/tree_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/item_selector_strip.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/windows/app.h"

namespace {

// Common base of the window tests. It combines the dialog support with an LED setup for a chosen
// display, and plugs in fonts, graphics and screens besides.
class LedWindows : public ModalDialogTest, protected LedFixture {
  protected:
    explicit LedWindows(uint16_t display = DISPLAY_JW6)
        : LedFixture(display, {plugInFonts, plugInGraphics, plugInScreens}) {
        qwx::registerThemeColours();
    }
    // The theme belongs to the whole application, so a test that switched to dark would otherwise
    // pass it on to the next one.
    ~LedWindows() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    template <class Panel>
    Panel* show() {
        auto* const panel = new Panel(frame);
        // Showing a page must not write to the setup, so both handing over the setup and handling
        // the events that follow are inside the check.
        EXPECT_TRUE(changesNothing(*setup, [&] {
            panel->setSetup(setup);
            settle();
        }));
        return panel;
    }

    /// Waits until a dialog of this class is open and has the keyboard.
    template <class Dialog>
    Dialog& await() {
        Dialog* found = nullptr;
        // Being open isn't enough, since keys go to the active window; polling goes on until the
        // dialog is active as well. If several match, the last one in the window list is taken.
        const bool isThere = runUntil([&] {
            for (wxWindow* const window : wxTopLevelWindows)
                if (auto* const each = dynamic_cast<Dialog*>(window); each && each->IsActive()) found = each;
            return found;
        });
        // The function returns a reference, so there is nothing to return without a dialog;
        // throwing ends the test here.
        if (!isThere) throw std::runtime_error("The dialog doesn't open");
        settle();
        return *found;
    }

    static wxPoint middleOf(qwx::AbstractGrid& grid, int row, int column = 0) {
        const wxRect cell = grid.cellClientRect(row, column);
        return cell.GetPosition() + cell.GetSize() / 2;
    }
    void clickCell(qwx::AbstractGrid& grid, int row, int column = 0, int modifiers = wxMOD_NONE) {
        click(grid.viewport(), middleOf(grid, row, column), wxMOUSE_BTN_LEFT, modifiers);
    }
    // Call this before the action that opens the prompt: it only registers what the next dialog is
    // to be answered with.
    void answerPrompt(const char* name) {
        inNextDialog([name](wxDialog& prompt) {
            findIn<qwx::TextEdit>(prompt)->setText(name);
            dynamic_cast<qwx::Dialog&>(prompt).accept();
        });
    }
    // Reads the first column only. Each row ends with a semicolon, so an empty row still shows up
    // as a lone ";".
    static std::string rowsOf(const qwx::AbstractGrid& grid) {
        std::string text;
        for (int row = 0; row < grid.rowCount(); ++row) text += grid.cellText(row, 0).toUtf8() + ";";
        return text;
    }
    // Returns the ending for the names of the pictures, so that the two themes don't overwrite
    // each other's files.
    static std::string useTheme(qwx::ThemeMode mode) {
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        return mode == qwx::ThemeMode::Dark ? "_dark" : "_light";
    }
};

// ---- The pages

class LedPages : public LedWindows {
  protected:
    // These numbers hold for the table of a display with colours. On a monochrome display the
    // limit is in column 1.
    enum Column { NameColumn, ChannelColumn, LimitColumn, ColourColumn };

    LedPages() : LedWindows(DISPLAY_QHW_43) {}

    /// Opens the page of a setup that doesn't use rules.
    LEDSetupPanel& showSingleLeds() {
        // The type is changed before the panel exists, so the page opens with the table of single
        // LEDs rather than with the rules.
        leds().changeType(leds().layout().ledGaugeType);
        auto* const panel = show<LEDSetupPanel>();
        settle();
        return *panel;
    }
};

TEST_F(LedPages, SetLimitsAndColoursOfSingleLeds) {
    auto* const panel = show<LEDSetupPanel>();
    EXPECT_TRUE(panel->rulesPage->IsShown());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(*panel->useRules, {8, 8}); }));
    EXPECT_EQ(lastStep(), "Use Non-Rule Based LED Setup");
    settle();
    ASSERT_TRUE(panel->tablePage->IsShown());

    panel->table.channel->setChannelFromList("RPM");
    typeOver(*panel->table.start, "6000");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(*panel->table.calculateButton); }));
    EXPECT_EQ(leds().shiftLightLimit(3), 6100);
    settle();

    qwx::AbstractModelGrid& grid = *panel->table.grid;
    // The first click selects the cell and the second opens its editor. Text typed before the
    // editor has the focus would miss it, hence the wait.
    clickCell(grid, 2, 2);
    clickCell(grid, 2, 2);
    ASSERT_TRUE(runUntil([&] { return grid.openEditor() && grid.openEditor()->HasFocus(); }));
    typeOver("5500");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        press(WXK_RETURN);
        EXPECT_TRUE(runUntil([&] { return leds().shiftLightLimit(2) == 5500; }));
    }));
    settle();
    // LED 2 now starts at 5500 while LED 3 is still at 6100, so the increment follows the table:
    // 6100 - 5500 = 600.
    EXPECT_EQ(panel->table.increment->value(), 600);
    clickCell(grid, 4, 3);
    // Typing on a selected cell opens its editor and picks the entry that starts with these
    // letters, here Cyan.
    type("cy");
    press(WXK_TAB);
    EXPECT_TRUE(runUntil([&] { return grid.cellText(4, 3) == "Cyan"; }));
    auto& box = dynamic_cast<qwx::ModelComboBox&>(*grid.editCell(4, 3, true));
    // `former` lives across both rounds, so each press of Up must give a value that differs from
    // the one just before it.
    for (quor::String former = "Cyan"; const int key : {WXK_UP, WXK_UP}) {
        press(key);
        settle();
        ASSERT_TRUE(grid.openEditor()) << "the editor stays open for the next key";
        EXPECT_NE(box.GetValue(), former);
        former = box.GetValue();
    }
    grid.endEdit(false);
    channels.findByName("RPM")->setSensorUnits({"rpm", "angular_speed"});
    settle();
    EXPECT_EQ(grid.cellText(2, 2), "5500 rpm") << "in the units of the source channel";

    // Rows 0 and 2 are selected together but have different colours, so the form has no common
    // value to show. Setting White then writes both rows in one undo step, and row 1 between them
    // stays OFF.
    clickCell(grid, 0, 3);
    clickCell(grid, 2, 3, wxMOD_CONTROL);
    quor::Property& colour = *panel->form->properties().tree().findProperty("colour");
    EXPECT_FALSE(colour.hasCommonValue());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { colour.setStringValue("White"); }));
    settle();
    EXPECT_EQ(grid.cellText(0, 3) + grid.cellText(1, 3) + grid.cellText(2, 3), "WhiteOFFWhite");
    dynamic_cast<qwx::ModelComboBox&>(*grid.editCell(1, 3, true)).selectText("Blue");
    grid.endEdit(true);
    // Rows count from 0 but LED names from 1, so row 1 is L2.
    EXPECT_EQ(lastStep(), "Set LED L2 colour");
    EXPECT_FALSE(panel->editTarget());

    // The setup is taken away while a cell editor is still open; the panel must cope with its rows
    // vanishing under the editor.
    grid.editCell(4, 1, true);
    panel->setSetup(nullptr);
    settle();
    EXPECT_EQ(grid.rowCount(), 0);
}

TEST_F(LedPages, LeaveACellWhoseValueIsConfirmed) {
    qwx::AbstractModelGrid& grid = *showSingleLeds().table.grid;
    clickCell(grid, 4, ColourColumn);
    // The same keys are pressed twice with a different end: Escape must drop the chosen colour,
    // and Return must write it as one undo step.
    EXPECT_TRUE(changesNothing(*setup, [&] {
        for (const int key : {WXK_F2, WXK_DOWN, WXK_DOWN, WXK_ESCAPE}) press(key);
        settle();
    }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        for (const int key : {WXK_F2, WXK_DOWN, WXK_DOWN, WXK_RETURN}) press(key);
        settle();
    }));
    EXPECT_FALSE(grid.openEditor());
    const quor::String colour = grid.cellText(4, ColourColumn);
    // The editor has closed with Return, so Down must move through the table. If the combo box
    // still took the key, the colour of row 4 would change.
    press(WXK_DOWN);
    settle();
    EXPECT_EQ(grid.cellText(4, ColourColumn), colour) << "the key is for the table";
    // Choosing Oil again leaves the value as it is. The editor must close and give the focus back
    // to the grid even then.
    for (const char* const name : {"Oil", "Oil", "RPM"}) { // one of them is chosen twice
        // Row 4 is still the current row after a round, and another click there could open the
        // editor. Going through row 8 makes the next click a first one that only selects.
        clickCell(grid, 8, ChannelColumn);
        clickCell(grid, 4, ChannelColumn);
        press(WXK_F2);
        settle();
        click(*dynamic_cast<ChannelPicker&>(*grid.openEditor()).button);
        auto& dialog = await<ChannelSelectionDialog>();
        dialog.selectChannel(channels.findByName(name));
        dialog.accept();
        EXPECT_TRUE(runUntil([&] { return !grid.openEditor(); }));
        EXPECT_EQ(grid.cellText(4, ChannelColumn), name);
        EXPECT_TRUE(runUntil([&] { return grid.HasFocus(); }));
    }
}

TEST_F(LedPages, EmptyTheSelectedLedsByDelete) {
    const LEDSetupPanel& panel = showSingleLeds();
    qwx::AbstractModelGrid& grid = *panel.table.grid;
    LEDModel& model = *panel.table.model();
    model.setShiftLightSource(rpm);
    model.calculateShiftLights(6000, 100);
    // `rowAt` translates a position in the grid into the row the model works with, so the two
    // numberings need not agree.
    for (const int row : {8, 9, 10}) model.setChannel(model.rowAt({row, 0}), oil);
    settle();
    const auto cells = [&](int column) {
        std::string texts;
        for (const int row : {8, 9, 10}) texts += grid.cellText(row, column).toUtf8() + ";";
        return texts;
    };
    clickCell(grid, 9, ChannelColumn);
    EXPECT_TRUE(changesNothing(*setup, [&] { press(WXK_DELETE); })) << "a single cell stays";
    // Shift extends the selection from row 9 to row 10. Delete then empties exactly these two, so
    // row 8 keeps Oil and the three cells read "Oil;;;".
    clickCell(grid, 10, ChannelColumn, wxMOD_SHIFT);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        press(WXK_DELETE);
        settle();
    }));
    EXPECT_EQ(cells(ChannelColumn), "Oil;;;");
    EXPECT_EQ(lastStep(), "Clear LEDs");
    // Only colour cells are clicked, yet Backspace has to empty the LEDs entirely: the colours go
    // to OFF and the limits vanish, too.
    clickCell(grid, 2, ColourColumn);
    clickCell(grid, 3, ColourColumn, wxMOD_SHIFT);
    press(WXK_BACK);
    settle();
    EXPECT_EQ(grid.cellText(2, ColourColumn) + grid.cellText(3, ColourColumn), "OFFOFF");
    EXPECT_EQ(grid.cellText(2, LimitColumn) + grid.cellText(3, LimitColumn), "");
}

TEST_F(LedPages, TurnOffTheShiftLightsOfADisplayWithoutColours) {
    // A second fixture is needed because the display of `LedPages` has colours; this one is shown
    // in the panel for shift lights alone.
    const LedFixture other(DISPLAY_KLX_JW7);
    LEDModel model(other.setup);
    model.setShiftLightSource(other.rpm);
    model.calculateShiftLights(6000, 100);
    auto* const panel = new ShiftLightSetupPanel(frame);
    panel->setSetup(other.setup);
    settle();
    qwx::AbstractModelGrid& grid = *panel->table.grid;
    clickCell(grid, 2, 1);
    EXPECT_TRUE(isOneUndoStep(*other.setup, [&] {
        for (const int key : {WXK_F2, WXK_BACK, WXK_RETURN}) press(key);
        settle();
    }));
    // Row 1 holds 6000 + 1 * 100 = 6100. The joined text is just "6100" only if row 2 has become
    // empty.
    EXPECT_EQ(grid.cellText(1, 1) + grid.cellText(2, 1), "6100");
    clickCell(grid, 3, 1);
    clickCell(grid, 7, 1, wxMOD_SHIFT);
    press(WXK_DELETE);
    settle();
    EXPECT_EQ(grid.cellText(1, 1) + grid.cellText(3, 1) + grid.cellText(7, 1), "6100");
    // `frame` outlives the local `other`, so the panel must go before the setup it shows.
    panel->Destroy();
}

TEST_F(LedPages, ShowWhatEachDisplayHasInBothThemes) {
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        const std::string theme = useTheme(mode);
        for (const uint16_t display :
             {DISPLAY_KLX_JW7, DISPLAY_HVX1, DISPLAY_QHW_43, DISPLAY_JW6, DISPLAY_WZN_700, DISPLAY_WZN_700GT,
              DISPLAY_WZN_510, DISPLAY_HFRW_43, DISPLAY_OVX_L}) {
            const LedFixture other(display);
            const LedLayout& layout = other.leds().layout();
            // Asks for single LEDs on every display; the checks below show which of them stay with
            // the rules all the same.
            other.leds().changeType(layout.ledGaugeType);
            LEDModel model(other.setup);
            model.setShiftLightSource(other.rpm);
            model.calculateShiftLights(7000, 150);
            // Monochrome displays have no LED page, so the pointer stays null and the shift light
            // panel is shown instead. The checks below apply to the LED page only.
            auto* const ledPanel = layout.isMonochrome ? nullptr : new LEDSetupPanel(frame);
            SetupPanel* const panel =
                ledPanel ? static_cast<SetupPanel*>(ledPanel) : new ShiftLightSetupPanel(frame);
            // The selection made here belongs to the window alone, so it must leave no trace in
            // the setup.
            EXPECT_TRUE(changesNothing(*other.setup, [&] {
                panel->setSetup(other.setup);
                if (ledPanel) ledPanel->table.grid->setSelection(quor::ModelSelection({3, -1}));
                settle();
            }));
            if (ledPanel) {
                // The switch between rules and single LEDs makes sense only where the display
                // supports both kinds.
                EXPECT_EQ(ledPanel->useRules->IsShown(), layout.ledGaugeType && layout.ruleGaugeType);
                EXPECT_EQ(ledPanel->rulesPage->IsShown(), display == DISPLAY_WZN_510);
                // The two controls exclude each other: exactly one of them is shown, whatever the
                // display.
                EXPECT_NE(ledPanel->maxBrightness->IsShown(), ledPanel->brightnessChannel->IsShown());
                EXPECT_TRUE(ledPanel->maxBrightness->IsEnabled());
                EXPECT_EQ(ledPanel->canMessages->IsShown(), display == DISPLAY_WZN_700);
            }
            keepPicture(*panel, "leds_" + std::to_string(display) + theme);
            panel->Destroy();
        }
    }
}

// ---- The tree

class LedRuleTree : public LedWindows {
  protected:
    // Builds the tree that the tests count rows in: All Screens with b and A, Pit with C, and an
    // empty Grid. That gives rows 0 to 5 in the order All Screens, b, A, Pit, C, Grid.
    LedRuleTree() {
        addLedGroup(*setup, "Pit");
        addLedGroup(*setup, "Grid");
        // `newRule` returns the condition of the new rule, so the priority has to be set on its
        // parent.
        put<uint16_t>(newRule("b")->getParent(), VID_PRIORITY, 10);
        newRule("A");
        put<uint16_t>(newRule("C", 1)->getParent(), VID_PRIORITY, 9);
        panel = show<LEDSetupPanel>();
        page = panel->rulesPage;
    }

    /// Drags a row to another one. `share` is the position within that row's height.
    void dragRow(int from, int to, double share) {
        const wxRect cell = page->tree->cellClientRect(to, 0);
        pointerX += 20; // two presses at the same place would be a double click
        // The share decides between dropping above, into or below a row. With a cell 20 pixels
        // high, 0.1 ends 2 pixels below its top edge and 0.8 ends 16 pixels below it.
        const wxPoint end(pointerX, cell.y + int(cell.height * share));
        holdMouse(page->tree->viewport(), {pointerX, middleOf(*page->tree, from).y}, end);
        for (const int nudge : {1, 2, 3}) { // the toolkit combines moves unless it has time between them
            settle();
            moveMouse(page->tree->viewport(), end + wxPoint(nudge, 0));
        }
        releaseMouse();
        settle();
    }

    LEDSetupPanel* panel;
    LEDRulesSetup* page;
    int pointerX = 60;
};

TEST_F(LedRuleTree, SortsRulesBelowTheirGroups) {
    qwx::HeaderView& header = *findIn<qwx::HeaderView>(*page);
    const auto sortedBy = [&](int column, quor::ModelSortMode mode) {
        // Sends the signal of the header directly instead of clicking on it, so any column and
        // direction can be asked for.
        header.sortChanged.emit(column, mode);
        settle();
        return rowsOf(*page->tree);
    };
    EXPECT_EQ(rowsOf(*page->tree), "All Screens;b;A;Pit;C;Grid;");
    EXPECT_EQ(sortedBy(0, quor::ModelSortMode::Ascending), "All Screens;A;b;Grid;Pit;C;");
    // Groups are sorted among themselves and rules only within their group, so C stays below Pit
    // in either direction. All Screens has no fixed place and comes last here.
    EXPECT_EQ(sortedBy(0, quor::ModelSortMode::Descending), "Pit;C;Grid;All Screens;b;A;");
    EXPECT_EQ(sortedBy(1, quor::ModelSortMode::Descending), "All Screens;b;A;Grid;Pit;C;");
    // No new sort is requested: A must rise above b by itself, as 11 is more than 10, and the new
    // rule D must appear below Grid.
    put<uint16_t>(rule("A"), VID_PRIORITY, 11);
    newRule("D", 2);
    settle();
    EXPECT_EQ(rowsOf(*page->tree), "All Screens;A;b;Grid;D;Pit;C;");
    EXPECT_EQ(page->tree->cellToolTip(0, 0), "Screens: All Screens");
}

TEST_F(LedRuleTree, MovesWhatIsDragged) {
    page->select({rule("b"), rule("A")});
    // The upper edge of Grid lies between two groups, where a rule can't stand, so the drop is
    // ignored.
    EXPECT_TRUE(changesNothing(*setup, [&] { dragRow(1, 5, 0.1); })) << "a rule beside a group";
    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        // Dropping low on C places both selected rules after it. They move together and keep their
        // order and their selection.
        dragRow(1, 4, 0.8);
        EXPECT_THAT(page->selectedItems(), testing::ElementsAre(rule("b"), rule("A")));
    }));
    EXPECT_EQ(outline(), "All Screens[]Pit[C,b,A]Grid[]");
    settle();
    page->select({rule("C")});
    dragRow(2, 3, 0.8);
    EXPECT_EQ(outline(), "All Screens[]Pit[b,C,A]Grid[]");
    // Row 5 is Grid, which is empty. A drop on the middle of a group's row puts the rule into that
    // group.
    dragRow(3, 5, 0.5);
    EXPECT_EQ(outline(), "All Screens[]Pit[b,A]Grid[C]");
    page->select({group(2)});
    EXPECT_TRUE(changesNothing(*setup, [&] { dragRow(4, 0, 0.1); })) << "before the first group";
    // Row 4 is now Grid and row 1 is Pit. The drop lands in the upper half of Pit's row, so Grid
    // goes before Pit and takes C along.
    dragRow(4, 1, 0.45);
    EXPECT_EQ(outline(), "All Screens[]Grid[C]Pit[b,A]");
}

TEST_F(LedRuleTree, CopiesPastesAndRemovesWhileItHasTheFocus) {
    EXPECT_FALSE(panel->editTarget());
    clickCell(*page->tree, 1);
    ASSERT_TRUE(panel->editTarget()->canCopy());
    panel->editTarget()->copy();
    // Another process asks this program for the clipboard data, and only the running event loop
    // can answer. Waiting for it on this thread would block both, so it runs on its own thread.
    auto fetched = std::async(std::launch::async, [] {
        const std::string bytes =
            printedBy(std::string("xclip -o -selection clipboard -t ") + ledRulesClipboardFormat);
        // Wakes the event loop, which may be idle by now, so that the wait below notices the
        // result.
        wxWakeUpIdle();
        return bytes;
    });
    ASSERT_TRUE(
        runUntil([&] { return fetched.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }));
    // The clipboard holds a complete session, so it can be opened apart from the setup that it was
    // copied from.
    Velmora5::Session session;
    ASSERT_EQ(session.openBytes(fetched.get()), 0u);
    EXPECT_TRUE(SetupItemAdaptor(session.root()).getItem(TID_COPY_DATA, 0).findChild(TID_LED_RULE, "b"));

    // Row 4 is C. The copy goes into that rule's group after C, and because b is taken it is named
    // "b (1)".
    clickCell(*page->tree, 4);
    panel->editTarget()->paste();
    settle();
    EXPECT_THAT(page->selectedItems(), testing::ElementsAre(rule("b (1)")));
    EXPECT_EQ(outline(), "All Screens[b,A]Pit[C,b (1)]Grid[]");

    page->select({rule("C"), rule("b (1)")});
    // Row 3 is Pit. Collapsing it hides both selected rules, and what can't be seen must not be
    // deleted.
    page->tree->setExpanded(page->tree->indexOf(3, 0), false);
    EXPECT_TRUE(changesNothing(*setup, [&] { page->deleteSelection(); })) << "they are hidden";

    clickCell(*page->tree, 2);
    panel->editTarget()->selectAll();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(*page->removeButton); }));
    // Pit and Grid are removed together with their rules. All Screens stays and keeps b and A.
    EXPECT_EQ(outline(), "All Screens[b,A]");
}

TEST_F(LedRuleTree, AddsARuleWithAFreeNameAndOpensItOnce) {
    // Row 5 is Grid, and the new rule goes into the group that is selected.
    clickCell(*page->tree, 5);
    answerPrompt("Flag");
    page->addRuleButton->press();
    EXPECT_EQ(outline(), "All Screens[b,A]Pit[C]Grid[Flag]");
    // The guarded pointer becomes null once the dialog is destroyed, which lets the test see it
    // close without touching a dead window.
    const quor::GuardedPtr<LEDRuleDialog> dialog(&await<LEDRuleDialog>());
    const size_t windows = wxTopLevelWindows.size();
    // The dialog of this rule is open already, so asking to edit it again must not add a second
    // window.
    page->editButton->press();
    EXPECT_EQ(wxTopLevelWindows.size(), windows);
    history.undo();
    EXPECT_TRUE(runUntil([&] { return !dialog; })) << "it closes with its rule";

    page->select({group(1)});
    page->editButton->press();
    const quor::GuardedPtr<LEDRuleGroupDialog> groupDialog(&await<LEDRuleGroupDialog>());
    // Taking the setup from the panel must also close the dialogs that were opened from it.
    panel->setSetup(nullptr);
    EXPECT_TRUE(runUntil([&] { return !groupDialog; }));
}

TEST_F(LedRuleTree, KeepsWhatWasAddedUntilThatIsUndone) {
    const std::string before = outline();
    for (qwx::Button* const add : {page->addGroupButton, page->addRuleButton}) {
        answerPrompt("Wet");
        add->press();
        // Awaits the common base class, so the same loop serves the group dialog and the rule
        // dialog.
        const quor::Guard open(&await<LEDItemDialog>());
        // Escape closes the dialog but doesn't take back the item, which was added before the
        // dialog opened. A single undo must then remove it.
        press(WXK_ESCAPE);
        EXPECT_TRUE(runUntil([&] { return !open.isAlive(); }));
        EXPECT_NE(outline(), before);
        history.undo();
        EXPECT_EQ(outline(), before);
    }
}

// ---- The dialogs

class LedDialogs : public LedWindows {
  protected:
    LEDRuleDialog& openRule(const Item& opened) {
        (new LEDRuleDialog(frame, "Edit Rule", opened))->bringUp();
        return await<LEDRuleDialog>();
    }
    // Looks at direct children only and stops at the first OK button. Without one it clicks
    // nothing, and the test goes on.
    void clickOk(wxWindow& dialog) {
        for (wxWindow* const child : dialog.GetChildren())
            if (child->GetId() == wxID_OK) return click(*child);
    }
};

TEST_F(LedDialogs, SetNameMaskAndConditionsOfARule) {
    newRule("Taken");
    newRule("Shift");
    LEDRuleDialog& dialog = openRule(rule("Shift"));
    // The warning is there as long as the rule drives no LED; it has to vanish once the mask has a
    // bit.
    EXPECT_TRUE(dialog.maskWarning->IsShown());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { dialog.mask->toggle(5); }));
    settle();
    click(*dialog.mask, {5, 5});
    settle();
    // Toggling LED 5 sets 0x20 and the click near the corner hits LED 0, which sets 0x01; together
    // they give 0x21.
    EXPECT_EQ(rule("Shift")->getInteger(VID_BITMASK_64), 0x21u);
    EXPECT_FALSE(dialog.maskWarning->IsShown());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { dialog.priority->setValue(7); }));

    light(conditionOf("Shift"), 1, 2);
    EXPECT_EQ(dialog.conditions->model().getText({0, 1}, quor::ValueRole::SecondText), "S2: Green");
    EXPECT_TRUE(isOneUndoStep(
        *setup, [&] { click(*dialog.conditions->editor().button(ItemTable::Editor::Action::Custom1)); }));
    EXPECT_TRUE(conditionOf("Shift", 1)->isEqual(*conditionOf("Shift")));
    // The copy equals its source, so a change of order wouldn't show. Lighting one more LED in the
    // first condition tells them apart: it has two states and the copy has one.
    light(conditionOf("Shift"), 2, 2);
    settle();
    dialog.conditions->select({conditionOf("Shift", 1)});
    EXPECT_TRUE(isOneUndoStep(
        *setup, [&] { click(*dialog.conditions->editor().button(ItemTable::Editor::Action::Up)); }));
    EXPECT_TRUE(conditionOf("Shift", 1)->getGroup(TID_STATE)->count() > 1) << "it was the first one before";

    typeOver(*dialog.name, "Taken");
    {
        // Keeps the refusal from opening a message box that would wait for an answer; its text can
        // be read back afterwards.
        const quor::MessageSuppression quiet;
        EXPECT_TRUE(changesNothing(*setup, [&] {
            clickOk(dialog);
            settle();
        }));
        EXPECT_EQ(quor::MessageSuppression::lastMessage(), "A rule with the name 'Taken' already exists.");
    }
    ASSERT_FALSE(dialog.hasEnded());
    typeOver(*dialog.name, "Free");
    // Accepting with a free name ends the dialog. The guard reports when it has gone without
    // reading from the dialog itself.
    const quor::Guard open(&dialog);
    dialog.accept();
    EXPECT_TRUE(runUntil([&] { return !open.isAlive(); }));
    EXPECT_EQ(outline(), "All Screens[Taken,Free]");
}

TEST_F(LedDialogs, KeepMaskAndColoursApart) {
    const Item condition = newRule("Shift");
    put<uint64_t>(rule("Shift"), VID_BITMASK_64, ledBit(2) | ledBit(4));
    LEDRuleDialog& dialog = openRule(rule("Shift"));
    const auto driven = [&] { return rule("Shift")->getInteger(VID_BITMASK_64); };
    click(*findIn<LEDStatesPicker>(*dialog.form)->button);
    auto& states = await<LEDStatesDialog>();
    EXPECT_EQ(states.grid->selection().rows(), std::vector{2}) << "the LED that the rule drives is selected";
    // LED 2 is driven by the rule and LED 3 is not. Colouring LED 3 must not add it to the mask,
    // which remains at LEDs 2 and 4.
    for (const int row : {2, 3}) {
        clickCell(states.rowHeader(), row);
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { findIn<qwx::ModelComboBox>(states)->selectText("Green"); }));
    }
    EXPECT_EQ(driven(), ledBit(2) | ledBit(4));
    // LED 2 is switched off, leaving only LED 4, and then on again. Its colour must survive both,
    // so the mask can be changed without losing colours.
    for (const uint64_t expected : {ledBit(4), ledBit(2) | ledBit(4)}) {
        settle();
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { dialog.mask->toggle(2); }));
        EXPECT_EQ(driven(), expected);
        EXPECT_EQ(findLedState(*condition, 2)->getInteger(VID_FILL_COLOUR), 2u);
    }
    qwx::Action undo;
    // The shortcut belongs to the main window, while the key is pressed in a dialog. Undo takes
    // back the last toggle, so only LED 4 is left.
    undo.configure(frame, "Undo\tCtrl-Z");
    undo.setName("actions/undo");
    undo.triggered.connect(&undo, [this] { history.undo(); });
    press('Z', wxMOD_CONTROL);
    EXPECT_EQ(driven(), ledBit(4)) << "undo works in the dialog, too";
}

TEST_F(LedDialogs, TakeTheColoursOfLedAfterLedByKeysAlone) {
    newRule("Shift");
    LEDRuleDialog& dialog = openRule(rule("Shift"));
    click(*findIn<LEDStatesPicker>(*dialog.form)->button);
    auto& states = await<LEDStatesDialog>();
    clickCell(*states.grid, 2);
    for (const char* const colour : {"blue", "red", "green"}) {
        type(colour);
        // Return writes the colour and keeps the row, so Down is needed to reach the next LED.
        // Both keys must go to the grid and not to the combo box.
        press(WXK_RETURN);
        settle();
        press(WXK_DOWN);
    }
    EXPECT_EQ(states.grid->cellText(2, 0), "Blue");
    EXPECT_EQ(states.grid->cellText(3, 0), "Red");
    EXPECT_EQ(states.grid->cellText(4, 0), "Green");
}

TEST_F(LedDialogs, OnlyEmptySeveralSelectedLeds) {
    newRule("Shift");
    click(*findIn<LEDStatesPicker>(*openRule(rule("Shift")).form)->button);
    auto& states = await<LEDStatesDialog>();
    const auto colours = [&] {
        std::string texts;
        for (int row = 1; row <= 4; ++row) texts += states.grid->cellText(row, 0).toUtf8() + " ";
        return texts;
    };
    for (const int row : {2, 3, 4}) {
        clickCell(*states.grid, row);
        type("red");
        press(WXK_RETURN);
        settle();
    }
    // The loop ended on row 4, so the Shift click selects rows 2 to 4. Typing a colour must then
    // do nothing, and Return must not end the dialog.
    clickCell(*states.grid, 2, 0, wxMOD_SHIFT);
    EXPECT_TRUE(changesNothing(*setup, [&] {
        type("blue");
        press(WXK_RETURN);
    }));
    EXPECT_FALSE(states.hasEnded());
    press(WXK_TAB);
    EXPECT_TRUE(findIn<qwx::PropertyForm>(states)->IsDescendant(wxWindow::FindFocus()))
        << "Tab doesn't lead to the names of the LEDs";
    // A range of cells in the colour column isn't emptied by Delete, but a row selected through
    // its header is. In the end only LED 4 has lost its red.
    clickCell(*states.grid, 3);
    clickCell(*states.grid, 2, 0, wxMOD_SHIFT);
    EXPECT_TRUE(changesNothing(*setup, [&] { press(WXK_DELETE); }));
    clickCell(states.rowHeader(), 4);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { press(WXK_DELETE); })) << "the whole row";
    EXPECT_EQ(colours(), "OFF Red Red OFF ");
}

TEST_F(LedDialogs, EditTheTermsOfACondition) {
    const Item condition = newRule("Shift");
    LEDRuleDialog& dialog = openRule(rule("Shift"));
    auto& summary = *findIn<LEDRuleLogicSummaryEditor>(dialog);
    // Remembered for later: the summary has to grow when the condition gets a further term.
    const int height = summary.GetSize().y;
    click(*summary.editButton);
    auto& logic = await<LEDRuleLogicEditorDialog>();
    dynamic_cast<ChannelPicker&>(*logic.grid->editCell(0, 0, true)).setChannelFromList("RPM");
    logic.grid->endEdit(true);
    clickCell(*logic.grid, 0, 2);
    type("7000");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { clickCell(*logic.grid, 0, 4); })) << "leaving the cell writes it";
    EXPECT_TRUE(changesNothing(*setup, [&] {
        // Moving to the comparator and leaving its list with Escape must write nothing, even
        // though Down has chosen another entry.
        clickCell(*logic.grid, 0, 1);
        for (const int key : {WXK_F2, WXK_DOWN, WXK_ESCAPE}) press(key);
    }));
    LEDRuleLogicModel(condition).setTermLogic(0, LogicOperator::And);
    settle();
    // Joining the first term with AND makes room for a second one, which is still empty and so
    // adds the lone ";" at the end.
    EXPECT_EQ(rowsOf(*summary.grid), "RPM <> 7000 AND;;");
    EXPECT_GT(summary.GetSize().y, height);
    keepPicture(logic, "led_logic");
    click(*logic.deleteButton);
    settle();
    EXPECT_EQ(rowsOf(dialog.conditions->grid()), "Always Active;");

    // The logic dialog edits a condition, so it must close when that condition is deleted from the
    // rule behind it.
    const quor::Guard open(&logic);
    dialog.conditions->deleteSelection();
    EXPECT_TRUE(runUntil([&] { return !open.isAlive(); }));
}

TEST_F(LedDialogs, SelectNoOtherTermOnUndo) {
    const Item condition = newRule("Shift");
    LEDRuleLogicModel terms(condition);
    // Makes three terms, RPM, Oil and RPM, joined by AND. The last one gets no logic, since
    // nothing follows it.
    for (const int row : {0, 1, 2}) {
        terms.setTermChannel(row, row == 1 ? oil : rpm);
        if (row < 2) terms.setTermLogic(row, LogicOperator::And);
    }
    click(*findIn<LEDRuleLogicSummaryEditor>(openRule(rule("Shift")))->editButton);
    auto& logic = await<LEDRuleLogicEditorDialog>();
    clickCell(*logic.grid, 0, 2);
    press(WXK_DELETE);
    EXPECT_EQ(logic.grid->selection().rows(), std::vector{0}) << "the next term is selected";
    // Undo puts the deleted term back as row 0 and shifts the others down by one. A selection kept
    // by number would then stand for another term, so it is cleared and Delete has nothing to
    // remove.
    clickCell(*logic.grid, 1, 2);
    history.undo();
    settle();
    EXPECT_TRUE(logic.grid->selection().isEmpty());
    EXPECT_TRUE(changesNothing(*setup, [&] { press(WXK_DELETE); }));
}

TEST_F(LedDialogs, ShowAtOnceThatAChannelHasGone) {
    LEDRuleLogicModel(newRule("Hot")).setTermChannel(0, oil);
    const wxWindow& summary = *findIn<LEDRuleLogicSummaryEditor>(openRule(rule("Hot")))->grid;
    const auto pixels = [&] {
        const wxImage image = picture(summary);
        // The image holds three bytes per pixel, so the string covers the whole picture and can be
        // compared at once.
        return std::string(reinterpret_cast<const char*>(image.GetData()),
                           size_t(image.GetWidth()) * size_t(image.GetHeight()) * 3);
    };
    const std::string before = pixels();
    // Two pictures of the unchanged grid must be equal; only then does a difference further down
    // prove that the removed channel was the cause.
    EXPECT_EQ(pixels(), before);
    removeChannelItem(*oil);
    settle();
    EXPECT_NE(pixels(), before);
}

TEST_F(LedDialogs, PaintFlashingAndChannelColours) {
    const Item condition = newRule("Shift");
    // The values after the LED are its colour, the second colour and the flash time. Colour 1
    // shows as red, 2 as green, 3 as blue, and 9 as a range of hues.
    light(condition, 0, 1), light(condition, 1, 1, 3, 100), light(condition, 2, 2, 9, 100);
    light(condition, 3, 9, 3, 100), light(condition, 4, 1, 3, 0);
    const LEDStatesPainter painter(leds().layout());
    wxBitmap bitmap(600, 50);
    wxMemoryDC dc(bitmap);
    const wxRect area(0, 0, 600, 50);
    painter.draw(dc, area, *condition);
    // The bitmap has to be released from the device context before its pixels can be read
    // reliably.
    dc.SelectObject(wxNullBitmap);
    const wxImage image = bitmap.ConvertToImage();
    const auto colourAt = [&](int place, int inset) {
        // The same inset is used across and down, so the points lie on the square's diagonal: 5
        // falls in the part with the first colour and 35 in the part with the second.
        const wxPoint at = painter.squareAt(area, place).GetPosition() + wxSize(inset, inset);
        return image.GetRed(at.x, at.y) << 16 | image.GetGreen(at.x, at.y) << 8 | image.GetBlue(at.x, at.y);
    };
    // The mask drops the low four bits of each colour part, so anything from 0x70 to 0x7F passes
    // as this grey.
    EXPECT_EQ(colourAt(5, 0) & 0xF0F0F0, 0x707070) << "a grey outline";
    EXPECT_EQ(std::pair(colourAt(1, 5), colourAt(1, 35)), std::pair(0xFF0000, 0x0000FF));
    EXPECT_EQ(std::pair(colourAt(2, 5), colourAt(2, 35)), std::pair(0x00FF00, 0x00FFFF)) << "cyan at 7/8";
    EXPECT_EQ(std::pair(colourAt(3, 5), colourAt(3, 35)), std::pair(0xFF0000, 0x0000FF)) << "red at 1/8";
    // With a flash time of 0 the second colour is ignored, so the lower part is red as well.
    EXPECT_EQ(colourAt(4, 35), 0xFF0000);
    EXPECT_EQ(colourAt(5, 20), 0);
}

TEST_F(LedDialogs, KeepHiddenScreensSkipMissingOnesAndTakeAllBackOnCancel) {
    const Item pit = addLedGroup(*setup, "Pit");
    // Screen 2 exists but is unused, and there is no screen 200, so the dialog lists only one row.
    setScreensOfGroup(*pit, {2, 200});
    (new LEDRuleGroupDialog(frame, pit))->bringUp();
    auto& dialog = await<LEDRuleGroupDialog>();
    EXPECT_EQ(dialog.screens.grid().rowCount(), 1);
    inNextDialog([&](wxDialog& opened) {
        auto& picker = dynamic_cast<ScreensPickerDialog&>(opened);
        EXPECT_TRUE(picker.list.selectedPageIds().empty()) << "unused screens are hidden";
        clickCell(picker.list.grid(), 0);
        // Clicking the first row adds screen 0 and must keep screen 2, although the list doesn't
        // show it. Screen 200 is not carried over.
        EXPECT_EQ(picker.selectedScreens(), (ScreenIds{0, 2}));
        click(picker.list.showUnusedBox(), {8, 8});
        EXPECT_EQ(picker.list.selectedPageIds(), (std::vector<uint16_t>{0, 2}));
        EXPECT_EQ(picker.selectAll->Get3StateValue(), wxCHK_UNDETERMINED);
        keepPicture(picker, "led_screens_picker");
        // From the undetermined state the first click clears all screens, and the second one
        // selects them all.
        click(*picker.selectAll, {8, 8});
        EXPECT_TRUE(picker.selectedScreens().empty());
        click(*picker.selectAll, {8, 8});
        EXPECT_EQ(picker.selectAll->Get3StateValue(), wxCHK_CHECKED);
        picker.setSelectedScreens({0, 1, 2});
        click(picker.list.showUnusedBox(), {8, 8});
        picker.accept();
    });
    using Action = qwx::GenericModelEditor::Action;
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { dialog.screens.button(Action::Add)->press(); }));
    // Waits until the group dialog is active again after the picker, since the keys below are
    // meant for it.
    await<LEDRuleGroupDialog>();
    keepPicture(dialog, "led_group");
    clickCell(dialog.screens.grid(), 1);
    click(*dialog.screens.button(Action::Remove));
    EXPECT_EQ(pit->getString(VID_CONNECTOR_JSON), "{pages: [0,2]}");
    // Row 1 is screen 2 at this point. Undo brings screen 1 back above it, so the selection has to
    // move on to row 2 to stay with the same screen.
    clickCell(dialog.screens.grid(), 1);
    history.undo();
    settle();
    EXPECT_EQ(dialog.screens.selection().rows(), std::vector{2}) << "undo leaves the screen selected";
    history.redo();
    settle();
    press(WXK_DELETE);
    EXPECT_EQ(pit->getString(VID_CONNECTOR_JSON), "{pages: [0]}");
    typeOver(*dialog.name, "Box");
    // Return only writes the name; the dialog stays open, and its later cancel takes back the name
    // and the screens together.
    press(WXK_RETURN);
    EXPECT_EQ(pit->getString(VID_NAME), "Box");

    dialog.cancel();
    const auto present = [&] { return pit->getString(VID_NAME) + pit->getString(VID_CONNECTOR_JSON); };
    EXPECT_EQ(present(), "Pit{pages: [2,200]}");

    auto* const again = new LEDRuleGroupDialog(frame, pit);
    again->bringUp();
    typeOver(*again->name, "Box");
    press(WXK_RETURN);
    // Changes something else while the dialog is open. Cancel must restore the group by an undo
    // step of its own and leave the new setup name alone.
    setSetupName(*setup, "Wet");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { again->cancel(); }));
    EXPECT_EQ(present(), "Pit{pages: [2,200]}");
    EXPECT_EQ(getSetupName(*setup), "Wet");
}

TEST_F(LedDialogs, LeaveAllScreensToThePredefinedGroup) {
    const Item group = setup->getInfoItem()->itemAt(TID_LED_GROUP, 0);
    ASSERT_TRUE(group->isPredefined());
    (new LEDRuleGroupDialog(frame, group))->bringUp();
    auto& dialog = await<LEDRuleGroupDialog>();
    ASSERT_GT(dialog.screens.grid().rowCount(), 0);
    clickCell(dialog.screens.grid(), 0);
    // The screens of the predefined group are fixed, so Delete has no effect even though a row is
    // selected.
    EXPECT_TRUE(changesNothing(*setup, [this] { press(WXK_DELETE); }));
}

TEST_F(LedDialogs, OfOnScreenRulesKnowOnlyTheirGauge) {
    newRule("Shift");
    const Item rules = addOnScreenLeds(64);
    auto* const list = new LEDRuleListPropertyEditor(frame, rules);
    settle();
    answerPrompt("Main");
    list->editor().add();
    EXPECT_EQ(lastStep(), "Add Onscreen LED Rule");
    auto& dialog = await<LEDRuleDialog>();
    // The mask offers the 64 LEDs of the gauge that owns these rules, not those of the display.
    EXPECT_EQ(dialog.mask->items().size(), 64u);
    auto& scroller = dynamic_cast<qwx::ScrolledWindow&>(*dialog.mask->GetParent());
    // Scrolling by the full width of the mask goes past the end and stops there, which brings the
    // last LED near the right edge for the click.
    scroller.Scroll(dialog.mask->GetMinWidth(), 0);
    settle();
    click(scroller, {scroller.GetClientSize().x - 30, 10});
    EXPECT_EQ(dialog.item()->getInteger(VID_BITMASK_64), ledBit(63)) << "the last LED is within reach";
    // A rule of the display has this name already. Names need to be unique only within one list of
    // rules, so it is accepted here.
    typeOver(*dialog.name, "Shift");
    press(WXK_RETURN);
    settle();
    EXPECT_EQ(rowsOf(list->grid()), "Shift;");
    const quor::Guard open(&dialog);
    // The parent now has fewer LEDs than the open dialog offers, so the dialog must close by
    // itself.
    put<uint8_t>(rules->getParent(), VID_SEGMENT, 3);
    EXPECT_TRUE(runUntil([&] { return !open.isAlive(); })) << "it offers LEDs that have gone";
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { list->deleteSelection(); }));
}

TEST_F(LedDialogs, AreShownInBothThemes) {
    const Item shift = newRule("Shift");
    setPattern(shift, LEDPatternMode::Interpolate, rpm, 6000, 8000);
    // Lights nine LEDs in different colours. Only LEDs 3 and 7 leave a remainder of 3 when divided
    // by 4, so just these two flash.
    for (uint16_t led = 0; led < 9; ++led) light(shift, led, led + 1, 8, led % 4 == 3 ? 200 : 0);
    LEDRuleLogicModel(addDefaultCondition(*rule("Shift"))).setTermChannel(0, oil);
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        const std::string theme = useTheme(mode);
        EXPECT_TRUE(changesNothing(*setup, [&] {
            LEDRuleDialog& dialog = openRule(rule("Shift"));
            keepPicture(dialog, "led_rule" + theme);
            dynamic_cast<LEDStatesPicker&>(*dialog.conditions->grid().editCell(0, 1, true)).button->press();
            keepPicture(await<LEDStatesDialog>(), "led_states" + theme);
            // The dialog must be gone before the next round, or `await` could find the one in the
            // former theme.
            const quor::Guard open(&dialog);
            dialog.accept();
            EXPECT_TRUE(runUntil([&] { return !open.isAlive(); }));
        }));
    }
}

} // namespace
