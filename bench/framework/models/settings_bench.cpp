/*
 * Writes a settings file with a chosen number of keys, then times constructing Settings from it
 * together with one lookup. The file is written before the timed loop and deleted after it, so
 * neither step counts.
 */
#include "framework/models/settings.h"

#include <benchmark/benchmark.h>

#include "framework/services/files.h"
#include "framework/services/temporary_files.h"

// Ten times as many keys must take at most ten times as long to read.

namespace {

void readSettings(benchmark::State& state) {
    const quor::String path = quor::generateTemporaryFileName("settings");
    std::string text = "<settings><kvp>{";
    for (int key = 0; key < state.range(0); ++key)
        text += (key ? ",\"window/" : "\"window/") + std::to_string(key) + "\":\"10,20,640,480\"";
    quor::writeFileBytes(path, text + "}</kvp></settings>");
    for (auto _ : state) benchmark::DoNotOptimize(quor::Settings(path).getValue("window/0", 0));
    quor::deleteFile(path);
    // Counts keys, not files, so the rate stays level while the reading time is proportional.
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

BENCHMARK(readSettings)->Arg(100)->Arg(1000)->Arg(10000)->Unit(benchmark::kMicrosecond);

} // namespace
