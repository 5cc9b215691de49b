/*
 * Checks that a click or key reaches the row the user meant, although the same click or key first
 * ends an edit that sorts the rows anew. Each test starts with "z" typed over "b" but not yet
 * written, and its first action usually ends that edit. Rows are therefore named by their text, as
 * their numbers change midway. The suite runs with few rows, which all fit in the view, and with
 * many, where the renamed row ends up far out of sight. After each test, GTK must have logged no
 * warnings.
 */
#include <glib.h>
#include <wx/textctrl.h>

#include <gmock/gmock.h>

#include "framework/models/model_proxy_sort.h"
#include "framework/models/standard_item_model.h"
#include "support/window_test.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/row_search.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/panel.h"

using quor::ModelIndex;
using quor::ModelSelection;
using quor::String;
using quor::ValueRole;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Creates one editor and keeps it for all cells, as tables with expensive editors do.
class TextEditors : public quor::ModelEditorFactory {
  public:
    wxWindow* createEditor(wxWindow* parent, quor::Model* model, const ModelIndex& index,
                           const quor::ModelEditorStyle&, quor::ModelEditorHost* host) override {
        // From the second edit on, the existing box is moved to the new parent and shown again.
        if (box) {
            box->Reparent(parent);
            box->Show();
        } else {
            box = new qwx::Panel(parent);
            edit = new qwx::TextEdit(box);
            // Bound just once, with the host of the first call, so a factory of this kind serves a
            // single grid.
            edit->Bind(wxEVT_TEXT_ENTER, [host](wxCommandEvent&) { host->endEdit(true); });
        }
        // ChangeValue sends no text event, so filling the editor doesn't look like typing.
        edit->ChangeValue(model->getText(index));
        return box;
    }
    bool finishEditor(wxWindow*, quor::Model* model, const ModelIndex& index, const quor::ModelEditorStyle&,
                      quor::ModelEditorHost*) override {
        model->setValue(index, ValueRole::Text, String(edit->GetValue()));
        // The box must survive the end of the edit, as the next call of createEditor takes it up
        // again.
        return true;
    }

  private:
    qwx::Panel* box = nullptr;
    wxTextCtrl* edit = nullptr;
};

/// Collects GTK's warnings while it lives.
class Complaints {
  public:
    // GLib keeps the address of this object until the handler is removed, so the object mustn't
    // move. The list of texts is declared before the handler and therefore exists before the first
    // message can arrive.
    Complaints() : handler(g_log_set_handler("Gtk", GLogLevelFlags(levels), add, this)) {}
    ~Complaints() { g_log_remove_handler("Gtk", handler); }

    std::vector<std::string> texts;

  private:
    static constexpr int levels = G_LOG_LEVEL_CRITICAL | G_LOG_LEVEL_WARNING;
    static void add(const char*, GLogLevelFlags, const char* text, void* self) {
        static_cast<Complaints*>(self)->texts.emplace_back(text);
    }

    const unsigned handler;
};

/// A table that is sorted by the names in its first column, with ten or ten thousand rows. The model has the
/// opposite order. The user is renaming "b" to "z". When the edit ends, the row moves from the second place
/// to the last one, and all rows between move up by one.
class SortedRows : public WindowTest, public testing::WithParamInterface<int> {
  protected:
    quor::StandardItemModel model;
    quor::ModelProxySort sorted;
    TextEditors editors;
    // Declared before the grid, so that warnings during its construction are collected too.
    Complaints complaints;
    qwx::ModelGrid* const grid = new qwx::ModelGrid(frame, wxVSCROLL);

    void SetUp() override {
        model.setHeaders({"Name", "Value"});
        // With ten rows the loop starts at -1 and adds nothing. With ten thousand it runs from
        // 9989 to 0 and adds 9990 rows, which the ten letters complete. Their names sort after "j"
        // and before "z", so "z" is last in both cases.
        for (int number = GetParam() - 11; number >= 0; --number)
            append("m" + quor::formatInteger(number, 5, 10, L'0'));
        for (const char letter : std::string("jihgfedcba")) append(String(std::string(1, letter)));
        sorted.setSourceModel(&model);
        sorted.setSorted(true);
        // The selection has to follow a row to its new place instead of staying at a row number.
        grid->behaviour.keepsSelectionByModel = true;
        grid->setSelectionMode(qwx::SelectionMode::CellOrRows);
        grid->setSelectionPolicy(qwx::SelectionPolicy::Extended);
        grid->setEditorFactory(&editors);
        grid->setRowHeight(20);
        grid->setModel(&sorted);
        settle();
        rename();
    }
    void TearDown() override {
        // Drops an edit that is still open before the model goes, so that nothing more is written.
        grid->endEdit(false);
        grid->setModel(nullptr);
        EXPECT_THAT(complaints.texts, IsEmpty());
    }

