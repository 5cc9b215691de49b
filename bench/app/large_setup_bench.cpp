// Measures what users wait for in the main window, for setups with up to 2,000 gauges on 50 screens, or up to
// 5,000 on one. Opening is compared with the store reading the same file. Needs a display, such as that of
// xvfb-run.

#include <map>

#include <benchmark/benchmark.h>

#include "app/main_frame.h"
#include "app/plug_ins.h"
#include "app/settings/user_settings.h"
#include "app/shell/configure_tab.h"
#include "can/receive/can_setup_signal.h"
#include "features/channels/channel_list_tab.h"
#include "framework/services/known_folders.h"
#include "gauges/gauge_model.h"
#include "screens/editor/screen_panel.h"
#include "screens/editor/screens_tab_panel.h"
#include "screens/screen.h"
#include "screens/screen_page.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/panels/app_panel.h"
#include "setup/panels/current_setup.h"
#include "setup/pickers/channel_list_panel.h"
#include "setup/store/session.h"
#include "support/temporary_folder.h"
#include "widgets/bench_window.h"
#include "widgets/grid/model_grid.h"

namespace {

quor::String channelName(int64_t number) {
    return "Channel " + quor::toString(number);
}

/// Makes a setup whose gauges show channels, each of them computed from a received one.
std::shared_ptr<Setup> makeSetup(int64_t gaugeCount, int gaugesOfPage) {
    const std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_JW32);
    const NoUndoScope scope(*setup);
    std::vector<quor::RCPtr<SetupItem>> channels;
    setup->beginInsert();
    // Makes a quarter more channels than gauges: 2,000 gauges get 2,500 channels. The gauge loop
    // below fills each page it begins, so the count should be a multiple of the gauges per page;
    // otherwise the last page reads further into this list.
    for (int64_t number = 0; number < gaugeCount * 5 / 4; ++number) {
        const auto source = addCanSource(*setup, channelName(number) + " raw", 0);
        const CanSetupSignal signal(source);
        // Eight signals of one byte share a message. Signal 10, for instance, gets ID 1 and bit
        // offset 16.
        signal.setCanId(quor::CanId::extended(uint32_t(number / 8)));
        signal.place().setBitLength(8);
        signal.place().setBitOffset(uint16_t(8 * (number % 8)));
        channels.push_back(addChannel(*setup, ChannelKind::Scalar, channelName(number)));
        channels.back()->setReference(RID_INPUT, source);
    }
    setup->endInsert();
    constexpr uint16_t types[] = {GAUGE_VALUE, GAUGE_VT_BAR, GAUGE_ROUND_TACHO, GAUGE_WARNING};
    Screen& screen = setup->part<Screen>();
    for (int64_t first = 0; first < gaugeCount; first += gaugesOfPage) {
        // Page IDs start at 1: with 40 gauges on each page, the gauges from number 80 on go to
        // page 3.
        const auto id = static_cast<uint16_t>(1 + first / gaugesOfPage);
        // A page that the new setup already has is filled instead of being created again.
        GaugeModel& gauges = (screen.page(id) ? *screen.page(id) : screen.createPage(id)).gaugeModel();
        const GaugeUpdateScope onePage(*setup);
        // Gauges stand in eight columns and five rows, 90 apart. Place 10 is in column 2 and row
        // 1, at 180, 90. Place 40 is back at 0, 0, so on pages with more than 40 gauges they lie
        // on top of each other.
        for (int place = 0; place < gaugesOfPage; ++place)
            gauges.createGauge(types[place % std::size(types)], {place % 8 * 90, place / 8 % 5 * 90, 80, 80})
                ->item()
                ->setReference(RID_CHANNEL, channels[first + place]);
    }
    return setup;
}

/// The main window, with its own user folders.
struct Program {
    Program() {
        using quor::ProgramFolder;
        // The folders must point into the temporary one before the settings are loaded and the
        // window is made, or these could use the folders of the real user.
        for (const auto kind : {ProgramFolder::UserData, ProgramFolder::State, ProgramFolder::Documents})
            quor::overrideKnownFolder(kind, home.path.string());
        benchWindow();
        quor::setAppSettings(&UserSettings::instance());
        plugIntoSetups();
        window = new AppMainFrame;
        window->SetSize(1280, 720);
        window->Show();
    }

