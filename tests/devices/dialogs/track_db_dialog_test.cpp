/*
 * Drives the track database dialog with clicks and window events against a simulated display. The
 * results are compared in three places: the file the display holds, the tracks left checked and
 * the text of the task dialog. The fixture points the documents folder at a temporary one with
 * three saved tracks, and show opens the dialog on them. Programming and reading run in a second
 * dialog, which outcome starts, reads and closes. Questions open modal dialogs, so an answer has
 * to be arranged before the call that asks.
 */
#include "devices/dialogs/track_db_dialog.h"

#include <gmock/gmock.h>

#include "devices/attached_display.h"
#include "devices/dialogs/device_task_dialog.h"
#include "features/tracks/drawn_track.h"
#include "framework/base/paths.h"
#include "framework/models/settings.h"
#include "framework/services/files.h"
#include "framework/services/known_folders.h"
#include "framework/services/message_suppression.h"
#include "support/answering_user.h"
#include "support/modal_dialog_test.h"
#include "support/temporary_folder.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/task_progress_page.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/windows/app.h"

using Display::Opcode;
using quor::String;
using testing::HasSubstr;

namespace {

// ModalDialogTest stands first among the bases because AttachedDisplay is constructed from the
// frame.
class TrackDatabaseDialogs : public ModalDialogTest, protected AttachedDisplay {
  protected:
    TrackDatabaseDialogs() : AttachedDisplay(frame) {
        quor::setAppSettings(&settings);
        // This has to precede the first save, which looks up the documents folder on each call.
        quor::overrideKnownFolder(quor::ProgramFolder::Documents, quor::fromSystemPath(folder.path));
        save("Zolder", 5.25, 50.99);
        save("Adria", 12.14, 45.04);
        // Only 0.0001 degrees from Adria on both axes, and alike in name apart from case and
        // suffix, so that programming both raises the question about similar tracks.
        save("adria new", 12.1401, 45.0401);
    }
    ~TrackDatabaseDialogs() override {
        // The dialogs go first, so that none is alive when the settings pointer is cleared and the
        // members are destroyed after this body.
        frame->DestroyChildren();
        quor::setAppSettings(nullptr);
        quor::overrideKnownFolder(quor::ProgramFolder::Documents, {});
        qwx::App::useTheme(qwx::ThemeMode::Native);
    }

    static void save(const std::string& name, double longitude, double latitude) {
        quor::writeFileBytes(quor::appendPath(quor::getDocumentsPath("Tracks"), name + ".kml"),
                             drawnTrack(name, longitude, latitude));
    }
    TrackDbDialog& show() {
        // The frame owns the dialog and destroys it in the fixture's destructor. Rows arrive while
        // events run, hence the wait for all three saved tracks before a test touches the list.
        auto* const dialog = new TrackDbDialog(frame, *controller);
        dialog->Show();
        EXPECT_TRUE(runUntil([=] { return dialog->IsActive() && dialog->tracks->rowCount() == 3; }));
        settle();
        return *dialog;
    }
    void clickBox(TrackDbDialog& dialog, int row) {
        // Rows count as the grid shows them: 0 is Adria, 1 is adria new and 2 is Zolder. The point
        // lies 12 pixels inside the cell's left edge, at half its height, to hit the box.
        const wxRect cell = dialog.grid->cellClientRect(row, 0);
        click(dialog.grid->viewport(), {cell.x + 12, cell.y + cell.height / 2});
    }
    /// Runs the dialog that a button opens, and returns its messages.
    std::string outcome(TrackDbDialog& dialog, qwx::Button& button) {
        click(button);
        auto* const task = findIn<DeviceTaskDialog>(dialog);
        if (!task) return "no dialog";
        // The action button is disabled at first, so a click before this wait ends would start
        // nothing.
        EXPECT_TRUE(runUntil([&] { return task->IsActive() && task->actionButton->IsEnabled(); }));
        settle();
        click(*task->actionButton);
        EXPECT_TRUE(runUntil([&] { return !task->isRunning(); }));
        // The text is copied before Close, since the page goes with its dialog.
        const std::string text = String(task->progressPage->output->GetValue()).toUtf8();
        const quor::Guard open(task);
        task->Close();
        // Destruction follows later from the event loop. Without this wait the next call could
        // find the old task dialog instead of the new one.
        EXPECT_TRUE(runUntil([&] { return !open.isAlive(); }));
        return text;
    }
    static std::string checked(const TrackDbDialog& dialog) {
        std::string names;
        // The database's order differs from the grid's: with all three checked this gives
        // "Adria;Zolder;adria new;".
        for (const TrackPtr& track : dialog.tracks->checkedDatabase().tracks)
            names += track->name.toUtf8() + ";";
        return names;
    }
    static std::function<void(wxDialog&)> answering(int id, const char* expected) {
        // The closure copies the pointer and not the text, so expected must outlive it, as a
        // literal does. The labels sit two levels down, in the children of the dialog's parts, and
        // are joined with a newline after each before the search.
        return [=](wxDialog& question) {
            std::string texts;
            for (const auto* const part : question.GetChildren())
                for (const auto* const label : part->GetChildren())
                    texts += String(label->GetLabel()).toUtf8() + "\n";
            EXPECT_THAT(texts, HasSubstr(expected));
            dynamic_cast<qwx::ButtonBase&>(*question.FindWindow(id)).press();
        };
    }
    // Call this before the step that asks, because a modal dialog keeps that step from returning
    // until it is answered.
    void answer(int id, const char* expected) { inNextDialog(answering(id, expected)); }

