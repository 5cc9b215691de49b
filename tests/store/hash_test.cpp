/*
 * Recomputes the library's hashes with xxHash and compares them. Hashes build on each other from
 * the bottom up: values, then the values of an item, then its tree with its groups, up to the
 * root. The other tests compare hashes among themselves: before and after storing, in memory and
 * in a file, and around changes that are undone again.
 */
#include <gtest/gtest.h>
#include <xxhash.h>

#include <string>
#include <utility>

#include "store/files.h"

namespace {

constexpr uint16_t VID_NAME = 1002, VID_DATA = 1063, VID_LONG_TEXT = 4000, VID_REAL = 12000;

uint64_t xxh64(const std::string& bytes) {
    return XXH64(bytes.data(), bytes.size(), 0);
}

// The low byte comes first, so little(100, 2) gives 64 00.
std::string little(uint64_t number, size_t length) {
    std::string bytes;
    for (size_t at = 0; at < length; ++at) bytes.push_back(static_cast<char>(number >> 8 * at));
    return bytes;
}

} // namespace

TEST(Hash, IsMadeOfTheStoredBytes) {
    TestSession session;
    VM5_ItemHandle item = append(session.root(), 100);
    const double real = 12.5;
    VM5_setValue(item, VID_REAL, &real, sizeof real);
    VM5_setUtf8(item, VID_NAME, "speed");
    // The hash of a text takes in the terminating zero, but not the mark that follows it in a
    // file.
    const uint64_t realHash = XXH64(&real, sizeof real, 0), nameHash = xxh64(std::string("speed\0", 6));
    EXPECT_EQ(VM5_getValueHash(item, VID_REAL), realHash);
    EXPECT_EQ(VM5_getValueHash(item, VID_NAME), nameHash);
    EXPECT_EQ(VM5_getValueHash(item, 1004), 0u);

    // Each value adds its VID and its hash, in the order in which the values were set. VID_REAL
    // therefore comes first, although its number is greater.
    const uint64_t values =
        xxh64(little(VID_REAL, 2) + little(realHash, 8) + little(VID_NAME, 2) + little(nameHash, 8));
    // A tree hash covers the hash of the values and then one hash for each group. This item has no
    // groups, so eight bytes remain. A group adds its TID before the tree hashes of its items.
    const uint64_t tree = xxh64(little(values, 8));
    const uint64_t group = xxh64(little(100, 2) + little(tree, 8));
    EXPECT_EQ(VM5_getValuesHash(item), values);
    EXPECT_EQ(VM5_getTreeHash(item), tree);
    EXPECT_EQ(VM5_getTreeHashForTid(session.root(), 100), group);
    EXPECT_EQ(VM5_getTreeHashForTid(session.root(), 101), 0u);
    EXPECT_EQ(VM5_getRootHash(session), xxh64(little(xxh64(""), 8) + little(group, 8)));
}

TEST(Hash, IsKnownBeforeATextIsStored) {
    TestSession session;
    // The third text is cut before the "ü", which doesn't fit.
    for (const std::string& text : {std::string(), std::string("Kühler"), std::string(252, 'x') + "ü"}) {
        // For VID_NAME, 252 bytes, two for the "ü", the zero and the mark make 256, one more than
        // a length byte can tell. The hash made beforehand has to cut the text in the same way.
        for (const uint16_t vid : {VID_NAME, VID_LONG_TEXT, uint16_t{2006}}) {
            VM5_setUtf8(session.root(), vid, text.c_str());
            EXPECT_EQ(VM5_makeValueHashUtf8(vid, text.c_str()), VM5_getValueHash(session.root(), vid)) << vid;
        }
    }
    EXPECT_EQ(VM5_makeValueHashUtf16(session, VID_NAME, u"Kühler"),
              VM5_makeValueHashUtf8(VID_NAME, "Kühler"));
    EXPECT_EQ(VM5_makeValueHashUtf8(VID_REAL, "text"), 0u);

    const std::string tooLong(300, 'x');
    VM5_setValue(session.root(), VID_NAME, tooLong.data(), 300);
    EXPECT_EQ(VM5_makeValueHash(VID_NAME, tooLong.data(), 300), VM5_getValueHash(session.root(), VID_NAME));
    // With the size 0, a text is taken up to its terminating zero.
    VM5_setValue(session.root(), VID_NAME, "plain", 0);
    EXPECT_EQ(VM5_makeValueHashUtf8(VID_NAME, "plain"), VM5_getValueHash(session.root(), VID_NAME));
}

