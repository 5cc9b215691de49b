/*
 * Checks how a set of selected cells is filled, searched, thinned out and kept as text. An index
 * is a row, a column and an optional parent node, and -1 leaves a number open, so (2, -1) covers
 * all of row 2. The set also keeps a range, from an anchor to a current index, which can be set
 * apart from the entries. Entries are mostly compared in order, since the order of selecting is
 * part of the result.
 */
#include "framework/models/model_selection.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <random>

#include "framework/models/random_access_model.h"
#include "framework/models/tree_model.h"

using namespace quor;
using testing::ElementsAre;

namespace {

std::vector<ModelIndex> entries(const ModelSelection& selection) {
    return {selection.begin(), selection.end()};
}

} // namespace

TEST(ModelIndex, NeedsItsModelToLeaveARowWithANode) {
    ModelIndex flat(1, 2);
    flat.setRow(5);
    EXPECT_EQ(flat, ModelIndex(5, 2));
    // A node ties the index to a place in a model, so setRow throws and must leave the row at 1.
    // Equal numbers under different nodes are different indexes.
    ModelIndex nested(1, 2, new ModelPrivate);
    EXPECT_THROW(nested.setRow(5), Exception);
    EXPECT_EQ(nested.row(), 1);
    EXPECT_NE(nested, ModelIndex(1, 2, new ModelPrivate));
    EXPECT_NE(nested, ModelIndex(1, 2));
}

TEST(ModelSelection, KeepsNothingTwice) {
    ModelSelection selection;
    EXPECT_FALSE(selection.add({}));
    // This entry covers (2, 3), so adding that cell changes nothing. Removing it fails as well,
    // because remove wants an equal entry and not one that covers it. In contains, an open number
    // may also be on the asking side.
    EXPECT_TRUE(selection.add({2, -1}));
    EXPECT_FALSE(selection.add({2, 3}));
    EXPECT_FALSE(selection.remove({2, 3}));
    EXPECT_TRUE(selection.contains({-1, 3}));
    selection.toggle({4, 4});
    selection.toggle({4, 4});
    EXPECT_EQ(selection.count(), 1);
    EXPECT_TRUE(selection.indexAt(-1).isNull());
    EXPECT_TRUE(selection.indexAt(1).isNull());
}

TEST(ModelSelection, FillsRanges) {
    // Corners may come in any order: (1, 4) and (3, 2) span 3 rows and 3 columns, so 9 cells from
    // (1, 2) to (3, 4), while anchor and current stay as given. For the empty range the last entry
    // is asked for as indexAt(-1), which gives a null index.
    const struct {
        ModelIndex anchor;
        ModelIndex current;
        int count;
        ModelIndex first;
        ModelIndex last;
    } ranges[] = {
        {{1, 4}, {3, 2}, 9, {1, 2}, {3, 4}},
        {{-1, 5}, {-1, 2}, 4, {-1, 2}, {-1, 5}},
        {{7, -1}, {5, -1}, 3, {5, -1}, {7, -1}},
        {{}, {}, 0, {}, {}},
    };
    for (const auto& range : ranges) {
        const ModelSelection selection(range.anchor, range.current, nullptr);
        EXPECT_EQ(selection.count(), range.count);
        EXPECT_EQ(selection.first(), range.first);
        EXPECT_EQ(selection.indexAt(range.count - 1), range.last);
        EXPECT_EQ(selection.anchor(), range.anchor);
        EXPECT_EQ(selection.current(), range.current);
    }
}

TEST(ModelSelection, WidensToRowsAndListsThem) {
    ModelSelection selection;
    for (const ModelIndex& index :
         {ModelIndex(3, 2), ModelIndex(3, 3), ModelIndex(1, 0), ModelIndex(-1, 4)}) {
        selection.select(index);
    }
    EXPECT_THAT(selection.rows(), ElementsAre(1, 3));
    EXPECT_THAT(selection.rowsInOrder(), ElementsAre(3, 1));
    // The column entry (-1, 4) has no row and is dropped. (3, 2) and (3, 3) become two equal
    // entries, and both stay.
    selection.setWholeRows();
    EXPECT_THAT(entries(selection), ElementsAre(ModelIndex(3, -1), ModelIndex(3, -1), ModelIndex(1, -1)));
}

TEST(ModelSelection, DropsWhatCannotBeSelected) {
    struct Traits : StandardFieldTraits<int> {
        Traits() {
            // Each number serves as its own flags: 7 can be selected, 6 cannot. Of rows 0 to 5,
            // row 1 goes for its flags and rows 3 to 5 go because the model ends at row 2.
            columns[0].flagsGetter = [](int flags) { return flags; };
        }
    };
    VectorModel<int, Traits> model;
    model.rows() = {7, 6, 7};
    ModelSelection selection(ModelIndex(0, 0), ModelIndex(5, 0), nullptr);
    EXPECT_TRUE(selection.removeUnselectable(model));
    EXPECT_THAT(entries(selection), ElementsAre(ModelIndex(0, 0), ModelIndex(2, 0)));
    EXPECT_EQ(selection.current(), ModelIndex(0, 0)) << "The end of the range has gone";
    EXPECT_FALSE(selection.removeUnselectable(model));
}

