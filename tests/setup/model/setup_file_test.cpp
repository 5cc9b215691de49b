/*
 * Writes setups to disk and reads them back, covering file types, refusals, upgrades, copies,
 * failed or interrupted saves, embedded fonts and protection. Test files come either from a Setup
 * that saves itself or from writeStore, which goes through the store library alone and so can make
 * old, incomplete or contradictory files. Two system functions are replaced for the whole test
 * program: fsync counts flushes and can run a hook in the middle of a save, and stat checks that
 * temporary save files are locked. Their state lies in statics that outlive a test, so a test that
 * sets the hook has to empty it again.
 */
#include "setup/model/setup_file.h"

#include <fcntl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstring>
#include <fstream>
#include <thread>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/services/files.h"
#include "framework/services/work_progress.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/item_references.h"
#include "setup/model/open_setup.h"
#include "setup/model/setup_check_model.h"
#include "setup/model/setup_file_errors.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/item_uuid.h"
#include "setup/store/store_items.h"
#include "setup/store/velmora_error.h"
#include "support/temporary_folder.h"
#include "support/thrown_message.h"

using quor::RCPtr;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using Velmora5::ItemHandle;

// Counts over the whole program run, so a test sets it to 0 just before the save that it measures.
static int flushes = 0;
// Runs inside each fsync while it is set, and so in the midst of a save. Whatever it captures by
// reference must live until it is emptied.
static std::function<void()> duringFlush;

/// Replaces the system's function, for the store's library as well.
extern "C" [[gnu::visibility("default")]] int fsync(int file) {
    ++flushes;
    if (duringFlush) duringFlush();
    // Goes to the kernel directly, as a call of fsync by name would end up in this function again.
    return int(syscall(SYS_fsync, file));
}

static int unlockedFiles = 0;

/// Replaces the system's `stat`, and counts its calls for temporary files without a lock.
extern "C" [[gnu::visibility("default")]] int lookAtFile(const char* path, struct stat* status) noexcept
    __asm__("stat");
// The asm label on the declaration gives this function the symbol `stat`, while its C++ name keeps
// it apart from the declaration in the system's header.
int lookAtFile(const char* path, struct stat* status) noexcept {
    // With AT_FDCWD and no flags this does what stat does: relative paths start at the working
    // directory, and symbolic links are followed.
    const int result = int(syscall(SYS_newfstatat, AT_FDCWD, path, status, 0));
    if (result != 0 || !std::strstr(path, ".setup-save.")) return result;
    const int file = open(path, O_RDWR | O_CLOEXEC);
    // A length of 0 means up to the end of the file, however long it grows. Locks of open file
    // descriptions require l_pid to be 0.
    struct flock lock = {.l_type = F_WRLCK, .l_whence = SEEK_SET, .l_start = 0, .l_len = 0, .l_pid = 0};
    // Takes no lock, but asks whether one could be taken: l_type becomes F_UNLCK if nothing is in
    // the way. Such locks belong to the open file and not to the process, so the probe also sees a
    // lock that this very process holds through another descriptor, and closing the probe doesn't
    // release it. If the file couldn't be opened, l_type stays F_WRLCK and nothing is counted.
    fcntl(file, F_OFD_GETLK, &lock);
    if (lock.l_type == F_UNLCK) ++unlockedFiles;
    close(file);
    return result;
}

namespace {

// gtest makes a new fixture for each test, so fileCount sees only what the running test has left
// in its own folder.
class SetupFileTest : public testing::Test {
  protected:
    quor::String pathOf(const char* name) const { return (folder.path / name).string(); }
    // Counts the direct entries, with folders and hidden temporary files among them, but nothing
    // inside the subfolders.
    size_t fileCount() const {
        return static_cast<size_t>(std::distance(std::filesystem::directory_iterator(folder.path), {}));
    }

