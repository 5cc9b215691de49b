#include <benchmark/benchmark.h>

#include <string>

#include "setup/model/setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/store_items.h"

// Measures operations whose time must not depend on the size of the setup: finding the references to an item,
// and changing one item within a large undo step. Also compares copying many items in a setup and in its
// store alone.

namespace {

using quor::RCPtr;

std::string nameOf(uint32_t index) {
    return "Channel " + std::to_string(index);
}

/// Makes a setup with this number of channels, and with a gauge for each.
std::shared_ptr<Setup> makeSetup(uint32_t count) {
    std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_JW24);
    const SetupUndoScope scope(*setup, "Fill");
    const RCPtr<SetupItem>& info = setup->getInfoItem();
    for (uint32_t index = 0; index < count; ++index) {
        const RCPtr<SetupItem> channel = info->appendItem(TID_OUTPUT);
        channel->setUtf8(VID_NAME, nameOf(index));
        info->appendItem(TID_GAUGE)->createReference(RID_CHANNEL, VID_NAME, *channel);
    }
    return setup;
}

void findReferrers(benchmark::State& state) {
    const std::shared_ptr<Setup> setup = makeSetup(static_cast<uint32_t>(state.range(0)));
    const RCPtr<SetupItem> channel = setup->getInfoItem()->itemAt(TID_OUTPUT, 500);
    for (auto _ : state) benchmark::DoNotOptimize(channel->getReferrers());
}

void renameAllInOneStep(benchmark::State& state) {
    const std::shared_ptr<Setup> setup = makeSetup(static_cast<uint32_t>(state.range(0)));
    uint32_t number = 0;
    for (auto _ : state) {
        const SetupUndoScope scope(*setup, "Rename");
        for (const RCPtr<SetupItem>& channel : setup->getInfoItem()->getGroup(TID_OUTPUT)->items())
            channel->setName(nameOf(1'000'000 + ++number));
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

void copyItems(benchmark::State& state) {
    const std::shared_ptr<Setup> source = makeSetup(static_cast<uint32_t>(state.range(0)));
    for (auto _ : state) {
        const std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_JW24);
        setup->getRoot()->appendCopyOf(*source->getInfoItem());
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

void copyItemsInTheStoreAlone(benchmark::State& state) {
    const std::shared_ptr<Setup> source = makeSetup(static_cast<uint32_t>(state.range(0)));
    for (auto _ : state) {
        const Velmora5::Session session;
        VM5_copyItem(source->getInfoItem()->storeItem(), session.root());
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

BENCHMARK(findReferrers)->Arg(1'000)->Arg(60'000);
BENCHMARK(renameAllInOneStep)->Arg(1'000)->Arg(60'000)->Unit(benchmark::kMillisecond);
BENCHMARK(copyItems)->Arg(1'000)->Arg(60'000)->Unit(benchmark::kMillisecond);
BENCHMARK(copyItemsInTheStoreAlone)->Arg(1'000)->Arg(60'000)->Unit(benchmark::kMillisecond);

} // namespace
