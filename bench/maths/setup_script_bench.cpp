#include "maths/setup_script.h"

#include <benchmark/benchmark.h>

// Measures the time for which a user waits after each key: the script is read, and compiled for the display.

namespace {

void check(benchmark::State& state, const std::string& term) {
    std::string text = "$1";
    for (int64_t count = 1; count < state.range(0); ++count) text += term;
    const quor::String script = text;
    for (auto _ : state) {
        const qtr::SetupScript parsed = qtr::parseSetupScript(script, qtr::ChannelNames::Allowed);
        if (!parsed.result.ok) return state.SkipWithError("the script is refused");
        benchmark::DoNotOptimize(parsed.formula.toOperatorList());
    }
    state.SetComplexityN(state.range(0));
}

} // namespace

BENCHMARK_CAPTURE(check, sum, " + 'Oil'")->Arg(25)->Arg(250)->Arg(2500)->Complexity();
BENCHMARK_CAPTURE(check, logic, " || $2 > 3")->Arg(2)->Arg(20)->Arg(200)->Complexity();