    // Describes the info item of a file. An infoTid of 0 leaves the root empty, and a
    // compatibilityVersion of 0 leaves that value out.
    struct Contents {
        uint16_t infoTid = EQUIP_JW24;
        std::optional<uint16_t> displayType = DISPLAY_JW24;
        uint32_t compatibilityVersion = 1;
    };
    /// Writes a setup like another program would.
    void writeStore(const char* name, const Contents& contents,
                    const std::function<void(ItemHandle)>& fill = {}) const {
        const Velmora5::Session store;
        if (contents.infoTid) {
            const ItemHandle info = Velmora5::appendItem(store.root(), contents.infoTid);
            // Asks whether there is a type, not whether it is other than 0. So {} leaves the value
            // out, while 0 is written as a value of its own.
            if (contents.displayType)
                Velmora5::setValueT<uint16_t>(info, VID_DISPLAY_TYPE, *contents.displayType);
            if (contents.compatibilityVersion)
                Velmora5::setValueT<uint32_t>(info, VID_COMPATIBILITY_VERSION, contents.compatibilityVersion);
            if (fill) fill(info);
        }
        // A failed ASSERT returns from this helper only; the test that called it goes on.
        ASSERT_EQ(store.saveFile(pathOf(name)), 0u);
    }

    const TemporaryFolder folder;
};

std::vector<std::string> notesOf(const Setup& setup) {
    std::vector<std::string> notes;
    for (const auto& note : setup.getSetupCheck().rows()) notes.push_back(note->message.toUtf8());
    return notes;
}

// Covers the whole tree below the root, so two setups can be compared without walking through
// their items.
uint64_t hashOf(const Setup& setup) {
    return VM5_getTreeHash(setup.getRoot()->storeItem());
}

// The scope makes the rename one undo step, which marks the setup as modified and moves the
// history by one.
void setRaceName(Setup& setup, const std::string& name) {
    const SetupUndoScope scope(setup, "Rename");
    setup.getInfoItem()->setUtf8(VID_SETUP_NAME, name);
}

} // namespace

TEST_F(SetupFileTest, SetupsOfEveryTypeComeBackAsTheyWereSaved) {
    // Goes by the program's own table, so a type that is added there is tested without a change
    // here.
    for (const DisplayTypeTableEntry& type : displayTypeTable()) {
        // FZ10 setups can't make the round trip, because opening refuses them, as a test below
        // expects.
        if (type.id == DISPLAY_FZ10 || type.id == DISPLAY_JW23) continue;
        SCOPED_TRACE(type.name);
        const std::shared_ptr<::Setup> setup = ::Setup::createNew(type.id);
        EXPECT_FALSE(setup->isModified());
        EXPECT_FALSE(setup->canSaveInPlace());
        // "Ö" would fit into Latin-1, the Japanese characters would not, so the name survives only
        // if it stays Unicode all the way.
        setRaceName(*setup, "Öl 日本");
        EXPECT_TRUE(setup->isModified());

        // Each type has its own extension, and saveAs refuses a name with another one.
        const quor::String path = withFileExtension(*setup, pathOf("car.old"));
        setup->saveAs(path);
        EXPECT_FALSE(setup->isModified());
        EXPECT_EQ(setup->getFilePath(), path);
        const std::shared_ptr<::Setup> opened = ::Setup::openShared(path);
        EXPECT_EQ(opened->getDisplayType().id, type.id);
        EXPECT_EQ(hashOf(*opened), hashOf(*setup));
        EXPECT_FALSE(opened->isModified());
        EXPECT_TRUE(opened->canSaveInPlace());
        EXPECT_THAT(notesOf(*opened), IsEmpty());
        opened->save();
        EXPECT_FALSE(opened->isModified());
    }
}

