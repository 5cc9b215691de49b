/*
 * Drives the row that tells a channel's start or stop triggers, and the dialog behind its link,
 * much as a user would. The dialog gathers choices for the selected screens and writes them when
 * it is accepted, while the row's clear button writes at once. Changes made elsewhere reach the
 * row through a watcher that sets its target again, so the tests call settle() after changing the
 * setup and before reading the row's texts. The dialog must survive such updates without losing
 * what the user has chosen, but must go when the row is hidden or gets another channel.
 */
#include "features/events/trigger_selector_ui.h"

#include "features/events/event_window_test.h"
#include "features/events/trigger_selector_dialog.h"
#include "screens/library/screens_list_grid_ui.h"
#include "screens/screen.h"
#include "setup/panels/setup_watcher.h"
#include "setup/pickers/channel_selection_dialog.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/hyperlink.h"
#include "widgets/inputs/item_selector_strip.h"
#include "widgets/layout/sizer_chain.h"

namespace {

/// Contains a trigger row as pages do.
struct RowOwner : qwx::Panel {
    // The row gets the caption so that it can show and hide it together with its own controls. On
    // each change of the setup, the watcher sets the target again from the guarded pointer, since
    // the reference given here might no longer be valid by then.
    RowOwner(wxWindow* parent, Channel& channel, EventEffectCode effect) : Panel(parent), target(&channel) {
        wxSizer* const sizer = row.create(this, effect, caption);
        SetSizer(qwx::SizerChain::horizontal().add(caption).add(sizer, 1).build());
        row.setTarget(&channel);
        watcher.watch(&channel.getSetup());
        watcher.changed.connect(this, [this] { row.setTarget(target.get()); });
    }

    const quor::GuardedPtr<Channel> target;
    // Owned by the panel as a child window, so nothing here deletes it. It exists before the
    // constructor's body hands it to the row.
    qwx::Label* const caption = new qwx::Label(this, "Start");
    TriggerSelectorUI row;
    SetupWatcher watcher;
};

class TriggerRows : public EventWindowTest {
  protected:
    // The members below are created before this body runs, so settle() already covers the new row.
    explicit TriggerRows(uint16_t displayType = DISPLAY_JW24) : EventWindowTest(displayType) { settle(); }

    TriggerSelectorDialog& openDialog() {
        // The place moves through x = 5, 25 and 45, so no two clicks in a row hit the same spot.
        click(row.link(), {5 + 20 * (clicks++ % 3), row.link().GetSize().y / 2}); // avoids a double click
        EXPECT_TRUE(runUntil([this] { return row.dialog() && row.dialog()->IsActive(); }));
        settle();
        return *row.dialog();
    }
    void selectScreen(int screen, int modifiers = wxMOD_NONE) {
        clickRow(row.dialog()->screensList()->grid(), screen, modifiers);
    }
    void addInDialog(const char* name) {
        // The answer is arranged before the button is pressed, because the picker opens in the
        // course of that press. The casts to references throw if some other dialog turns up.
        inNextDialog([this, name](wxDialog& dialog) {
            dynamic_cast<ChannelSelectionDialog&>(dialog).selectChannel(&channel(name));
            dynamic_cast<qwx::Dialog&>(dialog).accept();
        });
        row.dialog()->channelEditor().button(qwx::GenericModelEditor::Action::Add)->press();
    }
    quor::String linkText() const { return row.link().GetLabel(); }

