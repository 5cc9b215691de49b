/*
 * Drives the logic and notification tabs, the editor on its own and the alarm trigger list as real
 * windows, with simulated clicks and keys, and checks what arrives in the setup. A test prepares
 * the setup through the inherited `LogicSetup` members, calls `open()` to put a tab on the frame,
 * acts on its widgets, and reads back through the grid model or the setup objects. `settle()`
 * stands between input and the checks that depend on it. Edits run inside `isOneUndoStep()` or
 * `changesNothing()` where their effect on the undo history matters.
 */
#include "features/logic/logic_editor.h"

#include <gmock/gmock.h>
#include <gtk/gtk.h>

#include "features/logic/alarm_trigger_model_editor.h"
#include "features/logic/logic_channels_tab.h"
#include "features/logic/logic_condition_model.h"
#include "features/logic/logic_editor_page_channel.h"
#include "features/logic/logic_editor_page_notification.h"
#include "features/logic/logic_setup.h"
#include "features/logic/notification_message_model.h"
#include "features/logic/notifications_tab.h"
#include "setup/channels/channel_limits.h"
#include "setup/pickers/channel_picker.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/combo_box.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/spin_box.h"
#include "widgets/windows/app.h"

using testing::ElementsAre;
using Action = ItemTable::Editor::Action;
using Led = LEDSetup::KlxLedId;

namespace {

// GoogleTest builds a new fixture for each test, so the setup, its channels and its undo history
// start afresh and no test depends on the edits of another.
class LogicWindows : public ModalDialogTest, protected LogicSetup {
  protected:
    LogicWindows() { frame->SetClientSize(1000, 700); }
    // The theme is set through a static function and outlives the fixture, so it is put back here.
    // Otherwise the test that switches to the dark theme would change how later tests run.
    ~LogicWindows() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    // Replaces the shown tab with a new one of type `Tab`. Widgets fetched earlier through
    // `page()`, `table()` or `list()` are destroyed with the old tab, so fetch them again after a
    // call. With a null `selected` no channel is chosen here.
    template <class Tab>
    void open(const std::shared_ptr<::Setup>& shown, Channel* selected) {
        if (tab) tab->Destroy();
        // The frame is the parent and deletes the tab, so the fixture keeps a plain pointer.
        tab = new Tab(frame);
        tab->setSetup(shown);
        if (selected) EXPECT_TRUE(tab->showNode(selected->item()));
        settle();
    }
    LogicEditor& editor() const { return *tab->editor; }
    LogicEditorPageChannel& page() const { return *editor().channelPage; }
    // This goes through the current page, which depends on the channel shown. Call it only while a
    // logic or notification channel is selected.
    ItemTable& table() const { return *editor().currentPage()->table; }
    qwx::AbstractModelGrid& list() const { return tab->channelList->channelGrid(); }
    // Reads the text from the model and not from the screen, so an open cell editor doesn't hide
    // or alter the result.
    std::string cell(int row, int column, quor::ValueRole role = quor::ValueRole::Text) const {
        return table().model().getText({row, column}, role).toUtf8();
    }
    std::vector<int> selectedRows() const { return table().grid().modelSelection().rows(); }

    // Clicks the middle of the cell. The place is computed at the time of the call, so it is right
    // even after rows were added or removed.
    void clickCell(qwx::AbstractModelGrid& grid, int row, int column, int modifiers = wxMOD_NONE) {
        const wxRect place = grid.cellClientRect(row, column);
        click(grid.viewport(), place.GetPosition() + place.GetSize() / 2, wxMOUSE_BTN_LEFT, modifiers);
    }
    // Aims 10 pixels from the left edge, half way down, since the middle of a wide cell would miss
    // the check box in it.
    void clickCheck(qwx::AbstractModelGrid& grid, int row, int column) {
        const wxRect place = grid.cellClientRect(row, column);
        click(grid.viewport(), place.GetPosition() + wxPoint(10, place.height / 2));
        settle();
    }
    void clickBox(const wxWindow& box) {
        click(box, {8, box.GetSize().y / 2});
        settle();
    }
    // Works on whatever has the keyboard focus: it selects all, deletes that, types, and commits
    // with Return. An empty `text` therefore commits an empty field, which some tests use to take
    // a value away.
    void replaceText(std::string_view text) {
        press('A', wxMOD_CONTROL);
        press(WXK_BACK);
        type(text);
        press(WXK_RETURN);
        settle();
    }
    void enter(const wxWindow& edit, std::string_view text) {
        click(edit);
        replaceText(text);
    }
    // Returns null for a cell that can't be edited, such as the tolerance of a "<" condition.
    // Tests rely on this to check which cells are closed to the user.
    wxWindow* editCell(int row, int column) {
        wxWindow* const edit = table().grid().editCell(row, column, true);
        settle();
        return edit;
    }
    // The result of `editCell()` isn't checked, so use this only on cells that can be edited.
    // Otherwise the keys would go to whichever window has the focus.
    void enterInCell(int row, int column, std::string_view text) {
        editCell(row, column);
        replaceText(text);
    }
    /// Confirms the next message box, and stores its text in `told`.
    void confirmNextBox() {
        // Emptied first, so that the text of an earlier box can't satisfy a check when no new box
        // appears.
        told.clear();
        confirmNextMessage(told);
    }
    bool isLit(Led led) const { return setup->part<LEDSetup>().isLedTrigger(led, *low.item()); }

