/*
 * Drives the dialogs that bring CAN signals and messages into a setup, or write them to a file,
 * with clicks and key presses on live windows. Tests build on one fixture, which opens a tab in a
 * frame, starts a dialog from it and then checks the setup, the undo history and the message
 * texts. A modal dialog blocks the call that opens it, so its answer has to be stored before that
 * call. The stored answer waits in one shared slot, which the hook for modal dialogs empties when
 * the next one is about to open. Imports themselves run in dialogs that don't block, so tests wait
 * for these to appear and to go.
 */
#include <cstring>
#include <filesystem>

#include <fcntl.h>
#include <gtk/gtk.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>
#include <wx/modalhook.h>

#include "can/database/can_database_file.h"
#include "can/database/can_id_dialog.h"
#include "can/database/database_setup.h"
#include "can/database/export_can_dialog.h"
#include "can/database/import_can_tx_dialog.h"
#include "can/database/import_dbc_dialog.h"
#include "can/database/import_obdii_dialog.h"
#include "can/database/import_obdii_model.h"
#include "can/database/obdii_samples.h"
#include "can/pages/can_port_options.h"
#include "can/pages/can_port_panel.h"
#include "can/pages/can_receive_tab.h"
#include "can/pages/can_transmit_tab.h"
#include "can/receive/dudaz_z800.h"
#include "framework/services/files.h"
#include "framework/services/message_suppression.h"
#include "setup/panels/item_form.h"
#include "setup/pickers/channel_picker.h"
#include "support/modal_dialog_test.h"
#include "widgets/actions/action.h"
#include "widgets/actions/action_handler.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/dialogs/file_browse_edit.h"
#include "widgets/dialogs/last_folder.h"
#include "widgets/dialogs/progress_dialog.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/tree_grid.h"
#include "widgets/inputs/can_id_edit.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/radio_button.h"
#include "widgets/windows/app.h"

using quor::CanId;
using quor::String;

// Calls for "/network.dbc" are counted by thread: looks for other threads, looksOfMainThread for
// the main one. Other paths aren't counted, so the libraries' own file checks don't disturb the
// numbers.
static int looks = 0, looksOfMainThread = 0;

/// Replaces the system's `stat`, which the program calls before it opens a file.
extern "C" [[gnu::visibility("default")]] int lookAtFile(const char* path, struct stat* status) noexcept
    __asm__("stat");
// The assembler label gives this function the symbol name stat, so it has to do the work itself:
// calling stat here would come straight back. AT_FDCWD with flags 0 resolves relative paths and
// follows links as stat does, and syscall sets errno and returns -1 on failure, so callers get the
// usual results.
int lookAtFile(const char* path, struct stat* status) noexcept {
    if (std::strstr(path, "/network.dbc")) ++(wxIsMainThread() ? looksOfMainThread : looks);
    return int(syscall(SYS_newfstatat, AT_FDCWD, path, status, 0));
}

namespace {

/// Returns `engineDbc` with another factor for Revs.
std::string nextEngineDbc() {
    // The first "0.25" in the text has to be the factor of Revs. If the sample no longer held that
    // text, find would give npos and replace would throw std::out_of_range.
    std::string text = engineDbc;
    return text.replace(text.find("0.25"), 4, "0.5");
}

// Its one signal, Gears, isn't in engineDbc, so a replacement that left it behind would show up in
// the list of received signals.
constexpr const char* dbcOfOtherUnit = "BO_ 6 G: 8 X\n SG_ Gears : 0|8@1+ (1,0) [0|0] \"\" X\n";

// The modal hook is a base class, so Enter can reach the members of the running test. Tests arm an
// answer with whenDialogOpens or whenNativeDialogOpens, and helpers such as answerNextDialog and
// chooseInNextFileDialog are built on these two.
class CanImportDialogs : public ModalDialogTest, protected DatabaseSetup, private wxModalDialogHook {
  protected:
    explicit CanImportDialogs(uint16_t displayType = DISPLAY_JW6) : DatabaseSetup(displayType) {
        frame->SetClientSize(1250, 750);
        qwx::registerThemeColours();
        // From here on wxWidgets calls Enter before a modal dialog is shown. The base class takes
        // the hook out again when it is destroyed.
        Register();
    }
    // The theme belongs to the application and not to the frame, so a test that changed it would
    // otherwise pass it on to the next one.
    ~CanImportDialogs() override { qwx::App::useTheme(qwx::ThemeMode::Native); }

