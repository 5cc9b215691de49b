/*
 * Clicks, drags and presses keys on a tree grid and compares the texts of its visible rows, read
 * top to bottom, with the expected order. The fixture fills a small tree, hands it to the grid and
 * fixes the row height, so that a row number can be turned into a pixel position. The drag tests
 * reuse that fixture and attach a drag and drop helper to the same grid.
 */
#include "widgets/grid/tree_grid.h"

#include <gmock/gmock.h>

#include "framework/models/model_proxy_sort.h"
#include "framework/models/tree_model.h"
#include "support/window_test.h"
#include "widgets/grid/model_grid_drag_drop.h"
#include "widgets/windows/panel.h"

using quor::ModelIndex;
using testing::ElementsAre;

namespace {

using Tree = quor::TTreeModel<quor::String, quor::StandardFieldTraits<quor::String>>;

/// A tree grid with A(a1(x y) a2) B. Its rows are 20 pixels high.
class TreeGrids : public WindowTest {
  protected:
    Tree tree;
    qwx::TreeGridAuto* const grid = new qwx::TreeGridAuto(frame);

    void SetUp() override {
        auto* const a = tree.appendNode("A");
        auto* const a1 = tree.appendNode("a1", a);
        tree.appendNode("x", a1);
        tree.appendNode("y", a1);
        tree.appendNode("a2", a);
        tree.appendNode("B");
        grid->setModel(&tree);
        grid->setRowHeight(20);
        settle();
    }
    // The tree is a member of this class and dies before the base class with the frame and its
    // grid, so the grid must let go of it first.
    void TearDown() override { grid->setModel(nullptr); }

    std::vector<std::string> rows() const {
        std::vector<std::string> texts;
        for (int row = 0; row < grid->rowCount(); ++row) texts.push_back(grid->cellText(row, 0).toUtf8());
        return texts;
    }
    /// Returns the left edge of the texts at the top level.
    int textStart() const { return grid->cellRect(0, 0).x; }
    // Aims left of the row's text by half the indent of the top level, which meets the button at
    // each depth, and at the middle of the row: row 1 gives y = 30. This holds only while the grid
    // is not scrolled.
    void clickExpander(int row) {
        click(grid->viewport(), {grid->cellRect(row, 0).x - textStart() / 2, row * 20 + 10});
    }
};

TEST_F(TreeGrids, ExpandRowsByButtonDoubleClickAndArrows) {
    std::vector<bool> told;
    grid->expandedChanged.connect(grid, [&](const ModelIndex&, bool expanded) { told.push_back(expanded); });
    EXPECT_THAT(rows(), ElementsAre("A", "B"));
    clickExpander(0);
    EXPECT_THAT(rows(), ElementsAre("A", "a1", "a2", "B"));
    clickExpander(1);
    EXPECT_THAT(rows(), ElementsAre("A", "a1", "x", "y", "a2", "B"));
    // x lies two levels below A, so its text begins 20 pixels further right.
    EXPECT_EQ(grid->cellRect(2, 0).x, textStart() + 20);
    // Row 5 is B, which has no children: the click changes nothing and adds nothing to told.
    clickExpander(5);
    // y = 30 lies in row 1, so this closes a1 and leaves it as the row that the arrow keys act on.
    doubleClick(grid->viewport(), {200, 30});
    EXPECT_THAT(rows(), ElementsAre("A", "a1", "a2", "B"));
    press(WXK_RIGHT);
    EXPECT_EQ(grid->rowCount(), 6);
    press(WXK_LEFT);
    EXPECT_EQ(grid->rowCount(), 4);
    EXPECT_THAT(told, ElementsAre(true, true, false, true, false));
}

TEST_F(TreeGrids, ShowRowsWhereverTheyAre) {
    const ModelIndex y = tree.indexOfNode(tree.root()->child(0)->child(0)->child(1));
    // Both A and a1 are still closed, so showing y has to open each of its ancestors.
    grid->ensureSourceIndexVisible(y);
    EXPECT_THAT(rows(), ElementsAre("A", "a1", "x", "y", "a2", "B"));
    grid->setModelSelection(quor::ModelSelection(y));
    EXPECT_THAT(grid->selection().rows(), ElementsAre(3));
    grid->setAllExpanded(false);
    EXPECT_THAT(rows(), ElementsAre("A", "B"));
    grid->setAllExpanded(true);
    EXPECT_EQ(grid->rowCount(), 6);
    EXPECT_TRUE(grid->isSourceExpanded(tree.parent(y)));
    // The Source methods take an index of the tree, while isExpanded takes a visible row, where a1
    // is row 1.
    grid->setSourceExpanded(tree.parent(y), false);
    EXPECT_FALSE(grid->isExpanded({1, 0}));
}

TEST_F(TreeGrids, ExpandRowsBehindAnotherProxy) {
    std::vector<int> told;
    grid->expandedChanged.connect(grid, [&](const ModelIndex& index, bool) { told.push_back(index.row()); });
    quor::ModelProxySort sorted;
    grid->setTopModel(&sorted);
    // The descending order also applies to children, which then stand above their parent.
    sorted.setSort(0, quor::ModelSortMode::Descending);
    EXPECT_THAT(rows(), ElementsAre("B", "A"));
    clickExpander(1);
    EXPECT_THAT(rows(), ElementsAre("B", "a2", "a1", "A"));
    EXPECT_TRUE(grid->isExpanded({3, 0}));
    // The index is that of the topmost model after the change: A was clicked at row 1 but has
    // moved to row 3.
    EXPECT_THAT(told, ElementsAre(3));
    // The proxy is local, so it is taken out before it goes out of scope. A stays open without it.
    grid->setTopModel(nullptr);
    EXPECT_THAT(rows(), ElementsAre("A", "a1", "a2", "B"));
}

TEST_F(TreeGrids, ShowAsManyChildrenAsFit) {
    auto* const b = tree.root()->child(1);
    for (int count = 0; count < 100; ++count) tree.appendNode("b", b);
    frame->SetClientSize(300, 100);
    settle();
    // At most five rows of 20 pixels fit into 100, far fewer than the 100 children, so B has to
    // move to the top.
    grid->setExpanded({1, 0}, true);
    EXPECT_EQ(grid->visibleRowRange().first, 1) << "No more children fit below";
}

/// Drags rows of the grid. The target is a row and a share of its height.
class ModelGridDragDrops : public TreeGrids {
  protected:
    qwx::ModelGridDragDrop dragDrop{*grid};
    int x = 100;

