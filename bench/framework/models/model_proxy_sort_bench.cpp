#include "framework/models/model_proxy_sort.h"

#include <algorithm>
#include <random>

#include <benchmark/benchmark.h>

#include "framework/models/random_access_model.h"

// Compares sorting a table with a plain stable sort of the same texts. Also maps a selection of all rows. For
// ten times as many rows, the mapping must not take much more than ten times as long.

namespace {

std::vector<quor::String> names(int count) {
    std::mt19937 random(1);
    std::vector<quor::String> texts;
    for (int row = 0; row < count; ++row) texts.push_back("Channel " + std::to_string(random() % 1000000));
    return texts;
}

void sortTable(benchmark::State& state) {
    quor::VectorModel<quor::String> table;
    table.assign(names(int(state.range(0))));
    for (auto _ : state) {
        quor::ModelProxySort proxy;
        proxy.setSourceModel(&table);
        proxy.setSorted(true);
        benchmark::DoNotOptimize(proxy.mapToDelegate({0, 0}));
    }
}

void sortTexts(benchmark::State& state) {
    const std::vector<quor::String> texts = names(int(state.range(0)));
    for (auto _ : state) {
        std::vector<quor::String> sorted = texts;
        std::ranges::stable_sort(
            sorted, [](const auto& left, const auto& right) { return left.CmpNoCase(right) < 0; });
        benchmark::DoNotOptimize(sorted.data());
    }
}

void mapFullSelection(benchmark::State& state) {
    const int count = int(state.range(0));
    quor::VectorModel<quor::String> table;
    table.assign(names(count));
    quor::ModelProxySort proxy;
    proxy.setSourceModel(&table);
    proxy.setSorted(true);
    const quor::ModelSelection all({0, -1}, {count - 1, -1}, nullptr);
    for (auto _ : state) benchmark::DoNotOptimize(proxy.mapSelectionFromRoot(all).count());
}

BENCHMARK(sortTable)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK(sortTexts)->Arg(100000)->Unit(benchmark::kMillisecond);
BENCHMARK(mapFullSelection)->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);

} // namespace
