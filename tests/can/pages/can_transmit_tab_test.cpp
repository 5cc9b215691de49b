/*
 * Drives the page of CAN transmit messages, that is its two tables, the form beside them and the
 * dialogs they open, and checks the setup and its undo history afterwards. Tests mostly build
 * messages and signals directly in the setup, bring one into view with show(), and then act with
 * the mouse, the keys or the editors of the tables. An answer to a modal dialog is given to
 * inNextDialog() before the action that opens the dialog, because that action returns only after
 * the dialog has ended.
 */
#include "can/pages/can_transmit_tab.h"

#include <gtk/gtk.h>

#include "can/layout/can_cell_colours.h"
#include "can/layout/can_message_view.h"
#include "can/pages/can_port_panel.h"
#include "can/transmit/add_can_transmit_channels_dialog.h"
#include "can/transmit/add_can_transmit_signal_dialog.h"
#include "can/transmit/can_transmit_counter_config_dialog.h"
#include "can/transmit/can_transmit_crc_config_dialog.h"
#include "can/transmit/can_transmit_model.h"
#include "can/transmit/can_transmit_signals_model.h"
#include "can/transmit/transmit_setup.h"
#include "framework/services/message_suppression.h"
#include "setup/panels/current_setup.h"
#include "setup/panels/item_form.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/text_scale.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/empty_notice.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/radio_button.h"
#include "widgets/popups/tool_tip.h"
#include "widgets/properties/properties.h"
#include "widgets/windows/app.h"

using quor::String;
using quor::ValueRole;
using testing::ElementsAre;

namespace {

using Action = ItemTable::Editor::Action;
using Messages = CanTransmitModel;
using Signals = CanTransmitSignalsModel;

class CanTransmitTabs : public ModalDialogTest, protected TransmitSetup {
  protected:
    CanTransmitTabs() {
        frame->SetClientSize(1270, 750);
        open();
    }
    // The theme applies to the whole program and would otherwise carry over into the next test.
    ~CanTransmitTabs() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    void open() {
        tab = new CanTransmitTab(frame);
        tab->SetSize(frame->GetClientSize());
        tab->setSetup(setup);
        settle();
    }
    // Selects the item and switches to its port where needed. A failed assertion leaves only this
    // helper, and the test goes on after the call.
    void show(const Item& item) {
        ASSERT_TRUE(tab->showNode(item));
        settle();
    }
    ItemTable& messages() const { return tab->messageTable(); }
    ItemTable& sent() const { return tab->signalTable(); }
    static qwx::Button& button(ItemTable& table, Action action) { return *table.editor().button(action); }

    // Finds the place of a column among those shown at the moment, or -1 if it is not shown. The
    // place must be asked for anew when the port or format changes: Length is column 5 on a port
    // without FD and column 7 behind FD and BRS.
    static int columnOf(ItemTable& table, int id) {
        const auto& columns = table.model().traits().columns;
        const auto found = std::ranges::find(columns, id, &ItemListModel::Column::columnId);
        return found == columns.end() ? -1 : int(found - columns.begin());
    }
    // Joins the texts of a row, each followed by a bar; row -1 gives the headers. It reads the
    // model of the table and not that of the grid, so sorting the grid does not change which row
    // is meant.
    static String rowText(ItemTable& table, int row) {
        String text;
        for (int column = 0; column < table.model().columnCount(); ++column)
            text +=
                (row < 0 ? table.model().getHeaderText(column) : table.model().getText({row, column})) + "|";
        return text;
    }
    // Returns null if the cell cannot be edited, which several tests check for.
    wxWindow* editCell(ItemTable& table, int row, int id) {
        wxWindow* const editor = table.grid().editCell(row, columnOf(table, id), true);
        settle();
        return editor;
    }
    void enter(ItemTable& table, int row, int id, std::string_view text) {
        ASSERT_TRUE(editCell(table, row, id));
        type(text);
        press(WXK_RETURN);
        settle();
    }
    void clickOk(wxDialog& dialog) { click(*dialog.FindWindow(wxID_OK)); }

