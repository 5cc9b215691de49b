/*
 * Tests File, FileReplacement and TemporaryFile on files in a folder that the fixture makes for
 * each test and removes afterwards. The first tests cover opening modes and the locks that keep
 * openers apart; most of the others save through a FileReplacement, which is written by way of
 * file() and takes the target's place on commit(). They then compare content, rights, links and
 * the number of files left in the folder. Some tests fork, to have a lock held, a file saved by
 * another user, or a save cut short by another process.
 */
#include "platform/file.h"

#include <fcntl.h>
#include <grp.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <iterator>
#include <system_error>

#include "support/obstacles.h"
#include "support/printed_by.h"

namespace fs = std::filesystem;
using platform::File;
using platform::FileMode;
using platform::FileReplacement;
using platform::Links;
using platform::TemporaryFile;

namespace {

class PlatformFile : public testing::Test {
  protected:
    PlatformFile() {
        // mkdtemp writes the chosen name over the six X characters, so it needs a string of its
        // own to modify.
        std::string pattern = (fs::temp_directory_path() / "file_test.XXXXXX").string();
        folder = mkdtemp(pattern.data());
        path = folder / "file";
    }
    ~PlatformFile() override { fs::remove_all(folder); }

    // The stream is a temporary that is closed at the end of the statement, so the text is in the
    // file when this returns.
    void put(const std::string& text) const { std::ofstream(path, std::ios::binary) << text; }
    std::string content() const {
        std::ifstream stream(path, std::ios::binary);
        return {std::istreambuf_iterator<char>(stream), {}};
    }
    // Returns 0 if the file can be opened, or else the error number. The File lives only for its
    // statement, so a successful attempt leaves no lock behind.
    int openError(FileMode mode) const {
        try {
            File(path, mode);
            return 0;
        } catch (const std::system_error& error) {
            return error.code().value();
        }
    }
    // Counts subfolders as well. Tests use it to notice temporary files that were left over.
    std::ptrdiff_t filesInFolder() const { return std::distance(fs::directory_iterator(folder), {}); }

    fs::path folder;
    fs::path path;
};

constexpr FileMode reading = FileMode::Read;
constexpr FileMode writing = FileMode::Write;
constexpr FileMode creating = FileMode::Create;
constexpr FileMode shared = FileMode::ShareAll;
constexpr FileMode readShared = FileMode::ShareRead;

} // namespace

TEST_F(PlatformFile, ModesDecideWhetherAFileIsMadeKeptOrEmptied) {
    // An error of 0 for a missing file means that opening creates it, and keeps is what remains of
    // the old text. Writing alone empties a file but doesn't create one, while reading and writing
    // together create a missing file and keep an existing one.
    const struct {
        FileMode mode;
        int errorWhenMissing;
        std::string keeps;
    } cases[] = {{reading, ENOENT, "old"},
                 {writing, ENOENT, ""},
                 {reading | writing, 0, "old"},
                 {creating, 0, ""},
                 {reading | creating, 0, ""}};
    for (const auto& [mode, errorWhenMissing, keeps] : cases) {
        SCOPED_TRACE(unsigned(mode));
        fs::remove(path);
        EXPECT_EQ(openError(mode), errorWhenMissing);
        EXPECT_EQ(fs::exists(path), errorWhenMissing == 0);
        put("old");
        EXPECT_EQ(openError(mode), 0);
        EXPECT_EQ(content(), keeps);
    }
}

TEST_F(PlatformFile, WhatIsNotSharedIsKeptFromOthers) {
    // Both openers have to agree: each one's access must be covered by what the other shares. A
    // creating holder that shares reading admits a reader that shares everything, but not one that
    // shares only reading, since the holder itself writes.
    const struct {
        FileMode first, second;
        bool together;
    } cases[] = {{reading, reading | shared, false},
                 {reading | shared, reading, false},
                 {reading | shared, reading | shared, true},
                 {reading | writing | shared, reading | writing | shared, true},
                 {reading | readShared, reading | readShared, true},
                 {reading | readShared, reading | writing | shared, false},
                 {reading | writing | shared, reading | readShared, false},
                 {creating | readShared, reading | shared, true},
                 {creating | readShared, reading | readShared, false},
                 {creating | shared, creating | shared, true}};
    for (const auto& [first, second, together] : cases) {
        SCOPED_TRACE(std::to_string(unsigned(first)) + " then " + std::to_string(unsigned(second)));
        put("kept");
        File holder(path, first);
        EXPECT_EQ(openError(second), together ? 0 : EBUSY);
        // Copies share one open file, so the lock lasts until the last of them is closed.
        File copy = holder;
        holder.close();
        EXPECT_EQ(openError(second), together ? 0 : EBUSY) << "a copy holds the file too";
        copy.close();
        EXPECT_EQ(openError(second), 0);
    }
}

