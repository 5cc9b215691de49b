/*
 * Checks how values are stored, read, converted, compared and copied. `stored` shows the raw bytes
 * with the length in front, while `utf8` and `utf16` show what a reader gets, so a test can set a
 * value one way and check it in the other form. The later tests cover values that are not in
 * memory: data that refer to another file, and values left in the session's own file, which
 * `leaveInFile` sets up without saving and opening a tree. Calls that fail are followed by a check
 * that nothing was half done.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdio>
#include <string>
#include <vector>

#include "store/session.h"
#include "store/tree_session.h"

namespace {

using namespace std::string_literals;

constexpr uint16_t VID_NAME = 1002, VID_LONG_TEXT = 1135;

// Returns the value's bytes including its length prefix, and "none" if the item lacks it. For
// example, "abc" set with length 0 gives `\4abc\0`.
std::string stored(VM5_ItemHandle item, uint16_t vid) {
    VM5_ValueHandle value = VM5_valueHandle(item, vid);
    if (!value) return "none";
    std::string bytes(static_cast<Velmora5::Value*>(value)->storedLength(), '?');
    VM5_readValue(VM5_getItemSession(item), value, 0, bytes.data(), static_cast<uint32_t>(bytes.size()));
    return bytes;
}

// The first call, without a buffer, asks for the size, the second fills it. The size includes the
// final zero, so the expected texts end in `\0` too.
std::string utf8(VM5_ItemHandle item, uint16_t vid) {
    std::string text(VM5_getUtf8(item, vid, nullptr, 0), '?');
    VM5_getUtf8(item, vid, text.data(), static_cast<uint32_t>(text.size()));
    return text;
}

std::u16string utf16(VM5_ItemHandle item, uint16_t vid) {
    // Here the size counts 16-bit units, not bytes.
    std::u16string text(VM5_getUtf16(item, vid, nullptr, 0), u'?');
    VM5_getUtf16(item, vid, text.data(), static_cast<uint32_t>(text.size()));
    return text;
}

/// A file that is deleted after the test.
class TestFile {
  public:
    explicit TestFile(const std::string& content) {
        // `mkstemp` replaces the X's in `path` by a unique name, so they have to stay at its end.
        // The member's initialiser has run by now, although it is declared further down.
        const int descriptor = mkstemp(path.data());
        EXPECT_EQ(::write(descriptor, content.data(), content.size()), static_cast<ssize_t>(content.size()));
        ::close(descriptor);
    }
    ~TestFile() { std::remove(path.c_str()); }

    std::string path = testing::TempDir() + "store_value_XXXXXX";
};

std::string counted(size_t length) {
    std::string content;
    // Since 7 and 256 have no common factor, the bytes repeat only after 256. A read from a
    // slightly wrong offset therefore shows: byte 500 is 3500 % 256 = 172, and byte 501 is 179.
    for (size_t at = 0; at < length; ++at) content += static_cast<char>(at * 7);
    return content;
}

/// Leaves a value in a file, as in a session that keeps its file open.
void leaveInFile(VM5_ItemHandle handle, uint16_t vid, const TestFile& file, uint64_t offset,
                 uint64_t length) {
    // Gives the item's session this file as its own, then lets the value point to a range of it.
    // The range covers the value as stored, with its length prefix if it has one.
    auto& item = static_cast<Velmora5::Item&>(*handle);
    item.session().file = Velmora5::FileLink::open(file.path);
    item.changeValue(vid, [&](Velmora5::Value& value) { value.leaveInFile(offset, length); });
}

} // namespace

TEST(Values, HaveTheSizeAndTypeOfTheirNumber) {
    struct Case {
        uint16_t vid;
        uint32_t size;
        uint16_t type;
    };
    // The sizes are asked for a content of 10 bytes. A short length prefix makes that 11, a long
    // one 12, while data (1063) have none and stay at 10. Values of fixed size ignore the 10, and
    // unknown VIDs give 0 for both. Many rows are neighbours, such as 3999 and 4000, to pin the
    // borders between ranges.
    for (const auto& [vid, size, type] : std::vector<Case>{
             {999, 0, 0},    {1000, 8, 6},   {1002, 11, 7}, {1003, 5, 11},  {1013, 2, 3},   {1028, 3, 10},
             {1040, 2, 3},   {1063, 10, 9},  {1066, 4, 4},  {1113, 1, 1},   {1135, 12, 8},  {1150, 8, 5},
             {1151, 11, 4},  {1154, 11, 4},  {1155, 11, 7}, {1168, 4, 4},   {1169, 0, 0},   {1499, 0, 0},
             {1500, 8, 6},   {2000, 11, 7},  {3999, 11, 7}, {4000, 12, 8},  {6000, 1, 2},   {8000, 2, 3},
             {10000, 4, 4},  {12000, 8, 5},  {13499, 8, 5}, {13500, 8, 12}, {13511, 8, 12}, {13512, 8, 5},
             {13513, 8, 12}, {13999, 8, 12}, {14000, 0, 0}, {65535, 0, 0}}) {
        EXPECT_EQ(VM5_vidSize(vid, 10), size) << vid;
        EXPECT_EQ(VM5_vidType(vid), type) << vid;
    }
    EXPECT_TRUE(VM5_isVariableSize(1152));
    EXPECT_TRUE(VM5_isLongVariableSize(4000));
    EXPECT_FALSE(VM5_isLongVariableSize(6000));
}

TEST(Values, AreStoredByTheirKind) {
    TestSession session;
    VM5_ItemHandle item = session.root();
    const uint32_t number = 0x04030201;
    // The length 1 is ignored, since this VID has a fixed size: four bytes are stored, the lowest
    // first.
    EXPECT_EQ(VM5_setValue(item, 1018, &number, 1), 0u);
    EXPECT_EQ(stored(item, 1018), "\1\2\3\4");
    // Length 0 means a text up to its final zero, which is stored and counted, hence the 4. A
    // given length is taken as it is, without a zero.
    EXPECT_EQ(VM5_setValue(item, VID_NAME, "abc", 0), 0u);
    EXPECT_EQ(stored(item, VID_NAME), "\4abc\0"s);
    EXPECT_EQ(VM5_setValue(item, VID_NAME, "abc", 2), 0u);
    EXPECT_EQ(stored(item, VID_NAME), "\2ab");
    // The length prefix has two bytes, so the content is cut to 65535.
    EXPECT_EQ(VM5_setValue(item, VID_LONG_TEXT, std::string(70000, 'x').data(), 70000), 0u);
    EXPECT_EQ(stored(item, VID_LONG_TEXT).substr(0, 3), "\xFF\xFFx");
    EXPECT_EQ(VM5_getValueSize(item, VID_LONG_TEXT), 65535u);
    // This VID holds no content. It is stored all the same, which makes it the fourth value in the
    // list below.
    EXPECT_EQ(VM5_setValue(item, 1200, "abc", 3), 0u);
    EXPECT_EQ(VM5_getValueSize(item, 1200), 0u);

    EXPECT_EQ(VM5_setValue(item, 900, &number, 4), 23u);
    EXPECT_EQ(VM5_setValue(item, 14000, &number, 4), 23u);
    EXPECT_EQ(VM5_setValue(item, 2000, nullptr, 4), 23u);
    EXPECT_EQ(VM5_getValueList(item, nullptr, 0), 4);
    // Without a source, an existing text stays as it is. The same call for a value that doesn't
    // exist was refused above.
    EXPECT_EQ(VM5_setValue(item, VID_NAME, nullptr, 4), 0u);
    EXPECT_EQ(stored(item, VID_NAME), "\2ab");
}

TEST(Values, KeepTheirOrder) {
    TestSession session;
    VM5_ItemHandle item = session.root();
    for (const uint16_t vid : {1018, 1002, 1004}) VM5_setValue(item, vid, "1234", 4);
    VM5_setUtf8(item, 1018 + 20, "x");
    EXPECT_EQ(session.error(), 23u);
    // The longer text needs more room but has to keep its place before 1004.
    VM5_setUtf8(item, 1002, "a much longer text");
    EXPECT_EQ(VM5_deleteValue(item, 1018), 0u);
    EXPECT_EQ(VM5_deleteValue(item, 1018), 7u);
    uint16_t vids[2] = {};
    // The list needs room for both values. With less it returns the count it needs and writes
    // nothing, as the zero in `vids[0]` shows.
    EXPECT_EQ(VM5_getValueList(item, vids, 1), 2);
    EXPECT_EQ(session.error(), 21u);
    EXPECT_EQ(vids[0], 0);
    EXPECT_EQ(VM5_getValueList(item, vids, 2), 2);
    EXPECT_EQ(vids[0], 1002);
    EXPECT_EQ(vids[1], 1004);
    EXPECT_EQ(VM5_getValueListItem(item, 2), 0);
    EXPECT_EQ(session.error(), 23u);
}

TEST(Values, ReadingNeedsRoomForAll) {
    TestSession session;
    VM5_ItemHandle item = session.root();
    VM5_setUtf8(item, VID_NAME, "abc");
    // The length 5 counts three letters, the final zero and the byte 3, which marks the text as
    // UTF-8.
    EXPECT_EQ(stored(item, VID_NAME), "\5abc\0\3"s);
    char buffer[6] = "-----";
    // `VM5_getValue` counts the mark too and needs 5 bytes, while `VM5_getUtf8` leaves it out and
    // needs 4. When the buffer is too small, both return the size needed and leave the buffer
    // untouched.
    EXPECT_EQ(VM5_getValue(item, VID_NAME, buffer, 4), 5u);
    EXPECT_EQ(session.error(), 21u);
    EXPECT_EQ(VM5_getUtf8(item, VID_NAME, buffer, 3), 4u);
    EXPECT_EQ(session.error(), 21u);
    EXPECT_STREQ(buffer, "-----");
    EXPECT_EQ(VM5_getUtf8(item, VID_NAME, buffer, 4), 4u);
    EXPECT_EQ(session.error(), 0u);
    EXPECT_STREQ(buffer, "abc");
    EXPECT_EQ(VM5_getUtf16(item, 2000, nullptr, 0), 0u);
    EXPECT_EQ(session.error(), 7u);
}

TEST(Values, TextsAreUtf8OrWindows1252) {
    TestSession session;
    VM5_ItemHandle item = session.root();
    // The last character lies beyond 16 bits, so it takes two units in UTF-16 and four bytes in
    // UTF-8.
    VM5_setUtf16(item, VID_NAME, u"Größe € \U0001F3C1");
    EXPECT_EQ(utf8(item, VID_NAME), "Größe € \U0001F3C1\0"s);
    EXPECT_EQ(utf16(item, VID_NAME), u"Größe € \U0001F3C1\0"s);
    VM5_TextView view{};
    EXPECT_EQ(VM5_maybeGetUtf8(item, VID_NAME, &view), 0u);
    // The view ends before the final zero and the mark.
    EXPECT_EQ(std::string(view.begin, view.end), "Größe € \U0001F3C1");

    // The literal is split because the `e` would otherwise be read as another hex digit of `\xDF`.
    // 0x80 is the euro sign in Windows-1252.
    VM5_setValue(item, 1004,
                 "Gr\xF6\xDF"
                 "e \x80",
                 0);
    EXPECT_EQ(utf8(item, 1004), "Größe €\0"s);
    EXPECT_EQ(utf16(item, 1004), u"Größe €\0"s);
    // A view points to the stored bytes, so it can't convert: a text without the mark gives 14, a
    // missing one 7, and a value that isn't a text 12.
    EXPECT_EQ(VM5_maybeGetUtf8(item, 1004, &view), 14u);
    EXPECT_EQ(VM5_maybeGetUtf8(item, 1007, &view), 7u);
    VM5_setValue(item, 1018, "1234", 4);
    EXPECT_EQ(VM5_maybeGetUtf8(item, 1018, &view), 12u);
}

TEST(Values, TextsAreCutBetweenCharacters) {
    TestSession session;
    VM5_ItemHandle item = session.root();
    const std::string letters(300, 'a');
    EXPECT_EQ(VM5_setUtf8(item, VID_NAME, letters.c_str()), 16u);
    // The prefix allows 255 bytes. The zero and the mark take two of them, which leaves 253
    // letters.
    EXPECT_EQ(stored(item, VID_NAME), "\xFF"s + letters.substr(0, 253) + "\0\3"s);
    // The UTF-16 form cuts at the same place but returns 0. The 254 below are 253 letters and the
    // zero.
    EXPECT_EQ(VM5_setUtf16(item, VID_NAME, std::u16string(300, u'a').c_str()), 0u);
    EXPECT_EQ(utf8(item, VID_NAME).size(), 254u);

    // 252 letters leave room for only one of the euro sign's three bytes.
    const std::string euros = letters.substr(0, 252) + "€";
    EXPECT_EQ(VM5_setUtf8(item, VID_NAME, euros.c_str()), 16u);
    EXPECT_EQ(utf8(item, VID_NAME), letters.substr(0, 252) + '\0');
    // The same sum with a two-byte length: 65535 - 2 = 65533 letters fit, one more is cut.
    EXPECT_EQ(VM5_setUtf8(item, VID_LONG_TEXT, std::string(65533, 'a').c_str()), 0u);
    EXPECT_EQ(VM5_setUtf8(item, VID_LONG_TEXT, std::string(65534, 'a').c_str()), 16u);

    // Raw bytes can still bring in half a character, here two of the euro sign's three bytes. Each
    // way of reading has to drop it.
    const std::string halved = letters.substr(0, 251) + "\xE2\x82" + "\0\3"s;
    VM5_setValue(item, VID_NAME, halved.data(), static_cast<uint32_t>(halved.size()));
    EXPECT_EQ(utf8(item, VID_NAME), letters.substr(0, 251) + '\0');
    EXPECT_EQ(utf16(item, VID_NAME).size(), 252u);
    VM5_TextView view{};
    VM5_maybeGetUtf8(item, VID_NAME, &view);
    EXPECT_EQ(view.end - view.begin, 251);
}

TEST(Values, SomeFixedValuesHoldTexts) {
    TestSession session;
    VM5_ItemHandle item = session.root();
    EXPECT_EQ(VM5_setUtf8(item, 1003, "1.2"), 0u);
    // This value has five bytes, and a shorter text is filled up with zeros. "1.234" takes all
    // five and leaves no room for a zero, so reading has to add it.
    EXPECT_EQ(stored(item, 1003), "1.2\0\0"s);
    EXPECT_EQ(VM5_setUtf16(item, 1003, u"1.234"), 0u);
    EXPECT_EQ(utf8(item, 1003), "1.234\0"s);
    // Only three bytes fit. The cut is reported, but the value is stored, so the list below has
    // two entries. The refused VIDs add none.
    EXPECT_EQ(VM5_setUtf8(item, 1028, "abcd"), 16u);
    for (const uint16_t vid : {1018, 1063, 1200, 900}) EXPECT_EQ(VM5_setUtf8(item, vid, "a"), 23u) << vid;
    EXPECT_EQ(VM5_getValueList(item, nullptr, 0), 2);
}

TEST(Values, EquivalentTextsMayLackTheMark) {
    TestSession session;
    VM5_ItemHandle marked = append(session.root(), 100), plain = append(session.root(), 100);
    // Covers both lengths of prefix, since the mark counts towards the stored length in each.
    for (const uint16_t vid : {VID_NAME, VID_LONG_TEXT}) {
        VM5_setUtf8(marked, vid, "abc");
        VM5_setValue(plain, vid, "abc", 0);
        EXPECT_FALSE(VM5_isValueEqual(vid, marked, plain));
        EXPECT_TRUE(VM5_isValueEquivalent(vid, marked, plain));
        EXPECT_TRUE(VM5_isValueEquivalent(vid, plain, marked));
    }
    EXPECT_TRUE(VM5_areValuesEquivalent(marked, plain));
    EXPECT_FALSE(VM5_areValuesEqual(marked, plain));
    VM5_setValue(plain, VID_NAME, "abd", 0);
    EXPECT_FALSE(VM5_isValueEquivalent(VID_NAME, marked, plain));
    // The last bytes of a digest aren't a mark, whatever they are.
    VM5_setValue(marked, 2009, "ab\0\3", 4);
    VM5_setValue(plain, 2009, "ab\0", 3);
    EXPECT_FALSE(VM5_isValueEquivalent(2009, marked, plain));
    // A value that both items lack doesn't count as equal.
    EXPECT_FALSE(VM5_isValueEqual(2000, marked, plain));
}

TEST(Values, DataHaveTheirSizeBesideThem) {
    TestSession session;
    VM5_ItemHandle item = session.root();
    VM5_setValue(item, 1063, "abc", 3);
    // Nothing has stored the size yet, so the data are there but can't be measured.
    EXPECT_EQ(VM5_getValueSize(item, 1063), 0u);
    EXPECT_EQ(session.error(), 16u);
    VM5_setUtf8(item, VID_NAME, "x");
    EXPECT_EQ(VM5_allocData(item, 100), 0u);
    // The size, 1066, has to stand right before the data, 1063, even though the data were set
    // first.
    EXPECT_EQ(VM5_getValueListItem(item, 1), 1066);
    EXPECT_EQ(VM5_getValueListItem(item, 2), 1063);
    EXPECT_EQ(stored(item, 1063), std::string(100, '\0'));
    // Read from the lowest byte, this claims 0x60000000 bytes.
    const uint8_t gigabytes[] = {0, 0, 0, 0x60};
    VM5_setValue(item, 1066, gigabytes, sizeof gigabytes);
    EXPECT_EQ(VM5_getValueSize(item, 1063), 100u) << "no more than there is";

    const VM5_FileParams source{VM5_FILE_MEMORY, 4, "abcd", nullptr, nullptr};
    EXPECT_EQ(VM5_insertData(item, &source, 0), 0u);
    // Zeroed and one byte longer than the data, so that it can be compared as a text.
    char buffer[5] = {};
    EXPECT_EQ(VM5_getValue(item, 1063, buffer, 4), 4u);
    EXPECT_STREQ(buffer, "abcd");
    const VM5_FileParams unknown{VM5_FILE_DESCRIPTOR, 4, "abcd", nullptr, nullptr};
    EXPECT_EQ(VM5_insertData(item, &unknown, 0), 11u);
}

TEST(Values, ReadDataFromOtherFiles) {
    const std::string content = counted(10000);
    const TestFile file(content);
    TestSession session;
    VM5_ItemHandle item = append(session.root(), 100);
    const VM5_FileParams source{VM5_FILE_NAME, 9000, file.path.c_str(), nullptr, nullptr};
    EXPECT_EQ(VM5_insertData(item, &source, 500), 0u);
    // The value only refers to the other file, so there is no memory to point to. That is not an
    // error, unlike for a value in the session's own file (22).
    EXPECT_EQ(VM5_getValuePtr(item, 1063), nullptr);
    EXPECT_EQ(session.error(), 0u);
    std::string read(9000, '?');
    EXPECT_EQ(VM5_getValue(item, 1063, read.data(), 9000), 9000u);
    EXPECT_EQ(read, content.substr(500, 9000));

    VM5_ItemHandle copy = VM5_copyItem(item, session.root());
    EXPECT_TRUE(VM5_areValuesEqual(item, copy));
    // The copy refers to the same file and holds no data of its own, so neither can be read from
    // here on. Values that can't be read don't count as equal.
    std::remove(file.path.c_str());
    EXPECT_EQ(VM5_getValue(copy, 1063, read.data(), 9000), 0u);
    EXPECT_EQ(session.error(), 9u);
    EXPECT_FALSE(VM5_isValueEqual(1063, item, copy));
}

TEST(Values, StayInTheFileUntilTheyAreNeeded) {
    // `\12` is octal for 10: nine letters and the zero. With this prefix the text takes 11 bytes
    // from offset 4, after "head", so the data start at 15.
    const std::string content = counted(10000), text = "\12Fuel rail\0"s;
    const TestFile file("head"s + text + content);
    TestSession session, other;
    VM5_ItemHandle item = append(session.root(), 100), copy = append(other.root(), 100);
    leaveInFile(item, VID_NAME, file, 4, 11);
    VM5_allocData(item, 10000);
    leaveInFile(item, 1063, file, 15, 10000);
    EXPECT_TRUE(VM5_isStreamed(session));

    EXPECT_EQ(utf8(item, VID_NAME), "Fuel rail\0"s);
    EXPECT_EQ(VM5_copyContents(item, copy), 0u);
    EXPECT_TRUE(VM5_areValuesEqual(item, copy));
    // Adds the mark that the text from the file lacks, so the items are now equivalent but no
    // longer equal.
    VM5_setUtf8(copy, VID_NAME, "Fuel rail");
    EXPECT_TRUE(VM5_areValuesEquivalent(item, copy));
    EXPECT_EQ(VM5_getValuePtr(item, 1063), nullptr);
    EXPECT_EQ(session.error(), 22u);

    EXPECT_EQ(VM5_writeValue(session, VM5_valueHandle(item, 1063), 10, "abcd", 4), 0u);
    EXPECT_EQ(stored(item, 1063), content.substr(0, 10) + "abcd" + content.substr(14));
    // 9997 + 4 is one byte more than the 10000 there are.
    EXPECT_EQ(VM5_writeValue(session, VM5_valueHandle(item, 1063), 9997, "abcd", 4), 21u);
    // The item is out of the tree when the values are loaded, yet its values must be loaded too,
    // because it can still be used.
    VM5_detachItem(item);
    EXPECT_EQ(VM5_moveToRam(session), 0u);
    EXPECT_FALSE(VM5_isStreamed(session));
    // Skips the length byte.
    EXPECT_STREQ(reinterpret_cast<const char*>(VM5_getValuePtr(item, VID_NAME)) + 1, "Fuel rail");
}

TEST(Values, ThatCannotBeReadStayInTheFile) {
    const TestFile file("short");
    TestSession session;
    VM5_ItemHandle item = append(session.root(), 100), other = append(session.root(), 101);
    // The value claims 50 bytes of a file that has 5, so reading it fails with 1.
    leaveInFile(item, VID_LONG_TEXT, file, 0, 50);
    VM5_setUtf8(other, VID_LONG_TEXT, "kept");
    EXPECT_EQ(VM5_moveToRam(session), 1u);
    EXPECT_TRUE(VM5_isStreamed(session));
    // The source has to be read before the target is changed, otherwise "kept" would be lost.
    EXPECT_EQ(VM5_copyValue(VID_LONG_TEXT, item, other), 1u);
    EXPECT_EQ(utf8(other, VID_LONG_TEXT), "kept\0"s);
    EXPECT_EQ(VM5_copyItem(item, session.root()), nullptr);
    EXPECT_EQ(session.error(), 1u);
    // The failed copy must not leave an unfinished item behind.
    EXPECT_EQ(VM5_getItemCount(session.root(), 100), 1);
    EXPECT_EQ(VM5_copyContents(item, other), 1u);
}

TEST(Values, RangesKeepTheLengthOfATextRight) {
    TestSession session;
    VM5_ItemHandle item = session.root();
    VM5_setUtf8(item, VID_NAME, "abcdef");
    VM5_ValueHandle value = VM5_valueHandle(item, VID_NAME);
    char part[3] = {};
    // Offsets count from the length byte: 0 is the length, 1 the `a`, so 2 is the `b`.
    EXPECT_EQ(VM5_readValue(session, value, 2, part, 2), 0u);
    EXPECT_STREQ(part, "bc");
    // The value has nine bytes: the length, six letters, the zero and the mark. 8 + 2 goes beyond
    // that, while an empty range right at the end is allowed.
    EXPECT_EQ(VM5_readValue(session, value, 8, part, 2), 12u);
    EXPECT_EQ(VM5_readValue(session, value, 9, part, 0), 0u);
    // The range covers the length byte, but the 0xFF must not get there, or the text would seem to
    // have 255 bytes. Only X and Y are taken over.
    EXPECT_EQ(VM5_writeValue(session, value, 0, "\xFFXY", 3), 0u);
    EXPECT_EQ(utf8(item, VID_NAME), "XYcdef\0"s);
    // The source lies inside the value that is being replaced, so its bytes must survive until
    // they are copied.
    EXPECT_EQ(VM5_setValue(item, VID_NAME, VM5_getValuePtr(item, VID_NAME) + 3, 4), 0u);
    EXPECT_EQ(stored(item, VID_NAME), "\4cdef");
}
