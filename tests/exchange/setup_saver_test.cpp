#include "exchange/setup_saver.h"

#include <atomic>
#include <cerrno>
#include <cstring>

#include <fcntl.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include "exchange/browse_setup_dialog.h"
#include "framework/base/paths.h"
#include "framework/services/desktop_files.h"
#include "framework/services/file_handling.h"
#include "framework/services/files.h"
#include "framework/services/folder_scan.h"
#include "framework/services/known_folders.h"
#include "framework/services/message_suppression.h"
#include "framework/services/timer_service.h"
#include "setup/model/setup_pages.h"
#include "setup/panels/current_setup.h"
#include "support/modal_dialog_test.h"
#include "support/new_setup.h"
#include "support/temporary_folder.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/windows/typed_text.h"

static std::atomic<bool> diskWaits = false, diskFails = false;

static bool failsOnDisk() {
    diskWaits.wait(true);
    if (diskFails) errno = EIO;
    return diskFails;
}

// They take the place of the system's. A save that replaces a file begins with the first one, and each ends
// with the other.
extern "C" [[gnu::visibility("default")]] int fchmodat(int folder, const char* path, mode_t mode,
                                                       int) noexcept {
    return failsOnDisk() ? -1 : int(syscall(SYS_fchmodat, folder, path, mode));
}
extern "C" [[gnu::visibility("default")]] int fsync(int file) {
    return failsOnDisk() ? -1 : int(syscall(SYS_fsync, file));
}

int looksOfMainThread = 0;

/// A folder of this name lies on a network that can go.
extern "C" [[gnu::visibility("default")]] int lookOnNetwork(const char* path, struct stat* status) noexcept
    __asm__("stat");
int lookOnNetwork(const char* path, struct stat* status) noexcept {
    if (std::strstr(path, "/network")) diskWaits.wait(true);
    if (wxIsMainThread() && std::strstr(path, "/setups/")) ++looksOfMainThread;
    return int(syscall(SYS_newfstatat, AT_FDCWD, path, status, 0));
}

namespace {

using quor::String;

class SetupSavers : public ModalDialogTest, protected NewSetup {
  protected:
    SetupSavers() { quor::overrideKnownFolder(quor::ProgramFolder::UserData, at("data")); }
    ~SetupSavers() override { quor::overrideKnownFolder(quor::ProgramFolder::UserData, {}); }

    String at(const char* name) const { return quor::fromSystemPath(folder.path / name); }
    void saveWithNotes(const char* name, const char* notes) {
        inNextDialog([&](wxDialog& window) {
            auto& dialog = dynamic_cast<BrowseSetupDialog&>(window);
            dialog.setPath(at(name));
            dialog.setNotes(notes);
            dialog.accept();
        });
        EXPECT_EQ(SetupSaver::instance().saveAs(task), UserTaskResult::Proceed);
        EXPECT_FALSE(setup->isModified());
    }

    static void letDisk(bool go) {
        diskWaits = !go;
        diskWaits.notify_all();
    }
    bool isSaved(const char* name, const char* channel) const {
        return bool(Setup::openPreview(at(name))->findChannelItem(channel));
    }