    const TemporaryFolder folder;
    quor::Settings settings;
};

} // namespace

TEST_F(TrackDatabaseDialogs, SayWhichFileIsMissingInTheListForAsLongAsItIs) {
    TrackDbDialog& dialog = show();
    EXPECT_FALSE(dialog.problems->IsShown());
    const String broken = quor::appendPath(quor::getDocumentsPath("Tracks"), "Spa.kml");
    // The unclosed element makes the file unparsable. It is written while the dialog is open, so
    // the list has to notice the change in the folder by itself.
    quor::writeFileBytes(broken, "<kml>");
    EXPECT_TRUE(runUntil([&] { return dialog.problems->IsShown(); }));
    settle();
    EXPECT_EQ(String(dialog.problems->GetLabelText()), "Spa.kml: Failed to parse kml file.");
    quor::deleteFile(broken);
    EXPECT_TRUE(runUntil([&] { return !dialog.problems->IsShown(); }));
}

TEST_F(TrackDatabaseDialogs, TracksReachTheDisplayAndComeBack) {
    TrackDbDialog& dialog = show();
    clickBox(dialog, 0);
    clickBox(dialog, 2);
    EXPECT_EQ(checked(dialog), "Adria;Zolder;");
    EXPECT_EQ(dialog.checkAll->Get3StateValue(), wxCHK_UNDETERMINED);
    EXPECT_THAT(outcome(dialog, *dialog.programButton), HasSubstr("Program Track Database completed"));
    const std::string sent = display->file(Opcode::TrackDatabase);
    // One header of 64 bytes and 64 for each of the two tracks, 192 in all.
    EXPECT_EQ(sent.size(), 3 * 64);
    // Bytes 12 to 15 are changed on the display only. Programming again must keep them, so the
    // header can't simply be built anew.
    display->change([](State& state) { state.files[Opcode::TrackDatabase].replace(12, 4, "Club"); });
    EXPECT_THAT(outcome(dialog, *dialog.programButton), HasSubstr("Program Track Database completed"));
    EXPECT_EQ(display->file(Opcode::TrackDatabase).substr(0, 18), std::string("TRACKDB01V00Club\0\0", 18));

    // Starting from two of three checked, the first click clears all, the second checks all and
    // the third clears again. That leaves nothing checked, so the selection after the read can
    // only come from the display.
    for (const char* const all : {"", "Adria;Zolder;adria new;", ""}) {
        click(*dialog.checkAll, {8, dialog.checkAll->GetSize().y / 2});
        EXPECT_EQ(checked(dialog), all);
    }
    EXPECT_THAT(outcome(dialog, *dialog.readButton), HasSubstr("Read Track Database completed"));
    EXPECT_EQ(checked(dialog), "Adria;Zolder;");
    EXPECT_EQ(dialog.tracks->rowCount(), 3);

    display->change([](State& state) {
        std::string& tracks = state.files[Opcode::TrackDatabase];
        // Both names have five letters, so the records keep their size and place. Pista has no
        // file in the folder, which is why the read warns that it will leave the list, and Adria
        // loses its check.
        tracks.replace(tracks.find("Adria"), 5, "Pista");
    });
    EXPECT_THAT(outcome(dialog, *dialog.readButton),
                HasSubstr("leave the list when the program ends:\nPista"));
    EXPECT_EQ(checked(dialog), "Zolder;Pista;");

    // 100 bytes end 36 bytes into the second record. The read must fail as a whole and leave the
    // selection as it was.
    display->change([](State& state) { state.files[Opcode::TrackDatabase].resize(100); });
    EXPECT_THAT(outcome(dialog, *dialog.readButton), HasSubstr("failed"));
    EXPECT_EQ(checked(dialog), "Zolder;Pista;");
}

