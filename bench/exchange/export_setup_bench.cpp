/*
 * Times exporting a setup of generated pages, and saving the same setup as bytes of its store.
 * setupWithPages fills a store session directly, saves it to a scratch file and opens that file as
 * a preview, all ahead of the timed loop. The number of pages is also the size for the complexity
 * estimate, so the report shows how each time grows with the pages.
 */
#include <benchmark/benchmark.h>

#include "exchange/export/export_setup.h"
#include "framework/services/scratch_file.h"
#include "graphics/bitmaps/graphic_model.h"
#include "screens/screen.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/predefined/predefined_channel_builder.h"
#include "setup/store/ids.h"
#include "setup/store/setup_item_adaptor.h"

namespace {

/// Makes a setup with `count` more pages, each with ten gauges for filtered values.
std::shared_ptr<Setup> setupWithPages(int count) {
    // Both benchmarks come through here for each size, so these calls have to bear repetition.
    plugInPredefinedChannels();
    plugInChannels();
    plugInGraphics();
    plugInScreens();
    // The bytes of a new setup serve as a template. They are opened as a separate session, which
    // can then be filled item by item.
    const std::vector<char> empty = Setup::createNew(DISPLAY_JW24)->getSession().toBytes();
    Velmora5::Session store;
    store.openBytes(empty);
    SetupItemAdaptor contents = Velmora5::getItemAt(store.root(), EQUIP_JW24, 0);
    // Appends a channel and a sensor of the same name and links them. The reference is made by
    // VID_NAME, so the sensor gets its name first. Callers pass distinct names: page 7 uses "7"
    // for its channel and "7:0" to "7:9" for its filters.
    const auto addOutput = [&](const std::string& name, uint16_t sensorTid) {
        SetupItemAdaptor channel = contents.appendItem(TID_OUTPUT), sensor = contents.appendItem(sensorTid);
        channel.setUtf8(VID_NAME, name);
        sensor.setUtf8(VID_NAME, name);
        sensor.insertValueT<bool>(VID_AUTO, true);
        channel.createReference(RID_SENSOR, VID_NAME, sensor);
        return channel;
    };
    for (int number = 0; number < count; ++number) {
        const SetupItemAdaptor channel = addOutput(std::to_string(number), TID_SCALAR);
        SetupItemAdaptor page = contents.appendItem(TID_SCREEN_PAGES);
        // Page numbers start at 300, so a thousand pages end at 1299, well within 16 bits.
        page.insertValueT<uint16_t>(VID_IDNUM, uint16_t(300 + number));
        for (int place = 0; place < 10; ++place) {
            // Each gauge gets a filter of its own, and the ten filters of a page read the same
            // channel. A page thus adds 11 channels, 11 sensors and 10 gauges.
            SetupItemAdaptor filter =
                addOutput(std::to_string(number) + ":" + std::to_string(place), TID_MAX);
            filter.insertValueT<bool>(VID_AUTO, true);
            filter.insertValueT<uint8_t>(VID_NJ_MOD_TYPE, 1);
            filter.createReference(RID_INPUT, VID_NAME, channel);
            SetupItemAdaptor gauge = page.appendItem(TID_GAUGE);
            gauge.insertValueT<uint16_t>(VID_GAUGE, GAUGE_VALUE);
            gauge.createReference(RID_CHANNEL, VID_NAME, filter);
        }
    }
    // The scratch file stays in scope until openPreview has returned.
    const quor::ScratchFile file("pages");
    store.saveFile(file.path);
    return Setup::openPreview(file.path);
}

void exportPages(benchmark::State& state) {
    const std::shared_ptr<Setup> setup = setupWithPages(int(state.range(0)));
    for (auto _ : state) benchmark::DoNotOptimize(exportSetup(*setup));
    state.SetComplexityN(state.range(0));
}

/// For comparison: the store saves the same tree.
void savePages(benchmark::State& state) {
    const std::shared_ptr<Setup> setup = setupWithPages(int(state.range(0)));
    for (auto _ : state) benchmark::DoNotOptimize(setup->getSession().toBytes());
    state.SetComplexityN(state.range(0));
}

} // namespace

BENCHMARK(exportPages)->RangeMultiplier(10)->Range(10, 1000)->Unit(benchmark::kMillisecond)->Complexity();
BENCHMARK(savePages)->RangeMultiplier(10)->Range(10, 1000)->Unit(benchmark::kMillisecond)->Complexity();
