/*
 * Checks a chart by the points that a line layer computes and by single pixels of a chart drawn
 * into a bitmap in memory. Axes are shared pointers: a test can pass one pair to two lines, or
 * change a range between two drawings. The tests read chart.plot() after draw(), because the
 * plot's place depends on the labels and titles around it.
 */
#include "widgets/charts/chart.h"

#include <cmath>

#include <wx/dcmemory.h>

#include "support/window_test.h"
#include "widgets/charts/chart_renderer.h"
#include "widgets/graphics/smart_colour.h"

using namespace qwx;

namespace {

std::shared_ptr<ChartAxis> makeAxis(bool isHorizontal, double minimum, double maximum,
                                    const char* title = "") {
    auto axis = std::make_shared<ChartAxis>();
    axis->isHorizontal = isHorizontal;
    axis->automaticRange = {minimum, maximum};
    axis->title = title;
    return axis;
}

std::shared_ptr<ChartLayer2DLine> makeLine(std::function<double(double)> function,
                                           std::shared_ptr<ChartAxis> x, std::shared_ptr<ChartAxis> y) {
    auto data = std::make_shared<ChartDataSet>();
    // The range must be read before x is moved into the columns below, which leaves the pointer
    // empty.
    data->sampleStart = x->range().minimum;
    data->sampleEnd = x->range().maximum;
    data->columns = {{[](double value) { return value; }, {}, std::move(x)},
                     {std::move(function), {}, std::move(y)}};
    return std::make_shared<ChartLayer2DLine>(ChartLayer2DLine{.dataSet = std::move(data)});
}

// Whole pixels can be compared exactly, without regard to small floating-point errors.
std::vector<wxPoint> rounded(const std::vector<wxPoint2DDouble>& points) {
    std::vector<wxPoint> result;
    for (const auto& point : points)
        result.emplace_back(int(std::lround(point.m_x)), int(std::lround(point.m_y)));
    return result;
}

class ChartTest : public UiThread {
  protected:
    wxImage draw() {
        wxBitmap bitmap(400, 300, 24);
        {
            // The inner block destroys the renderer before the bitmap is converted, so its drawing
            // is finished by then.
            ChartRenderer renderer(bitmap);
            chart.draw(renderer, wxRect(bitmap.GetSize()));
        }
        return bitmap.ConvertToImage();
    }

    Chart2D chart;
};

quor::ColourRgba pixel(const wxImage& image, wxPoint at) {
    return {image.GetRed(at.x, at.y), image.GetGreen(at.x, at.y), image.GetBlue(at.x, at.y)};
}

} // namespace

TEST_F(ChartTest, LinesGoThroughTheirSamplesOrInSteps) {
    const auto x = makeAxis(true, 0, 5), y = makeAxis(false, 0, 5);
    const auto line = makeLine([](double value) { return value == 2 ? 5 : value; }, x, y);
    // Steps of 2 give samples at 0, 2 and 4. The end at 5 is no multiple of the step but is still
    // sampled.
    line->dataSet->sampleStep = 2;
    const wxRect plot(100, 100, 50, 50);
    // One unit is 10 pixels, and y grows upwards from the bottom at 150. The sample at 2 has the
    // value 5 and so lands on (120, 100), while 4 lands on (140, 110).
    EXPECT_EQ(rounded(line->points(plot)),
              (std::vector<wxPoint>{{100, 150}, {120, 100}, {140, 110}, {150, 100}}));
    line->hasStraightLines = false;
    // Each value is held until the next sample's x, where the line jumps: from (100, 150) along to
    // (120, 150), then up to (120, 100).
    EXPECT_EQ(rounded(line->points(plot)),
              (std::vector<wxPoint>{
                  {100, 150}, {120, 150}, {120, 100}, {140, 100}, {140, 110}, {150, 110}, {150, 100}}));
}

TEST_F(ChartTest, ShowsZeroOnlyInsideThePlot) {
    const auto x = makeAxis(true, 0, 1), y = makeAxis(false, -1, 1);
    chart.addLayer(makeLine([](double) { return 100; }, x, y)); // outside of the visible range
    wxImage image = draw();
    const wxRect plot = chart.plot();
    // Zero is half way up the plot when the range goes from -1 to 1.
    const wxPoint middle(plot.x + plot.width / 3, plot.GetBottom() - plot.height / 2);
    EXPECT_EQ(pixel(image, middle), chart.colours.zeroLine);
    EXPECT_EQ(pixel(image, plot.GetTopLeft() - wxPoint(1, 1)), chart.colours.frame);

    // The layer holds this same axis, so the next drawing uses the new range. Zero is now the
    // lower end of the range, where no zero line may be drawn.
    y->automaticRange = {0, 1};
    image = draw();
    for (int row = plot.GetTop(); row <= plot.GetBottom(); ++row)
        EXPECT_NE(pixel(image, {middle.x, row}), chart.colours.zeroLine) << row;
}

TEST_F(ChartTest, LinesShareTheirAxesAndStayInsideThePlot) {
    // Drawn without layers first, to learn the plot's place when there are no labels or titles.
    draw();
    const wxRect empty = chart.plot();
    const auto x = makeAxis(true, 0, 10, "Time"), y = makeAxis(false, 0, 10, "Speed");
    y->turnsTitle = true;
    chart.addLayer(makeLine([](double value) { return value * 3; }, x, y));
    draw();
    const wxRect withAxes = chart.plot();
    EXPECT_GT(withAxes.x, empty.x) << "the labels need more than the empty margin";

    // The values run from -5e300 to 5e300, far beyond what pixel coordinates can hold, so the line
    // has to be cut before it is drawn.
    chart.addLayer(makeLine([](double value) { return 1e300 * (value - 5); }, x, y));
    const wxImage image = draw();
    EXPECT_EQ(chart.plot(), withAxes) << "the second line has no axes of its own";
    const quor::ColourRgba lineColour = chart.layers().front()->dataSet->colour;
    // The first line reaches 30 on an axis that ends at 10. Without clipping it would cross this
    // row, 5 pixels above the plot.
    for (int column = 0; column < image.GetWidth(); ++column)
        EXPECT_NE(pixel(image, {column, withAxes.y - 5}), lineColour);
}

TEST_F(ChartTest, TitlesAreNoLongerThanTheirAxes) {
    // So many wide letters are far longer than either side of the 400 x 300 bitmap.
    const std::string title(200, 'W');
    const auto x = makeAxis(true, 0, 10, title.c_str()), y = makeAxis(false, 0, 10, title.c_str());
    y->turnsTitle = true;
    chart.addLayer(makeLine([](double value) { return value; }, x, y));
    const wxImage image = draw();
    const wxRect plot = chart.plot();
    // The first inner loop looks at the left strip above the plot, where a turned title that is
    // too long would stick out. The second looks at the 12 x 12 pixels in the lower left corner,
    // which neither title may enter.
    for (int across = 0; across < 12; ++across) {
        for (int beyond = 0; beyond < plot.y - 2; ++beyond)
            ASSERT_EQ(pixel(image, {across, beyond}), chart.colours.background) << across << ' ' << beyond;
        for (int beyond = 0; beyond < 12; ++beyond)
            ASSERT_EQ(pixel(image, {beyond, image.GetHeight() - 1 - across}), chart.colours.background);
    }
}