    template <class Tab>
    Tab& open() {
        // The frame is the parent and deletes the tab, so callers get a reference and don't have
        // to free anything.
        auto* const tab = new Tab(frame);
        tab->SetSize(frame->GetClientSize());
        tab->setSetup(setup);
        settle();
        return *tab;
    }
    /// Returns a dialog once it is on the screen and has the keyboard.
    template <class Dialog>
    Dialog& shown() {
        // Being visible isn't enough: simulated keys go to the active window, so a test that typed
        // too early would send them elsewhere.
        EXPECT_TRUE(runUntil([&] { return findIn<Dialog>(*frame) && findIn<Dialog>(*frame)->IsActive(); }));
        settle();
        return *findIn<Dialog>(*frame);
    }
    // Waits for the window itself to go, which can be later than hasEnded() turning true. It
    // covers the DBC and the CAN Tx dialog, as both derive from ImportTreeDialog.
    bool dialogEnds() {
        return runUntil([&] { return !findIn<ImportTreeDialog>(*frame); });
    }
    /// Begins the wait for a dialog only when that is about to open. If it opened within the wait, it would
    /// get no answer.
    int Enter(wxDialog*) override {
        // The slot is emptied before the stored function runs. One answer therefore serves one
        // dialog, and the slot is free for an answer to the next dialog.
        if (beforeDialog) std::exchange(beforeDialog, {})();
        // wxID_NONE lets the dialog open as usual. Another value would be taken as its result, and
        // it would never be shown.
        return wxID_NONE;
    }
    void whenDialogOpens(const std::function<void(wxDialog&)>& act) {
        // Copies act, because the caller's function object may be gone when the dialog opens.
        // Locals that act itself captured by reference still have to live until then.
        beforeDialog = [=, this] { inNextDialog(act); };
    }
    // Uses the same slot as whenDialogOpens, so arming a second answer before a dialog has opened
    // replaces the first.
    void whenNativeDialogOpens(const std::function<void(GtkDialog*)>& act) {
        beforeDialog = [=, this] { inNextNativeDialog(act); };
    }
    void clickButton(wxWindow& dialog, int id) { click(*dialog.FindWindow(id)); }
    void answerNextDialog(int id) {
        whenDialogOpens([this, id](wxDialog& dialog) { clickButton(dialog, id); });
    }

    static int rowOf(const ImportTreeDialog& dialog, const String& label) {
        return dialog.tree().model()->find(label, quor::ValueRole::Text, true).row();
    }
    // Clicks the grid instead of setting the model, so that the grid's own handling decides
    // whether the tick may change. The point lies 9 pixels from the left edge of column 0 at half
    // height: a cell at y 40 that is 20 high is hit at y 50.
    void clickTick(const ImportTreeDialog& dialog, const String& label) {
        const wxRect cell = dialog.tree().cellClientRect(rowOf(dialog, label), 0);
        click(dialog.tree().viewport(), {cell.x + 9, cell.y + cell.height / 2});
    }
    void chooseInNextFileDialog(const String& path) {
        whenNativeDialogOpens([=, this](GtkDialog* dialog) { chooseFile(dialog, path); });
    }
    // Runs the command while message boxes are suppressed, since a real one would wait for an
    // answer. The text is fetched before quiet goes out of scope.
    static String messageOf(const std::function<void()>& command) {
        const quor::MessageSuppression quiet;
        command();
        return quor::MessageSuppression::lastMessage();
    }

    // Empty while no answer is armed; a dialog then opens without one.
    std::function<void()> beforeDialog;
    // Message 9 has 8 bytes, so its bits are 0 to 63, and Late starts at 64, the first bit beyond
    // them. That gives the dialogs a signal they have to refuse, alone in its message.
    const String engineFile =
        write("engine.dbc", engineDbc + std::string("BO_ 9 Long: 8 ECU\n SG_ Late : 64|8@1+\n"));
};

TEST_F(CanImportDialogs, TickImportAndMeetATakenName) {
    // Takes the name of a signal in the file, so the import has to ask. The answer wxID_COPY later
    // turns the new one into "Oil (1)".
    add(ChannelKind::Logic, "Oil");
    CanReceiveTab& tab = open<CanReceiveTab>();
    chooseInNextFileDialog(engineFile);
    EXPECT_TRUE(qwx::ActionHandler::instance().findByName("CanReceiveTab/menuImportDBC")->trigger());
    ImportDbcDialog& dialog = shown<ImportDbcDialog>();
    EXPECT_EQ(quor::getLastFolder("dbc", "CAN"), String(folder.path.string()));
    EXPECT_EQ(dialog.tree().cellToolTip(rowOf(dialog, "Late"), 0),
              "This signal lies beyond the 8 bytes of a frame.");
    // Clicking must not tick the refused signal, nor the message that holds nothing else.
    for (const char* const refused : {"Late", "Long (0x009)"}) {
        clickTick(dialog, refused);
        EXPECT_EQ(dialog.model()->findRow(refused)->value.checkState, ImportCheckState::Unticked) << refused;
    }
    // The letters find the row whatever their case, and the space flips its tick. The first pass
    // unticks the row and the second ticks it again, so the import below starts from the state
    // before the loop.
    for (const ImportCheckState state : {ImportCheckState::Unticked, ImportCheckState::Ticked}) {
        type("wheels ");
        EXPECT_EQ(dialog.model()->findRow("Wheels (0x18FEF100)")->value.checkState, state)
            << "The space isn't part of the name";
    }
    // The file offers Revs, Oil, Gear, Boost, Corner, Left and Right. Unticking this node and
    // Boost leaves the first three.
    clickTick(dialog, "Default Node");
    clickTick(dialog, "Boost");
    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        // Has to come before the key press, because Return starts the import and the question
        // about Oil opens within it.
        answerNextDialog(wxID_COPY);
        press(WXK_RETURN); // presses OK, and doesn't change the tick
        EXPECT_TRUE(dialogEnds());
    }));
    EXPECT_EQ(received(), "Revs,Oil (1),Gear");
    settle();
    EXPECT_EQ(tab.table().model().items().size(), port().signals().size());
}