TEST_F(PlatformFile, ARefusedOpenerEmptiesNothing) {
    put("kept");
    const File holder(path, reading);
    // Creating would empty the file, so the lock has to be checked before anything is cut off.
    EXPECT_EQ(openError(creating), EBUSY);
    EXPECT_EQ(content(), "kept");
}

TEST_F(PlatformFile, OtherProcessesMeetTheLockAndItDiesWithItsProcess) {
    put("kept");
    int ready[2];
    ASSERT_EQ(pipe(ready), 0);
    const pid_t other = fork();
    if (other == 0) {
        const File holder(path, reading | writing);
        // The byte tells the parent that the lock is held. Without it the parent might try the
        // file before the child has opened it.
        if (write(ready[1], "x", 1) != 1) _exit(1);
        for (;;) pause();
    }
    char byte = 0;
    ASSERT_EQ(read(ready[0], &byte, 1), 1);
    EXPECT_EQ(openError(reading | shared), EBUSY);
    // SIGKILL lets no destructor run, so the system itself must release the lock. waitpid makes
    // sure that the process has ended before the next attempt.
    kill(other, SIGKILL);
    waitpid(other, nullptr, 0);
    EXPECT_EQ(openError(reading | shared), 0);
    close(ready[0]);
    close(ready[1]);
}

TEST_F(PlatformFile, DisappearsWithItsLastUser) {
    File file(path, reading | creating | FileMode::DeleteOnClose);
    File copy = file;
    // The first close must not delete the file, as the copy still uses it.
    file.close();
    EXPECT_TRUE(fs::exists(path));
    copy.close();
    EXPECT_FALSE(fs::exists(path));
}

TEST_F(PlatformFile, ReplacementShowsWholeOrNotAtAll) {
    put("old");
    chmod(path.c_str(), 0640);
    {
        // This one goes out of scope without a commit. The target keeps its text, and the count at
        // the end shows that the unfinished file is gone too.
        FileReplacement abandoned(path);
        File(abandoned.file()).write("half", 4, 0);
    }
    EXPECT_EQ(content(), "old");
    FileReplacement replacement(path);
    File(replacement.file()).write("new", 3, 0);
    EXPECT_EQ(content(), "old");
    replacement.commit();
    EXPECT_EQ(content(), "new");
    EXPECT_EQ(fs::status(path).permissions(), fs::perms(0640));
    EXPECT_EQ(filesInFolder(), 1);
}

TEST_F(PlatformFile, ReplacementIsWrittenInAnotherFolderIfItCanMove) {
    const fs::path other = folder / "other";
    fs::create_directory(other);
    put("old");
    chmod(path.c_str(), 0644);
    FileReplacement replacement(path, Links::Follow, other);
    // The other folder was empty, so its first entry is the unfinished file.
    const auto written = fs::directory_iterator(other)->path();
    EXPECT_EQ(fs::status(written).permissions(), fs::perms(0600)) << "others may look into that folder";
    File file = replacement.file();
    file.write("new", 3, 0);
    replacement.commit();
    EXPECT_TRUE(fs::is_empty(other));
    EXPECT_EQ(content(), "new");
    EXPECT_EQ(fs::status(path).permissions(), fs::perms(0644));
    // The handle was taken before the commit and still belongs to the file now at path, so the
    // file was moved there and not copied.
    EXPECT_TRUE(file.isSameFile(File(path, reading | shared)));

    // No file can be created in /proc, so the replacement falls back to the target's folder. The
    // three entries are the file, the other folder and the unfinished file.
    const FileReplacement elsewhere(path, Links::Follow, "/proc");
    EXPECT_EQ(filesInFolder(), 3) << "written beside the target";
}

TEST_F(PlatformFile, BorrowedDescriptorsStayOpen) {
    put("kept");
    const int descriptor = open(path.c_str(), O_RDONLY);
    // close() on a borrowed descriptor leaves it open for its owner, and closeBorrowed() really
    // closes it. fcntl returns -1 once the descriptor is closed.
    File::borrow(descriptor).close();
    EXPECT_NE(fcntl(descriptor, F_GETFD), -1);
    File::borrow(descriptor).closeBorrowed();
    EXPECT_EQ(fcntl(descriptor, F_GETFD), -1);
}

