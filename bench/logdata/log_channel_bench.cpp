/*
 * Times reading whole channels window by window, with a plain loop and muParser as yardsticks.
 * Each channel is made in a MemoryLog before the timing, then handed to readAll, which compiles it
 * once and reads it from start to end in each iteration. The yardsticks work on the same input as
 * the channels they are compared with: the words from rawWords, or two sine waves.
 */
#include <cmath>

#include <benchmark/benchmark.h>
#include <muParser.h>

#include "logdata/memory_log.h"

// Reads all samples of a recorded channel and of computed ones. Charts have to wait for this.

namespace {

using namespace qtr;

constexpr size_t rawCount = 10'000'000, formulaCount = 1'000'000;

std::vector<uint8_t> rawWords() {
    std::vector<uint8_t> bytes(2 * rawCount);
    // Keeps the low eight bits: place 7 gives 259, stored as 3.
    for (size_t place = 0; place < bytes.size(); ++place) bytes[place] = uint8_t(place * 37);
    return bytes;
}

void readAll(benchmark::State& state, const quor::RCPtr<LogChannel>& channel) {
    // Compiling comes before the first read and isn't timed. A refused script ends the benchmark
    // with an error instead of a meaningless time.
    if (!channel->compile().ok) return state.SkipWithError("the script is refused");
    for (auto _ : state) {
        MathChannelReader reader(channel, MathChannelReader::Leading::Omitted, 1024);
        for (bool hasWindow = reader.seek(0); hasWindow; hasWindow = reader.nextWindow())
            benchmark::DoNotOptimize(reader.valuesFromCursor().data());
        // Released after the last window, so that no evaluation is carried over into the next
        // iteration.
        channel->releaseEvaluation();
    }
}

void convertSamples(benchmark::State& state) {
    MemoryLog log;
    readAll(state, log.record("Oil", {.raw = rawWords(), .period = millisecond}, [](LogChannelInfo& info) {
        info.ensureSensor().scaling = quorcom::RationalFunction::linear(0.1, -40.0);
    }));
}

void convertSamplesInAPlainLoop(benchmark::State& state) {
    const std::vector<uint8_t> bytes = rawWords();
    std::vector<double> window(1000);
    for (auto _ : state) {
        // Ends only if the pointer meets the end exactly, so the number of samples must be a
        // multiple of the window's 1000.
        for (const uint8_t* word = bytes.data(); word != bytes.data() + bytes.size();) {
            for (double& value : window) {
                // The low byte comes first: bytes 0x10 and 0x02 make 528, which gives 52.8 - 40 =
                // 12.8.
                value = 0.1 * (word[0] | word[1] << 8) - 40;
                word += 2;
            }
            benchmark::DoNotOptimize(window.data());
            // Makes the compiler write each window to memory, although nothing reads it.
            benchmark::ClobberMemory();
        }
    }
}

std::vector<double> wave(double step) {
    return valuesBy(formulaCount, [step](double index) { return std::sin(index * step); });
}

void computeScript(benchmark::State& state, const char* script) {
    MemoryLog log;
    log.fixed("a", millisecond, wave(0.01));
    log.fixed("b", millisecond, wave(0.003));
    readAll(state, log.maths("Result", script));
}

void computeFormulaWithMuParser(benchmark::State& state) {
    std::vector<double> a = wave(0.01), b = wave(0.003), results(formulaCount);
    mu::Parser parser;
    parser.DefineVar("a", a.data());
    parser.DefineVar("b", b.data());
    // The second wave stays between -1 and 1, so the divisor is never below 1.
    parser.SetExpr("sqrt(a * a + b * b) * 3.6 + (a - b) / (b + 2)");
    // Computes all results in one call. The parser then takes its variables as arrays with one
    // element for each result, so both waves need at least as many elements as there are results.
    for (auto _ : state) parser.Eval(results.data(), int(results.size()));
}

} // namespace

BENCHMARK(convertSamples)->Unit(benchmark::kMillisecond);
BENCHMARK(convertSamplesInAPlainLoop)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(computeScript, formula, "sqrt('a' * 'a' + 'b' * 'b') * 3.6 + ('a' - 'b') / ('b' + 2)")
    ->Unit(benchmark::kMillisecond);
// muParser uses all processors, unless OMP_NUM_THREADS is set.
BENCHMARK(computeFormulaWithMuParser)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
BENCHMARK_CAPTURE(computeScript, integral, "integrate('a')")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(computeScript, lowPass, "filter_lp('a', 20)")->Unit(benchmark::kMillisecond);