    CanTransmitTab* tab = nullptr;
};

TEST_F(CanTransmitTabs, AddRemoveAndClearMessagesInOneStepEach) {
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(button(messages(), Action::Add)); }));
    EXPECT_EQ(message().format(), Format::Dbc);
    message().setFormat(Format::ByteAligned);
    message().setRate(4);
    // The added messages take over the format and rate of the first. The fourth therefore reads
    // "Byte Aligned" and "50Hz", the text for rate 4, and has the identifier 0x103, three after
    // the first.
    for (int count = 0; count < 3; ++count) messages().editor().add();
    EXPECT_EQ(tab->currentMessage(), message("CAN Tx1-4"));
    EXPECT_THAT(rowText(messages(), 3).toUtf8(), testing::HasSubstr("|CAN Tx1-4|Byte Aligned|50Hz|0x103|"));

    show(message("CAN Tx1-2").item());
    click(button(messages(), Action::Remove));
    EXPECT_EQ(lastStep(), "Delete CAN transmit messages");
    // After the second message has been removed, the one behind it becomes the current one.
    EXPECT_EQ(tab->currentMessage(), message("CAN Tx1-3"));

    // Two messages have to survive the clearing: the predefined one on this port, and the one on
    // the other port.
    edit([&] { message().setPredefined(); });
    addMessage(Format::Dbc, 1);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(*tab->buttons().clearPort); }));
    EXPECT_EQ(lastStep(), "Clear CAN transmit items on " + tab->portPanel().portLabel());
    EXPECT_THAT(CanTransmitMsg::listAll(*setup), ElementsAre(message(), message("CAN Tx2-1")));
    EXPECT_FALSE(tab->buttons().addGps->IsShown());
}

TEST_F(CanTransmitTabs, NameANewMessageAsTheUserTypes) {
    for (const char* const name : {"200", "Dash Out"}) {
        // The name is typed straight after the click, so Add has to leave the name ready for
        // typing. The names cover a digit at the start and a space, which must go into the text
        // and not switch the message off.
        click(button(messages(), Action::Add));
        type(name);
        press(WXK_RETURN);
        settle();
        EXPECT_EQ(tab->currentMessage(), message(name));
        EXPECT_TRUE(tab->currentMessage().isEnabled());
    }
}

TEST_F(CanTransmitTabs, BeginWithRoomForWhatTellsMessagesApart) {
    edit([&] {
        port(0).setDataBitRate(2000000);
        port(1).setDataBitRate(0);
    });
    // The port with a data bit rate also shows FD and BRS, so it is given the wider page. On both
    // ports the four columns have to end within the viewport without scrolling.
    for (const auto& [width, portNumber] : {std::pair{1360, 0}, {1240, 1}}) {
        tab->SetSize(width, 750);
        tab->portPanel().selectPort(portNumber);
        settle();
        for (const int id : {Messages::Message, Messages::Rate, Messages::Id, Messages::Length}) {
            const wxRect cell = messages().grid().cellClientRect(0, columnOf(messages(), id));
            EXPECT_LE(cell.GetRight(), messages().grid().viewport().GetClientSize().x) << width << " " << id;
        }
    }
}

TEST_F(CanTransmitTabs, FitOnALaptopWithLargeTexts) {
    // GTK gives this setting in 1024ths of a dot per inch, so the usual 96 dots are 96 * 1024.
    constexpr int usual = 96 * 1024;
    constexpr int laptop = 1220; // the width of the page on a laptop, beside the list of pages
    const int before = tab->GetTextExtent(L"Motor Power").x;
    const auto enlarge = [](int size) {
        g_object_set(gtk_settings_get_default(), "gtk-xft-dpi", size, nullptr);
        qwx::setTextScale(100 * size / usual); // as `App` does
    };
    // Half as large again, which makes the text scale 100 * 3 / 2 = 150.
    enlarge(usual * 3 / 2);
    // The new size reaches the page only after some events. The limit of 5/4 lies between the old
    // width and the expected 3/2, so rounding of the fonts does not matter.
    EXPECT_TRUE(runUntil([&] { return tab->GetTextExtent(L"Motor Power").x > before * 5 / 4; }));
    // A new page is built at the large size, as if the program had been started with it.
    open();
    const CanTransmitMsg message = addMessage();
    message.addChannelSignals(-1, std::vector(1, channel("Fuel")));
    show(message.signalAt(0).item());
    keepPicture(*tab, "can_transmit_large");
    EXPECT_LE(tab->GetSizer()->CalcMin().x, laptop);
    // The setting holds for the whole process. Waiting for the old width makes sure that later
    // tests measure texts at the usual size.
    enlarge(usual);
    EXPECT_TRUE(runUntil([&] { return tab->GetTextExtent(L"Motor Power").x == before; }));
}