    // Makes the file at the first request for this pair of counts, and returns the same path
    // afterwards. Benchmarks ask for it before their loop, so that making the setup isn't timed.
    const quor::String& file(int64_t gaugeCount, int gaugesOfPage = 40) {
        // The lookup inserts an empty path, which marks a file not made yet. It also counts in the
        // size below, so the first file gets the number 1. References into a map survive later
        // insertions, so callers may keep the returned one.
        quor::String& path = files[{gaugeCount, gaugesOfPage}];
        if (!path.empty()) return path;
        path = (home.path / (std::to_string(files.size()) + ".jw32.qvn")).string();
        makeSetup(gaugeCount, gaugesOfPage)->saveAs(path);
        return path;
    }
    /// Opens the setup if it isn't open, and shows the page "Design".
    ScreenPanel& open(int64_t gaugeCount, int gaugesOfPage = 40) {
        const std::shared_ptr<Setup>& setup = CurrentSetup::instance().get();
        const quor::String& path = file(gaugeCount, gaugesOfPage);
        // A setup that is already open stays open with its edits. Benchmarks must therefore leave
        // it usable for the next run of the same size, since the library may call each function
        // several times.
        if (!setup || setup->getFilePath() != path) CurrentSetup::instance().set(Setup::openShared(path));
        ConfigureTab& pages = window->parts().pages;
        pages.selectPageByName("design");
        // The cast throws if the page selected above is of another type, so a renamed page shows
        // up at once.
        ScreenPanel& canvas = dynamic_cast<ScreensTabPanel&>(*pages.currentPage()).canvas();
        // Benchmarks may end on another page, so each one is brought back to the first.
        canvas.setPage(1);
        settle();
        return canvas;
    }
    /// Waits until the window shows all changes.
    void settle() const {
        // Pending events go first, because handling them can invalidate parts of the window, which
        // Update then paints at once. Without both, the painting could fall outside the measured
        // time.
        wxYield();
        window->Update();
    }

    const TemporaryFolder home;
    AppMainFrame* window;
    std::map<std::pair<int64_t, int>, quor::String> files; ///< by gauge counts: in all, and per page
};

Program& program() {
    // Made by the first benchmark that asks for it, and never deleted, so no window is torn down
    // while static objects are being destroyed at exit.
    static auto* const started = new Program;
    return *started;
}

void openLargeSetup(benchmark::State& state) {
    const quor::String& path = program().file(state.range(0));
    for (auto _ : state) Setup::openShared(path);
}

void openLargeStore(benchmark::State& state) {
    const quor::String& path = program().file(state.range(0));
    // The session is a temporary, so the time includes its destruction at the end of the
    // statement.
    for (auto _ : state) Velmora5::Session().openFile(path, Velmora5::FileReading::Whole);
}

void showLargeSetup(benchmark::State& state) {
    // Brings up the design page before timing, so the loop measures replacing a setup that is in
    // view.
    program().open(state.range(0));
    for (auto _ : state) {
        CurrentSetup::instance().set(Setup::openShared(program().file(state.range(0))));
        program().settle();
    }
}

void saveLargeSetup(benchmark::State& state) {
    program().open(state.range(0));
    Setup& setup = *CurrentSetup::instance().get();
    // The second argument chooses the state of the history: with 1, the renaming is undone and
    // waits as a step to redo; with 0, it stays applied.
    const bool isUndone = state.range(1);
    setSetupName(setup, isUndone ? "Undone" : "Another");
    if (isUndone) setup.getUndoHistory()->undo();
    // Checks that the history is in the state to be measured. After an error the loop below runs
    // no iteration, so no misleading time is reported.
    if (setup.getUndoHistory()->canRedo() != isUndone) state.SkipWithError("It was no step");
    for (auto _ : state) setup.save();
    // Drops the undone step, so that a later run on the same open setup doesn't begin with it.
    setup.getUndoHistory()->discardRedo();
}

