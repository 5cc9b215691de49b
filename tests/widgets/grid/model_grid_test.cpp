/*
 * Drives a grid with simulated mouse and keyboard input and compares its selection, editor, check
 * boxes and signals with what the user would expect. A fixture fills the model with ten rows, so
 * that a row number stands for a letter and a cell for a fixed pixel position. Tests that sort put
 * a proxy between model and grid; there, selection() counts rows as shown and modelSelection()
 * counts them as in the source model. Later tests change or destroy the model while cells are
 * selected or edited, and destroy the grid from within its own signals.
 */
#include "widgets/grid/model_grid.h"

#include <wx/textctrl.h>

#include <gmock/gmock.h>

#include "framework/models/model_proxy_sort.h"
#include "framework/models/standard_item_model.h"
#include "support/window_test.h"
#include "widgets/windows/panel.h"

using quor::ModelIndex;
using quor::ModelSelection;
using quor::ValueRole;
using qwx::SelectionMode;
using qwx::SelectionPolicy;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// Creates text editors that write their text when the edit ends.
class TextEditors : public quor::ModelEditorFactory {
  public:
    // The editor starts with the current text of the cell. No pointer to it is kept, so each edit
    // gets a new text box.
    wxWindow* createEditor(wxWindow* parent, quor::Model* model, const ModelIndex& index,
                           const quor::ModelEditorStyle&, quor::ModelEditorHost*) override {
        return new wxTextCtrl(parent, wxID_ANY, model->getText(index));
    }
    bool finishEditor(wxWindow* editor, quor::Model* model, const ModelIndex& index,
                      const quor::ModelEditorStyle&, quor::ModelEditorHost*) override {
        // The index comes from the grid at the end of the edit, so the text goes to wherever the
        // row stands by then, not to the place where the edit began.
        model->setValue(index, ValueRole::Text, quor::String(static_cast<wxTextCtrl*>(editor)->GetValue()));
        return false;
    }
};

/// A grid with ten rows "a" to "j" of 20 pixels, and three columns of 120 pixels.
class ModelGrids : public WindowTest {
  protected:
    quor::StandardItemModel model;
    TextEditors editors;
    // The frame is the parent and owns the grid, so the fixture never deletes it.
    qwx::ModelGrid* const grid = new qwx::ModelGrid(frame);

    void SetUp() override {
        model.setHeaders({"First", "Second", "Third"});
        for (const char letter : std::string("abcdefghij")) {
            // A row is an item with three cells that all hold the same letter, so row 2 reads "c"
            // in each column.
            const quor::RCPtr row(new quor::StandardModelItem);
            for (int column = 0; column < 3; ++column) {
                row->appendCell(new quor::StandardModelItem(quor::String(std::string(1, letter))));
            }
            model.append(row);
        }
        // With keys as the only trigger, a click in a test selects and doesn't open an editor
        // unless the test asks for it.
        grid->setEditTriggers(qwx::EditTrigger::Key);
        grid->setRowHeight(20);
        grid->setModel(&model);
        settle();
    }
    // The model is a member of this fixture and is destroyed with it, so the grid has to let go of
    // it first.
    void TearDown() override { grid->setModel(nullptr); }

    // Returns the middle of a cell in the viewport: row 2, column 1 gives x = 180 and y = 50. This
    // holds only while the grid isn't scrolled and rows and columns keep the sizes of the fixture.
    static wxPoint at(int row, int column = 0) { return {column * 120 + 60, row * 20 + 10}; }
    void clickCell(int row, int column = 0, int modifiers = wxMOD_NONE) {
        click(grid->viewport(), at(row, column), wxMOUSE_BTN_LEFT, modifiers);
    }
    std::vector<int> selectedRows() const { return grid->selection().rows(); }
};