TEST_F(CanTransmitTabs, EditMessagesInTheColumnsOfTheirPort) {
    edit([&] {
        port(0).setDataBitRate(0);
        port(1).setDataBitRate(2000000);
    });
    addMessage(Format::Dbc, 1);
    const CanTransmitMsg fd = message("CAN Tx2-1");
    settle();
    // The page is still on port 0, which has no data bit rate and so no columns for FD and BRS.
    // Showing the message of port 1 switches the port and brings them in.
    EXPECT_EQ(rowText(messages(), -1), "Tx|Message|Format|Rate|ID|Length|Wait For All|");
    show(fd.item());
    EXPECT_EQ(rowText(messages(), -1), "Tx|Message|Format|Rate|ID|FD|BRS|Length|Wait For All|");
    const quor::ModelIndex brs(0, columnOf(messages(), Messages::Brs));
    // BRS means something only in an FD frame, so its box must not react while FD is off.
    EXPECT_TRUE(changesNothing(*setup, [&] { messages().grid().toggleCheck(brs); }));
    messages().grid().toggleCheck({0, columnOf(messages(), Messages::CanFd)});
    // Ends with BRS off, which shows that it was on as soon as FD was: the box is toggled just
    // once.
    messages().grid().toggleCheck(brs);
    EXPECT_FALSE(fd.isBrs());
    enter(messages(), 0, Messages::Length, "50");
    // FD frames have fixed lengths above 8 bytes: 12, 16, 20, 24, 32, 48 and 64. The typed 50 is
    // raised to the next one, 64.
    EXPECT_EQ(fd.dlc(), 64);
    enter(messages(), 0, Messages::Message, "Dash");
    EXPECT_EQ(fd.name(), "Dash");

    auto* const rates = dynamic_cast<qwx::ComboBox*>(editCell(messages(), 0, Messages::Rate));
    ASSERT_TRUE(rates);
    // The list begins with the highest rate that the display can send and ends with 1Hz.
    EXPECT_EQ(rates->itemText(0), String("%0Hz").arg(setup->getDisplayType().maximumCanTransmitRate));
    EXPECT_EQ(rates->itemText(int(rates->GetCount()) - 1), "1Hz");
    messages().editor().endEdit();
    fd.addSignal();
    settle();
    // Once the message has a signal, its format is fixed, and the cell opens no editor.
    EXPECT_FALSE(editCell(messages(), 0, Messages::Format));

    // Port 0 has a data bit rate of 0, yet in OBDII mode its columns must include BRS.
    edit([&] { port(0).setObdiiMode(true); });
    tab->portPanel().selectPort(0);
    EXPECT_GE(columnOf(messages(), Messages::Brs), 0);
}

TEST_F(CanTransmitTabs, ChangeNothingByKeysWhileSeveralMessagesAreSelected) {
    for (int count = 0; count < 3; ++count) addMessage();
    settle();
    for (const int id : {Messages::Enable, Messages::Rate, Messages::WaitForAll}) {
        messages().grid().SetFocus();
        // Starts at row 1, and Shift with Down adds row 2. The keys below would toggle a box or
        // open an editor if a single row were selected.
        messages().grid().setSelection(quor::ModelSelection({1, columnOf(messages(), id)}));
        press(WXK_DOWN, wxMOD_SHIFT);
        EXPECT_TRUE(changesNothing(*setup, [&] {
            for (const int key : std::initializer_list<int>{WXK_RETURN, WXK_SPACE, '5', WXK_RETURN})
                press(key);
        }));
    }
}

TEST_F(CanTransmitTabs, OnlyShowWhatIsPredefinedAndHideWhatIsProtected) {
    const CanTransmitSignal kept = addMessage().addSignal(-1, Type::Crc);
    const CanTransmitSignal secret = addMessage(Format::Dbc, modelCanPort).addSignal();
    edit([&] {
        kept.message().setPredefined();
        kept.message().item()->deleteValue(VID_HIDDEN); // as in setups of older programs
    });
    // Comes after the items have been created, since the port is to be protected with a signal
    // already in it.
    protectModelPort();
    EXPECT_TRUE(changesNothing(*setup, [&] {
        // A predefined signal can be shown and selected, but the buttons, the form, the cells and
        // the deletions must all leave it alone.
        show(kept.item());
        for (const qwx::Button* each : {&button(sent(), Action::Add), &button(sent(), Action::Remove),
                                        tab->buttons().configure, tab->buttons().importSignals})
            EXPECT_FALSE(each->IsEnabled());
        EXPECT_TRUE(tab->form().items().empty());
        EXPECT_FALSE(editCell(sent(), 0, Signals::Position));
        EXPECT_FALSE(editCell(messages(), 0, Messages::Id));
        messages().grid().toggleCheck({0, 0});
        sent().deleteSelection();
        messages().deleteSelection();

        // The page refuses the signal of the protected port and then lists no messages, so that
        // nothing of the port's content can be seen.
        EXPECT_FALSE(tab->showNode(secret.item()));
        settle();
        EXPECT_TRUE(messages().model().items().empty());
        EXPECT_TRUE(tab->GetChildren().front()->IsShown());
        EXPECT_FALSE(button(messages(), Action::Add).IsEnabled() || tab->buttons().clearPort->IsEnabled());
    }));
}

