/*
 * Builds pages with a chosen number of gauges, and times how the model loads, groups, moves and
 * draws them. CrowdedPage owns the setup and the model, and is also the page that the model gets
 * its setup, item and defaults from. Its constructor writes gauges straight into the setup's tree
 * and then lets the model read them, while drawMixedPage starts with an empty page and creates
 * them through the model. Drawing goes into an image of 800 by 480 pixels that is attached to the
 * renderer before the loop.
 */
#include <benchmark/benchmark.h>
#include <wx/image.h>

#include "gauges/gauge_group.h"
#include "gauges/gauge_model.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_renderer.h"
#include "gauges/types/gauge_types.h"
#include "graphics/fonts/font_manager.h"
#include "setup/model/setup.h"

// Work on all gauges of a page must take time in proportion to their number.

namespace {

constexpr int dialSize = 100;

struct CrowdedPage : GaugePage {
    explicit CrowdedPage(int count, uint16_t type = GAUGE_SESSION) {
        for (int index = 0; index < count; ++index) {
            const auto gauge = page->appendItem(TID_GAUGE);
            gauge->insertValueT<uint16_t>(VID_GAUGE, type);
            // Wraps at 500 to keep positions within the image's width: gauge 499 is at 499, gauge
            // 500 at 0 again.
            gauge->insertValueT<int16_t>(VID_POSX, int16_t(index % 500));
            if (type != GAUGE_ROUND_TACHO) continue;
            gauge->insertValueT<uint16_t>(VID_SIZE, dialSize);
            // Gives the dials 1, 2, 3 degrees and so on, so that neighbours can't share one turned
            // face.
            gauge->insertValueT<double>(VID_ANGLE_DEGREES, 1 + index);
        }
        setup->keepHistory();
        // The model was constructed while the page was still empty, and the gauges were added
        // without it, so it has to read the tree now.
        model.reload();
    }

    Setup& getSetup() const override { return *setup; }
    const quor::RCPtr<SetupItem>& item() const override { return page; }
    uint16_t number() const override { return 1; }
    quor::String displayName() const override { return {}; }
    const GaugeDefaults& defaults() const override { return look; }
    // Without the leading colons the name would find this method, which would then call itself
    // without end.
    const GaugeType& gaugeType(uint16_t code) const override { return ::gaugeType(code); }
    void onGaugeChanged(Gauge&) override {}

    // Members are initialised in this order. The page item is made from the setup, and the model
    // comes last, so that all it may ask this page for exists before it and is destroyed after it.
    const std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_JW32);
    const quor::RCPtr<SetupItem> page = setup->getInfoItem()->appendItem(TID_SCREEN_PAGES);
    GaugeDefaults look;
    GaugeModel model{*this};
};

void loadPage(benchmark::State& state) {
    CrowdedPage page(state.range(0));
    for (auto _ : state) page.model.reload();
}

void groupAndUngroup(benchmark::State& state) {
    CrowdedPage page(state.range(0));
    // Ungrouping restores single gauges, so the next iteration can group them all again. Both
    // steps are timed.
    for (auto _ : state) page.model.ungroup(*page.model.group(page.model.allGauges()));
}

void moveGroupAndUndo(benchmark::State& state) {
    CrowdedPage page(state.range(0));
    // Grouped once before the loop, so only the move and its undo are timed. The undo also keeps
    // the gauges from drifting by a pixel per iteration.
    const auto group = page.model.group(page.model.allGauges());
    for (auto _ : state) {
        group->moveBy({1, 1});
        page.setup->getUndoHistory()->undo();
    }
}

void drawPage(benchmark::State& state) {
    const CrowdedPage page(state.range(0));
    FontManager fonts;
    wxImage image(800, 480);
    GaugeRenderer renderer(fonts);
    renderer.attachBitmap(image);
    for (auto _ : state) page.model.drawPage(renderer);
}

/// Draws bars, tachos, values, warnings, cross-hairs, bits and images in turn.
void drawMixedPage(benchmark::State& state) {
    constexpr uint16_t codes[] = {GAUGE_VT_BAR, GAUGE_HT_BAR,  GAUGE_VS_BAR, GAUGE_HS_BAR, GAUGE_BAR_TACHO,
                                  GAUGE_VALUE,  GAUGE_WARNING, GAUGE_XHAIR,  GAUGE_BIT,    GAUGE_BITMAP};
    CrowdedPage page(0);
    page.look.font = GaugeFont("Arial", 14);
    // The index runs through the ten types in turn and scatters the gauges: index 20 gives x = 740
    // % 600 = 140 and y = 460 % 380 = 80. With at most 599 + 100 and 379 + 80, each gauge fits
    // into the image.
    for (int index = 0; index < state.range(0); ++index)
        page.model.createGauge(codes[index % std::size(codes)],
                               {index * 37 % 600, index * 23 % 380, 100, 80});
    wxImage image(800, 480);
    GaugeRenderer renderer(FontManager::of(*page.setup));
    renderer.attachBitmap(image);
    for (auto _ : state) page.model.drawPage(renderer);
}

/// Draws round tachos. Their faces have to be turned only the first time.
void drawTurnedDials(benchmark::State& state, bool isFirstTime) {
    CrowdedPage page(state.range(0), GAUGE_ROUND_TACHO);
    FontManager fonts;
    wxImage image(800, 480);
    GaugeRenderer renderer(fonts);
    renderer.attachBitmap(image);
    // One drawing outside the loop prepares the faces, so the timed drawings can use them again.
    if (!isFirstTime) page.model.drawPage(renderer);
    for (auto _ : state) {
        // Reloading makes the next drawing turn the faces anew. The time for the reload is part of
        // this result.
        if (isFirstTime) page.model.reload();
        page.model.drawPage(renderer);
    }
}

/// Draws pictures of the same size, to compare this with drawing the dials again.
void copyPicturesOfDials(benchmark::State& state) {
    FontManager fonts;
    wxImage image(800, 480), face(dialSize, dialSize);
    // Adds an alpha channel. It is opaque throughout, as the image has no mask.
    face.InitAlpha();
    GaugeRenderer renderer(fonts);
    renderer.attachBitmap(image);
    for (auto _ : state)
        for (int index = 0; index < state.range(0); ++index) renderer.drawBitmap(face, {index % 500, 0});
}

void pageSizes(benchmark::internal::Benchmark* measure) {
    measure->Arg(10)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
}
BENCHMARK(loadPage)->Apply(pageSizes);
BENCHMARK(groupAndUngroup)->Apply(pageSizes);
BENCHMARK(moveGroupAndUndo)->Apply(pageSizes);
BENCHMARK(drawPage)->Apply(pageSizes);
BENCHMARK(drawMixedPage)->Apply(pageSizes);
BENCHMARK_CAPTURE(drawTurnedDials, first, true)->Apply(pageSizes);
BENCHMARK_CAPTURE(drawTurnedDials, again, false)->Apply(pageSizes);
BENCHMARK(copyPicturesOfDials)->Apply(pageSizes);

} // namespace
