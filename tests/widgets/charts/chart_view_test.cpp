/*
 * Checks the text that a chart view gives for a pointer position, and when the view takes over its
 * window's colours. The showLine() helper replaces the view's content and lets it be painted.
 * After that chart.plot() tells where the plot is, and the tests derive their pointer positions
 * from it.
 */
#include "widgets/charts/chart_view.h"

#include "support/window_test.h"
#include "widgets/windows/app.h"

namespace {

class ChartViews : public WindowTest {
  protected:
    qwx::Chart2DView* const view = new qwx::Chart2DView(frame);

    /// Shows y = 2 * x from 0 to a maximum.
    std::shared_ptr<qwx::ChartAxis> showLine(double maximum) {
        const auto x = std::make_shared<qwx::ChartAxis>();
        const auto y = std::make_shared<qwx::ChartAxis>();
        y->isHorizontal = false;
        x->automaticRange = {0, maximum};
        y->automaticRange = {0, 2 * maximum};
        const auto data = std::make_shared<qwx::ChartDataSet>();
        const auto same = [](double value) { return value; };
        data->columns = {{same, same, x}, {[](double value) { return 2 * value; }, {}, y}};
        data->sampleEnd = maximum;
        // Ten steps put a sample exactly at half of the maximum, where one of the cases points.
        data->sampleStep = maximum / 10;
        // The test calls this once per case, and the earlier line must not remain beside the new
        // one.
        view->chart.clearLayers();
        view->addLayer(std::make_shared<qwx::ChartLayer2DLine>(qwx::ChartLayer2DLine{.dataSet = data}));
        view->refresh();
        settle();
        return x;
    }
};

TEST_F(ChartViews, TellTheValuesUnderThePointer) {
    settle();
    EXPECT_EQ("", view->statusTextAt({400, 300}));
    const struct {
        double maximum, share;
        const char* text;
    } cases[] = {{10000, 0.5, "X = 5000, Y = 10000"},
                 {100, 0, "X = 0, Y = 0"},
                 {100, 1, "X = 100, Y = 200"},
                 {0.5, 0.5, "X = 0.25, Y = 0.5"}};
    for (const auto& [maximum, share, text] : cases) {
        showLine(maximum);
        wxRect plot = view->chart.plot();
        // Gives the plot an even width, so that a pixel is in its middle.
        view->SetSize(view->GetSize().x - plot.width % 2, view->GetSize().y);
        // Paints at once, so that plot() below returns the place for the new width.
        view->Update();
        plot = view->chart.plot();
        // With an even width of 300, half is pixel 150 and gives exactly X = 5000. With 301 it
        // would be cut to 150 and miss the middle. A share of 1 points just behind the last
        // column, which still counts as the maximum, while one pixel left of the plot gives no
        // text.
        EXPECT_EQ(text, view->statusTextAt({plot.x + int(plot.width * share), plot.y}));
        EXPECT_EQ("", view->statusTextAt({plot.x - 1, plot.y}));
    }
    keepPicture(*view, "chart_view");
    qwx::App::useTheme(qwx::ThemeMode::Dark);
    keepPicture(*view, "chart_view_dark");
    // The theme belongs to the whole application, so it is put back for later tests.
    qwx::App::useTheme(qwx::ThemeMode::Native);
}

TEST_F(ChartViews, TakeTheColoursOfTheirWindowWhenRefreshed) {
    view->SetBackgroundColour(*wxCYAN);
    const auto isCyan = [this] {
        const wxImage image = picture(*view);
        // No red tells cyan from a white background, and full blue tells it from a black one.
        return image.GetRed(1, 1) == 0 && image.GetBlue(1, 1) == 255;
    };
    EXPECT_FALSE(isCyan());
    view->refresh();
    EXPECT_TRUE(isCyan());
}

} // namespace
