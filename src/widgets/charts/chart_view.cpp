/*
 * Connects a chart to its window: the canvas asks `paint` for a new picture, and pointer movements
 * become status texts. The chart is drawn from the view's origin, so pointer positions can be
 * compared directly with the plot area of the last drawing.
 */
#include "widgets/charts/chart_view.h"

#include <cmath>

#include "framework/base/numbers.h"
#include "widgets/charts/chart_renderer.h"
#include "widgets/graphics/smart_colour.h"
#include "widgets/graphics/theme.h"
#include "widgets/windows/app.h"

namespace qwx {

namespace {

/// Returns enough decimals to show a hundredth of the axis.
int decimalsFor(const AxisRange& range) {
    // For a range of 5, log10 gives 0.7; less 3 that is -2.3, which is cut to -2 and means 2
    // decimals. The maximum must be above the minimum, so callers check the range first.
    const double magnitude = std::trunc(std::log10(range.maximum - range.minimum) - 3);
    return magnitude < 1 ? static_cast<int>(-magnitude) : 0;
}

} // namespace

Chart2DView::Chart2DView(wxWindow* parent) : Panel(parent, wxBORDER_NONE, "chart2DView") {
    canvas.attach(this, [this](wxBitmap& bitmap) { paint(bitmap); });
    systemColoursChanged().connect(this, &Chart2DView::refresh);
    Bind(wxEVT_MOTION, [this](wxMouseEvent& event) {
        event.Skip();
        App::instance()->showStatusText(statusTextAt(event.GetPosition()));
    });
    Bind(wxEVT_LEAVE_WINDOW, [](wxMouseEvent&) { App::instance()->showStatusText({}); });
    refresh();
}

void Chart2DView::addLayer(std::shared_ptr<ChartLayer2DLine> layer) {
    chart.addLayer(std::move(layer));
}

void Chart2DView::refresh() {
    // Replaces the whole set of colours, including those that a caller has changed, so that a new
    // theme takes effect.
    chart.colours = ChartColours();
    chart.colours.background = toColourRgba(GetBackgroundColour());
    chart.colours.text = toColourRgba(GetForegroundColour());
    canvas.invalidate();
}

void Chart2DView::paint(wxBitmap& bitmap) {
    ChartRenderer renderer(bitmap);
    chart.draw(renderer, GetClientSize());
}

quor::String Chart2DView::statusTextAt(wxPoint position) const {
    wxRect plot = chart.plot();
    ++plot.width; // includes the end of the axis
    if (!plot.Contains(position) || chart.layers().empty()) return {};
    const ChartDataSet& data = *chart.layers().front()->dataSet;
    const ChartDataSet::Column* const x = data.xColumn();
    const ChartDataSet::Column* const y = data.yColumn();
    if (!x || !y || !x->inverse || !x->axis->range().isValid()) return {};
    const AxisRange& range = x->axis->range();
    // Divides by the width without the added pixel, so that the end of the axis gives exactly 1.
    const double share = static_cast<double>(position.x - plot.x) / chart.plot().width;
    // Y is computed from the rounded X, so the two values shown belong together.
    const double value = quor::roundToDecimals(range.valueAt(share), decimalsFor(range));
    return quor::String("X = %0, Y = %1").arg(value).arg(y->function(x->inverse(value)));
}

} // namespace qwx
