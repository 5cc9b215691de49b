/*
 * Checks the folder scan, and with it the wildcards, dialog filters and extensions that deal with
 * file names. The fixture builds a small tree with a link back to its root and a link to nowhere,
 * and collects error messages through a callback. The scan reports trouble by that callback and by
 * an empty optional, not by throwing. The remaining cases work on plain texts.
 */
#include "framework/services/folder_scan.h"

#include <fstream>

#include <gtest/gtest.h>

#include "framework/base/paths.h"
#include "framework/services/wildcards.h"
#include "support/temporary_folder.h"

using namespace quor;

namespace {

class FolderScan : public testing::Test {
  protected:
    FolderScan() {
        for (const char* name : {"b", "a/inner", "c"})
            std::filesystem::create_directories(folder.path / name);
        for (const char* name : {"z.LOG", "y.txt", "b/x.log", "a/w.log", "a/inner/v.log"})
            std::ofstream(folder.path / name);
        // Leads back to the top, so a scan that entered it again would list files twice or not
        // end.
        std::filesystem::create_directory_symlink(folder.path, folder.path / "a/inner/up");
        // Its name fits "*.log", yet it is missing from the expected lists because it leads to no
        // file.
        std::filesystem::create_symlink("nowhere", folder.path / "dangling.log");
        options.isRecursive = true;
        options.onError = [this](const String& message) { errors.push_back(message); };
    }

    String at(const char* name) const { return fromSystemPath(folder.path / name); }
    String root() const { return fromSystemPath(folder.path); }

    const TemporaryFolder folder;
    StringList errors;
    FolderScanOptions options;
};

} // namespace

TEST_F(FolderScan, ListsFilesBeforeThoseOfSubFoldersAndEachFolderOnce) {
    EXPECT_EQ(findFiles(root(), {"*.log"}), StringList{at("z.LOG")});
    // The files of a folder come first, then its sub-folders by name: z.LOG, then all below "a",
    // then "b".
    EXPECT_EQ(findFiles(root(), {"*.log"}, options),
              (StringList{at("z.LOG"), at("a/w.log"), at("a/inner/v.log"), at("b/x.log")}));
    EXPECT_EQ(findFiles(at("c"), {"*"}, options), StringList());
    EXPECT_EQ(errors, StringList());
}

TEST_F(FolderScan, TellsWhatIsMissing) {
    EXPECT_EQ(scanFolder(at("missing"), options), std::nullopt);
    EXPECT_EQ(errors, StringList{"Folder not found \"" + at("missing") + "\".\n"});
    EXPECT_EQ(scanFolder("", options), std::nullopt);
}

TEST_F(FolderScan, EndsAtTheNextEntry) {
    int entries = 0;
    // The callback returns true for entries 1 and 2 and false for 3, which ends the scan without a
    // result.
    options.onEntry = [&] { return ++entries < 3; };
    EXPECT_EQ(scanFolder(root(), options), std::nullopt);
    EXPECT_EQ(entries, 3);
}

TEST(Wildcards, MatchWholeNamesInAnyCase) {
    for (const char* pattern : {"a*c", "a?c", "A*", "*", "abc"})
        EXPECT_TRUE(wildcardMatch("abc", pattern)) << pattern;
    // A pattern has to cover the whole name: "a?" stands for two characters and "abc" has three.
    for (const char* pattern : {"a?", "", "b*", "*b"}) EXPECT_FALSE(wildcardMatch("abc", pattern)) << pattern;
    for (const char* pattern : {"*T?mp*", "*t?mp", "*?", "**e?p", "w*r*?"})
        EXPECT_TRUE(wildcardMatch("Water Temp", pattern)) << pattern;
    // Each question mark needs exactly one character: "T?p" has one place for the two letters
    // "em", and nothing follows the final "p".
    for (const char* pattern : {"*T?p", "*Temp?", "*p*?"})
        EXPECT_FALSE(wildcardMatch("Water Temp", pattern)) << pattern;
    // The empty piece between the semicolons does not keep the later pattern from matching.
    EXPECT_TRUE(matchesAnyWildcard(split("*.txt;;*.csv", ";"), "a.CSV"));
    EXPECT_FALSE(matchesAnyWildcard({}, "a"));
}

TEST(Wildcards, ComeFromTheFiltersOfFileDialogs) {
    // Names and patterns alternate between the bars. A last name without patterns gets an empty
    // one, and a text without a bar serves as both.
    EXPECT_EQ(parseFileTypeFilter("Setups|*.a;*.b|All files"),
              (std::vector<FileTypeFilter>{{"Setups", "*.a;*.b"}, {"All files", ""}}));
    EXPECT_EQ(parseFileTypeFilter("*.stu"), (std::vector<FileTypeFilter>{{"*.stu", "*.stu"}}));
    // "*.*" names no particular extension, so the next pattern supplies it.
    EXPECT_EQ(defaultExtension("*.*;*.xml"), "xml");
    EXPECT_EQ(defaultExtension("*"), "");
}

TEST(WholeExtensions, CompleteWhatANameHasOfThem) {
    // Whatever part of "jw24.qvn" is already there is not added twice. The result is lowered
    // because one of the names has capitals.
    for (const char* name : {"race", "race.jw24", "race.qvn", "race.JW24.qvn"})
        EXPECT_EQ(withWholeExtension(name, "jw24.qvn").lower(), "race.jw24.qvn") << name;
    EXPECT_EQ(withWholeExtension("Spa 1.5", "csv"), "Spa 1.5.csv");
}
