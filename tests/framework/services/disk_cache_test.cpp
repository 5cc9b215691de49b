/*
 * Checks a file store keyed by content together with a text index kept in the same folder. A file
 * goes in through a temporary path and comes back by its key; texts are set and read by name.
 * Several cache objects, and even forked processes, work on one root, so the folder on disk is the
 * state they share. The later cases delete, damage or block that folder and expect the same
 * objects, or new ones, to carry on.
 */
#include "framework/services/disk_cache.h"

#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <fstream>
#include <functional>
#include <vector>

#include <gtest/gtest.h>

#include "framework/base/paths.h"
#include "framework/services/files.h"
#include "framework/services/sqlite.h"
#include "support/temporary_folder.h"

using namespace quor;

namespace {

class DiskCaches : public testing::Test {
  protected:
    // The temporary file must be written before storeFile is given its path; the key that comes
    // back is what objectPath later takes.
    std::string store(DiskCache& cache, const std::string& content) const {
        const String path = cache.newTempFile();
        writeFileBytes(path, content);
        return cache.storeFile(path);
    }

    const TemporaryFolder folder;
    // Built from folder, so it has to stay declared after it: members are initialised in the order
    // of declaration.
    const String root = appendPath(fromSystemPath(folder.path), "cache");
};

} // namespace

TEST_F(DiskCaches, KeepFilesByTheirContent) {
    DiskCache cache(root);
    const std::string key = store(cache, "abc");
    // These 40 hex digits are the SHA-1 of "abc", so a key depends on the content alone and
    // storing "abc" again gives the same one.
    EXPECT_EQ(key, "a9993e364706816aba3e25717850c26c9cd0d89d");
    EXPECT_EQ(store(cache, "abc"), key);
    EXPECT_EQ(readFileBytes(cache.objectPath(key)), "abc");
    EXPECT_EQ(cache.objectPath(std::string(40, '0')), "");
    cache.removeKey(key);
    EXPECT_EQ(cache.objectPath(key), "");
}

TEST_F(DiskCaches, KeepTextsForOtherProgramsAndLaterRuns) {
    // Two objects on one root stand for two programs: what one writes or removes, the other must
    // see without being reopened.
    DiskCache cache(root), other(root);
    cache.setValue("race", "one\0two");
    cache.setValue("rain", "wet");
    cache.setValue("snow", "wet");
    // Removal goes by text, not by name, so "rain" goes although its name is not mentioned.
    cache.removeByValue("wet");
    EXPECT_EQ(other.getValue("race"), cache.getValue("race"));
    EXPECT_EQ(other.getValue("rain"), "");
    cache.clear();
    EXPECT_EQ(cache.getValue("race"), "");
    cache.setValue("race", "again");
    EXPECT_EQ(DiskCache(root).getValue("race"), "again") << "a cleared cache still works";
}

TEST_F(DiskCaches, ServeProgramsThatStartAtOnce) {
    // Whether the processes collide depends on timing, hence the repetition.
    for (int round = 0; round < 20; ++round) {
        std::vector<pid_t> programs;
        for (const char* const program : {"one", "two", "three"}) {
            // fork returns 0 in the child, which goes on to the try block; the parent gets the
            // process number and continues with the next program.
            programs.push_back(fork());
            if (programs.back() != 0) continue;
            try {
                // store takes a non-const reference, to which a temporary DiskCache would not
                // bind; dereferencing the unique_ptr gives one that lives until the statement
                // ends. Each child thus has two caches open at once.
                DiskCache(root).setValue(program, store(*std::make_unique<DiskCache>(root), program));
                // Leaves without running destructors, so the child neither goes on with the
                // parent's tests nor destroys its copy of the fixture.
                _exit(0);
            } catch (const Exception& error) {
                std::fprintf(stderr, "%s\n", error.what());
                _exit(1);
            }
        }
        for (const pid_t program : programs) {
            int result = -1;
            waitpid(program, &result, 0);
            // A status of 0 means a normal exit with code 0; the initial -1 makes a failed waitpid
            // count as an error too.
            EXPECT_EQ(result, 0);
        }
        {
            DiskCache cache(root);
            for (const std::string program : {"one", "two", "three"}) {
                const String file = cache.objectPath(cache.getValue(program));
                ASSERT_NE(file, "") << program << " has lost what it stored, in round " << round;
                EXPECT_EQ(readFileBytes(file), program);
            }
        }
        // The next round starts without a folder, so creating it is part of the race. The block
        // above has closed the cache by then.
        std::filesystem::remove_all(toSystemPath(root));
    }
}