TEST_F(ModelGrids, SelectWhatTheirPolicySays) {
    using Rows = std::vector<int>;
    const struct {
        SelectionPolicy policy;
        Rows plain, control, shift; // selected by clicking row 2, then 4 with no key, Ctrl or Shift
    } cases[] = {
        {SelectionPolicy::None, {}, {}, {}},
        {SelectionPolicy::Single, {4}, {4}, {4}},
        {SelectionPolicy::Toggle, {2, 4}, {2, 4}, {2, 4}},
        {SelectionPolicy::Range, {4}, {4}, {2, 3, 4}},
        {SelectionPolicy::Extended, {4}, {2, 4}, {2, 3, 4}},
        {SelectionPolicy::Additive, {2, 4}, {2, 4}, {2, 3, 4}},
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(int(entry.policy));
        // Each run counts on setSelectionPolicy to clear the selection, even if the policy stays
        // the same. If rows 2 and 4 were still selected from the run before, the clicks under
        // Toggle would switch them off, and the result would be empty instead of {2, 4}.
        const auto selectedAfter = [&](int modifiers) {
            grid->setSelectionPolicy(entry.policy);
            clickCell(2);
            moveMouse(grid->viewport(), at(4));
            clickCell(4, 0, modifiers);
            return selectedRows();
        };
        EXPECT_EQ(selectedAfter(wxMOD_NONE), entry.plain);
        EXPECT_EQ(selectedAfter(wxMOD_CONTROL), entry.control);
        EXPECT_EQ(selectedAfter(wxMOD_SHIFT), entry.shift);
    }
}

// The last two clicks hit the same spot in quick succession, so the second may arrive as a double
// click. It must still reduce rows 2 to 4 to row 4 alone.
TEST_F(ModelGrids, SelectWhatIsClickedQuicklyAfterAnotherClickThere) {
    grid->setSelectionPolicy(SelectionPolicy::Extended);
    clickCell(2);
    clickCell(4, 0, wxMOD_SHIFT);
    clickCell(4);
    EXPECT_THAT(selectedRows(), ElementsAre(4));
}

TEST_F(ModelGrids, SelectInTheUnitsOfTheirMode) {
    // Two cells in one column, one above the other. Cells mode keeps both and Rows mode widens
    // them to two rows, while in Columns mode both fall into column 1 and count once. CellOrRows
    // keeps a single cell as it is but turns several into whole rows. An index with -1 as its
    // column stands for a row, and one with -1 as its row for a column.
    const ModelSelection two(ModelIndex(1, 1), ModelIndex(2, 1), &model);
    const struct {
        SelectionMode mode;
        ModelIndex one, firstOfTwo;
        int countOfTwo;
    } cases[] = {
        {SelectionMode::Cells, {1, 1}, {1, 1}, 2},
        {SelectionMode::Rows, {1, -1}, {1, -1}, 2},
        {SelectionMode::Columns, {-1, 1}, {-1, 1}, 1},
        {SelectionMode::CellOrRows, {1, 1}, {1, -1}, 2},
    };
    for (const auto& entry : cases) {
        SCOPED_TRACE(int(entry.mode));
        grid->setSelectionMode(entry.mode);
        grid->setSelection(ModelSelection(ModelIndex(1, 1)));
        EXPECT_EQ(grid->selection().first(), entry.one);
        grid->setSelection(two);
        EXPECT_EQ(grid->selection().first(), entry.firstOfTwo);
        EXPECT_EQ(grid->selection().count(), entry.countOfTwo);
    }
}

