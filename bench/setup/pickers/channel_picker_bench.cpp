/*
 * Times two costs of channel pickers as the list of channels grows: creating many on a form, and
 * reacting to typed text. In both, one filtered list is made before the loop and shared by the
 * pickers, so building it is not measured. The pickers are real child windows of the bench window,
 * and their parent owns them.
 */
#include "setup/pickers/channel_picker.h"

#include <benchmark/benchmark.h>
#include <wx/panel.h>

#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_undo_scope.h"
#include "widgets/bench_window.h"
#include "widgets/inputs/text_edit.h"

namespace {

std::shared_ptr<Setup> setupWithChannels(int64_t count) {
    static const bool isPluggedIn = (plugInChannels(), true);
    (void)isPluggedIn;
    const std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_JW24);
    const SetupUndoScope scope(*setup, "Add");
    for (int64_t number = 0; number < count; ++number)
        setup->getInfoItem()->appendItem(TID_OUTPUT)->setUtf8(VID_NAME, "Channel " + std::to_string(number));
    return setup;
}

/// Opens and closes a form with sixty pickers.
void openSixtyPickers(benchmark::State& state) {
    wxFrame& frame = benchWindow();
    const std::shared_ptr<Setup> setup = setupWithChannels(state.range(0));
    const auto list = setup->part<UnifiedChannelModel>().getChannelFilterModel(ChannelFlag::Numeric);
    for (auto _ : state) {
        auto* const form = new wxPanel(&frame);
        // The form owns the pickers and deletes them when it is destroyed, so the iteration
        // includes their removal.
        for (int picker = 0; picker < 60; ++picker) (new ChannelPicker(form))->setModel(list);
        form->Destroy();
    }
    // Reports the rows that the list really has, which need not equal the number of channels
    // requested.
    state.counters["channels"] = list->rowCount();
}
BENCHMARK(openSixtyPickers)->RangeMultiplier(100)->Range(10, 50'000)->Unit(benchmark::kMillisecond);

/// Measures the suggestions after each typed letter.
void suggestChannels(benchmark::State& state) {
    wxFrame& frame = benchWindow();
    const std::shared_ptr<Setup> setup = setupWithChannels(state.range(0));
    const auto list = setup->part<UnifiedChannelModel>().getChannelFilterModel(ChannelFlag::Numeric);
    auto* const picker = new ChannelPicker(&frame);
    picker->setModel(list);
    // Emits the signal of the edit directly, so the handling of key events is not part of the
    // time.
    for (auto _ : state) picker->edit->edited.emit("99");
    picker->Destroy();
}
BENCHMARK(suggestChannels)->RangeMultiplier(10)->Range(500, 50'000)->Unit(benchmark::kMillisecond);

} // namespace