TEST_F(PlatformFile, ReplacementFollowsLinks) {
    put("old");
    fs::create_directory(folder / "links");
    // A relative link is resolved from the folder that holds it, so ../file is the file beside the
    // links folder. Committing through the dangling link creates the missing file and keeps the
    // link.
    fs::create_symlink("../file", folder / "links" / "link");
    fs::create_symlink("../missing", folder / "links" / "dangling");
    for (const auto* link : {"link", "dangling"}) {
        FileReplacement replacement(folder / "links" / link);
        File(replacement.file()).write("new", 3, 0);
        replacement.commit();
        EXPECT_TRUE(fs::is_symlink(folder / "links" / link));
    }
    EXPECT_EQ(content(), "new");
    EXPECT_TRUE(fs::exists(folder / "missing"));
}

// With Links::Replace the link itself gives way to a regular file. Its target keeps its text, and
// a missing target isn't created: only file and trap are left.
TEST_F(PlatformFile, ALinkUnderANameOfTheProgramIsReplaced) {
    put("private");
    fs::permissions(path, fs::perms(0600));
    const fs::path trap = folder / "trap";
    for (const char* const target : {"file", "missing"}) {
        fs::remove(trap);
        fs::create_symlink(target, trap);
        FileReplacement replacement(trap, Links::Replace);
        File(replacement.file()).write("new", 3, 0);
        replacement.commit();
        EXPECT_TRUE(fs::is_regular_file(fs::symlink_status(trap)));
    }
    EXPECT_EQ(content(), "private");
    EXPECT_EQ(filesInFolder(), 2);
}

TEST_F(PlatformFile, NobodyPutsAnotherFileInThePlaceOfAnUnfinishedOne) {
    put("private");
    fs::permissions(path, fs::perms(0600));
    const fs::path target = folder / "target";
    std::ofstream(target) << "old";
    for (const bool isLink : {false, true}) {
        TemporaryFile written(folder, "save", true);
        // The unfinished file is moved away and something else takes its name, first a copy of the
        // target and then a link to the private file. moveTo has to notice that the name no longer
        // leads to its own file.
        fs::rename(written.path(), folder / "stolen");
        isLink ? fs::create_symlink(path, written.path()) : fs::copy(target, written.path());
        EXPECT_THROW(written.moveTo(target), std::system_error);
        EXPECT_TRUE(fs::is_regular_file(fs::symlink_status(target)));
    }
    // The failed move must not have passed any rights on through the link.
    EXPECT_EQ(fs::status(path).permissions(), fs::perms(0600));
    EXPECT_EQ(content(), "private");
}

TEST_F(PlatformFile, ATemporaryFileTakesAnothersPlace) {
    put("old");
    fs::permissions(path, fs::perms(0600));
    TemporaryFile written(folder, "save", false);
    File(written.file()).write("new", 3, 0);
    // A failed move leaves the temporary file usable. Neither the folder as a target nor the
    // exception from the callback, which runs before the target is touched, prevents the third
    // attempt.
    EXPECT_THROW(written.moveTo(folder), std::system_error);
    EXPECT_THROW(written.moveTo(path, [] { throw std::runtime_error("cancelled"); }), std::runtime_error);
    EXPECT_EQ(content(), "old");
    written.moveTo(path);
    EXPECT_EQ(content(), "new");
    EXPECT_EQ(fs::status(path).permissions(), fs::perms(0600));
    EXPECT_EQ(filesInFolder(), 1);
}

TEST_F(PlatformFile, WhatIsNoOrdinaryFileIsRefusedAtOnce) {
    EXPECT_THROW(FileReplacement{folder / "no folder" / "file"}, std::system_error);
    for (const Obstacle& obstacle : obstacles) {
        SCOPED_TRACE(obstacle.name);
        obstacle.putAt(path);
        for (const FileMode mode : {reading, writing, reading | writing, creating})
            EXPECT_NE(openError(mode), 0) << unsigned(mode);
        EXPECT_THROW(FileReplacement{path}, std::system_error);
        // Only the obstacle is there, so the refused replacement has left no temporary file.
        EXPECT_EQ(filesInFolder(), 1);
        fs::remove(path);
    }
}

