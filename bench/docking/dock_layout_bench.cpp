// Run it on a display: xvfb-run -a build-release/bin/docking_bench
//
// Measures laying out tool windows after the main window is resized, and for comparison, as many panes of the
// toolkit's manager. With a thousand, both mostly wait for the toolkit, which looks for each window that it
// moves.

#include <stdexcept>

#include <benchmark/benchmark.h>
#include <wx/aui/framemanager.h>
#include <wx/frame.h>

#include "docking/docked_window.h"
#include "docking/main_dock_panel.h"
#include "widgets/windows/app.h"

namespace {

wxFrame* openFrame() {
    static const bool isStarted = [] {
        static int argumentCount = 0;
        wxApp::SetInstance(new qwx::App);
        return wxEntryStart(argumentCount, static_cast<char**>(nullptr));
    }();
    if (!isStarted) throw std::runtime_error("There is no display");
    auto* frame = new wxFrame(nullptr, wxID_ANY, wxString(), wxDefaultPosition, {1600, 1000});
    frame->Show();
    return frame;
}

/// Another width at each step.
int widthAt(int step) {
    return 1200 + step % 2 * 300;
}

void layOutDockedWindows(benchmark::State& state) {
    auto* const frame = openFrame();
    auto* const panel = new MainDockPanel(frame);
    quor::RefCountedGuardedPtr<DockedWindow> last;
    {
        const DockLayoutGuard guard(*panel);
        for (int i = 0; i < state.range(0); ++i) {
            const quor::RefCountedGuardedPtr<DockedWindow> next =
                new DockedWindow(new wxPanel(frame), "Tool");
            panel->add(next, i % 2 ? DockRight : DockBottom, last.get());
            last = next;
        }
    }
    int step = 0;
    for (auto _ : state) {
        panel->SetSize(widthAt(++step), 900);
        panel->applyLayout();
    }
    state.SetComplexityN(state.range(0));
    delete frame;
}

void layOutPanes(benchmark::State& state) {
    auto* const frame = openFrame();
    wxAuiManager manager(frame);
    for (int i = 0; i < state.range(0); ++i) {
        manager.AddPane(new wxPanel(frame), wxAuiPaneInfo().Left().Layer(i % 8).Position(i / 8));
    }
    int step = 0;
    for (auto _ : state) {
        frame->SetClientSize(widthAt(++step), 900);
        manager.Update();
    }
    state.SetComplexityN(state.range(0));
    manager.UnInit();
    delete frame;
}

BENCHMARK(layOutDockedWindows)
    ->RangeMultiplier(10)
    ->Range(10, 1000)
    ->Complexity()
    ->Unit(benchmark::kMicrosecond);
BENCHMARK(layOutPanes)->RangeMultiplier(10)->Range(10, 1000)->Complexity()->Unit(benchmark::kMicrosecond);

} // namespace
