/*
 * Checks that a sorting proxy puts rows in the right order and keeps it through changes of the
 * source. The order is read either as texts or as the list of source rows behind the proxy's rows,
 * which also tells equal cells apart. Further tests cover the signals, sort policies supplied from
 * outside, and the saved state. The last one makes random edits and compares the proxy with a
 * sorted copy after each.
 */
#include "framework/models/model_proxy_sort.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <numeric>
#include <random>

#include "framework/models/model_events.h"
#include "framework/models/model_outline.h"
#include "framework/models/random_access_model.h"
#include "framework/models/settings_properties.h"

using namespace quor;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

// For each proxy row, the source row it shows: (2, 0, 1, 3) means that source row 2 comes first.
std::vector<int> sourceRows(const ModelProxySort& proxy) {
    std::vector<int> rows;
    for (int row = 0; row < proxy.rowCount(); ++row) rows.push_back(proxy.mapToDelegate({row, 0}).row());
    return rows;
}

/// A row with a text and a number, each in its own column.
struct Pair {
    String text;
    int number = 0;
};
// Column 0 has just a text and column 1 just a sort key, so the tests sort once by text and once
// by number.
struct PairTraits : FieldTraitsColumns<Pair> {
    PairTraits() {
        columns.resize(2);
        columns[0].textGetter = [](const Pair& pair) { return pair.text; };
        columns[1].roleGetters[ValueRole::SortKey] = [](const Pair& pair) { return Variant(pair.number); };
    }
};

} // namespace

TEST(ModelProxySort, KeepsTheOrderOfEqualCells) {
    VectorModel<Pair, PairTraits> model;
    model.rows() = {{"b", 2}, {"a", 10}, {"C", 2}, {"A", 9}};
    ModelProxySort proxy;
    proxy.setSourceModel(&model);
    EXPECT_THAT(sourceRows(proxy), ElementsAre(0, 1, 2, 3));
    // Case doesn't count: "a" and "A" in rows 1 and 3 are equal and keep their order, even when
    // descending.
    proxy.setSort(0, ModelSortMode::Descending);
    EXPECT_THAT(sourceRows(proxy), ElementsAre(2, 0, 1, 3));
    // Sorting starts from the order shown before, not from the source. Rows 2 and 0 both hold the
    // number 2 and stay as they were, then come 9 and 10.
    proxy.setSort(1, ModelSortMode::Ascending);
    EXPECT_THAT(sourceRows(proxy), ElementsAre(2, 0, 3, 1));
    proxy.setSort(0, ModelSortMode::Ascending);
    EXPECT_THAT(sourceRows(proxy), ElementsAre(3, 1, 0, 2));
    // Switching sorting off forgets the earlier orders. Sorted again from the source, the equal
    // rows 1 and 3 are back in source order, where they had just been 3 and 1.
    proxy.setSorted(false);
    proxy.setSorted(true);
    EXPECT_THAT(sourceRows(proxy), ElementsAre(1, 3, 0, 2));
}

TEST(ModelProxySort, SortsNumbersAsNumbers) {
    VectorModel<unsigned> numbers;
    numbers.rows() = {10, 9, 100};
    ModelProxySort proxy;
    proxy.setSourceModel(&numbers);
    proxy.setSorted(true);
    // Compared as texts, "100" would come before "9".
    EXPECT_EQ(outline(proxy), "9 10 100");
}

TEST(ModelProxySort, AnnouncesOneRebuildForEachChange) {
    DequeModel<String> texts;
    texts.assign({"b", "a"});
    ModelProxySort proxy;
    proxy.setSourceModel(&texts);
    ModelEvents events(proxy);
    texts.removeRow(1);
    // Unsorted, the proxy passes the removal on with its row. Once sorted, it reports a new layout
    // instead.
    EXPECT_THAT(events.take(), ElementsAre("removed : 1-1"));
    proxy.setSorted(true);
    events.take();
    texts.append("A");
    EXPECT_THAT(events.take(), ElementsAre("rebuilt", "changed", "changed"));
    // Written past the model, which therefore has to be told. "b" was shown second, but "0"
    // belongs before "A".
    texts.rows()[0] = "0";
    texts.notifyChangedSelection(ModelSelection(ModelIndex(0, 0)));
    EXPECT_THAT(events.take(), ElementsAre("changed")); // for all rows, since this one has changed its place
    EXPECT_EQ(outline(proxy), "0 A");
}