TEST(Hash, IsTheSameForValuesInTheFile) {
    TestSession session, reopened;
    // The lengths lie around the limit for loading a value, and around the size of the hashed pieces.
    uint16_t vid = VID_LONG_TEXT;
    for (const size_t length : {0, 59, 60, 61, 4093, 4094, 4095, 4096, 4097, 10000})
        VM5_setUtf8(session.root(), vid++, std::string(length, 'x').c_str());
    std::string data(10000, 'd');
    data.replace(data.size() - 2, 2, std::string("\0\3", 2)); // no text mark, as these are data
    const VM5_FileParams source = inMemory(data);
    VM5_insertData(session.root(), &source, 0);
    const std::string file = saved(session);
    ASSERT_EQ(open(reopened, inMemory(file, VM5_FILE_KEEP_OPEN)), 0u);
    for (uint16_t each = VID_LONG_TEXT; each < vid; ++each)
        EXPECT_EQ(VM5_getValueHash(reopened.root(), each), VM5_getValueHash(session.root(), each)) << each;
    EXPECT_EQ(VM5_getValueHash(reopened.root(), VID_DATA), xxh64(data));
    EXPECT_EQ(VM5_getRootHash(reopened), VM5_getRootHash(session));
    EXPECT_EQ(VM5_getValuePtr(reopened.root(), VID_DATA), nullptr) << "hashing doesn't load long values";
}

TEST(Hash, FollowsEveryChangeBelow) {
    TestSession session;
    VM5_ItemHandle first = append(append(session.root(), 100), 101);
    VM5_ItemHandle second = append(VM5_getParent(first), 101);
    VM5_setUtf8(first, VID_NAME, "a");
    const uint64_t before = VM5_getRootHash(session);
    uint64_t last = before;
    // Stores the new hash and compares it with the one before, so each call judges just the step
    // since the last call.
    const auto differs = [&] {
        const uint64_t hash = VM5_getRootHash(session);
        return std::exchange(last, hash) != hash;
    };
    VM5_setUtf8(second, VID_NAME, "b");
    EXPECT_TRUE(differs());
    VM5_moveItem(second, 0);
    EXPECT_TRUE(differs());
    VM5_detachItem(first);
    EXPECT_TRUE(differs());
    VM5_restoreItem(first);
    EXPECT_TRUE(differs());
    VM5_changeTid(first, 102);
    EXPECT_TRUE(differs());
    VM5_changeTid(first, 101);
    VM5_moveItem(first, 0);
    // With this, the last change is undone: both items have their first TID, order and values
    // again.
    VM5_deleteValue(second, VID_NAME);
    EXPECT_EQ(VM5_getRootHash(session), before) << "equal contents have equal hashes";
}

TEST(Hash, StandsInTheBlockInformation) {
    TestSession session;
    VM5_BlockInfo info;
    EXPECT_EQ(VM5_getBlockInfo(append(session.root(), 100), &info), 0u);
    EXPECT_EQ(info.fileOffset, 0u);
    EXPECT_EQ(info.storedBlockLength, 0u);
    // Four bytes for the length and two for the empty body.
    EXPECT_EQ(info.currentBlockLength, 6u);
    EXPECT_EQ(info.bodyLength, 2u);
    EXPECT_EQ(info.valuesHash, xxh64(""));
    EXPECT_EQ(info.treeHash, VM5_getTreeHash(VM5_getItem(session.root(), 100, 0)));
}
