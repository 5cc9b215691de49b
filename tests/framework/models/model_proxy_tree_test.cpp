/*
 * Checks a proxy that shows a tree as a flat list, with the rows below a node present while it and
 * all nodes above it are expanded. Whether a node is expanded is stored in the tree's own items,
 * so a reset or a second proxy finds it again. The fixed tests follow a small tree through
 * expanding, inserting and removing, and compare rows and signals. The last test makes thousands
 * of random edits and checks the proxy against a walk through the tree.
 */
#include "framework/models/model_proxy_tree.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "framework/models/model_events.h"
#include "framework/models/model_outline.h"
#include "framework/models/tree_model.h"

using namespace quor;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The second value in initializers such as {"C", true} is isExpanded. isCategory reaches the proxy
// as a flag.
struct Item {
    String name;
    bool isExpanded = false;
    bool isCategory = false;
};
struct ItemTraits : FieldTraitsColumns<Item> {
    ItemTraits() {
        Column& column = columns.emplace_back();
        column.textGetter = [](const Item& item) { return item.name; };
        column.flagsGetter = [](const Item& item) {
            return ModelFlag::ReadOnlyCell | (item.isCategory ? ModelFlag::Category : 0);
        };
    }
};

/// Remembers which rows are expanded.
class Tree : public TTreeModel<Item, ItemTraits> {
  public:
    bool isExpanded(const ModelIndex& index) const override {
        // The null index stands for the root, which counts as expanded, so the top rows are shown.
        // It has to be tested before rowAt() is asked for an item.
        return index.isNull() || rowAt(index).isExpanded;
    }
    void setExpanded(const ModelIndex& index, bool expanded) override { rowAt(index).isExpanded = expanded; }
};
using Node = Tree::Node;

/// The tree is "A(a1(x) a2) B".
class ModelProxyTreeTest : public testing::Test {
  protected:
    ModelProxyTreeTest() {
        a->appendChild({"a1"})->appendChild({"x"});
        a->appendChild({"a2"});
        tree.appendNode({"B"});
        proxy.setSourceModel(&tree);
    }

    Tree tree;
    // Initialized before the body of the constructor runs, so "A" comes before "B" and can be
    // given children there. It needs the tree, which must stay declared above it.
    Node* const a = tree.appendNode({"A"});
    ModelProxyTree proxy;
};

std::string rows(const ModelProxyTree& proxy) {
    std::string texts;
    for (int row = 0; row < proxy.rowCount(); ++row) {
        texts += (row ? " " : "") + proxy.getText(proxy.index(row, 0)).toUtf8();
    }
    return texts;
}

} // namespace

TEST_F(ModelProxyTreeTest, ShowsWhatIsExpanded) {
    EXPECT_EQ(rows(proxy), "A B");
    // A row below a collapsed one has no place in the list and maps to a null index.
    EXPECT_TRUE(proxy.mapFromDelegate(tree.indexOfNode(a->child(0))).isNull());

    ModelEvents events(proxy);
    EXPECT_TRUE(proxy.setRowExpanded({0, 0}, true));
    EXPECT_THAT(events.take(), ElementsAre("changed"));
    // Returns false and stays silent where nothing changes: here the row is already expanded, and
    // row 9 below doesn't exist.
    EXPECT_FALSE(proxy.setRowExpanded({0, 0}, true));
    EXPECT_FALSE(proxy.setRowExpanded({3, 0}, true)); // B has nothing below it
    EXPECT_FALSE(proxy.setRowExpanded({9, 0}, true));
    EXPECT_THAT(events.take(), IsEmpty());
    EXPECT_EQ(rows(proxy), "A a1 a2 B");

    proxy.toggleExpanded({1, 0});
    EXPECT_EQ(rows(proxy), "A a1 x a2 B");
    EXPECT_TRUE(proxy.isShownExpanded({1, 0}));
    // "x" is two levels below "A". Once "A" is a category it no longer counts, and the depth falls
    // to 1.
    EXPECT_EQ(proxy.depth({2, 0}), 2);
    a->value.isCategory = true;
    EXPECT_EQ(proxy.depth({2, 0}), 1);
    // Collapsing "A" leaves "a1" marked as expanded, so "x" is back as soon as "A" is opened
    // again.
    proxy.toggleExpanded({0, 0});
    EXPECT_EQ(rows(proxy), "A B");
    proxy.toggleExpanded({0, 0});
    EXPECT_EQ(rows(proxy), "A a1 x a2 B");
}

TEST_F(ModelProxyTreeTest, ExpandsEverythingAtOnce) {
    ModelEvents events(proxy);
    proxy.expandAll(true);
    EXPECT_EQ(rows(proxy), "A a1 x a2 B");
    EXPECT_THAT(events.take(), ElementsAre("changed"));
    proxy.expandAll(false);
    EXPECT_EQ(rows(proxy), "A B");
    // Nested rows are collapsed as well, not just hidden below "A".
    EXPECT_FALSE(a->child(0)->value.isExpanded);

    // Expands "A" and "a1", the two rows above "x".
    proxy.ensureVisible(tree.indexOfNode(a->child(0)->child(0)));
    EXPECT_EQ(rows(proxy), "A a1 x a2 B");
}

TEST_F(ModelProxyTreeTest, FindsExpandedRowsAgainAfterAReset) {
    proxy.expandAll(true);
    tree.beginRebuild();
    tree.endRebuild();
    EXPECT_EQ(rows(proxy), "A a1 x a2 B");
    ModelProxyTree second;
    second.setSourceModel(&tree);
    EXPECT_EQ(rows(second), "A a1 x a2 B");
    second.setSourceModel(nullptr);
    EXPECT_EQ(second.rowCount(), 0);
}

