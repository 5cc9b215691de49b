#include <benchmark/benchmark.h>

#include "logdata/logger/logger_store.h"
#include "logdata/logger/record_table_builder.h"

// Builds the record table and its schedule. Exports have to wait for this, and so does the logger's page
// after each edit.

namespace {

/// Returns a store. Half of its channels are inputs; the others are signals in 250 messages. All are logged
/// at 100 Hz or less.
LoggerStore storeWith(int channelCount) {
    LoggerStore store;
    for (int number = 0; number < channelCount / 2; ++number) {
        store.addInput(TID_A2D, 0x4000 + number, 3 + number % 7);
        store.addSignal("Signal " + std::to_string(number), 0, number % 250, {number % 56, 8},
                        3 + number % 7);
    }
    return store;
}

void computeRunTime(benchmark::State& state) {
    const LoggerStore store = storeWith(int(state.range(0)));
    for (auto _ : state) benchmark::DoNotOptimize(RecordTable(store.root, CanLogging::Messages).runTime());
}

void buildRecordTable(benchmark::State& state) {
    const LoggerStore store = storeWith(int(state.range(0)));
    for (auto _ : state) benchmark::DoNotOptimize(RecordTableBuilder(store.root).build(CanLogging::Messages));
}

void writeAsManyIds(benchmark::State& state) {
    LoggerStore store = storeWith(int(state.range(0)));
    const size_t count = RecordTable(store.root, CanLogging::Messages).schedule().size();
    for (auto _ : state) {
        std::vector<char> bytes;
        for (size_t id = 0; id < count; ++id) bytes.insert(bytes.end(), {char(id), char(id >> 8)});
        store.logger.insertData(bytes);
    }
}

BENCHMARK(computeRunTime)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK(buildRecordTable)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK(writeAsManyIds)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

} // namespace
