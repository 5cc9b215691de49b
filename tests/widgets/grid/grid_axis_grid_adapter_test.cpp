/*
 * Checks that a grid and the grids serving as its column and row titles stay in step. Scrolling
 * and sizes go both ways: a change on either side must reach the other, but a header only moves
 * the grid along its own axis. Headers made by addGridHeader() also take their titles from the
 * grid's model, while a header grid the caller has filled keeps its own.
 */
#include "widgets/grid/grid_axis_grid_adapter.h"

#include <gmock/gmock.h>

#include "framework/models/standard_item_model.h"
#include "support/window_test.h"
#include "widgets/grid/model_grid.h"
#include "widgets/windows/panel.h"

namespace {

/// A grid with six columns of 300 pixels and 100 rows. Its headers are grids, too.
class GridHeaders : public WindowTest {
  protected:
    quor::StandardItemModel model;
    qwx::ModelGrid* const grid = new qwx::ModelGrid(frame);

    // The cells take 1800 by 2400 pixels, which leaves room to scroll in both directions.
    void SetUp() override {
        model.setHeaders({"Gear", "Speed", "Power", "Torque", "Time", "Lap"});
        for (int row = 0; row < 100; ++row) model.append(quor::RCPtr(new quor::StandardModelItem("4")));
        grid->setResizeMargin(1);
        grid->setRowHeight(24);
        grid->setModel(&model);
        for (int column = 0; column < 6; ++column) grid->setColumnWidth(column, 300);
    }
    wxPoint origin() const { return grid->viewOriginPixels(); }
};

TEST_F(GridHeaders, ScrollAndSizeWithTheirGrid) {
    auto& columns = qwx::addGridHeader(*grid, wxHORIZONTAL);
    auto& rows = qwx::addGridHeader(*grid, wxVERTICAL);
    settle();
    EXPECT_EQ(columns.headerGrid().cellText(0, 2), "Power");
    EXPECT_EQ(rows.headerGrid().rowCount(), 100);
    // The cells begin to the right of the 120 pixels for row titles and below the 24 pixels for
    // column titles.
    EXPECT_EQ(grid->dataAreaRect().GetTopLeft(), wxPoint(120, 24));

    grid->scrollToPixels({320, 480});
    EXPECT_EQ(columns.headerGrid().viewOriginPixels(), wxPoint(320, 0));
    EXPECT_EQ(rows.headerGrid().viewOriginPixels(), wxPoint(0, 480));
    EXPECT_EQ(origin(), wxPoint(320, 480));
    keepPicture(*frame, "grid_axis_grid_adapter");
    // Only x follows the column titles, and y stays at 480. The row titles below do the reverse
    // and leave x at 640.
    columns.headerGrid().scrollToPixels({640, 0});
    EXPECT_EQ(origin(), wxPoint(640, 480));
    rows.headerGrid().scrollToPixels({0, 240});
    EXPECT_EQ(origin(), wxPoint(640, 240));

    columns.headerGrid().setColumnWidth(1, 150);
    EXPECT_EQ(grid->columnWidth(1), 150);
    grid->setColumnWidth(1, 200);
    EXPECT_EQ(columns.headerGrid().columnWidth(1), 200);
    grid->setRowHeight(30);
    EXPECT_EQ(rows.headerGrid().rowAxis().itemSize(7), 30);
    columns.headerGrid().setRowSize(0, 50);
    EXPECT_EQ(grid->dataAreaRect().y, 50) << "Higher titles leave less room";
}

TEST_F(GridHeaders, FollowTheModel) {
    auto& header = qwx::addGridHeader(*grid, wxHORIZONTAL);
    quor::StandardItemModel other;
    other.setHeaders({"Name", "Unit"});
    grid->setModel(&other);
    EXPECT_EQ(header.count(), 2);
    EXPECT_EQ(header.headerGrid().cellText(0, 1), "Unit");

    auto* const filled = new qwx::ModelGrid(grid);
    filled->setModel(&model);
    // This header grid has the six titles of its own model, so it mustn't shrink to two when the
    // grid gets the other model.
    auto* const own = new qwx::GridAxisGridAdapter(*grid, *filled, wxHORIZONTAL);
    grid->setColumnHeader(own);
    grid->setModel(&other);
    EXPECT_EQ(own->count(), 6) << "The grid leaves the caller's titles alone";
    // The other model is destroyed before the grid, so it is detached first.
    grid->setModel(nullptr);
}

} // namespace