    LogicEditorTab* tab = nullptr;
    std::string told;
};

// A limit must survive both ways: the cell shows what was typed, and opening the editor again
// offers the same digits, not a rounded form of them.
TEST_F(LogicWindows, KeepAllDigitsOfALimit) {
    open<LogicChannelsTab>(setup, &low);
    for (const char* const typed : {"51.123456", "1234567", "151.20931234"}) {
        enterInCell(0, LogicConditionModel::Limit, typed);
        EXPECT_EQ(cell(0, LogicConditionModel::Limit), typed);
        EXPECT_EQ(dynamic_cast<qwx::DoubleEdit*>(editCell(0, LogicConditionModel::Limit))->text(), typed);
        // Leaves the editor without a commit, so the next value starts from a closed cell.
        press(WXK_ESCAPE);
    }
}

// The sensor is set to bar, yet the input column names kPa, and the limit is read and shown in kPa
// too.
TEST_F(LogicWindows, TellTheUnitsThatALimitIsIn) {
    channelOfItem(oil)->unifiedChannel()->setSensorUnits(quor::units::UnitID::fromText("pressure:bar"));
    conditions.setInput(0, oil);
    open<LogicChannelsTab>(setup, &low);
    EXPECT_EQ(cell(0, LogicConditionModel::Input), "Oil [kPa]");
    // A comma is accepted as the decimal point, so "2,5" becomes 2.5.
    enterInCell(0, LogicConditionModel::Limit, "2,5");
    EXPECT_EQ(cell(0, LogicConditionModel::Limit), "2.5 kPa");
    // Text with another unit is refused as a whole: the limit stays 2.5 and becomes neither 3 nor
    // 300.
    enterInCell(0, LogicConditionModel::Limit, "3 bar");
    EXPECT_EQ(conditions.limit(0), 2.5);
}

// `finishTyping()` commits the text while the cell editor stays open. The typed zeros must then
// join the "72" to make 7200. If the commit had selected the text or closed the editor, they would
// replace it.
TEST_F(LogicWindows, LetTheUserTypeOnWhenACommandHasTakenTheText) {
    open<LogicChannelsTab>(setup, &low);
    clickCell(table().grid(), 0, LogicConditionModel::Limit);
    editCell(0, LogicConditionModel::Limit);
    type("72");
    EXPECT_TRUE(qwx::finishTyping());
    EXPECT_EQ(conditions.limit(0), 72);
    settle();
    type("00");
    press(WXK_RETURN);
    settle();
    EXPECT_EQ(conditions.limit(0), 7200);
}

// Typing must reach the cell without an explicit call to open its editor, both right after a click
// and after the arrow keys have moved there.
TEST_F(LogicWindows, TypeIntoTheCellOfTheFirstClick) {
    open<LogicChannelsTab>(setup, &low);
    clickCell(table().grid(), 0, LogicConditionModel::Limit);
    type("72");
    press(WXK_RETURN);
    settle();
    EXPECT_EQ(conditions.limit(0), 72);

    clickCell(table().grid(), 0, LogicConditionModel::Input);
    // Presses Right once for each column between the two, so the loop holds if columns are added
    // in between.
    for (int column = LogicConditionModel::Input; column < LogicConditionModel::Limit; ++column)
        press(WXK_RIGHT);
    type("73");
    press(WXK_RETURN);
    settle();
    EXPECT_EQ(conditions.limit(0), 73);
}

// Tab from the limit has to skip the tolerance, which these conditions don't have. In row 0 it
// lands on the choice that joins the row to the next. Row 1 is the last and has no such choice, so
// the "5" typed after Tab must not overwrite the limit of 73.
TEST_F(LogicWindows, LeadPastAToleranceThatTheConditionHasNot) {
    conditions.addCondition();
    open<LogicChannelsTab>(setup, &low);
    editCell(0, LogicConditionModel::Limit);
    type("72");
    press(WXK_TAB);
    settle();
    EXPECT_TRUE(dynamic_cast<qwx::ComboBox*>(table().grid().openEditor())) << "AND or OR";
    editCell(1, LogicConditionModel::Limit);
    type("73");
    press(WXK_TAB);
    settle();
    type("5");
    press(WXK_RETURN);
    settle();
    EXPECT_EQ(conditions.limit(1), 73);
}

TEST_F(LogicWindows, OpenTheChoicesOfACellWithADoubleClick) {
    open<LogicChannelsTab>(setup, &low);
    clickCell(table().grid(), 0, LogicConditionModel::Condition);
    const wxRect cell = table().grid().cellClientRect(0, LogicConditionModel::Condition);
    // When a user clicks twice, the second click hits the editor that the first one has opened.
    for (int count = 0; count < 2; ++count)
        click(table().grid().viewport(), cell.GetPosition() + cell.GetSize() / 3);
    const auto* const choices = dynamic_cast<wxComboCtrl*>(table().grid().openEditor());
    // An assertion that stops the test, because the next line would otherwise use a null pointer.
    ASSERT_TRUE(choices);
    EXPECT_TRUE(choices->IsPopupShown());
}

// The widths shrink from one round to the next, since the table has to give way and not just grow.
// The last width, 750, is still in force for the check below, which catches a table that passes
// only by being far too small.
TEST_F(LogicWindows, BecomeNarrowWithTheirWindow) {
    open<LogicChannelsTab>(setup, &low);
    for (const int width : {1200, 950, 750}) {
        frame->SetClientSize(width, 700);
        settle();
        EXPECT_LE(table().grid().GetScreenRect().GetRight(), frame->GetScreenRect().GetRight()) << width;
    }
    EXPECT_GT(table().grid().GetScreenRect().GetRight(), frame->GetScreenRect().GetRight() - 20)
        << "the table fills the window";
    keepPicture(*tab, "logic_narrow");
}

// After Add the name is typed without another click, so the input cell of the new row must already
// be taking keys. Row 0 has to keep "Oil", which shows that the text didn't go to the row clicked
// before.
TEST_F(LogicWindows, TakeTheInputOfANewConditionAsTheUserTypes) {
    conditions.setInput(0, oil);
    open<LogicChannelsTab>(setup, &low);
    clickCell(table().grid(), 0, LogicConditionModel::Input);
    click(*table().editor().button(Action::Add));
    type("Water");
    press(WXK_RETURN);
    settle();
    // Only the start is compared, because units can follow the name, as in "Oil [kPa]".
    EXPECT_EQ(cell(0, LogicConditionModel::Input).substr(0, 3), "Oil");
    EXPECT_EQ(cell(1, LogicConditionModel::Input).substr(0, 5), "Water");
}

// Builds up one condition through the table, where every edit wrapped in `isStep` must add exactly
// one step to the history, including the opening and closing of the cell editor.
TEST_F(LogicWindows, EditAConditionStepByStep) {
    using Model = LogicConditionModel;
    open<LogicChannelsTab>(setup, &low);
    // Settles after the step has been judged, so that the next edit starts from an up-to-date
    // window, and passes the result on with its failure text.
    const auto isStep = [&](const std::function<void()>& edit) {
        const testing::AssertionResult result = isOneUndoStep(*setup, edit);
        settle();
        return result;
    };
    EXPECT_TRUE(isStep([&] {
        click(*table().editor().button(Action::Add));
        EXPECT_THAT(selectedRows(), ElementsAre(1));
    }));
    EXPECT_TRUE(isStep([&] { enterInCell(1, Model::Input, "Water"); }));
    EXPECT_FALSE(editCell(1, Model::Tolerance)) << "\"<\" has no tolerance";
    EXPECT_TRUE(isStep([&] {
        // The cast is to a reference, so a missing or different editor throws here and fails the
        // test.
        auto& box = dynamic_cast<qwx::ComboBox&>(*editCell(1, Model::Condition));
        Names offered;
        for (const wxString& symbol : box.GetStrings()) offered.push_back(symbol.utf8_string());
        EXPECT_THAT(offered, ElementsAre("<>", "=", "<", "<=", ">", ">="));
        // Index 1 is "=" in the list checked above. Unlike "<", this comparison takes a tolerance,
        // which the steps below need.
        box.indexSignal.emit(1);
        table().editor().endEdit();
    }));
    EXPECT_TRUE(isStep([&] { enterInCell(1, Model::Limit, "105.5"); }));
    // Zero is a tolerance in its own right and is shown as "0". Emptying the cell later is
    // therefore another step, after which the condition has no tolerance.
    EXPECT_TRUE(isStep([&] { enterInCell(1, Model::Tolerance, "0"); }));
    Names row;
    for (int column = 0; column < 5; ++column) row.push_back(cell(1, column));
    EXPECT_THAT(row, ElementsAre("Water", "=", "105.5", "0", ""));
    EXPECT_EQ(cell(1, Model::Condition, quor::ValueRole::SecondText), "Equal to");

    EXPECT_TRUE(isStep([&] { enterInCell(1, Model::Tolerance, ""); }));
    EXPECT_FALSE(conditions.tolerance(1));
    // Emptying a tolerance that is already gone changes nothing, and an empty limit is refused, so
    // the old limit remains.
    EXPECT_TRUE(changesNothing(*setup, [&] {
        enterInCell(1, Model::Tolerance, "");
        enterInCell(1, Model::Limit, "");
        table().editor().endEdit();
    }));

    // The last condition has no following one to be joined with, so its cell has no editor. In row
    // 0, opening the choice of three operators and closing it without a pick must leave XOR alone.
    EXPECT_FALSE(editCell(1, Model::Logic));
    conditions.setLogic(0, LogicOperator::Xor);
    EXPECT_EQ(cell(0, Model::Logic), "XOR");
    EXPECT_TRUE(changesNothing(*setup, [&] {
        EXPECT_EQ(dynamic_cast<qwx::ComboBox&>(*editCell(0, Model::Logic)).GetCount(), 3u);
        table().editor().endEdit();
    }));
}

// Uses a setup of its own for a display type on which the page shows the latch timeout, which the
// default type of the fixture doesn't.
TEST_F(LogicWindows, ShowWhatTheSetupHoldsOfTimesAndLatch) {
    LogicSetup other(DISPLAY_WZN_510);
    open<LogicChannelsTab>(other.setup, &other.low);
    // 70 is above the largest delay, so the field corrects itself to 65.535.
    enter(*page().preDelay, "70");
    EXPECT_EQ(page().preDelay->text(), "65.535");
    enter(*page().preDelay, "80"); // limited to the same value, so nothing changes
    EXPECT_EQ(page().preDelay->text(), "65.535");
    enter(*page().retriggerTime, "1.001");
    EXPECT_EQ(other.logic.retriggerSeconds(), 1.001);
    clickBox(*page().latch);
    EXPECT_TRUE(other.logic.latch());
    // The timeout is a composite control, so the text field inside it has to be looked up before
    // it can be clicked.
    enter(*findIn<qwx::TextEdit>(*page().latchTimeout), "2.5");
    EXPECT_EQ(other.logic.latchTimeoutSeconds(), 2.5);
    EXPECT_THAT(page().latchTimeout->GetToolTipText().utf8_string(), testing::HasSubstr("03x42+"));
    enter(*page().latchReset->edit, "Fuel");
    EXPECT_EQ(other.logic.latchResetChannel(), other.fuel);

    // The last three steps are the reset channel, the timeout and the latch. They go in that
    // order, and the single redo afterwards brings back the latch.
    for (int step = 0; step < 3; ++step) other.history.undo();
    settle();
    EXPECT_FALSE(page().latch->GetValue() || page().latchReset->channel() || page().latchTimeout->value());
    other.history.redo();
    EXPECT_TRUE(other.logic.latch());

    // Takes away the only condition. Without one the delay falls back to 0, both times are
    // disabled, and there is nothing left to remove.
    clickCell(table().grid(), 0, 0);
    click(*table().editor().button(Action::Remove));
    settle();
    EXPECT_EQ(page().preDelay->value(), 0);
    EXPECT_FALSE(page().preDelay->IsEnabled() || page().retriggerTime->IsEnabled());
    EXPECT_FALSE(table().editor().button(Action::Remove)->IsEnabled());
    // A null setup is allowed, and leaves the editor without a channel.
    tab->setSetup(nullptr);
    EXPECT_FALSE(editor().channel());
}

// Text that is typed but not yet committed belongs to the channel shown at the time. When another
// channel is shown, the field must drop it, and a late `Validate()` must not write it to either
// channel.
TEST_F(LogicWindows, GiveNoOtherChannelWhatWasTypedForOne) {
    UnifiedChannel& high = add(ChannelKind::Logic, "High");
    open<LogicChannelsTab>(setup, &low);
    for (qwx::TextEdit* const edit :
         {static_cast<qwx::TextEdit*>(page().preDelay), findIn<qwx::TextEdit>(*page().latchTimeout)}) {
        tab->showNode(low.item());
        settle();
        // Both channels are untouched, so this is also the text expected for "High".
        const quor::String zero = edit->text();
        typeOver(*edit, "7");
        EXPECT_TRUE(changesNothing(*setup, [&] {
            tab->showNode(high.item());
            settle();
            EXPECT_EQ(edit->text(), zero);
            edit->Validate();
        }));
    }
}

// One condition or message exists from the start, so four more make five rows. Removing rows 0 and
// 2 leaves three, and the selection goes to old row 1, which is now row 0.
TEST_F(LogicWindows, SelectTheRightRowAfterARemoval) {
    UnifiedChannel& warning = add(ChannelKind::Notification, "Warning");
    for (int more = 0; more < 4; ++more) {
        conditions.addCondition();
        NotificationMessages(warning.item()).addMessage();
    }
    const auto removeTwo = [&] {
        clickCell(table().grid(), 0, 1);
        clickCell(table().grid(), 2, 1, wxMOD_CONTROL);
        press(WXK_DELETE);
        settle();
        EXPECT_EQ(table().model().rowCount(), 3);
    };
    open<LogicChannelsTab>(setup, &low);
    removeTwo();
    EXPECT_EQ(lastStep(), "Remove alarm conditions (Low)");
    EXPECT_THAT(selectedRows(), ElementsAre(0)) << "the row after the first removed one";

    open<NotificationsTab>(setup, &warning);
    removeTwo();
    EXPECT_THAT(selectedRows(), ElementsAre(0));
    clickCell(table().grid(), 2, 0); // another cell, so this is no double click
    // Removes the last of three rows. No row follows it, so the selection falls back to the new
    // last row, 1.
    click(*table().editor().button(Action::Remove));
    EXPECT_THAT(selectedRows(), ElementsAre(1));
}

// The column of the last click must outlive the removal of its row. Of five conditions, row 1 goes
// and its successor is selected in its place. An undo puts the old row back above it, so the
// selection moves to row 2 and the typed limit has to land there.
TEST_F(LogicWindows, TypeIntoTheColumnOfTheLastClickAfterARemoval) {
    for (int more = 0; more < 4; ++more) conditions.addCondition();
    for (const bool isUndone : {false, true}) {
        // Each round ends by undoing back to this position, so both start with the same five
        // conditions.
        const unsigned before = history.position();
        open<LogicChannelsTab>(setup, &low);
        clickCell(table().grid(), 1, LogicConditionModel::Limit);
        press(WXK_DELETE);
        settle();
        if (isUndone) history.undo();
        settle();
        const int row = isUndone ? 2 : 1; // undo moves the selected row
        EXPECT_THAT(selectedRows(), ElementsAre(row));
        type("72");
        press(WXK_RETURN);
        settle();
        EXPECT_EQ(conditions.limit(row), 72);
        while (history.position() > before) history.undo();
    }
}

// Row 0 is there from the start, so the edits go to row 1, the one added by the button.
TEST_F(LogicWindows, EditMessages) {
    using Model = NotificationMessageModel;
    UnifiedChannel& warning = add(ChannelKind::Notification, "Warning");
    const NotificationMessages messages(warning.item());
    open<NotificationsTab>(setup, &warning);
    click(*table().editor().button(Action::Add));
    // Indexed by column number, so the order here has to follow the column values of the model.
    const char* const texts[] = {"Low", "Oil is low", "Oil", "9.9"};
    for (const int column : {Model::Input, Model::Label, Model::LabelInput, Model::LabelInputFormat}) {
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { enterInCell(1, column, texts[column]); })) << column;
        settle();
        EXPECT_EQ(cell(1, column), texts[column]);
    }
    // The typed name is resolved to the channel itself and isn't stored as plain text.
    EXPECT_EQ(messages.input(1, NotificationMessages::Input::Condition), low.item());
    enter(*editor().notificationPage->offTime, "2.25");
    EXPECT_EQ(messages.seconds(NotificationMessages::Time::Off), 2.25);
    // Negative times are limited to zero, and the field shows the corrected value with three
    // decimals.
    enter(*editor().notificationPage->offTime, "-1");
    EXPECT_EQ(editor().notificationPage->offTime->text(), "0.000");
}

