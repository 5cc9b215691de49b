/*
 * Checks the list of recent files, in memory and in the XML file that several instances share.
 * Adding puts a name first, and saving merges the list with what others have stored meanwhile. The
 * tests stand in for other instances with further RecentFiles objects on the same path, a held
 * writer lock or a file written by hand. Saves that can't happen at once must be made up for later
 * without losing a name.
 */
#include "app/settings/recent_files.h"

#include <fstream>

#include "framework/services/files.h"
#include "platform/writer_lock.h"
#include "support/temporary_folder.h"
#include "support/ui_thread.h"

using quor::String;

namespace {

struct RecentFilesTest : UiThread {
    const TemporaryFolder folder;
    // Built from the folder, which must therefore be declared first.
    const String path = (folder.path / "recent_files.xml").string();
};

String textOf(const RecentFiles& files) {
    String text;
    for (int index = 0; index < files.count(); ++index) text += files.at(index) + " ";
    return text;
}

} // namespace

TEST_F(RecentFilesTest, TheLatestComeFirstAndTheOldestGo) {
    RecentFiles files(path);
    int changes = 0;
    files.changed.connect([&] { ++changes; });
    files.load();
    EXPECT_EQ(0, changes) << "there is nothing to load";
    for (const char* const file : {"a", "b", "A", "c", "a", "a"}) files.add(file);
    // A name moves to the front when added again, and case matters: after c the list is c A b a,
    // and the next a gives a c A b.
    EXPECT_EQ("a c A b ", textOf(files));
    // The last a was first already, yet it is signalled too.
    EXPECT_EQ(6, changes);
    // Ten new names push out all four old ones.
    for (int number = 1; number <= RecentFiles::limit; ++number) files.add(quor::toString(number));
    EXPECT_EQ("10 9 8 7 6 5 4 3 2 1 ", textOf(files));
    // An index past the end gives an empty string.
    EXPECT_EQ("", files.at(RecentFiles::limit));

    files.save();
    RecentFiles loaded(path);
    loaded.load();
    EXPECT_EQ(textOf(files), textOf(loaded));
    EXPECT_EQ("10", loaded.lastFile());
}

TEST_F(RecentFilesTest, NobodyWaitsForTheDisk) {
    RecentFiles files(path);
    {
        // While this lock is held the list can't be written, so add() must return with the names
        // kept in memory only.
        const platform::WriterLock otherInstance(path.toUtf8());
        files.add("a");
        files.add("b");
        EXPECT_EQ("b a ", textOf(files));
        EXPECT_FALSE(quor::pathExists(path));
        // The other instance stores its own c before it lets go of the lock.
        quor::writeFileBytes(
            path, "<recent_files last_file=\"c\"><files length=\"1\"><item>c</item></files></recent_files>");
    }
    // Reads the file through a new object each time, so names that are only in memory don't count.
    // The list's own names come first and the c from the file after them.
    const auto holdsAll = [&] {
        RecentFiles stored(path);
        stored.load();
        return textOf(stored) == "b a c ";
    };
    EXPECT_TRUE(runUntil(holdsAll)) << quor::readFileBytes(path);
    EXPECT_EQ("b a c ", textOf(files));
}

TEST_F(RecentFilesTest, AnUnchangedListIsNotWritten) {
    RecentFiles files(path);
    files.add("a");
    files.save();
    const std::filesystem::path file = path.toUtf8();
    // A second name for the same file. Saving by putting a new file in its place would part the
    // two and bring the count down to 1. The link needs the file to exist, so the first save comes
    // before it.
    create_hard_link(file, folder.path / "same");
    files.add("a");
    files.save();
    EXPECT_EQ(2, hard_link_count(file));
}

TEST_F(RecentFilesTest, InstancesShareTheList) {
    RecentFiles first(path);
    RecentFiles second(path);
    // The pair written out in full gives the list its type, so the others can do with braces.
    for (auto& [files, file] : {std::pair(&first, "a"), {&second, "b"}, {&first, "c"}}) {
        files->add(file);
        files->save();
    }
    // The first instance has never called load(): it got b when it saved c. The second must load
    // to see c.
    EXPECT_EQ("c b a ", textOf(first));
    second.load();
    EXPECT_EQ("c b a ", textOf(second));
}

TEST_F(RecentFilesTest, ADamagedListDoesNoHarm) {
    const std::string half = "<recent_files last_file=\"a\"><files len";
    std::ofstream(path.toUtf8()) << half;
    RecentFiles files(path);
    files.load();
    EXPECT_EQ(0, files.count());
    // The unreadable file is kept whole under another name, so nothing in it is lost.
    EXPECT_EQ(half, quor::readFileBytes(path + ".damaged"));
}

TEST_F(RecentFilesTest, WhatCouldNotBeSavedIsSavedLater) {
    create_directory(folder.path / "recent_files.xml"); // no file can take its place
    RecentFiles files(path);
    files.add("a");
    files.save();
    remove(folder.path / "recent_files.xml");
    RecentFiles other(path);
    other.add("b");
    other.save();
    // Nothing was added since the save that failed, so the list must still know that it is
    // unsaved. Saving then also brings in the b that was stored meanwhile.
    files.save();
    EXPECT_EQ("a b ", textOf(files));
}
