#include "gauges/gauge_drag.h"

#include <optional>

#include "gauges/gauge_group.h"
#include "gauges/gauge_model.h"

namespace {

/// A length within one extent as one between the first and the last pixel of another, rounded up.
int inProportion(int length, int oldExtent, int newExtent) {
    return int((int64_t(length) * (newExtent - 1) + oldExtent - 1) / oldExtent);
}

wxRect fittedInto(const wxRect& rect, const wxRect& from, const wxRect& to) {
    if (from.IsEmpty()) return {to.GetPosition(), wxSize(1, 1)};
    // Rounding would add a pixel at every drag, also in the direction that isn't dragged.
    wxRect fitted(to.GetPosition() + (rect.GetPosition() - from.GetPosition()), rect.GetSize());
    if (to.width != from.width) {
        fitted.x = to.x + inProportion(rect.x - from.x, from.width, to.width);
        fitted.width = inProportion(rect.width, from.width, to.width) + 1;
    }
    if (to.height != from.height) {
        fitted.y = to.y + inProportion(rect.y - from.y, from.height, to.height);
        fitted.height = inProportion(rect.height, from.height, to.height) + 1;
    }
    return fitted;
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
void GaugeDrag::placeAll(const Place& place) {
    std::optional<GaugeChangeScope> change;
    // Whoever hears of the change may begin anew.
    for (const Entry& entry : std::vector(entries)) {
        const wxRect rect = place(entry.start);
        if (!entry.gauge->isValid() || rect == entry.gauge->boundingRect()) continue;
        if (!change) change.emplace(*entry.gauge);
        entry.gauge->setRect(rect);
    }
}

void GaugeDrag::cancel() {
    current = noted;
    placeAll([](const wxRect& start) { return start; });
}

int GaugeDrag::snapped(int coordinate) const {
    if (!snapsToGrid || gridSize == 0) return coordinate;
    const int64_t grid = gridSize;
    return int(coordinate - (coordinate % grid + grid) % grid);
}

wxPoint GaugeDrag::moveBy(wxPoint offset) {
    const GaugeList gauges = outermostGauges(dragged);
    if (offset.x != 0) offset.x = snapped(current.x + offset.x) - current.x;
    if (offset.y != 0) offset.y = snapped(current.y + offset.y) - current.y;
    for (const auto& gauge : gauges) offset = gauge->constrainMove(offset);
    if (gauges.empty() || offset == wxPoint()) return {};

    const GaugeChangeScope change(*gauges.front());
    current.Offset(offset);
    for (const auto& gauge : gauges) gauge->moveBy(offset);
    return offset;
}

wxRect GaugeDrag::resizeTo(const wxRect& wanted, Edges edges) {
    // A dragged right or lower edge ends before its grid line.
    const wxRect target(
        wxPoint(edges.has(Edge::Left) ? snapped(wanted.x) : wanted.x,
                edges.has(Edge::Top) ? snapped(wanted.y) : wanted.y),
        wxPoint(edges.has(Edge::Right) ? snapped(wanted.GetRight()) - 1 : wanted.GetRight(),
                edges.has(Edge::Bottom) ? snapped(wanted.GetBottom()) - 1 : wanted.GetBottom()));
    current = target;
    placeAll([&](const wxRect& start) { return fittedInto(start, noted, target); });
    return target;
}