// Keys that edit or tick need exactly one selected cell. With several cells or a whole row
// selected they must do nothing, since it would be unclear which cell is meant.
TEST_F(ModelGrids, AreTypedIntoWhereOneCellIsSelected) {
    grid->setSelectionPolicy(SelectionPolicy::Extended);
    grid->setEditorFactory(&editors);
    grid->setEditTriggers(qwx::EditTrigger::Usual | qwx::EditTrigger::Typing);
    // Without check boxes, Space would have nothing to toggle and the check that it leaves rows 2
    // and 3 alone would prove nothing.
    for (const auto& row : model.rows()) row->flags |= quor::ModelFlag::CheckBox;
    const auto isChecked = [&](int row) { return grid->cellState(row, 1).has(qwx::CellState::Checked); };
    int clicks = 0;
    for (const SelectionMode mode : {SelectionMode::Cells, SelectionMode::CellOrRows}) {
        SCOPED_TRACE(int(mode));
        grid->setSelectionMode(mode);
        const ModelSelection several({2, 1}, {3, 1}, &model), wholeRow(ModelIndex(2, -1));
        for (const ModelSelection& selected : {several, wholeRow}) {
            // Whole rows are tried only in the mode that can select them.
            if (mode == SelectionMode::Cells && selected == wholeRow) continue;
            grid->SetFocus();
            grid->setSelection(selected);
            for (const int key : std::initializer_list<int>{WXK_F2, WXK_RETURN, WXK_SPACE, '7'}) {
                press(key);
                EXPECT_FALSE(grid->openEditor()) << key;
            }
            EXPECT_FALSE(isChecked(2) || isChecked(3));
            // Distant clicks are no double click.
            const wxPoint place = at(2, 1) + wxPoint(30 * (++clicks % 3 - 1), 0);
            moveMouse(grid->viewport(), place);
            click(grid->viewport(), place);
            EXPECT_FALSE(grid->openEditor());
            EXPECT_EQ(grid->selection(), ModelSelection(ModelIndex(2, 1)))
                << "A click selects the cell alone";
        }
        // The last click has left cell (2, 1) selected alone, so the same key that did nothing
        // before now opens the editor there.
        press('7');
        EXPECT_EQ(grid->editedCell(), (qwx::GridCell{2, 1}));
        press(WXK_ESCAPE);
    }
    grid->setSelectionMode(SelectionMode::Rows);
    clickCell(4, 1);
    press(WXK_F2);
    EXPECT_EQ(grid->editedCell(), (qwx::GridCell{4, 0})) << "F2 edits the first cell of a row";
}

// A tool tip has up to two parts, joined by a line break: the text, as long as the column is too
// narrow for it, and the second text at any width. A short text such as "b" in row 1 gives an
// empty tool tip.
TEST_F(ModelGrids, TellTextsThatAreCutOff) {
    const quor::String text = "A text that is longer than its column";
    model.setValue(model.index(2, 1), ValueRole::Text, text);
    model.setValue(model.index(2, 1), ValueRole::SecondText, quor::String("More"));
    model.setValue(model.index(3, 1), ValueRole::Text, text);
    EXPECT_EQ(grid->cellToolTip(1, 1), "");
    EXPECT_EQ(grid->cellToolTip(2, 1), text + "\nMore");
    EXPECT_EQ(grid->cellToolTip(3, 1), text);
    // At 500 pixels the long text fits, so row 2 keeps only its second text and row 3 has nothing
    // left to tell.
    grid->setColumnWidth(1, 500);
    EXPECT_EQ(grid->cellToolTip(2, 1), "More");
    EXPECT_EQ(grid->cellToolTip(3, 1), "");
}

TEST_F(ModelGrids, ExtendTheSelectionByDragging) {
    grid->setSelectionMode(SelectionMode::Rows);
    grid->setSelectionPolicy(SelectionPolicy::Extended);
    drag(grid->viewport(), at(2), at(5));
    EXPECT_THAT(selectedRows(), ElementsAre(2, 3, 4, 5));
    // Row 8 isn't selected, so pressing there drops rows 2 to 5 and starts a new range. Row 8
    // stays its fixed end: the range is 8 to 9 first and 7 to 8 after the mouse has turned back.
    holdMouse(grid->viewport(), at(8), at(9));
    moveMouse(grid->viewport(), at(7));
    releaseMouse();
    EXPECT_THAT(selectedRows(), ElementsAre(7, 8)) << "Dragging back deselects row 9";
}

// Whether a drag carries rows away or selects them depends on the row that is pressed: a selected
// one starts dragStarted, any other begins a new range.
TEST_F(ModelGrids, DragWhatIsSelected) {
    int drags = 0;
    grid->dragStarted.connect(grid, [&](const qwx::GridCellHit&) { ++drags; });
    grid->setSelectionPolicy(SelectionPolicy::Extended);
    grid->setSelection(ModelSelection(ModelIndex(2, 0), ModelIndex(4, 0), &model));
    // Row 3 lies within the selected rows 2 to 4. The press must leave all three selected, or only
    // one row would be dragged.
    drag(grid->viewport(), at(3), at(7));
    EXPECT_EQ(drags, 1);
    EXPECT_THAT(selectedRows(), ElementsAre(2, 3, 4));
    // As a press on a selected row may begin a drag, the selection can shrink to row 4 only once
    // the button is released without movement.
    clickCell(4);
    EXPECT_EQ(drags, 1);
    EXPECT_THAT(selectedRows(), ElementsAre(4)) << "A click without movement selects the row alone";
    drag(grid->viewport(), at(6), at(8));
    EXPECT_EQ(drags, 1);
    EXPECT_THAT(selectedRows(), ElementsAre(6, 7, 8)) << "Other rows are selected by dragging";
}

