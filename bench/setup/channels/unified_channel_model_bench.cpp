#include "setup/channels/unified_channel_model.h"

#include <benchmark/benchmark.h>

#include "framework/models/command_history.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"

// What a user waits for in a setup with many channels. Every third one reads the one before it, and every
// tenth is shown in other units than it has.

namespace {

std::shared_ptr<Setup> makeSetup(int64_t count) {
    static const bool isPlugged = (plugInChannels(), true);
    benchmark::DoNotOptimize(isPlugged);
    const std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_JW24);
    const SetupUndoScope scope(*setup, "Add channels");
    quor::RCPtr<SetupItem> former;
    for (int64_t number = 0; number < count; ++number) {
        const quor::RCPtr<SetupItem> channel =
            addChannel(*setup, ChannelKind::Scalar, "Channel " + quor::toString(number));
        if (number % 3 == 2) channel->setReference(RID_INPUT, former);
        if (number % 10 == 0) channel->setUtf8(VID_UNITS, "pressure:bar");
        former = channel;
    }
    return setup;
}

void open(benchmark::State& state) {
    const std::shared_ptr<Setup> setup = makeSetup(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(setup->clone());
    state.SetComplexityN(state.range(0));
}

void rename(benchmark::State& state) {
    const std::shared_ptr<Setup> setup = makeSetup(state.range(0));
    quor::CommandHistory history;
    setup->setUndoHandler(&history);
    auto& channels = setup->part<UnifiedChannelModel>();
    const auto list = channels.getChannelFilterModel(ChannelFlag::Numeric);
    int number = 0;
    for (auto _ : state) channels.renameChannel(*channels.rows()[7], "Name " + quor::toString(++number));
    setup->setUndoHandler(nullptr);
    state.SetComplexityN(state.range(0));
}

void filter(benchmark::State& state) {
    const std::shared_ptr<Setup> setup = makeSetup(state.range(0));
    auto& channels = setup->part<UnifiedChannelModel>();
    for (auto _ : state)
        benchmark::DoNotOptimize(channels.getChannelFilterModel(FilterWord::ValueChannels)->rowCount());
    state.SetComplexityN(state.range(0));
}

BENCHMARK(open)->RangeMultiplier(10)->Range(500, 50000)->Unit(benchmark::kMillisecond)->Complexity();
BENCHMARK(rename)->RangeMultiplier(10)->Range(500, 50000)->Unit(benchmark::kMillisecond)->Complexity();
BENCHMARK(filter)->RangeMultiplier(10)->Range(500, 50000)->Unit(benchmark::kMillisecond)->Complexity();

} // namespace
