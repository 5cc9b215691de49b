/*
 * Checks the log from the format of a line down to the file on disk. Most tests install a sink of
 * their own and read what reaches it, among them one that throws on every line. The last test
 * drives the file sink directly, up to its size limit.
 */
#include "framework/base/log.h"

#include <filesystem>
#include <fstream>
#include <sstream>
#include <thread>

#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include "framework/base/exception.h"
#include "framework/log_lines.h"

using quor::String;
using quor::logging::FileLoggerPolicy;
using quor::logging::Level;
using quor::logging::Log;
using testing::EndsWith;

TEST(Log, WritesNumberedLinesWithTimeAndLevel) {
    LogLines log;
    Log::writeInfo("Delete ", String("°C"), ' ', std::string("x"), 5, ' ', 2.5);
    // A level without a name leaves the angle brackets empty, and the line still gets its number.
    Log::write(Level(0), "");
    Log::writeError("Host IO read error:");
    ASSERT_EQ(log.lines.size(), 3u);
    EXPECT_THAT(log.lines[0], testing::MatchesRegex("0000000 < [A-Z][a-z][a-z] [A-Z][a-z][a-z] [ 0-9][0-9] "
                                                    "[0-9][0-9]:[0-9][0-9]:[0-9][0-9] [0-9]+ - [0-9]+ > ~ "
                                                    "<Info> :Delete °C x5 2.5"));
    EXPECT_THAT(log.lines[1], EndsWith("> ~ <> :"));
    EXPECT_THAT(log.lines[2], testing::StartsWith("0000002 < "));
    EXPECT_EQ(log.flushes, 2);
}

TEST(Log, KeepsLinesWholeWhenManyThreadsWrite) {
    LogLines log;
    std::vector<std::thread> threads;
    for (int thread = 0; thread < 4; ++thread)
        threads.emplace_back([] {
            for (int line = 0; line < 500; ++line) Log::writeInfo("line ", "end");
        });
    for (std::thread& thread : threads) thread.join();
    ASSERT_EQ(log.lines.size(), 2000u);
    for (size_t line = 0; line < log.lines.size(); ++line) {
        // stoul reads the number at the start of the line. It equals the position only if
        // numbering and writing happen as one step across threads.
        EXPECT_EQ(std::stoul(log.lines[line]), line);
        EXPECT_THAT(log.lines[line], EndsWith("<Info> :line end"));
    }
}

TEST(Log, OutlivesASinkThatFailsAndLogs) {
    struct FailingSink : quor::logging::LoggerPolicy {
        explicit FailingSink(std::vector<std::string>& lines) : lines(lines) {}
        void writeLine(const std::string& line) override {
            lines.push_back(line);
            // Making this exception logs again, into the same failing sink. The log has to break
            // that circle and also keep the failure from the caller.
            throw quor::Exception("No space left");
        }
        void flush() override {}
        std::vector<std::string>& lines;
    };
    std::vector<std::string> lines;
    Log::install(std::make_unique<FailingSink>(lines));
    EXPECT_THROW(throw quor::InternalException("first"), quor::InternalException);
    Log::writeInfo("second");
    Log::install(nullptr);
    // Each message is followed by one report of the failure; the failure of that report is not
    // logged again.
    EXPECT_THAT(lines, testing::ElementsAre(EndsWith(":quor::Exception: first"), EndsWith("No space left"),
                                            EndsWith("<Info> :second"), EndsWith("No space left")));
}

TEST(Log, FillsItsFileUpToTheLimit) {
    // The process id keeps parallel runs apart, and the é checks that a name beyond ASCII reaches
    // the file system intact.
    const auto path =
        std::filesystem::temp_directory_path() / ("log_test_" + std::to_string(getpid()) + "_é.log");
    // Reads the file anew through a second handle, in binary so that the line ends stay visible,
    // while the sink still has it open.
    const auto content = [&] {
        std::ostringstream text;
        text << std::ifstream(path, std::ios::binary).rdbuf();
        return text.str();
    };
    {
        FileLoggerPolicy file{String(path.string())};
        file.writeLine("0123456789");
        EXPECT_EQ(content(), "0123456789\r\n") << "a crash would lose the line";
        // The first line took 12 bytes with its line end. This one adds byteLimit - 15 + 2, so the
        // file ends one byte short of the limit.
        file.writeLine(std::string(FileLoggerPolicy::byteLimit - 12 - 3, 'x'));
        // The limit is checked before writing, so this line still goes in whole, with 17 + 2 = 19
        // bytes. The next finds the limit passed.
        file.writeLine("crosses the limit");
        file.writeLine("is dropped");
    }
    EXPECT_EQ(content().size(), FileLoggerPolicy::byteLimit - 1 + 19);
    EXPECT_THAT(content(), EndsWith("x\r\ncrosses the limit\r\n"));
    std::filesystem::remove(path);
    // A file that can't be opened is reported by the constructor, not by the first line.
    EXPECT_THROW(FileLoggerPolicy("/nowhere/at/all.log"), std::runtime_error);
}
