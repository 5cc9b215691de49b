/*
 * Tests how setups are exported as locked files: what such a file holds, which options the dialogs
 * accept and remember, and how the service that saves them automatically deals with files that
 * exist already. LockedExports provides a small named setup and resets the settings shared by the
 * whole application. AutoSaves adds a saved setup, an older locked file beside it and a timer that
 * answers the question about replacing it. That answer must be prepared before the request,
 * because the question appears while the test is waiting.
 */
#include <filesystem>

#include <gmock/gmock.h>
#include <wx/timer.h>

#include "checks/setup_check_view.h"
#include "exchange/browse_setup_dialog.h"
#include "exchange/export/auto_save_locked_setup.h"
#include "exchange/export/build_locked_setup.h"
#include "exchange/export/export_setup_dialog.h"
#include "exchange/locked/locked_setup_options_dialog.h"
#include "exchange/setup_notes.h"
#include "exchange/setup_saver.h"
#include "exchange/whole_setup.h"
#include "framework/base/hex.h"
#include "framework/services/digests.h"
#include "framework/services/files.h"
#include "framework/services/temporary_files.h"
#include "framework/services/timer_service.h"
#include "setup/model/serial_restriction.h"
#include "support/modal_dialog_test.h"
#include "support/printed_by.h"
#include "support/thrown_message.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/dialogs/task_progress_page.h"
#include "widgets/graphics/theme_colours.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/app.h"
#include "widgets/windows/modal_dialogs.h"
#include "widgets/windows/typed_text.h"

namespace {

using quor::String;
using testing::HasSubstr;
using Kind = ExportSetupDialog::Kind;

class LockedExports : public ModalDialogTest, protected WholeSetup {
  protected:
    LockedExports() : WholeSetup(DISPLAY_MVK4) {
        addGauge(GAUGE_SHAPE, nullptr, 1, {10, 10, 60, 60});
        setSetupName(*setup, "Car 7");
        setNotes(*setup, "Wet");
    }
    // Theme and settings belong to the application and outlive the test, so they are put back here
    // even if a test fails halfway.
    ~LockedExports() override {
        qwx::App::useTheme(qwx::ThemeMode::Native);
        setAutoSaveLockedSetup(quor::appSettings(), AutoSaveLockedSetup::Never);
        setAutoSaveLockedSetupOverwrite(quor::appSettings(), OverwriteAutoSave::AlwaysAsk);
    }

    // Looks for .tmp files directly in the temporary folder, without going into subfolders.
    static bool hasScratchFiles() {
        const std::filesystem::directory_iterator files(quor::toSystemPath(quor::temporaryFolder()));
        return std::ranges::any_of(files, [](const auto& file) { return file.path().extension() == ".tmp"; });
    }
    static bool isOkEnabled(const wxWindow& dialog) { return dialog.FindWindow(wxID_OK)->IsEnabled(); }
};

class AutoSaves : public LockedExports {
  protected:
    AutoSaves() {
        // With this preference, requests made on saving are accepted and those made on programming
        // are refused.
        setAutoSaveLockedSetup(quor::appSettings(), AutoSaveLockedSetup::OnSave);
        setup->saveAs(path);
        // Has to come after saveAs, since the locked file is built from the setup on disk.
        older = lockedWith({});
        watch.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { replyIfAsked(); });
    }

