/*
 * Times two ways of reading the same folder: the program's own listing and a plain directory
 * iteration. Both get their folder from one cache and look it up before the timed loop, so
 * creating up to 100,000 files isn't measured.
 */
#include "widgets/files/file_list_model.h"

#include <filesystem>
#include <fstream>
#include <map>
#include <memory>

#include <benchmark/benchmark.h>

#include "framework/base/paths.h"
#include "support/temporary_folder.h"

// Compares listing a folder for all columns with only reading its names, sizes and dates.

namespace {

namespace fs = std::filesystem;

// The first request for a size creates and fills the folder, and the static map keeps it until the
// program ends. Repeated runs and the other benchmark thus reuse it. The files are empty: even
// numbers get .txt, odd ones .csv.
const fs::path& folderOf(int64_t files) {
    static std::map<int64_t, std::unique_ptr<TemporaryFolder>> folders;
    auto& folder = folders[files];
    if (folder) return folder->path;
    folder = std::make_unique<TemporaryFolder>();
    for (int64_t file = 0; file < files; ++file)
        std::ofstream(folder->path / ("Run " + std::to_string(file) + (file % 2 ? ".csv" : ".txt")));
    return folder->path;
}

void listFiles(benchmark::State& state) {
    const auto folder = quor::ShellPath::at(quor::fromSystemPath(folderOf(state.range(0))));
    for (auto _ : state) benchmark::DoNotOptimize(qwx::listFiles({folder}));
    state.SetComplexityN(state.range(0));
}

void iterateFolder(benchmark::State& state) {
    const fs::path& folder = folderOf(state.range(0));
    for (auto _ : state)
        for (const auto& entry : fs::directory_iterator(folder)) {
            benchmark::DoNotOptimize(entry.file_size());
            benchmark::DoNotOptimize(entry.last_write_time());
        }
    state.SetComplexityN(state.range(0));
}

BENCHMARK(listFiles)->RangeMultiplier(10)->Range(1000, 100000)->Unit(benchmark::kMillisecond)->Complexity();
BENCHMARK(iterateFolder)
    ->RangeMultiplier(10)
    ->Range(1000, 100000)
    ->Unit(benchmark::kMillisecond)
    ->Complexity();

} // namespace