TEST_F(CanTransmitTabs, ShowSignalsInTheColumnsOfTheirFormatAndColourTheirFaults) {
    const CanTransmitMsg aligned = addMessage(Format::ByteAligned), dbc = addMessage();
    // An inverse scalar divides: 3 stays 3 in its own column, while the summary gives the factor 1
    // / 3 as 0.3333333333.
    aligned.addChannelSignals(-1, std::vector{channel("Oil Temp")}).front().setInverseScalar(3);
    show(aligned.item());
    EXPECT_EQ(rowText(sent(), -1),
              "Channel|Identifier|Summary|Type|Byte Offset|Scalar (Inverse)|Offset (Inverse)|Units "
              "Conversion|Export Units|");
    EXPECT_EQ(rowText(sent(), 0),
              "Oil Temp|Oil_Temp|byte 0, Unsigned Int16 LE; x 0.3333333333 + 0|Unsigned Int16 LE|0|3|0|||");

    for (const CanTransmitSignal& fuel : dbc.addChannelSignals(-1, std::vector(3, channel("Fuel"))))
        fuel.setBitLength(8);
    // Sets up the faults. The first signal holds bits 0 to 7 and this one bits 4 to 11, so both
    // are coloured as overlapping. The third would run from bit 60 to 67, past bit 63, the last of
    // eight bytes.
    dbc.signalAt(1).setStartBit(4);
    dbc.signalAt(2).setStartBit(60);
    dbc.addSignal(-1, Type::Boolean).setStartBit(24);
    dbc.addSignal(-1, Type::Hour).setStartBit(32);
    show(dbc.item());
    EXPECT_EQ(rowText(sent(), -1),
              "Channel|Identifier|Summary|Type|Start Bit|Bit Length|DBC Scalar|DBC Offset|Export Units|");
    EXPECT_EQ(rowText(sent(), 1), "Fuel|Fuel_2|bit 4, 8 bits, unsigned, LE|Channel|4|8|1|0||");
    EXPECT_EQ(rowText(sent(), 4), "{Hour}|Hour|bit 32, 8 bits, Hour, LE|Hour|32|8|1|0||");
    const auto backgrounds = [&](int id) {
        std::vector<std::optional<quor::ColourRgba>> colours;
        for (int row = 0; row < 5; ++row)
            colours.push_back(
                sent().model().getColour({row, columnOf(sent(), id)}, ValueRole::BackgroundColour));
        return colours;
    };
    const auto none = std::nullopt;
    EXPECT_THAT(backgrounds(Signals::Position), ElementsAre(overlapBackground(), overlapBackground(),
                                                            faultBackground(), faultBackground(), none));
    // The Boolean was added without a channel and is marked here. The Hour has none either, but
    // needs none, as its name stands in braces instead.
    EXPECT_THAT(backgrounds(Signals::Channel), ElementsAre(none, none, none, faultBackground(), none));

    // Column 1 holds the identifier. It is grey while it is derived from the channel, and has no
    // colour of its own once somebody has typed one.
    const auto identifierColour = [&] { return sent().model().getColour({0, 1}, ValueRole::TextColour); };
    EXPECT_EQ(identifierColour(), greyTextIf(true));
    // A digit at the start and the space are dropped, while the underscore and the later digit
    // stay: "9a b_2" becomes "ab_2".
    enter(sent(), 0, Signals::Identifier, "9a b_2");
    EXPECT_EQ(dbc.signalAt(0).identifier(), "ab_2");
    EXPECT_EQ(identifierColour(), none);
    // Moves the second signal to bits 12 to 19, clear of bits 0 to 7, so the first one loses its
    // colour as well.
    enter(sent(), 1, Signals::Position, "12");
    EXPECT_EQ(backgrounds(Signals::Position)[0], none);

    sortTable(sent(), columnOf(sent(), Signals::Position), quor::ModelSortMode::Ascending);
    dbc.signalAt(0).setStartBit(9);
    settle();
    // Asks the model of the grid, which follows the sorting. The smallest start bit is now 9,
    // before 12, 24, 32 and 60.
    EXPECT_EQ(sent().grid().model()->getText({0, columnOf(sent(), Signals::Position)}), "9");
    sortTable(sent(), 0, quor::ModelSortMode::None);
}

