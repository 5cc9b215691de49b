// Measures the audit for different numbers of channels.

#include "app/shell/setup_audit.h"

#include <benchmark/benchmark.h>

#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"

namespace {

/// Audits channels with a sensor and a gauge, each computed from the one before.
void auditOfChannels(benchmark::State& state) {
    const std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_JW34);
    {
        // Ends with this block, so the audit runs on a finished setup outside the scope.
        const NoUndoScope scope(*setup);
        SetupItem& info = *setup->getInfoItem();
        const quor::RCPtr<SetupItem> page = info.appendItem(TID_SCREEN_PAGES);
        quor::RCPtr<SetupItem> before;
        for (int64_t number = 0; number < state.range(0); ++number) {
            const quor::RCPtr<SetupItem> channel = info.appendItem(TID_OUTPUT);
            const quor::RCPtr<SetupItem> sensor = info.appendItem(TID_AVERAGE);
            for (const auto& item : {channel, sensor})
                item->setUtf8(VID_NAME, "Oil " + std::to_string(number));
            // The exchange returns the previous channel and remembers this one. Channel 0 thus
            // gets an empty reference, channel 1 refers to channel 0, and the chain becomes as
            // long as the number of channels.
            channel->setReference(1, std::exchange(before, channel));
            channel->setReference(RID_SENSOR, sensor);
            page->appendItem(TID_GAUGE)->setReference(1, channel);
        }
    }
    for (auto _ : state) benchmark::DoNotOptimize(auditGraph(*setup));
    // The complexity is fitted to the number of channels, though each brings three items: 1,000
    // channels mean 3,000 items besides the page.
    state.SetComplexityN(state.range(0));
}

BENCHMARK(auditOfChannels)
    ->RangeMultiplier(10)
    ->Range(100, 10000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity();

} // namespace