TEST_F(DiskCaches, GoOnWhenOthersHaveEmptiedThem) {
    DiskCache cache(root), other(root);
    // The last way removes just the folder "temp" and leaves the rest of the root in place.
    const std::function<void()> emptyings[] = {
        [&] { other.clear(); },
        [&] { std::filesystem::remove_all(toSystemPath(root)); },
        [&] { std::filesystem::remove_all(toSystemPath(appendPath(root, "temp"))); },
    };
    for (const auto& empty : emptyings) {
        // Puts the cache to use first, so that it is emptied while already working on its folder.
        cache.setValue("key", "old");
        empty();
        const std::string key = store(cache, "abc");
        cache.setValue("key", "new");
        // A cache opened afterwards finds the new entries only if they reached the present folder,
        // not files that were deleted but still held open.
        DiskCache later(root);
        EXPECT_EQ(readFileBytes(later.objectPath(key)), "abc");
        EXPECT_EQ(later.getValue("key"), "new");
        EXPECT_EQ(other.getValue("key"), "new");
    }
}

TEST_F(DiskCaches, TellWhenTheirFolderCannotBeMade) {
    // /dev/null is a device and not a folder, so nothing can be created below it, whatever rights
    // the user has.
    EXPECT_THROW(DiskCache("/dev/null/cache"), SystemException);
}

TEST_F(DiskCaches, BeginAnewWhenDamagedOrOfAnotherVersion) {
    const struct {
        const char* file;
        std::string content;
    } damages[] = {{"index.db", std::string(5000, 'x')}, {"version", "1"}};
    for (const auto& damage : damages) {
        // The temporary cache is destroyed at the end of this statement, before its files are
        // overwritten.
        DiskCache(root).setValue("key", "value");
        writeFileBytes(appendPath(root, damage.file), damage.content);
        DiskCache cache(root);
        EXPECT_EQ(cache.getValue("key"), "") << damage.file;
        cache.setValue("key", "new");
        EXPECT_EQ(cache.getValue("key"), "new") << damage.file;
    }
}

TEST_F(DiskCaches, StatementsTellWhatIsWrong) {
    SQLite::Db database(appendPath(fromSystemPath(folder.path), "test.db"));
    database.exec("CREATE TABLE lap (number INTEGER PRIMARY KEY, driver TEXT)");
    SQLite::Statement insert(database, "INSERT INTO lap VALUES (?1, ?2)");
    EXPECT_EQ(insert.run(std::int64_t(1), "Ann").finish(), 1);
    EXPECT_EQ(insert.run(std::int64_t(2), "Bo").finish(), 1);
    try {
        insert.run(std::int64_t(2), "Cy").finish();
        FAIL();
    } catch (const SQLite::DbException& error) {
        // 19 is SQLite's general constraint error. The extended code adds the kind in the higher
        // bits: 19 + 6 * 256 = 1555, a primary key used twice.
        EXPECT_EQ(error.code(), 19);
        EXPECT_EQ(error.extendedCode(), 1555);
    }
    // exec is for statements without result rows; the two rows of lap make it throw.
    EXPECT_THROW(database.exec("SELECT * FROM lap"), SQLite::DbException);
    EXPECT_THROW(SQLite::Db(fromSystemPath(folder.path)), SQLite::DbException);
}

TEST_F(DiskCaches, BeginAnewWhenTheIndexIsDamagedBehindItsFirstPage) {
    DiskCache(root).setValue("key", "value");
    const String path = appendPath(root, "index.db");
    std::string bytes = readFileBytes(path);
    // The first 4096 bytes stay intact, so the file still begins like a proper database and the
    // damage shows up only when later pages are read.
    std::fill(bytes.begin() + 4096, bytes.end(), 'x');
    writeFileBytes(path, bytes);
    DiskCache cache(root);
    EXPECT_EQ(readFileBytes(cache.objectPath(store(cache, "abc"))), "abc");
    EXPECT_EQ(cache.getValue("key"), "");
}

TEST_F(DiskCaches, GoOnAfterTheyCouldNotBeCleared) {
    const String parent = appendPath(root, "in");
    DiskCache cache(appendPath(parent, "cache"));
    std::filesystem::remove_all(toSystemPath(parent));
    // A plain file where a parent folder should be keeps the cache folder from being created again
    // until it is deleted below.
    writeFileBytes(parent, "a file in the folder's place");
    EXPECT_THROW(cache.clear(), SystemException);
    EXPECT_THROW(cache.getValue("key"), SystemException);
    deleteFile(parent);
    EXPECT_EQ(readFileBytes(cache.objectPath(store(cache, "abc"))), "abc");
}