    void append(const String& name) {
        const quor::RCPtr row(
            new quor::StandardModelItem(quor::ModelFlag::OrdinaryCell | quor::ModelFlag::CheckBox));
        row->appendCell(new quor::StandardModelItem(name));
        row->appendCell(new quor::StandardModelItem("of " + name));
        model.append(row);
    }
    // Leaves the editor open with "z" in it. The model still says "b" until something ends the
    // edit.
    void rename() {
        const int row = rowOf("b");
        grid->setSelection(ModelSelection(ModelIndex(row, 0)));
        ASSERT_TRUE(grid->editCell(row, 0, true));
        settle();
        typeOver("z");
    }

    // Gives the row as the grid shows it now, or -1 if there is none. The result is out of date as
    // soon as an edit ends and the rows are sorted.
    int rowOf(const String& name) const { return findRow(*grid, name, 0); }
    String nameOf(const ModelIndex& index) const { return grid->cellText(index.row(), 0); }
    std::vector<String> selectedNames() const {
        std::vector<String> names;
        for (const int row : grid->selection().rows()) names.push_back(grid->cellText(row, 0));
        return names;
    }
    /// Returns the name of the row that is being edited, and the column.
    std::pair<String, int> edited() const {
        // The name is the one in the model, so while "z" is being typed, this still returns "b".
        // Without an editor the column is -1.
        if (!grid->openEditor()) return {{}, -1};
        return {grid->cellText(grid->editedCell().row, 0), grid->editedCell().column};
    }
    std::vector<String> checkedNames() const {
        std::vector<String> names;
        for (int row = 0; row < model.rowCount(); ++row) {
            // Reads the model, whose order doesn't depend on sorting, and counts a tick in either
            // column.
            if (model.getValue({row, 0}, ValueRole::CheckState).toBool() ||
                model.getValue({row, 1}, ValueRole::CheckState).toBool())
                names.push_back(model.getText({row, 0}));
        }
        return names;
    }
    // Finds the place where the row is now, so a test that clicks there aims at what the user sees
    // before the edit ends. An x of 12 hits the check box and 60 the text.
    wxPoint at(const char* name, int column = 0, int x = 60) const {
        return grid->cellClientRect(rowOf(name), column).GetPosition() + wxPoint(x, 10);
    }
};

TEST_P(SortedRows, KeepAnArrowWhereNoRowStoodBeyond) {
    // The first row moves to the end and the last one towards the start. Neither had a neighbour
    // in the direction of the arrow, so the selection stays on the renamed row, even though it has
    // neighbours there afterwards.
    for (const auto& [row, name, key] :
         {std::tuple(0, "zz", WXK_UP), {grid->rowCount() - 1, "aa", WXK_DOWN}}) {
        grid->setSelection(ModelSelection(ModelIndex(row, 0)));
        ASSERT_TRUE(grid->editCell(row, 0, true));
        settle();
        typeOver(name);
        press(key);
        settle();
        EXPECT_THAT(selectedNames(), ElementsAre(name));
    }
}

TEST_P(SortedRows, LeadAnArrowToTheRowThatStoodBelow) {
    // Below "b" stood "c". Once the edit has ended, the renamed row is the last one and has
    // nothing below it, so the neighbour must be determined before the rows are sorted.
    press(WXK_DOWN);
    settle();
    EXPECT_THAT(selectedNames(), ElementsAre("c"));
}

TEST_P(SortedRows, AreClickedWhereTheUserSawThem) {
    // The mouse is over row 3. The press ends the edit, "d" moves up to row 2, and "e" comes to
    // lie under the mouse, but "d" is what was clicked.
    click(grid->viewport(), at("d"));
    EXPECT_EQ(rowOf("z"), GetParam() - 1);
    EXPECT_THAT(selectedNames(), ElementsAre("d"));
    EXPECT_TRUE(grid->isSelectionVisible()) << "The view doesn't follow the renamed row";
}