    /// Exports, and returns true if that replaces an older file.
    bool replaces(AutoSaveLockedSetupService& service) {
        // The older file is put back at each call, so a test can call this repeatedly and each
        // time learn whether that one export replaced it. The new file differs from it even for
        // the same setup, because the service stores the source's file name and `older` was built
        // without one.
        quor::writeFileBytes(target, older);
        bool isDone = false;
        const quor::GuardedObject listener;
        service.finished.connect(&listener, [&] { isDone = true; });
        EXPECT_TRUE(service.requestAutoSaveOnSave(path));
        EXPECT_TRUE(runUntil([&] { return isDone; }));
        return quor::readFileBytes(target) != older;
    }
    // Builds in a file of its own, so that `target` stays untouched until a test writes to it.
    std::string lockedWith(const LockedSetupOptions& options) const {
        buildLockedSetup(path, options).save(pathOf("built.qvnp"));
        return quor::readFileBytes(pathOf("built.qvnp"));
    }
    // Call this before the export that will ask. The timer fires every 10 ms until replyIfAsked
    // has found the question, and the reply is used once.
    void answer(int id, const char* checked) {
        reply = {id, checked};
        watch.Start(10);
    }

    /// Answers the question once it is shown. The timer `watch` calls this until then.
    void replyIfAsked() {
        // Takes the newest top-level window. If that is not a task dialog, or not yet modal,
        // nothing happens and the timer tries again.
        auto* const dialog = dynamic_cast<qwx::TaskDialog*>(wxTopLevelWindows.GetLast()->GetData());
        if (!dialog || !dialog->IsModal()) return;
        watch.Stop();
        // The box must be ticked before the dialog ends, as it decides how long the answer is
        // remembered.
        dynamic_cast<wxCheckBox&>(*wxWindow::FindWindowByLabel(String(reply.second), dialog)).SetValue(true);
        dialog->endDialog(reply.first);
    }

    wxTimer watch;
    std::pair<int, const char*> reply;
    const String path = pathOf("race.mvk4.qvn"), target = pathOf("race.mvk4.qvnp");
    std::string older;
};

} // namespace

TEST_F(LockedExports, HoldImagePicturesAndASourceThatOtherToolsRecover) {
    const String source = savedCopy();
    buildLockedSetup(source, {.fileName = "team.qvn", .password = "Öl 7", .serialNumbers = {7, 8}})
        .save(pathOf("a.qvnp"));
    const std::shared_ptr<::Setup> opened = ::Setup::openShared(pathOf("a.qvnp"));
    EXPECT_EQ(opened->getSetupKind(), ::Setup::Kind::Locked);
    EXPECT_EQ(textWithoutMessages(&opened->getSetupCheck()), "Locked setups can't be checked");
    EXPECT_EQ(opened->getDisplayType().id, DISPLAY_MVK4);
    EXPECT_EQ(serialNumbers(*opened), (std::vector<uint32_t>{7, 8}));
    EXPECT_EQ(opened->part<Screen>().pageIds(), setup->part<Screen>().pageIds());
    EXPECT_TRUE(looks(*opened, 1) == looks(*setup, 1));
    EXPECT_FALSE(hasDamagedImage(*opened->getInfoItem()));
    EXPECT_FALSE(hasDamagedImage(*setup->getInfoItem())) << "it has no image";

    LockedSetup locked(opened->getSession());
    // The same image built straight from the source. Exporting the locked file must yield it
    // without naming the serial numbers again, so they have to be part of what is locked in.
    const std::string image = exportSetup(source, {.serialNumbers = {7, 8}}).image;
    EXPECT_TRUE(exportSetup(pathOf("a.qvnp")).image == image);
    EXPECT_EQ(locked.checksum().toUtf8(), quor::toHexUpper(quor::Md5::of(image)));
    EXPECT_EQ(locked.setupItem().getString(VID_SETUP_NAME), "Car 7");
    // Exports for two firmware versions and counts the warnings of both. Exactly one may appear.
    int warnings = 0;
    for (const char* const version : {"25V36", "25V37"})
        exportSetup(pathOf("a.qvnp"), {.firmware = FirmwareVersion::parse(version)},
                    {[&](auto, auto&) { ++warnings; }});
    EXPECT_EQ(warnings, 1) << "the older firmware knows no serial numbers";

    const SetupItemAdaptor item = locked.sourceItem();
    EXPECT_EQ(item.getString(VID_FILE_NAME), "team.qvn");
    const auto data = item.getBytes(VID_DATA);
    quor::writeFileBytes(pathOf("data"), {data.data(), data.size()});
    const std::string uuid = item.getUtf8String(VID_UUID_STR);
    // Recovers the source with common command-line tools, which pins down the format. The key is
    // the SHA-256 of the UUID followed by the password, and the UUID is also the initialisation
    // vector. Decryption leaves the padding in place, so the data is cut to its stored size before
    // xz unpacks it. The SHA-1 of the result must be that of the source file.
    const std::string recovered =
        printedBy("openssl enc -d -aes-256-cbc -nopad -iv " + uuid + " -K $(printf '%s' '" + uuid +
                  "Öl 7' | sha256sum | head -c 64) <" + pathOf("data").toUtf8() + " | head -c " +
                  std::to_string(item.getInteger(VID_SIZE_64)) + " | xz -d | sha1sum | head -c 40");
    EXPECT_EQ(recovered, quor::toHex(quor::Sha1::of(quor::readFileBytes(source))));
    EXPECT_EQ(extractSourceSetup(item, "Öl 7"), quor::readFileBytes(source));

    const auto packed = locked.setupItem().getBytes(VID_DATA);
    std::string damaged(packed.begin(), packed.end());
    // One flipped bit in the middle must be enough for the image to count as damaged.
    damaged[damaged.size() / 2] ^= 1;
    SetupItemAdaptor holder = locked.setupItem();
    holder.insertData(damaged);
    EXPECT_TRUE(hasDamagedImage(holder));

    // Without options the locked file holds just two digests of its source: no data and no file
    // name.
    LockedSetup plain = buildLockedSetup(source);
    EXPECT_EQ(plain.sourceItem().getValueList(), (std::vector<uint16_t>{VID_SHA_DIGEST, VID_FILE_MD5}));
}

