/*
 * Runs the drag of docked windows over a panel, and finds and marks the place where a drop would
 * dock them. `dragStart` makes the frame, the hint and the edge sites; `dragMove` then works out a
 * `Drop` for the pointer and marks it when it differs from the last one. `dragDrop` removes these
 * windows and docks at the stored target, and `dragEnd` tidies the layout. `sites` holds the
 * panel's edge sites and, after them, the compass of the component under the pointer.
 */
#include "docking/dock_drag.h"

#include <algorithm>

#include "docking/dock_site.h"
#include "docking/dock_splitter.h"
#include "docking/docked_window_info.h"
#include "docking/main_dock_panel.h"
#include "widgets/dragging/drag_event_handler.h"
#include "widgets/windows/app.h"
#include "widgets/windows/window_nesting.h"

namespace {

constexpr int siteGap = 5;

/// Stands for a component in a layout that is computed only to find a future area.
class Placeholder final : public DockComponent {
  public:
    explicit Placeholder(const DockLayoutInfo& info) { setLayoutInfo(info); }

    void measure() override {}
    void applyLayout() override {}
    void show(bool) override {}
    bool dock(IDragDockSource&, DockPosition) override { return false; }
    void serialize(quor::Archive&) override {}
};

/// Returns the area that a component of this size would get at the target, in the layout's coordinates.
wxRect futureArea(const DockLayoutInfo& size, const DockComponent& target, DockPosition position) {
    wxRect area = target.rect();
    if (position == DockInside || position == DockInsert) return area;
    // The splitter below has no sash, so the room for one is subtracted here.
    const bool isStacked = position == DockTop || position == DockBottom;
    const wxSize sash = isStacked ? wxSize(0, DockSash::thickness) : wxSize(DockSash::thickness, 0);
    area.SetSize(area.GetSize() - sash);
    // The splitter is built from placeholders, so the real components keep their parents and areas
    // while the layout is tried out.
    const DockComponentPtr moved = new Placeholder(size);
    const quor::RefCountedGuardedPtr<DockSplitter> splitter = new DockSplitter;
    splitter->setRect(area);
    splitter->setChild(new Placeholder(target.layoutInfo()));
    splitter->insertAt(moved, position);
    const bool isBehind = position == DockRight || position == DockBottom;
    // Adds the sash in front of a component that lies behind it. If the target is 400 wide, the
    // sash 4 thick and the source gets 100 on the right, the splitter is 396 wide, the source
    // starts at 296 in it, and the shift gives 300.
    return {moved->rect().GetPosition() + (isBehind ? sash : wxSize()), moved->rect().GetSize()};
}

wxPoint centreOf(const wxRect& rect) {
    return rect.GetPosition() + rect.GetSize() / 2;
}

/// Swallows all keys but Escape, as they would edit the document.
int keepKeysFromPage(wxEvent& event) {
    const bool isKey = event.GetEventType() == wxEVT_CHAR_HOOK || event.GetEventType() == wxEVT_KEY_DOWN;
    // The cast holds only for key events, so `isKey` has to be tested first.
    const bool isKept = isKey && static_cast<const wxKeyEvent&>(event).GetKeyCode() != WXK_ESCAPE;
    return isKept ? wxEventFilter::Event_Processed : wxEventFilter::Event_Skip;
}

void dismiss(wxWindow* window) {
    if (!window) return;
    // wxWidgets may put off the deletion of a top-level window, so it is hidden at once.
    window->Hide();
    window->Destroy();
}

} // namespace

DockDragHandler::~DockDragHandler() {
    stop();
}

void DockDragHandler::begin(IDragDockSource& source, int button, const wxPoint& screenPosition) {
    qwx::DragEventHandler::beginDrag(this, button, screenPosition, &source);
}

void DockDragHandler::dragStart(const qwx::DragInfo& info) {
    frame = static_cast<IDragDockSource*>(info.source)->beginDrag();
    // Without a frame there is no drag to show, and `dragMove` returns at its first test too.
    if (!frame) return;
    hint = new qwx::AreaHint(panel.clientWindow());
    qwx::App::addTransientWindow(this, keepKeysFromPage);
    addEdgeSites();
    // Marks the drop for the starting point, without waiting for the pointer to move.
    dragMove(info);
}

void DockDragHandler::dragMove(const qwx::DragInfo& info) {
    if (!frame || !info.source) return;
    auto& source = *static_cast<IDragDockSource*>(info.source);
    frame->follow(info.position);
    const Drop next = findDrop(source, info.position);
    if (next == drop) return;
    drop = next;
    markDrop(source);
}

bool DockDragHandler::dragDrop(bool cancelled, const qwx::DragInfo& info) {
    // Copied because `stop` clears `drop`.
    const Drop last = drop;
    stop();
    if (cancelled || !last.target || !info.source) return false;
    const DockLayoutGuard guard(panel);
    return last.target->dock(*static_cast<IDragDockSource*>(info.source), last.position);
}

