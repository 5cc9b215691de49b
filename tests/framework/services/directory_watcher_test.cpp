/*
 * Changes real folders on disk and counts the calls that DirectoryWatcher makes to its receivers.
 * Each test registers counters with watch(), changes something and then lets the UI thread run
 * until the expected count is reached. They cover subfolders, bundled changes, folders that vanish
 * and return, and receivers that are destroyed.
 */
#include "framework/services/directory_watcher.h"

#include <fstream>

#include "framework/base/paths.h"
#include "support/temporary_folder.h"
#include "support/ui_thread.h"

using namespace quor;

namespace {

class WatchedFolders : public UiThread {
  protected:
    WatchedFolders() { std::filesystem::create_directories(path / "inner"); }

    // Keeps a reference, so the counter must live as long as calls can arrive.
    auto countInto(int& calls) {
        return [&calls](const String&) { ++calls; };
    }
    // Opens, writes and closes the file within one statement; it creates a missing file but not a
    // missing folder.
    void write(const char* name) { std::ofstream(path / name) << "changed"; }

    const TemporaryFolder folder;
    // The order of these members matters: path is built from folder, and text from path. The
    // watcher comes last and is therefore destroyed first, before its receiver and the folder.
    const std::filesystem::path path = folder.path / "watched";
    const String text = fromSystemPath(path);
    GuardedObject receiver;
    DirectoryWatcher watcher;
};

} // namespace

TEST_F(WatchedFolders, TellOfNewSubFoldersTooUnlessTheyAreWatchedAlone) {
    int tree = 0, alone = 0;
    watcher.watch(text, &receiver, countInto(tree));
    watcher.watch(text, &receiver, countInto(alone), DirectoryWatcher::Depth::FolderAlone);
    write("inner/a");
    ASSERT_TRUE(runUntil([&] { return tree == 1; }));
    EXPECT_EQ(alone, 0);

    std::filesystem::create_directories(path / "new/newer");
    // Two nested folders appear at once but count as a single change for each watch.
    ASSERT_TRUE(runUntil([&] { return tree == 2 && alone == 1; }));
    // This write is noticed only if the folders made a moment ago are watched by now as well.
    write("new/newer/a");
    ASSERT_TRUE(runUntil([&] { return tree == 3; }));
    EXPECT_EQ(alone, 1);
}

TEST_F(WatchedFolders, TellOfManyChangesInFewCallsAndOfTheirEndToo) {
    int calls = 0;
    bool sawEnd = false;
    watcher.watch(text, &receiver, [&](const String& changed) {
        EXPECT_EQ(changed, text);
        ++calls;
        // Each call overwrites the flag, so the wait below ends only with a call made after the
        // folder was gone. Earlier calls may still find it there.
        sawEnd = !std::filesystem::exists(path);
    });
    for (int number = 0; number < 10'000; ++number) write(("inner/" + std::to_string(number)).c_str());
    std::filesystem::remove_all(path);
    ASSERT_TRUE(runUntil([&] { return sawEnd; }));
    // Over 10,000 changes have to be bundled into fewer than 20 calls.
    EXPECT_LT(calls, 20);

    std::filesystem::create_directory(path);
    int callsOfNext = 0;
    watcher.watch(text, &receiver, countInto(callsOfNext));
    write("a");
    EXPECT_TRUE(runUntil([&] { return callsOfNext > 0; }));
}

TEST_F(WatchedFolders, TellOfWhatLiesInThousandsOfOthers) {
    for (int number = 0; number < 2000; ++number)
        std::filesystem::create_directory(path / "inner" / std::to_string(number));
    int calls = 0;
    watcher.watch(text, &receiver, countInto(calls));
    write("inner/1999/a");
    EXPECT_TRUE(runUntil([&] { return calls > 0; }));
    // Starts again from zero so that the next wait can't be satisfied by the earlier change.
    calls = 0;
    write("inner/0/a");
    EXPECT_TRUE(runUntil([&] { return calls > 0; }));
}

TEST_F(WatchedFolders, AreStillWatchedWhenTheyAreMadeAnew) {
    int calls = 0;
    watcher.watch(text, &receiver, countInto(calls));
    std::filesystem::remove_all(path);
    std::filesystem::create_directories(path / "inner");
    // The folder is removed and remade before the UI thread runs again, so both show up as one
    // call. The watch must then apply to the new "inner" and not to the deleted one.
    ASSERT_TRUE(runUntil([&] { return calls == 1; }));
    write("inner/a");
    EXPECT_TRUE(runUntil([&] { return calls == 2; }));
}

TEST_F(WatchedFolders, AreWaitedForWhenTheyAreGone) {
    const std::filesystem::path deep = path / "inner/deep";
    std::filesystem::create_directory(deep);
    int calls = 0;
    watcher.watch(fromSystemPath(deep), &receiver, countInto(calls));
    // Removes the watched folder together with two levels above it, so its return can only be
    // noticed from further up.
    std::filesystem::remove_all(path);
    ASSERT_TRUE(runUntil([&] { return calls == 1; }));
    std::ofstream(folder.path / "beside") << "no news";
    // The parents come back first, along with an unrelated folder. Only the return of "deep"
    // itself should add the second call.
    std::filesystem::create_directories(path / "inner");
    std::filesystem::create_directories(path / "other");
    std::filesystem::create_directory(deep);
    ASSERT_TRUE(runUntil([&] { return calls == 2; }));
    write("inner/deep/a");
    EXPECT_TRUE(runUntil([&] { return calls == 3; }));
}

TEST_F(WatchedFolders, CallNobodyWhoIsGone) {
    int calls = 0, others = 0;
    auto shortLived = std::make_unique<GuardedObject>();
    watcher.watch(text, shortLived.get(), countInto(calls));
    watcher.watch(text, &receiver, countInto(others));
    shortLived.reset();
    write("a");
    // Waiting for the other receiver makes sure the change has been delivered, otherwise a count
    // of 0 would prove nothing.
    ASSERT_TRUE(runUntil([&] { return others == 1; }));
    EXPECT_EQ(calls, 0);
    // A folder that is missing from the outset isn't waited for, unlike one that vanishes while it
    // is watched.
    EXPECT_FALSE(watcher.watch(text + "/missing", &receiver, countInto(calls)).isConnected());
}
