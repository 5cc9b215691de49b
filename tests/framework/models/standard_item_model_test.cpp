/*
 * Checks the item model's headers, its values by row and column, and the comparison of two rows.
 * Where events matter, a ModelEvents recorder is attached just before the calls under test, so
 * that take() returns what those calls announced, in order.
 */
#include "framework/models/standard_item_model.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/models/model_events.h"

using namespace quor;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The row is itself an item and carries the flag, while its two cells are built without it. The
// values test needs this difference to show whose flags count.
RCPtr<StandardModelItem> rowOfTwo(const char* first, const char* second) {
    const RCPtr<StandardModelItem> row(new StandardModelItem(ModelFlag::ReadOnlyCell));
    row->appendCell(new StandardModelItem(first));
    row->appendCell(new StandardModelItem(second));
    return row;
}

} // namespace

TEST(StandardItemModel, HasAColumnForEachHeader) {
    StandardItemModel model;
    EXPECT_EQ(model.columnCount(), 1);
    EXPECT_EQ(model.getHeaderText(0), "");
    ModelEvents events(model);
    model.setHeaders({"A", "B", "C"});
    EXPECT_THAT(events.take(), ElementsAre("changed"));
    EXPECT_EQ(model.columnCount(), 3);
    EXPECT_EQ(model.getHeaderText(2), "C");
    EXPECT_EQ(model.getHeaderText(3), "");
    EXPECT_TRUE(model.getValue(ModelIndex(-1, 0), ValueRole::Text).isNull());
}

TEST(StandardItemModel, KeepsValuesInRowsAndCells) {
    StandardItemModel model;
    model.setHeaders({"A", "B", "C"});
    model.append(new StandardModelItem("alone"));
    model.append(rowOfTwo("x", "y"));
    model.rows()[1]->cellAt(1)->columnSpan = 2;

    // An item without cells stands for column 0 of its row. A column without an item, such as 1/2,
    // reads as empty text and refuses a write.
    const char* const texts[2][3] = {{"alone", "", ""}, {"x", "y", ""}};
    const bool writable[2][3] = {{true, false, false}, {true, true, false}};
    ModelEvents events(model);
    for (int row = 0; row < 2; ++row) {
        for (int column = 0; column < 3; ++column) {
            const ModelIndex index = model.index(row, column);
            EXPECT_EQ(model.getText(index), texts[row][column]);
            // The row decides: with ReadOnlyCell it is 5 instead of 7, even in column 2, which has
            // no cell. The flag does not stop setValue() in columns 0 and 1.
            EXPECT_EQ(model.getFlags(index), row == 0 ? 7 : 5);
            EXPECT_EQ(model.setValue(index, ValueRole::UserValue, 5), writable[row][column]);
            EXPECT_EQ(model.getValue(index, ValueRole::UserValue).isEmpty(), !writable[row][column]);
        }
    }
    // Three of the six writes found an item. The refused ones announce nothing.
    EXPECT_THAT(events.take(), ElementsAre("changed 0/0", "changed 1/0", "changed 1/1"));
    EXPECT_EQ(model.columnSpan(model.index(1, 1)), 2);
    EXPECT_EQ(model.columnSpan(model.index(1, 2)), 1);
}

TEST(StandardItemModel, ComparesTextsWithoutCase) {
    StandardItemModel model;
    for (const char* text : {"b", "A", "c"}) model.append(new StandardModelItem(text));
    EXPECT_GT(model.compare(model.index(0, 0), model.index(1, 0)), 0);
    EXPECT_LT(model.compare(model.index(0, 0), model.index(2, 0)), 0);
}
