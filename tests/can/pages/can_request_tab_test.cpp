/*
 * Drives the page of CAN requests with clicks and key presses, and checks what comes out in the
 * setup, the undo history and the texts of the grid. The fixture opens the page in a frame on the
 * setup that its base class provides, so a test can change a request through the page and read it
 * from the setup, or the other way round. The grid is brought up to date by settle(), which is why
 * the helpers that click, type or add a request end with it.
 */
#include "can/pages/can_request_tab.h"

#include <wx/modalhook.h>

#include "can/can_setup.h"
#include "can/pages/can_port_panel.h"
#include "can/receive/can_request_model.h"
#include "can/transmit/can_transmit_msg.h"
#include "setup/model/can_port_items.h"
#include "support/modal_dialog_test.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/inputs/check_box.h"
#include "widgets/windows/app.h"

using quor::CanId;
using quor::String;
using Action = ItemTable::Editor::Action;
using enum CanRequestModel::ColumnId;

namespace {

/// Calls a function when a dialog is about to open. A wait for the dialog may begin only then: if the dialog
/// opened within the wait, it would get no answer.
struct BeforeDialog final : wxModalDialogHook {
    // The function is stored before Register() makes the hook active, so Enter() cannot meet an
    // empty one. The hook stays active for as long as the object lives.
    explicit BeforeDialog(std::function<void()> prepare) : prepare(std::move(prepare)) { Register(); }
    int Enter(wxDialog*) override {
        prepare();
        // With wxID_NONE the dialog opens as usual; another value would be taken as its result,
        // and it would not be shown.
        return wxID_NONE;
    }
    void Exit(wxDialog*) override {}

    const std::function<void()> prepare;
};

class CanRequestTabs : public ModalDialogTest, protected CanSetup {
  protected:
    CanRequestTabs() {
        frame->SetClientSize(1100, 600);
        open();
    }
    // Both settings belong to the whole program and are changed by some tests. Left as they are,
    // the next test would begin with decimal identifiers or a fixed theme.
    ~CanRequestTabs() override {
        qwx::setHexCanIds(true);
        qwx::App::useTheme(qwx::ThemeMode::Native);
    }

    // Can be called again after the old page has been destroyed, as the test of the themes does.
    void open() {
        tab = new CanRequestTab(frame);
        tab->setSetup(setup);
        settle();
    }
    // The rate is a time in milliseconds: 20 is shown as "Every 20ms", and 0 as "Startup Only".
    CanRequestItem addRequest(uint16_t rate, uint32_t portNumber = 0) {
        const CanRequestItem added = CanRequestItem::create(*setup, {}, portNumber);
        added.setRate(rate);
        settle();
        return added;
    }
    CanRequestItem request(size_t place = 0) const { return requests().at(place); }

    qwx::AbstractModelGrid& grid() const { return tab->table().grid(); }
    // Ends each cell with a semicolon, so that an empty cell still counts: two rows of "Startup
    // Only" give "Startup Only;Startup Only;", and a grid without rows gives an empty text.
    String columnText(int column) const {
        String text;
        for (int row = 0; row < grid().rowCount(); ++row) text += grid().cellText(row, column) + ";";
        return text;
    }
    void clickCell(int row, int column) {
        const wxRect cell = grid().cellClientRect(row, column);
        click(grid().viewport(), cell.GetPosition() + cell.GetSize() / 2);
        settle();
    }
    // The click may open the editor by itself, so F2 is pressed only if none is open. A cell that
    // cannot be edited leaves openEditor() null, which callers check.
    void editCell(int row, int column) {
        clickCell(row, column);
        if (!grid().openEditor()) press(WXK_F2);
        settle();
    }
    void enter(int row, int column, std::string_view text) {
        editCell(row, column);
        type(text);
        press(WXK_RETURN);
        settle();
    }
    void clickButton(Action action) {
        click(*tab->table().editor().button(action));
        settle();
    }

    CanRequestTab* tab = nullptr;
};

} // namespace

TEST_F(CanRequestTabs, GoOnWithTheNextRequestAfterTheLastByte) {
    clickButton(Action::Add);
    request().setRate(0); // enables the delay
    settle();
    // The eighth byte is the last of a new request. Tab followed by Return must then add a second
    // request, even though the delay, enabled by the rate of 0, could take the focus.
    enter(0, FirstByte + 7, "C");
    press(WXK_TAB);
    press(WXK_RETURN);
    settle();
    EXPECT_EQ(requests().size(), 2u);
    press(WXK_ESCAPE);

    // A length of 2 leaves bytes 0 and 1, so the cell at FirstByte + 1 is now the last one that
    // can be edited.
    request(1).setDlc(2);
    editCell(1, FirstByte + 1);
    type("D");
    press(WXK_TAB);
    press(WXK_RETURN);
    settle();
    EXPECT_EQ(requests().size(), 3u) << "also after the last byte of a shorter one";
    press(WXK_ESCAPE);

    // With a length of 0 there is no byte to go to. Tab has to store the typed 1 first, so that
    // byte 0 exists when the focus moves on and receives the "E".
    request(2).setDlc(0);
    editCell(2, Length);
    type("1");
    press(WXK_TAB);
    type("E");
    press(WXK_RETURN);
    settle();
    EXPECT_EQ(request(2).byteAt(0), 0xE) << "which could be edited only then";
}

