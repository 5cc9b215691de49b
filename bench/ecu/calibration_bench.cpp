/*
 * Each benchmark builds its Qin in memory ahead of the timed loop, so that just the saving,
 * loading, listing or opening is timed. WrittenCalibration serves the first three: it fills a Qin
 * with options, opens a Calibration on it and writes to each option. Loading reads back the bytes
 * that saving produced, against the same Qin. The fourth makes its own Qin, with an extension text
 * that lists each parameter as an input of one function.
 */
#include <benchmark/benchmark.h>

#include "ecu/calibration/calibration.h"
#include "ecu/calibration/calibration_file.h"
#include "ecu/extension/extension_file_source.h"
#include "ecu/model/enumeration.h"
#include "ecu/model/option.h"
#include "ecu/model/parameter.h"
#include "ecu/model/qin.h"
#include "framework/serial/streams/memory_streams.h"

// Measures how long it takes to save and load a calibration and to list its modified objects, with a growing
// number of characteristics. Also measures opening a calibration with a growing number of channels whose
// names depend on an option.

namespace {

using namespace quorcom;

/// A calibration in which each characteristic has been written.
struct WrittenCalibration {
    explicit WrittenCalibration(int64_t count) {
        qin->fromA2l = true;
        qin->identity.setString("EPK", "bench");
        // The options are two bytes long and four apart, so none overlap: option 3 lies at address
        // 12.
        for (uint32_t index = 0; index < count; ++index)
            qin->add<Option>(quor::toString(index), DataRef{4 * index, 2});
        calibration = new Calibration(qin);
        // The values repeat after a thousand options, so option 1234 gets 234.
        for (const Option& option : qin->items<Option>())
            option.writeRaw(option.index() % 1000, {}, 0, nullptr);
    }

    std::string saved() const {
        quor::StdStringStream file(INT32_MAX);
        calibration->saveToBuffer(file, nullptr);
        return file.take();
    }

    // Declared ahead of the calibration that is opened on it, so it is initialised first and
    // released last.
    quor::RefCountedGuardedPtr<Qin> qin = new Qin;
    quor::RefCountedGuardedPtr<Calibration> calibration;
};

void saveCalibration(benchmark::State& state) {
    const WrittenCalibration written(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(written.saved());
}

void loadCalibration(benchmark::State& state) {
    const WrittenCalibration written(state.range(0));
    const std::string file = written.saved();
    quor::StringList messages;
    for (auto _ : state) benchmark::DoNotOptimize(openCalibration(file, written.qin, messages));
}

void listModifiedObjects(benchmark::State& state) {
    const WrittenCalibration written(state.range(0));
    for (auto _ : state) benchmark::DoNotOptimize(written.calibration->modifiedObjects());
}

void openChannelsNamedByAnOption(benchmark::State& state) {
    const quor::RefCountedGuardedPtr<Qin> qin = new Qin;
    // Enumeration 0 is the one added on the next line, the first in this Qin.
    qin->add<Option>("Names", DataRef{0, 1}).setEnumerationIndex(0);
    qin->add<Enumeration>().addEntry(0, "Named");
    std::string text = "{functions: {id: F, inputs: [";
    for (int64_t index = 0; index < state.range(0); ++index) {
        const std::string name = "Channel " + std::to_string(index);
        qin->add<Parameter>(name, DataRef{uint32_t(index), 1}).setDynamicNameOption(0);
        // Two channels give {functions: {id: F, inputs: ['Channel 0','Channel 1',]}}, with a comma
        // left after the last name.
        text += "'" + name + "',";
    }
    qin->extensionSources.push_back(std::make_shared<ExtensionFileSource>("", "bench.edx", text + "]}}"));
    // The pointer is a temporary, so no round keeps its calibration for the next, and letting go
    // of it is timed too.
    for (auto _ : state) quor::RefCountedGuardedPtr<Calibration>(new Calibration(qin));
}

} // namespace

BENCHMARK(saveCalibration)->RangeMultiplier(10)->Range(1'000, 100'000)->Unit(benchmark::kMillisecond);
BENCHMARK(loadCalibration)->RangeMultiplier(10)->Range(1'000, 100'000)->Unit(benchmark::kMillisecond);
BENCHMARK(listModifiedObjects)->RangeMultiplier(10)->Range(1'000, 100'000)->Unit(benchmark::kMillisecond);
BENCHMARK(openChannelsNamedByAnOption)
    ->RangeMultiplier(10)
    ->Range(1'000, 10'000)
    ->Unit(benchmark::kMillisecond);