// Large selections use a table for searching. It has to give the same results as a plain search.
TEST(ModelSelection, LargeOnesAnswerAsSmallOnes) {
    const RCPtr<ModelPrivate> nodes[] = {nullptr, new ModelPrivate, new ModelPrivate};
    std::mt19937 random(5);
    const auto randomIndex = [&] {
        const auto number = [&](int count) { return int(random() % count) - 1; };
        return ModelIndex(number(12), number(8), nodes[random() % 3]);
    };
    const auto covers = [](int entry, int wanted) { return entry == wanted || entry == -1 || wanted == -1; };

    ModelSelection selection;
    std::vector<ModelIndex> plain;
    for (int step = 0; step < 5000; ++step) {
        const ModelIndex index = randomIndex();
        const bool isCovered = std::ranges::any_of(plain, [&](const ModelIndex& entry) {
            return entry.node() == index.node() && covers(entry.row(), index.row()) &&
                   covers(entry.column(), index.column());
        });
        ASSERT_EQ(selection.contains(index), isCovered);
        // An index can be covered without being an entry itself. Then find reaches the end of the
        // list and remove has to fail.
        if (isCovered) {
            const auto found = std::ranges::find(plain, index);
            ASSERT_EQ(selection.remove(index), found != plain.end());
            if (found != plain.end()) plain.erase(found);
        } else if (index.isValid() && selection.add(index)) {
            plain.push_back(index);
        }
    }
    EXPECT_EQ(entries(selection), plain);
}

TEST(ModelSelection, SelectsAHundredThousandRowsAtOnce) {
    // Comparing each new row with all earlier ones would take about 5 billion steps here, so
    // filling a range must avoid that search.
    const ModelSelection selection(ModelIndex(0, -1), ModelIndex(99999, -1), nullptr);
    EXPECT_EQ(selection.count(), 100000);
    EXPECT_TRUE(selection.contains({99999, 3}));
}

TEST(ModelSelection, IsKeptAsJson) {
    TTreeModel<String, StandardFieldTraits<String>> tree;
    tree.appendNode("a");
    auto* const b = tree.appendNode("b");
    b->appendChild("c");
    b->appendChild("d")->appendChild("e");
    const ModelIndex d = tree.index(1, 0, tree.index(1, 0));
    const ModelIndex e = tree.index(0, 0, d);

    ModelSelection selection;
    EXPECT_EQ(selection.toJson(tree), "{}");
    selection.add(ModelIndex(0, -1));
    EXPECT_EQ(selection.toJson(tree), R"({"indices":[[[0,-1]]]})");
    selection.select(e);
    // This sets anchor and current without selecting what lies between them, so the two entries
    // stay as they are.
    selection.setRange(d, e);
    const std::string text = selection.toJson(tree);
    EXPECT_EQ(text,
              R"({"range":[[[1,0],[1,0]],[[1,0],[1,0],[0,0]]],"indices":[[[0,-1]],[[1,0],[1,0],[0,0]]]})");

    ModelSelection read;
    EXPECT_TRUE(read.fromJson(text, &tree).ok);
    EXPECT_EQ(read, selection);
    EXPECT_EQ(read.anchor(), d);
    EXPECT_EQ(read.current(), e);
    // The paths to d and e now lead nowhere. Reading still succeeds and leaves out what it cannot
    // find.
    tree.removeNode(tree.nodeOf(d));
    EXPECT_TRUE(read.fromJson(text, &tree).ok);
    EXPECT_THAT(entries(read), ElementsAre(ModelIndex(0, -1)));

    // An empty selection with a range is still empty when it is read.
    selection = {};
    // A range alone selects its cells when it is read, so the text must also tell that there are
    // no entries.
    selection.setRange({0, 0}, {1, 0});
    EXPECT_TRUE(read.fromJson(selection.toJson(tree), &tree).ok);
    EXPECT_TRUE(read.isEmpty());
}

TEST(ModelSelection, ReadsShorterTexts) {
    // Two bare numbers in brackets are one index, as in [5,2], and a single row leaves the column
    // open. A range fills the selection unless there are indices, whichever comes first, and
    // unknown keys are skipped with all they contain.
    const struct {
        const char* text;
        std::vector<ModelIndex> expected;
    } texts[] = {
        {"{}", {}},
        {"[[[1,0]],[[2,0]]]", {{1, 0}, {2, 0}}},
        {"[[4],[5,2],6]", {{4, -1}, {5, 2}, {6, -1}}},
        {R"({"range":[[2,0],[3,0]]})", {{2, 0}, {3, 0}}},
        {R"({"other":{"range":[]},"indices":[[3,1]],"range":[[2,0],[5,0]]})", {{3, 1}}},
    };
    for (const auto& [text, expected] : texts) {
        ModelSelection selection(ModelIndex(9, 9));
        EXPECT_TRUE(selection.fromJson(text, nullptr).ok) << text;
        EXPECT_EQ(entries(selection), expected) << text;
    }
}

TEST(ModelSelection, IsEmptyAfterABadText) {
    // Some of these are proper JSON with the wrong content. The last range would have about 4 *
    // 10^18 cells, far more than an int can count. The entry held before is lost in each case.
    for (const char* text : {"", "[[1,0]", "5", R"({"range":[[1,0]]})", R"({"indices":7})", R"([["x",0]])",
                             "[[1,2,3]]", R"({"range":[[0,0],[2000000000,2000000000]]})"}) {
        ModelSelection selection(ModelIndex(1, 1));
        const ModelSelectionParseResult result = selection.fromJson(text, nullptr);
        EXPECT_FALSE(result.ok) << text;
        EXPECT_FALSE(result.message.empty()) << text;
        EXPECT_TRUE(selection.isEmpty()) << text;
        EXPECT_FALSE(selection.hasRange()) << text;
    }
}