TEST_F(SetupFileTest, TheContentsOfAFileTellItsTypeBeforeItsName) {
    // A stored display type wins over the extension: b.jw24.qvn holds DISPLAY_JW34 and opens as
    // that, with a note and without saving in place. If no type is stored, the extension decides:
    // a.jw6-43 opens as DISPLAY_JW6, though it can't be saved under that name.
    const struct {
        const char* name;
        Contents contents;
        uint16_t type;
        bool canSaveInPlace;
        // Set for the one row whose stored type contradicts its extension. DISPLAY_WZN8D in
        // a.wzn8.qvn doesn't count as a contradiction.
        bool isNoted = false;
    } files[] = {
        {"a.jw24.qvn", {.displayType = {}}, DISPLAY_JW24, true},
        {"a.hvx1.hvx", {.displayType = {}}, DISPLAY_HVX1, true},
        {"a.jw6-43", {.displayType = {}}, DISPLAY_JW6, false},
        {"A.JW24.QVN", {}, DISPLAY_JW24, true},
        {"a.setup", {}, DISPLAY_JW24, false},
        {"b.jw24.qvn", {.displayType = DISPLAY_JW34}, DISPLAY_JW34, false, true},
        {"c.jw24.qvn", {.displayType = DISPLAY_UNKNOWN}, DISPLAY_JW24, true},
        {"a.wzn8.qvn", {.displayType = DISPLAY_WZN8D}, DISPLAY_WZN8D, true},
        {"b.setup", {.displayType = DISPLAY_TEST}, DISPLAY_TEST, false},
        {"c.setup", {.infoTid = TID_SCREEN_PAGES}, DISPLAY_JW24, true},
        {"d.setup", {.infoTid = TID_SETUP, .compatibilityVersion = 9}, DISPLAY_JW24, true},
    };
    for (const auto& file : files) {
        SCOPED_TRACE(file.name);
        writeStore(file.name, file.contents);
        const std::shared_ptr<::Setup> setup = ::Setup::openShared(pathOf(file.name));
        EXPECT_EQ(setup->getDisplayType().id, file.type);
        // Opening fills in the type, so the info item has it even if the file held none.
        EXPECT_EQ(setup->getInfoItem()->getInteger(VID_DISPLAY_TYPE), file.type);
        EXPECT_EQ(setup->canSaveInPlace(), file.canSaveInPlace);
        EXPECT_EQ(notesOf(*setup).size(), file.isNoted ? 1u : 0u);
    }
}

TEST_F(SetupFileTest, WhatIsNoSetupIsRefusedWithAReason) {
    // Each row differs from a good file in one respect. In a.setup the type is missing, so the
    // extension is asked, and .setup names no type; in b.setup the type is there, but 0. Version 5
    // is refused here for an info item of EQUIP_JW24, while the test above opens one of TID_SETUP
    // with version 9.
    const struct {
        const char* name;
        Contents contents;
        const char* reason;
    } files[] = {
        {"a.jw24.qvn", {.infoTid = 0}, "a.jw24.qvn does not contain a valid Varneth setup."},
        {"a.setup", {.displayType = {}}, "Unknown file extension."},
        {"b.setup", {.displayType = 0}, "Unknown display type."},
        {"c.setup", {.displayType = DISPLAY_FZ10}, "FZ10 setups are not supported by Varneth"},
        {"d.setup", {.displayType = 29}, "UNKNOWN setups are not supported by Varneth"},
        {"e.setup", {.compatibilityVersion = 5}, "Upgrade of Varneth is required"},
    };
    for (const auto& file : files) {
        writeStore(file.name, file.contents);
        EXPECT_THAT(messageThrownBy([&] { ::Setup::openShared(pathOf(file.name)); }), HasSubstr(file.reason));
    }
    // A preview skips the automatic fixes, but not the check of the version.
    EXPECT_THROW(::Setup::openPreview(pathOf("e.setup")), IncompatibleSetupFileException);
    EXPECT_THROW(::Setup::openShared(pathOf("missing")), InvalidSetupFileException);
}