    RowOwner* const owner = new RowOwner(frame, channel("Stint"), Effect::Start);
    // Has to follow owner, as members are initialised in the order of their declaration.
    TriggerSelectorUI& row = owner->row;
};

TEST_F(TriggerRows, WriteWhatIsChosenOnSeveralScreensAndClearIt) {
    // A Stop trigger must leave the row for Start empty.
    choose(2, Effect::Stop, {upHold});
    EXPECT_EQ(linkText(), "configure...");
    EXPECT_FALSE(row.clearButton().IsShown());
    TriggerSelectorDialog& dialog = openDialog();
    EXPECT_EQ(dialog.GetTitle(), L"Select Start Trigger");
    EXPECT_TRUE(changesNothing(*setup, [&] {
        click(*dialog.kindsOfButton(EventKey::Up), {5, 5});
        // Screen 1 is listed only along with the unused screens. Hiding these again drops it from
        // the selection, which goes back to all screens, but Hot stays chosen for screen 1 and is
        // written on acceptance.
        dialog.screensList()->showUnusedBox().SetValue(true);
        settle();
        selectScreen(1, wxMOD_CONTROL);
        // Although the click with Ctrl would extend a selection, the entry for all screens gives
        // way, and screen 1 is selected alone.
        EXPECT_EQ(dialog.screensList()->selectedPageIds(), std::vector<uint16_t>{1});
        EXPECT_EQ(dialog.kindsOfButton(EventKey::Up)->firstSelectedIndex(), -1);
        addInDialog("Hot");
        addInDialog("Hot");
        EXPECT_EQ(dialog.channelEditor().grid().rowCount(), 1);
        dialog.screensList()->showUnusedBox().SetValue(false);
        settle();
        EXPECT_EQ(dialog.screensList()->selectedPageIds(), std::vector<uint16_t>{PAGE_ALL_SCREENS});
        EXPECT_EQ(dialog.kindsOfButton(EventKey::Up)->firstSelectedIndex(), 0);
    }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { dialog.accept(); }));
    settle();
    EXPECT_FALSE(row.dialog());
    EXPECT_EQ(linkText(), "Multiple Screens: { Mixed Configurations }");
    EXPECT_EQ(row.link().GetToolTipText(), L"All Screens:\nUp Button [Click]\n\nScreen 1:\nHot:");

    choose(1, Effect::Start, {upHold}, {"Hot"});
    // Removes the Up click for all screens and the channel Hot on screen 1, but not the Up hold
    // there.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(row.clearButton()); }));
    settle();
    EXPECT_EQ(linkText(), "Screen 1: Up Button [Hold]");
    EXPECT_FALSE(row.clearButton().IsShown()) << "buttons of single screens stay";
    choose(1, Effect::Start, {});
    settle();
    EXPECT_EQ(linkText(), "configure...");
    EXPECT_TRUE(row.link().GetToolTipText().empty());
}

TEST_F(TriggerRows, OfAMenuHoldOnItsScreen) {
    constexpr uint16_t ownScreen = 1;
    constexpr uint16_t otherScreen = 2;
    // Ties the row to one page: it then tells the triggers of that page and of all screens, but
    // not those of screen 2.
    row.setPage(page(ownScreen));
    choose(otherScreen, Effect::Start, {upHold});
    settle();
    EXPECT_EQ(linkText(), "configure...");
    choose(PAGE_ALL_SCREENS, Effect::Start, {upClick});
    settle();
    EXPECT_EQ(linkText(), "All Screens: Up Button [Click]");
    EXPECT_FALSE(row.clearButton().IsShown()) << "other menus use it, too";

    choose(ownScreen, Effect::Start, {selectLongClick});
    settle();
    TriggerSelectorDialog& dialog = openDialog();
    // The kinds of a button are listed as Click, Long Click and Hold, so the long click has index
    // 1.
    EXPECT_EQ(dialog.kindsOfButton(EventKey::Select)->firstSelectedIndex(), 1) << "its own screen's trigger";
    dialog.cancel();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(row.clearButton()); }));
    settle();
    EXPECT_EQ(linkText(), "All Screens: Up Button [Click]");
    // The setup still has the triggers for all screens and for screen 2, which the row's button
    // must not touch.
    EXPECT_EQ(summary(Effect::Start), "Multiple Screens: { Mixed Configurations }");

    // The menu's page gets the number of the other page.
    edit([this] {
        // The other page gives up its number first, so that two pages never share it.
        page(otherScreen)->changeValueT<uint16_t>(VID_IDNUM, 99);
        page(ownScreen)->changeValueT<uint16_t>(VID_IDNUM, otherScreen);
    });
    // Number 2 now means the menu's own page. The row follows the page and not its former number,
    // so it offers to clear this trigger.
    choose(otherScreen, Effect::Start, {upHold});
    settle();
    EXPECT_TRUE(row.clearButton().IsShown());
}