// Opens the dialog twice. The light round enters serial numbers and accepts, and the dark round
// must find them again, but not the password.
TEST_F(LockedExports, AskForOptionsThatMakeSense) {
    for (const auto mode : {qwx::ThemeMode::Light, qwx::ThemeMode::Dark}) {
        qwx::App::useTheme(mode);
        qwx::registerThemeColours();
        LockedSetupOptionsDialog dialog(frame, setup->getDisplayType(), "race.mvk4.qvn");
        dialog.Show();
        // Clicks and keys go to the active window, so the dialog has to be active first.
        ASSERT_TRUE(runUntil([&] { return dialog.IsActive(); }));
        settle();
        if (mode == qwx::ThemeMode::Light) {
            click(*dialog.locksToSerials);
            EXPECT_FALSE(isOkEnabled(dialog)) << "there is no serial number yet";
            for (const char* const wrong : {"1,x", "1260-1265", "7.5"})
                EXPECT_FALSE(dialog.addSerialNumbers(wrong)) << wrong;
            // Semicolons, line breaks and spaces may separate the numbers, and their order is
            // kept: 12 comes before 7.
            EXPECT_TRUE(dialog.addSerialNumbers("12;\n 7"));
        }
        EXPECT_EQ(dialog.options().serialNumbers, (std::vector<uint32_t>{12, 7})) << "in both dialogs";
        EXPECT_FALSE(dialog.options().password);
        EXPECT_TRUE(isOkEnabled(dialog));
        click(*dialog.embedsSource);
        // OK is off before each of the two fields is filled and on after both, so a password
        // without its confirmation is not accepted.
        for (qwx::TextEdit* const edit : {dialog.password, dialog.confirmation}) {
            EXPECT_FALSE(isOkEnabled(dialog));
            click(*edit);
            type("pit");
        }
        EXPECT_TRUE(isOkEnabled(dialog));
        EXPECT_EQ(dialog.options().password, "pit");
        keepPicture(dialog, mode == qwx::ThemeMode::Dark ? "lock_options_dark" : "lock_options_light");
        if (mode == qwx::ThemeMode::Light) {
            press(WXK_RETURN); // focus is in the last field
            EXPECT_TRUE(dialog.hasEnded());
        } else {
            // Unticks the lock and cancels. The check near the end that the box is still ticked
            // shows that this was not stored.
            click(*dialog.locksToSerials);
            dialog.cancel(); // discards the change
        }
    }
    // Blank entries and "x1" are skipped. 4294967295 is the largest number that fits into 32 bits
    // and is kept, while 4294967296 is dropped instead of wrapping round to 0.
    quor::appSettings().setValue("LockedSetupOptionsDialog/serial_number", ",7,,x1,4294967295,4294967296");
    EXPECT_EQ(LockedSetupOptionsDialog(frame, setup->getDisplayType(), {}).options().serialNumbers,
              (std::vector<uint32_t>{7, 4294967295}));
    {
        // This display type gets no serial numbers and an unticked box, even though the stored
        // settings have both.
        const LockedSetupOptionsDialog unable(frame, displayTypeInfo(DISPLAY_JW24), {});
        EXPECT_TRUE(unable.options().serialNumbers.empty());
        EXPECT_FALSE(unable.locksToSerials->GetValue());
    }
    EXPECT_TRUE(LockedSetupOptionsDialog(frame, setup->getDisplayType(), {}).locksToSerials->GetValue())
        << "the dialog for a JW24 leaves the choice alone";
    // The choice is stored for the application, so it is switched off again for later tests.
    quor::appSettings().setValue("LockedSetupOptionsDialog/lock_to_serial", false);
}