// Runs the fixture on a display without CAN FD, where frames longer than 8 bytes can't be used.
class CanImportDialogsWithoutFd : public CanImportDialogs {
  protected:
    CanImportDialogsWithoutFd() : CanImportDialogs(DISPLAY_JW24) {}
};

TEST_F(CanImportDialogsWithoutFd, TellWhatIsLeftOutAndDoNotEndWithNothing) {
    auto* const dialog = new ImportDbcDialog(frame, 0, setup, ImportDbcMode::Replace);
    // A and B lie at bits 0 and 8, well within the frame, so the message length of 64 bytes is the
    // sole reason to refuse them. Both share that reason, so the text gives it once with the
    // number 2.
    dialog->load(
        readCanDatabaseFile(write("fd.dbc",
                                  "BO_ 9 Long: 64 ECU\n SG_ A : 0|8@1+ (1,0) [0|0] \"\" X\n SG_ B : 8|8@1+ "
                                  "(1,0) [0|0] \"\" X\n")));
    dialog->Show();
    settle();
    keepPicture(*dialog, "import_dbc_without_fd");
    const String reason =
        "2 signals are left out, each for this reason: This signal needs CAN FD, which this "
        "display doesn't have.";
    EXPECT_TRUE(changesNothing(*setup, [&] {
        EXPECT_EQ(messageOf([&] { dialog->accept(); }), "No signal was imported.\n\n" + reason);
    }));
    // An import that brought nothing leaves the dialog open for another try, so the test has to
    // destroy it.
    EXPECT_FALSE(dialog->hasEnded());
    dialog->Destroy();
}

TEST_F(CanImportDialogs, AreCommandsWhileTheirPageCanBeEdited) {
    const char* const keys[] = {"menuImportDBC", "menuReplaceDBC", "menuExportDBC", "menuImportObdiiScan",
                                "menuImportObdiiDB"};
    const auto find = [](const char* key) {
        return qwx::ActionHandler::instance().findByName(String("CanReceiveTab/") + key);
    };
    CanReceiveTab& tab = open<CanReceiveTab>();
    // Without a setup the commands are still registered but trigger() returns false. They
    // disappear from the handler when the tab is destroyed, which the last loop checks.
    tab.setSetup(nullptr);
    for (const char* const key : keys) {
        ASSERT_TRUE(find(key)) << key;
        EXPECT_FALSE(find(key)->trigger()) << key;
    }
    tab.Destroy();
    for (const char* const key : keys) EXPECT_FALSE(find(key)) << key;
}

TEST_F(CanImportDialogs, AnswerConflictsAsTheUserChose) {
    const std::pair<int, Choice> answers[] = {
        {wxID_REPLACE, Choice::Replace}, {wxID_IGNORE, Choice::Skip}, {wxID_CANCEL, Choice::Cancel}};
    for (const auto& [id, choice] : answers) {
        whenDialogOpens([&](wxDialog& dialog) {
            // Ticks the box before pressing the button, since the button ends the dialog. The tick
            // has to come back as applyToAll with each of the three answers, Cancel included.
            click(*findIn<qwx::CheckBox>(dialog));
            clickButton(dialog, id);
        });
        const ResolveDuplicateResult result = showItemConflictDialog({.title = "Import", .parent = frame});
        EXPECT_TRUE(result.choice == choice && result.applyToAll) << id;
    }
    // With canReplace off there is no Replace button, and Return has to fall on Skip.
    whenDialogOpens([&](wxDialog& dialog) {
        EXPECT_FALSE(dialog.FindWindow(wxID_REPLACE));
        press(WXK_RETURN);
    });
    EXPECT_EQ(showItemConflictDialog({.parent = frame, .canReplace = false}).choice, Choice::Skip);
}

