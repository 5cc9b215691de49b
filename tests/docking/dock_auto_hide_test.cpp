/*
 * Drives a main dock panel with simulated mouse moves, clicks, focus changes and keys, and checks
 * how docked windows behave once they are auto-hidden at an edge. The shared fixture gives the
 * panel a document, since auto-hiding needs one, and docks windows that hold a button. The tests
 * hide a window by its pin or by setAutoHide(), open it through its tab or with showWindow(), and
 * then compare its state and place with what the user did. Where layout or a timer is involved,
 * settle() or runUntil() has to come before the results are read.
 */
#include "docking/dock_auto_hide.h"

#include <chrono>

#include <wx/button.h>
#include <wx/panel.h>

#include "docking/dock_document.h"
#include "docking/docked_window.h"
#include "docking/main_dock_panel.h"
#include "support/window_test.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/graphics/theme_colours.h"

namespace {

using DockedPtr = quor::RefCountedGuardedPtr<DockedWindow>;

class AutoHiddenWindows : public WindowTest {
  protected:
    // The member initialisers below run before this body, so panel and elsewhere already exist
    // when the colours are registered. The parent of elsewhere becomes the document; without a
    // document, setAutoHide() would leave a window docked.
    AutoHiddenWindows() {
        qwx::registerThemeColours();
        settle();
        panel->add(new DockDocument(elsewhere->GetParent()), DockRight);
    }

    // The button is the only child of the content, which lets button() find it with front(). The
    // layout is settled before returning, so callers can read rects and click straight away.
    DockedPtr dock(const quor::String& title, DockPosition position) {
        auto* const content = new wxPanel(frame);
        new wxButton(content, wxID_ANY, title, {20, 20});
        const DockedPtr window =
            new DockedWindow(new DockedWindowInfo(content, title, FindThemedPng("dock_left"), 0, {200, 150}));
        panel->add(window, position);
        settle();
        return window;
    }
    /// Returns a position in the panel, over the first tab of an edge.
    wxPoint tab(DockPosition side) const {
        // The point lies 8 pixels inside the panel's outer edge and 15 pixels along it. At the top
        // and bottom those 15 count from the area's left, so a bar on the left shifts the point
        // too. With only a bottom bar in an 800 x 600 panel, the result is (15, 592).
        const wxSize size = panel->GetSize();
        const wxRect area = panel->areaRect();
        if (side == DockTop || side == DockBottom) return {area.x + 15, side == DockTop ? 8 : size.y - 8};
        return {side == DockLeft ? 8 : size.x - 8, 15};
    }
    // Null while no window is open, so it serves as a condition as well as for comparison.
    DockedWindow* open() { return panel->autoHide().openWindow(); }
    wxWindow& button(const DockedWindow& window) {
        return *window.windows().active()->window()->GetChildren().front();
    }

