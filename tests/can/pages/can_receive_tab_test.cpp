/*
 * Drives the whole receive page, with its table of signals, form, port panel, options and message
 * view, against one setup. Tests change the setup through the page or behind its back, let pending
 * events run, and then compare the setup, the widgets and the undo history. The selection ties the
 * parts together: the form edits the selected signals, and the message view and the port panel
 * follow them. Most helpers therefore need a selected row first. Several tests deliberately send
 * keys before the page has caught up, or take away a signal or setup while an editor is open.
 */
#include "can/pages/can_receive_tab.h"

#include <fstream>

#include "can/can_setup.h"
#include "can/layout/can_message_view.h"
#include "can/pages/can_port_options.h"
#include "can/pages/can_port_panel.h"
#include "can/receive/can_multiplex_spin_box.h"
#include "can/receive/can_signals_model.h"
#include "can/transmit/can_transmit_msg.h"
#include "framework/base/value_scope.h"
#include "setup/channels/channel_filter.h"
#include "setup/panels/item_form.h"
#include "setup/pickers/channel_windows.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/buttons/button.h"
#include "widgets/desktop/clipboard_text.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/frames/dialog.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/splitter.h"
#include "widgets/properties/properties.h"
#include "widgets/properties/property_error_scope.h"
#include "widgets/windows/app.h"

using quor::String;

namespace {

// Holds a page in a frame of fixed size, so that positions and sizes are comparable. The theme
// belongs to the application and outlives a test, so the destructor puts it back.
class CanReceiveTabs : public ModalDialogTest, protected CanSetup {
  protected:
    CanReceiveTabs() {
        frame->SetClientSize(1250, 750);
        open();
    }
    ~CanReceiveTabs() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    // Builds a new page and makes it the current one. An earlier page must be destroyed by the
    // caller first.
    void open() {
        tab = new CanReceiveTab(frame);
        tab->SetSize(frame->GetClientSize());
        tab->setSetup(setup);
        settle();
    }
    void select(const CanSetupSignal& wanted) {
        // A signal added just before gets its row only when pending events have run, and showNode
        // needs that row.
        settle();
        ASSERT_TRUE(tab->showNode(wanted.sourceItem()));
        settle();
    }
    // Gives the present position of a column, which changes when columns are moved. An ID that
    // isn't shown gives the number of columns, one past the last position.
    int columnOf(int id) const {
        const auto& columns = model().traits().columns;
        return int(std::ranges::find(columns, id, &ItemListModel::Column::columnId) - columns.begin());
    }
    /// Clicks a cell of the selected signal.
    void clickCell(int id) {
        const qwx::AbstractModelGrid& grid = tab->table().grid();
        const wxRect cell = grid.cellClientRect(grid.selection().first().row(), columnOf(id));
        click(tab->table().grid().viewport(), cell.GetPosition() + cell.GetSize() / 2);
        settle();
    }
    void editCell(int id) {
        qwx::AbstractModelGrid& grid = tab->table().grid();
        grid.editCell(grid.selection().first().row(), columnOf(id), true);
        settle();
    }
    CanSignalsModel& model() const { return static_cast<CanSignalsModel&>(tab->table().model()); }

    CanReceiveTab* tab = nullptr;
};

TEST_F(CanReceiveTabs, AddDeleteAndClearInOneStepEach) {
    const size_t before = model().items().size();
    // The new signal gets the name CAN1.1 by itself, by which it is looked up next.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { tab->table().editor().add(); }));
    select(signal("CAN1.1"));
    EXPECT_EQ(model().items().size(), before + 1);
    EXPECT_EQ(tab->form().items().size(), 1u);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { tab->deleteSelection(); }));
    EXPECT_EQ(lastStep(), "Delete Signals");

    select(addSignal("Oil", 0x400, 1));
    EXPECT_EQ(tab->portPanel().portIndex(), 1);
    edit([&] { port(1).setObdiiMode(true); });
    settle();
    // In OBDII mode the table has other columns, and there is no signal for the form to edit.
    EXPECT_EQ(model().traits().columns.size(), 2u);
    EXPECT_TRUE(tab->form().items().empty());
    // Clearing resets the port as a whole: the OBDII mode goes together with the signals, in one
    // step.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { tab->clearButton().press(); }));
    EXPECT_EQ(lastStep(), "Delete Can Port 2");
    EXPECT_FALSE(port(1).isObdiiMode());
    EXPECT_TRUE(port(1).signals().empty());
}

