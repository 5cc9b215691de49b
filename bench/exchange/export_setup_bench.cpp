#include <benchmark/benchmark.h>

#include "exchange/export/export_setup.h"
#include "graphics/bitmaps/graphic_model.h"
#include "screens/screen.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/new_channels.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/predefined/predefined_channel_builder.h"
#include "setup/store/ids.h"

namespace {

/// So many further pages, each with ten values behind filters of their own.
std::shared_ptr<Setup> setupWithPages(int count) {
    plugInPredefinedChannels();
    plugInChannels();
    plugInGraphics();
    plugInScreens();
    std::shared_ptr<Setup> setup = Setup::createNew(DISPLAY_JW24);
    const SetupUndoScope step(*setup, "Fill");
    for (int number = 0; number < count; ++number) {
        const auto channel = addChannel(*setup, ChannelKind::Scalar, quor::String("Channel %0").arg(number));
        const auto page = setup->getInfoItem()->appendItem(TID_SCREEN_PAGES);
        page->insertValueT<uint16_t>(VID_IDNUM, uint16_t(300 + number));
        for (int place = 0; place < 10; ++place) {
            const auto gauge = page->appendItem(TID_GAUGE);
            gauge->insertValueT<uint16_t>(VID_GAUGE, GAUGE_VALUE);
            gauge->setReference(RID_CHANNEL, channel);
            InputModifierChain(gauge, RID_CHANNEL).addFilter();
        }
    }
    return setup;
}

void exportPages(benchmark::State& state) {
    const std::shared_ptr<Setup> setup = setupWithPages(int(state.range(0)));
    for (auto _ : state) benchmark::DoNotOptimize(exportSetup(*setup));
    state.SetComplexityN(state.range(0));
}

/// The reference: the store's own saving of the same tree.
void savePages(benchmark::State& state) {
    const std::shared_ptr<Setup> setup = setupWithPages(int(state.range(0)));
    for (auto _ : state) benchmark::DoNotOptimize(setup->getSession().toBytes());
    state.SetComplexityN(state.range(0));
}

} // namespace

BENCHMARK(exportPages)->RangeMultiplier(10)->Range(10, 1000)->Unit(benchmark::kMillisecond)->Complexity();
BENCHMARK(savePages)->RangeMultiplier(10)->Range(10, 1000)->Unit(benchmark::kMillisecond)->Complexity();
