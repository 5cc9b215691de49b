#include "widgets/files/folder_lister.h"

#include <gmock/gmock.h>

#include "widgets/files/documents_folder.h"

using quor::ShellPath;
using testing::ElementsAre;

namespace {

class FolderLists : public testing::Test {
  protected:
    static std::vector<std::string> namesOf(const qwx::FolderList& list) {
        std::vector<std::string> names;
        for (const auto& item : list) names.push_back(std::string(item.depth, '-') + item.name.toUtf8());
        return names;
    }

    const DocumentsFolder documents{"a/b/c", "a/b/d", "a/e"};
};

TEST_F(FolderLists, ShowTheNeighbourhoodOfAFolder) {
    EXPECT_THAT(namesOf(qwx::listFolderTree(documents.at("a/b"))),
                ElementsAre("File System", "Documents", "Computer", "-Documents", "--a", "---b", "----c",
                            "----d", "---e"));
    std::filesystem::create_directories(documents.path / ".hidden/x");
    EXPECT_THAT(namesOf(qwx::listFolderTree(documents.at(".hidden"))),
                ElementsAre("File System", "Documents", "Computer", "-Documents", "--.hidden", "---x"));
    const auto top = namesOf(qwx::listFolderTree(ShellPath::top()));
    EXPECT_THAT(std::vector(top.begin(), top.begin() + 4),
                ElementsAre("File System", "Documents", "Computer", "-Documents"));
}

TEST_F(FolderLists, SuggestHowATextMayGoOn) {
    const auto suggestions = [](const quor::String& text) { return namesOf(qwx::listSuggestions(text)); };
    const quor::String a = documents.at("a").getFileSystemPath();
    EXPECT_THAT(suggestions(" " + a + " "), ElementsAre("---b", "---e"));
    EXPECT_THAT(suggestions(a + "/missing"), ElementsAre("---b", "---e"));
    EXPECT_THAT(suggestions(a + "/missing/too"), ElementsAre());
    EXPECT_THAT(suggestions("relative"), ElementsAre());
    EXPECT_THAT(suggestions(""), testing::Contains("-Documents"));
}

} // namespace
