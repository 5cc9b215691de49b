/*
 * Measures painting, scrolling and selecting in the program's grid, painting in the toolkit's grid
 * for comparison, and opening a dialog full of parser messages. Both grids show the same computed
 * texts, so a larger row count needs no memory for cells. The grid benchmarks create their grid in
 * the shared window before the timed loop and destroy it afterwards.
 */
#include <benchmark/benchmark.h>

#include <wx/grid.h>

#include "bench_window.h"
#include "widgets/dialogs/parser_messages_dialog.h"
#include "widgets/grid/model_grid.h"

namespace {

constexpr int columnCount = 6;

/// A table of any size that computes its texts.
class Table final : public quor::Model {
  public:
    explicit Table(int rows) : rows(rows) {}

    int rowCount(const quor::ModelIndex&) const override { return rows; }
    // The member hides the constant of the same name, so the constant needs the qualifier.
    int columnCount(const quor::ModelIndex&) const override { return ::columnCount; }
    quor::ModelIndex index(int row, int column, const quor::ModelIndex&) const override {
        return {row, column};
    }
    // Row 2, column 3 gives "Cell 5".
    quor::String getText(const quor::ModelIndex& index, quor::ValueRole) const override {
        return quor::String("Cell %0").arg(index.row() + index.column());
    }
    int getFlags(const quor::ModelIndex&) const override { return quor::ModelFlag::ReadOnlyCell; }

  private:
    const int rows;
};

/// The same table for the toolkit's grid.
class ToolkitTable final : public wxGridTableBase {
  public:
    explicit ToolkitTable(int rows) : model(rows) {}

    int GetNumberRows() override { return model.rowCount({}); }
    int GetNumberCols() override { return columnCount; }
    wxString GetValue(int row, int column) override {
        return model.getText({row, column}, quor::ValueRole::Text);
    }
    // The base class requires this method; the texts are computed, so there is nothing to store.
    void SetValue(int, int, const wxString&) override {}

  private:
    Table model;
};

// Fills the window and handles waiting events, so that the first layout and painting don't fall
// into the timed loop.
void show(wxWindow& grid) {
    grid.SetSize(benchWindow().GetClientSize());
    for (int pass = 0; pass < 20; ++pass) wxYield();
}

void paintPage(benchmark::State& state) {
    // The grid gets a pointer to this local table, so it must be destroyed before the function
    // returns.
    Table table(state.range(0));
    auto* const grid = new qwx::ModelGrid(&benchWindow());
    grid->setModel(&table);
    show(*grid);
    for (auto _ : state) {
        grid->invalidate();
        grid->Update();
    }
    grid->Destroy();
}

void paintPageOfToolkit(benchmark::State& state) {
    auto* const grid = new wxGrid(&benchWindow(), wxID_ANY);
    // With true the grid owns the table and deletes it, so this one is on the heap.
    grid->SetTable(new ToolkitTable(state.range(0)), true);
    grid->HideRowLabels();
    grid->HideColLabels();
    show(*grid);
    for (auto _ : state) {
        // Refresh() only marks the area; Update() has it painted within the iteration.
        grid->Refresh();
        grid->Update();
    }
    grid->Destroy();
}

void scrollByOneRow(benchmark::State& state) {
    Table table(state.range(0));
    auto* const grid = new qwx::ModelGrid(&benchWindow());
    grid->setModel(&table);
    show(*grid);
    for (auto _ : state) {
        // Switching between 0 and 1 makes each iteration move the view. Steady scrolling would
        // reach the last row and then measure nothing.
        grid->Scroll(0, grid->GetViewStart().y == 0 ? 1 : 0);
        grid->Update();
    }
    grid->Destroy();
}

void selectRows(benchmark::State& state) {
    Table table(state.range(0));
    auto* const grid = new qwx::ModelGrid(&benchWindow());
    grid->setModel(&table);
    grid->setSelectionMode(qwx::SelectionMode::Rows);
    const quor::ModelIndex first(0, 0);
    const quor::ModelIndex last(int(state.range(0)) - 1, 0);
    for (auto _ : state) {
        // Alternates between all rows and the first one, so each call changes the selection. With
        // 1,000 rows the range is 0 to 999.
        grid->setSelection(quor::ModelSelection(first, last, &table));
        grid->setSelection(quor::ModelSelection(first));
    }
    state.SetComplexityN(state.range(0));
    grid->Destroy();
}

void listParserMessages(benchmark::State& state) {
    const quor::parsers::Message message{
        quor::parsers::Code::SyntaxError, {"engine.a2l", 12, 5}, "Unexpected"};
    for (auto _ : state) {
        const auto messages = std::make_shared<qwx::ParserMessageModel>();
        qwx::ParserMessageReporter reporter(messages);
        for (int count = 0; count < state.range(0); ++count) reporter.report(message);
        // The dialog is local to the iteration, so closing it is timed along with filling and
        // showing it.
        qwx::ParserMessagesDialog dialog(&benchWindow(), messages);
        dialog.Show();
        dialog.Update();
    }
}

} // namespace

BENCHMARK(paintPage)->Arg(10)->Arg(1'000)->Arg(100'000)->Unit(benchmark::kMicrosecond);
BENCHMARK(paintPageOfToolkit)->Arg(10)->Arg(1'000)->Arg(100'000)->Unit(benchmark::kMicrosecond);
BENCHMARK(scrollByOneRow)->Arg(1'000)->Arg(100'000)->Unit(benchmark::kMicrosecond);
BENCHMARK(selectRows)->Arg(1'000)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMicrosecond)->Complexity();
BENCHMARK(listParserMessages)->Arg(100)->Arg(1'000)->Arg(10'000)->Unit(benchmark::kMillisecond);