TEST_F(ModelProxyTreeTest, TellsWhichOfItsRowsComeAndGo) {
    proxy.setRowExpanded({0, 0}, true);
    ModelEvents events(proxy);
    // The first child of "A", which is in row 0, so it gets row 1. The signal names no parent, as
    // the proxy's rows form a flat list.
    tree.insertNode(a, 0, new Node({"a0"}));
    EXPECT_THAT(events.take(), ElementsAre("inserted : 1-1"));
    tree.insertNode(tree.root(), 0, new Node({"0"}));
    EXPECT_THAT(events.take(), ElementsAre("inserted : 0-0"));
    EXPECT_EQ(rows(proxy), "0 A a0 a1 a2 B");

    // "C" and "c1" arrive expanded, so one insertion brings three rows. They follow "a0" in row 2
    // and become rows 3 to 5.
    const RCPtr<Node> subtree(new Node({"C", true}));
    subtree->appendChild({"c1", true})->appendChild({"c2"});
    tree.insertNode(a, 1, subtree);
    EXPECT_THAT(events.take(), ElementsAre("inserted : 3-5"));
    EXPECT_EQ(rows(proxy), "0 A a0 C c1 c2 a1 a2 B");

    tree.removeNode(a);
    // "A" in row 1 goes together with the six rows shown below it.
    EXPECT_THAT(events.take(), ElementsAre("removed : 1-7"));
    EXPECT_EQ(rows(proxy), "0 B");
}

TEST_F(ModelProxyTreeTest, OnlyMentionsAChangeBelowACollapsedRow) {
    proxy.expandAll(true);
    // "a1" stays expanded below the collapsed "A", which is why "x" shows up at the end of this
    // test.
    proxy.setRowExpanded({0, 0}, false);
    ModelEvents events(proxy);
    tree.insertNode(a, 0, new Node({"a0"}));
    // No row comes or goes in the list, so a plain "changed" is all that is announced.
    EXPECT_THAT(events.take(), ElementsAre("changed"));
    tree.removeNode(a->child(2));
    EXPECT_THAT(events.take(), ElementsAre("changed"));
    proxy.setRowExpanded({0, 0}, true);
    EXPECT_EQ(rows(proxy), "A a0 a1 x B");
}

// Applies each announced change to a plain list, which then has to match the rows of the proxy.
TEST_F(ModelProxyTreeTest, MatchesAPlainWalkAfterEveryEdit) {
    std::mt19937 random(3);
    std::vector<std::string> mirror;
    const auto readAll = [&] {
        mirror.clear();
        for (int row = 0; row < proxy.rowCount(); ++row) mirror.push_back(proxy.getText({row, 0}).toUtf8());
    };
    // Reads the new texts during the signal, so the proxy must already contain the rows it
    // announces. Going upwards from the first row puts each at its final place.
    proxy.rowsInserted.connect([&](const ModelIndex&, int first, int last) {
        for (int row = first; row <= last; ++row) {
            mirror.insert(mirror.begin() + row, proxy.getText({row, 0}).toUtf8());
        }
    });
    proxy.rowsRemoved.connect([&](const ModelIndex&, int first, int last) {
        // The last row is included in the signal, but erase() stops before its end, hence the 1.
        mirror.erase(mirror.begin() + first, mirror.begin() + last + 1);
    });
    readAll();

    for (int step = 0; step < 3000; ++step) {
        // Collected anew for each step, because the step before may have added or removed nodes.
        std::vector<Node*> nodes;
        for (Node* node = tree.root(); node; node = node->next()) nodes.push_back(node);
        Node* const node = nodes[random() % nodes.size()];
        const int action = int(random() % 5);
        if (action < 2) {
            const RCPtr<Node> added(new Node({std::to_string(step), random() % 2 == 0}));
            if (random() % 2) added->appendChild({"below " + std::to_string(step)});
            // One more than the number of children, so that a node can also go behind the last
            // one.
            tree.insertNode(node, int(random() % (node->childCount() + 1)), added);
        } else if (action == 2 && nodes.size() > 20) {
            tree.removeNode(node);
        } else if (proxy.rowCount() > 0) {
            proxy.toggleExpanded({int(random() % proxy.rowCount()), 0});
            // Expanding and collapsing announce just "changed" without any rows, so the mirror has
            // to be read again.
            readAll();
        }

        std::vector<std::string> expected;
        const std::function<void(const Node&)> walk = [&](const Node& parent) {
            for (int row = 0; row < parent.childCount(); ++row) {
                const Node& child = *parent.child(row);
                expected.push_back(child.value.name.toUtf8());
                const ModelIndex shown = proxy.mapFromDelegate(tree.indexOfNode(&child));
                // The node was just added to the expected list, so its row is the last position
                // there.
                ASSERT_EQ(shown.row(), int(expected.size()) - 1);
                ASSERT_EQ(tree.nodeOf(proxy.mapToDelegate(shown)), &child);
                // Goes down just where the proxy shows the row as expanded, as the rows below a
                // collapsed one aren't in the list.
                if (proxy.isShownExpanded(shown)) walk(child);
            }
        };
        walk(*tree.root());
        // A failed ASSERT in the lambda leaves just the lambda. This check ends the test itself.
        ASSERT_FALSE(HasFatalFailure());
        ASSERT_EQ(mirror, expected) << "after step " << step;
    }
}
