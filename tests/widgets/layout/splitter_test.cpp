/*
 * Checks how a splitter shares its length between two panes, using real windows and simulated
 * mouse input. The fixture puts two panels side by side in a client area of 505 by 300 pixels, of
 * which the sash takes 5. The tests set, drag or restore sizes and compare the panes' rectangles
 * with the state text, where -1 marks a size that is not fixed.
 */
#include "widgets/layout/splitter.h"

#include <algorithm>

#include "framework/models/settings_properties.h"
#include "support/window_test.h"

namespace {

class Splitters : public WindowTest {
  protected:
    // The members below are initialised from this one, so it has to be declared first.
    qwx::Splitter* const splitter = new qwx::Splitter(frame);
    wxWindow* const left = new wxPanel(splitter);
    wxWindow* const right = new wxPanel(splitter);
    qwx::SplitterLayout& panes = splitter->panes();

    void SetUp() override {
        splitter->split(left, right, qwx::SplitDirection::SideBySide);
        resize(505);
    }
    void resize(int width) {
        frame->SetClientSize(width, 300);
        settle();
    }
};

TEST_F(Splitters, KeepsTheStoredSizesWhenItIsResized) {
    // Two stored sizes act as proportions: 100 and 300 give the first pane a quarter, so 500 / 4 =
    // 125 and 800 / 4 = 200. A single stored size is kept in pixels and the other pane takes the
    // rest. 2000 is cut to 500 - 24 = 476.
    const struct {
        int first, second;        // stored sizes
        int leftOf505, leftOf805; // the first pane's length in a panel of 505 and of 805 pixels
    } cases[] = {
        {-1, -1, 250, 400},   {100, -1, 100, 100}, {-1, 100, 400, 700},
        {100, 300, 125, 200}, {0, 0, 250, 400},    {2000, -1, 476, 776}, // the other keeps its least size
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(panes.stateText().toUtf8());
        panes.setPaneSizes(entry.first, entry.second);
        resize(505);
        EXPECT_EQ(left->GetSize(), wxSize(entry.leftOf505, 300));
        EXPECT_EQ(right->GetRect(), wxRect(entry.leftOf505 + 5, 0, 500 - entry.leftOf505, 300));
        resize(805);
        EXPECT_EQ(left->GetSize().x, entry.leftOf805);
    }
}

TEST_F(Splitters, IsDraggedByTheMouse) {
    int changes = 0;
    panes.sizesChanged.connect(&panes, [&] { ++changes; });
    // The sash covers 250 to 254, so the press hits its middle and the move by -100 leaves the
    // first pane 250 - 100 = 150.
    drag(*splitter, {252, 100}, {152, 100});
    EXPECT_EQ(left->GetSize().x, 150);
    EXPECT_EQ(panes.stateText(), "150,350");
    EXPECT_EQ(changes, 1);

    panes.setPaneSizes(-1, 100);
    settle();
    // Here only the second size is fixed, so the drag changes that one and keeps the -1. The
    // pointer ends outside the window, but the pane stops at 24.
    drag(*splitter, {402, 100}, {600, 100});
    EXPECT_EQ(panes.stateText(), "-1,24");
    EXPECT_EQ(right->GetSize().x, 24);
}

TEST_F(Splitters, ForgetsADragWhenItGetsOtherPanes) {
    holdMouse(*splitter, {252, 100}, {220, 100});
    EXPECT_TRUE(runUntil([] { return wxWindow::GetCapture() != nullptr; }));
    splitter->split(right, left, qwx::SplitDirection::SideBySide);
    EXPECT_EQ(wxWindow::GetCapture(), nullptr);
    const auto state = panes.stateText();
    moveMouse(*splitter, {100, 100});
    releaseMouse();
    EXPECT_EQ(panes.stateText(), state);
}

TEST_F(Splitters, RestoresItsStateFromTexts) {
    // The cases build on each other: an empty text and "-1,-1" leave the 250 of the first case in
    // place.
    const struct {
        const char* text;
        const char* state;
    } cases[] = {{"250,-1", "250,-1"}, {"", "250,-1"},  {"-1,-1", "250,-1"},
                 {"300", "300,-1"},    {"abc", "0,-1"}, {"10,20,30", "10,20"}};
    const auto setting = splitter->stateSetting("tab/splitter");
    for (const auto& entry : cases) {
        setting->setValue(entry.text);
        EXPECT_EQ(setting->getValue().toString(), entry.state) << entry.text;
    }
}

TEST_F(Splitters, GivesASinglePaneTheWholeArea) {
    splitter->split(nullptr, right, qwx::SplitDirection::Stacked);
    settle();
    EXPECT_EQ(right->GetSize(), splitter->GetClientSize());
    const auto isShownSash = [](const wxWindow* child) {
        return child->IsShown() && dynamic_cast<const qwx::SplitterSash*>(child);
    };
    const auto& children = splitter->GetChildren();
    EXPECT_EQ(std::count_if(children.begin(), children.end(), isShownSash), 0);
}

TEST_F(Splitters, LeaveAllToThePaneThatRemains) {
    left->Destroy();
    resize(600);
    EXPECT_EQ(right->GetRect(), wxRect(0, 0, 600, 300));
    EXPECT_FALSE(findIn<qwx::SplitterSash>(*splitter)->IsShown());
}

} // namespace
