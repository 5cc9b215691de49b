/*
 * Turns dock positions into directions, gives the layout enums their text names, and reads or
 * writes the geometry of components. DockLayoutInfo::serialize hands its two axes to
 * DockLayoutAxis::serialize, which works in both directions and limits the lengths afterwards.
 * setRect and setLimits split rectangles and sizes into the same two axes.
 */
#include "docking/dock_layout_info.h"

#include <algorithm>

#include "framework/serial/archive/archive.h"

// The bools count as 0 or 1, so opposite directions give opposite signs. With a `way` of 10 by 20,
// DockLeft gives (-10, 0), DockTop (0, -20) and DockInsert (10, 20), while DockInside and DockNone
// give no offset.
wxPoint towards(DockPosition position, const wxSize& way) {
    const bool isLeft = position == DockLeft;
    const bool isAbove = position == DockTop;
    const bool isRight = position == DockRight || position == DockInsert;
    const bool isBelow = position == DockBottom || position == DockInsert;
    return {(isRight - isLeft) * way.x, (isBelow - isAbove) * way.y};
}

template <>
const quor::EnumTraits<DockState>& quor::EnumTraits<DockState>::instance() {
    static const EnumTraits traits(DockStateDocked, {{DockStateDocked, "Docked"},
                                                     {DockStateMoving, "Dragging"},
                                                     {DockStateFloating, "Floating"},
                                                     {DockStateHidden, "Hidden"},
                                                     {DockStateAutoHidden, "AutoHide"}});
    return traits;
}

template <>
const quor::EnumTraits<DockSplit>& quor::EnumTraits<DockSplit>::instance() {
    // "Vertical" is the direction in which the children follow one another; the sash between them
    // is horizontal.
    static const EnumTraits traits(DockSplit::Undivided, {{DockSplit::Undivided, "None"},
                                                          {DockSplit::Stacked, "Vertical"},
                                                          {DockSplit::SideBySide, "Horizontal"}});
    return traits;
}

void DockLayoutAxis::serialize(quor::Archive& archive) {
    if (archive.isLoading()) frac1 = frac2 = 0;
    archive.serializeAttribute("position", position);
    archive.serializeAttribute("size", size);
    archive.serializeAttribute("frac1", frac1);
    archive.serializeAttribute("frac2", frac2);
    archive.serializeAttribute("min", min);
    archive.serializeAttribute("max", max);
    archive.serializeAttribute("autohide", autohide);
    archive.serializeAttribute("best", best);
    archive.serializeAttribute("priority", priority);
    constexpr int most = 100000; // a damaged file may have any number
    // The range includes negative values because -1 in `autohide` and `best` means that there is
    // no size.
    for (int* length : {&position, &size, &min, &max, &autohide, &best})
        *length = std::clamp(*length, -most, most);
}

void DockLayoutInfo::setRect(const wxRect& rect) {
    horizontal.position = rect.x;
    horizontal.size = rect.width;
    vertical.position = rect.y;
    vertical.size = rect.height;
}

void DockLayoutInfo::setLimits(wxSize least, wxSize most) {
    horizontal.min = least.x;
    horizontal.max = most.x;
    vertical.min = least.y;
    vertical.max = most.y;
}

void DockLayoutInfo::serialize(quor::Archive& archive) {
    archive.serializeAttribute("priority", priority);
    archive.serializeElement("horz", horizontal);
    archive.serializeElement("vert", vertical);
}
