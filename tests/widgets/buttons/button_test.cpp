/*
 * Clicks a button by mouse, keys and marked letters, and checks its focus, mouse capture and
 * looks. The fixture's listener counts clicks before those that a test adds, so a click is counted
 * even if a later listener disables or destroys the button. Tests that switch the theme go back to
 * the native one at the end, as the theme is shared by the whole program.
 */
#include "widgets/buttons/button.h"

#include <wx/menu.h>
#include <wx/sizer.h>
#include <wx/textctrl.h>

#include "support/modal_dialog_test.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/frames/frame.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/app.h"
#include "widgets/windows/panel.h"

namespace {

class Buttons : public ModalDialogTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
    qwx::Button* const button = new qwx::Button(panel, "&Apply");
    int clicks = 0;

    void SetUp() override {
        // Without a sizer on the panel, the button would have no useful size for the mouse. It
        // must also be drawn before a test sends input.
        button->SetSize(wxRect({10, 10}, button->GetBestSize()));
        button->clicked.connect(button, [this] { ++clicks; });
        settle();
    }
};

TEST_F(Buttons, AreClickedByMouseAndKeys) {
    int events = 0;
    frame->Bind(wxEVT_BUTTON, [&](wxCommandEvent& event) { events += event.GetEventObject() == button; });
    click(*button);
    doubleClick(*button);
    // Both presses of a double click count, so this is 1 + 2.
    EXPECT_EQ(clicks, 3);
    drag(*button, {5, 5}, {5, 200}); // releasing elsewhere cancels the click
    EXPECT_EQ(clicks, 3);

    EXPECT_TRUE(button->HasFocus());
    press(WXK_SPACE);
    press(WXK_RETURN);
    EXPECT_EQ(clicks, 5);
    // The frame gets an event for each click even though the signal has a listener.
    EXPECT_EQ(events, 5);

    button->Disable();
    click(*button);
    button->press();
    EXPECT_EQ(clicks, 5);
}

TEST_F(Buttons, MayDieOfTheirClick) {
    // The child window is deleted at once, while its click is still being handled. After telling
    // its listeners, the button therefore mustn't touch its own members unchecked.
    button->clicked.connect(button, [this] { button->Destroy(); });
    click(*button);
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(panel->GetChildren().empty());
}

TEST_F(Buttons, TakeTheFocusOnlyWhenTheyMay) {
    auto* field = new wxTextCtrl(panel, wxID_ANY, wxEmptyString, wxPoint(10, 100));
    field->SetFocus();
    button->setAcceptsFocus(false);
    click(*button);
    EXPECT_EQ(clicks, 1);
    EXPECT_TRUE(field->HasFocus());
}

TEST_F(Buttons, LeaveTheMouseToOthersAfterAMessageAboutAText) {
    auto* const field = new qwx::TextEdit(panel);
    field->SetPosition({10, 100});
    field->committed.connect(field, [this](const quor::String&) {
        std::string told;
        // This has to come before the message box, which doesn't return until it is closed.
        confirmNextMessage(told);
        showErrorMessageBox("This name is taken.", frame);
    });
    field->SetFocus();
    type("Oil");
    // The press takes the focus from the field, which commits "Oil" and opens the message in the
    // middle of the click. The button must give up the mouse then, or others would get no clicks,
    // and the interrupted click doesn't count.
    click(*button);
    settle();
    EXPECT_FALSE(wxWindow::GetCapture());
    EXPECT_EQ(clicks, 0);
}

TEST_F(Buttons, KeepTheKeysWhenTheirClickDisablesThem) {
    auto* const next = new qwx::Button(panel, "&Next");
    next->SetSize(wxRect({10, 100}, next->GetBestSize()));
    int escapes = 0;
    frame->Bind(wxEVT_CHAR_HOOK, [&](wxKeyEvent& event) {
        escapes += event.GetKeyCode() == WXK_ESCAPE;
        event.Skip();
    });
    button->clicked.connect(button, [this] { button->Disable(); });
    click(*button);
    // The button has disabled itself but the keyboard isn't lost: Space and Return don't click it,
    // Escape still reaches the frame, and Tab below moves on to the next button.
    for (const int key : {WXK_SPACE, WXK_RETURN, WXK_ESCAPE}) press(key);
    click(*button);
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(escapes, 1);
    press(WXK_TAB);
    EXPECT_TRUE(next->HasFocus());
    press(WXK_TAB);
    EXPECT_TRUE(next->HasFocus()) << "the disabled button gets no focus";
}

