#pragma once

#include <wx/gdicmn.h>

#include "framework/base/enum_traits.h"

namespace quor {
class Archive;
}

/// Where something docks at a component of the layout.
enum DockPosition { DockNone, DockTop, DockLeft, DockRight, DockBottom, DockInside, DockInsert };

/// The way in the direction of the position: none for `DockInside`, to the lower right for `DockInsert`.
wxPoint towards(DockPosition position, const wxSize& way);

/// Where a component is. Only those that are docked take room in the layout.
enum DockState {
    DockStateDocked,
    DockStateMoving, ///< while the user drags it
    DockStateFloating,
    DockStateHidden, ///< closed, and shown again on demand
    DockStateAutoHidden
};
template <>
const quor::EnumTraits<DockState>& quor::EnumTraits<DockState>::instance();

/// How a splitter divides its area. What is undivided counts as side by side.
enum class DockSplit { Undivided, Stacked, SideBySide };
template <>
const quor::EnumTraits<DockSplit>& quor::EnumTraits<DockSplit>::instance();

/// Where a component is along one axis of the layout, and what it needs there.
struct DockLayoutAxis {
    int position = 0;
    int size = 0;
    double frac1 = 0; ///< the near edge as a share of the whole layout
    double frac2 = 0; ///< the far edge
    int min = 0;
    int max = 3000;    ///< limits nothing up to 2
    int autohide = -1; ///< the size when it slides out of an edge; -1 until known
    int best = -1;     ///< -1 for none
    int priority = 0;

    void serialize(quor::Archive& archive);
    bool operator==(const DockLayoutAxis&) const = default;
};

/// The area of a component, in the coordinates of the layout, and what it needs.
struct DockLayoutInfo {
    DockLayoutAxis horizontal;
    DockLayoutAxis vertical;
    int priority = 0; ///< of two neighbours the higher one grows and shrinks with the layout

    /// The axis along which a splitter divides its area, and the other one.
    DockLayoutAxis& along(DockSplit split) { return split == DockSplit::Stacked ? vertical : horizontal; }
    DockLayoutAxis& across(DockSplit split) { return split == DockSplit::Stacked ? horizontal : vertical; }
    const DockLayoutAxis& along(DockSplit split) const {
        return const_cast<DockLayoutInfo*>(this)->along(split);
    }

    wxRect rect() const { return {horizontal.position, vertical.position, horizontal.size, vertical.size}; }
    void setRect(const wxRect& rect);
    void setLimits(wxSize least, wxSize most);

    void serialize(quor::Archive& archive);
    bool operator==(const DockLayoutInfo&) const = default;
};
