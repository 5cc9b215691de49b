// Laying out and painting tab bars with few and with many tabs: the time has to grow no faster than their
// number.

#include <benchmark/benchmark.h>
#include <wx/dcmemory.h>
#include <wx/frame.h>

#include "framework/base/string.h"
#include "widgets/core/app.h"
#include "widgets/core/tab_bar_layout.h"
#include "widgets/core/tab_bar_painter.h"
#include "widgets/graphics/text_metrics.h"

namespace {

/// The toolkit, which needs a display, and a window as wide as a large screen.
const wxFrame& window() {
    static const wxFrame* const frame = [] {
        wxApp::SetInstance(new qwx::App);
        wxInitialize();
        auto* created = new wxFrame(nullptr, wxID_ANY, {});
        created->SetClientSize(2560, 24);
        return created;
    }();
    return *frame;
}

void layOutAndPaintTabs(benchmark::State& state) {
    const auto size = window().GetClientSize();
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
    wxBitmap bitmap(size);
    wxMemoryDC dc(bitmap);
    qwx::TabBarPainter painter;
    for (auto _ : state) {
        layout.resize(size, size.y);
        painter.paint(dc, window(), layout, group.tabs.front().get());
    }
}
BENCHMARK(layOutAndPaintTabs)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);

} // namespace
