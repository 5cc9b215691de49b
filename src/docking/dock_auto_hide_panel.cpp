/*
 * Lays out a panel at one edge of the area, with the sash on its inner side and a narrow rim
 * beyond the sash. `place()` turns the extent stored in the window's layout information into
 * rectangles. Dragging the sash goes the other way: the position is limited, converted to an
 * extent and stored, and `place()` runs again. `along()` picks the sliding coordinate, so the same
 * arithmetic serves all four edges.
 */
#include "docking/dock_auto_hide_panel.h"

#include <algorithm>

#include "docking/main_dock_panel.h"

namespace {

constexpr int edgeWidth = 1;
constexpr int leastExtent = 100;
// The least distances of the sash from the two ends of the area.
constexpr int nearMargin = 106;
constexpr int farMargin = 107;

} // namespace

DockAutoHidePanel::DockAutoHidePanel(MainDockPanel& main, DockedWindow& docked, DockPosition side)
    : Panel(&main, wxBORDER_NONE | wxTAB_TRAVERSAL, "DockAutoHidePanel"),
      main(main),
      docked(&docked),
      side(side),
      split(side == DockTop || side == DockBottom ? DockSplit::Stacked : DockSplit::SideBySide),
      sash(new DockSash(this, *this, split == DockSplit::Stacked ? wxHORIZONTAL : wxVERTICAL)) {
    setBackgroundSmartColour(qwx::SmartColour(wxSYS_COLOUR_BTNSHADOW));
}

void DockAutoHidePanel::place() {
    // The window may be destroyed, or its panel may belong to another parent at the moment.
    if (!docked || docked->panelWindow()->GetParent() != this) return;
    const int wanted = docked->layoutInfo().along(split).autohide + DockSash::thickness + edgeWidth;
    const wxRect area = main.areaRect();
    wxSize size = area.GetSize();
    // The area's limit wins over the least extent. A wanted size of 60 becomes 100, but 79 in an
    // area of 80. An empty area gives 0 instead of -1.
    along(size) = std::max(std::min(std::max(wanted, leastExtent), along(size) - 1), 0);
    const wxPoint start = isFirst() ? wxPoint() : wxPoint(area.width - size.x, area.height - size.y);
    SetSize({area.GetPosition() + start, size});

    wxSize contentSize = size, barSize = size;
    wxPoint contentStart, barStart;
    along(barSize) = DockSash::thickness;
    along(contentSize) = std::max(along(size) - DockSash::thickness - edgeWidth, 0);
    along(contentStart) = isFirst() ? 0 : edgeWidth + DockSash::thickness;
    along(barStart) = isFirst() ? along(contentSize) : edgeWidth;
    sash->SetSize(wxRect(barStart, barSize));
    docked->panelWindow()->SetSize(wxRect(contentStart, contentSize));
}

wxPoint DockAutoHidePanel::constrainSashPosition(const wxPoint& position) const {
    const wxRect area = main.clientWindow()->GetScreenRect();
    wxPoint nearest = area.GetPosition() + wxPoint(nearMargin, nearMargin);
    wxPoint furthest = area.GetPosition() + area.GetSize() - wxPoint(farMargin, farMargin);
    wxPoint limited = position;
    // In an area of 400 that starts at 0, position 50 becomes 106 and 350 becomes 293. If the
    // limits cross, the far one wins: an area of 200 always gives 93.
    along(limited) = std::min(std::max(along(limited), along(nearest)), along(furthest));
    return limited;
}

void DockAutoHidePanel::sashMoved(const wxPoint& position) {
    if (!docked) return;
    const wxRect area = main.clientWindow()->GetScreenRect();
    wxPoint before = constrainSashPosition(position) - area.GetPosition();
    wxSize whole = area.GetSize();
    DockLayoutInfo info = docked->layoutInfo();
    // Only the window's own extent is stored, because `place()` adds the sash and the rim again.
    // At the right or bottom edge, it is what remains behind the sash.
    info.along(split).autohide =
        isFirst() ? along(before) : along(whole) - along(before) - DockSash::thickness;
    docked->setLayoutInfo(info);
    place();
}
