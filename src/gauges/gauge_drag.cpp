/*
 * Computes new places for gauges while they are dragged, starting from the rectangles that begin
 * notes. moveBy goes on from the present bounds, but resizeTo scales from the noted ones, so that
 * repeated resizes don't add up rounding errors. begin must come before both.
 */
#include "gauges/gauge_drag.h"

#include <functional>
#include <optional>

#include "gauges/gauge_group.h"
#include "gauges/gauge_model.h"

namespace {

/// Returns the edge of a dragged corner that makes the gauges grow least. Gauges with a fixed shape follow
/// this edge, so that they don't cover their neighbours.
GaugeEdges edgeThatGrowsLeast(GaugeEdges corner, wxSize from, wxSize to) {
    using enum GaugeEdge;
    if (!corner.has(Left | Right) || !corner.has(Top | Bottom)) return corner;
    // Compares to.x / from.x with to.y / from.y without dividing, in 64 bits against overflow.
    // From 100x50 to 150x100, 7500 < 10000: the width grows less, so the left or right edge leads.
    const bool isAcross = int64_t(to.x) * from.y < int64_t(to.y) * from.x;
    return isAcross ? (corner.has(Left) ? Left : Right) : (corner.has(Top) ? Top : Bottom);
}

} // namespace

void GaugeDrag::begin(const GaugeList& newGauges) {
    dragged = outermostGauges(newGauges);
    entries.clear();
    note(dragged);
    noted = current = unionRect(dragged);
}

void GaugeDrag::note(const GaugeList& gauges) {
    for (const auto& gauge : gauges) {
        const GaugeGroup* const group = gauge->asGroup();
        if (group && group->childCount() > 0)
            note(group->children());
        else
            entries.push_back({gauge, gauge->boundingRect()});
    }
}

template <class Place>
void GaugeDrag::placeAll(const Place& place, GaugeEdges edges) {
    // Opened by the first gauge that really changes its place, so that a call without changes
    // leaves no undo step.
    std::optional<GaugeChangeScope> change;
    // Uses a copy of the entries, since a listener may call `begin`.
    for (const Entry& entry : std::vector(entries)) {
        const wxRect rect = place(entry);
        if (!entry.gauge->isValid() || rect == entry.gauge->boundingRect()) continue;
        if (!change) change.emplace(*entry.gauge);
        entry.gauge->setRect(rect, edges);
    }
}

void GaugeDrag::cancel() {
    current = noted;
    placeAll(std::mem_fn(&Entry::start), {});
}

int GaugeDrag::snapped(int coordinate) const {
    if (!snapsToGrid || gridSize == 0) return coordinate;
    const int64_t grid = gridSize;
    // Rounds down for negative coordinates too: with a grid of 5, 13 becomes 10 and -3 becomes -5.
    return int(coordinate - (coordinate % grid + grid) % grid);
}

wxPoint GaugeDrag::moveBy(wxPoint offset) {
    const GaugeList gauges = outermostGauges(dragged);
    // Snaps the resulting edge, not the offset: from 7, an offset of 4 gives 11, snapped to 10, so
    // 3 remain. An axis without movement isn't snapped. The display's limits are applied
    // afterwards, and may end off the grid.
    if (offset.x != 0) offset.x = snapped(current.x + offset.x) - current.x;
    if (offset.y != 0) offset.y = snapped(current.y + offset.y) - current.y;
    for (const auto& gauge : gauges) offset = gauge->constrainMove(offset);
    if (gauges.empty() || offset == wxPoint()) return {};

    const GaugeChangeScope change(*gauges.front());
    current.Offset(offset);
    for (const auto& gauge : gauges) gauge->moveBy(offset);
    return offset;
}

wxRect GaugeDrag::resizeTo(const wxRect& wanted, GaugeEdges edges) {
    using enum GaugeEdge;
    // A dragged right or lower edge ends one pixel before its grid line.
    const wxRect target(wxPoint(edges.has(Left) ? snapped(wanted.x) : wanted.x,
                                edges.has(Top) ? snapped(wanted.y) : wanted.y),
                        wxPoint(edges.has(Right) ? snapped(wanted.GetRight()) - 1 : wanted.GetRight(),
                                edges.has(Bottom) ? snapped(wanted.GetBottom()) - 1 : wanted.GetBottom()));
    current = target;
    if (entries.size() > 1) edges = edgeThatGrowsLeast(edges, noted.GetSize(), target.GetSize());
    placeAll([&](const Entry& entry) { return scaledInto(*entry.gauge, entry.start, noted, target); }, edges);
    return target;
}
