// Compares recorded writes to an open setup with plain writes to its store, and measures how the time to undo
// grows with the number of writes.

#include <cstring>
#include <vector>

#include <benchmark/benchmark.h>

#include "framework/models/command_history.h"
#include "setup/store/ids.h"
#include "setup/store/store_items.h"
#include "setup/store/velmora_undo_proxy.h"

namespace {

// Writes go round these channels by remainder, so write 250 goes to channel 50.
constexpr int channels = 100;

/// An open setup with some channels. The benchmark writes their limits in turn.
struct OpenSetup {
    OpenSetup() {
        proxy.setUndoHandler(&history);
        for (int made = 0; made < channels; ++made)
            items.push_back(Velmora5::appendItem(proxy.session().root(), TID_OUTPUT));
    }

    // Puts all writes into one macro, so that a single undo takes all of them back. undoAndRedo
    // depends on this.
    void record(int64_t writes) {
        history.beginMacro("Limits");
        for (int64_t at = 0; at < writes; ++at) {
            // The value is the number of the write: channel 3 gets 3, 103, 203 and so on.
            // Successive writes to a channel therefore differ, and none repeats the value already
            // there.
            const auto limit = static_cast<double>(at);
            // The length is passed explicitly because the bytes of a double may contain zeros, as
            // those of 0.0 do.
            proxy.setValue(items[at % channels], VID_MAX,
                           {reinterpret_cast<const char*>(&limit), sizeof limit});
        }
        history.endMacro();
    }

    VelmoraUndoProxy proxy;
    quor::CommandHistory history;
    std::vector<Velmora5::ItemHandle> items;
};

void plainWrites(benchmark::State& state) {
    OpenSetup setup;
    for (auto _ : state) {
        // The same values go to the same items as in record, but past the proxy and the history.
        // The difference between the two benchmarks is thus the price of recording.
        for (int64_t at = 0; at < state.range(0); ++at) {
            const auto limit = static_cast<double>(at);
            VM5_setValue(setup.items[at % channels], VID_MAX, &limit, sizeof limit);
        }
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

void recordedWrites(benchmark::State& state) {
    OpenSetup setup;
    for (auto _ : state) {
        setup.record(state.range(0));
        state.PauseTiming();
        // Empties the history off the clock. Otherwise it would grow with every iteration, and
        // freeing the commands would count as writing.
        setup.history.clear();
        state.ResumeTiming();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

void undoAndRedo(benchmark::State& state) {
    OpenSetup setup;
    setup.record(state.range(0));
    for (auto _ : state) {
        // The pair leaves the setup as it was, so each iteration does the same work. One undo and
        // one redo of a write count together as one item.
        setup.history.undo();
        setup.history.redo();
    }
    state.SetItemsProcessed(state.iterations() * state.range(0));
}

BENCHMARK(plainWrites)->Arg(100'000)->Unit(benchmark::kMillisecond);
BENCHMARK(recordedWrites)->Arg(100'000)->Unit(benchmark::kMillisecond);
BENCHMARK(undoAndRedo)->Arg(100'000)->Arg(200'000)->Unit(benchmark::kMillisecond);

} // namespace
