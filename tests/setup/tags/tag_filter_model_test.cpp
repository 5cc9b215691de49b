/*
 * Feeds a TagFilterModel with the tag texts of screens and checks the rows it makes of them. The
 * rows are turned into text, so one comparison covers their order, counts and ticks. Two rows that
 * aren't tags, Untagged and Favourites, come first; the tags follow. Further tests carry tags from
 * one model to another and convert between ticks and a TagFilter.
 */
#include "setup/tags/tag_filter_model.h"

#include <gtest/gtest.h>

namespace {

/// Returns all rows with their counts, and an x if they are checked, such as "Rain 2 x".
std::vector<std::string> rowsOf(const TagFilterModel& model) {
    std::vector<std::string> rows;
    for (const auto& row : model.rows())
        rows.push_back(row->name.toUtf8() + " " + std::to_string(row->count) + (row->isChecked ? " x" : ""));
    return rows;
}

using Rows = std::vector<std::string>;

} // namespace

TEST(TagFilterModel, CountsScreensWhateverTheCaseOfTheirTags) {
    TagFilterModel model;
    model.countItem("beta;Alpha", false);
    model.countItem("alpha", false);
    // Empty parts are skipped, and the repeated beta counts this screen once, so beta reaches 2
    // together with the first screen.
    model.countItem(";ALPHA;;beta;beta;", true);
    EXPECT_EQ(rowsOf(model), (Rows{"Untagged 0", "Favourites 1", "ALPHA 1", "alpha 1", "Alpha 1", "beta 2"}));

    model.countItem("Alpha;alpha", false);
    model.countItem("", false);
    // A favourite without tags raises Favourites, but not Untagged.
    model.countItem("", true);
    model.countItem(";", false);
    EXPECT_EQ(rowsOf(model), (Rows{"Untagged 2", "Favourites 2", "ALPHA 1", "alpha 2", "Alpha 2", "beta 2"}));
    EXPECT_TRUE(model.findTag("Alpha"));
    EXPECT_FALSE(model.findTag("aLPHA"));
    EXPECT_FALSE(model.findTag("Untagged"));
}

TEST(TagFilterModel, KeepsTagsThatNoScreenHasAnyMore) {
    TagFilterModel library;
    library.countItem("Rain", false);
    TagFilterModel shown;
    shown.assignTagsFrom(library);
    // Favourites gets its tick from the default of the filter. Gone is on no screen, yet gets a
    // row so that its tick can be seen.
    shown.applyFilter({.enabled = true, .untagged = false, .tags = {"Rain", "Gone"}});
    EXPECT_EQ(rowsOf(shown), (Rows{"Untagged 0", "Favourites 0 x", "Gone 0 x", "Rain 1 x"}));

    TagFilterModel changed;
    changed.countItem("Race", true);
    // Counts are replaced, ticks stay: Rain drops to 0 but keeps its row.
    shown.assignTagsFrom(changed);
    EXPECT_EQ(rowsOf(shown), (Rows{"Untagged 0", "Favourites 1 x", "Gone 0 x", "Race 1", "Rain 0 x"}));
}

TEST(TagFilterModel, IsTickedIntoAFilter) {
    TagFilterModel model;
    const TagFilter filter{
        .enabled = true, .untagged = false, .mode = TagFilterMode::All, .tags = {"Rain", "rain"}};
    model.applyFilter(filter);
    EXPECT_EQ(model.readFilter(), filter);
    // 2 stands for a mixture, as Untagged has no tick here; 1 means that each row is ticked, 0
    // that none is.
    EXPECT_EQ(model.allCheckedState(), 2);

    EXPECT_TRUE(model.setValue({0, 0}, quor::ValueRole::CheckState, true));
    EXPECT_TRUE(model.readFilter().untagged);
    EXPECT_EQ(model.allCheckedState(), 1);

    model.setAllChecked(false);
    EXPECT_EQ(
        model.readFilter(),
        (TagFilter{.enabled = true, .untagged = false, .favourites = false, .mode = TagFilterMode::All}));
    EXPECT_EQ(model.allCheckedState(), 0);
}
