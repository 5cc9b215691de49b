#pragma once

#include <wx/gdicmn.h>

#include "framework/base/enum_traits.h"

namespace quor {
class Archive;
}

/// Where a component docks, relative to another one in the layout.
enum DockPosition { DockNone, DockTop, DockLeft, DockRight, DockBottom, DockInside, DockInsert };

/// Returns an offset of this size in the direction of the position.
wxPoint towards(DockPosition position, const wxSize& way);

/// Tells where a component is. Only docked components take room in the layout.
enum DockState {
    DockStateDocked,
    DockStateMoving, ///< while the user drags it
    DockStateFloating,
    DockStateHidden, ///< closed, but kept so that it can be shown again
    DockStateAutoHidden
};
template <>
const quor::EnumTraits<DockState>& quor::EnumTraits<DockState>::instance();

/// How a splitter divides its area. Other components are `Undivided`.
enum class DockSplit { Undivided, Stacked, SideBySide };
template <>
const quor::EnumTraits<DockSplit>& quor::EnumTraits<DockSplit>::instance();

/// The position and size of a component along one axis of the layout, and the sizes that it needs there.
struct DockLayoutAxis {
    int position = 0;
    int size = 0;
    double frac1 = 0; ///< the left or upper edge as a fraction of the whole layout
    double frac2 = 0; ///< the right or lower edge as a fraction of the whole layout
    int min = 0;
    int max = 3000;    ///< no limit if it is 2 or less
    int autohide = -1; ///< the size when the component slides out of an edge; -1 until it has one
    int best = -1;     ///< -1 if no size is preferred
    int priority = 0;

    void serialize(quor::Archive& archive);
    bool operator==(const DockLayoutAxis&) const = default;
};

/// The area of a component, in the coordinates of the layout, and the sizes that it needs.
struct DockLayoutInfo {
    DockLayoutAxis horizontal;
    DockLayoutAxis vertical;
    int priority =
        0; ///< of two neighbours, the one with the higher priority grows and shrinks with the layout

    /// The axis along which a splitter divides its area. `across` returns the other axis.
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