void renameChannel(benchmark::State& state) {
    ScreenPanel& canvas = program().open(state.range(0));
    UnifiedChannelModel& channels = CurrentSetup::instance().get()->part<UnifiedChannelModel>();
    // Looks the channel up first, since an earlier run may have left it in the open setup. Only a
    // setup without it, such as one of size 0, gets a new one.
    UnifiedChannel* channel = channels.findByName(channelName(0));
    if (!channel) {
        // A gauge shows the channel, as in the large setups.
        channel = channels.createChannel(ChannelKind::Scalar, channelName(0));
        canvas.page()->gaugeModel().createGauge(GAUGE_VALUE, {0, 0, 80, 80})->setInputChannel(channel);
    }
    int64_t number = 0;
    for (auto _ : state) {
        // The name alternates between "Oil 1" and "Oil 0", so each iteration is a real change.
        channels.renameChannel(*channel, "Oil " + quor::toString(++number % 2));
        program().settle();
    }
    // Restores the name by which the next run looks for the channel. Without this, that run would
    // add another channel and gauge.
    channels.renameChannel(*channel, channelName(0));
}

void moveGauge(benchmark::State& state) {
    ScreenPanel& canvas = program().open(state.range(0));
    const std::shared_ptr<Gauge> gauge = canvas.page()->gaugeModel().allGauges().front();
    canvas.selection().selectOnly({gauge});
    // The direction flips after each move, so the gauge goes 5 to the right and then 5 back, and
    // doesn't drift away however many iterations run.
    int way = 5;
    for (auto _ : state) {
        gauge->moveBy({way, 0});
        way = -way;
        program().settle();
    }
}

void selectAnotherGauge(benchmark::State& state) {
    ScreenPanel& canvas = program().open(state.range(0));
    GaugeModel& gauges = canvas.page()->gaugeModel();
    while (gauges.allGauges().size() < 2) gauges.createGauge(GAUGE_VALUE, {100, 100, 80, 80});
    // Taken after the loop above has made sure of two gauges, so both indexes used below exist.
    const GaugeList all = gauges.allGauges();
    size_t next = 0;
    for (auto _ : state) {
        // Begins with index 1 and then alternates, so each iteration selects a different gauge
        // from the one before.
        canvas.selection().selectOnly({all[++next % 2]});
        program().settle();
    }
}

void showAnotherPage(benchmark::State& state) {
    ScreenPanel& canvas = program().open(state.range(0));
    uint16_t next = 0;
    for (auto _ : state) {
        // Gives 2, 1, 2 and so on. The first switch leaves page 1, which was shown by opening, so
        // no iteration sets the page that is already there. Overflow of the counter keeps the
        // alternation, as 65535 is followed by 0.
        canvas.setPage(1 + ++next % 2);
        program().settle();
    }
}

/// Switches between two pages of the main window.
void selectAnotherPage(benchmark::State& state) {
    program().open(state.range(0));
    ConfigureTab& pages = program().window->parts().pages;
    int next = 0;
    for (auto _ : state) {
        // Odd counts go to the events first, because opening has left the design page selected.
        pages.selectPageByName(++next % 2 ? "events" : "design");
        program().settle();
    }
}

void addAndRemoveGauge(benchmark::State& state) {
    ScreenPanel& canvas = program().open(state.range(0));
    for (auto _ : state) {
        canvas.addGauge(GAUGE_VALUE, {10, 10});
        program().settle();
        // Deletes whatever is selected, so the number of gauges stays the same only as long as
        // adding a gauge selects it alone.
        canvas.deleteSelection();
        program().settle();
    }
}