TEST_F(CanReceiveTabs, RemoveSignalsThatOthersUseWithoutAQuestion) {
    const CanSetupSignal oil = addSignal("Oil"), water = addSignal("Water");
    edit([&] {
        // Both signals are now the input of another channel. One is removed through the selection,
        // the other with the button for the whole port.
        addChannel(*setup, ChannelKind::Scalar, "Copy")->setReference(RID_INPUT, oil.channelItem());
        addChannel(*setup, ChannelKind::Scalar, "Other")->setReference(RID_INPUT, water.channelItem());
    });
    select(oil);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { tab->deleteSelection(); }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { tab->clearButton().press(); }));
    EXPECT_TRUE(port(0).signals().empty());
}

TEST_F(CanReceiveTabs, GiveTheFormAsMuchRoomAsTheUserLikes) {
    select(addSignal("Oil"));
    qwx::Splitter& outer = *findIn<qwx::Splitter>(*tab);
    qwx::SplitterSash* sash = nullptr;
    // Only direct children are looked at, so the sash of a splitter nested deeper isn't taken by
    // mistake.
    for (wxWindow* const child : outer.GetChildren())
        if (auto* const found = dynamic_cast<qwx::SplitterSash*>(child)) sash = found;
    ASSERT_TRUE(sash);
    const int width = tab->form().GetSize().x;
    EXPECT_GE(width, 264);
    const wxPoint middle = wxPoint(0, 0) + sash->GetSize() / 2;
    // The form lies to the right of the sash, so dragging 200 pixels to the left makes it wider by
    // just as much.
    drag(*sash, middle, middle - wxPoint(200, 0));
    EXPECT_EQ(tab->form().GetSize().x, width + 200);
}

// The window is as low as on a laptop with a tool window below the page.
TEST_F(CanReceiveTabs, KeepSomeSignalsInSightInALowWindow) {
    select(addSignal("Oil"));
    const int height = tab->table().grid().GetSize().y;
    EXPECT_GE(tab->clearButton().GetParent()->GetSize().y,
              tab->clearButton().GetPosition().y + tab->clearButton().GetSize().y)
        << "the button isn't cut off";
    frame->SetClientSize(1230, 345);
    tab->SetSize(frame->GetClientSize());
    settle();
    keepPicture(*tab, "can_receive_low");
    const wxWindow& grid = tab->table().grid();
    // At least seven rows must stay visible, although the table has to give up height.
    EXPECT_GE(grid.GetSize().y, 7 * int(tab->table().grid().rowAxis().defaultItemSize()));
    EXPECT_LT(grid.GetSize().y, height);
    const wxWindow& import = tab->databaseButton();
    EXPECT_TRUE(import.GetParent()->GetScreenRect().Contains(import.GetScreenRect())) << "without scrolling";
    EXPECT_LE(grid.GetScreenRect().GetBottom(), tab->GetScreenRect().GetBottom());
}

TEST_F(CanReceiveTabs, WarnOfOverlapsAndKeepTheChosenMultiplexValue) {
    const CanSetupSignal oil = addSignal("Oil"), fuel = addSignal("Fuel");
    oil.multiplexing().set(CanMultiplexor::multiplexed(1));
    select(oil);
    // Both signals lie in the same place. Fuel isn't multiplexed yet, so it is in each frame, also
    // in those that carry Oil.
    EXPECT_EQ(model().warningText(oil.channelItem()), "Aliases:\nFuel");
    // With the values 1 and 2 the two are never in the same frame, so sharing bits is no longer an
    // overlap.
    fuel.multiplexing().set(CanMultiplexor::multiplexed(2));
    settle();
    EXPECT_EQ(model().warningText(oil.channelItem()), "");
    fuel.place().setBitOffset(3);
    EXPECT_EQ(model().warningText(fuel.channelItem()), "This signal lies beyond the 8 bytes of a frame.");
    fuel.place().setBitOffset(8);
    EXPECT_EQ(tab->messageView().message().fields.at(0).name, "Oil");

    tab->multiplexChooser().selectValue(2);
    // An edit refreshes the page. The value chosen by hand must survive that, although it was the
    // page that chose the value 1 for Oil before.
    fuel.scaling().setOffset(3);
    settle();
    ASSERT_EQ(tab->messageView().message().fields.size(), 1u);
    EXPECT_EQ(tab->messageView().message().fields[0].name, "Fuel");
    // The number counts the fields now in view, so 0 is Fuel and not the first signal of the
    // message.
    tab->messageView().signalClicked.emit(0);
    EXPECT_EQ(tab->table().selectedItems(), SetupItems{fuel.channelItem()});
    // Fuel was the only signal with the value 2, so the choice has nothing left to show.
    fuel.multiplexing().set({});
    settle();
    EXPECT_EQ(String(tab->multiplexChooser().GetValue()), "");
}