TEST_F(SetupFileTest, ADamagedFileIsToldWithWhatToDo) {
    writeStore("whole.jw24.qvn", {});
    // The damaged files are cut from a good one: the first 10 bytes alone, and all but the last 5.
    // So a loss at the very end must be noticed too.
    const std::string whole = quor::readFileBytes(pathOf("whole.jw24.qvn"));
    const std::pair<std::string, const char*> files[] = {
        {"", "The file is empty. Copy it again"},
        {whole.substr(0, 10), "The file is damaged or incomplete. Copy it again"},
        {whole.substr(0, whole.size() - 5), "The file is damaged or incomplete. Copy it again"},
        {"%PDF-1.4 of another program", "This is a file of another kind"},
    };
    const quor::String path = pathOf("race.jw24.qvn");
    for (const auto& [bytes, reason] : files) {
        quor::writeFileBytes(path, bytes);
        // The message has a fixed form: a heading, the path on its own line, an empty line, and
        // then the reason with its advice.
        EXPECT_THAT(messageThrownBy([&] { ::Setup::openShared(path); }),
                    testing::StartsWith("Could not open setup file\n" + path.toUtf8() + "\n\n" + reason));
    }
    quor::deleteFile(path);
    EXPECT_THAT(messageThrownBy([&] { ::Setup::openShared(path); }), HasSubstr("The file doesn't exist."));
    quor::createDirectories(path);
    EXPECT_THAT(messageThrownBy([&] { ::Setup::openShared(path); }), HasSubstr("This is a folder"));
}

TEST_F(SetupFileTest, AnOldSetupIsBroughtUpToDate) {
    // A version of 0 leaves the value out, which makes this a setup from before the versions. Each
    // item added here gives one of the fixes something to do, or shows that it keeps its hands
    // off.
    writeStore("old.jw24.qvn", {.compatibilityVersion = 0}, [](ItemHandle info) {
        Velmora5::setRawString(Velmora5::appendItem(info, TID_OUTPUT), VID_NAME, "\xD6l");
        Velmora5::appendItem(info, TID_FONT_TABLE);
        const ItemHandle page = Velmora5::appendItem(info, TID_SCREEN_PAGES);
        const ItemHandle group = Velmora5::appendItem(page, TID_GAUGE);
        Velmora5::setUtf8(group, VID_NAME, "Group");
        Velmora5::setUtf8(group, VID_UUID_STR, newUuidText());
        // Refers to the group by its name, the form that opening replaces by an Xref.
        VM5_createReference(Velmora5::appendItem(page, TID_GAUGE), RID_PARENT_GROUP, VID_NAME, group);
    });
    const std::shared_ptr<::Setup> setup = ::Setup::openShared(pathOf("old.jw24.qvn"));
    const RCPtr<SetupItem> info = setup->getInfoItem();
    // "Ö" is the byte D6 in Latin-1 and the bytes C3 96 in UTF-8, so the text grows from two bytes
    // to three.
    EXPECT_EQ(info->itemAt(TID_OUTPUT, 0)->findRawString(VID_NAME), "\xC3\x96l");
    EXPECT_EQ(info->itemCount(TID_FONT_TABLE), 0u);
    const RCPtr<SetupItem> page = info->itemAt(TID_SCREEN_PAGES, 0);
    // The group is found through the Xref now, and the reference by name is gone instead of
    // staying beside it.
    EXPECT_EQ(getXref(*page->itemAt(TID_GAUGE, 1), RID_PARENT_GROUP), page->itemAt(TID_GAUGE, 0));
    EXPECT_FALSE(page->itemAt(TID_GAUGE, 1)->hasReference(RID_PARENT_GROUP));
    // ElementsAre allows no further rows, so the replaced reference must not add a note.
    EXPECT_THAT(notesOf(*setup),
                ElementsAre("Converted strings to UTF-8", "Setup compatibility version changed.",
                            "Removed unneccessary font tables to reduce file size."));

    // The fixes count as a change by themselves, and they stand in row 0 of the history.
    EXPECT_TRUE(setup->isModified());
    EXPECT_EQ(setup->keepHistory().getText(quor::ModelIndex(0, 0)), "Automatic Fixes Applied");
    // After fixes the file that was opened must stay as it was, so both save and saveAs refuse its
    // name. Any other name needs the full extension of the type: new.qvn lacks the .jw24 part.
    EXPECT_EQ(messageThrownBy([&] { setup->save(); }), "File must be renamed.");
    EXPECT_EQ(messageThrownBy([&] { setup->saveAs(pathOf("new.qvn")); }),
              "File must be given the extension .jw24.qvn.");
    EXPECT_EQ(messageThrownBy([&] { setup->saveAs(pathOf("old.jw24.qvn")); }), "File must be renamed.");
    // Upper case is accepted for the extension. From here on the setup belongs to the new file, so
    // the plain save below works.
    setup->saveAs(pathOf("NEW.JW24.QVN"));
    EXPECT_FALSE(setup->isModified());
    setup->save();

    // The preview shows the file without fixes. That its font table is still there also proves
    // that nothing has overwritten the old file.
    const std::shared_ptr<::Setup> old = ::Setup::openPreview(pathOf("old.jw24.qvn"));
    EXPECT_EQ(old->getInfoItem()->itemCount(TID_FONT_TABLE), 1u);
    EXPECT_FALSE(old->isModified());
}