TEST_F(ModelGrids, MoveAndExtendTheSelectionWithArrows) {
    grid->SetFocus();
    press(WXK_UP);
    EXPECT_EQ(grid->selection().first(), ModelIndex(9, 0)) << "Up begins at the last row";
    press(WXK_DOWN);
    EXPECT_EQ(grid->selection().first(), ModelIndex(9, 0));
    // moveSelection tells by its result whether anything moved, and below row 9 there is nothing.
    EXPECT_FALSE(grid->moveSelection(0, 1));
    // The fixture's grid still has its default policy, under which Shift doesn't extend: the cell
    // moves from (9, 0) to (8, 0), and Right then leads to (8, 1).
    press(WXK_UP, wxMOD_SHIFT);
    press(WXK_RIGHT);
    EXPECT_EQ(grid->selection().first(), ModelIndex(8, 1)) << "Only one cell can be selected";

    grid->setSelectionPolicy(SelectionPolicy::Extended);
    clickCell(3);
    press(WXK_DOWN, wxMOD_SHIFT);
    press(WXK_DOWN, wxMOD_SHIFT);
    EXPECT_THAT(selectedRows(), ElementsAre(3, 4, 5));
    // Shift moves only the far end of the range, from row 5 back to row 4, while row 3 stays its
    // start.
    press(WXK_UP, wxMOD_SHIFT);
    EXPECT_THAT(selectedRows(), ElementsAre(3, 4));
    // The arrow starts at the current row, which is 4, and not at the top of the selection. From
    // row 3 it would have led to row 2.
    press(WXK_UP);
    EXPECT_THAT(selectedRows(), ElementsAre(3));
}

TEST_F(ModelGrids, LeaveOneRowSelectedAfterAnArrow) {
    grid->setSelectionMode(SelectionMode::Rows);
    grid->setSelectionPolicy(SelectionPolicy::Extended);
    // An arrow starts at the row that was clicked last, wherever it lies among the selected ones.
    // After 0, 1, 3 Down leads to 4, but after 3, 1, 0 it leads to 1. At row 0 or 9 the current
    // row remains, and the others are deselected.
    const struct {
        std::vector<int> clicked; // clicked with Ctrl; the last one is the current row
        int key, row;
    } cases[] = {
        {{0, 1, 3}, WXK_DOWN, 4}, {{0, 1, 3}, WXK_UP, 2}, {{3, 1, 0}, WXK_DOWN, 1},
        {{3, 1, 0}, WXK_UP, 0},   {{1, 9}, WXK_DOWN, 9},  {{5, 1, 3, 5}, WXK_DOWN, 6},
    };
    for (const auto& [clicked, key, row] : cases) {
        SCOPED_TRACE(testing::PrintToString(clicked) + (key == WXK_UP ? " up" : " down"));
        grid->clearSelection();
        // Ctrl toggles, so in {5, 1, 3, 5} the second click on row 5 deselects it. It is the
        // current row all the same, and Down leads to row 6.
        for (const int each : clicked) clickCell(each, 0, wxMOD_CONTROL);
        press(key);
        EXPECT_THAT(selectedRows(), ElementsAre(row));
    }

    grid->setSelection(ModelSelection(ModelIndex(0, -1), ModelIndex(9, -1), &model));
    press(WXK_DOWN);
    EXPECT_THAT(selectedRows(), ElementsAre(9)) << "There is no next row";
    grid->setSelection(ModelSelection(ModelIndex(2, -1), ModelIndex(4, -1), &model));
    EXPECT_TRUE(grid->moveSelection(0, 1));
    EXPECT_THAT(selectedRows(), ElementsAre(3, 4, 5)) << "The program moves a whole selection";
}