TEST_F(CanTransmitTabs, TellASummaryThatIsCutOff) {
    const CanTransmitMsg message = addMessage();
    message.addChannelSignals(-1, std::vector{channel("Fuel")});
    show(message.item());
    qwx::AbstractGrid& grid = sent().grid();
    const int column = columnOf(sent(), Signals::Summary);
    // Too narrow for the summary, so that the cell has something to tell in a tool tip.
    grid.setColumnWidth(column, 60);
    grid.ensureVisible(0, column);
    settle();
    const wxRect cell = grid.cellClientRect(0, column);
    moveMouse(grid.viewport(), cell.GetPosition() + cell.GetSize() / 2);
    // Asks for the tip directly and does not wait for it to appear. The mouse was moved first,
    // because the answer depends on the cell below it.
    QwxToolTipQueryEvent question(&grid.viewport());
    grid.viewport().HandleWindowEvent(question);
    EXPECT_EQ(String(grid.viewport().GetToolTipText()), "bit 0, 16 bits, unsigned, LE");
}

TEST_F(CanTransmitTabs, ShowTheWholeSummaryInTheForm) {
    const CanTransmitMsg message = addMessage();
    message.addChannelSignals(-1, std::vector(2, channel("Fuel")));
    // A factor and an offset with many digits make this summary much longer than that of the first
    // signal.
    message.signalAt(1).setDbcFactor(0.0123);
    message.signalAt(1).setDbcOffset(-1234.5);
    const auto shownSummary = [&]() -> const qwx::Label* {
        for (wxWindow* const child : tab->form().GetChildren())
            if (auto* const label = dynamic_cast<qwx::Label*>(child);
                label && label->IsShown() && label->GetLabel().StartsWith(L"bit "))
                return label;
        return nullptr;
    };
    // Goes from the short text to the long one and back, so the label has to grow and also to
    // shrink again.
    for (const int index : {0, 1, 0}) {
        const CanTransmitSignal signal = message.signalAt(index);
        show(signal.item());
        const qwx::Label* const summary = shownSummary();
        ASSERT_TRUE(summary);
        String text = summary->GetLabel();
        // The label may break the text into lines, so the breaks are turned back into spaces
        // before comparing.
        text.Replace(L"\n", L" ");
        EXPECT_EQ(text, signal.summary());
        EXPECT_GE(summary->GetSize().x, summary->GetBestSize().x) << index;
        // The height has to match exactly: less would cut lines off, and more would leave a gap
        // from a longer text shown before.
        EXPECT_EQ(summary->GetSize().y, summary->GetBestSize().y) << index;
    }
}

TEST_F(CanTransmitTabs, EditTheSelectedSignalsInTheForm) {
    const CanTransmitMsg dbc = addMessage();
    dbc.addChannelSignals(-1, std::vector(2, channel("Fuel")));
    show(dbc.item());
    sent().selectAll();
    settle();
    // The properties of the form are named after the column ids of the table of signals, written
    // as text.
    const auto property = [&](int id) {
        return tab->form().properties().tree().findProperty(quor::toString(id));
    };
    // The form takes the scalar as a divisor, so 10 gives the factor 0.1. The second signal is
    // checked because the value has to reach the whole selection.
    property(Signals::Scalar)->setStringValue("10");
    EXPECT_EQ(dbc.signalAt(1).scaling().factor, 0.1);
    // A counter has no source channel, so both signals lose theirs. One undo has to bring both
    // back, which makes the change of the selection a single step.
    property(Signals::Type)->setStringValue("Counter");
    EXPECT_FALSE(dbc.signalAt(0).sourceChannel() || dbc.signalAt(1).sourceChannel());
    history.undo();
    EXPECT_TRUE(dbc.signalAt(0).sourceChannel() && dbc.signalAt(1).sourceChannel());

    show(dbc.signalAt(1).item());
    property(Signals::Channel)->setStringValue("Oil Temp");
    EXPECT_EQ(dbc.signalAt(1).sourceChannel(), channel("Oil Temp"));
    dbc.setCanFd(true);
    // A float has a fixed size, so its bit length can no longer be edited.
    property(Signals::Encoding)->setStringValue("Float");
    settle();
    EXPECT_FALSE(property(Signals::BitLength)->isEnabled());
    auto* const position = findIn<qwx::SpinBox>(tab->form());
    ASSERT_TRUE(position);
    // 64 bytes, the longest FD frame, have the bits 0 to 511, so 600 is cut down to 511.
    position->setValue(600);
    EXPECT_EQ(position->value(), 511);
}

