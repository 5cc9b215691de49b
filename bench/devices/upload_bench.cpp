// Compares sending 50 MB to a simulated display with sending the same bytes over a bare connection.

#include <benchmark/benchmark.h>

#include "devices/links/link_factories.h"
#include "devices/links/simulated_display.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/services/work_progress.h"

namespace {

// Shared by both benchmarks, so that their bytes per second can be compared.
constexpr int64_t imageSize = 50'000'000;
constexpr std::chrono::seconds patience(10);

void uploadToDisplay(benchmark::State& state) {
    const std::string image(imageSize, 'x');
    const Display::SimulatedDisplay display(Display::SimulatedDisplay::recordOf("JW6"));
    quor::WorkProgress progress;
    // The driver is opened once before the loop, so connecting isn't timed.
    const auto driver = Display::DriverFactoryEthernet(display.presence()).openDriver(progress);
    for ([[maybe_unused]] const auto round : state) {
        quor::ConstMemRefStream stream(image.data(), imageSize);
        driver->uploadSetupBinary(stream);
        // Belongs to the measured time, and lets the next round begin with a display that is
        // ready.
        driver->waitUntilReady();
    }
    state.SetBytesProcessed(state.iterations() * imageSize);
}

void bareConnection(benchmark::State& state) {
    const std::vector<uint8_t> image(imageSize, 'x');
    // Port 0 lets the system pick a free port, which the sender then asks for.
    platform::TcpListener listener({platform::loopbackAddress, 0});
    // Connecting before accepting works in one thread, since the system completes the connection
    // for a listening socket.
    platform::TcpSocket sender({platform::loopbackAddress, listener.localPort()});
    platform::PollSet({&listener}).poll(patience);
    platform::TcpSocket receiver = listener.accept().value();
    for ([[maybe_unused]] const auto round : state) {
        // Reading needs its own thread: 50 MB don't fit into the socket buffers, so a lone writer
        // would get stuck. The thread is joined at the end of each round, so a round lasts until
        // the last byte has arrived.
        const std::jthread reader([&receiver] {
            std::vector<uint8_t> block(64 << 10);
            for (size_t count = 0; count < imageSize;) count += receiver.read(block, patience);
        });
        // A write may take only part of the bytes, so the rest moves on by the number taken.
        for (std::span rest(image); !rest.empty();) rest = rest.subspan(sender.write(rest, patience));
    }
    state.SetBytesProcessed(state.iterations() * imageSize);
}

// Other threads do part of the work while this one waits, so elapsed time is measured instead of
// its processor time.
BENCHMARK(uploadToDisplay)->UseRealTime()->Unit(benchmark::kMillisecond);
BENCHMARK(bareConnection)->UseRealTime()->Unit(benchmark::kMillisecond);

} // namespace