/// All items on a page of the main window.
class Crowd {
  public:
    Crowd(int64_t count, const char* page) {
        // Passes the count twice, so that all gauges are on a single page. The files are kept by
        // both numbers, so this setup is a different one from that of the same size with 40 on a
        // page.
        program().open(count, int(count));
        program().window->parts().pages.selectPageByName(page);
        panel = program().window->parts().pages.currentPage();
        if (auto* const channels = dynamic_cast<ChannelListTab*>(panel))
            channels->channelList->channelGrid().SetFocus();
        program().settle();
        // The page found above served only to set the focus. The panel that receives the commands
        // is asked for after settling, when the change of focus has been handled.
        panel = activeAppPanel();
    }
    void selectAll() const {
        panel->selectAll();
        program().settle();
    }
    void selectNone() const {
        panel->selectNone();
        program().settle();
    }
    void deleteSelection() const {
        panel->deleteSelection();
        program().settle();
    }
    void undo() const {
        CurrentSetup::instance().get()->getUndoHistory()->undo();
        program().settle();
    }

  private:
    // Not owned; it belongs to the window, which outlives each crowd.
    AppPanel* panel;
};

void selectAll(benchmark::State& state, const char* page) {
    const Crowd crowd(state.range(0), page);
    for (auto _ : state) {
        crowd.selectAll();
        // Clearing the selection isn't timed, but it is needed: otherwise all later iterations
        // would select what is selected already.
        state.PauseTiming();
        crowd.selectNone();
        state.ResumeTiming();
    }
}

void deleteAll(benchmark::State& state, const char* page) {
    const Crowd crowd(state.range(0), page);
    for (auto _ : state) {
        state.PauseTiming();
        crowd.selectAll();
        state.ResumeTiming();
        crowd.deleteSelection();
        state.PauseTiming();
        // Brings the items back outside the timing, so each iteration deletes the same number.
        crowd.undo();
        state.ResumeTiming();
    }
}

void undoDeletion(benchmark::State& state, const char* page) {
    const Crowd crowd(state.range(0), page);
    for (auto _ : state) {
        // The reverse of the benchmark above: selecting and deleting only prepare the step, and
        // the undo alone is timed.
        state.PauseTiming();
        crowd.selectAll();
        crowd.deleteSelection();
        state.ResumeTiming();
        crowd.undo();
    }
}

void crowds(benchmark::internal::Benchmark* measured) {
    // These numbers count gauges. With the extra quarter, the setup for 5,000 gauges has 6,250
    // channels and as many received sources.
    measured->Arg(250)->Arg(500)->Arg(5'000)->Unit(benchmark::kMillisecond);
}

void sizes(benchmark::internal::Benchmark* measured) {
    measured->Arg(0)->Arg(200)->Arg(2'000)->Unit(benchmark::kMillisecond);
}

BENCHMARK(openLargeSetup)->Apply(sizes);
BENCHMARK(openLargeStore)->Apply(sizes);
BENCHMARK(showLargeSetup)->Apply(sizes);
// Runs each of the three sizes with and without a step to redo, six combinations in all.
BENCHMARK(saveLargeSetup)
    ->ArgsProduct({{0, 200, 2'000}, {0, 1}})
    ->ArgNames({"", "canRedo"})
    ->Unit(benchmark::kMillisecond);
BENCHMARK(renameChannel)->Apply(sizes);
BENCHMARK(moveGauge)->Apply(sizes);
BENCHMARK(selectAnotherGauge)->Apply(sizes);
BENCHMARK(showAnotherPage)->Apply(sizes);
BENCHMARK(selectAnotherPage)->Apply(sizes);
BENCHMARK(addAndRemoveGauge)->Apply(sizes);
BENCHMARK_CAPTURE(selectAll, gauges, "design")->Apply(crowds);
BENCHMARK_CAPTURE(deleteAll, gauges, "design")->Apply(crowds);
BENCHMARK_CAPTURE(undoDeletion, gauges, "design")->Apply(crowds);
BENCHMARK_CAPTURE(selectAll, channels, "channels")->Apply(crowds);
BENCHMARK_CAPTURE(deleteAll, channels, "channels")->Apply(crowds);
BENCHMARK_CAPTURE(undoDeletion, channels, "channels")->Apply(crowds);
BENCHMARK_CAPTURE(selectAll, signals, "can")->Apply(crowds);
BENCHMARK_CAPTURE(deleteAll, signals, "can")->Apply(crowds);
BENCHMARK_CAPTURE(undoDeletion, signals, "can")->Apply(crowds);

} // namespace
