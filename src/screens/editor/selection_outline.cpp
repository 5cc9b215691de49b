/*
 * Turns the clock into an offset in pixels and draws a dark rectangle with light dashes that start
 * at that offset. updatePhase() stores the offset and draw() only reads it, so the dashes stand
 * still unless updatePhase() is called between two drawings.
 */
#include "screens/editor/selection_outline.h"

#include <algorithm>
#include <chrono>
#include <utility>

#include <wx/dc.h>

namespace {

constexpr int dashLength = 4;
constexpr int millisecondsPerDash = 300;
constexpr int phaseCount = 65536;
constexpr wxDash outlineDashes[] = {dashLength, dashLength};

} // namespace

bool SelectionOutline::updatePhase() {
    using namespace std::chrono;
    const auto now = duration_cast<milliseconds>(steady_clock::now().time_since_epoch()).count();
    // Multiplying before dividing gives steps of one pixel: 75 ms give 4 * 75 / 300 = 1. The
    // remainder makes the result fit an int.
    const int next = int(dashLength * now / millisecondsPerDash % phaseCount);
    return std::exchange(phase, next) != next;
}

std::vector<wxPoint> SelectionOutline::path(const wxRect& rect, int phase) {
    // Without this, the remainder below would divide by zero for an empty rectangle.
    if (rect.width + rect.height <= 0) return {};
    const wxPoint corners[] = {rect.GetTopLeft(), rect.GetTopRight(), rect.GetBottomRight(),
                               rect.GetBottomLeft()};
    const wxPoint directions[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
    const auto lengthOf = [&](int side) { return side % 2 ? rect.height : rect.width; };

    // With 10 x 5 pixels and phase 12, the top side uses up 10, so the path starts 2 pixels down
    // the right side.
    int along = phase % (2 * (rect.width + rect.height)), side = 0;
    while (side < 3 && along >= lengthOf(side)) along -= lengthOf(side++);
    std::vector points{corners[side] + directions[side] * along};
    for (int next = 1; next <= 4; ++next) points.push_back(corners[(side + next) % 4]);
    // If the path starts at a corner, the fourth corner added above has already closed it.
    if (along != 0) points.push_back(points.front());
    return points;
}

void SelectionOutline::draw(wxDC& dc, const wxRect& rect) const {
    const std::vector<wxPoint> points = path(rect, phase);
    if (points.empty()) return;
    dc.SetBrush(*wxTRANSPARENT_BRUSH);
    dc.SetPen(wxColour(102, 102, 102));
    dc.DrawRectangle(rect);
    // The dark rectangle stays visible in the gaps between the light dashes.
    dc.SetPen(
        wxPenInfo(wxColour(204, 204, 204), 1, wxPENSTYLE_USER_DASH).Dashes(2, outlineDashes).Cap(wxCAP_BUTT));
    dc.DrawLines(int(points.size()), points.data());
}