TEST_F(CanReceiveTabs, OpenEveryEditorWithoutWritingAndLeavePredefinedSignalsAlone) {
    const CanSetupSignal oil = addSignal("Oil");
    select(oil);
    qwx::AbstractModelGrid& grid = tab->table().grid();
    // Tries each column of the selected row and counts those that open an editor. Each editor is
    // closed before the next one opens, which is the moment when an unchanged value might be
    // written.
    const auto countEditors = [&] {
        int count = 0;
        for (int column = 0; column < int(model().traits().columns.size()); ++column) {
            grid.editCell(grid.selection().first().row(), column, true);
            count += grid.openEditor() != nullptr;
            tab->table().editor().endEdit();
            settle();
        }
        return count;
    };
    EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_EQ(countEditors(), 13); }));
    // Predefined signals open no editor and ignore deletion.
    oil.setPredefined();
    select(oil);
    EXPECT_TRUE(changesNothing(*setup, [&] {
        EXPECT_EQ(countEditors(), 0);
        tab->deleteSelection();
    }));
    // Setting the value in code isn't a click, so the signal is sent as well. After that the table
    // hides predefined signals, and showNode reports that it can't show one.
    tab->predefinedBox().SetValue(false);
    tab->predefinedBox().clicked.emit(false);
    EXPECT_FALSE(tab->showNode(oil.sourceItem()));
}

TEST_F(CanReceiveTabs, ShowThePortOfAMessageAboutIt) {
    // The item of a port is no signal, so there is no row to select, but the page accepts it and
    // turns to that port.
    ASSERT_TRUE(tab->showNode(port(1).item()));
    EXPECT_EQ(tab->portPanel().portIndex(), 1);
}

TEST_F(CanReceiveTabs, CutRowsAsText) {
    EXPECT_FALSE(tab->canCut());
    select(addSignal("Oil"));
    EXPECT_TRUE(tab->canCut());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { tab->cut(); }));
    EXPECT_EQ(lastStep(), "Cut Signals");
    EXPECT_FALSE(setup->findChannelItem("Oil"));
    const quor::String text = qwx::clipboardText().value_or("");
    EXPECT_TRUE(text.StartsWith(quor::String("Signal\tID\t")));
    EXPECT_TRUE(text.Contains(quor::String("\nOil\t")));
    // One row was cut, so the text after the first line break is that row. As many tabs as in the
    // heading mean that it has a cell for each column.
    EXPECT_EQ(text.BeforeFirst('\n').Freq('\t'), text.AfterFirst('\n').Freq('\t'));
}

TEST_F(CanReceiveTabs, CopyRowsThatPythonReadsWhateverTheOrderOfTheColumns) {
    // The name contains the separator, quotes and a line break, so the text is read back correctly
    // only if the cell is quoted and its quotes are doubled.
    const CanSetupSignal odd = addSignal("Öl\t\"hot\"\nside", 0x123);
    odd.scaling().setMultiplier(0.25);
    const TemporaryFolder folder;
    // The script expects exactly one row. DictReader files surplus cells under the key None and
    // fills missing ones with the value None, so the last check finds rows of the wrong length.
    std::ofstream(folder.path / "read.py") << R"(
import csv, io, sys
[row] = csv.DictReader(io.StringIO(sys.stdin.buffer.read().decode(), newline=""), delimiter="\t")
assert (row["Signal"], row["ID"], row["Scalar"]) == ('Öl\t"hot"\nside', "0x123", "0.25"), row
assert row["Base Units"] == "" and None not in row and None not in row.values(), row
)";
    // The pipe needs a shell, which wxExecute doesn't start by itself. Reading with another
    // program tests what is really on offer on the clipboard.
    const String command = "sh -c 'xclip -o -selection clipboard -t UTF8_STRING | /usr/bin/python3 " +
                           (folder.path / "read.py").string() + "'";
    // Each column comes first once, even if its cells are empty.
    for (int count = model().columnCount(); count > 0; --count) {
        // Puts the last column first, so three columns A B C would become C A B, then B C A, then
        // A B C again.
        tab->table().editor().header()->columnMoved.emit(model().columnCount() - 1, 0);
        select(odd);
        tab->copy();
        wxArrayString output, errors;
        // A failed assertion ends Python with an exit code other than 0, and its message comes in
        // the error lines.
        EXPECT_EQ(wxExecute(command, output, errors), 0) << String(wxJoin(errors, '\n'));
    }
}

