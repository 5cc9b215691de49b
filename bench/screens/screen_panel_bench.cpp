/*
 * Times repainting a page of gauges at several zooms, and dragging all gauges of a page at several
 * counts. Both benchmarks fill their page before the loop and show it in the shared bench window,
 * so only work on the finished page is timed. Within the loop the panel has to paint at once, or
 * that cost would fall outside the measurement.
 */
#include <benchmark/benchmark.h>

#include "gauges/gauge_model.h"
#include "graphics/bitmaps/graphic_model.h"
#include "screens/editor/screen_panel.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/predefined/predefined_channel_builder.h"
#include "widgets/bench_window.h"

// Painting should take the same time at every zoom. The time for a step of a drag should be at most
// proportional to the number of gauges.

namespace {

struct FilledCanvas {
    explicit FilledCanvas(int count) {
        for (const auto plugIn : {plugInPredefinedChannels, plugInChannels, plugInGraphics, plugInScreens})
            plugIn();
        setup = Setup::createNew(DISPLAY_JW32);
        GaugeModel& gauges = setup->part<Screen>().page(1)->gaugeModel();
        setup->keepHistory();
        gauges.clear();
        // Positions repeat after 400 gauges: gauge 250 lies at (250, 50), and gauge 400 exactly
        // covers gauge 0.
        for (int index = 0; index < count; ++index)
            gauges.createGauge(GAUGE_VT_BAR, {index % 400, index % 200, 30, 30});
        canvas->setSetup(setup);
        canvas->SetSize(benchWindow().GetClientSize());
        wxYield();
    }
    ~FilledCanvas() { delete canvas; }

    ScreenPanel* const canvas = new ScreenPanel(&benchWindow());
    std::shared_ptr<Setup> setup;
};

void paintAtPercent(benchmark::State& state) {
    const FilledCanvas filled(50);
    // The floating divisor matters: 150 has to become 1.5, not 1.
    filled.canvas->setZoom(state.range(0) / 100.0);
    for (auto _ : state) {
        // Refresh only marks the window as outdated. Update paints it before the iteration ends.
        filled.canvas->Refresh();
        filled.canvas->Update();
    }
}

void dragGauges(benchmark::State& state) {
    FilledCanvas filled(state.range(0));
    filled.canvas->selectAll();
    GaugeDrag& drag = filled.canvas->selection().beginDrag();
    filled.setup->getUndoHistory()->beginMacro("Drag");
    // The direction flips after each step, so the gauges stay near their places however many
    // iterations run.
    int way = 5;
    for (auto _ : state) {
        drag.moveBy({way, way});
        way = -way;
        wxYield();
        filled.canvas->Update();
    }
    filled.setup->getUndoHistory()->endMacro();
}

} // namespace

BENCHMARK(paintAtPercent)->Arg(100)->Arg(150)->Arg(300)->Arg(1600)->Unit(benchmark::kMillisecond);
BENCHMARK(dragGauges)->Arg(10)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