TEST_F(CanImportDialogs, TellFailuresAndGoWithTheirSetup) {
    CanReceiveTab& tab = open<CanReceiveTab>();
    CanDatabaseMenu& menu = tab.databaseMenu();
    EXPECT_EQ(messageOf([&] { menu.importDbc(write("empty.dbc", ""), ImportDbcMode::Import); }),
              "No CAN networks present in this file.");
    EXPECT_TRUE(dialogEnds());
    // One number out of range, 70000 against a limit of 65535, rejects the whole file, although
    // its first line is sound.
    EXPECT_EQ(messageOf([&] {
                  menu.importDbc(write("long.dbc", "BO_ 1 A: 8 X\nBO_ 2 B: 70000 X\n"),
                                 ImportDbcMode::Import);
              }),
              "This file can't be read.\n\nLine 2: A length or a start bit is above 65535.");
    EXPECT_TRUE(dialogEnds());
    // A message without a number is a milder fault: the dialog opens with the rest of the file and
    // shows the fault in a label instead of a message box.
    menu.importDbc(write("open.dbc", "BO_ x A: 8 X\n SG_ B : 0|8@1+\nBO_ 2 C: 8 X\n"), ImportDbcMode::Import);
    const auto isTold = [&] {
        for (const wxWindow* const child : shown<ImportDbcDialog>().GetChildren())
            if (child->IsShown() && child->GetLabel().Contains(L"Line 1: The message has no number."))
                return true;
        return false;
    };
    EXPECT_TRUE(isTold());
    keepPicture(shown<ImportDbcDialog>(), "can_import_faults");
    shown<ImportDbcDialog>().cancel();
    EXPECT_TRUE(dialogEnds());

    // Id 291 is 0x123. The predefined signal there can't be altered, so the replacement is refused
    // with a message and the dialog stays open.
    addSignal("Own", 291).setPredefined();
    menu.importDbc(engineFile, ImportDbcMode::Replace);
    ImportDbcDialog& dialog = shown<ImportDbcDialog>();
    EXPECT_EQ(String(dialog.GetTitle()), "Replace CAN on Port 1");
    EXPECT_TRUE(messageOf([&] { dialog.accept(); }).toUtf8().starts_with("Cannot change Rate"));
    EXPECT_FALSE(dialog.hasEnded());
    menu.importDbc(engineFile, ImportDbcMode::Import);
    // Taking the setup from the tab has to close its import dialogs without an answer from the
    // user, because they would otherwise work on a setup that the tab no longer shows.
    tab.setSetup(nullptr);
    EXPECT_TRUE(dialogEnds());
    EXPECT_FALSE(tab.databaseButton().IsEnabled());
}

TEST_F(CanImportDialogs, LeaveTheProtectedPortOfAModelAlone) {
    // The refusal depends on the port selected in the tab, so the flag is set on the model's port
    // and that port is then selected.
    edit([&] { port(modelCanPort).item()->insertValueT<bool>(VID_PROTECTED, true); });
    CanReceiveTab& tab = open<CanReceiveTab>();
    tab.portPanel().selectPort(modelCanPort);
    EXPECT_EQ(refusalOf([&] { tab.databaseMenu().importDbc(engineFile, ImportDbcMode::Import); }),
              "Protected model IPC signals can only be replaced by importing a JWX Model package.");
}

TEST_F(CanImportDialogs, KeepThePortForWhichTheyWereOpened) {
    import(dbcOfOtherUnit);
    CanReceiveTab& receiving = open<CanReceiveTab>();
    receiving.databaseMenu().importDbc(engineFile, ImportDbcMode::Replace);
    ImportDbcDialog& dialog = shown<ImportDbcDialog>();
    // Ports count from 0 in the code and from 1 in titles. The panel moves to the second port
    // here, while the dialog has to keep to index 0, which it calls Port 1.
    receiving.portPanel().selectPort(1);
    EXPECT_EQ(String(dialog.GetTitle()), "Replace CAN on Port 1");
    dialog.accept();
    EXPECT_TRUE(dialogEnds());
    EXPECT_EQ(received(0), "Revs,Oil,Gear,Boost,Corner,Left,Right");
    EXPECT_EQ(received(1), "");
    receiving.Destroy();

    CanTransmitTab& sending = open<CanTransmitTab>();
    click(*sending.buttons().importDbc);
    ImportCanTxDialog& sent = shown<ImportCanTxDialog>();
    sent.fileEdit->setPath(engineFile);
    sent.loadFile();
    // The same rule for sending: the panel changes port after the file is loaded, and the message
    // still has to land on port 0.
    sending.portPanel().selectPort(1);
    EXPECT_EQ(String(sent.GetTitle()), "Import CAN Tx on Port 1");
    answerNextDialog(wxID_YES);
    sent.accept();
    EXPECT_TRUE(dialogEnds());
    EXPECT_EQ(CanTransmitMsg::listOnPort(*setup, 0).size(), 1u);
    EXPECT_TRUE(CanTransmitMsg::listOnPort(*setup, 1).empty());
}