    MainDockPanel* const panel = new MainDockPanel(frame);
    wxButton* const elsewhere =
        new wxButton(new wxPanel(frame), wxID_ANY, wxString::FromUTF8("Elsewhere"), {350, 300});
};

TEST_F(AutoHiddenWindows, SlideOverTheLayoutFromTheirEdge) {
    const int bar = qwx::barHeight();
    // Each case has a single bar, so the area loses the bar's thickness on that side alone. The
    // open window touches the bar: on the right its left edge is 800 - bar - 207 = 593 - bar, and
    // at the bottom its top is 600 - bar - 178 = 422 - bar.
    const struct {
        DockPosition side;
        wxRect area, open; // in the panel
    } cases[] = {
        {DockLeft, {bar, 0, 800 - bar, 600}, {bar, 0, 207, 600}},
        {DockTop, {0, bar, 800, 600 - bar}, {0, bar, 800, 178}},
        {DockRight, {0, 0, 800 - bar, 600}, {593 - bar, 0, 207, 600}},
        {DockBottom, {0, 0, 800, 600 - bar}, {0, 422 - bar, 800, 178}},
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.side);
        const auto window = dock("Channels", entry.side);
        const wxRect before = window->rect();
        click(*window->panelWindow(), {before.width - 28, 10}); // the pin
        settle();
        EXPECT_EQ(window->state(), DockStateAutoHidden);
        EXPECT_FALSE(window->panelWindow()->IsShownOnScreen());
        const wxRect area = panel->areaRect();
        EXPECT_EQ(area, entry.area);
        // The document's rect counts from the layout's corner, not the panel's, so it is compared
        // with the area's size at (0, 0). The check is repeated with the window open, which has to
        // cover the document without shrinking it.
        EXPECT_EQ(panel->documentComponent()->rect(), wxRect(area.GetSize()));

        moveMouse(*panel, tab(entry.side));
        ASSERT_TRUE(runUntil([&] { return open() == window; }));
        settle();
        EXPECT_EQ(window->panelWindow()->GetParent()->GetRect(), entry.open);
        EXPECT_EQ(panel->documentComponent()->rect(), wxRect(area.GetSize()));
        // The button must be the topmost window at its own position. This fails if the document is
        // stacked above the opened window.
        EXPECT_EQ(qwx::findWindowBelowDrag(button(*window).GetScreenPosition()), &button(*window));
        keepPicture(*panel, "auto_hide_" + std::to_string(entry.side));

        // The pin sits 28 pixels from the right edge. The width is read again because the opened
        // window may differ from the docked one.
        click(*window->panelWindow(), {window->panelWindow()->GetSize().x - 28, 10});
        settle();
        EXPECT_EQ(window->rect(), before);
        EXPECT_TRUE(window->panelWindow()->IsShownOnScreen());
        EXPECT_TRUE(window->isActive());
        // The next round expects the document alone, with no bar left on this side.
        window->closeActive();
    }
}

TEST_F(AutoHiddenWindows, CloseWhenTheUserTurnsToSomethingElse) {
    const auto window = dock("Channels", DockLeft);
    window->setAutoHide(true);
    settle();
    using Clock = std::chrono::steady_clock;
    // The lambda has to return void, because ASSERT_EQ leaves it with a plain return. Clicking the
    // tab also activates the window, while hovering doesn't, as the end of this test shows.
    const auto show = [&] {
        click(*panel, tab(DockLeft));
        settle();
        ASSERT_EQ(open(), window.get());
        EXPECT_TRUE(window->isActive());
    };
    // Only a lower limit is checked: the window may close later, but not before this time has
    // passed since the call. The step that starts the wait therefore comes directly before it.
    const auto expectClosed = [&](int milliseconds) {
        const auto start = Clock::now();
        EXPECT_TRUE(runUntil([&] { return !open(); }));
        EXPECT_GE(Clock::now() - start, std::chrono::milliseconds(milliseconds));
        EXPECT_FALSE(window->panelWindow()->IsShownOnScreen());
    };

    show();
    click(button(*window));
    EXPECT_TRUE(open());
    // A click outside closes the window at once, so nothing waits here.
    click(*elsewhere);
    EXPECT_FALSE(open());

    // An entry of a list in the panel may move the focus elsewhere. The panel stays open for the next entry.
    show();
    for (int entry = 0; entry < 2; ++entry) {
        click(button(*window));
        elsewhere->SetFocus();
        const auto end = Clock::now() + std::chrono::milliseconds(200);
        EXPECT_TRUE(runUntil([&] { return Clock::now() > end; }));
        EXPECT_TRUE(open()) << entry;
    }

    // The focus is elsewhere already, but it left while the mouse was over the window. Moving the
    // mouse away afterwards has to give the long wait.
    moveMouse(*panel, {600, 500});
    expectClosed(1400);
    show();
    moveMouse(*panel, {600, 500});
    // The order matters: here the focus leaves after the mouse has gone, and only 90 ms are
    // required.
    elsewhere->SetFocus();
    expectClosed(90);

    moveMouse(*panel, tab(DockLeft));
    ASSERT_TRUE(runUntil([&] { return open(); }));
    EXPECT_FALSE(window->isActive());
    moveMouse(*panel, {600, 500});
    expectClosed(1400);
}

