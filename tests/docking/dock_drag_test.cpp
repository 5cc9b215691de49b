/*
 * Drags windows over a main dock panel with a simulated mouse, and checks which drop sites appear,
 * which area is marked and where the window lands. A typical drag starts with pick(), which holds
 * the caption until the window is moving, goes on with moveTo(), which hovers over a site and
 * returns the marked area, and ends with a release to drop or Escape to cancel. The sites and the
 * mark are top-level windows, so the helpers search for them among the shown ones instead of
 * asking the panel.
 */
#include "docking/dock_drag.h"

#include <stdexcept>
#include <vector>

#include <wx/panel.h>
#include <wx/textctrl.h>

#include "docking/dock_document.h"
#include "docking/dock_site.h"
#include "docking/docked_window.h"
#include "docking/main_dock_panel.h"
#include "support/window_test.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/theme_colours.h"

namespace {

using DockedPtr = quor::RefCountedGuardedPtr<DockedWindow>;

class DockDrags : public WindowTest {
  protected:
    // No document is added here, so each test decides what the panel holds. One of them needs it
    // empty.
    DockDrags() {
        qwx::registerThemeColours();
        settle();
    }

    DockedPtr dock(const quor::String& title, DockPosition position) {
        const DockedPtr window =
            new DockedWindow(new DockedWindowInfo(new wxPanel(frame), title, {}, 0, {200, 150}));
        panel->add(window, position);
        settle();
        return window;
    }

    /// Drags the window by its caption to a point of the layout, without dropping it.
    void pick(const DockedWindow& window, const wxPoint& position) {
        // holdMouse() takes both points relative to the window, so the target is converted from
        // the layout to the screen and from there to the holder. The button stays down afterwards,
        // and the caller has to release it.
        const auto& holder = *window.panelWindow();
        const wxPoint target = panel->layoutToScreen({position, wxSize()}).GetPosition();
        holdMouse(holder, {60, 8}, holder.ScreenToClient(target));
        ASSERT_TRUE(runUntil([&] { return window.state() == DockStateMoving; }));
    }
    // Hidden sites don't count, so null also means that a site is no longer offered.
    static DockSite* site(const DockComponent& target, DockPosition position) {
        for (auto* window : wxTopLevelWindows) {
            auto* const site = dynamic_cast<DockSite*>(window);
            if (site && site->IsShown() && site->target == &target && site->position == position) return site;
        }
        return nullptr;
    }
    /// Moves the dragged window to a site, and returns the area that is marked then.
    wxRect moveTo(const DockComponent& target, DockPosition position) {
        // ASSERT macros need a function that returns void, so an exception ends the test here.
        // Going on would dereference the null site below.
        if (!runUntil([&] { return site(target, position); }))
            throw std::logic_error("There is no such site");
        moveMouse(*site(target, position), {10, 10});
        EXPECT_TRUE(runUntil([] { return !markedArea().IsEmpty(); }));
        return markedArea();
    }
    /// Returns the marked area on the screen; empty if none is marked.
    static wxRect markedArea() {
        for (auto* window : wxTopLevelWindows) {
            const auto* hint = dynamic_cast<qwx::AreaHint*>(window);
            if (!hint || !hint->IsShown()) continue;
            // The hint gives its area relative to its own window, so the window's position is
            // added to get screen coordinates.
            return {hint->GetScreenPosition() + hint->markedArea().GetPosition(),
                    hint->markedArea().GetSize()};
        }
        return {};
    }

