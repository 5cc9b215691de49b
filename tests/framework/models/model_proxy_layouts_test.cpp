/*
 * Checks four proxies that arrange the cells of their source differently: one adds an empty row at
 * the end, one breaks a single column into lines, one shows headers as cells, and one lists chosen
 * rows of a tree. Each test sets a source, compares texts and mapped indexes, and for three of the
 * proxies also the signals that a change sets off.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/models/model_events.h"
#include "framework/models/model_outline.h"
#include "framework/models/model_proxy_back_inserter.h"
#include "framework/models/model_proxy_header.h"
#include "framework/models/model_proxy_index_list.h"
#include "framework/models/model_proxy_reflow.h"
#include "framework/models/random_access_model.h"
#include "framework/models/standard_item_model.h"
#include "framework/models/tree_model.h"

using namespace quor;
using testing::ElementsAre;

namespace {

// Lets column 0 be written. The setter returns true to report that the value was taken.
struct EditableTraits : StandardFieldTraits<String> {
    EditableTraits() {
        columns[0].roleSetters[ValueRole::Value] = [](String& text, const Variant& value) {
            text = value.toString();
            return true;
        };
    }
};

} // namespace

TEST(ModelProxyBackInserter, AppendsWhatIsWrittenIntoTheLastRow) {
    DequeModel<String, EditableTraits> texts;
    ModelProxyBackInserter proxy;
    EXPECT_EQ(proxy.rowCount(), 0);
    proxy.setSourceModel(&texts);
    // The source is empty, so the extra row is row 0. Without a source there was none.
    EXPECT_EQ(proxy.extraRowIndex(), ModelIndex(0, 0));
    EXPECT_EQ(proxy.getFlags({0, 0}), 7);
    EXPECT_FALSE(proxy.setValue({0, 0}, ValueRole::Value, "no rows can be made"));

    // Supplies the row that the source appends when somebody writes into the extra one. Without
    // it, setValue() has just failed.
    texts.newRow = [] { return String(); };
    ModelEvents events(proxy);
    EXPECT_TRUE(proxy.setValue({0, 0}, ValueRole::Value, "a"));
    EXPECT_THAT(events.take(), ElementsAre("inserted : 0-0", "changed", "changed 0/0"));
    // The written row and a new extra row below it.
    EXPECT_EQ(proxy.rowCount(), 2);
    EXPECT_EQ(proxy.getText({0, 0}), "a");
    proxy.setEnabled(false);
    EXPECT_EQ(proxy.rowCount(), 1);
    EXPECT_TRUE(proxy.extraRowIndex().isNull());
}

TEST(ModelProxyReflow, LaysRowsOutInLines) {
    VectorModel<int> numbers;
    numbers.rows() = {0, 1, 2, 3, 4, 5, 6};
    ModelProxyReflow proxy;
    proxy.setSourceModel(&numbers);
    ModelEvents events(proxy);
    proxy.setColumns(3);
    // The same number again changes nothing, so one event is expected for both calls.
    proxy.setColumns(3);
    EXPECT_THAT(events.take(), ElementsAre("changed"));
    // Zero columns are refused, and the three columns from before stay in force.
    EXPECT_THROW(proxy.setColumns(0), Exception);
    EXPECT_EQ(outline(proxy), "0 3 6");
    EXPECT_EQ(proxy.getText({1, 2}), "5");
    EXPECT_EQ(proxy.getFlags({2, 1}), 0);
    EXPECT_EQ(proxy.mapFromDelegate({5, 2}), ModelIndex(1, 2));
    // Six numbers fill exactly two lines, so the third disappears.
    numbers.eraseRow(6);
    EXPECT_EQ(proxy.rowCount(), 2);
}

TEST(ModelProxyHeader, ShowsHeadersAsCells) {
    StandardItemModel table;
    table.setHeaders({"A", "B"});
    // The horizontal proxy has one row with a cell for each column, the vertical one has one
    // column with a cell for each row.
    ModelProxyHeader titles(wxHORIZONTAL), rowTitles(wxVERTICAL);
    titles.setSourceModel(&table);
    rowTitles.setSourceModel(&table);
    // Columns have titles even without rows, and even through another proxy.
    ModelProxyBackInserter between;
    between.setSourceModel(&table);
    titles.setSourceModel(&between);
    EXPECT_EQ(titles.rowCount(), 1);
    EXPECT_EQ(titles.columnCount(), 2);
    EXPECT_EQ(titles.getValue({0, 1}, ValueRole::Text).toString(), "B");
    EXPECT_EQ(titles.getFlags({0, 1}), 5);

    ModelEvents events(rowTitles);
    table.append(new StandardModelItem("x"));
    EXPECT_THAT(events.take(), ElementsAre("changed", "changed"));
    EXPECT_EQ(rowTitles.rowCount(), 1);
    EXPECT_EQ(rowTitles.columnCount(), 1);
}

TEST(ModelProxyIndexList, ShowsChosenRowsOfATree) {
    TTreeModel<String, StandardFieldTraits<String>> tree;
    tree.appendNode("a")->appendChild("b");
    tree.appendNode("c");
    const ModelIndex b = tree.index(0, 0, tree.index(0, 0));
    ModelProxyIndexList list;
    list.setSource(&tree);
    // The position in this list is the row in the proxy. A nested row such as "b" thus becomes a
    // plain row 1, and "a", which isn't listed, maps to a null index.
    list.entries = {ModelIndex(1, 0), b};
    EXPECT_EQ(outline(list), "c b");
    EXPECT_EQ(list.mapFromDelegate(b), ModelIndex(1, 0));
    EXPECT_TRUE(list.mapFromDelegate(ModelIndex(0, 0)).isNull());
    EXPECT_TRUE(list.isValid({1, 0}));
    list.setSource(nullptr);
    EXPECT_EQ(list.rowCount(), 0);
}