TEST_F(CanImportDialogs, ReadTheirFileOnceAndLeaveTheWindowsAlive) {
    const String path = write("network.dbc", engineDbc);
    // Starts the count after write(), so that only the dialogs' own access to the file is
    // measured.
    looks = looksOfMainThread = 0;
    open<CanReceiveTab>().databaseMenu().importDbc(path, ImportDbcMode::Import);
    EXPECT_TRUE(shown<ImportDbcDialog>().model());
    EXPECT_EQ(looks, 1);
    ImportCanTxDialog sent(frame, setup, 0);
    sent.fileEdit->setPath(path);
    sent.loadFile();
    EXPECT_TRUE(sent.model());
    // The counter isn't reset in between, so 2 means one look for each of the two dialogs.
    EXPECT_EQ(looks, 2);
    EXPECT_EQ(looksOfMainThread, 0) << "the disk may be slow";
}

TEST_F(CanImportDialogs, SendAFileWithTheChannelsThatTheUserPicks) {
    add(ChannelKind::Scalar, "Turbo");
    CanTransmitTab& tab = open<CanTransmitTab>();
    click(*tab.buttons().importDbc);
    ImportCanTxDialog& dialog = shown<ImportCanTxDialog>();
    dialog.fileEdit->setPath(engineFile);
    dialog.fileEdit->commit();
    settle();
    EXPECT_TRUE(dialog.model()->findRow("Late")->value.isRefused) << "its frame ends before it";
    // The first pass picks Turbo as the source of Boost. The second opens the editor and presses
    // Return without typing, which has to keep Turbo, as the check on the sent message shows.
    // Return closes the editor both times.
    for (const char* const typed : {"Turbo", ""}) {
        ASSERT_TRUE(dialog.tree().editCell(rowOf(dialog, "Boost"), 1, true));
        settle();
        type(typed);
        press(WXK_RETURN);
        EXPECT_FALSE(dialog.tree().openEditor()) << typed;
    }
    // Declining the question leaves the setup untouched and the dialog open, so the same dialog
    // can be accepted again below.
    EXPECT_TRUE(changesNothing(*setup, [&] {
        answerNextDialog(wxID_CANCEL);
        dialog.accept();
    }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        answerNextDialog(wxID_YES);
        dialog.accept();
    }));
    EXPECT_TRUE(dialogEnds());
    EXPECT_EQ(lastStep(), "Import CAN Tx");
    const CanTransmitMsg sent(setup->findChannelItem("Engine1"));
    // Signals count from 0 in the order of the file: Revs, Oil, Gear, Boost. Index 3 is therefore
    // Boost.
    EXPECT_EQ(sent.signalAt(3).sourceChannelDisplayName(), "Turbo");
    EXPECT_EQ(sent.layout().fields.at(0).name, "Revs") << "which has no channel yet";

    click(*tab.buttons().importDbc);
    ImportCanTxDialog& again = shown<ImportCanTxDialog>();
    EXPECT_TRUE(again.model()) << "the file is remembered";
    // The path is typed but not committed, so accept() has to take over the text in the field
    // before it imports. Without SelectAll the typing wouldn't replace the remembered path.
    again.fileEdit->edit->SetFocus();
    again.fileEdit->edit->SelectAll();
    type(write("other.dbc", "BO_ 8 Other: 8 X\n SG_ Late : 0|8@1+\n").toUtf8());
    again.accept();
    EXPECT_TRUE(setup->findChannelItem("Other1")) << "the file whose name is being typed";
    EXPECT_TRUE(dialogEnds());

    // A remembered path is used again only while its file exists; otherwise the dialog opens with
    // an empty field.
    std::filesystem::remove(folder.path / "other.dbc");
    click(*tab.buttons().importDbc);
    EXPECT_EQ(shown<ImportCanTxDialog>().fileEdit->path(), "") << "the remembered file has gone";
    tab.setSetup(nullptr);
    EXPECT_TRUE(dialogEnds());
}

TEST_F(CanImportDialogs, LeaveReplacedSignalsSelected) {
    import(engineDbc);
    CanReceiveTab& tab = open<CanReceiveTab>();
    ASSERT_TRUE(tab.showNode(signal("Oil").channelItem()));
    // Kept from before the replacement, so the checks compare the selection with the item that was
    // there at first, both after the import and after its undo.
    const SetupItems oil{signal("Oil").channelItem()};
    import(nextEngineDbc(), 0, ImportDbcMode::Replace);
    settle();
    EXPECT_EQ(tab.table().selectedItems(), oil);
    EXPECT_EQ(tab.form().items(), oil);
    history.undo();
    settle();
    EXPECT_EQ(tab.table().selectedItems(), oil);
}

