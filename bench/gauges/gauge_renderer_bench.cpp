/*
 * Draws the same thousand rectangles into an image of 800 by 480 pixels, once through
 * GaugeRenderer and once through a wxGraphicsContext. Both get their positions from rectangleAt
 * and use the same fill colour and corner radius, so that the times can be compared.
 */
#include <memory>

#include <benchmark/benchmark.h>
#include <wx/brush.h>
#include <wx/graphics.h>
#include <wx/image.h>

#include "gauges/gauge_renderer.h"
#include "graphics/fonts/font_manager.h"

// Compares drawing a thousand rounded rectangles and their outlines with the toolkit's own smooth drawing.

namespace {

constexpr int rectangleCount = 1000;

wxRect rectangleAt(int index) {
    // Scatters the rectangles: index 20 gives x = 740 % 700 = 40 and y = 1060 % 420 = 220. The
    // largest corner, 699 and 419, still leaves room for 100 by 60 pixels.
    return {index * 37 % 700, index * 53 % 420, 100, 60};
}

void roundedRectangles(benchmark::State& state) {
    FontManager fonts;
    wxImage image(800, 480);
    GaugeRenderer renderer(fonts);
    renderer.attachBitmap(image);
    renderer.setAntialiased(state.range(0));
    renderer.setBrush({253, 184, 19});
    for (auto _ : state)
        for (int index = 0; index < rectangleCount; ++index)
            renderer.drawRoundedRectangle(rectangleAt(index), 10);
}

void roundedRectanglesOfToolkit(benchmark::State& state) {
    wxImage image(800, 480);
    // Declared after the image, so that it is destroyed first. The context may put off writing its
    // result into the image until then, which is after the timed loop.
    const std::unique_ptr<wxGraphicsContext> context(wxGraphicsContext::Create(image));
    context->SetPen(context->CreatePen(wxGraphicsPenInfo(wxColour(0, 0, 0))));
    context->SetBrush(wxBrush(wxColour(253, 184, 19)));
    for (auto _ : state)
        for (int index = 0; index < rectangleCount; ++index) {
            const wxRect rect = rectangleAt(index);
            context->DrawRoundedRectangle(rect.x, rect.y, rect.width, rect.height, 10);
        }
}

BENCHMARK(roundedRectangles)->ArgName("smooth")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(roundedRectanglesOfToolkit)->Unit(benchmark::kMillisecond);

} // namespace