TEST(ModelProxySort, LetsModelsBringTheirOwnOrder) {
    DequeModel<String> texts;
    texts.assign({"ccc", "a", "bb"});
    const auto lengthOf = [](const Model& source, int row) { return source.getText({row, 0}).length(); };
    const auto isShorter = [&](const Model& source, int left, int right) {
        return lengthOf(source, left) < lengthOf(source, right);
    };
    // The policies are handed over by address and declared before the proxy, so they outlive it.
    const ModelSortPolicyGenericFixed byLength(isShorter);
    // The second function serves the descending order. It compares row numbers, so the last source
    // row comes first: "bb a ccc". The fixed policy above gives the same order in both directions.
    const ModelSortPolicyGeneric byLengthOrLast(
        [&](const Model& source, int, int left, int right) { return isShorter(source, left, right); },
        [](const Model&, int, int left, int right) { return left > right; });

    ModelProxySort proxy;
    proxy.setSourceModel(&texts);
    const struct {
        const ModelSortPolicy& policy;
        ModelSortMode mode;
        const char* expected;
    } orders[] = {
        {byLength, ModelSortMode::Ascending, "a bb ccc"},
        {byLength, ModelSortMode::Descending, "a bb ccc"},
        {byLengthOrLast, ModelSortMode::Ascending, "a bb ccc"},
        {byLengthOrLast, ModelSortMode::Descending, "bb a ccc"},
        {byLengthOrLast, ModelSortMode::None, "ccc a bb"},
    };
    for (const auto& order : orders) {
        proxy.setSortPolicy(&order.policy);
        proxy.setSort(0, order.mode);
        EXPECT_EQ(outline(proxy), order.expected);
    }
}

TEST(ModelProxySort, RemembersItsColumnAndDirection) {
    ModelProxySort sorted, fresh;
    // There is no source here, so column and direction are kept without one.
    sorted.setSort(3, ModelSortMode::Descending);
    const Variant state = sorted.stateSetting("key")->getValue();
    EXPECT_THAT(state.toString().toUtf8(), HasSubstr(R"(<sorting col="3" mode="Descending")"));

    ModelEvents events(fresh);
    const auto setting = fresh.stateSetting("key");
    setting->setValue(state);
    // Restoring the same state twice must not announce a second change.
    setting->setValue(state);
    EXPECT_EQ(fresh.sortColumn(), 3);
    EXPECT_EQ(fresh.sortMode(), ModelSortMode::Descending);
    EXPECT_THAT(events.take(), ElementsAre("changed"));
    // Text that can't be read leaves the sorting as it is, whereas readable XML with an unknown
    // mode switches it to None.
    setting->setValue("no XML");
    EXPECT_EQ(fresh.sortColumn(), 3);
    setting->setValue(R"(<sorting mode="Sideways"/>)");
    EXPECT_EQ(fresh.sortMode(), ModelSortMode::None);
}

// Whatever was done to the source, the rows must be in the order of a plain stable sort.
TEST(ModelProxySort, MatchesAPlainSortAfterEveryEdit) {
    VectorModel<Pair, PairTraits> model;
    ModelProxySort proxy;
    proxy.setSourceModel(&model);
    proxy.setSort(0, ModelSortMode::Ascending);
    // A fixed seed, so that a failure comes back at the same step.
    std::mt19937 random(1);
    for (int step = 0; step < 500; ++step) {
        const int count = model.rowCount();
        // Below the row count, so that it fits both inserting and erasing. An empty model gets row
        // 0 and an insertion.
        const int row = count ? int(random() % count) : 0;
        if (count == 0 || random() % 3 != 0) {
            // Four letters for up to 500 rows make many equal texts. The step number shows which
            // of them stands where.
            const Pair pair{String(std::string(1, char('a' + random() % 4))), step};
            model.insertRow(row, pair);
        } else {
            model.eraseRow(row);
        }
        std::vector<Pair> sorted = model.rows(); // their numbers are unique
        // Equal texts must stand in source order, even if a row was inserted above older ones.
        std::ranges::stable_sort(sorted, {}, &Pair::text);
        for (int each = 0; each < int(sorted.size()); ++each) {
            const ModelIndex index = proxy.mapToDelegate({each, 0});
            ASSERT_EQ(model.rowAt(index).number, sorted[each].number);
            ASSERT_EQ(proxy.mapFromDelegate(index).row(), each);
        }
    }
}
