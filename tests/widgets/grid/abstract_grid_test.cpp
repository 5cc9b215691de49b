#include "widgets/grid/abstract_grid.h"

#include <wx/textctrl.h>

#include "support/window_test.h"
#include "widgets/core/panel.h"

namespace {

/// Says "row:column" in each cell, and remembers what it was asked for.
class TestGrid : public qwx::AbstractGrid {
  public:
    explicit TestGrid(wxWindow* parent) : AbstractGrid(parent, wxVSCROLL | wxHSCROLL) {}

    mutable std::vector<qwx::GridCell> asked;

    quor::String cellText(int row, int column) const override {
        asked.push_back({row, column});
        return quor::String("%0:%1").arg(row).arg(column);
    }
    void setSelection(const quor::ModelSelection& selection) override {
        selected = selection;
        invalidate();
    }
    bool isSelected(int row, int column) const override { return selected.contains({row, column}); }
    int cellState(int row, int column) const override {
        return AbstractGrid::cellState(row, column) |
               (isSelected(row, column) ? qwx::CellState::Selected : 0);
    }
    void onCellMouseDown(const qwx::GridCellHit& hit) override {
        AbstractGrid::onCellMouseDown(hit);
        setSelection(quor::ModelSelection({hit.row, hit.column}));
    }
    void editCurrentCell(bool focus) override {
        editCell(selected.first().row(), selected.first().column(), focus);
    }
    wxWindow* createEditor(int row, int column) override {
        auto* text = new wxTextCtrl(&viewport(), wxID_ANY, cellText(row, column));
        return text;
    }
};

class AbstractGrids : public WindowTest {
  protected:
    TestGrid* const grid = new TestGrid(frame);

    void SetUp() override {
        grid->setRowHeight(20);
        grid->setResizeMargin(1);
        grid->setColumnCount(5);
        grid->setRowCount(100'000);
        settle();
    }
};

TEST_F(AbstractGrids, AsksOnlyForCellsThatComeIntoView) {
    EXPECT_EQ(grid->asked.size(), 30 * 5u);
    const struct {
        int firstRow, lastRow; // that are asked for
        int line;              // to which the grid scrolls
    } cases[] = {{30, 30, 1}, {31, 34, 5}, {3, 4, 3}, {90'000, 90'029, 90'000}};
    for (const auto& entry : cases) {
        grid->asked.clear();
        grid->Scroll(0, entry.line);
        settle();
        ASSERT_EQ(grid->asked.size(), 5u * (entry.lastRow - entry.firstRow + 1)) << entry.line;
        EXPECT_EQ(grid->asked.front(), (qwx::GridCell{entry.firstRow, 0}));
        EXPECT_EQ(grid->asked.back(), (qwx::GridCell{entry.lastRow, 4}));
    }
}

} // namespace
