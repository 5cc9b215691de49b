#include <benchmark/benchmark.h>
#include <muParser.h>

#include "ecu/extension/option_filter.h"
#include "ecu/formula/formula_a2l_vm.h"
#include "ecu/model/option.h"
#include "ecu/model/qin.h"

// A million evaluations beside muParser, and 100,000 options against few and many patterns.

namespace {

using namespace quorcom;

constexpr const char* benchFormula = "X1 > 2 && X2 < 9 ? sqrt(X1 * X1 + X2) / 3 - X2 : X1 + 1";
constexpr int evaluations = 1'000'000;

void evaluateInMuParser(benchmark::State& state) {
    double first = 3, second = 4;
    mu::Parser parser;
    parser.DefineVar("X1", &first);
    parser.DefineVar("X2", &second);
    parser.SetExpr(benchFormula);
    for (auto _ : state)
        for (int count = 0; count < evaluations; ++count) benchmark::DoNotOptimize(parser.Eval());
}

void evaluateFormula(benchmark::State& state) {
    FormulaA2LVM machine;
    machine.setInputs({FormulaA2LValue::of(3.0), FormulaA2LValue::of(4.0)});
    machine.compile(benchFormula, nullptr, nullptr);
    for (auto _ : state)
        for (int count = 0; count < evaluations; ++count) benchmark::DoNotOptimize(machine.evaluate());
}

void filterOptions(benchmark::State& state) {
    Qin qin;
    for (uint32_t index = 0; index < 100'000; ++index)
        qin.add<Option>(String("Group %0 output %1").arg(index % 2000).arg(index), DataRef{index, 1});
    OptionFilter filter;
    for (int index = 0; index < state.range(0); ++index)
        filter.include.add(String("group %0 $+ $N").arg(index).text());
    qin.objectsAt({0});
    for (auto _ : state)
        for (const Option& option : qin.items<Option>()) benchmark::DoNotOptimize(filter.matches(option));
}

} // namespace

BENCHMARK(evaluateInMuParser)->Unit(benchmark::kMillisecond);
BENCHMARK(evaluateFormula)->Unit(benchmark::kMillisecond);
BENCHMARK(filterOptions)->ArgName("patterns")->Arg(10)->Arg(1'000)->Unit(benchmark::kMillisecond);
