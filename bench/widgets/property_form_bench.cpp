/*
 * Times how long a form takes to show an object with many text properties, and how long the
 * toolkit takes for bare labels and text boxes alone. Both forms fill the shared window and yield
 * inside the loop, so work that waits for the event loop is counted.
 */
#include "widgets/properties/property_form.h"

#include <wx/scrolwin.h>
#include <wx/sizer.h>
#include <wx/stattext.h>
#include <wx/textctrl.h>

#include <benchmark/benchmark.h>

#include "bench_window.h"
#include "widgets/properties/string_policies.h"

namespace {

/// Measures how a form is updated when another gauge of the same type is selected.
void rebuildForm(benchmark::State& state) {
    // The vector has its full size before accessors are made from its elements, so no growth can
    // move them.
    std::vector<quor::String> values(state.range(0), "text");
    quor::PropertyModel model;
    for (std::size_t index = 0; index < values.size(); ++index) {
        const quor::String name = quor::toString(static_cast<int>(index));
        model.addProperty(quor::makeAccessorProperty(
            quor::variableAccessor(values[index]),
            std::make_shared<const quor::PropertyDescription>(name, name), quor::StringPropertyPolicy()));
    }
    auto* const form = new qwx::PropertyForm(&benchWindow());
    form->SetSize(benchWindow().GetClientSize());
    for (auto _ : state) {
        form->setObject(&model);
        wxYield(); // the form is updated when nothing else is waiting
    }
    form->Destroy();
    state.SetComplexityN(state.range(0));
}
BENCHMARK(rebuildForm)->Arg(100)->Arg(200)->Arg(400)->Unit(benchmark::kMillisecond)->Complexity();

/// For comparison: the same labels and boxes without properties.
void rebuildBareControls(benchmark::State& state) {
    auto* const form = new wxScrolledWindow(&benchWindow());
    form->SetSize(benchWindow().GetClientSize());
    form->SetScrollRate(0, 20);
    auto* const table = new wxFlexGridSizer(2, 5, 5);
    // Columns count from 0, so the boxes take the spare width.
    table->AddGrowableCol(1);
    form->SetSizer(table);
    for (auto _ : state) {
        // Holds back painting until Thaw(), while all controls are replaced.
        form->Freeze();
        // With true the sizer deletes the windows too; otherwise the old controls would stay in
        // the form.
        table->Clear(true);
        for (int row = 0; row < state.range(0); ++row) {
            table->Add(new wxStaticText(form, wxID_ANY, quor::toString(row)));
            table->Add(new wxTextCtrl(form, wxID_ANY, L"text"), 0, wxEXPAND);
        }
        form->FitInside();
        form->Layout();
        form->Thaw();
        wxYield();
    }
    form->Destroy();
}
// Comparable with the smallest run of rebuildForm.
BENCHMARK(rebuildBareControls)->Arg(100)->Unit(benchmark::kMillisecond);

} // namespace
