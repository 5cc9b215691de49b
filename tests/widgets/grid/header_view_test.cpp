/*
 * Checks the titles above a grid: sorting by clicks, widths shared with the grid, moving columns,
 * tips and titles from the model. SetUp() attaches a header to a grid with three columns and
 * records its signals, so the tests can compare which ones came, and in what order, after mouse
 * actions at computed positions. The header reports a sort or a move, and whoever listens acts on
 * it. In the last test a sort proxy is attached for that.
 */
#include "widgets/grid/header_view.h"

#include <wx/textctrl.h>

#include <gmock/gmock.h>

#include "framework/models/standard_item_model.h"
#include "framework/services/help_ids.h"
#include "support/window_test.h"
#include "widgets/grid/model_grid.h"
#include "widgets/windows/panel.h"

using quor::ModelIndex;
using quor::ModelSortMode;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

namespace {

/// A grid with the columns "First", "Second" and "Third". Its rows have the letters of a word.
class HeaderViews : public WindowTest {
  protected:
    quor::StandardItemModel model;
    qwx::ModelGrid* const grid = new qwx::ModelGrid(frame);
    qwx::HeaderView* header = nullptr;
    std::vector<std::pair<int, ModelSortMode>> sorts;
    std::vector<int> clicks;

    void SetUp() override {
        model.setHeaders({"First", "Second", "Third"});
        for (const char letter : std::string("karting")) {
            const quor::RCPtr row(new quor::StandardModelItem);
            for (int column = 0; column < 3; ++column) {
                row->appendCell(new quor::StandardModelItem(quor::String(std::string(1, letter))));
            }
            // One row for each letter, the same in all three columns, so the first column read
            // downwards spells the word while nothing is sorted.
            model.append(row);
        }
        grid->setResizeMargin(1);
        grid->setModel(&model);
        header = &qwx::addHeaderView(*grid).view();
        header->sortChanged.connect(
            [this](int column, ModelSortMode mode) { sorts.emplace_back(column, mode); });
        header->columnClicked.connect([this](int column) { clicks.push_back(column); });
        settle();
        moveMouse(*header, titleOf(0)); // a new window doesn't get the first movement
        settle();
    }
    // The middle of a title while the columns are 120 pixels wide and nothing is scrolled: 180 for
    // column 1. It doesn't follow changed widths.
    wxPoint titleOf(int column) const { return {column * 120 + 60, 10}; }
    // The last pixel of the column, where its edge can be gripped: 119 for column 0.
    static wxPoint dividerAfter(int column) { return {column * 120 + 119, 10}; }
    std::vector<int> widths() const {
        std::vector<int> all;
        for (int column = 0; column < header->columnCount(); ++column)
            all.push_back(header->columnWidth(column));
        return all;
    }
    // Reads the first column in the order on display, so it shows what sorting did.
    std::string letters() const {
        std::string all;
        for (int row = 0; row < grid->rowCount(); ++row) all += grid->cellText(row, 0).toUtf8();
        return all;
    }
};

TEST_F(HeaderViews, ClicksGoThroughTheSortOrdersOfTheColumn) {
    click(*header, titleOf(1));
    EXPECT_THAT(sorts, IsEmpty()) << "Nobody asked for sorting";
    header->enableSortOnClick();
    header->setFirstSortOrder(2, ModelSortMode::Descending);
    // The click above was reported as a click although it sorted nothing.
    clicks.clear();
    // The fourth click on column 1 starts its round again. Column 2 begins with Descending, so
    // Ascending comes second there.
    for (const int column : {1, 1, 1, 1, 2, 2, 2}) click(*header, titleOf(column));
    EXPECT_THAT(sorts, ElementsAre(Pair(1, ModelSortMode::Ascending), Pair(1, ModelSortMode::Descending),
                                   Pair(1, ModelSortMode::None), Pair(1, ModelSortMode::Ascending),
                                   Pair(2, ModelSortMode::Descending), Pair(2, ModelSortMode::Ascending),
                                   Pair(2, ModelSortMode::None)));
    EXPECT_THAT(clicks, ElementsAre(1, 1, 1, 1, 2, 2, 2));

    sorts.clear();
    // Clicks on the other columns are still reported, but no longer sort.
    header->setSortableColumn(2);
    click(*header, titleOf(0));
    EXPECT_THAT(sorts, IsEmpty());
    EXPECT_EQ(clicks.back(), 0);
}

TEST_F(HeaderViews, ShowOneSortedColumnAndTellEachChangeOnce) {
    // The repeated call tells nothing. Moving the arrow to column 0 is one signal, without an
    // extra one for column 1. Removing it is the third, even though the call names a column that
    // wasn't sorted.
    header->setSortIndicator(1, ModelSortMode::Descending);
    header->setSortIndicator(1, ModelSortMode::Descending);
    header->setSortIndicator(0, ModelSortMode::Ascending);
    EXPECT_EQ(header->sortIndicator(1), ModelSortMode::None);
    header->setSortIndicator(2, ModelSortMode::None);
    EXPECT_FALSE(header->hasSortIndicator());
    EXPECT_EQ(sorts.size(), 3U);
}

TEST_F(HeaderViews, AndTheirGridsShareTheWidths) {
    grid->setColumnWidth(0, 90);
    EXPECT_THAT(widths(), ElementsAre(90, 120, 120));
    grid->setColumnWidth(0, 120);
    holdMouse(*header, dividerAfter(1), dividerAfter(1) + wxPoint(40, 0));
    EXPECT_EQ(grid->columnWidth(1), 160) << "While the user still drags";
    releaseMouse();
    EXPECT_THAT(widths(), ElementsAre(120, 160, 120));

    grid->setMinimumColumnWidth(50);
    // Dragging the edge from 119 to 3 would leave 4 pixels, so the least width of 50 applies.
    // Dragging an edge isn't a click either.
    drag(*header, dividerAfter(0), {3, 10});
    settle();
    EXPECT_EQ(grid->columnWidth(0), 50);
    EXPECT_THAT(widths(), ElementsAre(50, 160, 120));
    EXPECT_THAT(clicks, IsEmpty());
}

TEST_F(HeaderViews, LeaveTheSharesOfColumnsAlone) {
    auto* const shared = new qwx::ModelGridAuto(frame);
    shared->SetSize(0, 300, 500, 200); // 166 2/3 pixels for each column
    shared->setModel(&model);
    const auto& titles = qwx::addHeaderView(*shared).view();
    // The titles have whole pixels. Rounding each alone would give 167 + 167 = 334, while the
    // third column starts at 333.3, so the titles would drift away from the cells.
    EXPECT_EQ(titles.columnWidth(0) + titles.columnWidth(1), shared->columnAxis().itemStart(2));
    // The grid's own columns keep equal shares, so the rounded widths of the titles weren't
    // written back to them.
    EXPECT_DOUBLE_EQ(shared->columnWidth(0), shared->columnWidth(2));
}

TEST_F(HeaderViews, FollowTheirGrid) {
    quor::StandardItemModel other;
    other.setHeaders({"Name", "Unit"});
    grid->setModel(&other);
    EXPECT_EQ(header->columnCount(), 2);
    EXPECT_EQ(header->columnTitle(1), "Unit");
    // The model is already attached here, so the header and the grid have to notice the change by
    // themselves.
    other.setHeaders({"Name", "Unit", "Rate", "Port"});
    EXPECT_EQ(header->columnTitle(3), "Port");
    EXPECT_EQ(grid->columnCount(), 4);

    for (int column = 0; column < 4; ++column) grid->setColumnWidth(column, 400);
    grid->scrollToPixels({640, 0});
    // The header scrolls along: its left edge is at 640, within column 1 (400 to 799), and 200
    // pixels further right is 840, in column 2.
    EXPECT_EQ(header->columnAt({0, 5}), 1);
    EXPECT_EQ(header->columnAt({200, 5}), 2);
    grid->setModel(nullptr);
    EXPECT_EQ(header->columnCount(), 0);
}

TEST_F(HeaderViews, MayHaveTitlesOfTheirOwn) {
    const auto& fixed = qwx::addFixedHeaderView(*grid, {"Name", "Unit", "Rate"}).view();
    EXPECT_EQ(fixed.columnWidth(2), 120);
    quor::StandardItemModel other;
    grid->setModel(&other);
    EXPECT_EQ(fixed.columnTitle(1), "Unit");
}

TEST_F(HeaderViews, ReportWhereAColumnIsDropped) {
    std::vector<std::pair<int, int>> moves;
    header->columnMoved.connect([&](int from, int to) { moves.emplace_back(from, to); });
    drag(*header, titleOf(0), titleOf(1));
    EXPECT_THAT(moves, IsEmpty()) << "Nobody asked for it";

    header->enableColumnMoving();
    const struct {
        wxPoint from, to;
    } drags[] = {
        {titleOf(0), titleOf(2)},
        {titleOf(1), {700, 10}},                   // beside all titles
        {titleOf(2), {700, 10}},                   // dropped on itself
        {titleOf(2), titleOf(2) + wxPoint(20, 0)}, // dropped on itself again
        {titleOf(1), titleOf(1) + wxPoint(4, 0)},  // so short that it is a click
        {dividerAfter(0), dividerAfter(0) + wxPoint(8, 0)},
    };
    clicks.clear();
    // Nothing moves the columns in between, so the computed positions stay right from drag to
    // drag. The divider comes last because it widens column 0 by 8 pixels and shifts the rest.
    for (const auto& [from, to] : drags) drag(*header, from, to);
    // The titles end at 360, so a drop at 700 counts as one on the last column.
    EXPECT_THAT(moves, ElementsAre(Pair(0, 2), Pair(1, 2)));
    EXPECT_THAT(clicks, ElementsAre(1));
    EXPECT_EQ(header->columnTitle(0), "First") << "Whoever listens moves the column";
    EXPECT_EQ(grid->columnWidth(0), 128);
}

TEST_F(HeaderViews, StretchTheirLastColumn) {
    auto* const alone = new qwx::HeaderView(frame);
    for (int column = 0; column < 3; ++column) alone->insertColumn(column, "Title");
    EXPECT_EQ(alone->columnWidth(2), 80);
    alone->SetSize(400, 24);
    alone->setStretchLastColumn(true);
    // What the other two leave of 400 pixels: 400 - 2 * 80 = 240. At 100 pixels nothing would be
    // left, and the column keeps 1.
    EXPECT_EQ(alone->columnWidth(2), 240);
    alone->SetSize(100, 24);
    EXPECT_EQ(alone->columnWidth(2), 1);
}

TEST_F(HeaderViews, ReportRightClicks) {
    std::vector<int> columns;
    header->columnRightClicked.connect([&](int column) { columns.push_back(column); });
    click(*header, titleOf(1), wxMOUSE_BTN_RIGHT);
    click(*header, {700, 10}, wxMOUSE_BTN_RIGHT);
    // A click beside the titles is reported too, with -1 as its column.
    EXPECT_THAT(columns, ElementsAre(1, -1));
}

/// A model whose first column has the key of a help record, and whose second one has its own tip.
class HelpfulModel : public quor::StandardItemModel {
  public:
    quor::Variant getHeaderValue(const ModelIndex& index, quor::ValueRole role) const override {
        if (role != quor::ValueRole::SecondText) return StandardItemModel::getHeaderValue(index, role);
        return quor::String(index.column() == 0 ? "HeaderViewTest/rate" : "In seconds");
    }
};

TEST_F(HeaderViews, ShowTheHelpOfTheirColumns) {
    // The text for column 0 is a key in this registry, so its tip is shown instead. The text for
    // column 1 isn't, and is shown as it stands.
    quor::helpIdRegistry().merge({.key = "HeaderViewTest/rate", .tip = "How often it is sent"});
    HelpfulModel helpful;
    helpful.setHeaders({"Rate", "Time"});
    grid->setModel(&helpful);
    moveMouse(*header, titleOf(1));
    EXPECT_EQ(header->GetToolTipText(), quor::String("In seconds"));
    moveMouse(*header, titleOf(0));
    EXPECT_EQ(header->GetToolTipText(), quor::String("How often it is sent"));
}

/// Creates text editors that write their text when the edit ends.
class TextEditors : public quor::ModelEditorFactory {
  public:
    wxWindow* createEditor(wxWindow* parent, quor::Model* model, const ModelIndex& index,
                           const quor::ModelEditorStyle&, quor::ModelEditorHost*) override {
        return new wxTextCtrl(parent, wxID_ANY, model->getText(index));
    }
    bool finishEditor(wxWindow* editor, quor::Model* model, const ModelIndex& index,
                      const quor::ModelEditorStyle&, quor::ModelEditorHost*) override {
        // The cast relies on createEditor() making nothing but text controls.
        model->setValue(index, quor::ValueRole::Text,
                        quor::String(static_cast<wxTextCtrl*>(editor)->GetValue()));
        return false;
    }
};

TEST_F(HeaderViews, SortWhatIsBeingEdited) {
    quor::ModelProxySort proxy;
    proxy.setSourceModel(&model);
    proxy.setSort(0, ModelSortMode::Descending);
    TextEditors editors;
    grid->setEditorFactory(&editors);
    grid->setModel(&proxy);
    // SetUp() gave the grid this header through addHeaderView(), which the cast depends on.
    auto& adapter = static_cast<qwx::HeaderViewGridAdapter&>(*grid->columnHeader());
    // The header takes over the order the proxy already has, so the first click goes on from
    // Descending to None and the letters return to the model's order.
    adapter.attachSortProxy(proxy);
    EXPECT_EQ(header->sortIndicator(0), ModelSortMode::Descending);
    click(*header, titleOf(0));
    EXPECT_EQ(letters(), "karting");

    // Replaces the "k" and leaves the editor open. The next click sorts ascending. If the rows
    // moved first, "z" would be written into whichever row had come to the top.
    static_cast<wxTextCtrl*>(grid->editCell(0, 0, true))->SetValue(quor::String("z"));
    click(*header, titleOf(0));
    EXPECT_EQ(letters(), "aginrtz") << "The text is stored before rows move";

    grid->look.setColumnAlignment(quor::Alignment::Right, 0);
    EXPECT_EQ(header->sortIndicator(0), ModelSortMode::Ascending) << "The arrow stays";
    keepPicture(*frame, "header_view");
}

} // namespace
