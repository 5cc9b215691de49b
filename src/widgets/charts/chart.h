#pragma once

#include <functional>
#include <memory>
#include <vector>

#include <wx/font.h>
#include <wx/gdicmn.h>
#include <wx/geometry.h>

#include "framework/base/colour.h"
#include "framework/base/string.h"
#include "widgets/charts/axis_ticks.h"

namespace qwx {

class ChartRenderer;

/// An axis of a chart. Data sets with the same object share the axis.
struct ChartAxis {
    quor::String title;
    /// The range of the data, and the range that is shown instead if `usesFixedRange` is true.
    AxisRange automaticRange;
    AxisRange fixedRange;
    bool usesFixedRange = false;

    bool isHorizontal = true;
    /// True for an axis at the top or on the right.
    bool isOnOppositeSide = false;
    bool hasTimeLabels = false;
    bool showsGrid = true;
    bool showsLabels = true;
    bool showsTitle = true;
    /// Turned texts are read from bottom to top.
    bool turnsLabels = false;
    bool turnsTitle = false;

    const AxisRange& range() const { return usesFixedRange ? fixedRange : automaticRange; }
};

/// A curve. It is sampled over a parameter, from which each column computes the value on its axis.
struct ChartDataSet {
    struct Column {
        std::function<double(double)> function;
        /// Computes the parameter from a value. Empty if that isn't possible.
        std::function<double(double)> inverse;
        std::shared_ptr<ChartAxis> axis;
    };

    ChartDataSet();

    quor::String name;
    std::vector<Column> columns;
    double sampleStart = 0;
    double sampleEnd = 0;
    /// The distance between samples; must be above 0.
    double sampleStep = 1;
    quor::ColourRgba colour;

    /// Return the first column with a horizontal or a vertical axis; null if there is none.
    const Column* xColumn() const { return findColumn(true); }
    const Column* yColumn() const { return findColumn(false); }

  private:
    const Column* findColumn(bool isHorizontal) const;
};

/// Draws a data set as a line.
struct ChartLayer2DLine {
    std::shared_ptr<ChartDataSet> dataSet;
    double lineWidth = 2;
    /// True if samples are connected by straight lines, and false if by steps.
    bool hasStraightLines = true;

    /// Returns the points of the line, scaled to the area of the plot.
    std::vector<wxPoint2DDouble> points(const wxRect& plot) const;
};

/// The colours of a chart, at first those of the theme.
struct ChartColours {
    ChartColours();

    quor::ColourRgba background;
    quor::ColourRgba plot;
    quor::ColourRgba text;
    quor::ColourRgba minorGrid;
    quor::ColourRgba majorGrid;
    quor::ColourRgba zeroLine;
    quor::ColourRgba axis;
    quor::ColourRgba frame;
};

/// Draws data sets as lines over their axes, with ticks, labels, titles and a grid.
class Chart2D {
  public:
    Chart2D();

    ChartColours colours;

    void addLayer(std::shared_ptr<ChartLayer2DLine> layer) { allLayers.push_back(std::move(layer)); }
    void clearLayers() { allLayers.clear(); }
    const std::vector<std::shared_ptr<ChartLayer2DLine>>& layers() const { return allLayers; }

    /// Draws the chart with its present data and colours.
    void draw(ChartRenderer& renderer, const wxRect& area);
    /// The area in which the lines were drawn last.
    const wxRect& plot() const { return plotArea; }

  private:
    enum class Side { Bottom, Top, Left, Right };

    /// An axis and its place in the chart.
    struct AxisLayout {
        std::shared_ptr<ChartAxis> axis;
        Side side;
        wxSize titleExtent{}; // the size on the screen, after turning
        wxSize labelExtent{}; // the size of the longest label on the screen
        wxRect titleArea{};
        wxRect area{}; // from the plot to the end of the labels
        AxisTickGen ticks{};

        int length(const wxRect& plot) const { return axis->isHorizontal ? plot.width : plot.height; }
    };

    void collectAxes();
    void layOut(ChartRenderer& renderer, const wxRect& area);
    void measure(AxisLayout& layout, ChartRenderer& renderer, int length) const;
    void stack(Side side, int emptyMargin);
    AxisTickGen makeTicks(const ChartAxis& axis, ChartRenderer& renderer, int length) const;

    void drawGrid(const AxisLayout& layout, ChartRenderer& renderer, bool isMajor) const;
    void drawZeroLine(const AxisLayout& layout, ChartRenderer& renderer) const;
    void drawAxis(const AxisLayout& layout, ChartRenderer& renderer) const;
    void drawLabel(const AxisLayout& layout, ChartRenderer& renderer, const AxisTickGen::Tick& tick) const;
    void drawTitle(const AxisLayout& layout, ChartRenderer& renderer) const;
    void drawLines(ChartRenderer& renderer, const wxRect& area) const;
    /// Draws a line through the whole plot at a position on the axis. Does nothing outside the plot.
    void drawAcross(const AxisLayout& layout, ChartRenderer& renderer, int position) const;
    /// Returns the pixel row or column of a position on the axis.
    int pixel(const AxisLayout& layout, int position) const;

    const wxFont labelFont;
    const wxFont titleFont;
    std::vector<std::shared_ptr<ChartLayer2DLine>> allLayers;
    std::vector<AxisLayout> axes;
    wxRect plotArea;
    int gap = 0; // the width of a blank
};

} // namespace qwx
