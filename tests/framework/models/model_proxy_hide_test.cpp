/*
 * Checks a proxy that leaves out the rows for which a function returns true. The fixture hides the
 * odd ones of the numbers 0 to 4, so proxy rows 0, 1 and 2 stand for source rows 0, 2 and 4. The
 * tests cover the mapping between both, the moment at which a new function takes effect, the
 * signals that reach a listener, and a tree as the source.
 */
#include "framework/models/model_proxy_hide.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/models/model_events.h"
#include "framework/models/model_outline.h"
#include "framework/models/tree_model.h"

using namespace quor;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Goes by the value and not by the row number, so a row can appear or vanish when its number
// changes.
bool isOdd(Model* model, int row) {
    return model->getValue(model->index(row, 0), ValueRole::SortKey).toInt() % 2 != 0;
}

class ModelProxyHideTest : public testing::Test {
  protected:
    ModelProxyHideTest() {
        numbers.rows() = {0, 1, 2, 3, 4};
        // Set before the source, because a function set later leaves the rows as they are until
        // they are rebuilt or dropped.
        proxy.setHideFunction(isOdd);
        proxy.setSourceModel(&numbers);
    }

    VectorModel<int> numbers;
    ModelProxyHide proxy;
};

} // namespace

TEST_F(ModelProxyHideTest, MapsBothWays) {
    EXPECT_EQ(outline(proxy), "0 2 4");
    EXPECT_EQ(proxy.mapToDelegate({2, 0}), ModelIndex(4, 0));
    EXPECT_EQ(proxy.mapFromDelegate({4, 0}), ModelIndex(2, 0));
    // Negative rows pass through unchanged, while a row past the end, such as 5 of 3, becomes -1.
    EXPECT_EQ(proxy.mapToDelegate({-1, 0}), ModelIndex(-1, 0));
    EXPECT_EQ(proxy.sourceRowOf(5), -1);
    EXPECT_EQ(proxy.proxyRowOf(-2), -2);
    // A hidden row has no index. An index with row -1 would select the whole column.
    EXPECT_TRUE(proxy.mapFromDelegate({3, 0}).isNull());
    // Source rows 0 to 4 shrink to proxy rows 0 to 2, as 1 and 3 have no counterpart.
    const ModelSelection all({0, 0}, {4, 0}, nullptr);
    EXPECT_EQ(proxy.mapSelectionFromRoot(all), ModelSelection({0, 0}, {2, 0}, nullptr));
    EXPECT_TRUE(proxy.mapSelectionToRoot(ModelSelection(ModelIndex(7, 0))).isEmpty());
}

TEST_F(ModelProxyHideTest, DropsHiddenRowsWithoutShowingOthers) {
    ModelEvents events(proxy);
    // Hides source rows 0 and 1. Of the shown rows 0, 2 and 4, this concerns just the first.
    proxy.setHideFunction([](Model*, int row) { return row < 2; });
    proxy.dropHiddenRows();
    EXPECT_EQ(outline(proxy), "2 4") << "row 3 isn't hidden any more, but stays out";
    EXPECT_THAT(events.take(), IsEmpty());
}

TEST_F(ModelProxyHideTest, RebuildsWhenItIsToldTo) {
    ModelEvents events(proxy);
    proxy.setHideFunction([](Model*, int row) { return row > 0; });
    EXPECT_EQ(proxy.rowCount(), 3);
    EXPECT_THAT(events.take(), IsEmpty());
    proxy.rebuildRows();
    // The second call finds the same rows, so one "changed" is expected for both.
    proxy.rebuildRows();
    EXPECT_EQ(outline(proxy), "0");
    EXPECT_THAT(events.take(), ElementsAre("changed"));
    proxy.setEnabled(false);
    EXPECT_EQ(outline(proxy), "0 1 2 3 4");
}

TEST_F(ModelProxyHideTest, FollowsItsSource) {
    ModelEvents events(proxy);
    numbers.append(6);
    EXPECT_EQ(outline(proxy), "0 2 4 6");
    EXPECT_THAT(events.take(), ElementsAre("rebuild", "changed", "rebuilt", "changed", "changed"));

    // An even number makes the hidden row visible. The rows change first, then the cell is
    // announced at its place in the proxy.
    numbers.rows()[1] = 8;
    numbers.notifyChangedSelection(ModelSelection(ModelIndex(1, 0)));
    EXPECT_EQ(outline(proxy), "0 8 2 4 6");
    EXPECT_THAT(events.take(), ElementsAre("changed", "changed 1/0"));
    // Source row 3 still holds an odd number and stays hidden, so nobody needs to hear of it.
    numbers.notifyChangedSelection(ModelSelection(ModelIndex(3, 0)));
    EXPECT_THAT(events.take(), IsEmpty());

    proxy.setEnabled(false);
    // Throws away what switching the proxy off has announced.
    events.take();
    numbers.removeRow(1);
    EXPECT_THAT(events.take(), ElementsAre("removed : 1-1"));
    proxy.setSourceModel(nullptr);
    EXPECT_EQ(proxy.rowCount(), 0);
}

TEST(ModelProxyHide, LeavesWhatIsBelowTheRowsToTheSource) {
    TTreeModel<String, StandardFieldTraits<String>> tree;
    tree.appendNode("a")->appendChild("hidden");
    auto* const b = tree.appendNode("b");
    b->appendChild("c")->appendChild("d");
    ModelProxyHide proxy;
    // Asked about top rows, for which it builds an index without a parent. What is below "a"
    // disappears along with it.
    proxy.setHideFunction([](Model* model, int row) { return model->getText(model->index(row, 0)) == "a"; });
    proxy.setSourceModel(&tree);
    EXPECT_EQ(outline(proxy), "b(c(d))");

    const ModelIndex c = proxy.index(0, 0, proxy.index(0, 0));
    EXPECT_EQ(proxy.parent(c), proxy.index(0, 0));
    EXPECT_EQ(proxy.mapFromDelegate(proxy.mapToDelegate(c)), c);

    ModelEvents events(proxy);
    tree.insertNode(b, 0, new TTreeModelValueNode<String>("e"));
    // The parent is given as the proxy's row 0, although "b" is row 1 in the source.
    EXPECT_THAT(events.take(), ElementsAre("inserted 0: 0-0"));
    tree.insertNode(tree.root()->child(0), 0, new TTreeModelValueNode<String>("f"));
    EXPECT_THAT(events.take(), IsEmpty());
}
