#include "platform/registry.h"

#include <fstream>
#include <system_error>
#include <thread>
#include <vector>

#include <gtest/gtest.h>

#include "support/temporary_folder.h"

using platform::Registry;

TEST(Registry, KeepsTextsAndNumbersUnderAnyName) {
    const TemporaryFolder folder;
    const auto file = folder.path / "made on demand/registry";
    const std::string key = "Software\\Some [maker]\\\xc3\xbc";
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
    for (std::uint32_t writer = 0; writer < 8; ++writer)
        writers.emplace_back(
            [&file, writer] { Registry(file).setValue("key", std::to_string(writer), writer); });
    for (std::thread& writer : writers) writer.join();
    for (std::uint32_t writer = 0; writer < 8; ++writer)
        EXPECT_EQ(Registry(file).value("key", std::to_string(writer)), Registry::Value(writer));
}

TEST(Registry, LeavesADamagedFileAlone) {
    const TemporaryFolder folder;
    const auto file = folder.path / "registry";
    std::ofstream(file) << "no key before this\n";
    EXPECT_THROW(Registry(file).createKey("key"), std::system_error);
    EXPECT_EQ(std::filesystem::file_size(file), 19u);
}