// Showing must never tidy up: the setup has shared sensors, a notification channel whose entries
// are deleted, and a reset channel without a latch. Clicking through all of it may change nothing,
// and only the first edit gives a channel its own sensor.
TEST_F(LogicWindows, ChangeNothingByShowingAndUnshareWithTheFirstEdit) {
    UnifiedChannel& high = add(ChannelKind::Logic, "High");
    UnifiedChannel& warning = add(ChannelKind::Notification, "Warning");
    share(low, high);
    share(warning, add(ChannelKind::Notification, "Other"));
    change([&] { warning.item()->deleteItems(TID_GROUP); });
    conditions.setInput(0, oil);
    logic.setLatchResetChannel(fuel);
    logic.setLatch(true);
    // Takes back the latch but not its reset channel, which leaves a combination the page has to
    // display as it is.
    history.undo();
    const auto clickThrough = [&] {
        for (int row = 0; row < list().rowCount(); ++row) {
            clickCell(list(), row, 0);
            settle();
            EXPECT_TRUE(editor().currentPage());
        }
    };
    EXPECT_TRUE(changesNothing(*setup, [&] {
        open<NotificationsTab>(setup, nullptr);
        clickThrough();
        open<LogicChannelsTab>(setup, nullptr);
        clickThrough();
    }));
    EXPECT_EQ(cell(0, 0), "Oil");
    tab->showNode(high.item());
    // The sensor is shared but the input isn't, so "High" shows none although "Low" reads "Oil".
    EXPECT_EQ(cell(0, 0), "");

    // The first edit separates the sensors: "High" gets 3 while "Low" keeps its limit of 0.
    enterInCell(0, LogicConditionModel::Limit, "3");
    EXPECT_EQ(cell(0, LogicConditionModel::Limit), "3");
    EXPECT_EQ(conditions.limit(0), 0);
    history.undo();
    settle();
    EXPECT_EQ(cell(0, LogicConditionModel::Limit), "0");
}