TEST_F(LockedExports, RunInADialogAndLeaveNoFilesBehind) {
    // Cancelling the options means that there is nothing to export, and start then returns null.
    inNextDialog([](wxDialog& dialog) { dynamic_cast<qwx::Dialog&>(dialog).cancel(); });
    EXPECT_FALSE(ExportSetupDialog::start(frame, *setup, Kind::LockedSetup));

    // The locked kind comes last because each round writes to the same file and the notes are read
    // from it after the loop. It is also the one kind that asks for options first, so a reply is
    // prepared for it alone.
    for (const Kind kind : {Kind::SetupBinary, Kind::RawSetup, Kind::LockedSetup}) {
        if (kind == Kind::LockedSetup)
            inNextDialog([](wxDialog& dialog) { dynamic_cast<qwx::Dialog&>(dialog).accept(); });
        ExportSetupDialog* const dialog = ExportSetupDialog::start(frame, *setup, kind);
        ASSERT_TRUE(runUntil([&] { return dialog->saveButton->IsEnabled(); }));
        // A save that fails must throw and leave the dialog usable, since the same dialog saves
        // successfully right after.
        EXPECT_THAT(messageThrownBy([&] { dialog->saveTo(pathOf("no/folder")); }),
                    testing::StartsWith("Failed to open file"));
        const auto told = [&] { return String(dialog->page->output->GetValue()).toUtf8(); };
        EXPECT_THAT(told(), testing::Not(HasSubstr("Export"))) << "there is no file yet";
        dialog->saveTo(pathOf("exported"));
        EXPECT_THAT(told(), HasSubstr("Exported to "));
        dialog->cancel();
        EXPECT_EQ(quor::readFileBytes(pathOf("exported")).starts_with("QVNIMAGE"), kind == Kind::SetupBinary);
    }
    EXPECT_EQ(readSetupNotes(pathOf("exported")), "Wet");
    // Cancels at once, perhaps while the export is still running. Its scratch files may take a
    // moment to go, hence the wait.
    ExportSetupDialog::start(frame, *setup, Kind::RawSetup)->cancel();
    EXPECT_TRUE(runUntil([&] {
        settle();
        return !hasScratchFiles();
    }));
}

