#include <benchmark/benchmark.h>

#include "can/ports/capture_file.h"
#include "support/temporary_folder.h"

// Measures writing a million frames into a port's capture, and for comparison, one system call for each
// frame. Also measures how long a window takes to read new records: in a new capture, and in a full one that
// has overwritten old records.

namespace {

using namespace quor::qcap;

constexpr int64_t million = 1'000'000;

void encodeFrame(std::vector<uint8_t>& record, int64_t time) {
    constexpr uint8_t data[8] = {1, 2, 3, 4, 5, 6, 7, 8};
    const Bytes piece = data;
    record.clear();
    appendCaptureRecord(record, {time, RecordKind::Received, frameTag, uint32_t(0x123)}, {&piece, 1});
}

struct PortCapture {
    void record(int64_t count) {
        std::vector<uint8_t> bytes;
        for (int64_t time = 0; time < count; ++time) {
            encodeFrame(bytes, time);
            file.append(bytes);
        }
    }

    const TemporaryFolder folder;
    File file{{FileOptions::Mode::Write, (folder.path / "bus").string(), 32 << 20}};
};

void recordFrames(benchmark::State& state) {
    for (auto _ : state) PortCapture().record(million);
}
BENCHMARK(recordFrames)->Unit(benchmark::kMillisecond)->UseRealTime();

void writeFramesOneByOne(benchmark::State& state) {
    std::vector<uint8_t> bytes;
    encodeFrame(bytes, 0);
    for (auto _ : state) {
        const TemporaryFolder folder;
        platform::File file(folder.path / "bus", platform::FileMode::Create);
        for (int64_t count = 0; count < million; ++count)
            file.write(bytes.data(), bytes.size(), count * int64_t(bytes.size()));
    }
}
BENCHMARK(writeFramesOneByOne)->Unit(benchmark::kMillisecond)->UseRealTime();

void readNewestRecords(benchmark::State& state) {
    PortCapture capture;
    const int64_t count = state.range(0);
    capture.record(count);
    for (auto _ : state) benchmark::DoNotOptimize(capture.file.read(uint64_t(count) - 256, uint64_t(count)));
}
BENCHMARK(readNewestRecords)->Arg(256)->Arg(2 * million)->Unit(benchmark::kMicrosecond);

} // namespace