void DockDragHandler::dragEnd(bool, const qwx::DragInfo&) {
    // Runs after a cancelled drag as well. Empty components have to go first, or they would still
    // get room in the layout.
    panel.collapse();
    panel.applyLayout();
}

void DockDragHandler::stop() {
    qwx::App::removeTransientWindow(this);
    dismiss(frame);
    dismiss(hint);
    for (auto* site : sites) dismiss(site);
    sites.clear();
    compassTarget = nullptr;
    drop = {};
}

/// Returns where the source would be docked: at the site under the pointer, or in an empty panel.
DockDragHandler::Drop DockDragHandler::findDrop(IDragDockSource& source, const wxPoint& pointer) {
    // Sites come first, so the compass stays in place while the pointer is on one of them, even
    // where that site lies over another component.
    if (const auto* site = hoverSite(pointer)) return {site->target, site->position};
    const auto dragged = source.dropComponents(true);
    // Only a single dragged component is left out of the search; with several, none is skipped.
    auto& under = componentAt(pointer, dragged.size() == 1 ? dragged.front().get() : nullptr);
    showCompass(under);
    if (under.isEmpty() && under.canDock(DockInside)) return {&under, DockInside};
    return {};
}

/// Returns the component under the pointer, or the panel if there is none.
DockComponent& DockDragHandler::componentAt(const wxPoint& pointer, const DockComponent* skipped) const {
    const bool isSeen = qwx::isInside(qwx::findWindowBelowDrag(pointer), &panel);
    // If the window below the pointer isn't in the panel, the layout isn't searched, and the panel
    // itself is returned.
    auto* const found = isSeen ? panel.hitTest(panel.screenToLayout(pointer), skipped) : nullptr;
    return found ? *found : panel;
}

void DockDragHandler::markDrop(const IDragDockSource& source) {
    if (!hint || !frame) return;
    const auto* target = drop.target.get();
    hint->mark(target ? futureArea(source.dragLayoutInfo(), *target, drop.position) : wxRect());
    // The hint has just been raised, and would cover the frame and the sites.
    frame->Raise();
    for (auto* site : sites) site->Raise();
}

// Sites

DockSite* DockDragHandler::hoverSite(const wxPoint& pointer) const {
    DockSite* hovered = nullptr;
    // Runs through all sites even after a hit, so that the one hovered before loses its highlight.
    // Where sites overlap, the first in the list wins, which favours the panel's edge sites.
    for (auto* site : sites) {
        const bool isHovered = !hovered && site->target && site->GetScreenRect().Contains(pointer);
        site->setHovered(isHovered);
        if (isHovered) hovered = site;
    }
    return hovered;
}

void DockDragHandler::addSite(DockComponent& target, DockPosition position, const wxPoint& centre) {
    auto* const site = new DockSite(panel.clientWindow(), target, position);
    // `centre` is in screen coordinates, as both callers work it out from screen rectangles.
    site->Move(centre - DockSite::size / 2);
    site->Show();
    sites.push_back(site);
}

void DockDragHandler::addEdgeSites() {
    const wxRect area = panel.clientWindow()->GetScreenRect();
    // The distance from the area's centre to that of a site. If the area is 800 wide and a site
    // 40, this is 760 / 2 - 5 = 375, so the left site is centred at 25 and begins 5 from the edge.
    const wxSize way = (area.GetSize() - DockSite::size) / 2 - wxSize(siteGap, siteGap);
    for (const auto side : {DockLeft, DockRight, DockTop, DockBottom}) {
        addSite(panel, side, centreOf(area) + towards(side, way));
    }
}

/// Shows sites around the middle of a component. The panel itself only has sites at its edges.
void DockDragHandler::showCompass(DockComponent& component) {
    // `dragMove` comes here again and again, and the sites are rebuilt only for another component.
    if (compassTarget == &component) return;
    removeCompass();
    // Also stored for the panel, which gets no compass, so that a return to the earlier component
    // builds its sites anew.
    compassTarget = &component;
    if (&component == &panel) return;
    const wxPoint centre = centreOf(panel.layoutToScreen(component.rect()));
    const wxSize way = DockSite::size + wxSize(siteGap, siteGap);
    for (const auto position : {DockLeft, DockRight, DockTop, DockBottom, DockInside, DockInsert}) {
        if (!component.canDock(position)) continue;
        // `DockInsert` takes the place below the middle if the component leaves it free by
        // refusing `DockBottom`.
        const bool isBelow = position == DockInsert && !component.canDock(DockBottom);
        addSite(component, position, centre + towards(isBelow ? DockBottom : position, way));
    }
}

void DockDragHandler::removeCompass() {
    const auto isOfPanel = [this](const DockSite* site) { return site->target == &panel; };
    // Moves the panel's own sites to the front in their old order; the rest is dismissed and then
    // erased. A site whose target is gone no longer matches the panel, so it goes too.
    const auto first = std::ranges::stable_partition(sites, isOfPanel).begin();
    std::for_each(first, sites.end(), dismiss);
    sites.erase(first, sites.end());
}