    MainDockPanel* const panel = new MainDockPanel(frame);
};

TEST_F(DockDrags, LandWhereTheHintWas) {
    panel->add(new DockDocument(new wxPanel(frame)), DockRight);
    dock("History", DockLeft)->setAutoHide(true); // its tab moves the layout away from the panel's corner
    const auto other = dock("Properties", DockLeft);
    const auto dragged = dock("Channels", DockBottom);
    auto& document = *panel->documentComponent();
    // The targets are references whose rects are read in each round, because every drop changes
    // the layout. DockInside has to stay last: Channels then becomes a tab of Properties, and the
    // final count of 2 relies on it still being there.
    const struct {
        const char* name;
        DockComponent& target;
        std::vector<DockPosition> positions;
    } cases[] = {
        {"panel", *panel, {DockLeft, DockRight, DockTop, DockBottom}},
        {"document", document, {DockLeft, DockRight, DockTop, DockBottom}},
        {"window", *other, {DockLeft, DockRight, DockTop, DockBottom, DockInside}},
    };
    for (const auto& entry : cases) {
        for (const auto position : entry.positions) {
            SCOPED_TRACE(testing::Message() << entry.name << " " << position);
            // The offset puts the mouse inside the target, so that the target's sites appear.
            pick(*dragged, entry.target.rect().GetPosition() + wxPoint(40, 60));
            const wxRect marked = moveTo(entry.target, position);
            releaseMouse();
            settle();
            // After a drop inside, the window is a tab of the other one, so it is the other one
            // that has to fill the marked area.
            const auto& landed = position == DockInside ? other : dragged;
            EXPECT_TRUE(landed->panelWindow()->IsShownOnScreen());
            EXPECT_TRUE(landed->panelWindow()->GetScreenRect() == marked);
            EXPECT_EQ(site(entry.target, position), nullptr);
        }
    }
    EXPECT_EQ(other->windows().visibleCount(), 2);
}

TEST_F(DockDrags, ShowWhereTheWindowCanGo) {
    panel->add(new DockDocument(new wxPanel(frame)), DockRight);
    const auto other = dock("Properties", DockLeft);
    const auto dragged = dock("Channels", DockBottom);
    auto& document = *panel->documentComponent();
    const wxRect before = dragged->rect();
    // This point is over the document, to the right of Properties. Sites appear there, but no area
    // is marked until the mouse is over one of them.
    pick(*dragged, {400, 100});
    EXPECT_TRUE(runUntil([&] { return site(document, DockTop); }));
    EXPECT_FALSE(site(document, DockInside));
    EXPECT_TRUE(markedArea().IsEmpty());

    // Over Properties, that window's sites replace those of the document, and docking inside is
    // offered as well.
    moveMouse(*panel, {100, 100});
    EXPECT_TRUE(runUntil([&] { return site(*other, DockInside); }));
    EXPECT_FALSE(site(document, DockTop));
    // The picture is sampled in the panel's coordinates, so the panel's screen position is
    // subtracted from the mark's.
    const wxPoint corner = moveTo(*other, DockTop).GetPosition() - panel->GetScreenPosition();
    // The sample is 50 pixels to the right of the mark's corner and 1 below it. It is repeated
    // until the colour fits, since painting may lag behind the mark.
    EXPECT_TRUE(runUntil([&] {
        const wxImage seen = picture(*panel);
        const wxColour colour(seen.GetRed(corner.x + 50, corner.y + 1),
                              seen.GetGreen(corner.x + 50, corner.y + 1),
                              seen.GetBlue(corner.x + 50, corner.y + 1));
        return colour == qwx::systemColour(wxSYS_COLOUR_HIGHLIGHT);
    }));
    keepPicture(*panel, "dock_sites");
    moveMouse(*panel, {100, 500});
    EXPECT_TRUE(runUntil([] { return markedArea().IsEmpty(); }));

    // The mouse is over a site again when Escape is pressed, so a drop would have moved the window
    // there. Cancelling has to put it back at its earlier place.
    moveTo(*other, DockTop);
    press(WXK_ESCAPE);
    releaseMouse();
    settle();
    EXPECT_EQ(dragged->rect(), before);
    EXPECT_TRUE(dragged->isActive()) << "No field of the page may take the next keys";
    EXPECT_FALSE(site(*other, DockTop));
}

/// A window that isn't docked yet.
class NewWindow final : public IDragDockSource {
  public:
    explicit NewWindow(wxWindow* parent)
        : parent(parent), window(new DockedWindow(new wxPanel(parent), "New")) {}

    // The new window is the only component to drop, whatever the argument says.
    std::vector<DockComponentPtr> dropComponents(bool) override { return {window}; }
    // The caller gets a new frame for each drag, and the source keeps no pointer to it.
    qwx::DragFrame* beginDrag() override { return new qwx::DragFrame(parent); }
    DockLayoutInfo dragLayoutInfo() const override { return window->layoutInfo(); }
    // The argument is negated, so the flag stays false until a drag has ended with a drop.
    void dragFinished(bool notDropped) override { isDropped = !notDropped; }

    wxWindow* const parent;
    const DockedPtr window;
    bool isDropped = false;
};

TEST_F(DockDrags, KeepKeysFromThePage) {
    auto* const edit = new wxTextCtrl(frame, wxID_ANY);
    panel->add(new DockDocument(edit), DockRight);
    const auto dragged = dock("Channels", DockBottom);
    edit->SetFocus();
    pick(*dragged, {40, 60});
    // The edit had the focus before the drag. An x that reached it would show up in its value at
    // the end, where only the y is expected.
    type("x");
    EXPECT_EQ(dragged->state(), DockStateMoving);
    // Escape ends the drag while the mouse button is still down. The release that follows must not
    // dock anything.
    press(WXK_ESCAPE);
    EXPECT_EQ(dragged->state(), DockStateDocked);
    releaseMouse();
    edit->SetFocus();
    type("y");
    EXPECT_EQ(edit->GetValue(), wxS("y"));
}

TEST_F(DockDrags, FillAnEmptyPanel) {
    NewWindow source(frame);
    // Nothing is docked yet, so there is no caption to drag. A press on the client window starts
    // the drag instead, with the pressed button and the mouse position on the screen.
    panel->clientWindow()->Bind(wxEVT_LEFT_DOWN, [&](wxMouseEvent& event) {
        panel->startDrag(source, event.GetButton(), wxGetMousePosition());
    });
    holdMouse(*panel, {100, 100}, {300, 300});
    // An empty panel has nothing to dock beside, so all of it is marked without the mouse going to
    // a site.
    ASSERT_TRUE(runUntil([] { return !markedArea().IsEmpty(); }));
    EXPECT_EQ(markedArea(), panel->GetScreenRect());
    releaseMouse();
    EXPECT_TRUE(source.isDropped);
    // The window becomes the content itself, with no splitter around it, and fills the whole
    // panel.
    EXPECT_EQ(panel->content(), source.window.get());
    EXPECT_EQ(source.window->rect(), wxRect(0, 0, 800, 600));
}

} // namespace