TEST_F(ModelGrids, ToggleCheckBoxes) {
    std::vector<bool> toggled;
    grid->checkToggled.connect(grid, [&](const ModelIndex&, bool on) { toggled.push_back(on); });
    for (const auto& row : model.rows()) row->flags |= quor::ModelFlag::CheckBox;
    model.rows()[5]->flags |= quor::ModelFlag::FixedCheck;
    // The box is at the left edge of the first column, so x = 12 hits it, while clickCell with x =
    // 60 hits the text.
    const auto clickBox = [&](int row) { click(grid->viewport(), {12, row * 20 + 10}); };
    clickBox(1);
    EXPECT_THAT(toggled, ElementsAre(true));
    EXPECT_TRUE(grid->cellState(1, 0).has(qwx::CellState::Checked));
    clickCell(1);
    EXPECT_EQ(toggled.size(), 1u) << "A click on the text toggles nothing";
    // The click on the text has selected row 1, so Space unticks it and the double click ticks it
    // again. Together with the first click this gives true, false, true.
    press(WXK_SPACE);
    doubleClick(grid->viewport(), at(1));
    EXPECT_THAT(toggled, ElementsAre(true, false, true));
    clickBox(5);
    EXPECT_EQ(toggled.size(), 3u) << "Its box is fixed";
    // The letter searches for a row and finds "d" in row 3. The space that follows at once must
    // toggle the box and not be taken as part of the searched text.
    type("d ");
    EXPECT_THAT(selectedRows(), ElementsAre(3));
    EXPECT_EQ(toggled.size(), 4u) << "Space also toggles a row found by typing";

    grid->setSelectionPolicy(SelectionPolicy::Extended);
    clickCell(2);
    clickCell(5, 0, wxMOD_SHIFT);
    toggled.clear();
    press(WXK_SPACE);
    EXPECT_THAT(toggled, IsEmpty()) << "Several rows are selected";
}

TEST_F(ModelGrids, TellWhatIsActivated) {
    std::vector<ModelIndex> activated;
    grid->activated.connect(grid, [&](const ModelIndex& index) { activated.push_back(index); });
    // Without edit triggers, Enter and the double click are free to activate the cell.
    grid->setEditTriggers({});
    doubleClick(grid->viewport(), at(3, 1));
    press(WXK_RETURN);
    EXPECT_THAT(activated, ElementsAre(ModelIndex(3, 1), ModelIndex(3, 1)));
    // Sends a release with no press before it, as happens when Enter closes another window and the
    // key comes up over the grid. Only a press that the grid has seen may activate.
    wxKeyEvent release(wxEVT_KEY_UP);
    release.m_keyCode = WXK_RETURN;
    grid->viewport().ProcessWindowEvent(release);
    EXPECT_EQ(activated.size(), 2u) << "Enter was pressed in another window";

    std::vector<ModelIndex> menus;
    grid->rightClicked.connect(grid, [&](const ModelIndex& index) { menus.push_back(index); });
    click(grid->viewport(), at(7), wxMOUSE_BTN_RIGHT);
    EXPECT_THAT(menus, ElementsAre(ModelIndex(7, 0))) << "A right click selects the row";
}

TEST_F(ModelGrids, WriteWhatWasEditedToTheRowThatWasEdited) {
    quor::ModelProxySort sorted;
    sorted.setSourceModel(&model);
    // In descending order, row 0 of the grid shows "j", which is row 9 of the model.
    sorted.setSort(0, quor::ModelSortMode::Descending);
    grid->setModel(&sorted);
    grid->setEditorFactory(&editors);
    clickCell(0);
    press(WXK_F2);
    ASSERT_TRUE(grid->openEditor());
    static_cast<wxTextCtrl*>(grid->openEditor())->SetValue(wxString::FromUTF8("new"));
    // Sorting the other way while the editor is open takes "j" from row 0 of the grid to row 9. If
    // the editor kept the old number, the new text would overwrite "a".
    sorted.setSort(0, quor::ModelSortMode::Ascending);
    EXPECT_EQ(grid->editedCell(), (qwx::GridCell{9, 0})) << "The editor stays with its row";
    grid->endEdit(true);
    EXPECT_EQ(model.getText({9, 0}), "new");
    EXPECT_EQ(model.getText({0, 0}), "a");
    // The proxy is a local variable and dies before TearDown runs, so the grid has to let go of it
    // here.
    grid->setModel(nullptr);
}