TEST_F(CanTransmitTabs, WriteNothingOfAnEditorWhoseSignalOrSetupGoes) {
    const CanTransmitMsg dbc = addMessage();
    dbc.addChannelSignals(-1, std::vector{channel("Oil Temp")});
    for (const int id : {Signals::Identifier, Signals::Position, Signals::DbcScalar, Signals::Channel}) {
        const uint64_t before = treeHash(*setup);
        show(dbc.addChannelSignals(-1, std::vector{channel("Fuel")}).front().item());
        // Taken after the signal was added. Undoing until the history lies before this position
        // takes back what the editor has written and then the signal itself, while the editor is
        // still open.
        const int position = setup->getUndoPosition();
        ASSERT_TRUE(editCell(sent(), 1, id));
        if (id != Signals::Channel) type(id == Signals::Identifier ? "a" : "3");
        while (setup->getUndoPosition() >= position) history.undo();
        settle();
        // Ending the edit now must write nothing: the tree has to be as before, and a new change
        // would also have removed the steps to redo.
        sent().editor().endEdit();
        EXPECT_EQ(treeHash(*setup), before) << id;
        EXPECT_TRUE(history.canRedo()) << id;
    }
    // The same with the whole setup taken away from the page while a number is half typed.
    ASSERT_TRUE(editCell(sent(), 0, Signals::DbcScalar));
    type("3");
    EXPECT_TRUE(changesNothing(*setup, [&] {
        tab->setSetup(nullptr);
        settle();
    }));
}

TEST_F(CanTransmitTabs, AddChannelsBehindTheCurrentSignal) {
    const CanTransmitMsg dbc = addMessage();
    dbc.addSignal();
    dbc.addSignal();
    show(dbc.signalAt(0).item());
    // Registered before add() below, which opens the dialog and returns only after it has been
    // accepted.
    inNextDialog([this](wxDialog& window) {
        auto& dialog = dynamic_cast<AddCanTransmitSignalDialog&>(window);
        EXPECT_FALSE(dialog.FindWindow(wxID_OK)->IsEnabled());
        click(*dialog.specialButton);
        EXPECT_EQ(dialog.specialType(), Type::Hour);
        auto& notice = *findIn<qwx::EmptyNotice>(dialog);
        // No channel matches "Text", so the notice of an empty list appears; "Fuel" brings a
        // match, and the notice has to go again.
        for (const char* const name : {"Text", "Fuel"}) {
            typeOver(*findIn<qwx::TextEdit>(dialog), name);
            EXPECT_TRUE(runUntil([&] { return notice.IsShown() == (name == std::string("Text")); })) << name;
        }
        dialog.selectChannel(channels.findByName("Fuel"));
        keepPicture(dialog, "can_transmit_add_signal");
        clickOk(dialog);
    });
    sent().editor().add();
    EXPECT_EQ(lastStep(), "Add CAN transmit signals on " + tab->portPanel().portLabel());
    // The first of two signals was selected, so the new one goes to index 1 and not to the end.
    // The table and the view of the frame must both select it.
    EXPECT_EQ(tab->currentSignal(), dbc.signalAt(1));
    EXPECT_EQ(dbc.signalAt(1).sourceChannel(), channel("Fuel"));
    EXPECT_EQ(tab->frameView().selectedSignal(), 1);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(button(sent(), Action::Remove)); }));
    settle();
    EXPECT_EQ(tab->currentMessage(), dbc);
}

