/*
 * Both benchmarks fill a setup through the same import and differ in what they time. One repeats
 * the import into a new setup with history in each iteration; the other imports once and then only
 * reads the messages back. The channels are plugged in before any setup is made.
 */
#include <benchmark/benchmark.h>

#include "can/receive/can_port_setup.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/predefined/predefined_channel_builder.h"

// Measures importing signals, eight in each message, and listing the messages.

namespace {

void importSignals(Setup& setup, int64_t count) {
    const SetupUndoScope scope(setup, "Import");
    // One index serves the whole import and is passed to each creation, instead of being built
    // again for each signal.
    CanSourceIndex index(setup, 0);
    for (int64_t number = 0; number < count; ++number) {
        const CanSetupSignal signal = CanSetupSignal::createNamed(index, "Signal " + quor::toString(number));
        signal.setCanId(quor::CanId::extended(uint32_t(number / 8)));
        signal.place().setBitLength(8);
        signal.place().setBitOffset(uint16_t(8 * (number % 8)));
        // The first signal of each message is the multiplexor, and the other seven belong to its
        // value 1. Signal 11, for instance, is in message 1 at bit 24.
        signal.multiplexing().set(number % 8 == 0 ? CanMultiplexor{CanMultiplexor::Mode::Multiplexor}
                                                  : CanMultiplexor::multiplexed(1));
        signal.scaling().setMultiplier(0.1);
        signal.timing().setRate(10);
    }
}

void createSignals(benchmark::State& state) {
    plugInPredefinedChannels();
    plugInChannels();
    for (auto _ : state) {
        // A new setup keeps the iterations alike, but making and releasing it is part of the time.
        const std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_JW24);
        setup->keepHistory();
        importSignals(*setup, state.range(0));
    }
    state.SetComplexityN(state.range(0));
}

void listMessages(benchmark::State& state) {
    plugInPredefinedChannels();
    plugInChannels();
    const std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_JW24);
    importSignals(*setup, state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(CanPortSetup(*setup, 0).messages());
    state.SetComplexityN(state.range(0));
}

} // namespace

BENCHMARK(createSignals)->RangeMultiplier(10)->Range(100, 10000)->Unit(benchmark::kMillisecond)->Complexity();
BENCHMARK(listMessages)->RangeMultiplier(10)->Range(100, 10000)->Unit(benchmark::kMillisecond)->Complexity();