TEST_F(CanReceiveTabs, WriteThroughCellsAndForm) {
    const CanSetupSignal oil = addSignal("Oil");
    select(oil);
    editCell(CanSignalsModel::Length);
    type("12");
    press(WXK_RETURN);
    EXPECT_EQ(oil.place().bitLength(), 12);
    // The property called "scalar" writes the multiplier. Setting its text takes the way through
    // the form, so it must leave one undo step.
    EXPECT_TRUE(isOneUndoStep(
        *setup, [&] { tab->form().properties().tree().findProperty("scalar")->setStringValue("0.5"); }));
    EXPECT_EQ(oil.scaling().multiplier(), 0.5);
}

TEST_F(CanReceiveTabs, GoBackFromTheFormToTheSelectedSignal) {
    const CanSetupSignal oil = addSignal("Oil");
    select(oil);
    findIn<qwx::CanIdEdit>(tab->form())->SetFocus();
    settle();
    // The first call only takes the focus from the form back to the table. The second, with the
    // focus there, clears the selection.
    tab->selectNone();
    settle();
    EXPECT_EQ(tab->table().selectedItems().size(), 1u);
    EXPECT_TRUE(tab->table().grid().HasFocus());
    tab->selectNone();
    EXPECT_TRUE(tab->table().selectedItems().empty());
}

TEST_F(CanReceiveTabs, LeaveTheKeyboardToTheWindowOfAConversion) {
    const CanSetupSignal oil = addSignal("Oil");
    select(oil);
    qwx::TextEdit* box = nullptr;
    // Puts a simple dialog with a text box in the place of the scaling dialog, and keeps the box
    // so that the test can watch its focus.
    const quor::ValueScope plugged(channelWindows().createScalingDialog,
                                   decltype(channelWindows().createScalingDialog)(
                                       [&](wxWindow* parent, UnifiedChannel&, const String& title) {
                                           auto* const dialog = new qwx::Dialog(parent, title);
                                           box = new qwx::TextEdit(dialog);
                                           return dialog;
                                       }));
    editCell(CanSignalsModel::Conversion);
    findIn<qwx::Button>(*tab->table().grid().openEditor())->press();
    ASSERT_TRUE(box);
    ASSERT_TRUE(runUntil([&] { return box->HasFocus(); }));
    // The change refreshes the page while the dialog is open. If the page took the focus back
    // then, the digits typed next would end up in the table.
    oil.scaling().setMultiplier(2); // as the dialog that has just opened may do
    settle();
    type("12");
    EXPECT_EQ(box->text(), "12");

    dynamic_cast<qwx::Dialog&>(*box->GetParent()).cancel();
    qwx::AbstractModelGrid& grid = tab->table().grid();
    // Closing the dialog must also end the cell editor that opened it. Both happen only as events
    // run, hence the wait.
    EXPECT_TRUE(runUntil([&] { return !grid.openEditor() && grid.HasFocus(); }))
        << "the next key is for the table";
}

TEST_F(CanReceiveTabs, WriteTheOptionsOfThePort) {
    CanPortOptions& options = tab->options();
    options.maskBox->SetValue(true);
    // SetValue only changes the tick. The signal is what makes the page write the mask, and the
    // mask comes without anything being typed.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { options.maskBox->clicked.emit(true); }));
    EXPECT_EQ(port().addressMask(), quor::CanId(0x3FFFF800));
    options.timeoutEdit->setText("250");
    options.timeoutEdit->committed.emit("250");
    EXPECT_EQ(port().noRxTimeout(), 250u);
    options.timeoutReset->press();
    settle();
    // Resetting removes the timeout altogether, so the field is empty instead of showing a number.
    EXPECT_FALSE(port().noRxTimeout());
    EXPECT_TRUE(options.timeoutEdit->GetValue().empty());
}

TEST_F(CanReceiveTabs, OfferTheMaskAndItsLabelOnlyWhileMaskingIsOn) {
    wxWindow* const label = wxWindow::FindWindowByLabel(L"Mask", &tab->options());
    ASSERT_TRUE(label);
    EXPECT_FALSE(label->IsEnabled());
    // The mask is set in the setup and not on the page, so the widgets have to follow a change
    // from outside.
    edit([&] { port().setAddressMask(quor::CanId::standard(0x7FF)); });
    settle();
    EXPECT_TRUE(label->IsEnabled());
    EXPECT_TRUE(tab->options().maskEdit->IsEnabled());
}