TEST_F(AutoHiddenWindows, StayOpenWhileSomethingOfTheirsIsUsed) {
    const auto window = dock("Channels", DockLeft);
    window->setAutoHide(true);
    panel->showWindow(window->windows().active()->window());
    ASSERT_EQ(open(), window.get());
    // A top-level frame, tied to the window only by having the button as its parent. The
    // activation and the click go to this frame, and the window has to treat them as its own.
    auto* const list =
        new wxFrame(&button(*window), wxID_ANY, wxString::FromUTF8("Drops down"), {600, 300}, {200, 200});
    list->Show();
    ASSERT_TRUE(runUntil([&] { return list->IsActive(); }));
    click(*list);
    EXPECT_TRUE(open());
}

TEST_F(AutoHiddenWindows, StayWhereTheyAreWhileOthersDock) {
    const auto window = dock("Setup Check", DockBottom);
    window->setAutoHide(true);
    settle();
    moveMouse(*panel, tab(DockBottom));
    ASSERT_TRUE(runUntil([&] { return open(); }));
    settle();
    moveMouse(button(*window), {5, 5});
    const wxRect before = window->panelWindow()->GetScreenRect();
    const auto other = dock("History", DockLeft);
    EXPECT_EQ(open(), window.get());
    EXPECT_EQ(window->panelWindow()->GetScreenRect(), before);
    // The docked window brings new child windows into the layout. None of them may end up above
    // the opened one.
    EXPECT_EQ(qwx::findWindowBelowDrag(button(*window).GetScreenPosition()), &button(*window));
    keepPicture(*panel, "auto_hide_while_docking");
}

TEST_F(AutoHiddenWindows, KeepTheSizeThatTheirSashGivesThem) {
    const auto window = dock("Channels", DockLeft);
    window->setAutoHide(true);
    settle();
    // The drags use coordinates of the client window, where this area starts at 0, so the target x
    // is also the wanted width: 300 gives 300. A drag to 0 stops at 106, and one to the far edge
    // leaves 107 pixels uncovered.
    const int whole = panel->areaRect().width;
    const struct {
        int to, width;
    } cases[] = {{300, 300}, {0, 106}, {whole, whole - 107}};
    for (const auto& entry : cases) {
        SCOPED_TRACE(entry.to);
        click(*panel, tab(DockLeft));
        settle();
        const auto& layout = *panel->clientWindow();
        // The sash is taken just beyond the window's right edge, which is read afresh because the
        // previous round changed it. The 30 pixels of vertical movement must not affect the
        // height.
        drag(layout, {window->panelWindow()->GetSize().x, 300}, {entry.to, 330});
        EXPECT_EQ(window->panelWindow()->GetSize(), wxSize(entry.width, 600));
        panel->autoHide().close();
    }
}

TEST_F(AutoHiddenWindows, ReturnToTheirEdgeWhenTheirDragIsCancelled) {
    const auto window = dock("Channels", DockRight);
    window->setAutoHide(true);
    settle();
    click(*panel, tab(DockRight));
    settle();
    holdMouse(*window->panelWindow(), {60, 8}, {-200, 200});
    ASSERT_TRUE(runUntil([&] { return window->state() == DockStateMoving; }));
    EXPECT_FALSE(open());
    // Escape has to come before the release, which would otherwise drop the window. As the window
    // was open when the drag began, it has to be open again afterwards.
    press(WXK_ESCAPE);
    releaseMouse();
    EXPECT_EQ(window->state(), DockStateAutoHidden);
    EXPECT_EQ(open(), window.get());
}

TEST_F(AutoHiddenWindows, NeedADocumentBesideThem) {
    // This panel has no document, so setAutoHide() must leave the window docked.
    auto* const other = new MainDockPanel(frame);
    const DockedPtr window = new DockedWindow(new wxPanel(frame), "Channels");
    other->add(window, DockRight);
    window->setAutoHide(true);
    EXPECT_EQ(window->state(), DockStateDocked);
    // This window sits in the document of the fixture's panel, so the other panel has nothing to
    // show.
    EXPECT_FALSE(other->showWindow(elsewhere));
}

} // namespace