TEST_F(CanImportDialogs, LeaveTheRowsAsTheyWereWhenTheyAreCancelled) {
    import(engineDbc);
    qwx::AbstractModelGrid& grid = open<CanReceiveTab>().table().grid();
    const auto rows = [&] {
        std::string text;
        for (int row = 0; row < grid.rowCount(); ++row) text += grid.cellText(row, 0).toUtf8() + " ";
        return text;
    };
    const std::string before = rows();
    ImportDbcModel model;
    model.loadText(nextEngineDbc(), "test.dbc");
    // The first pass replaces two signals and cancels at the third question, so run() returns
    // false and the rows must be as before. The second pass answers Replace throughout and
    // succeeds. The rows show names, which the new factor doesn't alter.
    for (const Choice last : {Choice::Cancel, Choice::Replace}) {
        int questions = 0;
        const auto answerThird = [&](const ResolveDuplicateOptions&) {
            return ResolveDuplicateResult{++questions % 3 == 0 ? last : Choice::Replace};
        };
        EXPECT_EQ(ImportDbc(model, 0, ImportDbcMode::Import, task(), answerThird).run(),
                  last == Choice::Replace);
        settle();
        EXPECT_EQ(rows(), before);
    }
    history.undo();
    settle();
    EXPECT_EQ(rows(), before);
    // The true stands for applyToAll, so this one answer covers the signals that exist already.
    answer = {Choice::Replace, true};
    import(std::string(engineDbc) + "BO_ 2566844673 Last: 8 ECU\n SG_ Added : 0|8@1+\n");
    settle();
    // The id 2566844673 less 2147483648, the bit that marks an extended id, is 419361025 or
    // 0x18FEF101. That is one above Wheels at 0x18FEF100, so Added comes last.
    EXPECT_EQ(rows(), before + "Added ");
}

TEST_F(CanImportDialogs, ShowHowFarALongImportIsAndLetTheUserAbortIt) {
    std::string text = "BU_: ECU\n";
    // Makes 600 signals of one byte, eight to a message. Number 13 goes into message 1 + 13 / 8 =
    // 2, named M8, at bit 13 % 8 * 8 = 40.
    for (int number = 0; number < 600; ++number) {
        const std::string name = std::to_string(number);
        if (number % 8 == 0) text += "BO_ " + std::to_string(1 + number / 8) + " M" + name + ": 8 ECU\n";
        text += " SG_ S" + name + " : " + std::to_string(number % 8 * 8) + "|8@1+ (1,0) [0|0] \"\" X\n";
    }
    const String path = write("long.dbc", text);
    auto* const received = new ImportDbcDialog(frame, 0, setup, ImportDbcMode::Import);
    received->load(readCanDatabaseFile(path));
    auto* const sent = new ImportCanTxDialog(frame, setup, 0);
    sent->fileEdit->setPath(path);
    sent->loadFile();
    for (ImportTreeDialog* const dialog : std::initializer_list<ImportTreeDialog*>{received, sent}) {
        dialog->Show();
        settle();
        // Made before the check for changes, which would otherwise count this message as one.
        if (dialog == sent)
            CanTransmitMsg::create(*setup, 1, "Settles the format", CanId(1))
                .setFormat(CanTransmitFormat::Dbc);
        EXPECT_TRUE(changesNothing(*setup, [&] {
            // accept() doesn't return until the import is over, so the cancel is queued beforehand
            // and runs when the import lets events through. The progress dialog is then the newest
            // top-level window; if another one were, the cast to a reference would throw.
            frame->CallAfter(
                [] { dynamic_cast<qwx::ProgressDialog&>(*wxTopLevelWindows.GetLast()->GetData()).cancel(); });
            dialog->accept();
        }));
        // Aborting undoes the work but keeps the dialog, so the next accept() can run the same
        // import to its end as one undo step.
        EXPECT_FALSE(dialog->hasEnded());
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { dialog->accept(); }));
        EXPECT_TRUE(dialog->hasEnded());
    }
    // 600 signals at eight to a message make 75 messages.
    EXPECT_EQ(CanTransmitMsg::listOnPort(*setup, 0).size(), 75u);
}