TEST_F(CanReceiveTabs, EditSignalsThatDifferInOneStep) {
    const CanSetupSignal oil = addSignal("Oil"), fuel = addSignal("Fuel", 0x401);
    fuel.multiplexing().set(CanMultiplexor::multiplexed(2));
    settle();
    // The two signals differ in ID and multiplexing, and both are now in the form.
    tab->table().select({oil.channelItem(), fuel.channelItem()});
    settle();
    auto* const box = findIn<CanMultiplexSpinBox>(tab->form());
    ASSERT_TRUE(box);
    // The differing values appear only as a hint. The field itself has no text that could be
    // written to both signals.
    EXPECT_EQ(findIn<qwx::TextEdit>(*box)->GetHint(), L"{Multiple}");
    // "#123" is read as hexadecimal and goes to both signals, 0x400 and 0x401 before, within a
    // single undo step.
    EXPECT_TRUE(isOneUndoStep(
        *setup, [&] { tab->form().properties().tree().findProperty("can_id")->setStringValue("#123"); }));
    EXPECT_EQ(signal("Oil").canId(), quor::CanId(0x123));
    EXPECT_EQ(signal("Fuel").canId(), quor::CanId(0x123));
    EXPECT_FALSE(tab->form().properties().tree().findProperty("name")) << "only one can have it";
    tab->table().select({oil.channelItem()});
    settle();
    EXPECT_TRUE(tab->form().properties().tree().findProperty("name"));
}

TEST_F(CanReceiveTabs, GiveAllSelectedSignalsWhatIsTypedIntoTheFormAndNotIntoACell) {
    for (const char* const name : {"Alpha", "Bravo", "Delta"}) addSignal(name);
    settle();
    tab->table().selectAll();
    tab->table().grid().SetFocus();
    settle();
    // With several rows selected and the focus in the table, a digit must not open a cell and
    // change one of them unnoticed.
    EXPECT_TRUE(changesNothing(*setup, [&] {
        type("5");
        press(WXK_RETURN);
    }));
    tab->table().selectAll();
    settle();
    // The field follows its label among the children of the form, so the label's text is enough to
    // find it.
    for (wxWindow* const label : tab->form().GetChildren())
        if (label->GetLabel() == L"Bit Length") label->GetNextSibling()->SetFocus();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        typeOver("9");
        press(WXK_RETURN);
        settle();
    }));
    for (const char* const name : {"Alpha", "Bravo", "Delta"})
        EXPECT_EQ(signal(name).place().bitLength(), 9) << name;

    // Now a single row is selected and one of its cells clicked, so typing edits that cell.
    select(signal("Bravo"));
    clickCell(CanSignalsModel::Length);
    type("12");
    press(WXK_RETURN);
    EXPECT_EQ(signal("Alpha").place().bitLength(), 9) << "a cell edits its row";
    EXPECT_EQ(signal("Bravo").place().bitLength(), 12);
}

TEST_F(CanReceiveTabs, DeleteWhatIsMarkedAlsoAfterAnUndo) {
    for (const char* const name : {"Alpha", "Bravo", "Delta"}) addSignal(name);
    // Sorted, so that the comparisons don't depend on the order in which the port keeps its
    // signals.
    const auto names = [&] {
        std::vector<std::string> all;
        for (const CanSetupSignal& each : port(0).signals()) all.push_back(each.name().toUtf8());
        std::ranges::sort(all);
        return all;
    };
    const auto undoByKey = [&] {
        history.undo();
        settle();
    };
    select(signal("Alpha"));
    clickCell(CanSignalsModel::StartBit);
    type("5");
    press(WXK_RETURN);
    select(signal("Delta"));
    // The undone edit belongs to Alpha, while Delta is marked. The undo must not move the mark, or
    // the key would delete the wrong signal.
    undoByKey();
    press(WXK_DELETE);
    EXPECT_EQ(names(), (std::vector<std::string>{"Alpha", "Bravo"}));

    select(signal("Bravo"));
    // Adding starts a new signal, Escape ends its entry, and the undo removes it. Delete then
    // finds nothing marked and must not fall back on a neighbour.
    click(*tab->table().editor().button(ItemTable::Editor::Action::Add));
    settle();
    press(WXK_ESCAPE);
    undoByKey();
    press(WXK_DELETE);
    EXPECT_EQ(names(), (std::vector<std::string>{"Alpha", "Bravo"}))
        << "the new one has gone, and none is marked";

    click(*tab->table().editor().button(ItemTable::Editor::Action::Add));
    // Right after adding, what is typed is the name, without a click into the cell. The space
    // belongs to it.
    type("a b");
    press(WXK_RETURN);
    settle();
    EXPECT_EQ(names(), (std::vector<std::string>{"Alpha", "Bravo", "a b"}));
}

