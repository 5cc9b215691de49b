/*
 * Two benchmarks share convertMillion, which applies a given function to a million raw values: one
 * passes fixed arithmetic, the other goes through Option::toPhysical. The rest fill a Qin, a
 * NotificationService or a table axis to a given size and then time searches or writes on it. Both
 * address searches draw from a generator with the default seed, so each run asks for the same
 * sequence of addresses.
 */
#include <numeric>
#include <random>

#include <benchmark/benchmark.h>

#include "ecu/model/notification_service.h"
#include "ecu/model/table.h"
#include "ecu/model/test_definition.h"

// Compares the conversion of a million linear values with a plain loop. Also measures how long it takes, with
// growing numbers, to find objects and watchers by address, to find axis tables, and to write differences.

namespace {

using namespace quorcom;

template <class Convert>
void convertMillion(benchmark::State& state, Convert convert) {
    std::vector<uint16_t> raws(1'000'000);
    // The 16-bit values wrap after 65,535, so the vector holds the full range fifteen times and
    // then 0 to 16,959.
    std::iota(raws.begin(), raws.end(), 0);
    std::vector<double> values(raws.size());
    for (auto _ : state) {
        std::ranges::transform(raws, values.begin(), convert);
        // Passing on the buffer's address keeps the compiler from dropping the transform as
        // unused.
        benchmark::DoNotOptimize(values.data());
    }
}

void convertInPlainLoop(benchmark::State& state) {
    // Has the scale and offset that convertLinear gives its option: raw 500 becomes 500 * 0.1 - 40
    // = 10.
    convertMillion(state, [](uint16_t raw) { return raw * 0.1 - 40; });
}

void convertLinear(benchmark::State& state) {
    TestDefinition definition;
    Option& option =
        definition.addOption(TaggedNumber::UInt16, {.scale = 0.1, .offset = -40.0, .fraction = true});
    // Argument 1 adds a second linear step, as from Celsius to Fahrenheit, where 10 becomes 50.
    if (state.range(0) != 0) option.setUserScalarIndex(definition.addUserScalar("°F", 1.8, 32).index());
    convertMillion(state,
                   [&](uint16_t raw) { return option.toPhysical(raw, defaultPosition, nullptr).toDouble(); });
}

void findObjectsByAddress(benchmark::State& state) {
    Qin qin;
    const auto count = uint32_t(state.range(0));
    for (uint32_t index = 0; index < count; ++index) qin.add<Option>("", DataRef{4 * index, 2});
    // A first search outside the loop keeps any one-time preparation out of the measurement.
    qin.objectsAt({0});
    std::minstd_rand random;
    for (auto _ : state) benchmark::DoNotOptimize(qin.objectsAt({uint32_t(4 * (random() % count))}));
}

void findWatchers(benchmark::State& state) {
    NotificationService service;
    const auto count = uint32_t(state.range(0));
    // Declared after the service, so the receivers are destroyed while it still exists. The vector
    // has its full size from the start, so no receiver moves once it knows the service.
    std::vector<NotificationReceiver> receivers(count);
    for (uint32_t index = 0; index < count; ++index) {
        receivers[index].setService(&service);
        receivers[index].watchRange({4 * index, 2});
    }
    std::minstd_rand random;
    for (auto _ : state)
        benchmark::DoNotOptimize(service.collect(std::array{DataRef{uint32_t(4 * (random() % count))}}));
}

void findAllAxisTables(benchmark::State& state) {
    Qin qin;
    // Tables 2 and 3 both name index 1. With 1,000 tables, just the indices 0 to 499 are named,
    // each twice.
    for (int index = 0; index < state.range(0); ++index)
        qin.add<Table>().axis().setSettings(
            {.axisFlags = Axis::tableMode, .tableOrParameterIndex = index / 2});
    for (auto _ : state) {
        // Without the reset, later rounds could answer from what the first one had cached.
        for (Table& table : qin.items<Table>()) table.resetConversionCache();
        for (const Table& table : qin.items<Table>()) benchmark::DoNotOptimize(table.isAxisTable());
    }
}

void writeAllDifferences(benchmark::State& state) {
    TestDefinition definition;
    const auto count = uint32_t(state.range(0));
    Table& table = definition.qin.add<Table>("", DataRef{0, 1});
    table.differenceDeposits = true;
    table.axis().setSize(count);
    // Each position gets its own index as value, so neighbours differ by one along the whole axis.
    for (auto _ : state)
        for (uint32_t index = 0; index < count; ++index) table.writePhysical(index, {index}, 0, nullptr);
}

} // namespace

BENCHMARK(convertInPlainLoop)->Unit(benchmark::kMillisecond);
BENCHMARK(convertLinear)->ArgName("userScalars")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(findObjectsByAddress)->Arg(1'000)->Arg(10'000)->Arg(100'000);
BENCHMARK(findWatchers)->Arg(1'000)->Arg(10'000)->Arg(100'000);
BENCHMARK(findAllAxisTables)->Arg(1'000)->Arg(10'000)->Unit(benchmark::kMillisecond);
BENCHMARK(writeAllDifferences)->Arg(1'000)->Arg(10'000)->Unit(benchmark::kMillisecond);