TEST_F(PlatformFile, ReplacementKeepsTheAccessList) {
    const auto run = [this](const std::string& command) {
        // Error output is included, so an empty result shows that the commands had nothing to
        // complain about.
        return printedBy("cd " + folder.string() + " && " + command + " 2>&1");
    };
    const auto save = [this] {
        FileReplacement replacement(path);
        File(replacement.file()).write("new", 3, 0);
        replacement.commit();
    };
    put("old");
    ASSERT_EQ(run("chmod 640 file && setfacl -m u:4711:rw,g:4712:r,m:rw file"), "");
    // With -n the ids stay numbers, so the test doesn't depend on which users the system has.
    const std::string before = run("getfacl -n file");
    ASSERT_NE(before.find("user:4711:rw-"), std::string::npos);
    save();
    EXPECT_EQ(run("getfacl -n file"), before);

    // The folder's default list is only used for new files.
    ASSERT_EQ(run("setfacl -b file && chmod 640 file && setfacl -d -m u:4711:rwx ."), "");
    // The replacement is itself a new file in this folder and would inherit the default entry for
    // 4711. The expected list has no such entry, as the old file had none.
    save();
    EXPECT_EQ(run("getfacl -cn file"), "user::rw-\ngroup::r--\nother::---\n\n");
}

TEST_F(PlatformFile, NobodyElseMayWriteWhatRunsAsTheUser) {
    put("old");
    // 06777 is full access for everybody plus the set-user-ID and set-group-ID bits. Only 0777 may
    // remain, since the new content must not run with the owner's rights.
    ASSERT_EQ(chmod(path.c_str(), 06777), 0);
    FileReplacement(path).commit();
    EXPECT_EQ(fs::status(path).permissions(), fs::perms::all);
}

TEST_F(PlatformFile, WhoHasSharedAFileKeepsItWhenAnotherSaves) {
    if (geteuid() != 0) GTEST_SKIP() << "only root can play several users";
    // Gives the file to user 4711, saves it as another user in a child process, and returns the
    // access list that results.
    const auto saveAs = [this](unsigned user, const char* rights, const char* command) {
        put("old");
        const std::string file = path.string();
        EXPECT_EQ(printedBy("chown 4711:4711 " + file + " && chmod " + rights + " " + file + " && " +
                            command + " " + file + " 2>&1"),
                  "");
        // mkdtemp makes the folder accessible to its owner only, but the other user must create
        // and rename files in it.
        chmod(folder.c_str(), 0777);
        const pid_t child = fork();
        if (child == 0) {
            // The order matters: once setuid has given up root, the process may no longer change
            // its groups.
            if (setgroups(0, nullptr) != 0 || setgid(user) != 0 || setuid(user) != 0) _exit(2);
            FileReplacement(path).commit();
            // _exit keeps the child from carrying on with the parent's tests and their cleanup.
            _exit(0);
        }
        int result = -1;
        waitpid(child, &result, 0);
        EXPECT_EQ(result, 0);
        const std::string list = printedBy("getfacl -cnp " + file + " 2>&1");
        fs::remove(path);
        return list;
    };
    // The saved file belongs to 4712, so the former owner and group live on as entries of their
    // own. User 4711 keeps rw- that way.
    EXPECT_EQ(
        saveAs(4712, "600", "setfacl -m u:4712:rw"),
        "user::rw-\nuser:4711:rw-\nuser:4712:rw-\ngroup::---\ngroup:4711:---\nmask::rw-\nother::---\n\n");
    EXPECT_EQ(saveAs(4712, "646", "true"),
              "user::rw-\nuser:4711:rw-\ngroup::r--\ngroup:4711:r--\nmask::rw-\nother::rw-\n\n")
        << "the new group gets only what all had";
}

TEST_F(PlatformFile, AProcessKilledWhileSavingLeavesAWholeFile) {
    constexpr std::size_t length = 200'000;
    put(std::string(length, 'a'));
    for (int round = 0; round < 20; ++round) {
        int saved[2];
        ASSERT_EQ(pipe(saved), 0);
        const pid_t other = fork();
        if (other == 0) {
            // Each save consists of a single repeated letter, so a mixture of two saves can be
            // recognised. The loop goes on until the parent kills the process.
            for (char letter = 'a';; letter = letter == 'z' ? 'a' : char(letter + 1)) {
                FileReplacement replacement(path);
                File(replacement.file()).write(std::string(length, letter).data(), length, 0);
                replacement.commit();
                if (write(saved[1], "x", 1) != 1) _exit(1);
            }
        }
        char byte = 0;
        // Waits for one to five finished saves, depending on the round, to vary the moment of the
        // kill. Round 7 gives 7 % 5 = 2, so i runs from 0 to 2 and three bytes are read.
        for (int i = 0; i <= round % 5; ++i) ASSERT_EQ(read(saved[0], &byte, 1), 1);
        kill(other, SIGKILL);
        waitpid(other, nullptr, 0);
        close(saved[0]);
        close(saved[1]);
        const std::string left = content();
        // A shorter file or a second letter in it would mean that an unfinished save had become
        // visible.
        ASSERT_EQ(left.size(), length);
        ASSERT_EQ(left.find_first_not_of(left[0]), std::string::npos);
    }
}
