/*
 * Runs drags with a simulated mouse and compares the exact order of calls. A press on one panel
 * begins a drag with a Dragged object, which is both handler and data source; it and the two
 * panels write what they are told into the same list. The tests cover a full drop, plain clicks,
 * cancelling with Escape, and the death of a window or of the handler during a drag. The last test
 * needs no window and checks how data objects exchange a common format.
 */
#include "widgets/dragging/drag_event_handler.h"

#include <memory>
#include <string>
#include <vector>

#include <wx/button.h>
#include <wx/dialog.h>
#include <wx/stopwatch.h>
#include <wx/uiaction.h>

#include "support/window_test.h"
#include "widgets/dragging/drag_drop_event.h"
#include "widgets/windows/panel.h"

namespace {

using Calls = std::vector<std::string>;

/// Records all calls, drops on the window under the pointer, and provides a text as data.
class Dragged : public qwx::IDragHandler, public qwx::IDragSource {
  public:
    explicit Dragged(Calls& calls) : calls(calls) {}

    // If true, the handler asks to start without the usual delay and distance, so that even one
    // pixel of movement is a drag.
    bool atOnce = false;
    wxTextDataObject data{L"rpm"};

    void dragStart(const qwx::DragInfo&) override { calls.push_back("start"); }
    void dragMove(const qwx::DragInfo&) override { calls.push_back("move"); }
    // Passes the drop on to the window below the pointer. The result is true only if that window
    // accepted the data with setResult, and it decides between "taken" and "nothing taken" later.
    bool dragDrop(bool cancelled, const qwx::DragInfo& info) override {
        calls.push_back(cancelled ? "drop cancelled" : "drop");
        return !cancelled && wxIsDragResultOk(qwx::sendDropAt(info, info.position));
    }
    void dragEnd(bool notDropped, const qwx::DragInfo&) override {
        calls.push_back(notDropped ? "end, not dropped" : "end");
    }
    bool startsAtOnce(const qwx::DragInfo&) override { return atOnce; }
    void dragClick(const qwx::DragInfo&) override { calls.push_back("click"); }
    void dragFinished(bool notDropped) override { calls.push_back(notDropped ? "nothing taken" : "taken"); }
    // The data remains a member of this object, so the caller must not delete it.
    wxDataObject* dataObject() override { return &data; }

  private:
    Calls& calls;
};

class Drags : public WindowTest {
  protected:
    Drags() {
        // The panels lie side by side with a gap of 100 pixels, from x = 200 to 300.
        from->SetSize(0, 0, 200, 200);
        to->SetSize(300, 0, 200, 200);
        // Reads the pointer at each press and not when binding, so a test can replace the dragged
        // object and go on.
        from->Bind(wxEVT_LEFT_DOWN, [this](wxMouseEvent& event) {
            const auto position = from->ClientToScreen(event.GetPosition());
            qwx::DragEventHandler::beginDrag(dragged.get(), event.GetButton(), position, dragged.get());
        });
        for (auto* window : {from, to}) {
            const std::string name = window == from ? "from" : "to";
            // The name is copied into the handlers because the variable ends with each round of
            // the loop.
            window->Bind(qwx::EVT_DRAG_ENTER,
                         [=, this](qwx::DragDropEvent&) { calls.push_back("enter " + name); });
            window->Bind(qwx::EVT_DRAG_LEAVE,
                         [=, this](qwx::DragDropEvent&) { calls.push_back("leave " + name); });
        }
        to->Bind(qwx::EVT_DRAG_DROP, [this](qwx::DragDropEvent& event) {
            calls.push_back("takes " + event.text().toUtf8());
            // Without a result the drop counts as refused, which is what happens on the other
            // panel.
            event.setResult(wxDragCopy);
        });
        settle();
    }

    void buttonDown(wxPoint position) {
        moveMouse(*from, position);
        mouse.MouseDown();
        // Simulated events arrive later, so the press has to be waited for. A failed ASSERT leaves
        // only this method and not the test that called it.
        ASSERT_TRUE(runUntil([&] { return isDragging(); }));
    }
    void buttonUp() {
        mouse.MouseUp();
        EXPECT_TRUE(runUntil([&] { return !isDragging(); }));
    }
    bool isDragging() const { return qwx::DragEventHandler::instance().isActiveHandler(dragged.get()); }
    // Looks at the last call only, so it must be asked before the pointer moves on and adds more
    // calls.
    bool hasStarted() const { return !calls.empty() && calls.back() == "start"; }

