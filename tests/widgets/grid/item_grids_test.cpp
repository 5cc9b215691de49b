/*
 * Checks two grids that arrange items themselves: one takes single items as its rows and can sort
 * them, the other flows the items of a model into as many columns as its width allows. The tests
 * of the second grid turn on the mapping between cell and item, which is row * columns + column
 * and changes with every new column count.
 */
#include <gmock/gmock.h>

#include "support/window_test.h"
#include "widgets/grid/reflow_grid.h"
#include "widgets/grid/standard_item_grid.h"

using testing::ElementsAre;

class ItemGrids : public WindowTest {};

TEST_F(ItemGrids, TellTheItemThatTheUserSees) {
    auto* const grid = new qwx::StandardItemGrid(frame);
    for (const char* text : {"b", "c", "a"}) grid->addItem(new quor::StandardModelItem(text));
    EXPECT_EQ(grid->cellText(0, 0), "b");
    grid->sorting().setSorted(true);
    // The items came as b, c, a, so sorting brings "a" from row 2 to row 0, and itemAt has to
    // follow the sorted order.
    EXPECT_EQ(grid->itemAt(0)->data(quor::ValueRole::Text).toString(), "a");
    EXPECT_FALSE(grid->itemAt(3));
    settle();
    EXPECT_EQ(grid->columnWidth(0), grid->dataAreaRect().width);
    grid->clear();
    EXPECT_EQ(grid->rowCount(), 0);
}

TEST_F(ItemGrids, SelectNothingBesideTheLastItem) {
    quor::StandardItemModel items;
    for (int count = 0; count < 5; ++count) items.append(new quor::StandardModelItem("x"));
    auto* const grid = new qwx::ReflowGrid(frame);
    grid->setSelectionMode(qwx::SelectionMode::Cells);
    grid->setModel(&items);
    frame->SetClientSize(350, 200);
    grid->SetFocus();
    settle();
    ASSERT_EQ(grid->columnCount(), 3);
    // Five items in three columns leave cell (1, 2) empty. Right from item 4, Down from item 2 and
    // End from item 2 must all stop at item 4 instead of that cell.
    for (const auto [key, before] : {std::pair(WXK_RIGHT, 4), {WXK_DOWN, 2}, {WXK_END, 2}}) {
        grid->setModelSelection(quor::ModelSelection(quor::ModelIndex(before, 0)));
        press(key);
        EXPECT_EQ(grid->modelSelection().rows(), std::vector{4});
    }
    // The model is a local variable and dies before the grid, which belongs to the frame.
    grid->setModel(nullptr);
}

TEST_F(ItemGrids, FlowIntoAsManyColumnsAsFit) {
    quor::StandardItemModel items;
    for (int count = 0; count < 10; ++count) items.append(new quor::StandardModelItem("x"));
    auto* const grid = new qwx::ReflowGrid(frame);
    grid->setModel(&items);
    const auto columnsAt = [&](int width) {
        grid->SetClientSize(width, 200);
        runPosted();
        return grid->columnCount();
    };
    EXPECT_EQ(columnsAt(250), 2);
    // With two columns, cell (3, 1) is item 3 * 2 + 1 = 7. With three columns the same item is at
    // 2 * 3 + 1, so row 2, column 1.
    grid->setSelection(quor::ModelSelection({3, 1}));
    EXPECT_EQ(columnsAt(350), 3);
    EXPECT_EQ(grid->rowCount(), 4);
    EXPECT_EQ(grid->selection().first(), quor::ModelIndex(2, 1)) << "Item 7 is still selected";
    EXPECT_EQ(columnsAt(99), 1);
    // A cell width of zero must still give one column.
    grid->setCellWidth(0);
    EXPECT_EQ(columnsAt(500), 1);
    grid->setModel(nullptr);
}