TEST_F(LogicWindows, LightLedsFromThePageAndFromTheList) {
    open<LogicChannelsTab>(setup, &low);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { clickBox(*page().alarmLeds[1]); }));
    EXPECT_TRUE(isLit(Led::Right));
    // Column 1 of the list is the left LED, the same setting as `alarmLeds[0]` on the page, so a
    // tick in one must show in the other.
    clickCheck(list(), 0, 1);
    EXPECT_TRUE(isLit(Led::Left) && page().alarmLeds[0]->GetValue());
    history.undo();
    settle();
    EXPECT_FALSE(page().alarmLeds[0]->GetValue());

    // Fills every trigger slot of the left LED with 64 other channels, in one step, so that one
    // more trigger has to be refused.
    change([&] {
        for (int number = 0; number < 64; ++number)
            setup->part<LEDSetup>().setLedTrigger(
                Led::Left, *addChannel(*setup, ChannelKind::Logic, "M" + std::to_string(number)), true);
    });
    settle();
    // `SetValue()` sends no event, so the click is emitted by hand below. The box is ticked first
    // because the refusal has to take the tick away again.
    page().alarmLeds[0]->SetValue(true);
    // Arranged before the click, since a message box blocks the code that opens it.
    confirmNextBox();
    EXPECT_TRUE(changesNothing(*setup, [&] { page().alarmLeds[0]->clicked.emit(true); }));
    EXPECT_FALSE(page().alarmLeds[0]->GetValue());
    EXPECT_THAT(told, testing::HasSubstr("No free alarm condition slots for"));

    // This channel can be shown, but not edited, renamed or pasted into.
    editor().setChannel(channels.findByName("Alarm LED Left"));
    EXPECT_FALSE(page().IsEnabled() || editor().nameEdit->IsEnabled() || editor().canPasteSensor());
}

