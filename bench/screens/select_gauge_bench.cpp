/*
 * Times how long a tab takes to follow a change of the selected gauge. DesignPage fills a page and
 * shows it in a tab, and selectGauge then moves the selection one gauge further in each iteration.
 * The list of types decides what is measured: with one type it stays the same from step to step,
 * with two it changes at every step.
 */
#include <benchmark/benchmark.h>

#include "gauges/gauge_model.h"
#include "graphics/bitmaps/graphic_model.h"
#include "screens/editor/screens_tab_panel.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/predefined/predefined_channel_builder.h"
#include "widgets/bench_window.h"

// Selecting a gauge of the same type should take less time than one of another type, which has other
// properties.

namespace {

/// The page "Design" with a hundred gauges, whose types take turns.
class DesignPage {
  public:
    explicit DesignPage(std::vector<uint16_t> types) {
        for (const auto plugIn : {plugInPredefinedChannels, plugInChannels, plugInGraphics, plugInScreens})
            plugIn();
        setup = Setup::createNew(DISPLAY_JW32);
        GaugeModel& model = setup->part<Screen>().page(1)->gaugeModel();
        setup->keepHistory();
        model.clear();
        for (int index = 0; index < 100; ++index)
            gauges.push_back(
                model.createGauge(types[index % types.size()], {index * 7 % 400, index * 3 % 200, 30, 30}));
        tab->SetSize(benchWindow().GetClientSize());
        tab->setSetup(setup);
        wxYield();
    }
    ~DesignPage() { delete tab; }

    void selectNext() {
        // The first call selects gauge 1, and gauge 0 follows gauge 99. With two types, even and
        // odd gauges differ, so this wrap changes the type too.
        tab->canvas().selection().selectOnly({gauges[++last % gauges.size()]});
        // Handles events that are still pending, so that their work counts in this step.
        wxYield();
    }

  private:
    ScreensTabPanel* const tab = new ScreensTabPanel(&benchWindow());
    std::shared_ptr<Setup> setup;
    std::vector<std::shared_ptr<Gauge>> gauges;
    std::size_t last = 0;
};

void selectGauge(benchmark::State& state, std::vector<uint16_t> types) {
    DesignPage page(std::move(types));
    for (auto _ : state) page.selectNext();
}

} // namespace

BENCHMARK_CAPTURE(selectGauge, ofSameType, {GAUGE_ROUND_TACHO})->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(selectGauge, ofOtherType, {GAUGE_VALUE, GAUGE_VT_BAR})->Unit(benchmark::kMillisecond);