TEST_F(CanRequestTabs, HaveTheirButtonsInOrder) {
    const ItemTable::Editor& editor = tab->table().editor();
    const std::vector<const wxWindow*> order{&tab->clearButton(), &tab->delayEdit(),
                                             editor.button(Action::Add), editor.button(Action::Remove)};
    // Compares the left edges only. The check fails as soon as one control begins to the left of
    // the one named before it.
    EXPECT_TRUE(
        std::ranges::is_sorted(order, {}, [](const wxWindow* each) { return each->GetPosition().x; }));
}

TEST_F(CanRequestTabs, EditTheChosenCellOnTyping) {
    addRequest(20);
    // Uses clickCell() and not editCell(), because the typed digit itself has to reach the cell
    // without F2.
    clickCell(0, Length);
    type("2");
    press(WXK_RETURN);
    settle();
    EXPECT_EQ(request().dlc(), 2);
}

TEST_F(CanRequestTabs, AddRequestsLikeTheSelectedOne) {
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { clickButton(Action::Add); }));
    settle();
    EXPECT_FALSE(tab->delayEdit().IsEnabled());
    // A rate of 0 enables the delay and marks this request, so that the next one shows whether it
    // took over the rate of the selected row.
    request().setRate(0);
    clickCell(0, Name);
    clickButton(Action::Add);
    EXPECT_EQ(columnText(When), "Startup Only;Startup Only;");
    EXPECT_EQ(tab->table().selectedItems(), SetupItems{request(1).item()});

    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        typeOver(tab->delayEdit(), "3");
        press(WXK_RETURN);
    }));
    // The delay is stored once, at the item of the port, and not with the requests that use it.
    EXPECT_EQ(port().item()->getInteger(VID_MILLISECS), 3u);
    history.undo();
    settle();
    EXPECT_EQ(tab->delayEdit().value(), 0u);
}

TEST_F(CanRequestTabs, AddRequestsUnderFreeIdentifiers) {
    addSignal("Revs", 0x100);
    CanTransmitMsg::create(*setup, 0, "Out", CanId(0x101));
    settle();
    clickButton(Action::Add);
    clickButton(Action::Add);
    // 0x100 is taken by the signal and 0x101 by the transmit message, so the two requests get
    // 0x102 and 0x103. The transmit message created next gets 0x104, as it must pass over the
    // requests too.
    EXPECT_EQ(columnText(Id), "0x102;0x103;");
    EXPECT_EQ(CanTransmitMsg::createOnPort(*setup, {}, 0).canId(), CanId(0x104));
}

TEST_F(CanRequestTabs, SortByTimeAndRemoveFromTheChosenPort) {
    for (const uint16_t rate : {1000, 20, 100}) addRequest(rate);
    // Lies on the second port and must stay out of the rows below until that port is selected.
    addRequest(500, 1);
    EXPECT_EQ(columnText(When), "Every 20ms;Every 100ms;Every 1000ms;");
    // Row 0 is the request of 20 ms, though it was created second, because the rows are sorted by
    // time.
    clickCell(0, When);
    clickButton(Action::Remove);
    EXPECT_EQ(lastStep(), "Delete CAN items");
    EXPECT_EQ(columnText(When), "Every 100ms;Every 1000ms;");
    EXPECT_EQ(tab->table().selectedItems(), SetupItems{request(1).item()});

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(tab->clearButton()); }));
    // Port numbers count from 0 in the code and from 1 in texts, so "Port 1" is port number 0.
    EXPECT_EQ(lastStep(), "Delete all CAN Request items on Port 1");
    EXPECT_EQ(grid().rowCount(), 0);
    tab->portPanel().selectPort(1);
    EXPECT_EQ(columnText(When), "Every 500ms;");

    edit([&] { port(modelCanPort).item()->insertValueT<bool>(VID_PROTECTED, true); });
    tab->portPanel().selectPort(modelCanPort);
    settle();
    EXPECT_TRUE(changesNothing(*setup, [&] { clickButton(Action::Add); }));
    tab->setSetup(nullptr);
    EXPECT_FALSE(tab->clearButton().IsEnabled());
}