TEST_F(LockedExports, OfferTheNameThatARestoredSetupHad) {
    // The setup has not been saved under this path, which is just a proposal. The options must
    // offer it as it is, and the file browser must offer it with the ending of a locked setup.
    setup->attach(std::make_shared<ProposedSetupPath>(pathOf("Car 7.mvk4.qvn")));
    inNextDialog([this](wxDialog& dialog) {
        auto& question = dynamic_cast<LockedSetupOptionsDialog&>(dialog);
        EXPECT_EQ(question.fileName->text(), pathOf("Car 7.mvk4.qvn"));
        question.accept();
    });
    ExportSetupDialog* const dialog = ExportSetupDialog::start(frame, *setup, Kind::LockedSetup);
    ASSERT_TRUE(runUntil([&] { return dialog->saveButton->IsEnabled(); }));
    // Replies are registered before the call that opens the dialog, because that call does not
    // return until the dialog has ended.
    inNextDialog([&](wxDialog& browser) {
        EXPECT_EQ(dynamic_cast<BrowseSetupDialog&>(browser).selectedPath(), pathOf("Car 7.mvk4.qvnp"));
        dynamic_cast<qwx::Dialog&>(browser).cancel();
    });
    dialog->accept();
    dialog->cancel();
}

// The display type within the name stays, so "b.jw6.qvn" becomes "b.jw6.qvnp". With the digest
// "1F" added, that goes between the name and the ending.
TEST(AutoSaveNames, FollowThePreference) {
    using enum AutoSaveLockedSetupNaming;
    const auto nameOf = [](auto naming) {
        return AutoSaveLockedSetupService::lockedSetupPath("/a/b.jw6.qvn", "1F", naming);
    };
    EXPECT_EQ(nameOf(MatchSetup), "/a/b.jw6.qvnp");
    EXPECT_EQ(nameOf(MD5), "/a/1F.qvnp");
    EXPECT_EQ(nameOf(MatchSetupDotMD5), "/a/b.jw6.1F.qvnp");
}

TEST_F(AutoSaves, QueueAPathOnceAndLogBesideIt) {
    setAutoSaveLockedSetupOverwrite(quor::appSettings(), OverwriteAutoSave::AlwaysOverwrite);
    AutoSaveLockedSetupService service;
    EXPECT_FALSE(service.requestAutoSaveWhenProgramming(path));
    EXPECT_FALSE(service.requestAutoSaveOnSave({}));
    EXPECT_FALSE(service.requestAutoSaveOnSave(target)) << "it is locked already";
    std::vector<String> done;
    const quor::GuardedObject listener;
    service.finished.connect(&listener, [&](const String& each) { done.push_back(each); });
    const String missing = pathOf("missing.qvn"), other = pathOf("private");
    quor::writeFileBytes(other, "kept");
    // The log's path is a link to another file here. Writing through it would destroy that file,
    // so the service has to put a new file in place of the link.
    std::filesystem::create_symlink("private", quor::toSystemPath(path + ".log"));
    // Three requests for one path lead to two exports: a repeated request joins one that is still
    // waiting. The missing file comes last, so its end shows that the queue is empty, and it shows
    // that a failed export is reported as finished too.
    for (const String& each : {path, path, path, missing}) service.requestAutoSaveOnSave(each);
    ASSERT_TRUE(runUntil([&] { return !done.empty() && done.back() == missing; }));
    EXPECT_EQ(done, (std::vector{path, path, missing}));

    EXPECT_EQ(LockedSetup(::Setup::openPreview(target)->getSession()).sourceItem().getString(VID_FILE_NAME),
              path);
    EXPECT_THAT(quor::readFileBytes(path + ".log"), HasSubstr("Info: Building Setup...\n"));
    EXPECT_THAT(quor::readFileBytes(missing + ".log"), HasSubstr("Error: Export failed: "));
    EXPECT_EQ(quor::readFileBytes(other), "kept") << "the log has replaced the link";
    EXPECT_FALSE(hasScratchFiles());
}

