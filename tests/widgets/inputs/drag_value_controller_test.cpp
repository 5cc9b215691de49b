/*
 * Drags a label with a simulated mouse and checks how the number in its editor follows.
 * DraggedLabels counts the drags that two static signals of the controller report, and place()
 * ties the label to the editor that a test needs. A drag goes from press() through moveUp() to
 * releaseMouse(). The last tests take the editor or the label away in the middle of a drag, which
 * has to end it.
 */
#include "widgets/inputs/drag_value_controller.h"

#include <wx/uiaction.h>

#include "support/window_test.h"
#include "widgets/buttons/label.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/inputs/spin_box.h"

namespace {

class DraggedLabels : public WindowTest {
  protected:
    qwx::Panel* const panel = new qwx::Panel(frame);
    qwx::Label* const label = new qwx::Label(panel, "Window [s]");
    int started = 0;
    int finished = 0;

    DraggedLabels() {
        label->SetSize(300, 300, 200, 40);
        qwx::DragValueController::dragStarted().connect(panel, [this] { ++started; });
        qwx::DragValueController::dragFinished().connect(panel, [this] { ++finished; });
    }

    template <class Editor>
    Editor* place(Editor* editor) {
        editor->SetSize(300, 200, 200, 34);
        qwx::DragValueController::create(label, editor);
        settle();
        return editor;
    }
    void press() {
        // Compared with the count from before, since a test may press more than once.
        const int before = started;
        holdMouse(*label, {20, 20}, {20, 20});
        EXPECT_TRUE(runUntil([&] { return started > before; }));
    }
    /// Moves the pointer up. The drag then puts it back to its place.
    void moveUp(int pixels) { moveMouse(*label, {20, 20 - pixels}); }
};

TEST_F(DraggedLabels, ChangeTheirEditorByOneStepForEachPixel) {
    auto* const edit = place(new qwx::DoubleEdit(panel, 5));
    edit->setMaximum(7);
    press();
    EXPECT_EQ(1, started);
    moveUp(10);
    // A pixel is worth 0.1 here: ten up turn 5 into 6, and five down then give 5.5.
    EXPECT_DOUBLE_EQ(6, edit->value());
    moveUp(-5);
    EXPECT_DOUBLE_EQ(5.5, edit->value());
    int changes = 0;
    edit->valueCommitted.connect(edit, [&] { ++changes; });
    // The first move would reach 8.5 and stops at the maximum of 7; the other two change nothing,
    // so only one commit is told.
    for (int i = 0; i < 3; ++i) moveUp(30);
    EXPECT_EQ(7, edit->value());
    EXPECT_EQ(1, changes);
    EXPECT_EQ(0, finished);
    releaseMouse();
    EXPECT_EQ(1, started);
    EXPECT_EQ(1, finished);
    EXPECT_EQ(wxPoint(20, 20), label->ScreenToClient(wxGetMousePosition()));
}

TEST_F(DraggedLabels, GoFasterOrSlowerWithModifiers) {
    // A pixel is worth 1, with Shift 10, with both keys 100 and with Ctrl 0.1, so 11 pixels give
    // 1.1, which the box holds as 1.
    const struct {
        std::vector<int> modifiers;
        int pixels, value;
    } cases[] = {{{}, 10, 10},
                 {{WXK_SHIFT}, 10, 100},
                 {{WXK_CONTROL, WXK_SHIFT}, 10, 1000},
                 {{WXK_CONTROL}, 11, 1}}; // fractions add up, although the box has whole numbers
    auto* const box = place(new qwx::SpinBox(panel, 0, 5000, 0));
    wxUIActionSimulator keyboard;
    for (const auto& [modifiers, pixels, value] : cases) {
        box->setValue(0);
        press();
        for (const int key : modifiers) keyboard.KeyDown(key);
        // Moves by single pixels, because rounding at each move would lose every 0.1 and leave the
        // box at 0.
        for (int i = 0; i < pixels; ++i) moveUp(1);
        for (const int key : modifiers) keyboard.KeyUp(key);
        releaseMouse();
        EXPECT_EQ(value, box->value());
    }
}

TEST_F(DraggedLabels, EndTheirDragWhenTheirEditorCannotFollow) {
    auto* const edit = place(new qwx::DoubleEdit(panel, 5));
    edit->Disable();
    click(*label);
    EXPECT_EQ(0, started);
    edit->Enable();
    press();
    edit->Destroy();
    moveUp(10);
    EXPECT_EQ(1, finished);
    EXPECT_FALSE(label->HasCapture());
    releaseMouse();

    place(new qwx::DoubleEdit(panel, 5));
    press();
    EXPECT_EQ(2, started);
    label->Destroy();
    EXPECT_EQ(2, finished);
    releaseMouse();
}

TEST_F(DraggedLabels, MayGoWithTheChangeThatTheyMake) {
    auto* const edit = place(new qwx::DoubleEdit(panel, 5));
    // The label is destroyed inside the commit that its own drag causes; the editor still has to
    // keep the 6.
    edit->valueCommitted.connect(edit, [this] { label->Destroy(); });
    press();
    moveUp(10);
    EXPECT_DOUBLE_EQ(6, edit->value());
    EXPECT_EQ(1, finished);
    releaseMouse();
}

} // namespace
