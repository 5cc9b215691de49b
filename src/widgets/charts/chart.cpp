/*
 * Lays out and paints a chart of sampled curves over shared axes. Each call of `draw` starts
 * afresh: it gathers the axes of the layers, measures their texts, cuts margins for them off the
 * plot area and computes ticks for the length that is left. The painting then goes from back to
 * front, from the grid to the axes, the curves and the frame. The painting methods read
 * `plotArea`, `gap` and `axes`, so they need a finished layout.
 */
#include "widgets/charts/chart.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include <wx/settings.h>

#include "widgets/charts/chart_renderer.h"
#include "widgets/graphics/theme.h"

namespace qwx {

namespace {

// Both `stack` and `drawLabel` add this to the gap. They must agree, or labels leave the band that
// is reserved for them.
constexpr int majorTickLength = 5;
constexpr int minorTickLength = 3;

// Takes colours as 0xRRGGBB and makes them opaque. The theme is asked during the call, so a stored
// result doesn't follow a later change of theme.
quor::ColourRgba byTheme(uint32_t light, uint32_t dark) {
    return quor::ColourRgba::fromArgb(0xFF000000 | (isDarkTheme() ? dark : light));
}

wxSize turned(wxSize size, bool isTurned) {
    return isTurned ? wxSize(size.y, size.x) : size;
}

// Drops characters from the end until the text fits with its ellipsis. One character stays even if
// that is still too wide, so "Time" shrinks to "T…" at most. The renderer measures with the font
// that was set last.
quor::String cutToFit(const quor::String& text, int length, const ChartRenderer& renderer) {
    quor::String shown = text;
    for (size_t kept = text.length(); kept > 1 && renderer.textExtent(shown).x > length;)
        shown = quor::String(text.Left(--kept)) + L"\u2026";
    return shown;
}

} // namespace

ChartDataSet::ChartDataSet() : colour(byTheme(0xFF0000, 0xEE3333)) {}

const ChartDataSet::Column* ChartDataSet::findColumn(bool isHorizontal) const {
    const auto column =
        std::ranges::find(columns, isHorizontal, [](const Column& each) { return each.axis->isHorizontal; });
    return column == columns.end() ? nullptr : &*column;
}

std::vector<wxPoint2DDouble> ChartLayer2DLine::points(const wxRect& plot) const {
    constexpr double farthest = 1e6; // larger values would overflow the toolkit's coordinates
    const ChartDataSet::Column* x = dataSet->xColumn();
    const ChartDataSet::Column* y = dataSet->yColumn();
    std::vector<wxPoint2DDouble> result;
    if (!x || !y) return result;

    const auto add = [&](double parameter) {
        const double right = x->axis->range().share(x->function(parameter)) * plot.width;
        const double up = y->axis->range().share(y->function(parameter)) * plot.height;
        // A sample that gives NaN or infinity is left out, and the line then joins its neighbours
        // directly.
        if (!std::isfinite(right) || !std::isfinite(up)) return;
        // Screen rows grow downwards: in a plot at y = 10 with a height of 100, a share of 0.25
        // lands at 85.
        const wxPoint2DDouble point(plot.x + std::clamp(right, -farthest, farthest),
                                    plot.y + plot.height - std::clamp(up, -farthest, farthest));
        // A step holds the old value up to the new sample and then jumps, which needs a corner at
        // the new x and the old y.
        if (!hasStraightLines && !result.empty()) result.emplace_back(point.m_x, result.back().m_y);
        result.push_back(point);
    };
    // The end is added after the loop, so that it comes exactly once. From 0 to 10 in steps of 3,
    // the count is 4 and the samples are 0, 3, 6, 9 and 10; from 0 to 9, the count is 3 and the
    // samples are 0, 3, 6 and 9.
    const double count = std::ceil((dataSet->sampleEnd - dataSet->sampleStart) / dataSet->sampleStep);
    for (int index = 0; index < count; ++index) add(dataSet->sampleStart + index * dataSet->sampleStep);
    add(dataSet->sampleEnd);
    return result;
}

ChartColours::ChartColours()
    : background(byTheme(0xEEEEEE, 0x222222)),
      plot(byTheme(0xFFFFFF, 0x222222)),
      text(byTheme(0x000000, 0xF1F1F1)),
      minorGrid(byTheme(0xEEEEFF, 0x282828)),
      majorGrid(byTheme(0xDDDDFF, 0x343434)),
      zeroLine(byTheme(0xAAAAEE, 0x666666)),
      axis(byTheme(0x000000, 0x888888)),
      frame(byTheme(0x000000, 0x888888)) {}

// `titleFont` is made from `labelFont`, so the header must declare `labelFont` first.
Chart2D::Chart2D()
    : labelFont(wxSystemSettings::GetFont(wxSYS_DEFAULT_GUI_FONT)), titleFont(labelFont.Bold()) {}

void Chart2D::draw(ChartRenderer& renderer, const wxRect& area) {
    collectAxes();
    layOut(renderer, area);
    renderer.setBrush(colours.background);
    renderer.fillRect(area);
    if (plotArea.IsEmpty()) return;

    renderer.setBrush(colours.plot);
    renderer.fillRect(plotArea);
    // The minor lines of all axes go first, so that none of them crosses over a major line of
    // another axis.
    for (const AxisLayout& layout : axes) drawGrid(layout, renderer, false);
    for (const AxisLayout& layout : axes) {
        drawGrid(layout, renderer, true);
        drawZeroLine(layout, renderer);
    }
    for (const AxisLayout& layout : axes) {
        drawAxis(layout, renderer);
        drawTitle(layout, renderer);
    }
    drawLines(renderer, area);
    renderer.setPen(colours.frame);
    // The frame lies one pixel outside the plot and so hides none of the plot's own pixels.
    renderer.drawFrame(wxRect(plotArea).Inflate(1));
}

// Axes are compared by pointer, so one that several layers share is laid out once. The order of
// the layers, with x before y, decides the order in which `stack` places the axes.
void Chart2D::collectAxes() {
    axes.clear();
    const auto hasAxis = [this](const std::shared_ptr<ChartAxis>& axis) {
        return std::ranges::find(axes, axis, &AxisLayout::axis) != axes.end();
    };
    for (const auto& layer : allLayers) {
        for (const ChartDataSet::Column* column : {layer->dataSet->xColumn(), layer->dataSet->yColumn()}) {
            if (!column || hasAxis(column->axis)) continue;
            const ChartAxis& axis = *column->axis;
            const Side near = axis.isHorizontal ? Side::Bottom : Side::Left;
            const Side opposite = axis.isHorizontal ? Side::Top : Side::Right;
            axes.push_back({.axis = column->axis, .side = axis.isOnOppositeSide ? opposite : near});
        }
    }
}

void Chart2D::layOut(ChartRenderer& renderer, const wxRect& area) {
    renderer.setFont(labelFont, colours.text);
    gap = renderer.textExtent(" ").x;
    // A side without an axis needs some room for the last labels of the other axes.
    const int emptyMargin = renderer.textExtent("0000").x;
    plotArea = area;
    // The margins depend on the labels, and the length of the plot depends on the margins. The
    // labels are therefore measured for the full length first, and the ticks are made again below
    // for the real one.
    for (AxisLayout& layout : axes) measure(layout, renderer, layout.length(area));
    for (const Side side : {Side::Bottom, Side::Top, Side::Left, Side::Right}) stack(side, emptyMargin);

    // `measure` may have left the title font set, but `makeTicks` measures labels with the current
    // font.
    renderer.setFont(labelFont, colours.text);
    for (AxisLayout& layout : axes) {
        if (layout.axis->isHorizontal) {
            layout.titleArea.x = plotArea.x + (plotArea.width - layout.titleArea.width) / 2;
        } else {
            layout.titleArea.y = plotArea.y + (plotArea.height - layout.titleArea.height) / 2;
        }
        layout.ticks = makeTicks(*layout.axis, renderer, layout.length(plotArea));
    }
}

AxisTickGen Chart2D::makeTicks(const ChartAxis& axis, ChartRenderer& renderer, int length) const {
    return {
        axis.range(), length,
        AxisLabelStyle{.areTimes = axis.hasTimeLabels, .areStacked = axis.isHorizontal == axis.turnsLabels},
        [&](const quor::String& text) { return renderer.textExtent(text); }};
}

// The extent of a text that isn't shown stays zero. `stack` then reserves no more than the gaps
// for it, and `drawTitle` skips the empty title area.
void Chart2D::measure(AxisLayout& layout, ChartRenderer& renderer, int length) const {
    const ChartAxis& axis = *layout.axis;
    if (axis.showsLabels) {
        renderer.setFont(labelFont, colours.text);
        const quor::String longest = makeTicks(axis, renderer, length).longestLabel();
        layout.labelExtent = turned(renderer.textExtent(longest), axis.turnsLabels);
    }
    if (axis.showsTitle) {
        renderer.setFont(titleFont, colours.text);
        layout.titleExtent = turned(renderer.textExtent(axis.title), axis.turnsTitle);
    }
}

/// Places the axes of one side: the first next to the plot, and the last at the outer edge.
void Chart2D::stack(Side side, int emptyMargin) {
    const auto cut = [&](int thickness) {
        wxRect band = plotArea;
        if (side == Side::Left || side == Side::Right) {
            band.width = thickness;
            plotArea.width -= thickness;
            if (side == Side::Left)
                plotArea.x += thickness;
            else
                band.x = plotArea.x + plotArea.width;
        } else {
            band.height = thickness;
            plotArea.height -= thickness;
            if (side == Side::Top)
                plotArea.y += thickness;
            else
                band.y = plotArea.y + plotArea.height;
        }
        return band;
    };
    bool isFirst = true;
    // Bands are cut from the outer edge inwards, hence the reverse order. With a gap of 4, a title
    // 15 high and labels 13 high, a bottom axis takes 19 pixels for the title and then 22 for
    // labels and ticks.
    for (AxisLayout& layout : axes | std::views::reverse) {
        if (layout.side != side) continue;
        const bool isHorizontal = layout.axis->isHorizontal;
        const auto thickness = [&](wxSize size) { return isHorizontal ? size.y : size.x; };
        if (!isFirst) cut(gap);
        isFirst = false;
        layout.titleArea = wxRect(cut(thickness(layout.titleExtent) + gap).GetPosition(), layout.titleExtent);
        layout.area = cut(thickness(layout.labelExtent) + majorTickLength + gap);
    }
    if (isFirst) cut(emptyMargin);
}

int Chart2D::pixel(const AxisLayout& layout, int position) const {
    return layout.axis->isHorizontal ? plotArea.x + position : plotArea.GetBottom() - position;
}

void Chart2D::drawAcross(const AxisLayout& layout, ChartRenderer& renderer, int position) const {
    // A position equal to the length is already one pixel past the plot, where the frame goes.
    if (position < 0 || position >= layout.length(plotArea)) return;
    const int place = pixel(layout, position);
    if (layout.axis->isHorizontal)
        renderer.drawColumn(place, plotArea.GetTop(), plotArea.GetBottom());
    else
        renderer.drawRow(plotArea.GetLeft(), plotArea.GetRight(), place);
}

void Chart2D::drawGrid(const AxisLayout& layout, ChartRenderer& renderer, bool isMajor) const {
    if (!layout.axis->showsGrid) return;
    renderer.setPen(isMajor ? colours.majorGrid : colours.minorGrid);
    for (const AxisTickGen::Tick& tick : layout.ticks.ticks())
        if (tick.isMajor == isMajor) drawAcross(layout, renderer, tick.position);
}

void Chart2D::drawZeroLine(const AxisLayout& layout, ChartRenderer& renderer) const {
    const AxisRange& range = layout.axis->range();
    if (!layout.axis->showsGrid || !range.isValid() || range.isLogarithmic) return;
    const int length = layout.length(plotArea);
    const double position = range.share(0) * length;
    // On a range from -50 to 150 over 200 pixels, zero has the share 0.25 and the position 50, so
    // its line is drawn.
    if (position < 1 || position >= length - 1) return; // the frame is there
    renderer.setPen(colours.zeroLine);
    drawAcross(layout, renderer, int(position));
}

void Chart2D::drawAxis(const AxisLayout& layout, ChartRenderer& renderer) const {
    for (const AxisTickGen::Tick& tick : layout.ticks.ticks()) {
        renderer.setPen(colours.axis);
        const int place = pixel(layout, tick.position);
        const int length = tick.isMajor ? majorTickLength : minorTickLength;
        // Ticks start at the edge of the axis area that faces the plot and point away from it. For
        // an axis at the top, that is the lower edge.
        switch (layout.side) {
            case Side::Bottom:
                renderer.drawColumn(place, layout.area.GetTop(), layout.area.GetTop() + length);
                break;
            case Side::Top:
                renderer.drawColumn(place, layout.area.GetBottom() - length, layout.area.GetBottom());
                break;
            case Side::Left:
                renderer.drawRow(layout.area.GetRight() - length, layout.area.GetRight(), place);
                break;
            case Side::Right:
                renderer.drawRow(layout.area.GetLeft(), layout.area.GetLeft() + length, place);
                break;
        }
        if (tick.isLabelled && layout.axis->showsLabels) drawLabel(layout, renderer, tick);
    }
}

void Chart2D::drawLabel(const AxisLayout& layout, ChartRenderer& renderer,
                        const AxisTickGen::Tick& tick) const {
    const ChartAxis& axis = *layout.axis;
    const quor::String text = layout.ticks.label(tick);
    renderer.setFont(labelFont, colours.text);
    const wxSize extent = turned(renderer.textExtent(text), axis.turnsLabels);
    // Centres the label on its tick: at pixel 120, a label 30 wide starts at 105.
    const int along = pixel(layout, tick.position) - (axis.isHorizontal ? extent.x : extent.y) / 2;
    const int distance = majorTickLength + gap;
    wxPoint corner;
    switch (layout.side) {
        case Side::Bottom:
            corner = {along, layout.area.GetTop() + distance};
            break;
        case Side::Top:
            corner = {along, layout.area.GetBottom() - distance - extent.y};
            break;
        case Side::Left:
            corner = {layout.area.GetRight() - distance - extent.x, along};
            break;
        case Side::Right:
            corner = {layout.area.GetLeft() + distance, along};
            break;
    }
    // The renderer places turned text by its lower left corner, not by the upper one computed
    // above.
    if (axis.turnsLabels) corner.y += extent.y;
    renderer.drawText(text, corner, axis.turnsLabels);
}

/// Draws the title of an axis. A title that is longer than the axis is cut at the end.
void Chart2D::drawTitle(const AxisLayout& layout, ChartRenderer& renderer) const {
    if (layout.titleArea.IsEmpty()) return;
    renderer.setFont(titleFont, colours.text);
    const ChartAxis& axis = *layout.axis;
    quor::String title = axis.title;
    wxPoint corner = axis.turnsTitle ? layout.titleArea.GetBottomLeft() : layout.titleArea.GetTopLeft();
    // Only a title that runs along its axis is cut; for one across it, `stack` has reserved the
    // whole length. Centring makes a long title start before the plot: with the plot at x = 40 and
    // 200 wide, a title of 260 starts at 10 and is moved to 40.
    if (axis.isHorizontal != axis.turnsTitle) {
        title = cutToFit(title, layout.length(plotArea), renderer);
        if (axis.turnsTitle)
            corner.y = std::min(corner.y, plotArea.GetBottom());
        else
            corner.x = std::max(corner.x, plotArea.x);
    }
    renderer.drawText(title, corner, axis.turnsTitle);
}

void Chart2D::drawLines(ChartRenderer& renderer, const wxRect& area) const {
    // Points can lie far outside the plot, so the clip keeps the curves in it. It must be widened
    // again afterwards, or the frame around the plot would be cut off.
    renderer.setClip(plotArea);
    for (const auto& layer : allLayers) {
        renderer.setPen(layer->dataSet->colour, layer->lineWidth);
        renderer.drawLines(layer->points(plotArea));
    }
    renderer.setClip(area);
}

} // namespace qwx
