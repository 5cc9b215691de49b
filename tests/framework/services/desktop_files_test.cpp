#include "framework/services/desktop_files.h"

#include <gtest/gtest.h>

#include "framework/services/files.h"
#include "framework/services/paths.h"
#include "support/temporary_folder.h"

using namespace quor;

namespace {

class DesktopFiles : public testing::Test {
  protected:
    DesktopFiles() {
        for (const char* name : {"from/inner", "to"}) createDirectories(at(name));
        for (const char* name : {"from/a", "from/b", "from/inner/c"}) writeFileBytes(at(name), name);
    }

    String at(const char* name) const { return fromSystemPath(folder.path / name); }

    const TemporaryFolder folder;
};

} // namespace

TEST_F(DesktopFiles, MoveAndCopyWithTheirContent) {
    EXPECT_TRUE(transferFiles(FileTransfer::Copy, {at("from")}, {at("copy")}));
    EXPECT_EQ(readFileBytes(at("copy/inner/c")), "from/inner/c");
    EXPECT_TRUE(transferFiles(FileTransfer::Move, {at("from/a"), at("from/inner")}, {at("to")}));
    EXPECT_EQ(readFileBytes(at("to/a")), "from/a");
    EXPECT_EQ(readFileBytes(at("to/inner/c")), "from/inner/c");
    EXPECT_FALSE(pathExists(at("from/a")));
    EXPECT_TRUE(transferFiles(FileTransfer::Move, {at("to/a")}, {at("to/renamed")}));
    EXPECT_TRUE(pathExists(at("to/renamed")));
}

TEST_F(DesktopFiles, NothingIsLostToAnotherOfTheSameName) {
    writeFileBytes(at("to/b"), "older");
    EXPECT_FALSE(transferFiles(FileTransfer::Move, {at("from/a"), at("from/b")}, {at("to")}));
    EXPECT_EQ(readFileBytes(at("to/b")), "older");
    EXPECT_TRUE(pathExists(at("from/a")));
    EXPECT_FALSE(transferFiles(FileTransfer::Copy, {at("from")}, {at("from/inner")})) << "into itself";
}
