// Measures the time until the program's window shows a new setup and accepts commands. The very first start
// also creates files that later starts find. Needs a display, such as that of xvfb-run.

#include <chrono>
#include <filesystem>
#include <thread>

#include <benchmark/benchmark.h>

#include "support/session_bus.h"
#include "support/temporary_folder.h"

namespace {

void startProgram(benchmark::State& state) {
    const auto program = std::filesystem::read_symlink("/proc/self/exe").replace_filename("varneth");
    const TemporaryFolder home;
    for (const char* folder : {"XDG_CONFIG_HOME", "XDG_STATE_HOME", "XDG_DATA_HOME", "XDG_CACHE_HOME"})
        setenv(folder, home.path.c_str(), 1);
    const SessionBus bus;
    for (auto _ : state) {
        const pid_t started = std::stoi(printedBy("'" + program.string() + "' > /dev/null 2>&1 & echo $!; " +
                                                  "gdbus wait --session QuorVarneth.Application"));
        state.PauseTiming();
        kill(started, SIGTERM);
        while (kill(started, 0) == 0) std::this_thread::sleep_for(std::chrono::milliseconds(10));
        state.ResumeTiming();
    }
}

BENCHMARK(startProgram)->Unit(benchmark::kMillisecond)->Iterations(10)->UseRealTime();

} // namespace
