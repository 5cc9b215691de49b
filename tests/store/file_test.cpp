/*
 * Saves session trees, opens them again and compares the bytes on both sides. The first test pins
 * the format down with literal bytes, and many others then take a save into memory as the expected
 * content. Tests on OpenFile start from a filled tree whose file stays open, so long values are
 * still fetched from that file later, even while it is being replaced, cut or read by several
 * threads. After a refused or failed call, the tests look at the tree, the file or the folder to
 * see that nothing was lost.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <signal.h>
#include <sys/resource.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <thread>
#include <vector>

#include "platform/file.h"
#include "store/files.h"
#include "support/temporary_folder.h"

namespace {

using namespace std::string_literals;
namespace fs = std::filesystem;

constexpr uint16_t VID_NAME = 1002, VID_SCALE = 1005, VID_DATA = 1063, VID_DATA_SIZE = 1066, VID_NOTES = 4000;
constexpr uint16_t TID_CHANNEL = 100, TID_FILTER = 20'000;

// The factor 7 is odd, so the 256 bytes of a block are all different, and the second term shifts
// the pattern for the next block. Byte 0 is 0 and byte 256 is 1, so a piece read 256 bytes off is
// noticed.
std::string counted(size_t length) {
    std::string content(length, '\0');
    for (size_t at = 0; at < length; ++at) content[at] = static_cast<char>(at * 7 + at / 256);
    return content;
}

void setData(VM5_ItemHandle item, const std::string& data) {
    const VM5_FileParams source = inMemory(data);
    ASSERT_EQ(VM5_insertData(item, &source, 0), 0u);
}

std::string text(VM5_ItemHandle item, uint16_t vid) {
    std::string read(VM5_getUtf8(item, vid, nullptr, 0), '\0');
    VM5_getUtf8(item, vid, read.data(), static_cast<uint32_t>(read.size()));
    if (!read.empty()) read.pop_back();
    return read;
}

std::string data(VM5_ItemHandle item) {
    std::string read(VM5_getValueSize(item, VID_DATA), '\0');
    return VM5_getValue(item, VID_DATA, read.data(), static_cast<uint32_t>(read.size())) ? read : "";
}

/// Fills three levels with several kinds of values. Some are long enough to stay in a file.
void fill(VM5_SessionHandle session) {
    VM5_ItemHandle root = VM5_getRoot(session);
    VM5_setUtf8(root, VID_NAME, "A setup with a name");
    for (const char* name : {"Oil", "Water temperature behind the radiator"}) {
        VM5_ItemHandle channel = append(root, TID_CHANNEL);
        VM5_setUtf8(channel, VID_NAME, name);
        // The first byte of counted() is 0 and would end the text at once, so the text begins one
        // byte later. No other zero comes up within 300 bytes, which leaves 299 bytes and "end".
        VM5_setUtf8(channel, VID_NOTES, counted(300).append("end").c_str() + 1);
        const double scale = 0.5;
        VM5_setValue(channel, VID_SCALE, &scale, sizeof scale);
        setData(append(channel, TID_FILTER), counted(9000));
    }
    VM5_appendItems(root, 1, 0);
}

/// A session that has the filled tree's file open. Long values stay in the file.
class OpenFile : public testing::Test {
  protected:
    // The members are made before this body runs, so folder and path exist when the file is
    // written. The session that wrote it is gone at the end of the body.
    OpenFile() {
        TestSession made;
        fill(made);
        EXPECT_EQ(save(made, named(path)), 0u);
        EXPECT_EQ(open(session, named(path, VM5_FILE_KEEP_OPEN)), 0u);
        EXPECT_TRUE(VM5_isStreamed(session));
    }

    VM5_ItemHandle channel(uint32_t index) const { return VM5_getItem(session.root(), TID_CHANNEL, index); }
    VM5_ItemHandle filter(uint32_t index) const { return VM5_getItem(channel(index), TID_FILTER, 0); }
    std::ptrdiff_t filesInFolder() const { return std::distance(fs::directory_iterator(folder.path), {}); }

    const TemporaryFolder folder;
    const std::string path = folder.path / "setup";
    const TestSession session;
};

/// Returns the body of an item: the content's length, then the content.
std::string body(const std::string& content) {
    const auto length = static_cast<uint32_t>(content.size());
    std::string all;
    for (int shift = 0; shift < 32; shift += 8) all += static_cast<char>(length >> shift);
    return all + content;
}

} // namespace

TEST(Files, HoldTheTreeAsTheFormatTells) {
    TestSession session;
    // An empty session is a header of 19 bytes, the length 2 and a body of two zero bytes. The
    // literals need the suffix s, as they would otherwise end at the first zero.
    EXPECT_EQ(saved(session), "VELMORA v1.00 file\x1A\x02\0\0\0\0\0"s);
    EXPECT_EQ(saved(session, nullptr, VM5_FILE_BODY_ONLY), "\x02\0\0\0\0\0"s);

    VM5_ItemHandle item = append(session.root(), 0x0102);
    VM5_setUtf8(item, 1002, "ab");
    VM5_setUtf8(item, 1135, "c");
    VM5_setValue(item, 1019, "\x34\x12", 2);
    // Behind each VID comes its value. The texts carry a length, in one byte for 1002 and in two
    // for 1135, which counts the characters, a zero and a 3, so "ab" has length 4. The value of
    // 1019 has a fixed size and no length. Two zero bytes end the list.
    const std::string child = body(
        "\xEA\x03\x04"
        "ab\0\3"
        "\x6F\x04\x03\0"
        "c\0\3"
        "\xFB\x03\x34\x12"
        "\0\0"s);
    EXPECT_EQ(saved(session, item, VM5_FILE_BODY_ONLY), child);
    // A group is listed like a value, with its TID and the number of its items. The bodies of the
    // items follow after the zeros that end the list.
    EXPECT_EQ(saved(session, nullptr, VM5_FILE_BODY_ONLY), body("\x02\x01\x01\0\0\0"s + child));
}

TEST(Files, AreReadBackFromNamesDescriptorsAndMemory) {
    const TemporaryFolder folder;
    const std::string path = folder.path / "Fahrwerk \xC3\xA4";
    const std::u16string wide = fs::path(path).u16string();
    TestSession session;
    fill(session);
    const std::string file = saved(session);

    const VM5_FileParams utf16{VM5_FILE_NAME_UTF16, 0, wide.c_str(), nullptr, nullptr};
    ASSERT_EQ(save(session, utf16), 0u);
    EXPECT_EQ(contentOf(path), file);
    // The file of a descriptor may have been longer before.
    const int descriptor = ::open(path.c_str(), O_RDWR);
    // The saved tree is far shorter than 100,000 bytes, so saving has to cut the file off, or old
    // bytes would remain behind it.
    ASSERT_EQ(ftruncate(descriptor, 100'000), 0);
    const VM5_FileParams described{VM5_FILE_DESCRIPTOR, 0, reinterpret_cast<void*>(intptr_t(descriptor)),
                                   nullptr, nullptr};
    ASSERT_EQ(save(session, described), 0u);
    EXPECT_EQ(contentOf(path), file);

    for (const VM5_FileParams& source : {named(path), utf16, inMemory(file), described}) {
        for (const uint32_t keepsOpen : {0, int(VM5_FILE_KEEP_OPEN)}) {
            SCOPED_TRACE(source.flags | keepsOpen);
            TestSession read;
            VM5_FileParams parameters = source;
            parameters.flags |= keepsOpen;
            // The session takes the descriptor over and closes it, so each round hands over a
            // duplicate. Duplicates share one file position, so the session cannot count on
            // finding it at the start.
            if (source.flags == VM5_FILE_DESCRIPTOR)
                parameters.source = reinterpret_cast<void*>(intptr_t(dup(descriptor)));
            ASSERT_EQ(open(read, parameters), 0u);
            EXPECT_EQ(VM5_isStreamed(read), keepsOpen != 0);
            EXPECT_EQ(VM5_moveToRam(read), 0u);
            EXPECT_FALSE(VM5_isStreamed(read));
            EXPECT_EQ(saved(read), file);
            VM5_FileParams body = inMemory(file, VM5_FILE_BODY_ONLY);
            body.source = file.data() + 19;
            body.size -= 19;
            ASSERT_EQ(open(read, body), 0u);
            EXPECT_EQ(saved(read), file);
        }
    }
    // A session closes a descriptor when it has read all, but not after saving.
    EXPECT_EQ(::close(descriptor), 0);
}

TEST(Files, RecogniseTheirKind) {
    // Upper and lower case make no difference in the header, but its last byte does: 1B instead of
    // 1A gives another type, and a header that stops before that byte has an error of its own.
    const struct {
        std::string start;
        uint16_t type;
        uint32_t error;
    } cases[] = {{"VELMORA v1.00 file\x1A\x02\0\0\0\0\0"s, 0, 0},
                 {"velmorA V1.00 FiLe\x1A\x02\0\0\0\0\0"s, 0, 0},
                 {"VELMORA v1.00 file\x1B\x02\0\0\0\0\0"s, 20, 2},
                 {"VELMORA v1.00 encx\x1A\0\0\0\0\0\0\0\0"s, 21, 23},
                 {"HN36 V1.00 DISPLAY ", 5, 2},
                 {"HN36 V1.01 DISPLAY ", 5, 2},
                 {"QUOR INI FILE, more", 7, 2},
                 {"JW99 V1.00 FILE\x1A...", 10, 2},
                 {"VELMORA v1.00 file", 0, 1}};
    for (const auto& [start, type, error] : cases) {
        TestSession session;
        EXPECT_EQ(open(session, inMemory(start)), error) << start;
        EXPECT_EQ(VM5_fileType(session), type) << start;
    }
}

/// Returns how many read calls this process has made.
static long readCalls() {
    // Linux lists counters of the process here as names and numbers. When the loop stops at syscr,
    // its number is in calls.
    std::ifstream counts("/proc/self/io");
    long calls = 0;
    for (std::string name; counts >> name >> calls;)
        if (name == "syscr:") break;
    return calls;
}

TEST(Files, AreReadInFewCallsAsEachMayTakeLong) {
    const TemporaryFolder folder;
    const std::string path = folder.path / "setup";
    TestSession made;
    for (int number = 0; number < 200; ++number)
        VM5_setUtf8(append(made.root(), TID_CHANNEL), VID_NOTES, std::string(10'000, 'a').c_str());
    ASSERT_EQ(save(made, named(path)), 0u);
    TestSession session;
    const long before = readCalls();
    ASSERT_EQ(open(session, named(path)), 0u);
    // The limit leaves room for the reads of the counter file, which count too.
    EXPECT_LT(readCalls() - before, 10);
    EXPECT_EQ(text(VM5_getItem(session.root(), TID_CHANNEL, 199), VID_NOTES).size(), 10'000u);
}

TEST_F(OpenFile, WhatIsRefusedLeavesTreeAndFileAlone) {
    // Saving reads the long values from the open file, so each later comparison with this tree
    // also shows that the file is still readable.
    const std::string tree = saved(session);
    const std::string missing = folder.path / "missing" / "file";
    const std::string noFile = folder.path, strange(100, '?');
    VM5_FileParams withItem = named(path);
    withItem.item = session.root();
    for (const auto& [source, error] :
         std::vector<std::pair<VM5_FileParams, uint32_t>>{{named(missing), VM5_ERROR_FILE_NOT_FOUND},
                                                          {named(noFile), VM5_ERROR_FILE_ACCESS},
                                                          {inMemory(strange), VM5_ERROR_UNKNOWN_FILE_TYPE},
                                                          {named(path, 64), VM5_ERROR_INVALID_PARAMETER},
                                                          {withItem, VM5_ERROR_INVALID_PARAMETER},
                                                          {{}, VM5_ERROR_INVALID_PARAMETER}}) {
        EXPECT_EQ(open(session, source), error);
        EXPECT_EQ(session.error(), error);
        EXPECT_EQ(saved(session), tree);
    }
    EXPECT_EQ(save(session, named(missing)), VM5_ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(save(session, {}), VM5_ERROR_INVALID_PARAMETER);
    EXPECT_EQ(save(session, named(path, 64)), VM5_ERROR_INVALID_PARAMETER);
    EXPECT_EQ(save(session, inMemory(std::string(tree.size() - 1, 0))), VM5_ERROR_FILE_ACCESS);

    EXPECT_EQ(contentOf(path), tree);
    EXPECT_EQ(filesInFolder(), 1);
}

TEST(Files, LockedByOthersAreLeftAlone) {
    const TemporaryFolder folder;
    const std::string path = folder.path / "setup";
    std::ofstream(path) << "kept";
    const platform::File locked(path, platform::FileMode::Read);
    TestSession session;
    EXPECT_EQ(open(session, named(path)), VM5_ERROR_FILE_IN_USE);
    EXPECT_EQ(save(session, named(path)), VM5_ERROR_FILE_IN_USE);
    EXPECT_EQ(contentOf(path), "kept");
}

TEST(Files, DamagedOnesOpenOrFailWithACode) {
    TestSession made;
    fill(made);
    setData(VM5_getItem(VM5_getItem(made.root(), TID_CHANNEL, 0), TID_FILTER, 0), counted(20));
    setData(VM5_getItem(VM5_getItem(made.root(), TID_CHANNEL, 1), TID_FILTER, 0), counted(20));
    const std::string whole = saved(made);
    const auto tryToOpen = [](const std::string& file) {
        // The copy on the heap has the exact length, so that the address sanitizer notices reading beyond its
        // end.
        const std::vector<char> bytes(file.begin(), file.end());
        const VM5_FileParams source{VM5_FILE_MEMORY, bytes.size(), bytes.data(), nullptr, nullptr};
        TestSession session;
        const uint32_t error = VM5_open(session, &source);
        // A damaged file may still open, but then its tree has to be complete enough to be saved
        // again. A fatal assertion isn't possible here, as the lambda returns a value.
        EXPECT_TRUE(error != 0 || !saved(session).empty());
        return error;
    };
    for (size_t length = 0; length < whole.size(); ++length)
        ASSERT_EQ(tryToOpen(whole.substr(0, length)), VM5_ERROR_FILE_ACCESS) << length;
    for (size_t at = 0; at < whole.size(); ++at) {
        // These flip the lowest bit, the highest bit and all bits. A length byte of 04 becomes 05,
        // 84 or FB, so sizes are tried that are slightly and far too large.
        for (const int change : {0x01, 0x80, 0xFF}) {
            std::string changed = whole;
            changed[at] = static_cast<char>(changed[at] ^ change);
            const uint32_t error = tryToOpen(changed);
            ASSERT_TRUE(error <= VM5_ERROR_UNKNOWN_FILE_TYPE || at < 19) << at;
        }
    }
}

TEST(Files, HoldAThousandLevelsAtMost) {
    TestSession session;
    VM5_ItemHandle item = session.root();
    for (int level = 2; level <= 1000; ++level) item = append(item, TID_CHANNEL);
    const std::string deepest = saved(session);
    TestSession read;
    EXPECT_EQ(open(read, inMemory(deepest)), 0u);
    append(item, TID_CHANNEL);
    // One more level takes ten bytes, so with twice the size the buffer isn't what makes this
    // fail.
    EXPECT_EQ(save(session, inMemory(std::string(2 * deepest.size(), 0))), VM5_ERROR_FILE_ACCESS);

    // Saving refuses such a tree, so its bytes are put together from the inside out. A thousand
    // bodies around the innermost one make 1001 levels.
    std::string deeper = body("\0\0"s);
    for (int level = 0; level < 1000; ++level) deeper = body("\x64\0\1\0\0\0"s + deeper);
    EXPECT_EQ(open(read, inMemory(deeper, VM5_FILE_BODY_ONLY)), VM5_ERROR_FILE_ACCESS);
}

TEST(Files, GiveDataTheirRightSize) {
    const std::string content = counted(20);
    // This is the number 3, while the data have 20 bytes. Saving has to write the real size, as a
    // reader that believed the 3 would take the remaining data for further values.
    const uint8_t wrong[] = {3, 0, 0, 0};
    for (const bool hasSize : {false, true}) {
        TestSession session;
        VM5_setValue(session.root(), VID_DATA, content.data(), 20);
        if (hasSize) VM5_setValue(session.root(), VID_DATA_SIZE, wrong, sizeof wrong);
        VM5_setUtf8(session.root(), VID_NAME, "after");
        const std::string file = saved(session);
        TestSession read;
        ASSERT_EQ(open(read, inMemory(file)), 0u);
        EXPECT_EQ(data(read.root()), content);
        EXPECT_EQ(text(read.root(), VID_NAME), "after");
        EXPECT_EQ(saved(read), file);
    }
    // Without VID_DATA_SIZE, VID_DATA has no bytes.
    TestSession read;
    // 27 04 is VID_DATA, and nothing follows for it. EA 03 is VID_NAME with length 1 and one zero
    // byte, and the last two zeros end the list. The name is found only if no bytes were skipped
    // for the data.
    ASSERT_EQ(open(read, inMemory(body("\x27\x04\xEA\x03\1\0\0\0"s), VM5_FILE_BODY_ONLY)), 0u);
    EXPECT_EQ(VM5_getValueSize(read.root(), VID_NAME), 1u);
}

TEST(Files, TakeInWhatValuesReferTo) {
    const TemporaryFolder folder;
    const std::string outside = folder.path / "log", path = folder.path / "setup";
    std::ofstream(outside, std::ios::binary) << counted(10'000);
    TestSession session;
    VM5_FileParams source = named(outside);
    source.size = 9000;
    ASSERT_EQ(VM5_insertData(session.root(), &source, 500), 0u);
    ASSERT_EQ(save(session, named(path)), 0u);
    TestSession read;
    ASSERT_EQ(open(read, named(path)), 0u);
    EXPECT_EQ(data(read.root()), counted(10'000).substr(500, 9000));

    const std::string before = contentOf(path);
    // The session still refers to the outside file after the first save. With 600 bytes left, the
    // range from 500 up to 9500 can no longer be read.
    fs::resize_file(outside, 600);
    EXPECT_EQ(save(session, named(path)), VM5_ERROR_FILE_ACCESS);
    fs::remove(outside);
    EXPECT_EQ(save(session, named(path)), VM5_ERROR_FILE_NOT_FOUND);
    EXPECT_EQ(contentOf(path), before);
}

TEST_F(OpenFile, SavedOverItselfGoesOnWithTheNewFile) {
    const std::string other = folder.path / "other";
    fs::create_symlink(path, other);
    const VM5_ValueHandle value = VM5_valueHandle(filter(1), VID_DATA);
    VM5_StreamHandle stream = VM5_createStream(session);
    // In the new file, all later values lie elsewhere, and the detached item is missing.
    VM5_setUtf8(session.root(), VID_NAME, "A longer name than before");
    VM5_ItemHandle detached = channel(0);
    ASSERT_EQ(VM5_detachItem(detached), 0u);
    ASSERT_EQ(save(session, named(other)), 0u);
    EXPECT_TRUE(fs::is_symlink(other));
    EXPECT_EQ(filesInFolder(), 2);

    EXPECT_TRUE(VM5_isStreamed(session));
    EXPECT_EQ(VM5_getValuePtr(VM5_getItem(channel(0), TID_FILTER, 0), VID_DATA), nullptr);
    EXPECT_EQ(session.error(), VM5_ERROR_ITEM_STREAMED);
    std::string piece(100, '\0');
    EXPECT_EQ(VM5_readStream(stream, value, 8000, piece.data(), 100), 0u);
    EXPECT_EQ(piece, counted(9000).substr(8000, 100));
    VM5_destroyStream(stream);

    ASSERT_EQ(VM5_restoreItem(detached), 0u);
    // The new file has no bytes for this item, so its data had to be kept from the old one.
    EXPECT_EQ(data(VM5_getItem(detached, TID_FILTER, 0)), counted(9000));
    ASSERT_EQ(VM5_moveToRam(session), 0u);
    EXPECT_EQ(text(channel(0), VID_NAME), "Water temperature behind the radiator");
}

TEST_F(OpenFile, OneItemSavedOverItKeepsTheWholeTree) {
    const std::string tree = saved(session), item = saved(session, channel(1));
    VM5_FileParams target = named(path);
    // The file then holds less than the session, so the values of the other items can no longer
    // come from it.
    target.item = channel(1);
    ASSERT_EQ(save(session, target), 0u);
    EXPECT_EQ(contentOf(path), item);
    EXPECT_EQ(saved(session), tree);
}

TEST_F(OpenFile, ADescriptorOfItMayBeWritten) {
    const std::string tree = saved(session);
    // The new name is 18 bytes longer than the one before, and a descriptor is written in place.
    // Values written 18 bytes further on would cover bytes not read yet, if they weren't fetched
    // first.
    VM5_setUtf8(session.root(), VID_NAME, "Longer, so that all values move along");
    const std::string changed = saved(session);
    const int descriptor = ::open(path.c_str(), O_RDWR);
    const VM5_FileParams target{VM5_FILE_DESCRIPTOR, 0, reinterpret_cast<void*>(intptr_t(descriptor)),
                                nullptr, nullptr};
    EXPECT_EQ(save(session, target), 0u);
    EXPECT_EQ(contentOf(path), changed);
    EXPECT_EQ(saved(session), changed);
    ::close(descriptor);
}

TEST_F(OpenFile, SavedElsewhereItStillReadsTheOldFile) {
    const std::string tree = saved(session), copy = folder.path / "copy";
    ASSERT_EQ(save(session, named(copy)), 0u);
    EXPECT_EQ(contentOf(copy), tree);
    fs::remove(copy);
    EXPECT_TRUE(VM5_isStreamed(session));
    EXPECT_EQ(saved(session), tree);
}

TEST_F(OpenFile, ValuesThatCannotBeReadStayInIt) {
    // The last ten bytes belong to the second filter, so the data of the first stay readable.
    fs::resize_file(path, fs::file_size(path) - 10);
    EXPECT_EQ(VM5_moveToRam(session), VM5_ERROR_FILE_ACCESS);
    EXPECT_TRUE(VM5_isStreamed(session));
    EXPECT_EQ(data(filter(0)), counted(9000));
    EXPECT_EQ(data(filter(1)), "");
    const std::string before = contentOf(path);
    EXPECT_EQ(save(session, named(path)), VM5_ERROR_FILE_ACCESS);
    EXPECT_EQ(contentOf(path), before);
}

TEST_F(OpenFile, ASaveWithoutSpaceLeavesTheOldFile) {
    const std::string before = contentOf(path);
    setData(append(session.root(), TID_FILTER), counted(200'000));
    // Writing beyond the size limit raises this signal, which ends the process by default.
    // Ignored, it lets the write fail with an error that the save can report. So it is ignored
    // before the limit is set and put back after the limit is.
    const auto earlierHandler = signal(SIGXFSZ, SIG_IGN);
    rlimit earlier;
    getrlimit(RLIMIT_FSIZE, &earlier);
    // The hard limit stays as it was, as a process without privileges could not raise the limits
    // again after lowering it.
    const rlimit small{100'000, earlier.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_EQ(save(session, named(path)), VM5_ERROR_FILE_ACCESS);
    setrlimit(RLIMIT_FSIZE, &earlier);
    signal(SIGXFSZ, earlierHandler);
    EXPECT_EQ(contentOf(path), before);
    EXPECT_EQ(filesInFolder(), 1);
    EXPECT_EQ(save(session, named(path)), 0u);
    EXPECT_EQ(contentOf(path), saved(session));
}

TEST_F(OpenFile, IsReadByManyThreadsInPieces) {
    std::vector<std::thread> threads;
    for (uint32_t reader = 0; reader < 4; ++reader) {
        // The stream and the handle are made here, before the thread starts, and each thread has a
        // stream of its own. Two threads share each of the two values.
        threads.emplace_back(
            [stream = VM5_createStream(session), value = VM5_valueHandle(filter(reader % 2), VID_DATA)] {
                std::string read(9000, '\0');
                for (uint32_t at = 0; at < 9000; at += 100)
                    EXPECT_EQ(VM5_readStream(stream, value, at, read.data() + at, 100), 0u);
                EXPECT_EQ(read, counted(9000));
            });
    }
    for (std::thread& thread : threads) thread.join();
    VM5_StreamHandle stream = VM5_createStream(session);
    const VM5_ValueHandle value = VM5_valueHandle(filter(0), VID_DATA);
    // Reading nothing at the very end is allowed, but 8999 + 2 is 9001, one more than the value
    // has.
    EXPECT_EQ(VM5_readStream(stream, value, 9000, nullptr, 0), 0u);
    EXPECT_EQ(VM5_readStream(stream, value, 8999, nullptr, 2), VM5_ERROR_INVALID_COUNT);
    EXPECT_EQ(VM5_readStream(nullptr, value, 0, nullptr, 0), VM5_ERROR_REFERENCE_NOT_FOUND);
    VM5_moveToRam(session);
    EXPECT_EQ(VM5_createStream(session), nullptr);
}

TEST_F(OpenFile, WritingIntoAValueReadsTheRestOfIt) {
    const VM5_ValueHandle value = VM5_valueHandle(filter(0), VID_DATA);
    // 8997 + 4 is 9001, and a write doesn't lengthen a value of 9000 bytes.
    EXPECT_EQ(VM5_writeValue(session, value, 8997, "abcd", 4), VM5_ERROR_INSUFFICIENT_BUFFER);
    EXPECT_EQ(VM5_writeValue(session, value, 10, "abcd", 4), 0u);
    EXPECT_EQ(data(filter(0)), counted(9000).replace(10, 4, "abcd"));
}
