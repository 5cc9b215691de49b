/*
 * Times filling the page of logic channels, selecting a channel and painting. The setup is made
 * once and the same tab serves all rounds: each gives it the setup, shows the channel added last,
 * and takes the setup away again.
 */
#include "features/logic/logic_channels_tab.h"

#include <benchmark/benchmark.h>

#include "features/leds/led_setup.h"
#include "features/logic/alarm_trigger_model.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/predefined/predefined_channel_builder.h"
#include "widgets/bench_window.h"

namespace {

/// Shows the page for a setup with many logic channels, selects the last one, and draws it.
void listLogicChannels(benchmark::State& state) {
    wxFrame& frame = benchWindow();
    plugInPredefinedChannels();
    plugInChannels();
    plugInLedSetup();
    plugInAlarmTriggers();
    const std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_KLX_JW7);
    quor::RCPtr<SetupItem> last;
    {
        const SetupUndoScope scope(*setup, "Add");
        for (int64_t number = 0; number < state.range(0); ++number)
            last = addChannel(*setup, ChannelKind::Logic, "Logic " + std::to_string(number));
    }
    auto* const tab = new LogicChannelsTab(&frame);
    tab->SetSize(frame.GetClientSize());
    for (auto _ : state) {
        tab->setSetup(setup);
        // A time for a page that lacks the channel would mean nothing, so the run is reported as
        // an error.
        if (!tab->showNode(last)) state.SkipWithError("The channel isn't listed");
        tab->Update();
        // Empties the page, so that the next round has to fill it from the start. This is timed
        // too.
        tab->setSetup(nullptr);
    }
    tab->Destroy();
    state.SetComplexityN(state.range(0));
}
BENCHMARK(listLogicChannels)
    ->RangeMultiplier(10)
    ->Range(100, 10'000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity();

} // namespace