TEST_F(TrackDatabaseDialogs, WhatMayBeAMistakeIsAskedFirst) {
    TrackDbDialog& dialog = show();
    // Nothing is checked yet, so programming would empty the display. Cancelling must stop it
    // before a task dialog opens.
    answer(wxID_CANCEL, "this will clear the track database");
    dialog.programDisplay();
    EXPECT_FALSE(findIn<DeviceTaskDialog>(dialog));
    dialog.tracks->setAllChecked(true);
    answer(wxID_OK, "by name or location:\n\nAdria\nadria new");
    dialog.programDisplay();
    auto* const task = findIn<DeviceTaskDialog>(dialog);
    ASSERT_TRUE(task);
    const quor::MessageSuppression quiet;
    // The task's action button hasn't been pressed, yet its open dialog is enough to turn the
    // second request away.
    dialog.readDisplay();
    EXPECT_EQ(quor::MessageSuppression::lastMessage(), "A display task is already running");
}

TEST_F(TrackDatabaseDialogs, AskAboutTracksThatOnlyTheDisplayHas) {
    TrackDbDialog& dialog = show();
    dialog.tracks->setAllChecked(true);
    // Model row 0 is Adria, so the display receives Zolder and adria new.
    dialog.tracks->setValue(dialog.tracks->index(0, 0), quor::ValueRole::CheckState, false);
    EXPECT_THAT(outcome(dialog, *dialog.programButton), HasSubstr("completed"));
    const std::string former = display->file(Opcode::TrackDatabase);
    // With only Zolder checked, adria new is left as the one track that the display has and the
    // selection lacks.
    dialog.tracks->setAllChecked(false);
    for (int row = 0; row < dialog.tracks->rowCount(); ++row)
        if (dialog.tracks->rows()[row].track->name == "Zolder")
            dialog.tracks->setValue(dialog.tracks->index(row, 0), quor::ValueRole::CheckState, true);
    constexpr const char* question = "as they aren't selected here:\n\nadria new\n";
    {
        // The question comes up while the task runs inside outcome, so the answering user has to
        // be in place before that call.
        const AnsweringUser no(answering(wxID_CANCEL, question));
        EXPECT_THAT(outcome(dialog, *dialog.programButton), HasSubstr("aborted"));
    }
    // Declining must leave the display's file unchanged to the byte, while consent shrinks it to
    // the header and one track.
    EXPECT_EQ(display->file(Opcode::TrackDatabase), former);
    const AnsweringUser yes(answering(wxID_OK, question));
    EXPECT_THAT(outcome(dialog, *dialog.programButton), HasSubstr("completed"));
    EXPECT_EQ(display->file(Opcode::TrackDatabase).size(), 2 * 64);
}

TEST_F(TrackDatabaseDialogs, StaysWhileADisplayIsAtWork) {
    // The display never stops being busy, so the task can't finish by itself while the loop below
    // tries to close the dialog.
    display->change([](State& state) { state.faults.busyAnswers = INT_MAX; });
    TrackDbDialog& dialog = show();
    dialog.tracks->setValue(dialog.tracks->index(0, 0), quor::ValueRole::CheckState, true);
    dialog.programDisplay();
    auto* const task = findIn<DeviceTaskDialog>(dialog);
    EXPECT_TRUE(runUntil([&] { return task->actionButton->IsEnabled(); }));
    task->start();
    // Close is refused both times. Cancel lets the task go on, as the next round checks, while
    // Abort only asks it to stop, so its end is awaited after the loop.
    for (const int button : {wxID_CANCEL, wxID_ABORT}) {
        EXPECT_TRUE(task->isRunning());
        answer(button, "Abort?");
        EXPECT_FALSE(dialog.Close());
    }
    EXPECT_TRUE(runUntil([&] { return !task->isRunning(); }));
    const quor::Guard report(task);
    // A finished report doesn't block the next request: it is destroyed and a new task dialog
    // takes its place.
    dialog.readDisplay();
    EXPECT_TRUE(runUntil([&] { return !report.isAlive(); })) << "nothing is at work any more";
    EXPECT_TRUE(findIn<DeviceTaskDialog>(dialog));
    EXPECT_TRUE(dialog.Close());
    EXPECT_FALSE(dialog.IsShown());
    // Closing must only hide the dialog. Running the pending events first would expose a deferred
    // deletion before the dialog is shown again with its selection intact.
    settle();
    dialog.Show();
    EXPECT_EQ(checked(dialog), "Adria;");
}

TEST_F(TrackDatabaseDialogs, AreShownInBothThemes) {
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        // Theme and colours are set before the dialog is created, so that it is built with them.
        // The fixture's destructor restores the native theme.
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        TrackDbDialog& dialog = show();
        clickBox(dialog, 1);
        settle();
        keepPicture(dialog, mode == qwx::ThemeMode::Dark ? "track_database_dark" : "track_database_light");
        dialog.Close();
    }
}