// Uses the editor without a tab around it, so it has to notice by itself when its channel is
// renamed, changes kind or is removed.
TEST_F(LogicWindows, FollowNameAndKindThroughUndo) {
    auto* const alone = new LogicEditor(frame);
    alone->setChannel(&low);
    settle();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { enter(*alone->nameEdit, "Oil Low"); }));
    history.undo();
    settle();
    EXPECT_EQ(alone->nameEdit->text(), "Low");
    // "Water" is already taken by another channel, so after the message the field returns to the
    // old name.
    alone->nameEdit->setText("Water");
    confirmNextBox();
    alone->nameEdit->committed.emit("Water");
    EXPECT_EQ(alone->nameEdit->text(), "Low");

    // The channel is no longer a logic channel, so the page goes, but it still exists and keeps
    // its name field. Only removing it brings up the label for no channel.
    low.changeSensorType(TID_SCALAR);
    settle();
    EXPECT_FALSE(alone->channelPage->IsShownOnScreen());
    EXPECT_TRUE(alone->nameEdit->IsShown());
    history.undo();
    settle();
    EXPECT_TRUE(alone->channelPage->IsShownOnScreen());
    low.remove();
    settle();
    EXPECT_TRUE(alone->noChannelLabel->IsShown());
    EXPECT_FALSE(alone->nameEdit->IsShown());
}