TEST_P(SortedRows, AreTickedWhereTheUserSawThem) {
    click(grid->viewport(), at("d", 1, 12));
    EXPECT_THAT(checkedNames(), ElementsAre("d"));
    EXPECT_THAT(selectedNames(), ElementsAre("d"));
}

TEST_P(SortedRows, AreEditedWhereTheUserSawThem) {
    grid->setEditTriggers(qwx::EditTrigger::MouseDown);
    click(grid->viewport(), at("d", 1));
    EXPECT_EQ(edited(), std::pair(String("d"), 1));
    typeOver("new");
    // This click writes "new" into the value of "d". Sorting goes by name, so no row moves this
    // time.
    click(grid->viewport(), at("f", 1));
    EXPECT_EQ(grid->cellText(rowOf("d"), 1), "new");
    EXPECT_EQ(edited(), std::pair(String("f"), 1));
}

TEST_P(SortedRows, AreActivatedWhereTheUserSawThem) {
    if (GetParam() > 10) GTEST_SKIP() << "On a busy machine, two clicks are no double click";
    std::vector<String> activated;
    grid->setEditTriggers({});
    // Otherwise the double click could tick the box of the row instead of activating it.
    grid->behaviour.doubleClickTogglesCheckBox = false;
    grid->activated.connect(grid, [&](const ModelIndex& index) { activated.push_back(nameOf(index)); });
    doubleClick(grid->viewport(), at("d"));
    EXPECT_THAT(activated, ElementsAre("d"));
}

TEST_P(SortedRows, HaveTheMenuOfTheOneUnderTheMouse) {
    std::vector<String> menus;
    // This signal gives an index of the source model, so the name is read there, while the index
    // from activated counts rows of the grid.
    grid->contextMenu.connect(grid, [&](const ModelIndex& index) { menus.push_back(model.getText(index)); });
    click(grid->viewport(), at("d"), wxMOUSE_BTN_RIGHT);
    EXPECT_THAT(menus, ElementsAre("d"));
}

TEST_P(SortedRows, AreDraggedOverFromWhatWasPressed) {
    const wxPoint start = at("d");
    // After the press, "e" is under the mouse. A move of three pixels mustn't count as dragging
    // from "d" to "e".
    holdMouse(grid->viewport(), start, start + wxPoint(3, 3));
    EXPECT_THAT(selectedNames(), ElementsAre("d")) << "A slight move stays on the row";
    // By now the edit has ended, so this asks for the new place of "f", which is row 4 and no
    // longer row 5.
    moveMouse(grid->viewport(), at("f"));
    releaseMouse();
    EXPECT_THAT(selectedNames(), ElementsAre("d", "e", "f"));
}

TEST_P(SortedRows, KeepWhatIsPressedUntilItIsLetGo) {
    const wxPoint box = at("d", 1, 12);
    holdMouse(grid->viewport(), box, box + wxPoint(1, 0));
    // Another row vanishes between press and release, which moves "d" from row 2 to row 1. The
    // tick still belongs to the box that was pressed.
    model.eraseRow(model.find("c", ValueRole::Text, true).row());
    releaseMouse();
    EXPECT_THAT(checkedNames(), ElementsAre("d"));
}

TEST_P(SortedRows, AreSeenAfterTheWheelHasTurned) {
    turnWheel(grid->viewport(), -1);
    // Scrolling doesn't end the edit, so the rows are still in their old order here.
    EXPECT_EQ(edited(), std::pair(String("b"), 0));
    // hitTest wants a point in the whole content, so the scrolled distance is added. The name is
    // read before the click because the click sorts the rows.
    const int row = grid->hitTest(grid->viewOriginPixels() + wxPoint(60, 110)).row;
    const String name = grid->cellText(row, 0);
    click(grid->viewport(), {60, 110});
    EXPECT_EQ(rowOf("z"), GetParam() - 1);
    EXPECT_THAT(selectedNames(), ElementsAre(name));
}

TEST_P(SortedRows, AreErasedAsTheyAreSelected) {
    click(grid->viewport(), at("d"));
    // "d" is in row 2 by now and "e" in row 3, where "d" was clicked. Going by the old number
    // would erase "e".
    press(WXK_DELETE);
    EXPECT_EQ(model.rowCount(), GetParam() - 1);
    EXPECT_EQ(rowOf("d"), -1);
    EXPECT_GE(rowOf("e"), 0);
}