TEST_F(ModelGrids, KeepTheEditorWithItsRowWhileOthersComeAndGo) {
    grid->setEditorFactory(&editors);
    grid->setEditTriggers(qwx::EditTrigger::MouseDown);
    clickCell(5);
    ASSERT_TRUE(grid->openEditor());
    static_cast<wxTextCtrl*>(grid->openEditor())->SetValue(wxString::FromUTF8("new"));
    // The edited row "f" starts at 5. Erasing row 0 moves it to 4, and erasing row 8 below it
    // changes nothing. The insertion at 0 moves it to 5, erasing row 1 to 4, and the insertion at
    // 4, its own place, pushes it down to 5 again.
    model.eraseRow(0);
    model.eraseRow(8);
    model.insertRow(0, new quor::StandardModelItem("x"));
    model.eraseRow(1);
    model.insertRow(4, new quor::StandardModelItem("at the editor"));
    grid->endEdit(true);
    EXPECT_EQ(model.getText({4, 0}), "at the editor");
    EXPECT_EQ(model.getText({5, 0}), "new");

    clickCell(2);
    static_cast<wxTextCtrl*>(grid->openEditor())->SetValue(wxString::FromUTF8("lost"));
    // The edited row itself goes. The editor must close without writing, or "lost" would land in
    // the row that moves up to its place.
    model.eraseRow(2);
    EXPECT_FALSE(grid->openEditor()) << "There is nothing left to edit";
    EXPECT_TRUE(model.find("lost", ValueRole::Text, true).isNull());
}

// Another part of the program may write into a cell that is being edited. While the user is in the
// editor it stays open, but once the focus is elsewhere, such a write closes it so that the new
// value can be seen.
TEST_F(ModelGrids, ShowWhatOthersWriteIntoACellThatTheUserHasLeft) {
    auto* const panel = new qwx::Panel(frame);
    auto* const form = new wxTextCtrl(panel, wxID_ANY);
    // The grid moves into a panel next to a second text box, which gives the focus a place to go
    // within the same window.
    grid->Reparent(panel);
    auto* const column = new wxBoxSizer(wxVERTICAL);
    column->Add(form);
    column->Add(grid, 1, wxEXPAND);
    panel->SetSizer(column);
    grid->setEditorFactory(&editors);
    settle();
    grid->SetFocus();
    press(WXK_F2); // nothing is selected yet
    ASSERT_TRUE(grid->openEditor());
    EXPECT_THAT(selectedRows(), ElementsAre(0));
    model.setValue({0, 0}, ValueRole::Text, quor::String("typed elsewhere"));
    settle();
    EXPECT_TRUE(grid->openEditor());

    form->SetFocus();
    settle();
    EXPECT_TRUE(grid->openEditor());
    model.setValue({0, 0}, ValueRole::Text, quor::String("new"));
    // The editor closes some time after the write and not within setValue, so the test has to wait
    // for it.
    EXPECT_TRUE(runUntil([&] { return !grid->openEditor(); }));
    // Closing the editor mustn't pull the focus back to the grid while the user types in the form.
    EXPECT_TRUE(form->HasFocus());
}

TEST_F(ModelGrids, OutliveTheirModel) {
    auto shortLived = std::make_unique<quor::StandardItemModel>();
    shortLived->append(new quor::StandardModelItem("x"));
    grid->setModel(shortLived.get());
    grid->setEditorFactory(&editors);
    grid->editLastRow();
    ASSERT_TRUE(grid->openEditor());
    // The model dies while a cell is being edited and the grid hasn't been told to let go of it.
    // Ending the edit with true then has nowhere to write, and the cell text, the click and the
    // arrow key that follow must cope without a model too.
    shortLived.reset();
    grid->endEdit(true);
    EXPECT_EQ(grid->openEditor(), nullptr);
    EXPECT_EQ(grid->cellText(0, 0), "");
    clickCell(0);
    press(WXK_DOWN);
    grid->setModel(nullptr);
    EXPECT_EQ(grid->rowCount(), 0);
}

