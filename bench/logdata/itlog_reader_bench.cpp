/*
 * Writes logs of four 32-bit channels to a temporary folder, then times reading samples, finding a
 * record by its time, and opening the log. Reading the file's bytes without decoding them serves
 * as the yardstick for reading samples. Both reading benchmarks share one large log, while the
 * other two write one of the size they are given before their loop starts.
 */
#include "logdata/files/itlog_reader.h"

#include <benchmark/benchmark.h>

#include "support/temporary_folder.h"

// Reads a log of ten million records that is in the system's file cache.

namespace {

using namespace qtr;

constexpr uint64_t recordCount = 10'000'000;

struct LongLog {
    explicit LongLog(uint64_t records) {
        quor::FileStream stream(path, quor::FileMode::Write | quor::FileMode::Create);
        ITLogHeader header;
        for (const char* name : {"TimeHigh [t]", "TimeLow [t]", "Speed [km/h]", "Oil [bar]"})
            header.channels.emplace_back(name);
        header.write(stream);
        std::vector<uint32_t> block;
        for (uint64_t record = 0; record < records; ++record) {
            // One record is four words, or 16 bytes, in the order of the channels above. The low
            // time grows by 20 per record, so the last of ten million has 199,999,980, which fits
            // into 32 bits.
            block.insert(block.end(), {1, uint32_t(20 * record), uint32_t(record), 0});
            // Gathers 25,000 records for each write, and writes a shorter block at the last
            // record. A log of 10,000 records goes out in one write of 40,000 words.
            if (block.size() < 100'000 && record + 1 < records) continue;
            stream.write(block.data(), int64_t(4 * block.size()));
            block.clear();
        }
    }
    // Must stay before the path, which is initialised from it.
    const TemporaryFolder folder;
    const std::string path = folder.path / "log";
};

const LongLog& wholeLog() {
    // Written at the first call and kept until the program ends, so that its 160 MB are written
    // only once.
    static const LongLog log(recordCount);
    return log;
}

void readITLog(benchmark::State& state) {
    const ITLogReader log(wholeLog().path);
    ITLogReader::Block records;
    SampleBlock block{.layout = {.decodeType = quor::TaggedNumber::Float, .stride = 4}};
    // The number of records is a multiple of 1000, so the last block is full too.
    block.resize(1000, state.range(0) != 0);
    for (auto _ : state)
        for (uint64_t record = 0; record < recordCount; record += block.size())
            benchmark::DoNotOptimize(log.readSamples(2, block, record, records));
}

void readTheSameBytes(benchmark::State& state) {
    const platform::File file(wholeLog().path, platform::FileMode::Read);
    std::vector<char> block(1024 * 1024);
    for (auto _ : state)
        for (int64_t position = 0; position < file.size(); position += int64_t(block.size()))
            benchmark::DoNotOptimize(file.read(block.data(), block.size(), position));
}

void findTimes(benchmark::State& state) {
    const LongLog file(uint64_t(state.range(0)));
    const ITLogReader log(file.path);
    LogTime time = 0;
    for (auto _ : state) {
        benchmark::DoNotOptimize(log.findRecord(time));
        // Jumps ahead by a fixed step, so that searches don't just move on to the next record. The
        // remainder keeps the time below the log's end.
        time = (time + 7'919'000'123) % log.endTime();
    }
}

void openITLog(benchmark::State& state) {
    const LongLog log(uint64_t(state.range(0)));
    for (auto _ : state) benchmark::DoNotOptimize(ITLogReader(log.path).recordCount());
}

} // namespace

BENCHMARK(readITLog)->ArgName("times")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(readTheSameBytes)->Unit(benchmark::kMillisecond);
BENCHMARK(findTimes)->ArgName("records")->Arg(10'000)->Arg(10'000'000);
BENCHMARK(openITLog)->ArgName("records")->Arg(10'000)->Arg(10'000'000);
