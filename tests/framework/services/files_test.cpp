/*
 * Checks the file helpers against real files in a temporary folder: facts about files, reading and
 * writing, copying and moving, links, free names and the texts for sizes and times. The fixture
 * makes small files by name, and a case then calls a helper and looks at the disk again. Many
 * cases also check what a refused or failed call leaves behind. Missing files matter throughout,
 * as some helpers answer them with an empty value or false and others throw.
 */
#include "framework/services/files.h"

#include <fstream>
#include <locale>

#include <gtest/gtest.h>

#include "framework/base/date_time.h"
#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "support/temporary_folder.h"

using namespace quor;

namespace {

class Files : public testing::Test {
  protected:
    String at(const String& name) const { return appendPath(fromSystemPath(folder.path), name); }
    // The stream is a temporary that closes at the end of its statement, so the content is on disk
    // before the path is returned.
    String make(const String& name, const std::string& content = "") const {
        std::ofstream(toSystemPath(at(name)), std::ios::binary) << content;
        return at(name);
    }

    const TemporaryFolder folder;
};

// File times count steps of 100 nanoseconds: 3'600 seconds times 10'000'000 steps.
constexpr uint64_t hour = 36'000'000'000;

} // namespace

TEST_F(Files, TellWhatTheyAre) {
    const String file = make("a", "12345");
    const auto info = getFileInfo(file);
    ASSERT_TRUE(info);
    EXPECT_FALSE(info->isDirectory);
    EXPECT_EQ(info->size, 5u);
    // The tolerance is a tenth of an hour, six minutes.
    EXPECT_NEAR(static_cast<double>(info->modified), static_cast<double>(fileTimeNow()), 0.1 * hour);
    EXPECT_FALSE(getFileInfo(""));
    EXPECT_TRUE(isDirectory(at("")));
    EXPECT_TRUE(isDirectory("/"));
    EXPECT_FALSE(isDirectory(file));

    EXPECT_TRUE(setReadOnly(file, true));
    EXPECT_TRUE(isReadOnlyFile(file));
    EXPECT_TRUE(setReadOnly(file, false));
    EXPECT_FALSE(isReadOnlyFile(file));
}

TEST_F(Files, KnowTheirAgeInWholeDays) {
    const String file = make("a");
    using namespace std::chrono_literals;
    // 36 hours are one and a half days, which count as 1 because a begun day is left out.
    std::filesystem::last_write_time(toSystemPath(file), std::filesystem::file_time_type::clock::now() - 36h);
    EXPECT_EQ(fileAgeDays(file), 1u);
    EXPECT_TRUE(touchFile(file));
    EXPECT_EQ(fileAgeDays(file), 0u);
    EXPECT_EQ(getFileModifiedTime(at("missing")), 0u);
    EXPECT_EQ(fileAgeDays(at("missing")), 0u) << "somebody may just have deleted it";
}