TEST_F(SetupFileTest, CopiesAreSetupsOfTheirOwn) {
    const OpenSetup open;
    setRaceName(*open.setup, "a");
    open.setup->saveCopy(pathOf("copy.jw24.qvn"));
    // Unlike saveAs, saveCopy leaves the setup as it was: still modified, without a path, and with
    // its undo step.
    EXPECT_TRUE(open.setup->isModified());
    EXPECT_TRUE(open.setup->getFilePath().empty());
    EXPECT_EQ(open.history.position(), 1u);
    const std::shared_ptr<::Setup> copy = ::Setup::openShared(pathOf("copy.jw24.qvn"));
    EXPECT_EQ(hashOf(*copy), hashOf(*open.setup));
    setRaceName(*copy, "b");
    EXPECT_EQ(open.info->getUtf8String(VID_SETUP_NAME), "a");

    // Held beyond close, to show that the item turns invalid while somebody still has a pointer to
    // it.
    const RCPtr<SetupItem> info = copy->getInfoItem();
    copy->close();
    EXPECT_FALSE(info->isValid());
    // The name "b" was never saved, but a closed setup has no changes left to ask about.
    EXPECT_FALSE(copy->isModified());
}

TEST_F(SetupFileTest, AFileThatCannotBeReplacedStays) {
    const OpenSetup open;
    const std::shared_ptr<::Setup>& setup = open.setup;
    const uint64_t before = hashOf(*setup);
    // A folder under the target's name lets the new file be written, but not put in its place, so
    // the save fails at its last step.
    std::filesystem::create_directory(folder.path / "folder.jw24.qvn");
    const std::string reason = messageThrownBy([&] { setup->saveAs(pathOf("folder.jw24.qvn")); });
    EXPECT_THAT(reason, HasSubstr("Overwrite failure"));
    EXPECT_TRUE(setup->getFilePath().empty());
    EXPECT_FALSE(setup->isModified());
    EXPECT_EQ(hashOf(*setup), before) << "The setup doesn't keep the file's name";
    EXPECT_EQ(open.history.position(), 0u) << "There is nothing to undo";
    // The last line of the message is the path of the file that was written and couldn't be moved.
    // It is kept, so the user's work isn't lost.
    const std::string kept = reason.substr(reason.rfind('\n') + 1);
    std::filesystem::create_directory(folder.path / "other");
    // Uses the same file name in another folder, so the tree can be compared with the kept copy by
    // its hash.
    setup->saveAs(pathOf("other/folder.jw24.qvn"));
    EXPECT_EQ(hashOf(*::Setup::openShared(kept)), hashOf(*setup));
    EXPECT_THAT(messageThrownBy([&] { setup->saveAs(pathOf("missing/a.jw24.qvn")); }),
                HasSubstr("doesn't exist"));
    std::string accents;
    // Each letter takes two bytes in UTF-8. The 200 letters make 400 bytes, more than the 255 that
    // a file name may have on the usual Linux file systems.
    for (int letter = 0; letter < 200; ++letter) accents += "\u00E9";
    EXPECT_THAT(messageThrownBy([&] { setup->saveAs(pathOf((accents + ".jw24.qvn").c_str())); }),
                HasSubstr("too long"));
    // The saved setup lies inside `other` and isn't counted. The two failures after it must leave
    // no temporary file.
    EXPECT_EQ(fileCount(), 3u) << "the folders, and the copy";
}

