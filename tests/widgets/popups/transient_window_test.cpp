/*
 * Checks popups that close when the user turns elsewhere but leave the keyboard focus where it
 * was. The fixture opens a popup below its opener, whose text field has the focus, and counts how
 * often the closing is told. Tests then send input inside, outside and in other windows, and also
 * try nested popups, popups above a dialog and popups that are destroyed as they close. A separate
 * test checks the arithmetic that places a popup beside its anchor.
 */
#include "widgets/popups/transient_window.h"

#include <wx/sizer.h>
#include <wx/textctrl.h>

#include "support/another_program.h"
#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/frames/dialog.h"
#include "widgets/popups/popup_placement.h"
#include "widgets/popups/transient_frame.h"
#include "widgets/windows/panel.h"

namespace {

class TransientWindows : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
    qwx::Panel* const opener = new qwx::Panel(panel);
    wxTextCtrl* const field = new wxTextCtrl(opener, wxID_ANY);
    // This field lies in the panel but outside the opener, so focusing it counts as turning
    // elsewhere.
    wxTextCtrl* const other = new wxTextCtrl(panel, wxID_ANY, wxString(), wxPoint(10, 400));
    qwx::TransientWindow* const popup = new qwx::TransientWindow(opener);
    qwx::Button* const button = new qwx::Button(popup, "Inside");
    int closings = 0;

    void SetUp() override {
        opener->SetSize(10, 10, 200, 40);
        popup->dismissed.connect([this] { ++closings; });
        open();
    }
    void open() {
        field->SetFocus();
        settle();
        popup->SetSize(wxRect(panel->ClientToScreen(wxPoint(10, 60)), wxSize(200, 100)));
        popup->popup();
        settle();
        // Dismissals from earlier rounds are dropped here, so a test counts only what happens
        // after open().
        closings = 0;
        ASSERT_TRUE(popup->IsShown());
    }
};

TEST_F(TransientWindows, CloseWhenTheUserTurnsElsewhere) {
    wxFrame second(frame, wxID_ANY, wxString(), {900, 40}, {200, 200});
    second.Show();
    ASSERT_TRUE(runUntil([&] { return second.IsActive(); }));
    // The second frame took the activation when it was shown. The popup's own frame has to be
    // active again before the cases start, or the popup could close for that reason.
    frame->Raise();
    ASSERT_TRUE(runUntil([&] { return frame->IsActive(); }));
    const struct {
        const char* name;
        std::function<void()> input;
        bool closes;
    } cases[] = {
        {"the mouse goes by", [&] { moveMouse(*panel, {500, 500}); }, false},
        {"a click inside", [&] { click(*button); }, false},
        {"a key", [&] { press('A'); }, false},
        {"a click outside", [&] { click(*panel, {500, 500}); }, true},
        {"a right click outside", [&] { click(*panel, {500, 500}, wxMOUSE_BTN_RIGHT); }, true},
        {"Escape", [&] { press(WXK_ESCAPE); }, true},
        {"the focus within the opener", [&] { opener->SetFocus(); }, false},
        {"the focus elsewhere", [&] { other->SetFocus(); }, true},
        {"a window is resized", [&] { frame->SetClientSize(790, 600); }, true},
        {"a window is moved", [&] { second.Move(800, 60); }, true},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        open();
        each.input();
        settle();
        // Closing may take a moment, so only the cases that expect it wait for it.
        EXPECT_TRUE(!each.closes || runUntil([&] { return !popup->IsShown(); }));
        EXPECT_EQ(popup->IsShown(), !each.closes);
        EXPECT_EQ(closings, each.closes);
        // A popup that is still open closes now and tells it for the first time; one that has
        // closed already must not tell it again. Both ways the count is 1.
        popup->dismiss();
        EXPECT_EQ(closings, 1);
    }
}

TEST_F(TransientWindows, CloseWhenTheUserGoesToAnotherProgram) {
    const AnotherProgram dataSheet;
    EXPECT_TRUE(runUntil([&] { return !popup->IsShown(); }));
}

TEST_F(TransientWindows, LeaveTheKeyboardWhereItIs) {
    int clicks = 0;
    button->clicked.connect([&] { ++clicks; });
    click(*button);
    EXPECT_EQ(clicks, 1);
    // The click on the button must not have taken the focus, or the letters would miss the field.
    type("ab");
    EXPECT_EQ(field->GetValue().utf8_string(), "ab");

    // In wxWidgets a handler that does not call Skip() has processed the event, and that is how
    // the opener claims the key.
    opener->Bind(wxEVT_KEY_DOWN, [](wxKeyEvent&) {});
    press(WXK_ESCAPE);
    EXPECT_TRUE(popup->IsShown()); // the opener uses Escape itself
}

TEST_F(TransientWindows, HavePopUpsOfTheirOwn) {
    auto* inner = new qwx::TransientWindow(button);
    auto* innerButton = new qwx::Button(inner, "Further inside");
    // The inner popup lies beside the outer one, from x = 300 on, so a click in it is outside the
    // outer popup's area. It still must not close the outer one, because the inner popup was
    // opened from there.
    inner->SetSize(wxRect(panel->ClientToScreen(wxPoint(300, 100)), wxSize(200, 100)));
    inner->popup();
    settle();
    click(*innerButton);
    EXPECT_TRUE(popup->IsShown() && inner->IsShown());
    // One Escape closes only the innermost popup.
    press(WXK_ESCAPE);
    EXPECT_FALSE(inner->IsShown());
    EXPECT_TRUE(popup->IsShown());
}

