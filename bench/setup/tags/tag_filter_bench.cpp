// Counts the tags of few and of many screens. The time must be at most proportional to the number of screens.

#include <benchmark/benchmark.h>

#include "setup/tags/tag_filter_model.h"

namespace {

void countTags(benchmark::State& state) {
    constexpr int tagsInUse = 50;
    std::vector<quor::String> screens;
    for (int screen = 0; screen < state.range(0); ++screen) {
        const int first = screen % tagsInUse;
        screens.push_back(quor::String("Tag %0;Driver %1;Rain").arg(first).arg(first * 7 % tagsInUse));
    }
    for (auto _ : state) {
        TagFilterModel model;
        for (const quor::String& tags : screens) model.countItem(tags, false);
        benchmark::DoNotOptimize(model.rows().back()->count);
    }
    state.SetComplexityN(state.range(0));
}
BENCHMARK(countTags)->Arg(100)->Arg(1000)->Arg(10000)->Unit(benchmark::kMicrosecond)->Complexity();

} // namespace
