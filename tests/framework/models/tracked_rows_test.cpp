/*
 * Follows rows of a list and of a tree through insertions, removals and moves. track() returns a
 * selection that the model itself keeps up to date, so the tests change the model and then look
 * through the same pointer again. Rows that are removed leave the selection.
 */
#include <gmock/gmock.h>

#include "framework/models/random_access_model.h"
#include "framework/models/tree_model.h"

using quor::ModelIndex;
using quor::ModelSelection;
using quor::String;
using testing::ElementsAre;

namespace {

TEST(TrackedRows, StayTheSameWhileOthersComeAndGo) {
    quor::VectorModel<String> list;
    for (const char* text : {"a", "b", "c", "d", "e"}) list.append(text);
    const auto tracked = list.track(ModelSelection(ModelIndex(1, 0), ModelIndex(3, 0), &list)); // b, c, d
    // Row 5 is one past the last, which makes this a place for an insertion and not an existing
    // row.
    const auto place = list.track(ModelSelection(ModelIndex(5, 0)));
    std::vector<String> told;
    const auto texts = [&](const ModelSelection& selection) {
        std::vector<String> all;
        for (const ModelIndex& index : selection) all.push_back(list.rowAt(index));
        return all;
    };
    // Reads the tracked rows from inside the signal, which works only if they are updated before
    // the signal is sent.
    list.rowsInserted.connect([&] { told = texts(*tracked); });

    list.insertRow(0, "new");
    EXPECT_THAT(told, ElementsAre("b", "c", "d")) << "Whoever hears of a change finds them moved";
    list.eraseRow(3); // c
    // The list is now new, a, b, d, e. Row 2 is b, which moves above a and then, with moveRows(),
    // above "new".
    list.moveSelection(ModelSelection(ModelIndex(2, 0)), -1);
    EXPECT_THAT(texts(*tracked), ElementsAre("b", "d"));
    list.moveRows(ModelSelection(ModelIndex(1, 0)), -1);
    EXPECT_THAT(texts(*tracked), ElementsAre("b", "d"));
    EXPECT_EQ(list.rowAt(tracked->anchor()), "b");

    EXPECT_EQ(place->first().row(), list.rowCount()) << "Behind the last row there is room for another";
    // The place moved with the end of the list, from 5 to 6 and back to 5, so the appended row
    // lands on it.
    list.append("last");
    EXPECT_THAT(texts(*place), ElementsAre("last"));
    list.clear();
    EXPECT_TRUE(tracked->isEmpty());
}

TEST(TrackedRows, AreThoseBelowOneParent) {
    quor::TTreeModel<String, quor::StandardFieldTraits<String>> tree;
    auto* const top = tree.appendNode("top");
    tree.appendNode("a", top);
    tree.appendNode("b", top);
    const auto tracked = tree.track(ModelSelection(tree.index(1, 0, tree.indexOfNode(top))));
    // Both changes happen at the top level. The second one moves "top" from row 0 to row 1, while
    // b stays row 1 below it.
    tree.removeNode(tree.appendNode("other"));
    tree.insertNode(tree.root(), 0, new quor::TreeModelBase<String>::Node("first"));
    EXPECT_EQ(tree.rowAt(tracked->first()), "b");
    // Removing a moves b up to row 0, so the next removal of child 0 takes b itself.
    tree.removeNode(top->child(0));
    EXPECT_EQ(tree.rowAt(tracked->first()), "b");
    tree.removeNode(top->child(0));
    EXPECT_TRUE(tracked->isEmpty());
}

} // namespace
