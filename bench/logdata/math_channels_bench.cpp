/*
 * Defines the maths channels once, then times giving them to a new log, starting them and waiting
 * until their limits are found. The channels build on each other like a tree with ten branches, so
 * chains stay short: 19,999 reads 1999, then 199, 19, 1 and 0.
 */
#include <filesystem>

#include <benchmark/benchmark.h>

#include "logdata/memory_log.h"

// Loads many maths channels of a log, and finds the limits of each.

namespace {

using namespace qtr;

void loadMathChannels(benchmark::State& state) {
    const auto count = int(state.range(0));
    std::vector<std::shared_ptr<LogChannelInfo>> definitions;
    for (int number = 0; number < count; ++number) {
        const auto info = definitions.emplace_back(std::make_shared<LogChannelInfo>());
        info->name = quor::String("Channel %0").arg(number);
        // Each channel reads the recorded channel and an earlier maths channel.
        info->script = quor::String("integrate('Speed') + 'Channel %0'").arg(number / 10);
        // Channel 0 would otherwise read itself, as 0 / 10 is 0.
        if (number == 0) info->script = "'Speed'";
    }
    for (auto _ : state) {
        MemoryLog log;
        log.fixed("Speed", millisecond, std::vector<double>(1000, 2));
        log.source->setSuspended(false);
        log.source->findsLimits = true;
        log.source->updateMathChannels(0, definitions);
        log.source->startChannels();
        // Without this wait the clock would stop before the limits are found.
        LimitsScheduler::instance().waitUntilIdle();
        // The count includes the handle that lists the directory.
        state.counters["open files"] =
            double(std::distance(std::filesystem::directory_iterator("/proc/self/fd"), {}));
    }
    state.SetComplexityN(count);
}

} // namespace

BENCHMARK(loadMathChannels)
    ->Arg(2500)
    ->Arg(5000)
    ->Arg(10'000)
    ->Arg(20'000)
    ->Complexity()
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime();
