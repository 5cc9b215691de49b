/*
 * These tests run memory and file streams through one common interface of reading, writing,
 * seeking and cloning. They fix what happens at the edges: a refused seek or a short read, a size
 * limit, a closed file. Files that replace an older one keep the old content until a commit. The
 * file tests share a fixture with a folder of its own for each test, and the last test checks how
 * a byte order mark selects a code page.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cerrno>
#include <filesystem>
#include <functional>
#include <string>

#include "framework/base/paths.h"
#include "framework/serial/archive/archive_errors.h"
#include "framework/serial/archive/byte_order_mark.h"
#include "framework/serial/streams/memory_streams.h"
#include "framework/serial/streams/replacing_file_stream.h"
#include "support/thrown_message.h"

namespace fs = std::filesystem;
using namespace quor;
using namespace std::string_literals;

namespace {

// Gives each test an empty folder, removed with all its content afterwards. The file name has a
// space and characters outside ASCII, so each file test also checks the conversion of paths.
class Streams : public testing::Test {
  protected:
    Streams() {
        // mkdtemp writes the final name over the X characters, so it needs a string that it may
        // change.
        std::string pattern = (fs::temp_directory_path() / "streams_test.XXXXXX").string();
        folder = mkdtemp(pattern.data());
        path = String((folder / "Sätze 🏁").string());
    }
    ~Streams() override { fs::remove_all(folder); }

    // The stream is a temporary that closes at the end of the statement. An open file refuses a
    // second opening without ShareAll, so a stream kept longer would disturb the next one.
    void put(const std::string& bytes) const { FileStream(path, FileMode::Create).write(bytes); }
    std::string content() const { return FileStream(path, FileMode::Read).readRest(); }

    fs::path folder;
    String path;
};

constexpr auto fromStart = Stream::Origin::Start;
constexpr auto fromHere = Stream::Origin::Current;
constexpr auto fromEnd = Stream::Origin::End;

} // namespace

TEST_F(Streams, EveryMemoryFormSeeksWithinItsBytes) {
    char memory[8] = {};
    MemRefStream writable(memory, 8);
    ConstMemRefStream readOnly(memory, 8);
    DynamicMemStream bytes(std::vector<std::uint8_t>(8));
    StdStringStream text(std::string(8, '\0'));
    for (Stream* stream : {static_cast<Stream*>(&writable), static_cast<Stream*>(&readOnly),
                           static_cast<Stream*>(&bytes), static_cast<Stream*>(&text)}) {
        // The steps build on each other: a refused seek leaves the position for the next step.
        // From 8, three back gives 5; INT64_MAX from there would overflow and must be refused, as
        // must INT64_MIN from the end, which lies before the start.
        const struct {
            std::int64_t offset;
            Stream::Origin origin;
            bool moves;
            std::int64_t position;
        } steps[] = {{0, fromEnd, true, 8},   {1, fromEnd, false, 8},          {-1, fromStart, false, 8},
                     {-3, fromHere, true, 5}, {INT64_MAX, fromHere, false, 5}, {INT64_MIN, fromEnd, false, 5},
                     {2, fromStart, true, 2}};
        for (const auto& [offset, origin, moves, position] : steps) {
            EXPECT_EQ(stream->seek(offset, origin), moves) << offset;
            EXPECT_EQ(stream->tell(), position) << offset;
        }
        // From position 2 only 6 of the 8 bytes are left, so reading 7 fails, and the position
        // must not move.
        char buffer[7];
        EXPECT_THROW(stream->read(buffer, 7), EReadError);
        EXPECT_EQ(stream->tell(), 2);
        EXPECT_EQ(stream->clone()->tell(), 2);
    }
}

TEST_F(Streams, BorrowedMemoryKeepsItsSize) {
    // The array has nine bytes with its terminator. The stream gets only eight, so the terminator
    // survives for the string comparison below.
    char memory[] = "........";
    MemRefStream stream(memory, 8);
    stream.write("12345678"s);
    EXPECT_THROW(stream.write("9"s), EWriteError);
    stream.seek(0);
    // A clone of borrowed memory writes to the same memory, starting at the position of its
    // source.
    stream.clone()->write("ab"s);
    EXPECT_STREQ(memory, "ab345678");
    EXPECT_EQ(messageThrownBy<std::exception>([&] { ConstMemRefStream(memory, 8).write("x"s); }),
              "Failed to write to read-only stream");
}

TEST_F(Streams, OwnedBytesGrowUpToTheirLimit) {
    StdStringStream stream;
    stream.write("0123456789"s);
    stream.seek(0);
    // Writing in the middle overwrites four bytes and keeps the six behind them.
    stream.write("abcd"s);
    EXPECT_EQ(stream.data(), "abcd456789");
    // Owned bytes are copied, so what the clone writes does not show in the source.
    const auto copy = stream.clone();
    copy->write("!"s);
    // Taking the data leaves an empty stream at position 0, not one that points behind its end.
    EXPECT_EQ(stream.take(), "abcd456789");
    EXPECT_EQ(stream.size(), 0);
    EXPECT_EQ(stream.tell(), 0);

    DynamicMemStream limited;
    // This fills the stream exactly to its default limit of 16,777,215 bytes. One more byte is
    // refused, and the size stays as it was.
    limited.writeZeros(16'777'215);
    EXPECT_EQ(messageThrownBy<std::exception>([&] { limited.writeValue<char>(1); }),
              "Resize of buffer exceeds size limit");
    EXPECT_EQ(limited.size(), 16'777'215);
    // The number is a limit and not a first size: after the copy the stream holds 18,000,000
    // bytes. The source was made from more bytes than the default limit, and its clone must still
    // be complete.
    DynamicMemStream raised(20'000'000);
    raised.copyFrom(*DynamicMemStream(std::vector<std::uint8_t>(18'000'000)).clone(), 18'000'000);
    EXPECT_EQ(raised.size(), 18'000'000);
}

TEST_F(Streams, NumbersAreLittleEndian) {
    StdStringStream stream;
    stream.writeValue(std::uint16_t(0x0102));
    stream.writeU16BigEndian(0x0102);
    stream.writeValue(std::int32_t(-2));
    stream.writeValue(std::uint64_t(0x0102030405060708));
    EXPECT_EQ(stream.data(), "\2\1\1\2\xFE\xFF\xFF\xFF\x8\7\6\5\4\3\2\1"s);
    // Skips the two 16-bit numbers, which take four bytes.
    stream.seek(4);
    EXPECT_EQ(stream.readValue<std::int32_t>(), -2);
    EXPECT_EQ(stream.readValue<std::uint64_t>(), 0x0102030405060708u);
    EXPECT_EQ(stream.readSizedString(0), "");
    // A size far beyond the remaining bytes has to end as a plain end of stream, not as a failed
    // allocation.
    EXPECT_EQ(messageThrownBy<std::exception>([&] { stream.readSizedString(4'000'000'000); }),
              "Failed to read from stream: End of stream");
}

TEST_F(Streams, AFileReadsWhatWasWritten) {
    FileStream stream(path, FileMode::Read | FileMode::Create);
    stream.write("0123456789"s);
    // Goes to position 6, so only four of the ten bytes asked for are left.
    EXPECT_TRUE(stream.seek(-4, fromEnd));
    EXPECT_EQ(messageThrownBy<std::exception>([&] {
                  char buffer[10];
                  stream.read(buffer, 10);
              }),
              "Failed to read from stream: End of stream");
    EXPECT_FALSE(stream.seek(-1));
    // Cutting the file below the current position brings the position back to the new end.
    EXPECT_TRUE(stream.resize(3));
    EXPECT_EQ(stream.tell(), 3);
    stream.seek(0);
    EXPECT_EQ(stream.readRest(), "012");
    stream.close();
    EXPECT_FALSE(stream.isOpen());
    EXPECT_THROW(stream.write("x"s), EWriteError);
    // A closed stream can still be cloned, but the clone is closed as well.
    EXPECT_FALSE(stream.clone()->isOpen());
}

// The source was opened with Create, so a clone that used the same mode anew would empty the file.
// The clone has to see the seven bytes already written, begin at 0 and leave the source at 7.
TEST_F(Streams, CloningANewFileKeepsItsContent) {
    FileStream stream(path, FileMode::Read | FileMode::Create);
    stream.write("content"s);
    const auto clone = stream.clone();
    EXPECT_EQ(clone->tell(), 0);
    EXPECT_EQ(clone->readRest(), "content");
    EXPECT_EQ(stream.tell(), 7);
}

TEST_F(Streams, AFileThatCannotBeOpenedIsNamed) {
    try {
        FileStream(path, FileMode::Read);
        FAIL();
    } catch (const SystemException& error) {
        EXPECT_EQ(error.code(), ENOENT);
        // Only the beginning is compared, because the rest of the message is not fixed here.
        EXPECT_TRUE(error.message().StartsWith(String("Failed to open file '%0'").arg(path).text()));
    }
    put("x");
    // This stream stays open and was opened without ShareAll, so even a second reader is turned
    // away.
    const FileStream holder(path, FileMode::Read);
    EXPECT_THROW(FileStream(path, FileMode::Read), SystemException);
}

TEST_F(Streams, ATemporaryFileLeavesNothing) {
    {
        TempFileStream stream(path);
        stream.write("x"s);
        // ShareAll is needed because the temporary stream still has the file open. The byte must
        // be readable before that stream closes.
        EXPECT_EQ(FileStream(path, FileMode::Read | FileMode::ShareAll).readRest(), "x");
        EXPECT_EQ(messageThrownBy<std::exception>([&] { stream.clone(); }),
                  "Can't clone a temporary file stream");
    }
    EXPECT_TRUE(fs::is_empty(folder));
}

TEST_F(Streams, AReadOnlyFileIsNotReplaced) {
    put("old");
    // On POSIX a file can be replaced by renaming if its folder is writable, whatever the file's
    // own permissions say, so the stream has to look at the file itself.
    fs::permissions(toSystemPath(path), fs::perms::owner_read);
    EXPECT_EQ(messageThrownBy([&] { ReplacingFileStream{path}; }),
              "\"" + fileName(path) + "\" is read-only.");
}

TEST_F(Streams, AReplacedFileChangesOnlyByACommit) {
    put("old");
    {
        // The stream ends without a commit, so its text is dropped.
        ReplacingFileStream(path).write("lost"s);
    }
    {
        ReplacingFileStream stream(path);
        stream.write("closed"s);
        stream.close();
        EXPECT_THROW(stream.commit(), EWriteError);
    }
    {
        ReplacingFileStream stream(path);
        // A negative size makes the write fail. The stream must remember this, or the commit would
        // replace the file with incomplete content.
        EXPECT_THROW(stream.write("", -1), EWriteError);
        EXPECT_THROW(stream.commit(), EWriteError) << "after a failed write";
    }
    EXPECT_EQ(content(), "old");
    ReplacingFileStream stream(path);
    stream.write("new"s);
    EXPECT_EQ(content(), "old");
    stream.commit();
    EXPECT_EQ(content(), "new");
    // Only the replaced file may be left in the folder, with no helper file beside it.
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 1);
}

TEST_F(Streams, TheLongestByteOrderMarkCounts) {
    // Without a whole mark the result is 28591 and the position returns to 0, even after the first
    // two of the three bytes EF BB BF. FF FE begins two marks: followed by two zero bytes it is
    // the four-byte one, but followed by a zero and "<" it stays the two-byte one.
    const struct {
        std::string bytes;
        unsigned codePage;
        std::int64_t position;
    } cases[] = {{"", 28591, 0},
                 {"\xEF\xBB", 28591, 0},
                 {"<xml", 28591, 0},
                 {"\xEF\xBB\xBF<", 65001, 3},
                 {"\xFF\xFE<\0"s, 1200, 2},
                 {"\xFF\xFE\0<"s, 1200, 2},
                 {"\xFE\xFF\0<"s, 1201, 2},
                 {"\xFF\xFE\0\0"s, 12000, 4},
                 {"\0\0\xFE\xFF"s, 12001, 4}};
    for (const auto& [bytes, codePage, position] : cases) {
        StdStringStream stream(bytes);
        EXPECT_EQ(readByteOrderMark(stream), codePage) << testing::PrintToString(bytes);
        EXPECT_EQ(stream.tell(), position);
    }
    StdStringStream late("0123456789");
    // A mark can only stand at the start. Elsewhere the call throws and leaves the position alone.
    late.seek(5);
    EXPECT_THROW(readByteOrderMark(late), ArchiveException);
    EXPECT_EQ(late.tell(), 5);
}
