/*
 * Times cloning, editing, undoing and filtering setups with up to 50,000 channels. The setups come
 * from makeSetup, and the editing benchmarks wrap theirs in Edited, which adds a history and holds
 * a list of numeric channels during the edits. Where an edit adds or removes rows, its counterpart
 * runs with the clock stopped, so that the next iteration meets the same number of rows.
 */
#include "setup/channels/unified_channel_model.h"

#include <benchmark/benchmark.h>

#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/model/unit_preferences.h"

// Measures how long the user has to wait in a setup with many channels. Every third channel reads the
// previous one, and every tenth is shown in converted units.

namespace {

std::shared_ptr<Setup> makeSetup(int64_t count) {
    // The static runs the plug-in once, however many setups are made. The comma expression only
    // supplies a value to initialise it with.
    static const bool isPlugged = (plugInChannels(), true);
    benchmark::DoNotOptimize(isPlugged);
    const std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_JW24);
    const SetupUndoScope scope(*setup, "Add channels");
    quor::RCPtr<SetupItem> former;
    for (int64_t number = 0; number < count; ++number) {
        const quor::RCPtr<SetupItem> channel =
            addChannel(*setup, ChannelKind::Scalar, "Channel " + quor::toString(number));
        // Channels 2, 5, 8 and so on read channels 1, 4, 7. The first one to need a former channel
        // is number 2, so the pointer is set by then.
        if (number % 3 == 2) channel->setReference(RID_INPUT, former);
        if (number % 10 == 0) channel->setUtf8(VID_UNITS, "pressure:bar");
        former = channel;
    }
    return setup;
}