TEST_P(SortedRows, AreEditedAgainByEnter) {
    // The first Enter only ends the edit and stays on the renamed row. The second one edits that
    // row again.
    press(WXK_RETURN);
    EXPECT_FALSE(grid->openEditor());
    EXPECT_EQ(rowOf("z"), GetParam() - 1);
    EXPECT_THAT(selectedNames(), ElementsAre("z"));
    EXPECT_TRUE(grid->isSelectionVisible());
    press(WXK_RETURN);
    EXPECT_EQ(edited(), std::pair(String("z"), 0));
    typeOver("a0");
    press(WXK_RETURN);
    // "a0" sorts right after "a", so the row returns from the end to row 1.
    EXPECT_EQ(rowOf("a0"), 1);
    EXPECT_THAT(selectedNames(), ElementsAre("a0"));
}

TEST_P(SortedRows, AreEditedOneAfterTheOther) {
    press(WXK_TAB);
    EXPECT_EQ(edited(), std::pair(String("z"), 1)) << "Tab stays in the row that has moved";
    grid->endEdit(true);
    settle();
    EXPECT_EQ(grid->visibleRowRange().second, GetParam() - 1) << "The view has followed the row";

    grid->setSelection(ModelSelection(ModelIndex(rowOf("c"), 1)));
    // The renamed row still has the value "of b", so in this order too "c" is followed by "d".
    // With "zz" as its value, "c" moves to the end, and Tab from its last column must go on to
    // "d".
    sorted.setSort(1, quor::ModelSortMode::Ascending);
    ASSERT_TRUE(grid->editCell(rowOf("c"), 1, true));
    settle();
    typeOver("zz");
    press(WXK_TAB);
    EXPECT_EQ(edited(), std::pair(String("d"), 0)) << "Tab leads to the row that was below";
    press(WXK_ESCAPE);
}

TEST_P(SortedRows, StaySelectedAndInSightWhileOthersComeAndGo) {
    grid->endEdit(true);
    grid->setSelectionMode(qwx::SelectionMode::Rows);
    selectRow(*grid, "f", 0);
    const auto isInSight = [&] { return grid->isSelectionVisible(); };
    // All sixty names sort before "f" and push it down by 60 rows, or 1200 pixels, so the view has
    // to scroll along.
    for (int count = 0; count < 60; ++count) append("a" + quor::formatInteger(count));
    EXPECT_THAT(selectedNames(), ElementsAre("f"));
    EXPECT_TRUE(isInSight());
    sorted.setSort(0, quor::ModelSortMode::Descending);
    EXPECT_THAT(selectedNames(), ElementsAre("f"));
    EXPECT_TRUE(isInSight());
    model.eraseRow(0);
    EXPECT_THAT(selectedNames(), ElementsAre("f"));

    // With every row selected there is no single row to follow, and a changed value mustn't make
    // the view jump.
    grid->setSelection(ModelSelection(ModelIndex(0, -1), ModelIndex(grid->rowCount() - 1, -1), &sorted));
    const wxPoint origin = grid->viewOriginPixels();
    model.setValue({3, 1}, ValueRole::Text, "changed");
    EXPECT_EQ(grid->viewOriginPixels(), origin) << "With many rows selected, the view stays";
}

TEST_P(SortedRows, AreLeftAloneByClicksBelowThem) {
    if (GetParam() > 10) GTEST_SKIP() << "There is no room below";
    // Ends the edit first, so that the clicks below meet rows that no longer move.
    grid->endEdit(true);
    std::vector<String> activated;
    grid->activated.connect(grid, [&](const ModelIndex& index) { activated.push_back(nameOf(index)); });
    grid->setEditTriggers(qwx::EditTrigger::MouseDown | qwx::EditTrigger::DoubleClick);
    // Ten rows of 20 pixels end at y = 200, so nothing is at 300. The nearest row mustn't be
    // edited, activated or ticked in its place.
    click(grid->viewport(), {60, 300});
    EXPECT_FALSE(grid->openEditor());
    doubleClick(grid->viewport(), {60, 300});
    EXPECT_FALSE(grid->openEditor());
    EXPECT_THAT(activated, IsEmpty());
    EXPECT_THAT(checkedNames(), IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(Few, SortedRows, testing::Values(10));
INSTANTIATE_TEST_SUITE_P(Many, SortedRows, testing::Values(10000));

} // namespace
