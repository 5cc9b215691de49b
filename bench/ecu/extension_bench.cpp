/*
 * Times the formula machine, the option filter, and the path from writing an option to the
 * functions that depend on it. Both formula benchmarks set up the same expression once, with
 * inputs 3 and 4, and evaluate it a million times per round. The other two fill a Qin with options
 * first. The last also generates an extension text and opens a Calibration, which it hands to each
 * write.
 */
#include <algorithm>

#include <benchmark/benchmark.h>
#include <muParser.h>

#include "ecu/calibration/calibration.h"
#include "ecu/extension/extension_file_source.h"
#include "ecu/extension/option_filter.h"
#include "ecu/formula/formula_a2l_vm.h"
#include "ecu/model/option.h"
#include "ecu/model/qin.h"
#include "ecu/model/region.h"

// Compares a million evaluations of a formula with muParser. Also measures how long it takes to compare
// 100,000 options with few and with many patterns, and to change an option on which a growing number of
// functions depends.

namespace {

using namespace quorcom;

// With X1 = 3 and X2 = 4 both conditions hold, so the longer branch is taken: sqrt(13) / 3 - 4,
// about -2.8.
constexpr const char* benchFormula = "X1 > 2 && X2 < 9 ? sqrt(X1 * X1 + X2) / 3 - X2 : X1 + 1";
constexpr int evaluations = 1'000'000;

void evaluateInMuParser(benchmark::State& state) {
    double first = 3, second = 4;
    mu::Parser parser;
    // muParser keeps the addresses of the variables, so they must live as long as it evaluates.
    parser.DefineVar("X1", &first);
    parser.DefineVar("X2", &second);
    parser.SetExpr(benchFormula);
    for (auto _ : state)
        for (int count = 0; count < evaluations; ++count) benchmark::DoNotOptimize(parser.Eval());
}

void evaluateFormula(benchmark::State& state) {
    FormulaA2LVM machine;
    // Inputs go by position: 3.0 is X1 and 4.0 is X2, as for muParser above.
    machine.setInputs({FormulaA2LValue::of(3.0), FormulaA2LValue::of(4.0)});
    machine.compile(benchFormula, nullptr, nullptr);
    for (auto _ : state)
        for (int count = 0; count < evaluations; ++count) benchmark::DoNotOptimize(machine.evaluate());
}

void filterOptions(benchmark::State& state) {
    Qin qin;
    // Option 2005 is called "Group 5 output 2005". Each of the 2,000 groups has 50 options.
    for (uint32_t index = 0; index < 100'000; ++index)
        qin.add<Option>(String("Group %0 output %1").arg(index % 2000).arg(index), DataRef{index, 1});
    OptionFilter filter;
    // Ten patterns name groups 0 to 9, a thousand name half of all groups.
    for (int index = 0; index < state.range(0); ++index)
        filter.include.add(String("group %0 $+ $N").arg(index).text());
    qin.objectsAt({0});
    for (auto _ : state)
        for (const Option& option : qin.items<Option>()) benchmark::DoNotOptimize(filter.matches(option));
}

/// Changes an option that the conditions of all functions read. Each also reads an option of its own.
void changeWatchedOption(benchmark::State& state) {
    const quor::RefCountedGuardedPtr<Qin> qin = new Qin;
    const auto count = uint32_t(state.range(0));
    auto& region = qin->add<Region>();
    // One byte for each option made below, at the addresses 0 to count.
    region.set(count + 1, {0, 1}, {}, "Flash", 0);
    region.layoutMode = Region::uncheckedLayout;
    std::string text = "{functions: [";
    // The loop includes count, because option 0 is the shared one and comes on top of the others.
    // It gets a function as well, so argument 500 makes 501.
    for (uint32_t index = 0; index <= count; ++index) {
        const std::string name = std::to_string(index);
        qin->add<Option>(name, DataRef{index, 1});
        // For index 7 the condition ends up as 'option("0") + option("7")'. The backticks stand in
        // for double quotes, which would need escaping here, until the replacement below.
        text += "{id: " + name + ", options: " + name + ", enable_if: {expr: 'option(`0`) + option(`" + name +
                "`)'}},";
    }
    std::ranges::replace(text, '`', '"');
    qin->extensionSources.push_back(std::make_shared<ExtensionFileSource>("", "bench.edx", text + "]}"));
    const quor::RefCountedGuardedPtr<Calibration> calibration = new Calibration(qin);
    int value = 0;
    // The value alternates between 1 and 0, so no write repeats the value before it.
    for (auto _ : state) qin->at<Option>(0)->writeRaw(value ^= 1, {}, 0, calibration.get());
}

} // namespace

BENCHMARK(evaluateInMuParser)->Unit(benchmark::kMillisecond);
BENCHMARK(evaluateFormula)->Unit(benchmark::kMillisecond);
BENCHMARK(filterOptions)->ArgName("patterns")->Arg(10)->Arg(1'000)->Unit(benchmark::kMillisecond);
BENCHMARK(changeWatchedOption)->ArgName("functions")->Arg(500)->Arg(5'000)->Unit(benchmark::kMillisecond);
