#include <benchmark/benchmark.h>

#include <filesystem>
#include <string>

#include "framework/services/files.h"
#include "setup/model/setup.h"
#include "setup/store/store_items.h"

// Compares opening a setup with opening the same file as a store. The time must be proportional to the number
// of items.

namespace {

/// A file with this number of items. It is deleted at the end.
class SetupFile {
  public:
    explicit SetupFile(int64_t items)
        : path((std::filesystem::temp_directory_path() / "varneth-bench.jw24.qvn").string()) {
        const std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_JW24);
        const Velmora5::ItemHandle info = setup->getInfoItem()->storeItem();
        for (int64_t item = 0; item < items; ++item) {
            const uint16_t tid = item % 2 ? TID_OUTPUT : TID_SCALAR; // each TID can have 65,535 items
            Velmora5::setUtf8(Velmora5::appendItem(info, tid), VID_NAME, std::to_string(item));
        }
        setup->saveAs(path);
    }
    SetupFile(const SetupFile&) = delete;
    SetupFile& operator=(const SetupFile&) = delete;
    ~SetupFile() { quor::deleteFile(path); }

    const quor::String path;
};

void openSetup(benchmark::State& state) {
    const SetupFile file(state.range(0));
    for (auto _ : state) Setup::openShared(file.path);
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

void openStoreAlone(benchmark::State& state) {
    const SetupFile file(state.range(0));
    for (auto _ : state) Velmora5::Session().openFile(file.path, Velmora5::FileReading::Whole);
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

BENCHMARK(openSetup)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond);
BENCHMARK(openStoreAlone)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond);

} // namespace