    qwx::Panel* const area = new qwx::Panel(frame);
    qwx::Panel* const from = new qwx::Panel(area);
    qwx::Panel* const to = new qwx::Panel(area);
    Calls calls;
    // Declared after the list that it refers to, so it is destroyed before it.
    std::unique_ptr<Dragged> dragged = std::make_unique<Dragged>(calls);
    wxUIActionSimulator mouse;
};

TEST_F(Drags, CarryDataToAnotherWindow) {
    buttonDown({50, 50});
    moveMouse(*from, {70, 50}); // far enough, but too early; the pointer doesn't move after that
    EXPECT_EQ(calls, Calls());
    // The start must come from the passing time alone, as the pointer rests.
    ASSERT_TRUE(runUntil([&] { return hasStarted(); }));
    moveMouse(*to, {50, 50});
    moveMouse(*to, {60, 50});
    buttonUp();
    // The window is entered before the start. After that, each movement is told to the handler
    // first and then to the windows it leaves or enters. The source learns the outcome before the
    // handler's end.
    EXPECT_EQ(calls, (Calls{"enter from", "start", "move", "leave from", "enter to", "move", "drop",
                            "takes rpm", "leave to", "taken", "end"}));
    EXPECT_EQ(wxWindow::GetCapture(), nullptr);
}

TEST_F(Drags, AreClicksUntilThePointerMovesFar) {
    buttonDown({50, 50});
    moveMouse(*from, {53, 50});
    wxStopWatch watch;
    // Waiting alone must not start a drag: after a quarter of a second the pointer is still only 3
    // pixels away, and the press remains a click.
    ASSERT_TRUE(runUntil([&] { return watch.Time() > 250; }));
    moveMouse(*from, {50, 53});
    mouse.MouseClick(wxMOUSE_BTN_RIGHT); // another button changes nothing
    buttonUp();
    EXPECT_EQ(calls, (Calls{"click", "nothing taken", "end, not dropped"}));

    calls.clear();
    dragged->atOnce = true;
    buttonDown({50, 50});
    moveMouse(*from, {51, 50});
    buttonUp();
    // The panel accepts nothing, so a drop is made but ends as not dropped.
    EXPECT_EQ(calls, (Calls{"enter from", "start", "move", "drop", "leave from", "nothing taken",
                            "end, not dropped"}));
}

TEST_F(Drags, EndWithEscapeWhileTheDialogBelowStays) {
    wxDialog dialog(frame, wxID_ANY, L"Dialog");
    new wxButton(&dialog, wxID_CANCEL);
    // A modal dialog keeps input from the windows outside it, so the panel has to be inside to
    // receive the press.
    from->Reparent(&dialog);
    // Queued before ShowModal blocks and run by the dialog's own event loop.
    dialog.CallAfter([&] {
        EXPECT_TRUE(runUntil([&] { return dialog.IsActive(); }));
        buttonDown({50, 150});
        press(WXK_ESCAPE);
        EXPECT_FALSE(isDragging());
        EXPECT_TRUE(dialog.IsModal());
        mouse.MouseUp();
        press(WXK_ESCAPE); // there is no drag to cancel
        EXPECT_TRUE(runUntil([&] { return !dialog.IsModal(); }));
    });
    dialog.ShowModal();
    // The drag was cancelled before it started, so there is neither a click nor a drop.
    EXPECT_EQ(calls, (Calls{"nothing taken", "end, not dropped"}));
    // Moves the panel out before the dialog is destroyed, because a window deletes its children.
    from->Reparent(area);
}

TEST_F(Drags, EndWhateverDies) {
    dragged->atOnce = true;
    auto* window = new wxFrame(nullptr, wxID_ANY, L"Other", frame->GetPosition(), frame->GetSize());
    auto* inside = new qwx::Panel(window);
    window->Show();
    ASSERT_TRUE(runUntil([&] { return window->IsActive(); }));
    // Without a data source, only the handler is told of the end, so "nothing taken" is missing
    // below.
    qwx::DragEventHandler::beginDrag(dragged.get(), 0, inside->ClientToScreen(wxPoint(50, 50)));
    // The top-level window holds the mouse capture, and not the panel below the pointer.
    EXPECT_TRUE(window->HasCapture());
    window->Destroy();
    // Destroy() deletes a top-level window later, when events are processed, so the end can't be
    // expected at once.
    EXPECT_TRUE(runUntil([&] { return !isDragging(); }));
    EXPECT_EQ(calls, Calls{"end, not dropped"});

    settle();
    calls.clear();
    buttonDown({50, 50});
    // The handler dies while the button is down. The capture must be released without another call
    // to the dead object.
    dragged.reset();
    EXPECT_TRUE(runUntil([&] { return !wxWindow::GetCapture(); }));
    // The simulated button is still down and must be released before it can be pressed again.
    mouse.MouseUp();
    dragged = std::make_unique<Dragged>(calls);
    // Presses at another place, as a double click would not raise wxEVT_LEFT_DOWN and so would
    // begin no drag.
    buttonDown({60, 60});
    buttonUp();
    EXPECT_EQ(calls, (Calls{"click", "nothing taken", "end, not dropped"}));
}

TEST(DragDropEvents, FindTheFormatThatBothKnow) {
    const wxDataFormat names(L"QuorTraceNameList");
    wxCustomDataObject custom(names);
    custom.SetData(4, "abcd");
    wxDataObjectComposite offered;
    offered.Add(new wxTextDataObject(L"text"));
    auto* inner = new wxCustomDataObject(names);
    inner->SetData(4, "efgh");
    // The composite takes ownership of the objects added to it, so the pointers are not deleted
    // here.
    offered.Add(inner);

    EXPECT_TRUE(qwx::transferData(offered, custom));
    // The offered data has replaced the "abcd" that the target had before.
    EXPECT_EQ(std::string(static_cast<const char*>(custom.GetData()), custom.GetSize()), "efgh");
    wxTextDataObject text;
    EXPECT_TRUE(qwx::transferData(offered, text));
    EXPECT_EQ(text.GetText(), L"text");
    // One knows only the custom format and the other only text, so nothing can be transferred.
    EXPECT_FALSE(qwx::transferData(custom, text));
}

} // namespace