TEST_F(Buttons, KeepTheirTextsReadableWhenTheThemeChanges) {
    const auto onLight = button->GetForegroundColour();
    qwx::App::useTheme(qwx::ThemeMode::Dark);
    settle();
    // Luminance goes from 0 to 1, so a gain of more than 0.5 means that dark text has become
    // light.
    EXPECT_GT(button->GetForegroundColour().GetLuminance(), onLight.GetLuminance() + 0.5);
    qwx::App::useTheme(qwx::ThemeMode::Native);
}

TEST_F(Buttons, ShowThatTheyHaveTheKeyboard) {
    auto* const box = new qwx::CheckBox(panel, "Limit");
    box->SetPosition({10, 60});
    auto* const text = new wxTextCtrl(panel, wxID_ANY, {}, {10, 100});
    for (const auto mode : {qwx::ThemeMode::Dark, qwx::ThemeMode::Light}) {
        qwx::App::useTheme(mode);
        const auto around = [&](const wxWindow& control) {
            // The margin of 3 takes in a focus line drawn outside the control.
            return picture(*panel).GetSubImage(control.GetRect().Inflate(3));
        };
        text->SetFocus();
        settle();
        for (const wxWindow* const control : {static_cast<wxWindow*>(button), static_cast<wxWindow*>(box)}) {
            // This picture must be taken before Tab is pressed, as it is what the marked control
            // is compared with.
            const wxImage without = around(*control);
            const auto isMarked = [&] { // themes fade the line in
                const wxImage with = around(*control);
                int bytes = 0;
                for (int byte = 0; byte < 3 * with.GetWidth() * with.GetHeight(); ++byte)
                    bytes += std::abs(with.GetData()[byte] - without.GetData()[byte]) > 100;
                // Only clear changes of more than 100 count, and they must exceed one row of
                // pixels at three bytes each: for a width of 80, more than 240 bytes.
                return bytes > 3 * with.GetWidth();
            };
            // Tab goes through the controls in the order of their creation, so it wraps from the
            // text to the button and then moves to the box.
            press(WXK_TAB);
            EXPECT_TRUE(control->HasFocus() && runUntil(isMarked)) << control->GetName() << int(mode);
        }
    }
    qwx::App::useTheme(qwx::ThemeMode::Native);
}

TEST_F(Buttons, KnowTheirLetter) {
    // A doubled ampersand is a literal one and marks nothing. In "&&&Go", the first two make the
    // literal and the third marks G; "R&&D" has no letter, which gives 0.
    const std::pair<const char*, int> cases[] = {{"&apply", 'A'},       {"Cut && &Paste", 'P'},
                                                 {"A && B && &c", 'C'}, {"R&&D", 0},
                                                 {"&&&Go", 'G'},        {"Plain", 0}};
    for (const auto& [label, letter] : cases) {
        button->SetLabel(quor::String(label));
        EXPECT_EQ(int(button->mnemonic().GetValue()), letter) << label;
    }
}

TEST_F(Buttons, OfAFramesPagesArePressedByAltWithTheirLetter) {
    auto* const window = new qwx::Frame(frame, "Pages", wxSize(400, 300));
    auto* const menus = new wxMenuBar;
    auto* const menu = new wxMenu;
    menu->Append(wxID_ANY, wxS("New"));
    menus->Append(menu, wxS("&File"));
    window->SetMenuBar(menus);
    std::string pressed;
    const auto addButton = [&](wxWindow* page, const char* label, char mark) {
        auto* const added = new qwx::Button(page, label);
        added->clicked.connect([&pressed, mark] { pressed += mark; });
        return added;
    };
    auto* const hidden = new qwx::Panel(window);
    auto* const other = new qwx::Panel(window);
    auto* const page = new qwx::Panel(window);
    addButton(hidden, "&Import", 'h');
    addButton(other, "&Delete", 'o');
    addButton(other, "&Import", 'i');
    addButton(page, "&Delete", 'd');
    addButton(page, "&Merge", 'm')->Disable();
    addButton(page, "&Find", 'f');
    auto* const field = new wxTextCtrl(page, wxID_ANY);
    hidden->Hide();
    window->Show();
    ASSERT_TRUE(runUntil([&] { return window->IsActive(); }));
    field->SetFocus();
    // Without Alt, the letter is just typed into the field.
    press('d');
    for (const char letter : {'D', 'I', 'M', 'F'}) press(letter, wxMOD_ALT);
    press(WXK_ESCAPE); // closes the menu
    EXPECT_EQ(pressed, "di");
}

} // namespace