TEST_F(CanReceiveTabs, LeadEnterAndDownToTheNextNumber) {
    for (const char* const name : {"Alpha", "Bravo"}) addSignal(name, 0x400);
    // Bravo starts further back in the same frame and so stands below Alpha. It still does after
    // Alpha moves to bit 5.
    signal("Bravo").place().setBitOffset(32);
    select(signal("Alpha"));
    clickCell(CanSignalsModel::StartBit);
    type("5");
    press(WXK_RETURN);
    // After Return and Down the same column of the next row is current, and typing there opens it
    // without a click.
    press(WXK_DOWN);
    type("6");
    press(WXK_RETURN);
    settle();
    EXPECT_EQ(signal("Alpha").place().bitOffset(), 5);
    EXPECT_EQ(signal("Bravo").place().bitOffset(), 6);
}

TEST_F(CanReceiveTabs, DontWrapHugeNumbersOfTheForm) {
    const CanSetupSignal oil = addSignal("Oil");
    select(oil);
    for (const char* const name : {"start_bit", "length"}) {
        // 65537 is 65536 + 1 and would become 1 if it were cut to 16 bits. The form may refuse the
        // number with an exception or keep another value, as long as it isn't that one.
        try {
            tab->form().properties().tree().findProperty(name)->setStringValue("65537");
        } catch (const quor::Exception&) {
        }
    }
    EXPECT_NE(oil.place().bitOffset(), 1);
    EXPECT_NE(oil.place().bitLength(), 1);
}

TEST_F(CanReceiveTabs, SelectTheNextSignalAfterARemoval) {
    addSignal("Water", 0x403);
    addSignal("Oil", 0x401);
    select(addSignal("Fuel", 0x402));
    // The table goes by ID: Oil, Fuel, Water. Without Fuel the next row is Water. Water is the
    // last row, so after it the selection moves up to Oil.
    for (const char* const next : {"Water", "Oil"}) {
        tab->table().editor().remove();
        settle();
        EXPECT_EQ(tab->table().selectedItems(), SetupItems{signal(next).channelItem()});
        EXPECT_EQ(tab->form().items(), tab->table().selectedItems());
    }
    tab->deleteSelection();
    settle();
    EXPECT_TRUE(tab->table().selectedItems().empty());

    // Each signal is selected as it is added, so the last one, A, is selected when the removals
    // begin.
    for (const char* const name : {"E", "D", "C", "B", "A"}) select(addSignal(name));
    for (int round = 0; round < 2; ++round) {
        // There is no wait between the removals, so each must find a valid selection by itself.
        // Two rounds of two take four of the five signals.
        tab->table().editor().remove();
        tab->deleteSelection();
    }
    EXPECT_EQ(model().items().size(), 1u) << "keys may come faster than the page updates";
}

TEST_F(CanReceiveTabs, ListTheSignalsOfAMessageAsTheyStandInItsFrame) {
    // Added out of order on purpose. Late starts at bit 0 but has the higher ID, and Page 2 starts
    // before the signals of page 1 in the frame.
    const struct {
        const char* name;
        uint32_t id;
        uint16_t bit;
        CanMultiplexor multiplex;
    } sent[] = {
        {"Late", 0x101, 0, {}},
        {"Mode", 0x100, 48, {}},
        {"Page 2", 0x100, 8, CanMultiplexor::multiplexed(2)},
        {"Page 1 b", 0x100, 24, CanMultiplexor::multiplexed(1)},
        {"RPM", 0x100, 32, {}},
        {"Page 1 a", 0x100, 24, CanMultiplexor::multiplexed(1)},
        {"Page", 0x100, 0, {CanMultiplexor::Mode::Multiplexor}},
    };
    for (const auto& [name, id, bit, multiplex] : sent) {
        const CanSetupSignal added = addSignal(name, id);
        added.place().setBitLength(8);
        added.place().setBitOffset(bit);
        added.multiplexing().set(multiplex);
    }
    settle();
    const auto shown = [this](CanReceiveTab& page) {
        std::vector<std::string> names;
        for (int row = 0; row < page.table().grid().rowCount(); ++row)
            names.push_back(page.table().grid().cellText(row, 0).toUtf8());
        // The setup also has predefined signals, which would disturb the comparison.
        std::erase_if(names, [this](const std::string& name) { return signal(name).isPredefined(); });
        return names;
    };
    // Within a message the multiplexor comes first, then the signals without multiplexing by start
    // bit (32 before 48), then the others by multiplex value. The two of page 1 share bit 24 and
    // go by name. The next message follows after that.
    const std::vector<std::string> expected{"Page", "RPM", "Mode", "Page 1 a", "Page 1 b", "Page 2", "Late"};
    EXPECT_EQ(shown(*tab), expected);

    select(signal("RPM"));
    // Taking signals out and bringing them back must restore their places, not append them at the
    // end.
    for (int round = 0; round < 3; ++round) {
        tab->deleteSelection();
        settle();
    }
    for (int round = 0; round < 3; ++round) {
        history.undo();
        settle();
    }
    EXPECT_EQ(shown(*tab), expected);
    sortTable(tab->table(), CanSignalsModel::Length); // all signals have the same length
    EXPECT_EQ(shown(*tab), expected);
}