TEST_F(TriggerRows, KeepTheChoiceWhileTheSetupChanges) {
    TriggerSelectorDialog& dialog = openDialog();
    dialog.kindsOfButton(EventKey::Down)->setSelected(2, true);
    addInDialog("Hot");
    addInDialog("Dry");
    channel("Hot").remove();
    settle();
    // The watcher has set the same channel as the target again, which must not close the dialog.
    // Only the removed Hot leaves its list, and the Down hold and Dry are still there to be
    // accepted.
    ASSERT_EQ(row.dialog(), &dialog);
    EXPECT_EQ(dialog.channelEditor().grid().rowCount(), 1);
    dialog.accept();
    EXPECT_EQ(summary(Effect::Start), "All Screens: Down Button [Hold] Dry: ");
}

TEST_F(TriggerRows, FollowWhatIsChangedElsewhereUntilTheUserChooses) {
    choose(0, Effect::Start, {upHold}, {"Hot"});
    settle();
    TriggerSelectorDialog& dialog = openDialog();
    // The user hasn't chosen anything yet, so the open dialog takes over what the setup says:
    // Click in place of Hold, and later both channels once the removal of Hot is undone.
    choose(0, Effect::Start, {upClick}, {"Hot", "Dry"});
    settle();
    channel("Hot").remove();
    settle();
    EXPECT_EQ(dialog.channelEditor().grid().rowCount(), 1);
    history.undo();
    settle();
    EXPECT_EQ(dialog.kindsOfButton(EventKey::Up)->firstSelectedIndex(), 0);
    EXPECT_EQ(dialog.channelEditor().grid().rowCount(), 2);
    EXPECT_TRUE(changesNothing(*setup, [&] { dialog.accept(); }));
}

TEST_F(TriggerRows, KeepTheChoiceOfAScreenThatIsMovedMeanwhile) {
    choose(1, Effect::Start, {upHold});
    settle();
    TriggerSelectorDialog& dialog = openDialog();
    ASSERT_EQ(dialog.screensList()->selectedPageIds(), std::vector<uint16_t>{1});
    EXPECT_FALSE(dialog.screensList()->showUnusedBox().GetValue()) << "the user's choice stays";
    dialog.kindsOfButton(EventKey::Down)->setSelected(0, true);
    // The choice belongs to the page and moves along with it from 1 to 13, as does the selection
    // in the list.
    setup->part<Screen>().movePage(1, 13);
    settle();
    EXPECT_EQ(dialog.screensList()->selectedPageIds(), std::vector<uint16_t>{13});
    EXPECT_EQ(dialog.kindsOfButton(EventKey::Down)->firstSelectedIndex(), 0);
    history.undo();
    // No settle() follows, so accept() can't count on an update of the dialog and must use the
    // number that the page has at that moment, 2.
    setup->part<Screen>().movePage(1, 2);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { dialog.accept(); }));
    EXPECT_EQ(summary(Effect::Start), "Screen 2: Down Button [Click], Up Button [Hold]");
}

TEST_F(TriggerRows, DropTheChoiceWhenTheDialogIsClosedForThem) {
    const std::function<void()> ends[] = {
        [this] { row.dialog()->cancel(); },
        [this] { row.setRowShown(false); },
        [this] { row.setTarget(&channel("Hot")); },
    };
    for (const auto& end : ends) {
        // The second way to end hides the row, which would leave no link to click in the next
        // pass.
        row.setRowShown(true);
        settle();
        const quor::GuardedPtr dialog(&openDialog());
        dialog->kindsOfButton(EventKey::Up)->setSelected(0, true);
        EXPECT_TRUE(changesNothing(*setup, end));
        // The dialog is destroyed with some delay. Waiting for the guarded pointer to become null
        // makes sure that the next pass opens a new one.
        EXPECT_TRUE(runUntil([&] { return !dialog; }));
    }
}

