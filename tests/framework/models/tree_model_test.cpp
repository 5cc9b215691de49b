/*
 * Tests a tree of texts: its events, its walk order, its indexes, and moving and erasing nodes.
 * The fixture gives each test its own small tree, in which nodes are found by their text.
 * outline() writes a tree as one line with children in parentheses, so that a whole structure can
 * be compared at once.
 */
#include "framework/models/tree_model.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/models/model_events.h"
#include "framework/models/model_outline.h"

using namespace quor;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using Tree = TTreeModel<String, StandardFieldTraits<String>>;
using Node = Tree::Node;

/// The tree is "a(b c(d)) e".
struct SmallTree {
    // Runs after the member initializers, so "a" is already in the tree and "e" becomes the second
    // top-level node.
    SmallTree() {
        a->appendChild("b");
        a->appendChild("c")->appendChild("d");
        tree.appendNode("e");
    }
    // Returns an invalid index if no node has the text. The drop table uses this: its target ""
    // stands for no target.
    ModelIndex find(const char* text) const {
        for (ModelIndex index = tree.nextIndex({}); index.isValid(); index = tree.nextIndex(index)) {
            if (tree.getText(index) == text) return index;
        }
        return {};
    }
    ModelSelection select(std::initializer_list<const char*> texts) const {
        ModelSelection selection;
        for (const char* text : texts) selection.add(find(text));
        return selection;
    }

    Tree tree;
    // Has to be declared after the tree, because its initializer already appends to it.
    Node* const a = tree.appendNode("a");
};

class TreeModel : public testing::Test, protected SmallTree {};

} // namespace

TEST_F(TreeModel, AnnouncesParentsBeforeTheirChildren) {
    ModelEvents events(tree);
    // This reference keeps the node and its children alive after removeNode(), so that they can
    // still be examined below.
    const RCPtr<Node> node(new Node("x"));
    node->appendChild("y");
    node->appendChild("z")->appendChild("w");
    // Position 99 is beyond the end and becomes row 2. Each event gives the path of the parent,
    // then the rows: "2.1: 0-0" is w, below z, which is row 1 below x.
    tree.insertNode(tree.root(), 99, node);
    EXPECT_THAT(events.take(), ElementsAre("inserted : 2-2", "inserted 2: 0-1", "inserted 2.1: 0-0"));
    EXPECT_EQ(outline(tree), "a(b c(d)) e x(y z(w))");

    tree.appendNode("v", node->child(0));
    EXPECT_THAT(events.take(), ElementsAre("inserted 2.0: 0-0", "changed"));
    tree.removeNode(node.get());
    // The node is no longer in the tree, so the second call changes and announces nothing.
    tree.removeNode(node.get());
    EXPECT_THAT(events.take(), ElementsAre("removed : 2-2"));
    EXPECT_TRUE(tree.indexOfNode(node.get()).isNull());
    EXPECT_EQ(node->child(1)->value, "z");

    tree.clear();
    EXPECT_THAT(events.take(), ElementsAre("removed : 0-1", "changed"));
    EXPECT_EQ(tree.rowCount(), 0);
}

TEST_F(TreeModel, IsWalkedInBothDirections) {
    std::string forwards, backwards;
    // An invalid index starts the walk at the first node, and in the loop below at the last one.
    // Parents come before their children going forwards, and after them going backwards.
    for (ModelIndex index = tree.nextIndex({}); index.isValid(); index = tree.nextIndex(index)) {
        forwards += tree.getText(index).toUtf8();
        EXPECT_EQ(tree.indexOfNode(tree.nodeOf(index)), index);
        EXPECT_EQ(tree.index(index.row(), 0, tree.parent(index)), index);
    }
    for (ModelIndex index = tree.previousIndex({}); index.isValid(); index = tree.previousIndex(index)) {
        backwards += tree.getText(index).toUtf8();
    }
    EXPECT_EQ(forwards, "abcde");
    EXPECT_EQ(backwards, "edcba");

    std::string nodes;
    // Nodes can be walked without indexes too, in the same order, climbing from d back up to e.
    for (const Node* node = a; node; node = node->next()) nodes += node->value.toUtf8();
    EXPECT_EQ(nodes, "abcde");
}

TEST_F(TreeModel, TopLevelIndexesHaveNoNode) {
    // The node() of an index is the parent of the row it points to, so it is null at the top
    // level. nodeOf() gives the row's own node.
    EXPECT_EQ(find("a").node(), nullptr);
    EXPECT_EQ(find("b").node(), a);
    EXPECT_TRUE(tree.index(2, 0).isNull());
    EXPECT_TRUE(tree.index(0, 0, find("b")).isNull());
    EXPECT_FALSE(tree.isValid({}));
}

// "moved" lists the nodes that are expected to be selected afterwards. In the fourth case d is
// selected together with its parent c, so it travels inside c and is not moved by itself. The
// order of the tree counts, not that of the selection: b comes before c.
TEST_F(TreeModel, DropsNodesWhereTheUserLetsGo) {
    const struct {
        std::initializer_list<const char*> selected;
        ModelDrop where;
        const char* target;
        const char* expected;
        std::initializer_list<const char*> moved;
    } drops[] = {
        {{"e"}, ModelDrop::Before, "c", "a(b e c(d))", {"e"}},
        {{"e"}, ModelDrop::After, "d", "a(b c(d e))", {"e"}},
        {{"b"}, ModelDrop::Into, "e", "a(c(d)) e(b)", {"b"}},
        {{"d", "c", "b"}, ModelDrop::After, "e", "a e b c(d)", {"b", "c"}},
        {{"b"}, ModelDrop::After, "c", "a(c(d) b) e", {"b"}},
        {{"d"}, ModelDrop::Into, "", "a(b c) e d", {"d"}},
    };
    for (const auto& drop : drops) {
        SmallTree fresh;
        const auto moved =
            fresh.tree.dropSelection(drop.where, fresh.find(drop.target), fresh.select(drop.selected));
        EXPECT_EQ(outline(fresh.tree), drop.expected);
        // Looks the nodes up again in the changed tree, so the returned selection must hold their
        // new places.
        EXPECT_EQ(moved, fresh.select(drop.moved));
    }

    ModelEvents events(tree);
    // A node can't go below its own descendant or next to itself, and After needs a target. A
    // refused drop announces nothing.
    EXPECT_FALSE(tree.dropSelection(ModelDrop::Into, find("d"), select({"a"})));
    EXPECT_FALSE(tree.dropSelection(ModelDrop::Before, find("a"), select({"a"})));
    EXPECT_FALSE(tree.dropSelection(ModelDrop::After, {}, select({"a"})));
    EXPECT_THAT(events.take(), IsEmpty());
}

TEST_F(TreeModel, ErasesNodesWithAllBelowThem) {
    // d lies below c and goes away with it, so erasing the two must not count d twice.
    EXPECT_TRUE(tree.eraseSelection(select({"d", "c", "e"})));
    EXPECT_EQ(outline(tree), "a(b)");
    EXPECT_FALSE(tree.eraseSelection({}));
}

TEST_F(TreeModel, IndexesOutliveTheirNodes) {
    const ModelIndex d = find("d");
    tree.clear();
    EXPECT_EQ(tree.getText(d), "d"); // held by the index, outside of the tree
    // c, the parent of d, is no longer in the tree and so has no index to return.
    EXPECT_TRUE(tree.parent(d).isNull());
}
