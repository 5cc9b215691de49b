/*
 * Times switching a ChannelEditor to another channel and repainting it. The channels are made
 * first, within one undo scope that closes before the editor exists. The editor then stays open on
 * the setup for all rounds, and lets go of it before it is destroyed.
 */
#include "features/channels/editor/channel_editor.h"

#include <benchmark/benchmark.h>

#include "setup/channels/channel_sensors.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/predefined/predefined_channel_builder.h"
#include "widgets/bench_window.h"

namespace {

/// Selects two channels in turn, which share their conversion with many others.
void selectChannelsWithOneConversion(benchmark::State& state) {
    wxFrame& frame = benchWindow();
    plugInPredefinedChannels();
    plugInChannels();
    const std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_JW24);
    auto& channels = setup->part<UnifiedChannelModel>();
    UnifiedChannel* const first = channels.createChannel(ChannelKind::Scalar, "First");
    {
        const SetupUndoScope scope(*setup, "Share");
        for (int64_t number = 0; number < state.range(0); ++number)
            setSharedSensor(*addChannel(*setup, ChannelKind::Scalar, "Channel " + std::to_string(number)),
                            *first->sensorItem());
    }
    // The range starts at 10, so the loop above has made this channel.
    UnifiedChannel* const second = channels.findByName("Channel 0");
    auto* const editor = new ChannelEditor(&frame, ChannelEditorMode::AnyChannel);
    editor->SetSize(frame.GetClientSize());
    editor->setSetup(setup);
    for (auto _ : state) {
        // Whichever channel the editor shows, this picks a different one, so no round selects the
        // current channel again.
        editor->setChannel(editor->channel() == first ? second : first);
        // wxWidgets would put off painting until later; Update does it now, within the measured
        // time.
        editor->Update();
    }
    editor->setSetup(nullptr);
    editor->Destroy();
    state.SetComplexityN(state.range(0));
}
BENCHMARK(selectChannelsWithOneConversion)
    ->RangeMultiplier(10)
    ->Range(10, 1000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity();

} // namespace