TEST_F(CanImportDialogs, ExportThePortThatIsChosen) {
    import(engineDbc, 1);
    // The file chooser starts in this folder, so typing the bare name "out" is enough to save
    // there.
    quor::setLastFolder("dbc", String(folder.path.string()));
    CanReceiveTab& tab = open<CanReceiveTab>();
    whenDialogOpens([&](wxDialog& dialog) {
        auto& choice = dynamic_cast<ExportCANDialog&>(dialog);
        EXPECT_EQ(choice.selection().direction, ExportCANSelection::Direction::Receive);
        EXPECT_TRUE(choice.emptyNote->IsShown()) << "all is on the other port";
        keepPicture(dialog, "can_export_empty");
        // Opens the list and moves down one entry to the second port. Return has to be used up by
        // the list: if it reached the dialog, the export would start too early, which the check on
        // hasEnded() would catch.
        click(*choice.portCombo);
        ASSERT_TRUE(choice.portCombo->IsPopupShown());
        press(WXK_DOWN);
        press(WXK_RETURN);
        ASSERT_FALSE(choice.hasEnded());
        EXPECT_FALSE(choice.emptyNote->IsShown());
        keepPicture(dialog, "can_export");
        // Armed inside the first dialog's answer, because accept() opens the file chooser while
        // that dialog is still running.
        whenNativeDialogOpens([&](GtkDialog* chooser) {
            type("out");
            GtkWidget* const save = gtk_dialog_get_widget_for_response(chooser, GTK_RESPONSE_ACCEPT);
            // The chooser enables its save button some time after the name is typed, and Return
            // would do nothing before that.
            EXPECT_TRUE(runUntil([save] { return gtk_widget_get_sensitive(save) != FALSE; }));
            press(WXK_RETURN);
        });
        choice.accept();
    });
    tab.databaseMenu().onExportDbc();
    // The name was typed without an extension, so this also checks that ".dbc" is added.
    EXPECT_NE(quor::readFileBytes(pathOf("out.dbc")).find("Frame_123"), std::string::npos);
}

TEST_F(CanImportDialogs, AreShownInBothThemes) {
    // Clashes with Oil in the file, so that the conflict question opens and can be pictured in
    // both themes.
    add(ChannelKind::Scalar, "Oil");
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        const std::string theme = mode == qwx::ThemeMode::Dark ? "_dark" : "_light";
        qwx::App::useTheme(mode);
        // Has to follow useTheme, so that the program's own colours are registered anew for the
        // theme just chosen.
        qwx::registerThemeColours();
        auto* const receiving = new ImportDbcDialog(frame, 0, setup, ImportDbcMode::Import);
        receiving->load(readCanDatabaseFile(engineFile));
        receiving->Show();
        keepPicture(shown<ImportDbcDialog>(), "can_import" + theme);
        whenDialogOpens([&](wxDialog& question) {
            keepPicture(question, "can_conflict" + theme);
            press(WXK_ESCAPE);
        });
        receiving->accept();
        ASSERT_TRUE(dialogEnds());

        auto* const sending = new ImportCanTxDialog(frame, setup, 0);
        sending->fileEdit->setPath(engineFile);
        sending->loadFile();
        sending->Show();
        keepPicture(shown<ImportCanTxDialog>(), "can_import_tx" + theme);
        sending->fileEdit->setPath({});
        sending->cancel();
        ASSERT_TRUE(dialogEnds());
    }
}

// Adds an open receive tab on a display that offers OBDII and the Z800 data sets. The tab has to
// be declared before the menu, since members are initialised in that order and the menu comes from
// the tab.
class CanObdiiAndZ800Controls : public CanImportDialogs {
  protected:
    CanObdiiAndZ800Controls() : CanImportDialogs(DISPLAY_KLX_JW7) {}

    CanReceiveTab& tab = open<CanReceiveTab>();
    CanDatabaseMenu& menu = tab.databaseMenu();
};

TEST_F(CanObdiiAndZ800Controls, AskBeforeThePortChangesItsMode) {
    addSignal("Former");
    chooseInNextFileDialog(write("empty.obdbc", ""));
    EXPECT_EQ(messageOf([&] { menu.onImportObdiiDatabase(); }), "Failed to load " + pathOf("empty.obdbc"));
    chooseInNextFileDialog(write("car.obdbc", obdiiDbc));
    menu.onImportObdiiDatabase();
    ImportObdiiDialog& dialog = shown<ImportObdiiDialog>();
    menu.onImportObdiiScan(); // only raises the open dialog
    settle();
    keepPicture(dialog, "can_import_obdii");
    // Reads the question while it is suppressed, which doesn't start the import. The second
    // accept() below gives the real answer.
    EXPECT_EQ(messageOf([&] { dialog.accept(); }),
              "Existing channels on Port 1 will be removed.\n\nContinue?");
    // Two dialogs follow each other here. The answer to the id prompt is armed before the response
    // to the question, because that response lets the prompt open.
    whenNativeDialogOpens([&](GtkDialog* question) {
        whenDialogOpens([&](wxDialog& prompt) {
            keepPicture(prompt, "can_id_prompt");
            type("7E8");
            press(WXK_RETURN);
        });
        gtk_dialog_response(question, GTK_RESPONSE_YES);
    });
    dialog.accept();
    EXPECT_TRUE(dialogEnds());
    // The prompt reads its text as hexadecimal, so "7E8" becomes 0x7E8.
    EXPECT_EQ(signal("Other").canId(), CanId(0x7E8));
    EXPECT_FALSE(signal("Former") || tab.options().z800Options[1]->IsEnabled());

    // While the port carries OBDII signals, it refuses a DBC export, and a DBC import asks first,
    // both from the menu command and with a file given directly.
    EXPECT_EQ(messageOf([&] { menu.onExportDbc(); }), "Cannot export OBDII signals to DBC format.");
    const String question = "This will remove all OBDII channels from this CAN port.\n\nContinue?";
    EXPECT_EQ(messageOf([&] { menu.onImportDbc(ImportDbcMode::Replace); }), question);
    EXPECT_EQ(messageOf([&] { menu.importDbc(engineFile, ImportDbcMode::Import); }), question);
    // The first port is in OBDII mode already, so the scan is refused on the second.
    tab.portPanel().selectPort(1);
    EXPECT_TRUE(
        messageOf([&] { menu.onImportObdiiScan(); }).toUtf8().starts_with("Only one CAN port can be set"));
}