    const TemporaryFolder folder;
    const UserTask task{frame, "Save Setup As", setup};
};

TEST_F(SetupSavers, NotesCostNothingThatCanBeRedone) {
    add(ChannelKind::Scalar, "Oil");
    setNotes(*setup, "Dry");
    add(ChannelKind::Scalar, "Water");
    for (int step = 0; step < 2; ++step) history.undo();
    saveWithNotes("spa.jw24.qvn", "Wet");
    EXPECT_EQ(getNotes(*Setup::openPreview(at("spa.jw24.qvn"))), "Wet");

    for (int step = 0; step < 2; ++step) history.redo();
    EXPECT_TRUE(setup->findChannelItem("Water"));
    EXPECT_EQ(getNotes(*setup), "Dry");
    EXPECT_TRUE(setup->isModified());
    for (int step = 0; step < 2; ++step) history.undo();
    EXPECT_EQ(getNotes(*setup), "Wet");
    EXPECT_FALSE(setup->isModified());

    for (int step = 0; step < 2; ++step) history.redo();
    saveWithNotes("spa2.jw24.qvn", "Mixed");
    history.undo();
    EXPECT_EQ(getNotes(*setup), "Dry") << "with nothing to redo they are a step";
}

TEST_F(SetupSavers, KeepAskingUntilThereIsAFile) {
    setNotes(*setup, "Dry");
    const unsigned steps = history.position();
    std::string told;
    inNextDialog([&](wxDialog& window) {
        auto& dialog = dynamic_cast<BrowseSetupDialog&>(window);
        dialog.setPath(at("spa.jw24.qvn"));
        std::filesystem::remove_all(folder.path);
        dialog.setNotes("Wet");
        confirmNextMessage(told);
        dialog.accept();
        EXPECT_TRUE(dialog.IsModal());
        EXPECT_EQ(dialog.notes(), "Wet");
        EXPECT_EQ(getNotes(*setup), "Dry");
        dialog.cancel();
    });
    EXPECT_EQ(SetupSaver::instance().saveAs(task), UserTaskResult::Cancel);
    EXPECT_THAT(told, testing::HasSubstr("The file's folder doesn't exist"));
    EXPECT_EQ(getNotes(*setup), "Dry");
    EXPECT_EQ(history.position(), steps);
    EXPECT_TRUE(setup->getFilePath().empty());
}

TEST_F(SetupSavers, ReplaceNoFileWhenASetupNeedsAnotherName) {
    const std::shared_ptr<::Setup> made = ::Setup::createNew(DISPLAY_JW6);
    made->saveAs(at("car.jw6.qvn"));
    std::filesystem::rename(folder.path / "car.jw6.qvn", folder.path / "car.jw24.qvn");
    quor::writeFileBytes(at("car.jw6.qvn"), "another one");
    const std::shared_ptr<::Setup> renamed = ::Setup::openShared(at("car.jw24.qvn"));
    setSetupName(*renamed, "Car 7");
    const quor::FileHandlingScope silently(quor::FileHandlingFlags::SilentFileOverwrite);
    EXPECT_EQ(SetupSaver::instance().promptSave({frame, "Upload", renamed}), UserTaskResult::Proceed);
    EXPECT_EQ(renamed->getFileName(), "car000.jw6.qvn");
    EXPECT_EQ(quor::readFileBytes(at("car.jw6.qvn")), "another one");
}

TEST_F(SetupSavers, SendNoOldVersionWithoutAQuestion) {
    SetupSaver& saver = SetupSaver::instance();
    setup->saveAs(at("car.jw24.qvn"));
    EXPECT_EQ(saver.promptSave(task), UserTaskResult::Proceed);
    quor::writeFileBytes(at("car.jw24.qvn"), "a colleague's");
    for (const auto& [answer, result] :
         {std::pair(wxID_CANCEL, UserTaskResult::Cancel), {wxID_OK, UserTaskResult::Proceed}}) {
        bool isAsked = false;
        inNextDialog([&, answer = answer](wxDialog& question) {
            isAsked = true;
            question.EndModal(answer);
        });
        EXPECT_EQ(saver.promptSave(task), result);
        EXPECT_TRUE(isAsked);
    }
    std::filesystem::remove(folder.path / "car.jw24.qvn");
    EXPECT_EQ(saver.promptSave(task), UserTaskResult::Proceed);
}

TEST_F(SetupSavers, SaveNothingThatIsHalfDone) {
    const quor::MessageSuppression quiet;
    const SetupUndoScope import(*setup, "Import");
    add(ChannelKind::Scalar, "Oil");
    wxDialog question(frame, wxID_ANY, wxS("Resolve"));
    inNextDialog([&](wxDialog& dialog) {
        EXPECT_EQ(SetupSaver::instance().saveTo(task, at("half.jw24.qvn")), UserTaskResult::Cancel);
        EXPECT_EQ(SetupSaver::instance().promptSave(task), UserTaskResult::Cancel);
        dialog.EndModal(wxID_OK);
    });
    question.ShowModal();
    EXPECT_FALSE(quor::pathExists(at("half.jw24.qvn")));
}

TEST_F(SetupSavers, KeepWhatIsTypedDuringASaveThatComesToNothing) {
    SetupSaver& saver = SetupSaver::instance();
    ASSERT_EQ(saver.saveTo(task, at("spa.jw24.qvn")), UserTaskResult::Proceed);
    add(ChannelKind::Scalar, "Oil");
    auto* const edit = new qwx::TextEdit(frame);
    edit->SetFocus();
    settle();

    const quor::MessageSuppression quiet;
    shortWork = {};
    for (const bool fails : {false, true}) {
        edit->setText({});
        letDisk(false);
        diskFails = fails;
        inNextDialog([&](wxDialog&) {
            type("wet");
            fails ? letDisk(true) : press(WXK_ESCAPE);
        });
        EXPECT_EQ(saver.saveTo(task, at("spa.jw24.qvn")), UserTaskResult::Cancel);
        letDisk(true); // nobody waits for one that never answers
        EXPECT_TRUE(setup->isModified());
        EXPECT_TRUE(runUntil([&] { return edit->text() == "wet"; })) << edit->text();
    }
    diskFails = false;
}

TEST_F(SetupSavers, LetTheUserGoOnMeanwhile) {
    SetupSaver& saver = SetupSaver::instance();
    const String path = at("spa.jw24.qvn");
    ASSERT_EQ(saver.saveTo(task, path), UserTaskResult::Proceed);
    const auto savedChannels = [&] {
        const auto saved = Setup::openPreview(path);
        return std::pair(bool(saved->findChannelItem("Oil")), bool(saved->findChannelItem("Water")));
    };
    int ends = 0;
    const quor::GuardedObject listener;
    saver.saved.connect(&listener, [&] { ++ends; });

    letDisk(false);
    add(ChannelKind::Scalar, "Oil");
    saver.saveInBackground(task);
    add(ChannelKind::Scalar, "Water");
    letDisk(true);
    EXPECT_TRUE(runUntil([&] { return ends == 1; }));
    EXPECT_EQ(savedChannels(), std::pair(true, false));
    EXPECT_TRUE(setup->isModified());
    history.undo();
    EXPECT_FALSE(setup->isModified());

    // Asked for again, it saves what has come since. Who needs the file waits for that, too.
    history.redo();
    letDisk(false);
    saver.saveInBackground(task);
    history.undo();
    saver.saveInBackground(task);
    letDisk(true);
    saver.finish();
    EXPECT_EQ(ends, 3);
    EXPECT_EQ(savedChannels(), std::pair(true, false));
    EXPECT_FALSE(setup->isModified());

    const quor::MessageSuppression quiet;
    diskFails = true;
    history.redo();
    saver.saveInBackground(task);
    EXPECT_TRUE(runUntil([&] { return !quor::MessageSuppression::lastMessage().empty(); }));
    diskFails = false;
    EXPECT_TRUE(setup->isModified());
    EXPECT_EQ(savedChannels(), std::pair(true, false));
}

TEST_F(SetupSavers, LetTheUserGoOnOnceHeHasChosenAFile) {
    SetupSaver& saver = SetupSaver::instance();
    ASSERT_EQ(saver.saveTo(task, at("car.jw24.qvn")), UserTaskResult::Proceed);
    const quor::MessageSuppression quiet;
    for (const bool fails : {true, false}) {
        letDisk(false);
        inNextDialog([&](wxDialog& window) {
            auto& dialog = dynamic_cast<BrowseSetupDialog&>(window);
            dialog.setPath(at("spa.jw24.qvn"));
            dialog.setNotes(fails ? "Wet" : "Dry");
            dialog.accept();
        });
        saver.saveAsInBackground(task);
        EXPECT_EQ(setup->getFileName(), "car.jw24.qvn");
        add(ChannelKind::Scalar, fails ? "Oil" : "Water");
        diskFails = fails;
        letDisk(true);
        saver.finish();
        diskFails = false;
        EXPECT_EQ(getNotes(*setup), fails ? "Wet" : "Dry") << "nobody has to write them again";
        EXPECT_TRUE(setup->isModified());
        EXPECT_EQ(setup->getFileName(), fails ? "car.jw24.qvn" : "spa.jw24.qvn");
    }
    EXPECT_TRUE(isSaved("spa.jw24.qvn", "Oil"));
    EXPECT_FALSE(isSaved("spa.jw24.qvn", "Water"));
    EXPECT_EQ(getNotes(*Setup::openPreview(at("spa.jw24.qvn"))), "Dry");
}

TEST_F(SetupSavers, TellNoFailureToWhoIsTyping) {
    SetupSaver& saver = SetupSaver::instance();
    ASSERT_EQ(saver.saveTo(task, at("spa.jw24.qvn")), UserTaskResult::Proceed);
    auto* const edit = new qwx::TextEdit(frame);
    edit->SetFocus();
    settle();
    type("we");
    ASSERT_TRUE(runUntil(qwx::isTyping));

    const quor::MessageSuppression quiet;
    diskFails = true;
    saver.saveInBackground(task);
    for (int look = 0; look < 3; ++look) {
        bool isOver = false;
        const quor::GuardedObject listener;
        quor::TimerService::instance().singleShot()->fired.connect(&listener, [&] { isOver = true; });
        ASSERT_TRUE(runUntil([&] { return isOver; }));
    }
    EXPECT_EQ(quor::MessageSuppression::lastMessage(), "");
    press(WXK_RETURN);
    EXPECT_TRUE(runUntil([&] { return !quor::MessageSuppression::lastMessage().empty(); }));
    diskFails = false;
}

TEST_F(SetupSavers, OfferAnotherNameInPlaceOfAReadOnlyFile) {
    setup->saveAs(at("car.jw24.qvn"));
    std::filesystem::permissions(folder.path / "car.jw24.qvn", std::filesystem::perms::owner_read);
    add(ChannelKind::Scalar, "Oil");
    bool isOffered = false;
    inNextDialog([&](wxDialog& question) {
        isOffered = question.FindWindow(wxID_SAVEAS) != nullptr;
        question.EndModal(wxID_CANCEL);
    });
    EXPECT_EQ(SetupSaver::instance().save(task), UserTaskResult::Cancel);
    EXPECT_TRUE(isOffered);
    EXPECT_TRUE(setup->isModified());
    EXPECT_FALSE(isSaved("car.jw24.qvn", "Oil"));
    EXPECT_EQ(quor::findFiles(at(""), {"*.qvn"})->size(), 1u) << "no copy that nobody has asked for";

    std::string told;
    inNextDialog([&](wxDialog& window) {
        auto& dialog = dynamic_cast<BrowseSetupDialog&>(window);
        const String proposed = dialog.selectedPath();
        EXPECT_EQ(proposed, at("car000.jw24.qvn"));
        dialog.setPath(at("car.jw24.qvn"));
        confirmNextMessage(told);
        dialog.accept();
        EXPECT_TRUE(dialog.IsModal());
        dialog.setPath(proposed);
        dialog.accept();
    });
    EXPECT_EQ(SetupSaver::instance().saveAs(task), UserTaskResult::Proceed);
    EXPECT_THAT(told, testing::HasSubstr("\"car.jw24.qvn\" is read-only."));
    EXPECT_TRUE(isSaved("car000.jw24.qvn", "Oil"));
    EXPECT_FALSE(isSaved("car.jw24.qvn", "Oil"));
}

TEST_F(SetupSavers, ReplaceNoReadOnlyFileForAScript) {
    setup->saveAs(at("car.jw24.qvn"));
    quor::setReadOnly(at("car.jw24.qvn"), true);
    add(ChannelKind::Scalar, "Oil");
    const quor::FileHandlingScope script(quor::FileHandlingFlags::Automated |
                                         quor::FileHandlingFlags::AllowFileOverwrite);
    SetupSaver& saver = SetupSaver::instance();
    for (const auto& save : {std::function([&] { return saver.save(task); }),
                             std::function([&] { return saver.saveTo(task, at("car.jw24.qvn")); })}) {
        const quor::MessageSuppression quiet;
        EXPECT_EQ(save(), UserTaskResult::Cancel);
        EXPECT_EQ(quor::MessageSuppression::lastMessage(), "\"car.jw24.qvn\" is read-only.");
    }
    EXPECT_TRUE(setup->isModified());
    EXPECT_FALSE(isSaved("car.jw24.qvn", "Oil"));
}

TEST_F(SetupSavers, SaveElsewhereWhatCannotGoBack) {
    std::filesystem::create_directory(folder.path / "network");
    ASSERT_EQ(SetupSaver::instance().saveTo(task, at("network/car.jw24.qvn")), UserTaskResult::Proceed);
    letDisk(false);
    inNextDialog([&](wxDialog& window) {
        letDisk(true);
        auto& dialog = dynamic_cast<BrowseSetupDialog&>(window);
        EXPECT_EQ(dialog.selectedPath(), quor::appendPath(quor::getDocumentsPath("Setups"), "car.jw24.qvn"));
        dialog.cancel();
    });
    EXPECT_EQ(SetupSaver::instance().saveAs(task), UserTaskResult::Cancel);
}

TEST_F(SetupSavers, FollowAFileThatTheUserRenames) {
    CurrentSetup::instance().set(setup);
    SetupSaver& saver = SetupSaver::instance();
    std::filesystem::create_directory(folder.path / "2026");
    ASSERT_EQ(saver.saveTo(task, at("2026/car.jw24.qvn")), UserTaskResult::Proceed);
    const auto isAt = [&](const char* name) {
        return runUntil([&] { return setup->getFilePath() == at(name); });
    };
    quor::renameFile(at("2026"), "2027");
    EXPECT_TRUE(isAt("2027/car.jw24.qvn"));
    quor::transferFile(quor::FileTransfer::Move, at("2027/car.jw24.qvn"), at("car.jw24.qvn"));
    EXPECT_TRUE(isAt("car.jw24.qvn"));
    EXPECT_FALSE(setup->isModified());

    add(ChannelKind::Scalar, "Oil");
    letDisk(false);
    saver.saveInBackground(task);
    quor::renameFile(at("car.jw24.qvn"), "spa.jw24.qvn");
    letDisk(true);
    EXPECT_TRUE(isAt("spa.jw24.qvn"));
    EXPECT_FALSE(quor::pathExists(at("car.jw24.qvn")));
    EXPECT_TRUE(isSaved("spa.jw24.qvn", "Oil"));
    EXPECT_FALSE(setup->isModified());
    EXPECT_FALSE(setup->isFileChangedByOthers());
    CurrentSetup::instance().set(nullptr);
}

} // namespace