TEST_F(CanReceiveTabs, OutliveTheSignalAndTheSetupOfAnOpenEditor) {
    // Each column may have its own kind of editor, so each one gets both cases: the signal
    // disappears, and the setup disappears.
    for (const int id : CanSignalsModel::defaultColumns(CanSignalMode::Can).shownIds()) {
        const CanSetupSignal oil = addSignal("Oil");
        select(oil);
        editCell(id);
        oil.erase();
        settle();
        // Closing the editor must not bring the erased signal back by writing to it.
        EXPECT_FALSE(signal("Oil")) << id;
        select(addSignal("Fuel"));
        editCell(id);
        // Taking the setup away closes the editor too, and what it holds must not be written on
        // the way out.
        EXPECT_TRUE(changesNothing(*setup, [&] {
            tab->setSetup(nullptr);
            settle();
        }));
        // Frees the name for the next column, while the page shows no setup.
        signal("Fuel").erase();
        tab->setSetup(setup);
    }
}

TEST_F(CanReceiveTabs, KeepWhatIsTypedFromLeftToRight) {
    select(addSignal("Last"));
    tab->table().editor().add();
    settle();
    // Looks the signal up by name each time, so that the values are the present ones.
    const auto place = [this] { return signal("CAN1.1").place(); };
    // Starts in the start bit and relies on Tab to commit each text and open the next cell to the
    // right. The order is start bit, length, type, byte order.
    const auto enterRow = [&](std::initializer_list<const char*> cells) {
        editCell(CanSignalsModel::StartBit);
        for (const char* const text : cells) {
            type(text);
            press(WXK_TAB);
            settle();
        }
        tab->table().editor().endEdit();
    };
    enterRow({"16", "12", "u", "l"});
    EXPECT_EQ(place().bitField(), (quor::CanBitField{16, 12, quor::CanEndian::Little}));
    EXPECT_EQ(place().dbcDataType(), CanDataType::Unsigned);
    // The byte order comes last and changes from little to big here. It must leave the 24 and the
    // 16 typed before it as they are.
    enterRow({"24", "16", "s", "b"});
    EXPECT_EQ(place().bitField(), (quor::CanBitField{24, 16, quor::CanEndian::Big}));
}

TEST_F(CanReceiveTabs, EditTheChosenCellOnTypingAndFindNames) {
    addSignal("Oil");
    const CanSetupSignal fuel = addSignal("Fuel");
    select(signal("Oil"));
    clickCell(CanSignalsModel::Name);
    // In the column of names typing searches instead of editing: "fu" selects Fuel, whatever the
    // case, and opens no editor.
    type("fu");
    settle();
    EXPECT_EQ(tab->table().selectedItems(), SetupItems{fuel.channelItem()});
    EXPECT_FALSE(tab->table().grid().openEditor());

    // In the other columns typing opens the cell that was clicked. The row is the selected one,
    // which is Fuel since the search.
    const auto typeInto = [this](int id, const char* text) {
        clickCell(id);
        type(text);
        press(WXK_RETURN);
        settle();
    };
    typeInto(CanSignalsModel::StartBit, "24");
    typeInto(CanSignalsModel::ByteOrder, "le");
    // A double has 64 bits, so choosing the type also sets the length, which nobody typed.
    typeInto(CanSignalsModel::ValueType, "ieee double");
    EXPECT_EQ(fuel.place().bitField(), (quor::CanBitField{24, 64, quor::CanEndian::Little}));
    EXPECT_EQ(fuel.place().dbcDataType(), CanDataType::Double);
}