TEST_F(SetupFileTest, ANewFileReplacesNoneThatSomebodyElseHasSavedMeanwhile) {
    const quor::String path = pathOf("car001.jw24.qvn");
    // Creates the target while the save is flushing, and so after any check that the name was free
    // at the start.
    duringFlush = [&] { std::ofstream(path.toUtf8()) << "a colleague's"; };
    const std::string reason = messageThrownBy([&] { ::Setup::createNew(DISPLAY_JW24)->saveAs(path); });
    // Must be emptied before the test ends, since it refers to the local path and would run at
    // every later flush.
    duringFlush = {};
    EXPECT_EQ(quor::readFileBytes(path), "a colleague's");
    EXPECT_TRUE(::Setup::openShared(reason.substr(reason.rfind('\n') + 1)));
}

TEST_F(SetupFileTest, ANameInAnotherEncodingIsFoundAgain) {
    // The lone byte E9 is not valid UTF-8, but Linux takes file names as plain bytes. The
    // conversion to quor::String and back has to keep the byte, or another file would be made.
    const std::filesystem::path file = folder.path / "caf\xE9.jw24.qvn";
    ::Setup::createNew(DISPLAY_JW24)->saveAs(quor::fromSystemPath(file));
    EXPECT_TRUE(std::filesystem::exists(file));
    EXPECT_TRUE(::Setup::openShared(quor::fromSystemPath(file)));
}

