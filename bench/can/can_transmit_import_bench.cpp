/*
 * Channels are first added in a step of their own, and only their import is handed over as the
 * measured edit. Plain and scaled runs share this path, so the difference between their times is
 * the cost of setting the factors. The import description is filled once and then reused.
 */
#include <benchmark/benchmark.h>

#include "can/transmit/can_transmit_import.h"
#include "measured_edit.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/new_channels.h"
#include "setup/model/run_as_step.h"
#include "setup/predefined/predefined_channel_builder.h"

// Measures an import of many channels into new messages, four in each. Each scaled channel gets a conversion
// channel.

namespace {

void importTransmitChannels(benchmark::State& state, bool isScaled) {
    plugInPredefinedChannels();
    plugInChannels();
    const std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_JW6);
    // Holds the channels in the order in which they are added below, and the first ID for the new
    // messages.
    CanTransmitImport import{.options = {.startingId = quor::CanId::extended(1)}};
    runAsStep(*setup, "Channels", [&] {
        for (int64_t number = 0; number < state.range(0); ++number)
            import.channels.push_back(
                addChannel(*setup, ChannelKind::Scalar, "Channel " + quor::toString(number)));
    });
    measureEdit(state, *setup, [&] {
        // The factors are set within the same step as the import, so one undo covers both.
        runAsStep(*setup, "Import", [&] {
            for (const CanTransmitMsg& message : importCanTransmitChannels(*setup, import))
                if (isScaled)
                    for (const CanTransmitSignal& signal : message.signals()) signal.setDbcFactor(0.1);
        });
    });
}

} // namespace

BENCHMARK_CAPTURE(importTransmitChannels, plain, false)
    ->RangeMultiplier(10)
    ->Range(100, 10000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity();
BENCHMARK_CAPTURE(importTransmitChannels, scaled, true)
    ->RangeMultiplier(10)
    ->Range(100, 10000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity();