TEST_F(CanReceiveTabs, SayWhatHasTheNameThatASignalOrMessageIsToHave) {
    CanTransmitMsg::create(*setup, 0, "Dash", quor::CanId(0x100));
    const CanTransmitMsg status = CanTransmitMsg::create(*setup, 0, "Status", quor::CanId(0x101));
    const CanSetupSignal revs = addSignal("Revs");
    addSignal("Oil");
    // Takes signals as well as messages, since both have setName, and returns the text of the
    // refusal.
    const auto refusalOfRename = [this](const auto& renamed, const char* name) {
        return refusalOf([&] { renamed.setName(name); }).toUtf8();
    };
    const std::string ofMessage = "A CAN message that the display sends is already called \"Dash\"",
                      ofChannel = "A channel already exists called \"Oil\"",
                      needed = "Messages that the display sends need other names than channels.";
    EXPECT_THAT(refusalOfRename(revs, "Dash"), testing::HasSubstr(ofMessage));
    EXPECT_THAT(refusalOfRename(status, "Dash"), testing::HasSubstr(ofMessage));
    // A channel refused because of another channel gets no further explanation, so the text ends
    // here. A message gets an extra sentence, since it isn't obvious that it shares its names with
    // channels.
    EXPECT_THAT(refusalOfRename(revs, "Oil"), testing::EndsWith(ofChannel));
    EXPECT_THAT(refusalOfRename(status, "Oil"), testing::HasSubstr(ofChannel + ". " + needed));
}

TEST_F(CanReceiveTabs, KeepARefusedNameInItsOpenCell) {
    addSignal("Fuel");
    const CanSetupSignal oil = addSignal("Oil");
    const quor::PropertyErrorScope errors([this](const std::exception& error) {
        // The answer has to be arranged before the box opens, because the box holds up the code
        // until it is closed.
        inNextNativeDialog([this](GtkDialog*) { press(WXK_RETURN); });
        showErrorMessageBox(String(error.what()));
    });
    // Each of these keys commits the cell, and the last two would also move on to another one.
    for (const int key : {WXK_RETURN, WXK_TAB, WXK_DOWN}) {
        select(oil);
        editCell(CanSignalsModel::Name);
        type("Fuel");
        press(key);
        settle();
        EXPECT_EQ(oil.name(), "Oil");
        ASSERT_TRUE(tab->table().grid().openEditor());
        // The refused text is still in the cell. End moves behind it, so that " 2" is added and
        // doesn't replace it.
        press(WXK_END);
        type(" 2");
        press(WXK_RETURN);
        settle();
        EXPECT_EQ(oil.name(), "Fuel 2");
        // Gives back the old name, so that the next key starts from the same state.
        oil.setName("Oil");
    }
}

TEST_F(CanReceiveTabs, ReadTypedMultiplexValues) {
    const CanMultiplexPropertyPolicy policy;
    EXPECT_EQ(policy.fromText(""), CanMultiplexor());
    EXPECT_EQ(policy.fromText("multipleXOR"), CanMultiplexor{CanMultiplexor::Mode::Multiplexor});
    // A number too large for 32 bits becomes the largest one that fits, not the rest after an
    // overflow.
    EXPECT_EQ(policy.fromText("99999999999"), CanMultiplexor::multiplexed(4294967295));
    EXPECT_EQ(policy.fromText("M"), CanMultiplexor{CanMultiplexor::Mode::Multiplexor});
    // Hexadecimal is marked by 0x in front or h behind, and 0x11 is 16 + 1 = 17. A leading m, with
    // or without an equals sign, is allowed in either case.
    for (const char* const text : {"17", "0x11", "11h", "m17", "m=17", " M=17 "})
        EXPECT_EQ(policy.fromText(text), CanMultiplexor::multiplexed(17)) << text;
    // Text left over after a number, or a prefix without digits, makes the whole text invalid. The
    // result is then no value, which differs from the empty text above.
    for (const char* const text : {"oil", "17x", "0x", "1 7"}) EXPECT_FALSE(policy.fromText(text)) << text;
}

TEST_F(CanReceiveTabs, AreShownInBothThemes) {
    const CanSetupSignal oil = addSignal("Oil");
    addSignal("Fuel").place().setBitOffset(20);
    addSignal("Water", 0x401);
    for (const auto mode : {qwx::ThemeMode::Dark, qwx::ThemeMode::Light}) {
        // The page is built anew for each theme. The theme and its colours have to be in place
        // before open() creates the widgets. The signals belong to the setup, so they outlast the
        // page.
        tab->Destroy();
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        open();
        select(oil);
        keepPicture(*tab, mode == qwx::ThemeMode::Dark ? "can_receive_dark" : "can_receive_light");
    }
}

} // namespace
