#include <benchmark/benchmark.h>

#include "checks/all_setup_checks.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_check_runs.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_item_walker.h"
#include "setup/model/setup_undo_scope.h"

// Measures the time for the checks after each edit and at opening, and compares it with a plain walk through
// the same tree. Half of the channels are received. The others scale these, and every tenth of them has a
// logic channel.

namespace {

Setup& setupWith(int64_t count) {
    static std::map<int64_t, std::shared_ptr<Setup>> made;
    std::shared_ptr<Setup>& setup = made[count];
    if (setup) return *setup;
    plugInChannels();
    plugInSetupChecks();
    setup = Setup::createNew(DISPLAY_JW24);
    const SetupUndoScope scope(*setup, "Add channels");
    setup->getRoot()->appendItem(EQUIP_EXTERNAL);
    for (int64_t number = 0; number < count / 2; ++number) {
        const quor::String name = "Channel " + quor::toString(number);
        const auto channel = addChannel(*setup, ChannelKind::Scalar, name);
        channel->setReference(RID_INPUT, addCanSource(*setup, name + "_raw", 0));
        if (number % 10 == 0)
            addChannel(*setup, ChannelKind::Logic, name + " Low")->setReference(RID_INPUT, channel);
    }
    return *setup;
}

/// Measures an edit with all updates and checks that follow it.
void checkAfterEdit(benchmark::State& state) {
    Setup& setup = setupWith(state.range(0));
    const quor::RCPtr<SetupItem> channel = setup.getInfoItem()->getGroup(TID_OUTPUT)->lastItem();
    int number = 0;
    for (auto _ : state) {
        const SetupUndoScope scope(setup, "Rename");
        channel->setName(++number % 2 ? "Oil" : "Water");
    }
    state.SetComplexityN(state.range(0));
}

void checkAll(benchmark::State& state) {
    SetupCheckModel& model = setupWith(state.range(0)).getSetupCheck();
    for (auto _ : state) {
        runStartupChecks(model);
        runSetupCheck(model, SetupCheckKind::Orphaned);
        runSetupCheck(model, SetupCheckKind::Gauges);
    }
    state.SetComplexityN(state.range(0));
}

/// Opens a setup in which each channel is computed from the previous one.
void openChain(benchmark::State& state) {
    plugInChannels();
    plugInSetupChecks();
    const std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_JW24);
    {
        const SetupUndoScope scope(*setup, "Add channels");
        quor::RCPtr<SetupItem> last;
        for (int64_t number = 0; number < state.range(0); ++number) {
            const auto channel = addChannel(*setup, ChannelKind::Scalar, "Channel " + quor::toString(number));
            channel->setReference(RID_INPUT, std::exchange(last, channel));
        }
    }
    for (auto _ : state) benchmark::DoNotOptimize(setup->clone());
}

void plainWalk(benchmark::State& state) {
    const Setup& setup = setupWith(state.range(0));
    for (auto _ : state)
        SetupItemWalker{}.walk(setup.getRoot(),
                               [](const auto& item) { benchmark::DoNotOptimize(item->hasValue(VID_NAME)); });
    state.SetComplexityN(state.range(0));
}

void sizes(benchmark::internal::Benchmark* measured) {
    measured->RangeMultiplier(10)->Range(1'000, 100'000)->Unit(benchmark::kMillisecond)->Complexity();
}

BENCHMARK(checkAfterEdit)->Apply(sizes);
BENCHMARK(checkAll)->Apply(sizes);
BENCHMARK(openChain)->Arg(1'000)->Arg(10'000)->Unit(benchmark::kMillisecond);
BENCHMARK(plainWalk)->Apply(sizes);

} // namespace
