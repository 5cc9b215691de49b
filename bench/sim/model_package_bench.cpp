/*
 * Times installing a generated package into a new setup, and showing build output in a view. The
 * package is built once and installed twice per iteration, so the second installation meets the
 * results of the first. The output benchmarks feed equal text to the tool's own view and to a bare
 * editor, which shows what the former adds to the cost.
 */
#include <benchmark/benchmark.h>

#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/predefined/predefined_channel_builder.h"
#include "sim/packages/package.h"
#include "sim/project/tool_output_view.h"
#include "widgets/bench_window.h"

namespace {

/// Makes a package in which half of the signals come from the model. The other half sends the same values
/// back to it.
JwModelPackageLocal::Package packageOfSignals(int64_t count) {
    std::string dbc;
    for (int64_t number = 0; number < count / 2; ++number) {
        const std::string text = std::to_string(number);
        // Eight signals of eight bits fill a frame of eight bytes. Signal 9 thus belongs to frame
        // 1, named F8, and starts at bit 8. The factor of 0.5 turns a raw 10 into 5.
        if (number % 8 == 0) dbc += "BO_ " + std::to_string(number / 8) + " F" + text + ": 8 X\n";
        dbc += " SG_ S" + text + " : " + std::to_string(number % 8 * 8) + "|8@1+ (0.5,0) [0|0] \"\" X\n";
    }
    return {"Model", "1", "0", "image", false, {{"rx.dbc", dbc}}, {{"tx.dbc", dbc}}, {}};
}

/// Installs a model, and then its next build.
void installModelTwice(benchmark::State& state) {
    plugInPredefinedChannels();
    plugInChannels();
    const JwModelPackageLocal::Package package = packageOfSignals(state.range(0));
    for (auto _ : state) {
        // A new setup for each iteration, or only the very first installation would find no
        // earlier build.
        const std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_JW6);
        setup->keepHistory();
        package.install(*setup);
        package.install(*setup);
    }
    state.SetComplexityN(state.range(0));
}
BENCHMARK(installModelTwice)
    ->RangeMultiplier(10)
    ->Range(100, 10'000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity();

/// The number of reads in which about a mebibyte arrives.
constexpr int outputReads = 256;

std::string readOfOutput() {
    std::string text;
    for (int line = 0; line < 64; ++line)
        text += line % 8 ? "[17/240] Building C object CMakeFiles/model.dir/src/controller.o\n"
                         : "src/controller.c:120:9: warning: unused variable 'slip_estimate'\n";
    return text;
}

void showToolOutput(benchmark::State& state) {
    auto* const view = new ToolOutputView(&benchWindow());
    const std::string read = readOfOutput();
    ToolOutput lines;
    for (auto _ : state) {
        // Clearing is timed too, but without it the text would grow from iteration to iteration.
        view->clear();
        for (int count = 0; count < outputReads; ++count) view->append(lines.add(read));
    }
    view->Destroy();
}
BENCHMARK(showToolOutput)->Unit(benchmark::kMillisecond);

void showToolOutputInBareEditor(benchmark::State& state) {
    auto* const view = new wxStyledTextCtrl(&benchWindow());
    const std::string read = readOfOutput();
    for (auto _ : state) {
        view->ClearAll();
        // The raw variant takes the bytes as UTF-8 and saves a conversion through wxString.
        for (int count = 0; count < outputReads; ++count) view->AppendTextRaw(read.c_str());
    }
    view->Destroy();
}
BENCHMARK(showToolOutputInBareEditor)->Unit(benchmark::kMillisecond);

} // namespace
