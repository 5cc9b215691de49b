/*
 * Checks an editor that joins a grid with optional buttons, a header and sorting, all chosen by
 * the options passed to create(). Most tests call create(), which builds the widgets, puts them
 * into the frame and attaches the word list, and then press buttons or send keys. Results are read
 * back through the grid, so they show the order the user sees, which differs from the model's
 * order once a sort is active.
 */
#include "widgets/grid/generic_model_editor.h"

#include <wx/sizer.h>

#include <gmock/gmock.h>

#include "framework/models/settings_properties.h"
#include "framework/models/standard_item_model.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/windows/panel.h"

using quor::ModelIndex;
using quor::ModelSelection;
using quor::ModelSortMode;
using Action = qwx::GenericModelEditor::Action;
using Editor = qwx::GenericModelEditor;

namespace {

/// A list of words in an editor. Each test sets its options.
class ModelEditors : public ModalDialogTest {
  protected:
    // Declared before the editor and therefore destroyed after it, so the editor doesn't outlive
    // its rows.
    quor::StandardItemModel model;
    Editor editor;

    void SetUp() override {
        model.setHeaders({"Word", "Length"});
        for (const char* const word : {"mild", "Alps", "apex", "box", "Aqua", "able"}) {
            const quor::RCPtr row(new quor::StandardModelItem(word));
            row->appendCell(new quor::StandardModelItem(quor::String(word)));
            // The same "4" in every row, even for "box": only the first column tells the rows
            // apart.
            row->appendCell(new quor::StandardModelItem("4"));
            model.append(row);
        }
    }
    void create(Editor::Options options) {
        frame->SetSizer(editor.create(frame, options));
        editor.setModel(&model);
        settle();
    }
    void selectRow(int row) { editor.grid().setSelection(ModelSelection(ModelIndex(row, 0))); }
    int selectedRow() const { return editor.selection().first().row(); }
    // Reads the grid instead of the model, so the words come in the order on display, with a space
    // after each.
    std::string words() const {
        std::string all;
        for (int row = 0; row < editor.grid().rowCount(); ++row)
            all += editor.grid().cellText(row, 0).toUtf8() + " ";
        return all;
    }
    bool isOn(Action action) const { return editor.button(action)->IsEnabled(); }
};

TEST_F(ModelEditors, MoveAndRemoveTheSelectedRow) {
    create(Editor::AddButton | Editor::RemoveButton | Editor::UpButton | Editor::DownButton |
           Editor::RemoveErasesSelection);
    selectRow(2);
    editor.button(Action::Up)->press();
    EXPECT_EQ(words(), "mild apex Alps box Aqua able ");
    EXPECT_EQ(selectedRow(), 1) << "The selection goes along";
    // "apex" goes from row 1 to row 0, and the second press finds it at the top and changes
    // nothing. One press of Down therefore brings back the order checked above, and Remove then
    // takes "apex" out of row 1.
    editor.button(Action::Up)->press();
    editor.button(Action::Up)->press();
    EXPECT_EQ(selectedRow(), 0);
    editor.button(Action::Down)->press();
    EXPECT_EQ(words(), "mild apex Alps box Aqua able ");
    editor.button(Action::Remove)->press();
    EXPECT_EQ(words(), "mild Alps box Aqua able ");
    editor.button(Action::Add)->press();
    EXPECT_EQ(model.rowCount(), 5) << "Add inserts no row by default";
}

TEST_F(ModelEditors, HaveTheKeyboardAfterAClickOnTheirButtons) {
    create(Editor::AddButton | Editor::UpButton);
    int added = 0;
    editor.button(Action::Add)->clicked.connect(&editor, [&] { ++added; });
    // The click hands the focus to the grid, so the Space after it goes there. If the button kept
    // the focus, Space would press it again and "added" would reach 2.
    for (const Action action : {Action::Add, Action::Up}) {
        selectRow(3);
        click(*editor.button(action));
        EXPECT_TRUE(editor.grid().HasFocus());
        press(WXK_SPACE);
    }
    EXPECT_EQ(added, 1);

    // Here the focus was on the button before, and it stays there: two presses of Space move the
    // row from 3 to 1.
    selectRow(3);
    editor.button(Action::Up)->SetFocus();
    press(WXK_SPACE);
    press(WXK_SPACE);
    EXPECT_EQ(selectedRow(), 1) << "Who presses a button by keys stays on it";
}

TEST_F(ModelEditors, HaveTheKeyboardAfterTheDialogOfTheirButton) {
    struct Asking : Editor {
        std::function<void()> ask;
        void add() override { ask(); }
    } asking;
    // The answer has to be arranged before ShowModal(), which doesn't return until the dialog has
    // ended.
    asking.ask = [this] {
        inNextDialog([](wxDialog& dialog) { dialog.EndModal(wxID_OK); });
        wxDialog(frame, wxID_ANY, L"Channel").ShowModal();
    };
    frame->SetSizer(asking.create(frame, Editor::AddButton));
    settle();
    click(*asking.button(Action::Add));
    EXPECT_TRUE(runUntil([&] { return asking.grid().HasFocus(); }));
}

TEST_F(ModelEditors, SelectTheFirstCellOfANewRow) {
    struct : quor::StandardItemModel {
        // Puts the row at a fixed place in the model, which then holds "zoom", "new", "mild". The
        // editor has to find the new row where the sorting shows it.
        void insertNew(const ModelSelection&) override {
            insertRow(1, quor::RCPtr(new quor::StandardModelItem("new")));
        }
    } rows;
    for (const char* const word : {"zoom", "mild"})
        rows.append(quor::RCPtr(new quor::StandardModelItem(word)));
    create(Editor::AddButton | Editor::AddInsertsRow | Editor::Sortable);
    editor.setModel(&rows);
    editor.button(Action::Add)->press();
    EXPECT_EQ(words(), "mild new zoom ");
    EXPECT_EQ(editor.selection(), ModelSelection(ModelIndex(1, 0)));
    // These rows are gone at the end of the test, before the editor is, so they are detached here.
    editor.setModel(nullptr);
}

TEST_F(ModelEditors, LeaveTheRowsOfSortedListsWhereTheyAre) {
    create(Editor::UpButton | Editor::DownButton | Editor::Header | Editor::Sortable);
    selectRow(2);
    // Sorts by the first column. "apex" was selected as row 2 of the model, and modelSelection()
    // counts in the model's rows, whatever the sorting does to the display.
    click(*editor.header(), {40, 10});
    EXPECT_EQ(words(), "able Alps apex Aqua box mild ");
    EXPECT_EQ(editor.grid().modelSelection().first().row(), 2) << "The same row stays selected";
    EXPECT_FALSE(isOn(Action::Up));
    // Without a sorted column the rows show in the model's order again, so moving them has a
    // visible meaning and Up comes back.
    editor.header()->setSortIndicator(0, ModelSortMode::None);
    EXPECT_TRUE(isOn(Action::Up));
    // A button switched off by the caller stays off although row 2 could move down, and the other
    // button isn't affected.
    editor.setButtonEnabled(Action::Down, false);
    EXPECT_FALSE(isOn(Action::Down));
    EXPECT_TRUE(isOn(Action::Up));
    editor.setEnabled(false);
    EXPECT_FALSE(isOn(Action::Up));
}

TEST_F(ModelEditors, SortNamesAsDatabasesDo) {
    // NOCASE compares ASCII letters as lower case, so "_" (95) comes before "a" (97) and
    // "AC_Schalter" before "ACA_gemZeitl". Folding to upper case would turn this round, as "A" is
    // 65.
    const std::vector<const char*> sorted{
        // in the order of SQLite's collation NOCASE
        "_4WD_TQC_CUR",  "AC_Schalter",      "ACA_gemZeitl", "ACA_kmh_mph",   "ACA_V_Wunsch", "ACC_ObjDist",
        "ACCEL_REF_ACC", "ACS_max_AendGrad", "ACS_Typ_ACC",  "MO1_Pedalwert", "muxed_B_1"};
    quor::StandardItemModel signals;
    for (int name = 0; name < 11; ++name) {
        // As 7 and 11 have no common factor, the steps 0, 7, 3, 10, 6 and so on reach each name
        // exactly once, but out of order.
        signals.append(quor::RCPtr(new quor::StandardModelItem(quor::String(sorted[name * 7 % 11]))));
    }
    // No header is there to choose a column, and the names must be sorted all the same.
    create(Editor::Sortable);
    editor.setModel(&signals);
    for (int row = 0; row < 11; ++row) EXPECT_EQ(editor.grid().cellText(row, 0), sorted[row]);
}

TEST_F(ModelEditors, PlaceTheirButtonsWhereTheOptionsSay) {
    const struct {
        Editor::Options options;
        wxPoint direction; // from the list to the buttons
    } cases[] = {{{}, {1, 0}}, {Editor::ButtonsBelow, {0, 1}}, {Editor::ButtonsAbove, {0, -1}}};
    for (const auto& [options, direction] : cases) {
        SCOPED_TRACE(options.bits());
        Editor placed;
        // Removes the widgets of the previous case, which would otherwise still be in the frame.
        frame->DestroyChildren();
        frame->SetSizer(placed.create(frame, options | Editor::AddButton | Editor::Custom1Button |
                                                 Editor::Header | Editor::ButtonTexts));
        placed.setModel(&model);
        settle();
        const wxRect list = placed.grid().GetRect();
        const wxRect button = placed.button(Action::Add)->GetRect();
        // Each comparison must be true for its own direction and false for the others. GetRight()
        // and GetBottom() are the last pixels inside the rectangle, so a button beyond them
        // doesn't overlap the list.
        EXPECT_EQ(button.x > list.GetRight(), direction.x == 1);
        EXPECT_EQ(button.y > list.GetBottom(), direction.y == 1);
        EXPECT_EQ(button.GetBottom() < list.y, direction.y == -1);
        keepPicture(*frame, "generic_model_editor_" + std::to_string(options.bits()));
    }
}

TEST_F(ModelEditors, RememberWidthsAndSorting) {
    create(Editor::Header | Editor::Sortable | Editor::PlainGrid);
    editor.grid().setColumnWidth(0, 211);
    editor.header()->setSortIndicator(1, ModelSortMode::Descending);
    const auto setting = editor.stateSetting("list");
    // Holds the width 211 and the descending sort of column 1. The changes below make sure that
    // setValue() really has something to bring back.
    const quor::Variant state = setting->getValue();

    editor.grid().setColumnWidth(0, 50);
    editor.header()->setSortIndicator(0, ModelSortMode::Ascending);
    setting->setValue(state);
    EXPECT_EQ(editor.grid().columnWidth(0), 211);
    EXPECT_EQ(editor.header()->sortIndicator(1), ModelSortMode::Descending);
    EXPECT_EQ(editor.sortProxy()->sortColumn(), 1);

    // Column 7 doesn't exist in a list of two columns, and -1 names none. Both have to end without
    // sorting instead of with an invalid column.
    for (const char* const text :
         {R"(<ge sortcol="7" sortmode="1"/>)", R"(<ge sortcol="-1" sortmode="0"/>)"}) {
        SCOPED_TRACE(text);
        // Sorts by column 1 again, so that each text has a sort order to clear.
        setting->setValue(state);
        setting->setValue(quor::String(text));
        EXPECT_FALSE(editor.header()->hasSortIndicator());
        EXPECT_EQ(editor.sortProxy()->sortColumn(), 0);
        EXPECT_EQ(editor.sortProxy()->sortMode(), ModelSortMode::None);
    }
    // Text that isn't well-formed XML leaves the widths as they are.
    setting->setValue(quor::String("<ge><broken"));
    EXPECT_EQ(editor.grid().columnWidth(0), 211);
}

TEST_F(ModelEditors, FindRowsByTyping) {
    const quor::RCPtr last(new quor::StandardModelItem("alpaca"));
    last->appendCell(new quor::StandardModelItem("alpaca"));
    model.append(last);
    create({});
    // The cases build on each other, as each search starts from the row the last one selected.
    // From row 2, "aa" goes to "Aqua" (4) and then "able" (5), and "b" has to wrap round to "box"
    // (3). At 51'400 the "b" still belongs to the "ap" typed 1.4 seconds before. At 51'600 that is
    // 1.6 seconds ago, and "b" starts a new search.
    const struct {
        int time; // in milliseconds
        const char* typed;
        int row;
    } cases[] = {
        {10'000, "al", 1},                   // ignores case, and stays in the row for the second letter
        {20'000, "a", 2},                    // goes to the next row with that letter
        {30'000, "aa", 5},                   // the same letter twice also goes to the next one
        {40'000, "b", 3},                    // starts again at the top
        {50'000, "ap", 2}, {51'400, "b", 2}, // there is no "apb"
        {51'600, "b", 3},                    // a letter that isn't found doesn't prolong the search
    };
    for (const auto& [time, typed, row] : cases) {
        SCOPED_TRACE(time);
        for (const char character : std::string(typed)) {
            // The events carry times of their own, so the pauses between searches needn't be
            // waited for.
            wxKeyEvent key(wxEVT_CHAR);
            key.m_uniChar = character;
            key.SetTimestamp(time);
            editor.grid().viewport().ProcessWindowEvent(key);
        }
        EXPECT_EQ(selectedRow(), row);
    }
    editor.grid().SetFocus();
    // A plain "m" would go to "mild" in row 0.
    press('M', wxMOD_CONTROL);
    EXPECT_EQ(selectedRow(), 3) << "Shortcuts belong to the menus";
    press(WXK_DOWN);
    EXPECT_EQ(selectedRow(), 4);
    press('m');
    EXPECT_EQ(selectedRow(), 0);
}

} // namespace
