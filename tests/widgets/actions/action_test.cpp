/*
 * Runs one action through menus, menu bars, tool bars and shortcuts, and checks when it fires and
 * when a focused control, an open menu or a text keeps the input. The fixture counts the runs of
 * its shared action; tests that care about order append to a string instead. A test configures the
 * action on the frame, gives a control the focus, lets the windows settle, and then sends real
 * keys and clicks. Counts add up within a test, so an expectation depends on the input before it.
 */
#include "widgets/actions/action.h"

#include <wx/aui/auibar.h>
#include <wx/dialog.h>
#include <wx/textctrl.h>

#include "support/window_test.h"
#include "widgets/actions/action_handler.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/gtk_calls.h"
#include "widgets/frames/frame.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/panel.h"
#include "widgets/windows/typed_text.h"

namespace {

class Actions : public WindowTest {
  protected:
    qwx::Action action;
    int runs = 0;

    // Connecting again later adds a listener and leaves this one in place, so `runs` goes on
    // counting in tests that connect their own.
    void SetUp() override {
        action.triggered.connect(&action, [this] { ++runs; });
    }
};

TEST_F(Actions, LookTheSameInMenusAndToolBars) {
    action.setCheckable(true);
    action.configure(frame, "Lock &Layout\tCtrl-L", "Protects the layout");
    qwx::MenuPopup menu;
    auto* item = menu.append(action);
    auto* toolBar = new wxAuiToolBar(frame);
    action.addTo(*toolBar);
    // The text after the tab is split off as the shortcut, while the ampersand stays in the label.
    // The tool bar has no label to show the shortcut with, so it follows the description in the
    // tool tip, written with a plus sign.
    EXPECT_EQ(action.label(), "Lock &Layout");
    EXPECT_EQ(item->GetItemLabelText().utf8_string(), "Lock Layout");
    EXPECT_EQ(toolBar->GetToolShortHelp(action.id()).utf8_string(), "Protects the layout (Ctrl+L)");

    // A change of the checked state runs the action, which is the one run expected below.
    // Disabling and relabelling add none, but must reach the item and the tool that exist already.
    action.setChecked(true);
    action.setEnabled(false);
    action.setLabel("Unlock");
    EXPECT_TRUE(item->IsChecked());
    EXPECT_FALSE(item->IsEnabled());
    EXPECT_EQ(item->GetItemLabelText().utf8_string(), "Unlock");
    EXPECT_TRUE(toolBar->GetToolToggled(action.id()));
    EXPECT_FALSE(toolBar->GetToolEnabled(action.id()));
    EXPECT_EQ(runs, 1);
    // The action is checked already, so nothing changes and no run is added. `trigger` then
    // reports false because the action is disabled.
    action.setChecked(true);
    EXPECT_FALSE(action.trigger());
    EXPECT_EQ(runs, 1);
}

TEST_F(Actions, HaveAnIconOrATick) {
    action.setCheckable(true);
    action.configure(frame, "Lock Layout", {}, FindThemedPng("lock"));
    qwx::MenuPopup menu;
    const wxMenuItem* const item = menu.append(action);
    // An action with an icon gets a plain item that shows the bitmap, even though the action is
    // checkable. The state is still kept in the action: triggering it turns it on.
    EXPECT_FALSE(item->IsCheckable());
    EXPECT_TRUE(item->GetBitmap().IsOk());
    EXPECT_TRUE(action.trigger());
    EXPECT_TRUE(action.isChecked());
}

TEST_F(Actions, RunFromMenusBarsAndToolBars) {
    action.configure(frame, "&Run\tCtrl-R");
    // The menu is on the heap because the menu bar takes ownership of it, and the frame that of
    // the bar.
    auto* menu = new qwx::MenuPopup;
    menu->append(action);
    auto* bar = new wxMenuBar;
    bar->Append(menu, quor::String("&Tools"));
    frame->SetMenuBar(bar);
    auto* toolBar = new wxAuiToolBar(frame);
    action.addTo(*toolBar);
    toolBar->Realize();
    settle();

    press('R', wxMOD_CONTROL);
    EXPECT_EQ(runs, 1);
    // Alt+T opens the menu by the marked letter of its title, and a plain R then chooses the item
    // by its own. The menu has to be open before the second key is sent.
    press('T', wxMOD_ALT);
    settle();
    press('r');
    EXPECT_EQ(runs, 2);
    wxRect place;
    // The second listener records where the tool is, so that a handler could place something
    // beside it. The rectangle is in the tool bar's coordinates, like that of `GetToolRect`.
    action.triggered.connect(&action, [&](bool, qwx::ActionEventArgs& args) { place = args.toolRect; });
    click(*toolBar, toolBar->GetToolRect(action.id()).GetPosition() + wxPoint(5, 5));
    EXPECT_EQ(runs, 3);
    EXPECT_EQ(place, toolBar->GetToolRect(action.id()));
}

TEST_F(Actions, LeaveTheKeysToAnOpenMenu) {
    auto* const panel = new qwx::Panel(frame);
    panel->setFocusRule(qwx::FocusRule::Accepts);
    int keys = 0;
    // Skipping lets the key go on to the shortcuts, so this listener counts keys without holding
    // them back.
    panel->Bind(wxEVT_KEY_DOWN, [&](wxKeyEvent& event) {
        event.Skip();
        ++keys;
    });
    action.configure(frame, "&Delete\tDel");
    qwx::Action none;
    none.configure(frame, "Select None\tEsc");
    // Both actions count in `runs`, so a single zero below shows that neither Delete nor Escape
    // has run its action.
    none.triggered.connect(&action, [this] { ++runs; });
    auto* const menu = new qwx::MenuPopup;
    menu->append(action);
    auto* const bar = new wxMenuBar;
    bar->Append(menu, quor::String("&Edit"));
    frame->SetMenuBar(bar);
    panel->SetFocus();
    settle();
    const auto openByMouse = [&] {
        // The menu bar lies above the frame's client area, hence the negative y. The menu opens
        // some time after the click, so the keys must wait until GTK reports it.
        click(*frame, {15, -10});
        ASSERT_TRUE(runUntil([] { return qwx::gtk::openMenuArea().has_value(); }));
        settle();
    };
    openByMouse();
    // Delete does nothing to the open menu and Escape closes it. Neither reaches the shortcuts or
    // the focused panel, though both keys belong to actions.
    press(WXK_DELETE);
    EXPECT_TRUE(qwx::gtk::openMenuArea());
    press(WXK_ESCAPE);
    EXPECT_FALSE(qwx::gtk::openMenuArea());
    EXPECT_EQ(runs, 0);
    EXPECT_EQ(keys, 0);
    openByMouse();
    // The menu opened by the mouse has no chosen item yet: Down moves to the first, and Return
    // runs it.
    press(WXK_DOWN);
    press(WXK_RETURN);
    EXPECT_EQ(runs, 1);
}

TEST_F(Actions, RunOnceInMenusThatAreFilledAgain) {
    action.configure(frame, "Run");
    qwx::MenuPopup menu;
    for (int round = 0; round < 3; ++round) {
        // Each round adds a new item for the same action and destroys it at the end. If the
        // handler of an earlier item still answered, the second round would add two runs and give
        // 3 instead of 2.
        auto* item = menu.append(action);
        wxCommandEvent chosen(wxEVT_MENU, item->GetId());
        menu.ProcessEvent(chosen);
        EXPECT_EQ(runs, round + 1);
        menu.Destroy(item);
    }
}

TEST_F(Actions, LeaveTheKeysOfTextsToTheText) {
    auto* panel = new qwx::Panel(frame);
    auto* field = new wxTextCtrl(panel, wxID_ANY, quor::String("abc"));
    settle();
    action.configure(frame, "&Delete\tDel");
    qwx::Action save;
    int saves = 0;
    save.triggered.connect(&save, [&] { ++saves; });
    save.configure(frame, "&Save\tCtrl-S");
    runPosted();

    field->SetFocus();
    field->SetInsertionPoint(0);
    // Delete is a key that the text needs itself, so it removes the "a" of "abc" and the action
    // doesn't run. Ctrl+S means nothing to the field and gets through to its action.
    press(WXK_DELETE);
    press('S', wxMOD_CONTROL);
    EXPECT_EQ(field->GetValue().utf8_string(), "bc");
    EXPECT_EQ(runs, 0);
    EXPECT_EQ(saves, 1);

    auto* list = new qwx::Panel(panel);
    // The list takes the focus but isn't a text, so the same Delete now runs the action.
    list->setFocusRule(qwx::FocusRule::Accepts);
    list->SetFocus();
    settle();
    press(WXK_DELETE);
    EXPECT_EQ(runs, 1);
    // The new shortcut replaces the one from the label: Delete stops working, and F7 takes over.
    action.setAccelerator(wxACCEL_NORMAL, WXK_F7);
    runPosted();
    press(WXK_DELETE);
    EXPECT_EQ(runs, 1);
    press(WXK_F7);
    EXPECT_EQ(runs, 2);
}

TEST_F(Actions, FollowWhatTheFocusedControlLeaves) {
    auto* const panel = new qwx::Panel(frame);
    panel->setFocusRule(qwx::FocusRule::Accepts);
    std::string keys;
    panel->Bind(wxEVT_KEY_DOWN, [&](wxKeyEvent& event) {
        // Holding Control sends a key event of its own, which would otherwise add a character to
        // the log.
        if (event.GetKeyCode() != WXK_CONTROL) keys += char(event.GetKeyCode());
        event.Skip(event.GetKeyCode() != 'D');
    });
    // Character events carry the typed "c" in lower case, while key events carry "C". The panel
    // thus takes D at the first stage and C at the second.
    panel->Bind(wxEVT_CHAR, [&](wxKeyEvent& event) { event.Skip(event.GetKeyCode() != 'c'); });
    panel->SetFocus();
    settle();
    qwx::Action disabled;
    // This action has the same key as the first one below. Being disabled, it mustn't keep A from
    // the enabled one.
    disabled.configure(frame, "Off\tA");
    disabled.setEnabled(false);
    qwx::Action actions[4];
    const char* const titles[] = {"a\tA", "b\tCtrl-B", "c\tC", "d\tCtrl-D"};
    for (int each = 0; each < 4; ++each) {
        actions[each].configure(frame, titles[each]);
        // The index is copied, since the loop's variable is gone when the action runs.
        actions[each].triggered.connect([&, each] { keys += char('0' + each); });
    }
    press('a');
    press('b', wxMOD_CONTROL);
    press('c');
    press('d', wxMOD_CONTROL);
    // Letters are logged by the key event, digits by the actions. A and Ctrl+B pass both stages
    // and are followed by 0 and 1; C and Ctrl+D are taken by the panel, so 2 and 3 are absent.
    EXPECT_EQ(keys, "A0B1CD");
}

TEST_F(Actions, RunOnceWhatIsTypedIsCommitted) {
    auto* const panel = new qwx::Panel(frame);
    auto* const edit = new qwx::TextEdit(panel, "old");
    edit->SetSize(10, 10, 200, 34);
    settle();
    std::string order;
    bool isRefused = false;
    edit->committed.connect([&](const quor::String& text) {
        order += text.toUtf8() + ' ';
        // A refusal noted while the text is committed stops the action that caused the commit, so
        // "saved" is missing after "bad".
        if (isRefused) qwx::noteRefusal();
    });
    action.configure(frame, "Save\tCtrl-S");
    action.triggered.connect([&] { order += "saved "; });
    qwx::Action undo;
    undo.configure(frame, "Undo\tCtrl-Z");
    undo.setTakesBackTyping();
    undo.triggered.connect([&] { order += "undone "; });

    typeOver(*edit, "new");
    press('S', wxMOD_CONTROL);
    EXPECT_EQ(std::exchange(order, {}), "new saved ");
    isRefused = true;
    typeOver("bad");
    press('S', wxMOD_CONTROL);
    EXPECT_EQ(std::exchange(order, {}), "bad ");
    typeOver("other");
    // With uncommitted typing in the edit, undo drops that typing and goes back to the last
    // committed text, "bad", without committing or running its own listener. Only when nothing is
    // left to take back does Ctrl+Z undo for real.
    press('Z', wxMOD_CONTROL);
    EXPECT_EQ(edit->text(), "bad");
    type("x");
    undo.trigger(); // from a menu
    EXPECT_EQ(edit->text(), "bad");
    EXPECT_EQ(std::exchange(order, {}), "");
    press('Z', wxMOD_CONTROL);
    EXPECT_EQ(order, "undone ");
}

TEST_F(Actions, HaveTheirShortcutsInFramesOfTheirWindowButNotInDialogs) {
    action.configure(frame, "&Save\tCtrl-S");
    const auto pressIn = [&](wxTopLevelWindow* window) {
        auto* field = new wxTextCtrl(window, wxID_ANY);
        window->Show();
        // A new window becomes active some time after `Show`. Keys sent earlier could still go to
        // the window before it.
        ASSERT_TRUE(runUntil([&] { return window->IsActive(); }));
        field->SetFocus();
        settle();
        press('S', wxMOD_CONTROL);
        window->Destroy();
    };
    pressIn(new qwx::Frame(frame, "Floating", {300, 200}));
    EXPECT_EQ(runs, 1);
    pressIn(new wxDialog(frame, wxID_ANY, wxEmptyString));
    EXPECT_EQ(runs, 1);
}

TEST_F(Actions, AreAnnouncedBeforeTheyRun) {
    action.configure(frame, "Run");
    std::string order;
    // This listener is connected first, so the order below doesn't come from the order of the
    // connections.
    action.triggered.connect(&action, [&] { order += 'r'; });
    qwx::ActionHandler::instance().announced.connect(&action, [&] { order += 'a'; });
    action.trigger();
    EXPECT_EQ(order, "ar");
}

TEST_F(Actions, ThatTextsHaveTooBelongToTheFocusedOne) {
    auto* const panel = new qwx::Panel(frame);
    auto* const text = new qwx::TextEdit(panel, "Oil Temp");
    auto* const button = new qwx::Button(panel, "Other");
    panel->SetSizer(qwx::SizerChain::vertical().add(text).add(button).build());
    settle();
    qwx::Action cut, paste;
    bool isGaugeSelected = false;
    for (auto [each, command] : {std::pair(&cut, qwx::TextCommand::Cut), {&paste, qwx::TextCommand::Paste}}) {
        each->setTextCommand(command);
        // The pointer is captured by value because the loop's variable ends with its round, while
        // the callback is used later.
        each->refresh = [&, each = each] { each->setEnabled(isGaugeSelected); };
        each->triggered.connect(each, [this] { ++runs; });
    }
    text->SetFocus();
    settle();
    text->SetInsertionPointEnd(); // the focus selects the whole text
    EXPECT_FALSE(cut.trigger());
    // Cutting the first four characters, "Oil ", leaves "Temp", and pasting at the end gives
    // "TempOil ". The edit does this itself, so `runs` stays 0 even though `refresh` would disable
    // both actions. The paste may arrive later, hence the wait.
    text->SetSelection(0, 4);
    EXPECT_TRUE(cut.trigger());
    EXPECT_EQ(text->text(), "Temp");
    text->SetInsertionPointEnd();
    int commits = 0;
    text->committed.connect(text, [&] { ++commits; });
    EXPECT_TRUE(paste.trigger());
    EXPECT_TRUE(runUntil([&] { return text->text() == "TempOil "; }));
    EXPECT_EQ(commits, 0); // the text may still be incomplete
    EXPECT_EQ(runs, 0);

    button->SetFocus();
    settle();
    EXPECT_FALSE(cut.trigger());
    // Nothing but this flag changes between the two calls, so `trigger` has to call `refresh`
    // before it decides whether the action is enabled.
    isGaugeSelected = true;
    EXPECT_TRUE(cut.trigger());
    EXPECT_EQ(runs, 1);
}

} // namespace
