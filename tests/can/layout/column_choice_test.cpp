/*
 * Tests which columns a table of CAN signals shows and in what order: first as a plain value with
 * its stored text, then through a menu, dragging and a dialog. Cells hold the signal's name and
 * the column's number, so the first row tells the order of rows and columns at once.
 */
#include "can/pages/column_choice_menu.h"

#include "can/can_setup.h"
#include "can/pages/can_page.h"
#include "can/pages/signal_columns_dialog.h"
#include "framework/models/settings.h"
#include "setup/model/setup_group.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"

using quor::String;
using Editor = ItemTable::Editor;

namespace {

// Stored as "0,1,-3,3": a hidden column is written as minus its number less one, so that column 0
// can be hidden too, as -1.
const ColumnChoice defaultColumns{{{0}, {1}, {2, false}, {3}}};

class ColumnMenus : public ModalDialogTest, protected CanSetup {
  protected:
    ColumnMenus() {
        for (const char* name : {"B", "C", "A"}) addSignal(name);
        table->model().filter = [](const SetupItem& item) { return item.getString(VID_NAME).size() == 1; };
        table->setGroup(info->getGroup(TID_OUTPUT));
        menu.use(key("CAN"), defaultColumns);
        settle();
    }

    // The test's name is part of the key, so that columns stored by one test do not reach another.
    static String key(const char* name) {
        return String(testing::UnitTest::GetInstance()->current_test_info()->name()) + "/" + name;
    }
    static ItemListModel::Column makeColumn(int id) {
        ItemListModel::Column column;
        column.text = "Column " + quor::toString(id);
        column.textGetter = [id](const auto& item) { return item->getString(VID_NAME) + quor::toString(id); };
        return column;
    }
    String firstRow() const {
        String text;
        for (int column = 0; column < grid.columnCount(); ++column) text += grid.cellText(0, column);
        return text;
    }
    wxPoint titleAt(int column) const { return {grid.cellClientRect(0, column).x + 20, 8}; }

    // Declared before grid and menu, which are initialised from it.
    ItemTable* const table = new ItemTable(frame, std::make_unique<ItemListModel>(),
                                           Editor::Header | Editor::Sortable | Editor::PlainGrid);
    qwx::AbstractModelGrid& grid = table->grid();
    ColumnChoiceMenu menu{*table, makeColumn};
};

} // namespace

TEST(ColumnChoices, MendWhatIsStored) {
    // In the third text, 16 is unknown, -4 repeats column 3, and "01" and " 1" are not accepted;
    // the missing columns come from the defaults. In the last one all are hidden, so the first,
    // -2, becomes a visible 1.
    const std::pair<const char*, const char*> cases[] = {{"", "0,1,-3,3"},
                                                         {"3,-2,2,0", "3,-2,2,0"},
                                                         {"16,,x,3,-4,01, 1", "3,0,1,-3"},
                                                         {"-2,-1,-3,-4", "1,-1,-3,-4"}};
    for (const auto& [stored, used] : cases)
        EXPECT_EQ(ColumnChoice::fromText(stored, defaultColumns).toText(), used);
}

TEST(ColumnChoices, KeepOneColumnAndThePlacesOfHiddenOnes) {
    ColumnChoice choice = defaultColumns;
    // Both numbers are columns, not places: 3 takes the place of 1, and later 0 takes the place of
    // 1, which gives 3,1,0. The last toggle has no effect because 3 is the one column left.
    choice.move(3, 1);
    EXPECT_EQ(choice.toText(), "0,3,1,-3");
    choice.move(0, 1);
    for (const int id : {0, 1, 3}) choice.toggle(id);
    EXPECT_EQ(choice.toText(), "3,-2,-1,-3");
}

TEST_F(ColumnMenus, KeepSortingWidthsAndSelectionThroughChanges) {
    const SetupItems selected{signal("B").channelItem()};
    table->select(selected);
    grid.setColumnWidth(2, 150);
    sortTable(*table, 2, quor::ModelSortMode::Descending);
    settle();
    drag(*table->editor().header(), titleAt(2), titleAt(0));
    settle();
    EXPECT_EQ(firstRow(), "C3C0C1");
    EXPECT_EQ(grid.columnWidth(0), 150);
    EXPECT_EQ(table->editor().header()->sortIndicator(0), quor::ModelSortMode::Descending);
    EXPECT_EQ(table->selectedItems(), selected);

    // Another key has its own state: B is first again, in the order the signals were added. Going
    // back to the first key must restore order, width and sorting.
    menu.use(key("CANFD"), {{{1}, {16}}});
    EXPECT_EQ(firstRow(), "B1B16");
    EXPECT_EQ(quor::appSettings().getValue(key("CAN/columns"), {}).toString(), "3,0,1,-3");
    menu.use(key("CAN"), defaultColumns);
    EXPECT_EQ(firstRow(), "C3C0C1");
    EXPECT_EQ(grid.columnWidth(0), 150);
    EXPECT_EQ(table->selectedItems(), selected);
}

TEST_F(ColumnMenus, ShowAHiddenColumnAndReset) {
    const auto choose = [&](int stepsDown) {
        // The keys are queued first because popUp() does not return while the menu is open.
        frame->CallAfter([&] {
            for (int step = 0; step < stepsDown; ++step) press(WXK_DOWN);
            press(WXK_RETURN);
        });
        menu.popUp();
        settle();
    };
    choose(5);
    EXPECT_EQ(firstRow(), "B0B1B2B3");
    choose(2);
    EXPECT_EQ(menu.choice(), defaultColumns);
}

TEST_F(ColumnMenus, HaveADialogThatRefusesToShowNothing) {
    SignalColumnsDialog dialog(frame, {{{0}, {1, false}}}, [](int id) { return makeColumn(id).text; });
    inNextDialog([&](wxDialog&) {
        qwx::AbstractModelGrid& list = dialog.editor.grid();
        // Hides the one visible column, so accept() must refuse and leave the dialog open.
        press(WXK_SPACE);
        answerNextNativeDialog(GTK_RESPONSE_OK);
        dialog.accept();
        EXPECT_FALSE(dialog.hasEnded());
        EXPECT_TRUE(runUntil([] { return wxWindow::FindFocus(); }));
        press(WXK_DOWN);
        press(WXK_SPACE);
        click(list.viewport(), list.cellClientRect(1, 1).GetPosition() + wxPoint(5, 5));
        click(*dialog.editor.button(Editor::Action::Up));
        EXPECT_EQ(list.selection().rows(), std::vector{0});
        keepPicture(dialog, "signal_columns");
        dialog.accept();
    });
    EXPECT_EQ(dialog.ShowModal(), wxID_OK);
    EXPECT_EQ(dialog.result().toText(), "1,-1");
}
