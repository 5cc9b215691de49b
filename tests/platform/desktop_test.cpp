/*
 * Checks that a desktop link survives writing and reading unchanged, and that readDesktopLink
 * returns nothing for other content or for obstacles in the file's place.
 */
#include "platform/desktop.h"

#include <fstream>

#include <gtest/gtest.h>

#include "support/obstacles.h"
#include "support/temporary_folder.h"

TEST(Desktop, LinksKeepAnyNameAndPath) {
    const TemporaryFolder folder;
    const auto file = folder.path / "a.desktop";
    // The name has a line break that would end its entry if written raw. The path has a byte that
    // isn't valid UTF-8 and a literal %20 that must not turn into a space.
    const platform::DesktopLink link = {"My \"car\"\n= 1; \xc3\xbc", folder.path / "caf\xe9 %20;"};
    ASSERT_TRUE(platform::writeDesktopLink(file, link));
    const auto read = platform::readDesktopLink(file);
    ASSERT_TRUE(read);
    EXPECT_EQ(read->name, link.name);
    EXPECT_EQ(read->target, link.target);
}

TEST(Desktop, OtherFilesAreNoLinks) {
    const TemporaryFolder folder;
    const auto file = folder.path / "a.desktop";
    for (const char* content : {"", "text", "[Desktop Entry]\nType=Application\nName=a\nURL=file:///a\n",
                                "[Desktop Entry]\nType=Link\nName=a\nURL=https://elsewhere/a\n"}) {
        std::ofstream(file) << content;
        EXPECT_FALSE(platform::readDesktopLink(file)) << content;
    }
    for (const Obstacle& obstacle : obstacles) {
        std::filesystem::remove(file);
        obstacle.putAt(file);
        EXPECT_FALSE(platform::readDesktopLink(file)) << obstacle.name;
    }
}
