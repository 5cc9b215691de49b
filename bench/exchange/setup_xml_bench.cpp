/*
 * Times writing a setup as XML and reading it back. Both benchmarks start from a generated
 * document with one page of gauges, which setupWithGauges reads into a setup. The export then
 * overwrites that scratch file in each round. The import first replaces the generated text with
 * the exporter's own, and times reading that.
 */
#include <benchmark/benchmark.h>

#include "exchange/xml/display_setup_xml.h"
#include "framework/services/files.h"
#include "framework/services/scratch_file.h"
#include "graphics/bitmaps/graphic_model.h"
#include "screens/screen.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/predefined/predefined_channel_builder.h"

namespace {

/// Writes a page with `count` values.
void writeDocument(const quor::String& path, int count) {
    std::string text = R"(<display_setup type="jw6"><pages><page id="1"><gauges>)";
    // The left edge starts again after 699, so gauge 1500 lies at 100 and positions stay bounded
    // for any count.
    for (int number = 0; number < count; ++number)
        text += R"(<gauge type="value"><properties><input value="RPM"/><left value=")" +
                std::to_string(number % 700) + R"("/></properties></gauge>)";
    quor::writeFileBytes(path, text + "</gauges></page></pages></display_setup>");
}

std::shared_ptr<Setup> setupWithGauges(const quor::String& path, int count) {
    plugInPredefinedChannels();
    plugInChannels();
    plugInGraphics();
    plugInScreens();
    writeDocument(path, count);
    return readDisplaySetupXml(path).setup;
}

void exportGaugesAsXml(benchmark::State& state) {
    const quor::ScratchFile file("gauges");
    const std::shared_ptr<Setup> setup = setupWithGauges(file.path, int(state.range(0)));
    for (auto _ : state) benchmark::DoNotOptimize(writeDisplaySetupXml(*setup, file.path));
}

void importGaugesFromXml(benchmark::State& state) {
    const quor::ScratchFile file("gauges");
    // The argument is evaluated first, so the generated document has been read completely before
    // the export writes over it.
    writeDisplaySetupXml(*setupWithGauges(file.path, int(state.range(0))), file.path);
    for (auto _ : state) benchmark::DoNotOptimize(readDisplaySetupXml(file.path));
}

} // namespace

BENCHMARK(exportGaugesAsXml)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK(importGaugesFromXml)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