TEST_F(TransientWindows, CloseAloneAboveADialog) {
    qwx::Dialog dialog(frame, "Form");
    auto* area = new qwx::Panel(&dialog);
    auto* inside = new wxTextCtrl(area, wxID_ANY);
    auto* list = new qwx::TransientWindow(area);
    auto* choice = new qwx::Button(list, "Choice");
    int choices = 0;
    choice->clicked.connect([&] { ++choices; });
    // ShowModal() blocks, so the steps are queued first and run inside its event loop. The lambda
    // may hold references to the locals because ShowModal() returns before they end.
    dialog.CallAfter([&] {
        EXPECT_TRUE(runUntil([&] { return dialog.IsActive(); }));
        inside->SetFocus();
        list->SetSize(wxRect(dialog.ClientToScreen(wxPoint(20, 60)), wxSize(200, 100)));
        list->popup();
        settle();
        click(*choice);
        EXPECT_EQ(choices, 1);
        press(WXK_ESCAPE);
        EXPECT_FALSE(list->IsShown());
        EXPECT_TRUE(dialog.IsShown());
        // With the list gone, the second Escape reaches the dialog and ends it with wxID_CANCEL.
        // Without this step ShowModal() would not return.
        press(WXK_ESCAPE);
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_CANCEL);
}

TEST_F(TransientWindows, MayEndWithTheirClosing) {
    const quor::GuardedPtr<qwx::TransientWindow> guard(popup);
    popup->setDestroyOnClose();
    click(*panel, {500, 500});
    EXPECT_TRUE(runUntil([&] { return !guard; }));
    // Another click shows that nothing still passes input to the destroyed popup.
    click(*panel, {500, 500});
}

TEST_F(TransientWindows, OfferTheirInputToFrames) {
    // Records the input offered to it: 'm' for a left click, the key code for a key press and '^'
    // for a release. A result of 1 keeps the event from going further, while -1 lets it pass on.
    struct Menu : qwx::TransientFrame {
        using TransientFrame::TransientFrame;
        std::string seen;
        int onMouseEvent(wxMouseEvent& event) override {
            if (event.LeftDown()) seen += 'm';
            return -1;
        }
        int onKeyDown(wxKeyEvent& event) override {
            seen += static_cast<char>(event.GetKeyCode());
            return event.GetKeyCode() == 'A' ? 1 : -1;
        }
        int onKeyUp(wxKeyEvent&) override {
            seen += '^';
            return 1;
        }
    };
    // The fixture's popup has to go first, since the menu takes its place on the screen.
    popup->dismiss();
    auto* menu = new Menu(opener);
    menu->SetSize(wxRect(panel->ClientToScreen(wxPoint(10, 60)), wxSize(200, 100)));
    menu->popup();
    settle();
    click(*menu);
    type("ab");
    // Letter key codes are upper case, so typing "ab" is seen as A and B. The press of A is kept
    // by the menu and only "b" arrives in the field.
    EXPECT_EQ(menu->seen, "mA^B^");
    EXPECT_EQ(field->GetValue().utf8_string(), "b");
    // The menu returns -1 for Escape too, so the frame's own handling still closes it.
    press(WXK_ESCAPE);
    EXPECT_FALSE(menu->IsShown());
}

TEST(PopupPlaces, AreWhereThereIsRoom) {
    // The screen does not start at zero, so a mix-up of sizes and positions would show. Its right
    // end is at 100 + 1000 = 1100 and its lower end at 50 + 800 = 850.
    const wxRect screen(100, 50, 1000, 800); // a second screen, below a bar
    const struct {
        const char* name;
        wxSize preferred;
        wxRect anchor, place;
    } cases[] = {
        {"below", {250, 300}, {200, 100, 220, 20}, {200, 119, 250, 300}},
        {"as wide as the anchor", {250, 300}, {200, 100, 400, 20}, {200, 119, 400, 300}},
        {"never narrow", {50, 300}, {200, 100, 30, 20}, {200, 119, 200, 300}},
        {"above", {250, 300}, {200, 700, 220, 20}, {200, 400, 250, 300}},
        {"no higher than the room", {250, 900}, {200, 150, 220, 20}, {200, 169, 250, 681}},
        {"back from the right edge", {250, 300}, {1000, 100, 90, 20}, {849, 119, 250, 300}},
        {"from the left edge", {2000, 300}, {200, 100, 90, 20}, {100, 119, 2000, 300}},
    };
    // Below the anchor the popup overlaps it by one pixel: 100 + 20 - 1 = 119. An anchor at 700
    // leaves only 850 - 719 = 131 pixels below, so a popup of 300 goes above, to 700 - 300 = 400.
    // If neither side is high enough, the larger room limits the height: 850 - 169 = 681.
    for (const auto& each : cases)
        EXPECT_EQ(qwx::popupPlace(each.preferred, each.anchor, screen), each.place) << each.name;
}

TEST_F(TransientWindows, TellOnceThatTheyCloseWhenTheyAreDestroyed) {
    // The second handler destroys the popup again while its closing is being told, which must not
    // start another round.
    popup->dismissed.connect([this] { popup->Destroy(); });
    popup->Destroy();
    EXPECT_EQ(1, closings);
}

} // namespace