TEST_F(ModelGrids, KeepTheSelectionInStepWithTheModel) {
    std::vector<std::vector<int>> told;
    grid->selectionChanged.connect(
        grid, [&](const ModelSelection& selection) { told.push_back(selection.rows()); });
    // The selection keeps places here, not items. Rows 8 and 9 show "i" and "j"; once row 0 is
    // erased, "j" is in row 8 and row 9 no longer exists, so just row 8 remains. Kept by item, it
    // would be rows 7 and 8.
    grid->setSelection(ModelSelection(ModelIndex(8, 0), ModelIndex(9, 0), &model));
    model.eraseRow(0);
    EXPECT_THAT(selectedRows(), ElementsAre(8)) << "Rows that are gone aren't selected";
    EXPECT_THAT(told, ElementsAre(ElementsAre(8, 9), ElementsAre(8)));
    model.clear();
    EXPECT_THAT(selectedRows(), IsEmpty());
    EXPECT_EQ(grid->rowCount(), 0);
}

TEST_F(ModelGrids, KeepWhatIsSelectedWhileRowsAreSorted) {
    quor::ModelProxySort sorted;
    sorted.setSourceModel(&model);
    grid->setModel(&sorted);
    for (const bool byModel : {false, true}) {
        sorted.setSort(0, quor::ModelSortMode::Ascending);
        grid->behaviour.keepsSelectionByModel = byModel;
        grid->setSelection(ModelSelection(ModelIndex(2, 0)));
        sorted.setSort(0, quor::ModelSortMode::Descending);
        // Turning the order around takes row 2 to row 9 - 2 = 7. By place, the grid keeps row 2,
        // which now shows row 7 of the model. By model, row 2 of the model stays selected and
        // shows up in row 7 of the grid.
        EXPECT_THAT(selectedRows(), ElementsAre(byModel ? 7 : 2));
        EXPECT_THAT(grid->modelSelection().rows(), ElementsAre(byModel ? 2 : 7));
    }
    grid->setModelSelection(ModelSelection(ModelIndex(9, 0)));
    EXPECT_THAT(selectedRows(), ElementsAre(0));
    grid->setModel(nullptr);
}

TEST_F(ModelGrids, UpdateOnceAfterManyChanges) {
    int updates = 0;
    grid->selectionChanged.connect(grid, [&](const ModelSelection&) { ++updates; });
    grid->setSelection(ModelSelection(ModelIndex(9, 0)));
    grid->behaviour.defersModelUpdates = true;
    for (int count = 0; count < 5; ++count) model.eraseRow(0);
    // The grid still counts ten rows because it takes over the changes only when the posted work
    // runs.
    EXPECT_EQ(grid->rowCount(), 10);
    runPosted();
    EXPECT_EQ(grid->rowCount(), 5);
    // One signal comes from setSelection and one from the five erasures together, which leave no
    // row 9 to be selected.
    EXPECT_EQ(updates, 2);
}

// A handler may destroy the grid that is just calling it, so the grid mustn't touch its own
// members after a signal without checking that it still lives.
TEST_F(ModelGrids, MayDieInEverySignal) {
    using Grid = qwx::ModelGrid;
    const std::function<void(Grid&, std::function<void()>)> signals[] = {
        [](Grid& grid, auto destroy) { grid.clicked.connect(destroy); },
        [](Grid& grid, auto destroy) { grid.clickedSource.connect(destroy); },
        [](Grid& grid, auto destroy) { grid.gridSelectionChanged.connect(destroy); },
        [](Grid& grid, auto destroy) { grid.selectionChanged.connect(destroy); },
        [](Grid& grid, auto destroy) { grid.dragStarted.connect(destroy); },
        [](Grid& grid, auto destroy) { grid.doubleClicked.connect(destroy); },
        [](Grid& grid, auto destroy) { grid.activated.connect(destroy); },
        [](Grid& grid, auto destroy) { grid.activatedSource.connect(destroy); },
    };
    grid->Hide();
    for (const auto& connect : signals) {
        auto* const other = new Grid(frame);
        // Becomes null when the grid is destroyed, which makes it possible to ask about a grid
        // that may be gone.
        const quor::GuardedPtr<Grid> alive(other);
        other->SetSize(0, 0, 400, 300);
        other->setModel(&model);
        settle();
        // Connecting comes after the setup, so that only the mouse input below can set off the
        // handler.
        connect(*other, [&] { other->Destroy(); });
        drag(*other, at(1), at(4));
        // Some signals come with the drag and others need a double click, which can be sent only
        // to a grid that has survived the drag.
        if (alive) doubleClick(*other, at(2));
        EXPECT_FALSE(alive) << &connect - signals;
    }
}

} // namespace
