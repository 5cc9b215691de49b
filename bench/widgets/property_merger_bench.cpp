/*
 * Times merging the properties of 10 to 1,000 gauges into one set. The gauges are built before the
 * loop; each iteration starts with a new merger and an empty result.
 */
#include "widgets/properties/property_merger.h"

#include <benchmark/benchmark.h>

#include "widgets/properties/integer_policies.h"

namespace {

/// A gauge with as many properties as most gauges have.
struct Gauge {
    static constexpr int count = 50;

    short values[count] = {};
    Properties properties;

    Gauge() {
        for (int index = 0; index < count; ++index)
            properties.addAccessorProperty(quor::variableAccessor(values[index]),
                                           quor::BoundedIntPolicy(0, 9), infos()[index]);
    }

    // Built once, on first use, so properties with the same index share one PropInfo object across
    // all gauges.
    static const std::vector<std::shared_ptr<const PropInfo>>& infos() {
        static const auto all = [] {
            std::vector<std::shared_ptr<const PropInfo>> infos;
            for (int index = 0; index < count; ++index) {
                const quor::String name = "gauge/" + quor::toString(index);
                // Integer division puts ten properties into each category: 0 to 9 into "0", 40 to
                // 49 into "4".
                const quor::String category = quor::toString(index / 10);
                infos.push_back(std::make_shared<const PropInfo>(quor::PropertyDescription(name, name),
                                                                 PropCategory{category, category, ""}));
            }
            return infos;
        }();
        return all;
    }
};

/// Measures what the properties panel does when the selection changes.
void mergeSelection(benchmark::State& state) {
    // The gauges are constructed in place and the const vector can't grow, so the values from
    // which their accessors were made keep their addresses.
    const std::vector<Gauge> selection(state.range(0));
    for (auto _ : state) {
        PropertyMerger merger(PropertyMerger::Rule::keepShared);
        for (const Gauge& gauge : selection) merger.add(gauge.properties);
        Properties merged;
        merger.fill(merged);
        benchmark::DoNotOptimize(merged);
    }
    state.SetComplexityN(state.range(0));
}
BENCHMARK(mergeSelection)->Arg(10)->Arg(100)->Arg(1000)->Unit(benchmark::kMicrosecond)->Complexity();

} // namespace