TEST_F(CanTransmitTabs, AddACrcAndGiveItASharedPreset) {
    show(addMessage().item());
    // Taken with the message already there, so that undoing the CRC alone has to lead back to this
    // state.
    const uint64_t before = treeHash(*setup);
    const auto configure = [this](wxDialog& window) {
        auto& dialog = dynamic_cast<CanTransmitCrcConfigDialog&>(window);
        EXPECT_EQ(String(dialog.knownCrc->GetValue()), "CRC-8/SMBUS");
        dialog.knownCrc->selectItem("CRC-16/MODBUS");
        // "Custom" cannot be chosen as such: while the numbers still match a known CRC, the box
        // goes back to its name. Only a changed number or option makes it "Custom", as the click
        // below does.
        dialog.knownCrc->selectItem("Custom");
        EXPECT_EQ(String(dialog.knownCrc->GetValue()), "CRC-16/MODBUS");
        click(*dialog.reflectOutput);
        EXPECT_EQ(String(dialog.knownCrc->GetValue()), "Custom");
        EXPECT_EQ(dialog.preview->message().fields.at(0).bits.length, 16);

        // Adds three ranges of {0, 0}. The last one then begins at -2 and goes up twice to the
        // first place, and one of the two others is removed, which leaves {-2, 0} and {0, 0}.
        for (int count = 0; count < 3; ++count) click(*dialog.rangeEditor.button(Action::Add));
        dialog.rangeEditor.grid().setSelection(quor::ModelSelection({2, 0}));
        dialog.rangeEditor.grid().SetFocus();
        type("-2");
        press(WXK_RETURN);
        click(*dialog.rangeEditor.button(Action::Up));
        click(*dialog.rangeEditor.button(Action::Up));
        dialog.rangeEditor.grid().moveSelection(0, 1);
        click(*dialog.rangeEditor.button(Action::Remove));

        // The prompt for the name opens within this dialog, so its answer has to be registered
        // before the button is pressed.
        inNextDialog([this](wxDialog& prompt) {
            type("Chassis");
            clickOk(prompt);
        });
        dialog.addPreset->press();
        EXPECT_EQ(String(dialog.profile->GetValue()), "New: Chassis");
        settle();
        keepPicture(dialog, "can_transmit_crc");
        clickOk(dialog);
    };
    inNextDialog([&](wxDialog& window) {
        dynamic_cast<AddCanTransmitSignalDialog&>(window).typeChoice->selectItem("CRC");
        clickOk(window);
    });
    // The dialog that configures the CRC opens after the CRC has been added and selected.
    const quor::SignalConnection link =
        sent().selectionChanged.connect([&](const SetupItems&) { inNextDialog(configure); });
    sent().editor().add();
    // Without this, later changes of the selection would register further answers for dialogs that
    // do not open.
    link.disconnect();
    settle();
    const CanTransmitSignal crc = tab->currentSignal();
    ASSERT_TRUE(crc.crcPreset());
    // CRC-16/MODBUS has the polynomial 0x8005, starts with 0xFFFF and reflects both input and
    // output. The fifth value is false because the output was switched in the dialog.
    EXPECT_EQ(CanTransmitCrcDefinition::of(crc),
              (CanTransmitCrcDefinition{0x8005, 0xFFFF, 0, true, false, 0, {{-2, 0}, {0, 0}}}));
    EXPECT_EQ(crc.bitLength(), 16);

    inNextDialog([this](wxDialog& window) {
        auto& dialog = dynamic_cast<CanTransmitCrcConfigDialog&>(window);
        EXPECT_EQ(String(dialog.profile->GetValue()), "Chassis");
        // Without the preset the dialog shows the signal's own numbers, here the polynomial 7 of
        // CRC-8/SMBUS.
        dialog.profile->setSelection(0);
        EXPECT_EQ(dialog.polynomial->value(), 7u);
        dialog.profile->setSelection(1);
        // Removing the preset keeps its numbers in the fields. With no preset left, there is
        // nothing to choose or remove, and cancelling has to leave the preset in the setup.
        click(*dialog.removePreset);
        EXPECT_EQ(dialog.polynomial->value(), 0x8005u);
        EXPECT_FALSE(dialog.profile->IsEnabled() || dialog.removePreset->IsEnabled());
        dialog.cancel();
    });
    EXPECT_TRUE(changesNothing(*setup, [&] { tab->buttons().configure->press(); }));
    // A single undo has to take back the signal, its configuration and the new preset together.
    history.undo();
    settle();
    EXPECT_EQ(treeHash(*setup), before) << "adding and configuring are one step";
}

TEST_F(CanTransmitTabs, KeepACounterOrCrcWhoseConfigurationIsCancelled) {
    show(addMessage().addSignal().item());
    // Set just before the first dialog is accepted, and cleared by the first change of the
    // selection after that. So exactly one answer is registered for each configuration, however
    // often the selection changes.
    bool isAdding = false;
    const quor::SignalConnection link = sent().selectionChanged.connect([&](const SetupItems&) {
        if (std::exchange(isAdding, false))
            inNextDialog([](wxDialog& window) { dynamic_cast<qwx::Dialog&>(window).cancel(); });
    });
    for (const char* const type : {"Counter", "CRC"}) {
        inNextDialog([&](wxDialog& window) {
            dynamic_cast<AddCanTransmitSignalDialog&>(window).typeChoice->selectItem(type);
            isAdding = true;
            clickOk(window);
        });
        // Cancelling the configuration drops only the configuration. The signal itself stays, and
        // adding it is one step.
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { sent().editor().add(); })) << type;
        EXPECT_TRUE(std::ranges::any_of(tab->currentMessage().signals(), [&](const CanTransmitSignal& each) {
            return canTransmitTypeName(each.type()) == type;
        }));
    }
}