    // Leaves the button down, so that a test can still cancel. A height near 0 aims between rows
    // and 0.5 aims onto one: row 2 with 0.5 ends at y = 50.
    void holdRow(int from, int to, double height) {
        x += 40; // two presses at the same place would be a double click
        const wxPoint end(x, int((to + height) * 20));
        holdMouse(grid->viewport(), {x, from * 20 + 10}, end);
        for (const int nudge : {1, 2, 3}) { // the toolkit combines moves while it is busy
            settle();
            moveMouse(grid->viewport(), end + wxPoint(nudge, 0));
        }
    }
    void dragRow(int from, int to, double height) {
        holdRow(from, to, height);
        releaseMouse();
    }
};

TEST_F(ModelGridDragDrops, MoveRowsBetweenAndOntoOthers) {
    dragDrop.usesRootModel = true;
    grid->setAllExpanded(true);
    dragRow(5, 0, 0.2);
    EXPECT_THAT(rows(), ElementsAre("B", "A", "a1", "x", "y", "a2"));
    EXPECT_THAT(grid->selection().rows(), ElementsAre(0));
    dragRow(0, 2, 0.5);
    EXPECT_THAT(rows(), ElementsAre("A", "a1", "x", "y", "B", "a2")) << "B is now a child of a1";
    dragRow(0, 2, 0.5);
    EXPECT_EQ(rows().front(), "A") << "No row moves into itself";

    holdRow(5, 0, 0.2);
    press(WXK_ESCAPE);
    // The release after Escape must not drop the row either.
    releaseMouse();
    EXPECT_EQ(rows().back(), "a2") << "Escape cancels";
}

} // namespace
