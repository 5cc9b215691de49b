/*
 * Saves a grid's column widths through a setting and reads them back, to show that a width belongs
 * to its column and not to a position. getValue() turns the widths into a tagged_cols XML text,
 * and setValue() matches the entries of such a text with the columns the model has at that moment.
 * The grid here starts with widths of 10, so a 10 after reading means that nothing was applied to
 * that column.
 */
#include "framework/models/tagged_grid_column_widths.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <vector>

#include "framework/models/settings_properties.h"
#include "framework/models/standard_item_model.h"

using namespace quor;
using testing::HasSubstr;
using testing::Not;

namespace {

class Grid : public GuardedObject, public GridColumns {
  public:
    // The number of widths is fixed here. A model that gains columns later would not get more of
    // them. Without a model there are two columns.
    explicit Grid(Model* model) : shown(model), widths(model ? model->columnCount() : 2, 10) {}
    Model* model() const override { return shown; }
    int columnCount() const override { return int(widths.size()); }
    double columnWidth(int column) const override { return widths[column]; }
    void setColumnWidth(int column, double width) override { widths[column] = width; }

    Model* shown;
    std::vector<double> widths;
};

class Table : public StandardItemModel {
  public:
    explicit Table(std::vector<String> titles) { setHeaders(std::move(titles)); }
};

// Both columns have the same text, so that nothing but the ids 7 and 12 can tell them apart.
struct Numbered : FieldTraitsColumns<int> {
    Numbered() {
        for (const int id : {7, 12}) {
            Column& column = columns.emplace_back();
            column.text = "Same";
            column.columnId = id;
        }
    }
};

using Widths = std::vector<double>;

} // namespace

TEST(TaggedGridColumnWidths, FollowTheirColumns) {
    // The titles contain the colon, comma and quotes that also separate entries in the stored
    // text, so they come back right only if they are quoted and escaped there.
    Table table({"Name", "a:b", "Rate, \"Hz\"", ""});
    Grid grid(&table);
    grid.widths = {100, 64.5, 30, 40};
    TaggedGridColumnWidths widths;
    const Variant stored = widths.settings("key", &grid)->getValue();

    Table rearranged({"Rate, \"Hz\"", "New", "a:b", "Name"});
    Grid second(&rearranged);
    TaggedGridColumnWidths::settingsStatic("key", &second)->setValue(stored);
    // "New" has no stored entry and keeps its 10. The stored width of the untitled column finds no
    // column here and is dropped.
    EXPECT_EQ(second.widths, (Widths{30, 10, 64.5, 100}));
}

TEST(TaggedGridColumnWidths, KnowColumnsByTheirIds) {
    VectorModel<int, Numbered> model;
    Grid grid(&model);
    grid.widths = {70, 120};
    const auto setting = TaggedGridColumnWidths::settingsStatic("key", &grid);
    const Variant stored = setting->getValue();
    // Entries need not be in column order: id 12 belongs to the second column but is written
    // first.
    EXPECT_THAT(stored.toString().toUtf8(), HasSubstr(R"(w_dp="12:120,7:70")"));
    // The swap changes the model alone, and the grid still has 70 and 120. Reading then gives
    // column 0, now with id 12, its 120.
    std::swap(model.traits().columns[0], model.traits().columns[1]);
    setting->setValue(stored);
    EXPECT_EQ(grid.widths, (Widths{120, 70}));

    // The id -1 means none. Otherwise both columns would have the same id, and share a width.
    for (auto& column : model.traits().columns) column.columnId = -1;
    // Without ids the titles are the keys, and both are "Same" until this line changes one.
    model.traits().columns[0].text = "Other";
    setting->setValue(setting->getValue());
    EXPECT_EQ(grid.widths, (Widths{120, 70}));
}

TEST(TaggedGridColumnWidths, ReadWhatTheyCan) {
    // A width of 0, a negative or an infinite one is skipped, and reading goes on to the next
    // entry. A width that is no number, such as "wide", discards the whole text, even the good 50
    // before it. The attribute w is read as well as w_dp.
    const struct {
        const char* text;
        Widths expected;
    } texts[] = {
        {R"(<tagged_cols w_dp='"A":50,"B":60'/>)", {50, 60}},
        {R"(<tagged_cols w='"A":50'/>)", {50, 10}},
        {R"(<tagged_cols w_dp='"A":0,"B":-5'/>)", {10, 10}},
        {R"(<tagged_cols w_dp='"A":inf,null:3,x:4,"B":60'/>)", {10, 60}},
        {R"(<tagged_cols w_dp='"A":50,"B":wide'/>)", {10, 10}},
        {"no XML", {10, 10}},
        {"", {10, 10}},
    };
    Table table({"A", "B"});
    for (const auto& [text, expected] : texts) {
        // A new grid for each text, so that no width is left over from the one before.
        Grid grid(&table);
        TaggedGridColumnWidths::settingsStatic("key", &grid)->setValue(text);
        EXPECT_EQ(grid.widths, expected) << text;
    }
}

// A setting from settings() depends on its owner and on the grid, one from settingsStatic() on the
// grid alone. Either may be kept longer than what it depends on.
TEST(TaggedGridColumnWidths, OutliveNeitherTheGridNorTheirOwner) {
    Table table({"A"});
    auto grid = std::make_unique<Grid>(&table);
    auto widths = std::make_unique<TaggedGridColumnWidths>();
    const auto ownersGone = widths->settings("key", grid.get());
    const auto gridsGone = TaggedGridColumnWidths::settingsStatic("key", grid.get());
    const Variant stored = gridsGone->getValue();
    widths.reset();
    // The stored width is 10, so a 33 that survives setValue() proves that the setting no longer
    // reaches the grid, although the grid still exists.
    grid->widths = {33};
    ownersGone->setValue(stored);
    EXPECT_EQ(grid->widths, Widths{33});
    grid.reset();
    gridsGone->setValue(stored);
    EXPECT_THAT(gridsGone->getValue().toString().toUtf8(), Not(HasSubstr("tagged_cols")));

    // This grid has two widths but no model to name their columns, so no entry is written.
    Grid empty(nullptr);
    const Variant nothing = TaggedGridColumnWidths::settingsStatic("key", &empty)->getValue();
    EXPECT_THAT(nothing.toString().toUtf8(), Not(HasSubstr("tagged_cols")));
}
