#include "widgets/actions/action.h"

#include <wx/aui/auibar.h>
#include <wx/dialog.h>
#include <wx/textctrl.h>

#include "support/window_test.h"
#include "widgets/actions/action_handler.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/frames/frame.h"
#include "widgets/windows/panel.h"

namespace {

class Actions : public WindowTest {
  protected:
    qwx::Action action;
    int runs = 0;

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
    EXPECT_EQ(action.label(), "Lock &Layout");
    EXPECT_EQ(item->GetItemLabelText().utf8_string(), "Lock Layout");
    EXPECT_EQ(toolBar->GetToolShortHelp(action.id()).utf8_string(), "Protects the layout (Ctrl+L)");

    action.setChecked(true);
    action.setEnabled(false);
    action.setLabel("Unlock");
    EXPECT_TRUE(item->IsChecked());
    EXPECT_FALSE(item->IsEnabled());
    EXPECT_EQ(item->GetItemLabelText().utf8_string(), "Unlock");
    EXPECT_TRUE(toolBar->GetToolToggled(action.id()));
    EXPECT_FALSE(toolBar->GetToolEnabled(action.id()));
    EXPECT_EQ(runs, 1);
    action.setChecked(true);
    EXPECT_FALSE(action.trigger());
    EXPECT_EQ(runs, 1);
}

TEST_F(Actions, RunFromMenusBarsAndToolBars) {
    action.configure(frame, "&Run\tCtrl-R");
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
    press('T', wxMOD_ALT);
    settle();
    press('r');
    EXPECT_EQ(runs, 2);
    wxRect place;
    action.triggered.connect(&action, [&](bool, qwx::ActionEventArgs& args) { place = args.toolRect; });
    click(*toolBar, toolBar->GetToolRect(action.id()).GetPosition() + wxPoint(5, 5));
    EXPECT_EQ(runs, 3);
    EXPECT_EQ(place, toolBar->GetToolRect(action.id()));
}

TEST_F(Actions, RunOnceInMenusThatAreFilledAgain) {
    action.configure(frame, "Run");
    qwx::MenuPopup menu;
    for (int round = 0; round < 3; ++round) {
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
    press(WXK_DELETE);
    press('S', wxMOD_CONTROL);
    EXPECT_EQ(field->GetValue().utf8_string(), "bc");
    EXPECT_EQ(runs, 0);
    EXPECT_EQ(saves, 1);

    auto* list = new qwx::Panel(panel);
    list->setFocusRule(qwx::FocusRule::Accepts);
    list->SetFocus();
    settle();
    press(WXK_DELETE);
    EXPECT_EQ(runs, 1);
    action.setAccelerator(wxACCEL_NORMAL, WXK_F7);
    runPosted();
    press(WXK_DELETE);
    EXPECT_EQ(runs, 1);
    press(WXK_F7);
    EXPECT_EQ(runs, 2);
}

TEST_F(Actions, HaveTheirShortcutsInFramesOfTheirWindowButNotInDialogs) {
    action.configure(frame, "&Save\tCtrl-S");
    const auto pressIn = [&](wxTopLevelWindow* window) {
        auto* field = new wxTextCtrl(window, wxID_ANY);
        window->Show();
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
    action.triggered.connect(&action, [&] { order += 'r'; });
    qwx::ActionHandler::instance().announced.connect(&action, [&] { order += 'a'; });
    action.trigger();
    EXPECT_EQ(order, "ar");
}

} // namespace