TEST_F(LogicWindows, CopyAndPasteSensors) {
    UnifiedChannel& high = add(ChannelKind::Logic, "High");
    conditions.addCondition();
    conditions.setLimit(1, 12.5);
    conditions.setInput(0, oil);
    conditions.setInput(1, high.item());
    LogicChannelInfo(&low).setLatch(true);
    LogicChannelInfo(&low).setLatchResetChannel(water);
    open<LogicChannelsTab>(setup, nullptr);
    // Both commands return true even though `open()` was given no channel.
    EXPECT_TRUE(tab->copySensor() && tab->pasteSensor());

    tab->showNode(low.item());
    tab->copySensor();
    wxArrayString lines;
    // Another process reads the clipboard, which proves that the text is there for other programs
    // too. The exit code is that of `xmllint`, so 0 means well-formed XML.
    EXPECT_EQ(wxExecute(L"sh -c 'xclip -o -selection clipboard | xmllint -'", lines), 0);
    EXPECT_THAT(wxJoin(lines, '\n').utf8_string(), testing::HasSubstr("<ALARM NAME=\"Low\""));
    tab->showNode(high.item());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { tab->pasteSensor(); }));
    EXPECT_EQ(lastStep(), "Paste sensor on channel High");
    settle();
    EXPECT_EQ(cell(1, LogicConditionModel::Limit), "12.5");
    // The extra parentheses matter: without them C++ would read the line as the declaration of a
    // function.
    const LogicConditionList pasted((LogicChannelInfo(&high)));
    EXPECT_EQ(pasted.input(0), oil);
    EXPECT_FALSE(pasted.input(1)) << "a channel can't read itself";
    EXPECT_TRUE(LogicChannelInfo(&high).latch());
    EXPECT_EQ(LogicChannelInfo(&high).latchResetChannel(), water);
    EXPECT_TRUE(reopensUnmodified(*setup));

    UnifiedChannel& notes = add(ChannelKind::Notification, "Notes");
    open<NotificationsTab>(setup, &notes);
    // The clipboard still holds the sensor of a logic channel, which a notification channel can't
    // take.
    confirmNextBox();
    EXPECT_TRUE(changesNothing(*setup, [&] { tab->pasteSensor(); }));
    EXPECT_THAT(told, testing::HasSubstr("Can't paste sensor of this type."));
    const NotificationMessages messages(notes.item());
    messages.addMessage();
    messages.setInput(0, NotificationMessages::Input::Condition, oil);
    tab->copySensor();
    UnifiedChannel& more = add(ChannelKind::Notification, "More");
    tab->showNode(more.item());
    tab->pasteSensor();
    EXPECT_EQ(NotificationMessages(more.item()).input(0, NotificationMessages::Input::Condition), oil);
    open<LogicChannelsTab>(setup, &high);
    tab->copySensor();

    // Saved before the loop, which overwrites the clipboard. Half of the text still looks like a
    // sensor but can't be read, while "Oil" isn't taken for a sensor at all, so the two give
    // different messages.
    const quor::String copied = qwx::clipboardText().value();
    const std::pair<quor::String, const char*> spoilt[] = {
        {copied.Left(copied.length() / 2), "Clipboard does not appear to contain valid sensor data."},
        {"Oil", "Can't paste sensor of this type."}};
    for (const auto& [text, reason] : spoilt) {
        qwx::setClipboardText(text);
        confirmNextBox();
        EXPECT_TRUE(changesNothing(*setup, [&] { tab->pasteSensor(); }));
        EXPECT_THAT(told, testing::HasSubstr(reason));
    }
}

