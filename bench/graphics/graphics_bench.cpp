// Measures how listing a setup's graphics grows with their number. Compares resizing with the toolkit's own,
// and dithering with plain truncation.

#include <benchmark/benchmark.h>

#include "graphics/bitmaps/graphic.h"
#include "graphics/bitmaps/graphic_model.h"
#include "graphics/bitmaps/graphic_transform.h"
#include "graphics/bitmaps/rgb565.h"
#include "setup/channels/channel_setup.h"

namespace {

// Fills red, green and blue with one running ramp that wraps at 256: byte 5 becomes 7, and byte
// 300 becomes 420 - 256 = 164. The content is the same on each run, so that times stay comparable.
wxImage patternedImage(int width, int height) {
    wxImage image(width, height);
    for (int index = 0; index < 3 * width * height; ++index) image.GetData()[index] = uint8_t(index * 7 / 5);
    return image;
}

void listGraphicNames(benchmark::State& state) {
    const ChannelSetup open;
    const wxImage image = patternedImage(64, 64);
    // The names differ, icon0.png, icon1.png and so on, while the picture stays the same.
    for (int made = 0; made < state.range(0); ++made)
        Graphic::newFromPicture(*open.setup, "icon" + std::to_string(made) + ".png", EncodedPicture(image));
    for (auto _ : state) {
        // Made anew in each iteration, so building the list is timed together with reading its
        // names.
        const GraphicModel graphics(*open.setup);
        for (int row = 0; row < graphics.rowCount(); ++row)
            benchmark::DoNotOptimize(graphics.getText(graphics.index(row, 0)));
    }
}

void resizeGraphic(benchmark::State& state) {
    const wxImage image = patternedImage(1600, 960);
    // Halves both sides of the image, as resizeByToolkitBicubic does, so that the two times can be
    // compared.
    const GraphicResizeParams params{.targetWidth = 800, .targetHeight = 480};
    for (auto _ : state) benchmark::DoNotOptimize(params.apply(image));
}

void resizeByToolkitBicubic(benchmark::State& state) {
    const wxImage image = patternedImage(1600, 960);
    for (auto _ : state) benchmark::DoNotOptimize(image.Scale(800, 480, wxIMAGE_QUALITY_BICUBIC));
}

void ditherScreen(benchmark::State& state) {
    const wxImage image = patternedImage(800, 480);
    for (auto _ : state) benchmark::DoNotOptimize(ditherToRgb565(image));
}

void roundScreen(benchmark::State& state) {
    // The same picture as in ditherScreen, so the difference between the two times is the price of
    // dithering.
    const wxImage image = patternedImage(800, 480);
    for (auto _ : state) benchmark::DoNotOptimize(truncateToRgb565(image));
}

BENCHMARK(listGraphicNames)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK(resizeGraphic)->Unit(benchmark::kMillisecond);
BENCHMARK(resizeByToolkitBicubic)->Unit(benchmark::kMillisecond);
BENCHMARK(ditherScreen)->Unit(benchmark::kMillisecond);
BENCHMARK(roundScreen)->Unit(benchmark::kMillisecond);

} // namespace