// An answer for the session is held by the service, and one for ever is held in the settings. Two
// services stand for two sessions.
TEST_F(AutoSaves, RememberAnswersAsLongAsTheyAreTold) {
    AutoSaveLockedSetupService session, nextSession;
    // Cancelling is not an answer, so nothing is remembered although the box is ticked. The next
    // export has to ask again.
    answer(wxID_CANCEL, "Don't ask again ever");
    EXPECT_FALSE(replaces(session));
    answer(wxID_YES, "Don't ask again this session");
    EXPECT_TRUE(replaces(session));
    // No reply is prepared this time, so the service has to use the one it remembers.
    EXPECT_TRUE(replaces(session));
    EXPECT_EQ(autoSaveLockedSetupOverwrite(), OverwriteAutoSave::AlwaysAsk);

    // The second service knows nothing of the first one's "yes" and asks. Its "never" goes into
    // the settings and then also overrules what the first service remembered.
    answer(wxID_NO, "Don't ask again ever");
    EXPECT_FALSE(replaces(nextSession));
    EXPECT_EQ(autoSaveLockedSetupOverwrite(), OverwriteAutoSave::Never);
    EXPECT_FALSE(replaces(session));
    EXPECT_FALSE(hasScratchFiles());
}

TEST_F(AutoSaves, ReplaceWhateverIsThereWhenTheUserWantsThat) {
    setAutoSaveLockedSetupOverwrite(quor::appSettings(), OverwriteAutoSave::AlwaysOverwrite);
    // The older file has other options than the new one, a password and a serial number, and must
    // be replaced all the same.
    older = lockedWith({.password = "Oil", .serialNumbers = {7}});
    AutoSaveLockedSetupService service;
    EXPECT_TRUE(replaces(service));
}

// Even the preference to overwrite does not extend to a read-only file. The service must still
// report that it has finished, or the wait below would run out.
TEST_F(AutoSaves, LeaveAReadOnlyFileAsItIs) {
    setAutoSaveLockedSetupOverwrite(quor::appSettings(), OverwriteAutoSave::AlwaysOverwrite);
    quor::writeFileBytes(target, older);
    quor::setReadOnly(target, true);
    AutoSaveLockedSetupService service;
    bool isDone = false;
    const quor::GuardedObject listener;
    service.finished.connect(&listener, [&] { isDone = true; });
    service.requestAutoSaveOnSave(path);
    EXPECT_TRUE(runUntil([&] { return isDone; }));
    EXPECT_TRUE(quor::readFileBytes(target) == older);
}

// A question that pops up during typing could be answered by a stray key, so it has to wait until
// the typing is over.
TEST_F(AutoSaves, AskNobodyWhoIsTyping) {
    quor::writeFileBytes(target, older);
    auto* const edit = new qwx::TextEdit(frame);
    edit->SetFocus();
    settle();
    type("72");
    ASSERT_TRUE(runUntil(qwx::isTyping));
    AutoSaveLockedSetupService service;
    service.requestAutoSaveOnSave(path);
    // Once the log exists, the service has dealt with the request, so from here on a question
    // could appear.
    ASSERT_TRUE(runUntil([&] { return quor::pathExists(path + ".log"); }));
    // Lets four timers run out one after another and looks for dialogs after each, since a single
    // look could come too early.
    for (int look = 0; look < 4; ++look) {
        bool isOver = false;
        const quor::GuardedObject listener;
        quor::TimerService::instance().singleShot()->fired.connect(&listener, [&] { isOver = true; });
        ASSERT_TRUE(runUntil([&] { return isOver; }));
        EXPECT_TRUE(qwx::openModalDialogs().empty());
    }
    answer(wxID_YES, "Don't ask again this session");
    // Return ends the typing. The question may now appear, and the timer started by answer()
    // replies to it.
    press(WXK_RETURN);
    EXPECT_TRUE(runUntil([&] { return quor::readFileBytes(target) != older; }));
}
