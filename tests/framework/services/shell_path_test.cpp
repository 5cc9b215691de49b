#include "framework/services/shell_path.h"

#include <algorithm>
#include <fstream>

#include <gtest/gtest.h>

#include "framework/base/paths.h"
#include "framework/services/known_folders.h"
#include "support/temporary_folder.h"

using namespace quor;

namespace {

class ShellPaths : public testing::Test {
  protected:
    ShellPaths() {
        std::filesystem::create_directories(folder.path / "documents/car/front");
        std::filesystem::create_directories(folder.path / "documents of others");
        overrideKnownFolder(ProgramFolder::Documents, at("documents"));
    }
    ~ShellPaths() override { overrideKnownFolder(ProgramFolder::Documents, {}); }

    String at(const char* name) const { return fromSystemPath(folder.path / name); }

    const TemporaryFolder folder;
};

} // namespace

TEST_F(ShellPaths, BelongToTheNearestPlace) {
    const ShellPath front = ShellPath::fromPath(at("documents/car/front/"));
    EXPECT_EQ(front.getDisplayPathAddressBar(), "Documents/car/front");
    EXPECT_EQ(front.getDepth(), 3);
    EXPECT_EQ(front.getBreadCrumbs().front(), ShellPath::fromPath(at("documents")));
    EXPECT_EQ(front.parent().parent().parent(), ShellPath::top());
    EXPECT_TRUE(ShellPath::fromPath(at("documents of others"))
                    .getDisplayPathAddressBar()
                    .StartsWith(L"File System/"));
    EXPECT_FALSE(ShellPath::fromPath(at("documents/missing")).isValid());
}

TEST_F(ShellPaths, APlaceMayBeNamedWithASlashAtItsEnd) {
    overrideKnownFolder(ProgramFolder::Documents, at("documents/"));
    const ShellPath car = ShellPath::fromPath(at("documents/car"));
    ASSERT_EQ(car.parent().parent(), ShellPath::top());
    EXPECT_EQ(car.getDisplayPathAddressBar(), "Documents/car");
}

TEST_F(ShellPaths, TheTopItemHoldsThePlaces) {
    const ShellPath top = ShellPath::top();
    EXPECT_EQ(top.getDepth(), 0);
    EXPECT_EQ(top.parent(), top);
    EXPECT_EQ(top.getBreadCrumbs(), std::vector{top});
    const auto places = ShellPath::places();
    for (const String& path : {at("documents"), String("/")})
        EXPECT_EQ(std::count(places.begin(), places.end(), ShellPath::fromPath(path)), 1);
}

TEST_F(ShellPaths, KeepTheWayOnWhichTheUserCame) {
    const ShellPath parent = ShellPath::fromPath(at(""));
    const ShellPath documents = parent.child("documents");
    EXPECT_EQ(documents.getDisplayName(), "documents");
    EXPECT_EQ(documents.parent(), parent);
    EXPECT_EQ(parent.getSubFolders().front().getDepth(), documents.getDepth());
    EXPECT_FALSE(parent.child("missing").isValid());

    const ShellPath car = ShellPath::fromPath(at("documents/car"));
    EXPECT_EQ(car.getDisplayPathAddressBar(), "Documents/car");
    const String onTheWay = documents.child("car").getDisplayPathAddressBar();
    EXPECT_EQ(car.rebase(parent).getDisplayPathAddressBar(), onTheWay);
    EXPECT_EQ(car.rebase(documents.child("car").child("front")).getDisplayPathAddressBar(), onTheWay);
    EXPECT_EQ(car.rebase(ShellPath::fromPath(at("documents of others"))).getDisplayPathAddressBar(),
              "Documents/car");
    EXPECT_EQ(parent.rebase(car).parent(), parent.parent()) << "`car` doesn't contain it";
    EXPECT_EQ(car.rebase(ShellPath::top()), car);
}

TEST_F(ShellPaths, ListTheFoldersThatUsersSee) {
    for (const char* name : {"documents/b", "documents/\xFF latin", "documents/.hidden", "documents/A\nB"})
        std::filesystem::create_directory(folder.path / name);
    std::ofstream(folder.path / "documents/file").put('x');
    std::filesystem::create_symlink(folder.path / "documents/b", folder.path / "documents/d link");
    std::filesystem::create_symlink("nowhere", folder.path / "documents/lost");

    const ShellPath documents = ShellPath::fromPath(at("documents"));
    std::vector<std::string> names;
    for (const ShellPath& item : documents.getSubFolders()) {
        EXPECT_EQ(item.parent(), documents);
        names.push_back(toSystemPath(item.getFileSystemPath()).filename());
    }
    EXPECT_EQ(names, (std::vector<std::string>{"A\nB", "b", "car", "d link", "\xFF latin"}));

    EXPECT_TRUE(documents.hasSubFolders());
    EXPECT_FALSE(documents.child("b").hasSubFolders());
    EXPECT_FALSE(ShellPath::at(at("missing")).hasSubFolders());
    EXPECT_LE(documents.getSubFolders([] { return true; }).size(), 1u) << "It goes on although cancelled";
}

TEST_F(ShellPaths, LinksLeadToTheirTargetEvenWhileItIsAway) {
    ShellLink link = {ShellPath::fromPath(at("documents/car")), String(wxString('x', 300)), {}};
    ASSERT_TRUE(link.save(at("a.desktop")));
    EXPECT_EQ(link.path, at("a.desktop"));
    EXPECT_EQ(resolveShortcut(at("a.desktop")), at("documents/car"));
    EXPECT_EQ(resolveShortcut(at("documents")), at("documents"));
    std::filesystem::remove_all(folder.path / "documents/car");
    const auto loaded = ShellLink::load(at("a.desktop"));
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->target, link.target);
    EXPECT_EQ(loaded->description.length(), 255u);
}
