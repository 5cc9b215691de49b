/*
 * Times opening the events page from nothing: each round constructs an EventsTab, gives it the
 * setup, lets it lay out and paint, and goes through the model of its actions grid. The setup is
 * made once, before the loop. The number of actions is reported as a counter beside the time.
 */
#include <benchmark/benchmark.h>

#include "features/events/events_tab.h"
#include "features/events/keypad_events.h"
#include "graphics/bitmaps/graphic_model.h"
#include "screens/screen.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/predefined/predefined_channel_builder.h"
#include "widgets/bench_window.h"
#include "widgets/grid/model_grid.h"

// Shows the page "Events" and reads the icon of every action. The time should grow in proportion to the
// number of channels.

namespace {

/// Lets the first hundred channels open a screen.
std::shared_ptr<Setup> setupWithEventChannels(int count) {
    for (const auto plugIn : {plugInPredefinedChannels, plugInChannels, plugInGraphics, plugInScreens})
        plugIn();
    auto setup = Setup::createNew(DISPLAY_JW32);
    // Lasts until the function returns, so it covers endInsert too.
    const NoUndoScope scope(*setup);
    KeypadEvents events(*setup);
    setup->beginInsert();
    for (int index = 0; index < count; ++index) {
        const auto channel = addChannel(*setup, ChannelKind::Logic, "Alarm " + quor::formatInteger(index));
        // The number of events stops growing at a hundred, so larger runs add just channels: with
        // 10,000, there are 9,900 without an event from here.
        if (index < 100)
            events.setOutputEvent(0, EventEffectCode::OpenScreen, events.userEventForChannel(channel), 0, 1);
    }
    setup->endInsert();
    return setup;
}

void showEventsTab(benchmark::State& state) {
    wxFrame& window = benchWindow();
    const auto setup = setupWithEventChannels(state.range(0));
    for (auto _ : state) {
        // Destroyed at the end of each round, which is timed as well. It goes before its parent
        // window, which therefore doesn't delete it again.
        EventsTab tab(&window);
        tab.setSetup(setup);
        tab.SetSize(window.GetClientSize());
        // Handles pending events first; Update then paints what is still invalid.
        wxYield();
        tab.Update();
        const quor::Model& actions = *tab.actionsGrid().model();
        state.counters["actions"] = actions.rowCount();
        // Asks for the rows outside the visible area too, which painting needn't reach.
        for (int row = 0; row < actions.rowCount(); ++row)
            benchmark::DoNotOptimize(actions.getValue(actions.index(row, 0), quor::ValueRole::Icon));
    }
}

BENCHMARK(showEventsTab)->Arg(100)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);

} // namespace