TEST_F(CanObdiiAndZ800Controls, ClearTheDataSetWithItsFlags) {
    // The display can have outputs of its own, so the count after clearing is compared with this
    // one and not with zero.
    const uint32_t ownOutputs = info->itemCount(TID_OUTPUT);
    click(*tab.options().z800Options[2]);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { tab.clearButton().press(); }));
    EXPECT_EQ(info->itemCount(TID_OUTPUT), ownOutputs);
}

TEST_F(CanObdiiAndZ800Controls, GiveUpTheDataSetForAMask) {
    const CanPortOptions& options = tab.options();
    // Made once and asked again after later changes, so it has to read the setup at the time of
    // each question.
    const DudazZ800 z800(*setup, 0);
    EXPECT_FALSE(options.z800IdEdit->IsShown());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { click(*options.z800Options[1]); }));
    EXPECT_EQ(lastStep(), "Change to Z800 Data Set 1 on " + tab.portPanel().portLabel());
    settle();
    EXPECT_TRUE(options.z800IdEdit->IsShown());
    const SetupChannel* const revs = channelOfItem(setup->findChannelItem("RPM_Z800_P1"));
    ASSERT_TRUE(revs && tab.showNode(revs->item()));
    settle();
    EXPECT_FALSE(signal("RPM_Z800_P1").hasLayout());
    qwx::AbstractModelGrid& grid = tab.table().grid();
    const int row = grid.selection().first().row();
    for (const ItemListModel::Column& column : tab.table().model().traits().columns) {
        // The place comes from the distance to the first element, which works because column is a
        // reference into the vector. A copy would give a meaningless number.
        const int place = int(&column - tab.table().model().traits().columns.data());
        const bool tellsPlace = column.text == "ID" || column.text == "Start Bit" || column.text == "Length";
        if (tellsPlace) EXPECT_EQ(grid.cellText(row, place), "-") << column.text.toUtf8();
        // Tries to edit every column in turn. Those that tell the place in a frame must show "-"
        // and open no editor, as these signals have no layout; the others may or may not open one.
        // The edit is ended before the next column is tried.
        grid.editCell(row, place, true);
        EXPECT_TRUE(!tellsPlace || !grid.openEditor()) << column.text.toUtf8();
        tab.table().editor().endEdit();
    }
    EXPECT_EQ(options.z800IdEdit->value(), CanId(1520));
    keepPicture(tab, "can_z800");
    // An extended id of 3000 is brought down to the largest standard one, 2047 or 0x7FF. The setup
    // and the field have to agree on it.
    options.z800IdEdit->setValueAndNotify(CanId::extended(3000));
    EXPECT_EQ(std::pair(z800.canId(), options.z800IdEdit->value()), std::pair(CanId(2047), CanId(2047)));

    // No comes first, since Yes gives the data set up. After No the box is unticked again and data
    // set 1 stays; after Yes the port has a mask and the data set is 0.
    for (const int id : {wxID_NO, wxID_YES}) {
        settle();
        whenNativeDialogOpens([id](GtkDialog* question) {
            gtk_dialog_response(question, id == wxID_YES ? GTK_RESPONSE_YES : GTK_RESPONSE_NO);
        });
        click(*options.maskBox);
        // Also waits for the frame to be active again, so that the question has closed before the
        // next click.
        EXPECT_TRUE(
            runUntil([&] { return options.maskBox->GetValue() == (id == wxID_YES) && frame->IsActive(); }));
        EXPECT_EQ(port().addressMask().has_value(), id == wxID_YES);
        EXPECT_EQ(z800.dataSetType(), id == wxID_YES ? 0 : 1);
    }
    settle();
    // With a mask in place the option for no data set is chosen and can't be changed.
    EXPECT_TRUE(options.z800Options[0]->GetValue() && !options.z800Options[0]->IsEnabled());
}

} // namespace
