/*
 * Turns a knob with the mouse and checks its position, its signals for the start and end of a
 * drag, and its pairing with a text edit. A value is offset + scale * position, which the tests
 * use to go from one to the other. The drags counter is 1 during a drag and 0 after it.
 */
#include "widgets/inputs/knob_edit.h"

#include "support/window_test.h"
#include "widgets/inputs/knob.h"
#include "widgets/inputs/text_edit.h"

namespace {

class Knobs : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);

    template <class Window>
    Window* place(Window* window, wxSize size) {
        window->SetSize(wxRect({10, 10}, size));
        settle();
        return window;
    }
};

TEST_F(Knobs, AreTurnedByDragging) {
    auto* const knob = place(new qwx::Knob(panel), {64, 64});
    int drags = 0;
    knob->dragStarted.connect(knob, [&] { ++drags; });
    knob->dragEnded.connect(knob, [&] { --drags; });
    holdMouse(*knob, {32, 40}, {32, 40});
    EXPECT_TRUE(runUntil([&] { return drags == 1; }));
    for (int i = 1; i <= 2; ++i) { // the pointer is put back after each move
        moveMouse(*knob, {32, 24});
        // Moving up by 16 pixels adds 16 / 256 = 0.0625. As the pointer is back at its start, the
        // second move to the same point adds as much again, up to 0.125.
        EXPECT_TRUE(runUntil([&] { return knob->position() == i * 16 / 256.0; })) << knob->position();
    }
    releaseMouse();
    EXPECT_EQ(0, drags);
    EXPECT_FALSE(knob->HasCapture());
    EXPECT_EQ(wxPoint(32, 40), knob->ScreenToClient(wxGetMousePosition()));

    knob->setOffset(10);
    knob->setScale(0);
    knob->setScale(10);
    knob->setValue(17.5);
    settle();
    keepPicture(*knob, "knob");
    EXPECT_DOUBLE_EQ(0.75, knob->position());
    // The range is 10 to 10 + 10, but the step stays 1 / 256 and isn't multiplied by the scale.
    EXPECT_EQ((qwx::BuddyTraits{10, 20, 1.0 / 256}), knob->buddyTraits());
}

TEST_F(Knobs, TellTheEndOfADragAlsoWhenTheyGo) {
    auto* const knob = place(new qwx::Knob(panel), {64, 64});
    int drags = 0;
    knob->dragStarted.connect(panel, [&] { ++drags; });
    knob->dragEnded.connect(panel, [&] { --drags; });
    holdMouse(*knob, {32, 40}, {32, 40});
    EXPECT_TRUE(runUntil([&] { return drags == 1; }));
    // Destroy() deletes a child window at once, so the end of the drag must be told from within
    // it.
    knob->Destroy();
    EXPECT_EQ(0, drags);
    releaseMouse();
}

TEST_F(Knobs, AndTextsStandForOneNumber) {
    auto* const edit = place(new qwx::SpinKnobEdit(panel), {200, 34});
    EXPECT_EQ(edit->knob->GetSize().x, edit->knob->GetSize().y);
    edit->knob->setOffset(10);
    edit->knob->setScale(10);
    double told = 0;
    edit->valueChanged.connect(edit, [&](double value) { told = value; });
    int keys = 0;
    edit->Bind(wxEVT_KEY_DOWN, [&](wxKeyEvent& event) {
        ++keys;
        // Key events carry the upper-case letter. Not skipping X keeps it out of the text, which
        // becomes 12.5, yet it counts among the five.
        event.Skip(event.GetKeyCode() != 'X');
    });
    edit->SetFocus();
    type("1x2.5");
    EXPECT_EQ(5, keys);
    press(WXK_RETURN);
    EXPECT_DOUBLE_EQ(0.25, edit->knob->position());
    EXPECT_EQ(12.5, told);
    edit->knob->setPosition(0.5);
    EXPECT_EQ("15", edit->edit->text());
    EXPECT_EQ(15, told);
    keepPicture(*panel, "knob_edit");
}

} // namespace
