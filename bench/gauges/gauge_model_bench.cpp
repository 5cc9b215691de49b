#include <benchmark/benchmark.h>
#include <wx/image.h>

#include "framework/models/command_history.h"
#include "gauges/gauge_group.h"
#include "gauges/gauge_model.h"
#include "gauges/gauge_page.h"
#include "gauges/gauge_renderer.h"
#include "graphics/fonts/font_manager.h"
#include "setup/model/setup.h"

// What is done with all gauges of a page grows with their number, and no faster.

namespace {

struct CrowdedPage : GaugePage {
    explicit CrowdedPage(int count) {
        for (int index = 0; index < count; ++index) {
            const auto gauge = page->appendItem(TID_GAUGE);
            gauge->insertValueT<uint16_t>(VID_GAUGE, GAUGE_SESSION);
            gauge->insertValueT<int16_t>(VID_POSX, int16_t(index % 500));
        }
        setup->setUndoHandler(&history);
        model.reload();
    }
    ~CrowdedPage() override { setup->setUndoHandler(nullptr); }

    Setup& getSetup() const override { return *setup; }
    const quor::RCPtr<SetupItem>& item() const override { return page; }
    uint16_t number() const override { return 1; }
    quor::String displayName() const override { return {}; }
    const GaugeDefaults& defaults() const override { return look; }
    void onGaugeChanged(Gauge&) override {}

    quor::CommandHistory history;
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
    for (auto _ : state) page.model.ungroup(*page.model.group(page.model.allGauges()));
}

void moveGroupAndUndo(benchmark::State& state) {
    CrowdedPage page(state.range(0));
    const auto group = page.model.group(page.model.allGauges());
    for (auto _ : state) {
        group->moveBy({1, 1});
        page.history.undo();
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

void pageSizes(benchmark::internal::Benchmark* measure) {
    measure->Arg(10)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
}
BENCHMARK(loadPage)->Apply(pageSizes);
BENCHMARK(groupAndUngroup)->Apply(pageSizes);
BENCHMARK(moveGroupAndUndo)->Apply(pageSizes);
BENCHMARK(drawPage)->Apply(pageSizes);

} // namespace
