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

/// One axis of a chart. Data sets that share the object share the axis.
struct ChartAxis {
    quor::String title;
    /// What the data covers, and what is shown instead while `usesFixedRange`.
    AxisRange automaticRange;
    AxisRange fixedRange;
    bool usesFixedRange = false;

    bool isHorizontal = true;
    /// At the top or on the right.
    bool isOnOppositeSide = false;
    bool hasTimeLabels = false;
    bool showsGrid = true;
    bool showsLabels = true;
    bool showsTitle = true;
    /// Turned texts are read upwards.
    bool turnsLabels = false;
    bool turnsTitle = false;

    const AxisRange& range() const { return usesFixedRange ? fixedRange : automaticRange; }
};

/// A curve, sampled over a parameter from which each column computes the value on its axis.
struct ChartDataSet {
    struct Column {
        std::function<double(double)> function;
        /// From a value back to the parameter, where that is possible.
        std::function<double(double)> inverse;
        std::shared_ptr<ChartAxis> axis;
    };

    ChartDataSet();

    quor::String name;
    std::vector<Column> columns;
    double sampleStart = 0;
    double sampleEnd = 0;
    /// Above 0.
    double sampleStep = 1;
    quor::ColourRgba colour;

    /// The first column of each direction, or null.
    const Column* xColumn() const { return findColumn(true); }
    const Column* yColumn() const { return findColumn(false); }

  private:
    const Column* findColumn(bool isHorizontal) const;
};

/// Draws a data set as a line.
struct ChartLayer2DLine {
    std::shared_ptr<ChartDataSet> dataSet;
    double lineWidth = 2;
    /// Without them the line goes from sample to sample in steps.
    bool hasStraightLines = true;

    /// The line in the pixels of the plot.
    std::vector<wxPoint2DDouble> points(const wxRect& plot) const;
};

/// Made for the theme.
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

/// Lines over the axes of their data sets, with ticks, labels, titles and a grid.
class Chart2D {
  public:
    Chart2D();

    ChartColours colours;

    void addLayer(std::shared_ptr<ChartLayer2DLine> layer) { allLayers.push_back(std::move(layer)); }
    void clearLayers() { allLayers.clear(); }
    const std::vector<std::shared_ptr<ChartLayer2DLine>>& layers() const { return allLayers; }

    /// Draws everything as it is now.
    void draw(ChartRenderer& renderer, const wxRect& area);
    /// Where the lines were drawn last.
    const wxRect& plot() const { return plotArea; }

  private:
    enum class Side { Bottom, Top, Left, Right };

    /// An axis in its place.
    struct AxisLayout {
        std::shared_ptr<ChartAxis> axis;
        Side side;
        wxSize titleExtent{}; // as it is drawn, turned or not
        wxSize labelExtent{}; // of the longest label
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
    /// A line through the whole plot at a position on the axis; none outside.
    void drawAcross(const AxisLayout& layout, ChartRenderer& renderer, int position) const;
    /// The row or the column of a position on the axis.
    int pixel(const AxisLayout& layout, int position) const;

    const wxFont labelFont;
    const wxFont titleFont;
    std::vector<std::shared_ptr<ChartLayer2DLine>> allLayers;
    std::vector<AxisLayout> axes;
    wxRect plotArea;
    int gap = 0; // the width of a blank
};

} // namespace qwx
