/*
 * Times the two steady costs of a running simulation: bringing a picture to the screen, and
 * sending the channel values. A plain memcpy of a frame gives the lower bound for copying the same
 * frame into a bitmap. The tick benchmark prepares signals and waveforms first, and then repeats
 * update, marking and sending against a host that discards everything.
 */
#include <benchmark/benchmark.h>
#include <wx/bitmap.h>

#include <cstring>

#include "can/ports/can_ports_manager.h"
#include "can/receive/can_source_index.h"
#include "sim/channels/sim_channels_model.h"
#include "sim/feed/input_layout.h"
#include "sim/feed/simulator_feed.h"
#include "sim/sim_setup.h"
#include "sim/tab/simulator_screen.h"

namespace {

constexpr int width = 1920, height = 720;

void copyingAFrameByMemcpy(benchmark::State& state) {
    // Four bytes per pixel make 5,529,600 bytes for a frame.
    const std::vector<uint8_t> from(4 * width * height, 7);
    std::vector<uint8_t> to(from.size());
    for (auto _ : state) benchmark::DoNotOptimize(std::memcpy(to.data(), from.data(), from.size()));
}
BENCHMARK(copyingAFrameByMemcpy)->Unit(benchmark::kMillisecond);

void copyingAFrameIntoItsBitmap(benchmark::State& state) {
    const std::vector<uint8_t> from(4 * width * height, 7);
    // Kept across the iterations, so only the first copy meets an empty bitmap.
    wxBitmap bitmap;
    for (auto _ : state) copyPicture({width, height, 4 * width, from.data()}, bitmap);
}
BENCHMARK(copyingAFrameIntoItsBitmap)->Unit(benchmark::kMillisecond);

struct NoHost final : HostInputs {
    void sendCanFrame(uint8_t, const quor::CanFrame&) override {}
    void sendSerialData(uint8_t, std::string_view) override {}
    void sendAnalogue(uint16_t, uint64_t) override {}
};

/// Sends each channel's waveform in a frame of its own.
void aTickOverChannels(benchmark::State& state) {
    SimSetup simulated;
    {
        const SetupUndoScope scope(*simulated.setup, "Add signals");
        CanSourceIndex index(*simulated.setup, 0);
        // The ids have to be extended: standard CAN ids end at 2047, and there are up to 10,000
        // signals.
        for (int number = 0; number < state.range(); ++number)
            CanSetupSignal::createNamed(index, "Signal " + quor::toString(number))
                .setCanId(quor::CanId::extended(number));
    }
    SimChannelsModel model;
    // Set before the rebuild, which fills the rows. The new signals aren't used anywhere, so a
    // filter for used ones could hide them.
    model.filter = {.showPredefined = false, .showUsedOnly = false};
    model.rebuild(*simulated.setup);
    {
        const SetupUndoScope scope(*simulated.setup, "Add waveforms");
        for (const auto& row : model.rows()) row->setWaveformType(WaveformType::SawUp);
    }
    CanPortsManager ports;
    SimulatorFeed feed(*simulated.setup, ports);
    NoHost host;
    uint32_t time = 0;
    for (auto _ : state) {
        // The time advances by 100 per tick, so that the waveforms move on instead of repeating a
        // value.
        model.updateWaveforms(time += 100);
        feed.can.markAllDirty();
        feed.sendToHost(host, {});
    }
    // Uses the rows that were really updated as the size, not the requested number.
    state.SetComplexityN(model.rowCount());
}
BENCHMARK(aTickOverChannels)
    ->RangeMultiplier(10)
    ->Range(100, 10000)
    ->Complexity()
    ->Unit(benchmark::kMillisecond);

} // namespace
