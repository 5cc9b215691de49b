/*
 * Checks a registry of keys with named values that is stored in one file. Nearly every step makes
 * a new `Registry` on the same path, so what is read back has gone through the file. Further cases
 * cover writers in parallel, damaged content, leftovers of a process that ended early and paths
 * where something other than a file stands.
 */
#include "platform/registry.h"

#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <set>
#include <string>
#include <system_error>
#include <thread>
#include <vector>

#include <gtest/gtest.h>

#include "platform/file.h"
#include "support/obstacles.h"
#include "support/temporary_folder.h"

using platform::Registry;

TEST(Registry, KeepsTextsAndNumbersUnderAnyName) {
    const TemporaryFolder folder;
    const auto file = folder.path / "made on demand/registry";
    const std::string key = "Software\\Some [maker]\\\xc3\xbc";
    // The names and texts hold characters that could be taken for the file's own syntax. The text
    // "5" must not come back as a number, and 4,294,967,295 is the largest value of 32 bits.
    const std::pair<std::string, Registry::Value> values[] = {{"", "the key's own"},
                                                              {"a = [b]", " it's\n\"quoted\"\\ "},
                                                              {"text", "5"},
                                                              {"number", 4'294'967'295u}};
    Registry(file).createKey(key);
    EXPECT_TRUE(Registry(file).hasKey(key)) << "without any value";
    for (const auto& [name, value] : values) Registry(file).setValue(key, name, value);
    for (const auto& [name, value] : values) EXPECT_EQ(Registry(file).value(key, name), value);
    EXPECT_EQ(Registry(file).value(key, "missing"), std::nullopt);
    EXPECT_THROW(Registry(file).setValue("missing", "a", "b"), std::system_error);
}

TEST(Registry, LosesNothingWhenManyWriteAtOnce) {
    const TemporaryFolder folder;
    const auto file = folder.path / "registry";
    Registry(file).createKey("key");
    std::vector<std::thread> writers;
    // Each thread has its own `Registry`, so a writer that saved an outdated copy of the file
    // would drop the values of others.
    for (std::uint32_t writer = 0; writer < 8; ++writer)
        writers.emplace_back(
            [&file, writer] { Registry(file).setValue("key", std::to_string(writer), writer); });
    for (std::thread& writer : writers) writer.join();
    for (std::uint32_t writer = 0; writer < 8; ++writer)
        EXPECT_EQ(Registry(file).value("key", std::to_string(writer)), Registry::Value(writer));
}

TEST(Registry, BeginsAnewWhenItsFileIsDamagedAndKeepsThat) {
    const TemporaryFolder folder;
    const auto file = folder.path / "registry";
    const std::string damage = "no key before this\n";
    for (const std::string& content : {damage, std::string(40, '\0')}) {
        std::ofstream(file) << content;
        EXPECT_FALSE(Registry(file).hasKey("key"));
        Registry(file).createKey("key");
        Registry(file).setValue("key", "name", 5u);
        EXPECT_EQ(Registry(file).value("key", "name"), Registry::Value(5u));
    }
    // The copy has the 19 bytes of the first round, so the 40 zero bytes of the second haven't
    // replaced it.
    EXPECT_EQ(std::filesystem::file_size(folder.path / "registry.damaged"), damage.size());
}

TEST(Registry, RemovesWhatAKilledWriterHasLeft) {
    const TemporaryFolder folder;
    const pid_t child = fork();
    if (child == 0) {
        // The object is never deleted and `_exit` skips destructors, so its temporary file stays
        // behind as after a kill.
        new platform::FileReplacement(folder.path / "registry");
        _exit(0);
    }
    waitpid(child, nullptr, 0);
    const auto names = [&] {
        std::set<std::string> names;
        for (const auto& entry : std::filesystem::directory_iterator(folder.path))
            names.insert(entry.path().filename());
        return names;
    };
    // Makes sure that there is a leftover, or the check below would prove nothing.
    ASSERT_EQ(names().size(), 1u);
    Registry(folder.path / "registry").createKey("key");
    EXPECT_EQ(names(), (std::set<std::string>{"registry", "registry.lock"}));
}

TEST(Registry, RefusesWhatIsNoFile) {
    const TemporaryFolder folder;
    const auto file = folder.path / "registry";
    for (const Obstacle& obstacle : obstacles) {
        obstacle.putAt(file);
        EXPECT_THROW(Registry(file).createKey("key"), std::system_error) << obstacle.name;
        // Clears the path for the next obstacle.
        std::filesystem::remove(file);
    }
}
