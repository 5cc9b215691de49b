/*
 * Writes a log with a chosen number of samples, then times opening it and reading its samples at
 * three levels: bytes from the log's own stream, sample blocks through a channel reader, and plain
 * system reads. The levels move 64 KiB at a time, and each reports its bytes, so their rates show
 * what each layer adds. Recording saves its file when constructed, which happens before any
 * timing.
 */
#include <fcntl.h>
#include <unistd.h>

#include <benchmark/benchmark.h>

#include "logdata/channels/sample_block.h"
#include "logdata/files/stf_channel_reader.h"
#include "logdata/stf/log_store.h"

// Opens logs of different sizes, and reads the bytes of one of their inputs.

namespace {

using namespace qtr;
using Velmora5::FileReading;

// Holds 32,768 samples of 16 bits.
constexpr size_t blockBytes = 64 << 10;

/// A log with 50 channels. One of them has this many samples of 16 bits.
struct Recording : LogStore {
    explicit Recording(int64_t sampleCount) : LogStore(EQUIP_XQ1, uint32_t(sampleCount)) {
        for (int number = 0; number < 50; ++number) {
            const std::string name = "Channel " + std::to_string(number);
            addOutput(name, addSource(name, 1));
        }
        addSamples("Channel 0", std::vector<uint8_t>(size_t(2 * sampleCount), 7));
        // Saved last, when all channels and samples have been added.
        path = save();
    }
    quor::String path;
};

void openLog(benchmark::State& state) {
    const Recording log(state.range(0));
    for (auto _ : state) {
        // Opened anew in each iteration. From the smallest to the largest log the samples grow
        // from 2000 to 200,000,000 bytes, so the time would show it if opening read them.
        stf::File file;
        file.open(log.path, FileReading::AsNeeded);
        benchmark::DoNotOptimize(file.totalSamples());
    }
}

void readSamples(benchmark::State& state) {
    const Recording log(state.range(0));
    stf::File file;
    file.open(log.path, FileReading::AsNeeded);
    const Velmora5::StreamHandle stream = VM5_createStream(file.session().handle());
    const stf::SampleBytes& bytes = file.sources[0]->bytes;
    std::vector<char> block(blockBytes);
    // The last read is cut to what remains: 20,000,000 bytes make 305 full blocks and one of
    // 11,520.
    for (auto _ : state)
        for (uint64_t at = 0; at < bytes.size(); at += block.size())
            bytes.read(stream, at,
                       std::span(block).first(std::min<uint64_t>(block.size(), bytes.size() - at)));
    // The stream belongs to the file's session, so it is destroyed before the file, which goes at
    // the end of the function.
    VM5_destroyStream(stream);
    state.SetBytesProcessed(int64_t(state.iterations() * bytes.size()));
}

/// Reads samples as a log's channels do.
void readSampleBlocks(benchmark::State& state) {
    const Recording log(state.range(0));
    stf::File file;
    file.open(log.path, FileReading::AsNeeded);
    StfChannelReader reader(file);
    reader.restart();
    const stf::Source& source = *file.sources[0];
    SampleBlock block{.layout = source.info->rawSampleLayout()};
    // Half as many samples as bytes, since each has two bytes. A block thus covers as much data as
    // in the other benchmarks.
    block.resize(blockBytes / 2, false);
    for (auto _ : state)
        for (uint64_t first = 0; first < source.sampleCount(); first += block.size())
            benchmark::DoNotOptimize(reader.readSamples(source, block, first));
    state.SetBytesProcessed(int64_t(state.iterations() * source.bytes.size()));
}

void readSamplesByPread(benchmark::State& state) {
    const Recording log(state.range(0));
    const int file = open(log.path.toUtf8().c_str(), O_RDONLY | O_CLOEXEC);
    std::vector<char> block(blockBytes);
    // Reads as many bytes as the samples take, from the start of the file and without interpreting
    // them.
    for (auto _ : state)
        for (off_t at = 0; at < 2 * state.range(0); at += off_t(block.size()))
            if (pread(file, block.data(), block.size(), at) < 0) state.SkipWithError("can't read the file");
    close(file);
    state.SetBytesProcessed(int64_t(state.iterations()) * 2 * state.range(0));
}

BENCHMARK(openLog)->Arg(1000)->Arg(10'000'000)->Arg(100'000'000)->Unit(benchmark::kMillisecond);
BENCHMARK(readSamples)->Arg(10'000'000)->Unit(benchmark::kMillisecond);
BENCHMARK(readSampleBlocks)->Arg(10'000'000)->Unit(benchmark::kMillisecond);
BENCHMARK(readSamplesByPread)->Arg(10'000'000)->Unit(benchmark::kMillisecond);

} // namespace