TEST_F(TriggerRows, StayHiddenUntilTheirOwnerShowsThem) {
    row.setRowShown(false);
    // The change makes the watcher set the target again, which must not bring a hidden row back.
    choose(0, Effect::Start, {upClick});
    settle();
    EXPECT_FALSE(row.link().IsShown() || row.clearButton().IsShown() || owner->caption->IsShown());
    row.setRowShown(true);
    EXPECT_TRUE(row.link().IsShown() && row.clearButton().IsShown() && owner->caption->IsShown());
}

TEST_F(TriggerRows, TellWhyKeysRanOutAndLetTheUserChooseAgain) {
    // Leaves no key for Hot, so accepting fails as a whole, and the Up click isn't written either.
    takeKeys(0);
    TriggerSelectorDialog& dialog = openDialog();
    dialog.kindsOfButton(EventKey::Up)->setSelected(0, true);
    addInDialog("Hot");
    // Has to be arranged beforehand, since the message appears while accept() is running.
    answerNextNativeDialog(GTK_RESPONSE_OK);
    EXPECT_TRUE(changesNothing(*setup, [&] { dialog.accept(); }));
    settle();
    EXPECT_EQ(row.dialog(), &dialog);
}

TEST_F(TriggerRows, HaveADialogForBothThemes) {
    choose(0, Effect::Start, {upClick, selectLongClick}, {"Hot", "Dry"});
    inBothThemes([this](const std::string& ending) {
        // Built without the row, so the dialog reads the triggers from the setup itself. The
        // ending keeps the pictures of the two themes apart.
        auto* const dialog = new TriggerSelectorDialog(frame, channel("Stint"), Effect::Start);
        dialog->screensList()->showUnusedBox().SetValue(true);
        dialog->Show();
        EXPECT_TRUE(runUntil([dialog] { return dialog->IsActive(); }));
        keepPicture(*dialog, "trigger_dialog" + ending);
    });
}

class TriggerRowsForAllScreens : public TriggerRows {
  protected:
    TriggerRowsForAllScreens() : TriggerRows(DISPLAY_KLX_JW7) {}
};

TEST_F(TriggerRowsForAllScreens, HaveADialogWithoutScreens) {
    TriggerSelectorDialog& dialog = openDialog();
    EXPECT_FALSE(dialog.screensList());
    keepPicture(dialog, "trigger_dialog_single");
    dialog.kindsOfButton(EventKey::Up)->setSelected(1, true);
    dialog.accept();
    // With no list of screens, the choice goes to all of them. This display calls the key Up its
    // Page Button.
    EXPECT_EQ(summary(Effect::Start), "All Screens: Page Button [Long Click]");
}

TEST_F(TriggerRowsForAllScreens, OnlyTellTheTriggersOfPredefinedChannels) {
    // The triggers of this channel are fixed, so a plain label tells them in place of the link and
    // the clear button.
    row.setTarget(&channel("Count Up Timer"));
    EXPECT_EQ(row.summaryLabel().GetLabelText(), L"All Screens: Reset Button [Click, Long Click, Hold]");
    EXPECT_FALSE(row.link().IsShown() || row.clearButton().IsShown());
    row.setTarget(&channel("Stint"));
    EXPECT_TRUE(row.link().IsShown());
    EXPECT_FALSE(row.summaryLabel().IsShown());

    // A predefined channel without triggers has nothing to tell, so the row hides itself and the
    // caption.
    row.setTarget(&channel("Time"));
    EXPECT_FALSE(row.isRowShown() || owner->caption->IsShown());
    // A new target alone doesn't bring the hidden row back, although the same channel had its
    // triggers told above.
    row.setTarget(&channel("Count Up Timer"));
    EXPECT_FALSE(row.isRowShown() || row.summaryLabel().IsShown());
}

} // namespace