TEST_F(Files, SizesAreShort) {
    EXPECT_EQ(sizeText(1'023), "0.00 MB");
    EXPECT_EQ(sizeText(1'048'576), "1.00 MB");
    // Gigabytes begin at 1'000 MB of 1'048'576 bytes each and are counted in thousands of them.
    // The next size is 5'120 MB and so gives 5.12, not 5.00.
    EXPECT_EQ(sizeText(1'048'576'000), "1.00 GB");
    EXPECT_EQ(sizeText(5'368'709'120), "5.12 GB");
}

TEST_F(Files, TextsHaveTheSameLineEndsWhoeverWroteThem) {
    // Both \r\n and \n end a line, while a lone \r stays in it. The byte 1A ends the whole text,
    // so "gone" is not read.
    const String file = make("a", "one\r\n\r\ntwo\rhalves\n\xc3\xbc\x1Agone");
    EXPECT_EQ(readLinesUtf8(file), (StringList{"one", "", "two\rhalves", "\u00fc"}));
    // Reading lines takes a missing file for an empty one; reading bytes throws.
    EXPECT_EQ(readLinesUtf8(at("missing")), StringList());
    EXPECT_THROW(readFileBytes(at("missing")), SystemException);
}

TEST_F(Files, AFailedWriteIsTold) {
    EXPECT_THROW(writeFileBytes(at("missing/a"), "new"), Exception);
    EXPECT_FALSE(isFolderWritable(at("missing")));
    EXPECT_TRUE(isFolderWritable(at("")));
    // Neither the failed write nor the question whether a folder is writable may leave a file or
    // folder behind.
    EXPECT_TRUE(std::filesystem::is_empty(folder.path));
}

TEST_F(Files, AreComparedToTheLastByte) {
    // Both contents have the same size and differ in their last byte, so neither the size nor the
    // beginning can settle the comparison.
    std::string content(200'000, 'x');
    const String left = make("left", content), same = make("same", content);
    content.back() = 'y';
    EXPECT_TRUE(filesEqual(left, same));
    EXPECT_FALSE(filesEqual(left, make("other", content)));
}

TEST_F(Files, ACopyReplacesOnlyWhenAsked) {
    const String from = make("from", "new"), to = make("to", "old");
    // An old time for the source, since two files written just now could have equal times without
    // any being copied.
    std::filesystem::last_write_time(toSystemPath(from), std::filesystem::file_time_type());
    EXPECT_FALSE(copyFile(from, to, false));
    EXPECT_EQ(readFileBytes(to), "old");
    EXPECT_TRUE(copyFile(from, to, true));
    EXPECT_EQ(readFileBytes(to), "new");
    EXPECT_EQ(getFileModifiedTime(to), getFileModifiedTime(from));
    // A missing source must be noticed before the target is touched, which keeps its content.
    EXPECT_FALSE(copyFile(at("missing"), to, true));
    EXPECT_EQ(readFileBytes(to), "new");
}

TEST_F(Files, AMovedFileCanTakeTheRightsOfItsNewFolder) {
    // sample is an ordinary new file in the folder; its rights are the ones the moved file should
    // end up with.
    const String sample = make("sample"), from = make("from", "new"), to = make("to", "old");
    const auto rightsOf = [](const String& path) {
        return std::filesystem::status(toSystemPath(path)).permissions();
    };
    // A plain rename would keep these narrow rights, so the comparison below shows that they were
    // replaced.
    std::filesystem::permissions(toSystemPath(from), std::filesystem::perms::owner_read);
    EXPECT_TRUE(moveFile(from, to, MovedFile::InheritsPermissions));
    EXPECT_FALSE(pathExists(from));
    EXPECT_EQ(readFileBytes(to), "new");
    EXPECT_EQ(rightsOf(to), rightsOf(sample));
    EXPECT_FALSE(moveFile(from, to));
}

TEST_F(Files, ThatAreMovedToAnotherMediumReplaceALinkToo) {
    // /dev/shm is a file system in memory. A rename does not work across file systems, so the
    // content has to be copied and the source removed.
    const std::filesystem::path memory = "/dev/shm" / folder.path.filename();
    std::ofstream(memory) << "new";
    const String other = make("other", "old");
    std::filesystem::create_symlink("other", folder.path / "link");
    // The link itself is replaced and not followed: its former target "other" keeps "old".
    EXPECT_TRUE(moveFile(fromSystemPath(memory), at("link")));
    EXPECT_EQ(readFileBytes(at("link")), "new");
    EXPECT_EQ(readFileBytes(other), "old");
    EXPECT_FALSE(exists(memory));
}

TEST_F(Files, AreFoundInTheirFolderThroughLinksToo) {
    std::filesystem::create_directories(folder.path / "real/inner");
    std::filesystem::create_directory_symlink(folder.path / "real", folder.path / "link");
    EXPECT_TRUE(isSameOrAncestorPath(at("real"), at("link/inner")));
    // The link and its target are the same folder, and a folder counts as its own ancestor here.
    EXPECT_TRUE(isSameOrAncestorPath(at("real"), at("link")));
    EXPECT_FALSE(isSameOrAncestorPath(at("real/inner"), at("real")));
}

TEST_F(Files, CopiesGetTheNextFreeName) {
    // copy is what makeUniqueFileName gives, version what makeNumberedName gives. Numbers go
    // before the whole extension: "b.tar.gz" becomes "b (1).tar.gz", but the ".5" of "Spa 1.5"
    // belongs to the name.
    const struct {
        const char* name;
        const char* copy;
        const char* version;
    } cases[] = {{"a.txt", "a (2).txt", "a000.txt"},
                 {"a (5).txt", "a (6).txt", "a (5)000.txt"},
                 {"b.tar.gz", "b (1).tar.gz", "b000.tar.gz"},
                 {"Screen005.xml", "Screen005 (1).xml", "Screen006.xml"},
                 {"car911.qvn", "car911 (1).qvn", "car911_000.qvn"},
                 {"GT3_911.qvn", "GT3_911 (1).qvn", "GT3_911_000.qvn"},
                 {"car007.qvn", "car007 (1).qvn", "car007_000.qvn"},
                 {"spa112.qvn", "spa112 (1).qvn", "spa113.qvn"},
                 {"Spa 1.5.jw6.qvn", "Spa 1.5 (1).jw6.qvn", "Spa 1.5_000.jw6.qvn"},
                 {"GT4_2026.qvn", "GT4_2026 (1).qvn", "GT4_2026_000.qvn"},
                 {"GT4_2026_000.qvn", "GT4_2026_000 (1).qvn", "GT4_2026_001.qvn"},
                 {"Screen999", "Screen999 (1)", "Screen1000"},
                 {"123", "123 (1)", "123_000"},
                 {"car21.qvn", "car21 (1).qvn", "car21_002.qvn"},
                 {"car.qvn", "car (1).qvn", "car000.qvn"},
                 {"(5)", "(5) (1)", "(5)000"}};
    make("a.txt");
    make("a (1).txt");
    // These neighbours decide whether trailing digits are a running number. With Screen.xml there,
    // Screen005.xml becomes Screen006.xml, and with spa000.qvn there, spa112.qvn becomes
    // spa113.qvn. car007.qvn has neither car.qvn nor car000.qvn beside it, so its digits stay and
    // it becomes car007_000.qvn.
    for (const char* const other :
         {"car0.qvn", "car21_000.qvn", "car21_001.qvn", "Screen.xml", "Screen", "GT4_2026.qvn", "spa000.qvn"})
        make(other);
    // Most of these names do not exist themselves and still get a number: both functions look for
    // the next name, not for whether the given one is free.
    for (const auto& expected : cases) {
        EXPECT_EQ(makeUniqueFileName(at(expected.name)), at(expected.copy));
        EXPECT_EQ(makeNumberedName(at(expected.name)), at(expected.version));
    }
}

TEST_F(Files, TimesAreWrittenAsTheUserWritesThem) {
    const String text = fileTimeText(fileTimeNow());
    EXPECT_EQ(text.Freq(':'), 1) << text << " has no seconds";
    // The empty name selects the locale of the user's environment; a decimal comma is taken as the
    // sign of a German one.
    const bool isGerman = std::use_facet<std::numpunct<char>>(std::locale("")).decimal_point() == ',';
    const std::string pattern = isGerman ? "dd.MM.y" : "y-MM-dd";
    // Either pattern gives ten characters for a year of four digits, so the first ten hold the
    // date.
    EXPECT_EQ(text.substr(0, 10), formatDateTime(DateTime::localNow(), pattern));
}
