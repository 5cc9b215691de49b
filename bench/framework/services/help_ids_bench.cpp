/*
 * Times two ways through the same help resources: filling a registry with their records, and
 * loading each into a wxXmlDocument. Both list and load the resources inside the timed loop, so
 * that cost is part of both results.
 */
#include "framework/services/help_ids.h"

#include <benchmark/benchmark.h>
#include <wx/mstream.h>
#include <wx/xml/xml.h>

#include "framework/base/resources.h"

// Compares reading all help texts at the program's start with the toolkit's reader, which only builds a tree.

namespace {

void readHelpTexts(benchmark::State& state) {
    for (auto _ : state) {
        // Made anew for each iteration, so records can't pile up from one to the next.
        quor::HelpIdRegistry registry;
        for (const auto name : quor::resourceNames("help/")) {
            registry.readXml(quor::loadResource(name).value());
        }
        benchmark::DoNotOptimize(registry.records().size());
    }
}

void readWithToolkit(benchmark::State& state) {
    for (auto _ : state) {
        for (const auto name : quor::resourceNames("help/")) {
            const auto text = quor::loadResource(name).value();
            // The stream reads straight from the text's memory, so the text has to outlive it.
            wxMemoryInputStream stream(text.data(), text.size());
            wxXmlDocument document;
            if (!document.Load(stream)) state.SkipWithError("The toolkit can't read the help texts");
        }
    }
}

BENCHMARK(readHelpTexts)->Unit(benchmark::kMillisecond);
BENCHMARK(readWithToolkit)->Unit(benchmark::kMillisecond);

} // namespace
