// Measures laying out and painting of tab bars with few and with many tabs. The time must not grow faster
// than the number of tabs.

#include <benchmark/benchmark.h>
#include <wx/dcmemory.h>

#include "bench_window.h"
#include "framework/base/string.h"
#include "widgets/graphics/text_metrics.h"
#include "widgets/tabs/tab_bar_layout.h"
#include "widgets/tabs/tab_bar_painter.h"

namespace {

const wxSize barSize(2560, 24); // as wide as a large screen

void layOutAndPaintTabs(benchmark::State& state) {
    const wxFrame& window = benchWindow();
    qwx::TabGroup group("Group");
    qwx::TabBarLayout layout(group, [](qwx::TabItem& tab) {
        if (!tab.text.empty()) return; // texts are measured once
        tab.text = tab.info.label;
        tab.textWidth = qwx::MeasureDc().GetTextExtent(tab.text).x;
    });
    for (int index = 0; index < state.range(0); ++index) {
        auto tab = std::make_unique<qwx::TabItem>();
        tab->info.label = quor::String("Page %0").arg(index);
        group.tabs.push_back(std::move(tab));
    }
    wxBitmap bitmap(barSize);
    wxMemoryDC dc(bitmap);
    qwx::TabBarPainter painter;
    for (auto _ : state) {
        layout.resize(barSize, barSize.y);
        painter.paint(dc, window, layout, group.tabs.front().get());
    }
}
BENCHMARK(layOutAndPaintTabs)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

} // namespace
