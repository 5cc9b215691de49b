/*
 * Times filling and painting the panel of monitored channels. The setup is made once, with one
 * gauge and one numeric channel for each entry. A single panel then serves all rounds: each gives
 * it the setup, paints it and takes the setup away.
 */
#include "features/panels/monitor_setup_panel.h"

#include <benchmark/benchmark.h>

#include "features/panels/monitor_channel_model.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/predefined/predefined_channel_builder.h"
#include "widgets/bench_window.h"

namespace {

/// Shows and draws the page for a setup with many monitored channels.
void listMonitoredChannels(benchmark::State& state) {
    wxFrame& frame = benchWindow();
    plugInPredefinedChannels();
    plugInChannels();
    const std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_WZN_700);
    {
        const SetupUndoScope scope(*setup, "Add");
        const quor::RCPtr<SetupGroup> gauges = MonitorChannelModel::groupOf(*setup);
        for (int64_t number = 0; number < state.range(0); ++number) {
            const quor::RCPtr<SetupItem> gauge = gauges->append();
            // The gauge gets its kind before its channel, and each gauge has a channel of its own.
            gauge->insertValueT<uint16_t>(VID_GAUGE, GAUGE_HIDDEN);
            setMonitorChannel(*gauge,
                              addChannel(*setup, ChannelKind::Numeric, "Value " + std::to_string(number)));
        }
    }
    auto* const panel = new MonitorSetupPanel(&frame);
    panel->SetSize(frame.GetClientSize());
    for (auto _ : state) {
        panel->setSetup(setup);
        panel->Update();
        // Without this, the next round would hand over a setup that the panel already has.
        panel->setSetup(nullptr);
    }
    // The frame is shared and outlives this function, so the panel would otherwise stay in it.
    panel->Destroy();
    state.SetComplexityN(state.range(0));
}
BENCHMARK(listMonitoredChannels)
    ->RangeMultiplier(10)
    ->Range(100, 10'000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity();

} // namespace