TEST_F(CanRequestTabs, TakeWhatIsTypedIntoCells) {
    addRequest(100);
    // The length comes last on purpose: a length of 2 makes the cells from the third byte on
    // empty, while the "c" typed into the second byte stays.
    const std::pair<int, const char*> entries[] = {
        {Name, "Wake"}, {Id, "7df"}, {FirstByte + 1, "c"}, {Length, "2"}};
    for (const auto& [column, text] : entries) {
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { enter(0, column, text); })) << text;
        EXPECT_FALSE(grid().openEditor()) << text;
        settle();
    }
    String row;
    // Relies on the column ids from Name to the bytes following one another without a gap. With
    // one row, columnText() adds exactly one cell for each column.
    for (int column = Name; column <= FirstByte + 2; ++column) row += columnText(column);
    EXPECT_EQ(row, "Wake;Every 100ms;0x7DF;2;0x00;0x0C;;");
    editCell(0, FirstByte + 2);
    EXPECT_FALSE(grid().openEditor());
}

TEST_F(CanRequestTabs, KeepTheEditorOfACellThroughItsOwnChangesOnly) {
    addRequest(100);
    editCell(0, Length);
    // The weak reference becomes null when the window is destroyed, so the check below tells an
    // editor that was kept from a new one.
    const wxWeakRef<wxWindow> editor = grid().openEditor();
    press(WXK_DOWN);
    press(WXK_DOWN);
    settle();
    // The length starts at 8 and each Down takes one off, writing to the setup at once. The editor
    // has to survive the changes that it makes itself.
    EXPECT_EQ(request().dlc(), 6);
    ASSERT_TRUE(editor && grid().openEditor() == editor);

    history.undo();
    settle();
    EXPECT_NE(grid().openEditor(), editor.get());
    EXPECT_EQ(request().dlc(), 7);
    // After the undo the cell shows 7 again. Had the editor written its old 6 while closing, that
    // new change would have removed the step to redo.
    EXPECT_TRUE(history.canRedo());
    press(WXK_DOWN);
    EXPECT_EQ(request().dlc(), 6);

    typeOver("1");
    // A change from elsewhere arrives while a "1" is typed but not yet stored. It must not replace
    // the text, which Return stores afterwards.
    request().setRate(200);
    settle();
    press(WXK_RETURN);
    EXPECT_EQ(request().dlc(), 1) << "what somebody types stays";
    editCell(0, Name);
    type("Half typed");
    EXPECT_TRUE(changesNothing(*setup, [&] {
        tab->setSetup(nullptr);
        settle();
    }));
}

TEST_F(CanRequestTabs, AskWhichFrameToRespondTo) {
    addRequest(1000);
    const auto chooseRespond = [&](std::string_view typed, int lastKey) {
        bool wasAsked = false;
        editCell(0, When);
        // The answer is registered when the dialog begins to open, and not before the keys that
        // lead to it. The hook lives to the end of this function and so covers the wait below.
        const BeforeDialog hook([&] {
            inNextDialog([&](wxDialog&) {
                type(typed);
                press(lastKey);
                wasAsked = true;
            });
        });
        press(WXK_DOWN);
        press(WXK_RETURN);
        // Without this wait a dialog that never opened would go unnoticed, since the answer would
        // simply not run.
        EXPECT_TRUE(runUntil([&] { return wasAsked; }));
        settle();
    };
    EXPECT_TRUE(changesNothing(*setup, [&] { chooseRespond("", WXK_ESCAPE); }));
    EXPECT_FALSE(grid().openEditor());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { chooseRespond("123", WXK_RETURN); }));
    EXPECT_EQ(columnText(When), "Rsp: 0x123;");

    wxWindow* const hexBox = wxWindow::FindWindowByLabel(L"Show CAN IDs in Hexadecimal", tab);
    click(*hexBox, wxPoint(8, hexBox->GetSize().y / 2));
    // The same numbers in decimal: 0x123 is 291, and 0x100, the identifier of the new request, is
    // 256.
    EXPECT_EQ(columnText(When) + columnText(Id), "Rsp: 291;256;");
    // Changes the setting past the check box, which has to follow it.
    qwx::setHexCanIds(true);
    EXPECT_TRUE(static_cast<qwx::CheckBox*>(hexBox)->GetValue());

    // From the response entry one Down leads to "Startup Only", which is taken without a dialog.
    editCell(0, When);
    press(WXK_DOWN);
    press(WXK_RETURN);
    EXPECT_EQ(columnText(When), "Startup Only;");
}

TEST_F(CanRequestTabs, AreShownInBothThemes) {
    addRequest(0).setDlc(3);
    addRequest(50).setValue(0x0C0102);
    addRequest(100).setRespondToId(CanId::extended(0x18DAF110));
    edit([&] {
        port().enableXcp(CanId(0x7E8), CanId(0x7E0));
        port().setDataBitRate(250000);
    });
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        tab->Destroy();
        qwx::App::useTheme(mode);
        // The colours are registered for the new theme before the page is built again, so that its
        // controls are created with them.
        qwx::registerThemeColours();
        open();
        editCell(1, Id);
        keepPicture(*tab, mode == qwx::ThemeMode::Dark ? "can_requests_dark" : "can_requests_light");
    }
}