TEST_F(CanTransmitTabs, ConfigureACounterThatFits) {
    const CanTransmitSignal counter = addMessage().addSignal(-1, Type::Counter);
    show(counter.item());
    inNextDialog([this](wxDialog& window) {
        auto& dialog = dynamic_cast<CanTransmitCounterConfigDialog&>(window);
        // The width that the dialog begins with reaches past bit 63 from here, so accepting is
        // refused and the dialog stays open. With a width of 4 the counter takes bits 60 to 63 and
        // just fits.
        dialog.placeControls.startBit->setValue(60);
        {
            // Limited to the refused attempt by its block, so that messages are suppressed no
            // longer than needed.
            const quor::MessageSuppression quiet;
            dialog.accept();
        }
        EXPECT_FALSE(dialog.hasEnded());
        dialog.placeControls.width->setValue(4);
        click(*dialog.counterName, {20, 10});
        type("alive 1");
        keepPicture(dialog, "can_transmit_counter");
        clickOk(dialog);
    });
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { tab->buttons().configure->press(); }));
    EXPECT_EQ(counter.counterName(), "alive 1");
    EXPECT_EQ(counter.summary(), "bit 60, 4 bits, Counter, LE");
}

TEST_F(CanTransmitTabs, ImportChannelsIntoNewMessages) {
    inNextDialog([this](wxDialog& window) {
        auto& dialog = dynamic_cast<AddCanTransmitChannelsDialog&>(window);
        // Adds a channel through the picker, a second dialog that opens on top of this one and
        // needs its answer registered first.
        const auto pick = [&](const char* name) {
            inNextDialog([&](wxDialog& picker) {
                dynamic_cast<ChannelSelectionDialog&>(picker).selectChannel(channels.findByName(name));
                clickOk(picker);
            });
            dialog.editor.button(Action::Add)->press();
        };
        pick("Fuel");
        dialog.editor.grid().setModelSelection(quor::ModelSelection(quor::ModelIndex(0, -1)));
        dialog.editor.remove();
        // With its only channel removed again, the list is empty and there is nothing to import.
        EXPECT_FALSE(dialog.FindWindow(wxID_OK)->IsEnabled());
        for (const char* name : {"Oil Temp", "Fuel", "Oil Temp"}) pick(name);
        dialog.dataType->selectItem("Double 64-bit");
        // 0x7FF is the highest standard identifier, so a second message would find none after it,
        // and the dialog has to refuse. From 0x300 on, the two messages get 0x300 and 0x301.
        dialog.startingId->setValue(quor::CanId(0x7FF));
        {
            const quor::MessageSuppression quiet;
            dialog.accept();
        }
        EXPECT_FALSE(dialog.hasEnded());
        dialog.startingId->setValue(quor::CanId(0x300));
        settle();
        keepPicture(dialog, "can_transmit_import");
        clickOk(dialog);
    });
    tab->buttons().importMessages->press();
    // Three channels were picked, but "Oil Temp" twice. A 64-bit value fills a frame of eight
    // bytes, so the two different channels need one message each.
    EXPECT_EQ(messages().model().items().size(), 2u);
    EXPECT_EQ(tab->currentMessage(), message("CAN Tx-1"));
    EXPECT_EQ(message("CAN Tx-2").canId(), quor::CanId(0x301));
}

TEST_F(CanTransmitTabs, AddTheGpsMessagesOfADisplayThatHasAReceiver) {
    const TransmitSetup withGps(DISPLAY_KLX_JW7);
    tab->setSetup(withGps.setup);
    settle();
    ASSERT_TRUE(tab->buttons().addGps->IsShown());
    tab->buttons().addGps->press();
    EXPECT_EQ(messages().model().items().size(), 3u);
    const quor::MessageSuppression quiet;
    // The messages are there already, so pressing the button again must add nothing.
    EXPECT_TRUE(changesNothing(*withGps.setup, [&] { tab->buttons().addGps->press(); }));
    // The other setup is local to this test and is destroyed before the page, so the page has to
    // let go of it first.
    tab->setSetup(nullptr);
}

TEST_F(CanTransmitTabs, AreShownInBothThemes) {
    const CanTransmitMsg dbc = addMessage();
    addMessage(Format::ByteAligned);
    dbc.addChannelSignals(-1, std::vector{channel("Oil Temp"), channel("Fuel")});
    dbc.signalAt(0).setBitLength(12);
    dbc.addSignal();
    const CanTransmitSignal crc = dbc.addSignal(-1, Type::Crc);
    // Bit 56 begins the last of eight bytes, behind the other signals.
    crc.setStartBit(56);
    edit([&] { CanTransmitCrcDefinition{.ranges = {{0, -1}}}.write(*crc.item()); });
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        tab->Destroy();
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        open();
        // The signal belongs to the setup and not to the page, so it can be shown again on each
        // new page.
        show(crc.item());
        keepPicture(*tab, mode == qwx::ThemeMode::Dark ? "can_transmit_dark" : "can_transmit_light");
    }
}

} // namespace
