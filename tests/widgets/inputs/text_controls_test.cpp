/*
 * Drives a selectable label, a hyperlink and a text field with a button through simulated mouse
 * and key input, then checks the clipboard, the text or a click count. The controls are children
 * of a panel in the test's frame, and place() sizes them and lets pending events run before any
 * input is sent.
 */
#include <wx/tooltip.h>

#include "support/window_test.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/inputs/button_edit.h"
#include "widgets/inputs/hyperlink.h"
#include "widgets/inputs/label_selectable.h"
#include "widgets/windows/panel.h"

namespace {

using quor::String;

class TextControls : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);

    void place(wxWindow* window) {
        window->SetSize(10, 10, 200, 34);
        settle();
    }
};

TEST_F(TextControls, LabelsAreCopiedFromTheirMenu) {
    auto* label = new qwx::LabelSelectable(panel, "Serial 1234");
    place(label);
    const auto choose = [&](int item) {
        // The keys are queued before the menu event is processed, because that call holds the test
        // up while the menu is open. One Down and Return choose the first item.
        label->CallAfter([this, item] {
            for (int i = 0; i < item; ++i) press(WXK_DOWN);
            press(WXK_RETURN);
        });
        wxContextMenuEvent event(wxEVT_CONTEXT_MENU, label->GetId(), label->ClientToScreen(wxPoint(5, 5)));
        label->ProcessWindowEvent(event);
    };
    choose(1);
    EXPECT_EQ(qwx::clipboardText(), "Serial 1234");
    // With a selection the first item copies "Serial" only, while the second still copies the
    // whole label.
    label->SetSelection(0, 6);
    choose(1);
    EXPECT_EQ(qwx::clipboardText(), "Serial");
    choose(2);
    EXPECT_EQ(qwx::clipboardText(), "Serial 1234");
    label->SetFocus();
    // The label takes the focus but no typing.
    type("x");
    EXPECT_EQ(label->text(), "Serial 1234");
}

TEST_F(TextControls, LinksRunWhatIsConnected) {
    auto* link = new qwx::Hyperlink(panel, "Show more");
    place(link);
    int clicks = 0;
    link->clicked.connect(link, [&] { ++clicks; });
    click(*link, {10, link->GetSize().y / 2});
    EXPECT_EQ(clicks, 1);
    link->SetFocus();
    press(WXK_RETURN);
    // Return and Space each count as a click, so 1 becomes 3.
    press(WXK_SPACE);
    EXPECT_EQ(clicks, 3);
}

TEST_F(TextControls, ButtonsStandBesideATextWithTheSameFontAndTip) {
    auto* edit = new qwx::ButtonEdit(panel, "Fuel");
    place(edit);
    // Field and button share the 200 pixels set by place(), without a gap.
    EXPECT_EQ(edit->edit->GetSize().x + edit->button->GetSize().x, 200);
    edit->SetToolTip(L"Channel");
    EXPECT_EQ(String(edit->edit->GetToolTipText()), "Channel");
    const auto font = panel->GetFont().Larger();
    edit->SetFont(font);
    EXPECT_EQ(edit->edit->GetFont(), font);
    EXPECT_EQ(edit->button->GetFont(), font);
}

} // namespace