// The box above the list sums up its rows: unchecked for no triggers, undetermined for some and
// checked for all. With "Low" and "High" one tick gives the middle state, and so does adding an
// unticked third channel after all were ticked.
TEST_F(LogicWindows, TickAlarmTriggers) {
    add(ChannelKind::Logic, "High");
    auto* const triggers = new AlarmTriggerModelEditor(frame);
    triggers->setSetup(*setup);
    settle();
    const auto state = [&] { return triggers->selectAll->Get3StateValue(); };
    EXPECT_EQ(state(), wxCHK_UNCHECKED);
    clickCheck(*triggers->grid, 0, 0);
    EXPECT_TRUE(setup->part<AlarmTriggerModel>().isTrigger(&low));
    EXPECT_EQ(state(), wxCHK_UNDETERMINED);
    history.undo();
    clickBox(*triggers->selectAll);
    EXPECT_EQ(lastStep(), "Alarm Triggers: Select All");
    EXPECT_EQ(state(), wxCHK_CHECKED);
    add(ChannelKind::Logic, "Third");
    EXPECT_EQ(state(), wxCHK_UNDETERMINED);
    history.undo();
    // Delete in this list must not remove the channel or its tick.
    EXPECT_TRUE(changesNothing(*setup, [&] {
        clickCell(*triggers->grid, 1, 0);
        press(WXK_DELETE);
    }));
    clickBox(*triggers->selectAll);
    EXPECT_EQ(lastStep(), "Alarm Triggers: Select None");
    history.undo();
    EXPECT_EQ(state(), wxCHK_CHECKED);

    // With no logic channels left, a click on the box selects nothing, and an empty list counts as
    // unchecked.
    channels.findByName("High")->remove();
    low.remove();
    clickBox(*triggers->selectAll);
    EXPECT_EQ(state(), wxCHK_UNCHECKED);
}

