#include "widgets/properties/property_form.h"

#include <benchmark/benchmark.h>

#include "bench_window.h"
#include "widgets/properties/string_policies.h"

namespace {

/// What a form does when another gauge is selected.
void rebuildForm(benchmark::State& state) {
    std::vector<quor::String> values(state.range(0), "text");
    quor::PropertyModel model;
    for (std::size_t index = 0; index < values.size(); ++index) {
        const quor::String name = quor::toString(static_cast<int>(index));
        model.addProperty(quor::makeAccessorProperty(
            quor::variableAccessor(values[index]),
            std::make_shared<const quor::PropertyDescription>(name, name), quor::StringPropertyPolicy()));
    }
    auto* const form = new qwx::PropertyForm(&benchWindow());
    form->SetSize(benchWindow().GetClientSize());
    for (auto _ : state) {
        form->setObject(&model);
        wxYield(); // the old editors go, the new ones are drawn
    }
    form->Destroy();
    state.SetComplexityN(state.range(0));
}
BENCHMARK(rebuildForm)->Arg(100)->Arg(200)->Arg(400)->Unit(benchmark::kMillisecond)->Complexity();

} // namespace