void open(benchmark::State& state) {
    const std::shared_ptr<Setup> setup = makeSetup(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(setup->clone());
    state.SetComplexityN(state.range(0));
}

/// A setup like that of the main window, with a visible list.
struct Edited {
    explicit Edited(benchmark::State& state) : setup(makeSetup(state.range(0))) {
        state.SetComplexityN(state.range(0));
    }

    // Has to stay the first member: the initialisers below use it, and members are initialised in
    // the order of their declaration.
    const std::shared_ptr<Setup> setup;
    quor::CommandHistory& history = setup->keepHistory();
    UnifiedChannelModel& channels = setup->part<UnifiedChannelModel>();
    const quor::RefCountedGuardedPtr<ChannelFilterModel> list =
        channels.getChannelFilterModel(ChannelFlag::Numeric);
};

// Runs work that the benchmark needs but must not measure, such as putting back what an iteration
// has changed.
template <class Work>
void untimed(benchmark::State& state, Work work) {
    state.PauseTiming();
    work();
    state.ResumeTiming();
}

void rename(benchmark::State& state) {
    Edited edited(state);
    // Counts up so that each iteration gives the row a name it doesn't have yet. A repeated name
    // might not be a change at all.
    int number = 0;
    for (auto _ : state)
        edited.channels.renameChannel(*edited.channels.rows()[7], "Name " + quor::toString(++number));
}

void add(benchmark::State& state) {
    Edited edited(state);
    // One channel is created before the loop and stays, so a cost that arises only the first time
    // is not measured.
    edited.channels.createChannel(ChannelKind::Scalar);
    for (auto _ : state) {
        edited.channels.createChannel(ChannelKind::Scalar);
        untimed(state, [&] { edited.history.undo(); });
    }
}

void removeOne(benchmark::State& state) {
    Edited edited(state);
    for (auto _ : state) {
        edited.channels.eraseRow(edited.channels.rowCount() / 2);
        untimed(state, [&] { edited.history.undo(); });
    }
}

void undoRemoval(benchmark::State& state) {
    Edited edited(state);
    for (auto _ : state) {
        // The reverse of removeOne: here the removal is the untimed preparation and its undo is
        // measured.
        untimed(state, [&] { edited.channels.eraseRow(edited.channels.rowCount() / 2); });
        edited.history.undo();
    }
}

void preferUnits(benchmark::State& state) {
    Edited edited(state);
    edited.channels.createChannel(ChannelKind::Scalar)->setSensorUnits({"kph", "speed"});
    int number = 0;
    // The first iteration prefers mph, the second kph, and so on, so the preference differs from
    // the one set before. The channel created above has a sensor unit of this quantity.
    for (auto _ : state)
        edited.setup->part<UnitPreferences>().setUnits({++number % 2 ? "mph" : "kph", "speed"});
}

void removeATenth(benchmark::State& state) {
    Edited edited(state);
    quor::ModelSelection tenth;
    // Takes rows 0, 10, 20 and so on, which makes 500 of 5,000 rows. The selection is built before
    // the loop, so its cost isn't measured.
    for (int row = 0; row < edited.channels.rowCount(); row += 10) tenth.add(edited.channels.index(row, 0));
    for (auto _ : state) {
        edited.channels.eraseSelection(tenth);
        untimed(state, [&] { edited.history.undo(); });
    }
}

/// Opens a setup in which each channel has the units of the previous one.
void openChain(benchmark::State& state) {
    const std::shared_ptr<Setup> setup = makeSetup(1);
    SetupUndoScope scope(*setup, "Add channels");
    quor::RCPtr<SetupItem> former = setup->findChannelItem("Channel 0");
    for (int64_t number = 1; number < state.range(0); ++number) {
        const quor::RCPtr<SetupItem> channel =
            addChannel(*setup, ChannelKind::Scalar, "Link " + quor::toString(number));
        // The exchange hands over the former channel and stores the new one in its place: Link 1
        // reads Channel 0, and Link 2 reads Link 1.
        channel->setReference(RID_INPUT, std::exchange(former, channel));
    }
    // Ends the undo scope before the loop, which would otherwise clone a setup that is still being
    // edited. In makeSetup the scope ends on return.
    scope.end();
    for (auto _ : state) benchmark::DoNotOptimize(setup->clone());
    state.SetComplexityN(state.range(0));
}

void filter(benchmark::State& state) {
    const std::shared_ptr<Setup> setup = makeSetup(state.range(0));
    auto& channels = setup->part<UnifiedChannelModel>();
    for (auto _ : state)
        benchmark::DoNotOptimize(channels.getChannelFilterModel(FilterWord::ValueChannels)->rowCount());
    state.SetComplexityN(state.range(0));
}

// The range yields 500, 1,000, 10,000 and 50,000: both ends, and the powers of ten between them.
BENCHMARK(open)->RangeMultiplier(10)->Range(500, 50000)->Unit(benchmark::kMillisecond)->Complexity();
BENCHMARK(rename)->RangeMultiplier(10)->Range(500, 50000)->Unit(benchmark::kMillisecond)->Complexity();
// The fixed count bounds the total time. Left to itself, the library chooses the iterations by the
// measured time alone and would not consider the untimed undo.
BENCHMARK(add)->Arg(500)->Arg(5000)->Arg(50000)->Iterations(200)->Unit(benchmark::kMicrosecond);
BENCHMARK(removeOne)->Arg(500)->Arg(5000)->Arg(50000)->Iterations(200)->Unit(benchmark::kMicrosecond);
BENCHMARK(undoRemoval)->Arg(500)->Arg(5000)->Arg(50000)->Iterations(200)->Unit(benchmark::kMicrosecond);
BENCHMARK(preferUnits)->Arg(500)->Arg(5000)->Arg(50000)->Iterations(200)->Unit(benchmark::kMicrosecond);
// A single iteration, since the loop erases by indexes that were collected before the first
// removal.
BENCHMARK(removeATenth)->Arg(5000)->Arg(50000)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK(openChain)->Arg(200)->Arg(2000)->Unit(benchmark::kMillisecond);
BENCHMARK(filter)->RangeMultiplier(10)->Range(500, 50000)->Unit(benchmark::kMillisecond)->Complexity();

} // namespace