TEST_F(LogicWindows, ShowWhatTheDisplayHasInBothThemes) {
    // Each row names a display type, the end of its picture's file name, and the controls expected
    // on the page.
    const struct {
        uint16_t type;
        const char* name;
        bool hasLatch, hasTimeout, hasLeds;
    } displays[] = {{DISPLAY_KLX_JW7, "leds", true, false, true},
                    {DISPLAY_WZN_510, "timeout", true, true, false},
                    {DISPLAY_JW24, "plain", false, false, false}};
    for (const auto& [mode, theme] :
         {std::pair{qwx::ThemeMode::Light, "_light"}, {qwx::ThemeMode::Dark, "_dark"}}) {
        qwx::App::useTheme(mode);
        // Runs after each change of theme, so that the colours registered are those of the theme
        // now in use.
        qwx::registerThemeColours();
        for (const auto& display : displays) {
            LogicSetup shown(display.type);
            shown.conditions.addCondition();
            shown.conditions.setInput(0, shown.oil);
            shown.conditions.setInput(1, shown.water);
            open<LogicChannelsTab>(shown.setup, &shown.low);
            EXPECT_EQ(page().latch->IsShown(), display.hasLatch);
            EXPECT_EQ(page().latchTimeout->IsShown(), display.hasTimeout);
            EXPECT_EQ(page().alarmLeds[0]->IsShown(), display.hasLeds);
            // With LEDs the list has a column for each of the two beside the name.
            EXPECT_EQ(list().columnCount(), display.hasLeds ? 3 : 1);
            keepPicture(*tab, std::string("logic_") + display.name + theme);
        }
        open<NotificationsTab>(setup, channels.createChannel(ChannelKind::Notification));
        keepPicture(*tab, std::string("notifications") + theme);
    }
}

} // namespace
