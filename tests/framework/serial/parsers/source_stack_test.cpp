/*
 * These tests check how parsers hold their input: texts and files are collected in a set, a stack
 * reads through them and into includes, and a reader takes tokens off the stack. Positions are
 * found again from a piece of stored text, so a location needs a view into text that the set
 * holds. The last tests cover reporting, where errors become exceptions, and rewinding a JSON
 * reader.
 */
#include "framework/serial/parsers/source_stack.h"

#include <fstream>

#include <gtest/gtest.h>

#include "framework/serial/json/json_reader.h"
#include "framework/serial/parsers/parser_errors.h"
#include "support/temporary_folder.h"

using namespace quor::parsers;

TEST(ParserSources, TellLinesAndColumns) {
    SourceFiles files;
    const std::string_view text = files.addText("a\nbc").text();
    files.addText("other", "named");
    const struct {
        size_t offset;
        int line, column;
    } cases[] = {{0, 1, 1}, {1, 1, 2}, {2, 2, 1}, {3, 2, 2}, {4, 2, 3}};
    for (const auto& [offset, line, column] : cases)
        EXPECT_EQ(files.location(text.substr(offset)),
                  (Location{"source0", line, column, std::int64_t(offset), std::int64_t(4 - offset)}));
    // A literal with its own storage lies in none of the texts, so it has no place.
    EXPECT_FALSE(files.location("elsewhere").isKnown());
    EXPECT_EQ(files.findByName("named")->text(), "other");
}

TEST(ParserSources, ReadFilesInEveryEncoding) {
    const TemporaryFolder folder;
    // The first text holds zero bytes and so needs its length of 8. Its units D83D and DE00 are
    // one surrogate pair and become a single four-byte UTF-8 character. The lone E9 of the last
    // case is not valid UTF-8 and is read as a single-byte character.
    const std::pair<std::string, std::string> cases[] = {
        {std::string("\xFF\xFE\x41\0\x3D\xD8\0\xDE", 8), "A\xF0\x9F\x98\x80"},
        {"\xEF\xBB\xBF\xC3\xA9", "\xC3\xA9"},
        {"\xC3\xA9", "\xC3\xA9"},
        {"caf\xE9", "caf\xC3\xA9"},
    };
    SourceFiles files;
    int number = 0;
    for (const auto& [bytes, text] : cases) {
        const std::string path = folder.path / std::to_string(number++);
        std::ofstream(path, std::ios::binary) << bytes;
        const auto opened = files.open(path);
        ASSERT_TRUE(opened.file);
        EXPECT_EQ(opened.file->text(), text);
        // Opening a path again hands out the same file object, not a second copy.
        EXPECT_EQ(files.open(path).file, opened.file);
    }
    EXPECT_EQ(files.open(folder.path / "missing").error, Code::OpenFailed);
}

TEST(ParserSources, GoOnAfterAnIncludedFile) {
    const TemporaryFolder folder;
    std::filesystem::create_directories(folder.path / "a");
    std::ofstream(folder.path / "x.txt") << "inner";
    // Includes are resolved from the folder of the including file, so "..\\x.txt" leads from
    // a/main.txt to x.txt, with the backslash taken as a separator.
    SourceStack source("outer", folder.path / "a/main.txt");
    source.skip(3);
    EXPECT_FALSE(source.isIncluded("..\\x.txt"));
    EXPECT_EQ(source.include("..\\x.txt"), Code::None);
    EXPECT_EQ(source.rest(), "inner");
    EXPECT_TRUE(source.leave());
    // A file counts as included even after it was left, and however its separators are written.
    EXPECT_TRUE(source.isIncluded("../x.txt"));
    EXPECT_EQ(source.rest(), "er");
    EXPECT_FALSE(source.leave());
    EXPECT_EQ(source.include("none.txt"), Code::OpenFailed);
    source.abandon();
    EXPECT_TRUE(source.rest().empty());
}

TEST(ParserMessages, NameTheirPlaceAndKind) {
    ThrowingReporter reporter;
    // A warning must not throw; an exception here would end the test.
    reporter.report({Code::Warning, {}, "passes"});
    try {
        reporter.report({Code::UnexpectedSymbol, {"a.json", 3, 7}, "x"});
        FAIL();
    } catch (const ErrorException& error) {
        EXPECT_EQ(error.message(), "a.json (3,7): Unexpected Symbol: x");
        EXPECT_EQ(error.details().code, Code::UnexpectedSymbol);
    }
    EXPECT_EQ(codeName(Code(2999)), "Error");
}

TEST(JsonReaders, ComeBackToAPlace) {
    SourceStack source("{skip: [1, {a: 2}], id: seven, rest: -3}");
    JsonReader reader(source);
    reader.requireObject();
    const auto start = reader.savePosition();
    // Asking for a certain key must leave another key unread, or the loop could not go on to take
    // and skip it.
    while (!reader.key("id")) {
        ASSERT_TRUE(reader.key());
        ASSERT_TRUE(reader.skipValue());
    }
    reader.requireText();
    EXPECT_EQ(reader.last().text, "seven");
    reader.restorePosition(start);
    EXPECT_TRUE(reader.key("skip"));
    // The value of "skip" is an array, which is no text.
    EXPECT_THROW(reader.requireText(), ReporterError);
}

TEST(ParserSources, BeginWithTheFirstOfSharedTexts) {
    const auto files = std::make_shared<SourceFiles>();
    EXPECT_EQ(SourceStack(files).rest(), "");
    files->addText("one");
    files->addText("two");
    EXPECT_EQ(SourceStack(files).rest(), "one");
}