TEST_F(SetupFileTest, AFullDiskLeavesTheOldFile) {
    const quor::String path = pathOf("car.jw24.qvn");
    const std::shared_ptr<::Setup> setup = ::Setup::createNew(DISPLAY_JW24);
    setup->saveAs(path);
    const std::string before = quor::readFileBytes(path);
    {
        const SetupUndoScope scope(*setup, "Add");
        // These 100,000 bytes take the file over the limit of 50,000 that is set below.
        setup->getInfoItem()->insertData(std::string(100'000, 'x'));
    }
    rlimit old{};
    getrlimit(RLIMIT_FSIZE, &old);
    // A write beyond the limit raises SIGXFSZ, which would end the program by default. If it is
    // ignored, the write fails with EFBIG, which plays the part of the full disk.
    const auto earlierHandler = signal(SIGXFSZ, SIG_IGN);
    // Lowers only the soft limit. A lowered hard limit couldn't be raised again without
    // privileges.
    const rlimit small{50'000, old.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_THROW(setup->save(), quor::Exception);
    // Saves once more for the text of the message, which also shows that a failed save can be
    // tried again.
    const std::string reason = messageThrownBy([&] { setup->save(); });
    // The limit holds for the whole process, so it is lifted before the checks, whose output may
    // go to a file as well.
    setrlimit(RLIMIT_FSIZE, &old);
    signal(SIGXFSZ, earlierHandler);
    EXPECT_THAT(reason, HasSubstr("Error accessing file (" + std::generic_category().message(EFBIG) + ")"));
    EXPECT_TRUE(setup->isModified());
    EXPECT_EQ(quor::readFileBytes(path), before);
    // Neither of the two failed saves may leave its temporary file behind.
    EXPECT_EQ(fileCount(), 1u);
}

TEST_F(SetupFileTest, TheSetupMayChangeWhileItsFileIsWritten) {
    const quor::String path = pathOf("car.jw24.qvn");
    const std::shared_ptr<::Setup> setup = ::Setup::createNew(DISPLAY_JW24);
    setup->saveAs(path);
    setRaceName(*setup, "Spa");
    // The saveAs above has flushed too, and must not be counted.
    flushes = 0;
    setup->save();
    EXPECT_EQ(flushes, 2) << "the file and its folder";
    // Never set back to 0, so this covers every look at a temporary file since the program began.
    EXPECT_EQ(unlockedFiles, 0) << "another machine would take them for abandoned, and delete them";

    const std::string before = quor::readFileBytes(path);
    setRaceName(*setup, "Imola");
    // Holds the setup as it is now, with the name "Imola". Later changes to the setup don't reach
    // the file.
    PreparedSetupFile file(*setup, path);
    quor::WorkProgress progress;
    progress.cancel();
    // A canceled write leaves the old file and no temporary one, and the prepared file can still
    // be written afterwards.
    EXPECT_THROW(file.write(&progress), quor::OperationAbortedException);
    EXPECT_EQ(quor::readFileBytes(path), before);
    EXPECT_EQ(fileCount(), 1u);

    setRaceName(*setup, "Monza");
    std::thread([&] { file.write(); }).join();
    // The file holds "Imola" while the setup has moved on to "Monza". So the setup takes over the
    // file's stamp, but stays modified until it is saved itself.
    setup->noteSaved(file);
    EXPECT_TRUE(setup->isModified());
    EXPECT_EQ(setup->getFileStamp(), readFileStamp(path));
    EXPECT_EQ(::Setup::openShared(path)->getInfoItem()->getUtf8String(VID_SETUP_NAME), "Imola");
    setup->save();
    EXPECT_FALSE(setup->isModified());
    EXPECT_EQ(::Setup::openShared(path)->getInfoItem()->getUtf8String(VID_SETUP_NAME), "Monza");
}

TEST_F(SetupFileTest, AFileIsReadBeforeItsSetupIsMade) {
    const quor::String path = (folder.path / "read.jw24.qvn").string();
    const auto setup = Setup::createNew(DISPLAY_JW24);
    setRaceName(*setup, "Wet race");
    setup->saveAs(path);
    // An optional, because the object is made in the other thread and has to outlive it.
    std::optional<ReadSetupFile> file;
    std::thread([&] { file.emplace(path); }).join();
    // With the file gone, the opening below can use only what was read before, including the path
    // and the stamp.
    quor::deleteFile(path);
    const auto opened = ReadSetupFile::open(*std::move(file));
    EXPECT_EQ(opened->getFilePath(), path);
    EXPECT_EQ(hashOf(*opened), hashOf(*setup));
    EXPECT_EQ(opened->getFileStamp(), setup->getFileStamp());
    EXPECT_THROW(Setup::openShared(path), InvalidSetupFileException) << "it was read for one opening only";
}

TEST_F(SetupFileTest, NobodyKnowsTheNameOfTheNextTemporaryFile) {
    const std::shared_ptr<::Setup> setup = ::Setup::createNew(DISPLAY_JW24);
    setup->saveAs(pathOf("car.jw24.qvn"));
    std::ofstream(folder.path / "private") << "kept";
    const std::string start = ".setup-save." + std::to_string(getpid()) + "-";
    // Takes all names made of this process's id and a number from 1 to 999. The links are
    // relative, so they lead to the file `private` beside them.
    for (int number = 1; number < 1000; ++number)
        std::filesystem::create_symlink("private", folder.path / (start + std::to_string(number) + ".tmp"));
    // If the save opened one of these names for writing, it would write through the link into
    // `private`.
    setup->save();
    EXPECT_EQ(quor::readFileBytes(pathOf("private")), "kept");
}

TEST_F(SetupFileTest, AProgramKilledWhileSavingLeavesAWholeFile) {
    const quor::String path = pathOf("car.jw24.qvn");
    const std::shared_ptr<::Setup> setup = ::Setup::createNew(DISPLAY_JW24);
    setup->saveAs(path);
    for (int round = 0; round < 10; ++round) {
        // The child sends a byte after each finished save, so the parent knows that saving is
        // under way before it kills the child.
        int saved[2];
        ASSERT_EQ(pipe(saved), 0);
        const pid_t other = fork();
        if (other == 0) {
            for (int name = 0;; ++name) {
                // The name is 200 times the same letter, from a to z and then from a again. A file
                // mixed from two saves would show two letters.
                setRaceName(*setup, std::string(200, static_cast<char>('a' + name % 26)));
                setup->save();
                // Leaves without running the destructors and exit handlers that the child has
                // inherited from the test.
                if (write(saved[1], "x", 1) != 1) _exit(1);
            }
        }
        char byte = 0;
        // Waits for 3 saves in the first round and for 12 in the last, so that the kill strikes at
        // different moments.
        for (int i = 0; i < 3 + round; ++i) ASSERT_EQ(read(saved[0], &byte, 1), 1);
        kill(other, SIGKILL);
        // Reaps the child. Until then its id would still belong to a process, and its leftovers
        // would look as if they were in use.
        waitpid(other, nullptr, 0);
        close(saved[0]);
        close(saved[1]);
        const std::string name = ::Setup::openShared(path)->getInfoItem()->getUtf8String(VID_SETUP_NAME);
        EXPECT_EQ(name, std::string(200, name.front()));
        // A killed save may leave hidden files, but nothing that could be mistaken for a setup.
        for (const auto& entry : std::filesystem::directory_iterator(folder.path))
            EXPECT_THAT(entry.path().filename().string(),
                        testing::AnyOf("car.jw24.qvn", testing::StartsWith(".")));
        // Makes sure that there is a leftover of a dead process, even if the kill came between two
        // saves.
        std::ofstream(folder.path / (".setup-save." + std::to_string(other) + "-999.tmp"));
    }
    // The parent of the test is running, so this file counts as in use and has to survive the save
    // that clears away the others.
    std::ofstream(folder.path / (".setup-save." + std::to_string(getppid()) + "-1.tmp"));
    setup->save();
    EXPECT_EQ(fileCount(), 2u) << "the setup, and what a running process is writing";
}

TEST_F(SetupFileTest, ASetupBringsItsFontsAlong) {
    const std::string font(100'000, 'f');
    writeStore("font.jw24.qvn", {}, [&](ItemHandle info) {
        const ItemHandle page = Velmora5::appendItem(info, TID_SCREEN_PAGES);
        Velmora5::setValueT<uint16_t>(page, VID_IDNUM, PAGE_FONTS);
        const ItemHandle item = Velmora5::appendItem(page, TID_GAUGE);
        Velmora5::setUtf8(item, VID_FONT, "Race");
        Velmora5::insertData(item, font);
        // The first group has no face index and the second has one, so face 1 must be the second
        // group and not the first index found.
        Velmora5::appendItem(item, TID_GROUP);
        Velmora5::setValueT<uint32_t>(Velmora5::appendItem(item, TID_GROUP), VID_FONT_FREETYPE_FACE_INDEX,
                                      0x10002);
    });
    const std::shared_ptr<::Setup> setup = ::Setup::openPreview(pathOf("font.jw24.qvn"));
    const EmbeddedFontFace face = setup->getFontFace("Race", 1);
    EXPECT_EQ(std::string(face.file.begin(), face.file.end()), font);
    // The value needs more than 16 bits, so it would not come back whole from a narrower field.
    EXPECT_EQ(face.index, 0x10002u);
    // A face beyond the last group and a name in other case both give an empty file instead of an
    // error.
    EXPECT_TRUE(setup->getFontFace("Race", 2).file.empty());
    EXPECT_TRUE(setup->getFontFace("race", 0).file.empty());
}

TEST_F(SetupFileTest, AProtectedModelIsRememberedUntilItIsReplaced) {
    const auto protect = [](ItemHandle info) {
        VM5_appendItems(info, TID_CONNECTION, 3);
        // Marks only the last of the connections, so a look at the first alone would miss it.
        Velmora5::setValueT<uint8_t>(Velmora5::lastItem(info, TID_CONNECTION), VID_PROTECTED, 1);
    };
    writeStore("model.jw6.qvn", {.displayType = DISPLAY_JW6}, protect);
    writeStore("none.jw24.qvn", {}, protect);
    const std::shared_ptr<::Setup> setup = ::Setup::openShared(pathOf("model.jw6.qvn"));
    EXPECT_TRUE(setup->isProtectionLatched());
    setup->releaseProtection();
    EXPECT_FALSE(setup->isProtectionLatched());
    // The same connections don't latch the protection in a setup of DISPLAY_JW24, so the type of
    // the setup matters as well.
    EXPECT_FALSE(::Setup::openShared(pathOf("none.jw24.qvn"))->isProtectionLatched());
}
