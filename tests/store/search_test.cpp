/*
 * Checks the two ways to look for a value in a tree: searches that return the first matching item,
 * and queries that only tell whether a text occurs under a VID. The searches are tested for their
 * order, for how they compare texts and for the error they leave behind. The queries rest on an
 * index, so those tests change the tree by one call after another and ask again after each. The
 * last but one test uses the search as the measure for the index, over a long random sequence of
 * changes.
 */
#include <gtest/gtest.h>

#include <random>
#include <string>
#include <vector>

#include "store/files.h"

namespace {

constexpr uint16_t VID_NAME = 1002, VID_NUMBER = 10000, VID_DATA = 1063;

VM5_ItemHandle appendNamed(VM5_ItemHandle item, uint16_t tid, const char* name) {
    VM5_ItemHandle child = append(item, tid);
    VM5_setUtf8(child, VID_NAME, name);
    return child;
}

/// Sets a text as older programs store it, in Windows-1252.
void setAnsi(VM5_ItemHandle item, uint16_t vid, const char* text) {
    // With length 0 the store measures the text itself. Unlike `VM5_setUtf8`, this call adds no
    // mark for UTF-8, so the bytes count as Windows-1252.
    VM5_setValue(item, vid, text, 0);
}

} // namespace

TEST(Search, TakesChildrenBeforeGrandchildrenAndEarlierGroupsFirst) {
    TestSession session;
    VM5_ItemHandle first = appendNamed(session.root(), 300, "group");
    VM5_ItemHandle deep = appendNamed(first, 100, "speed");
    EXPECT_EQ(VM5_findUtf8(session.root(), 100, VID_NAME, "speed"), deep);
    EXPECT_EQ(VM5_findShallowUtf8(session.root(), 100, VID_NAME, "speed"), nullptr);

    // The new group has a match at the same depth as `deep`. The earlier group has to win.
    VM5_ItemHandle second = appendNamed(session.root(), 301, "group");
    appendNamed(second, 100, "speed");
    EXPECT_EQ(VM5_findUtf8(session.root(), 100, VID_NAME, "speed"), deep);

    appendNamed(session.root(), 100, "rpm");
    // This match comes last in the tree but is a direct child of the root, so it now goes before
    // `deep`.
    VM5_ItemHandle near = appendNamed(session.root(), 100, "speed");
    EXPECT_EQ(VM5_findUtf8(session.root(), 100, VID_NAME, "speed"), near);
    EXPECT_EQ(VM5_findUtf16(session.root(), 100, VID_NAME, u"speed"), near);
    EXPECT_EQ(VM5_findShallowUtf16(session.root(), 100, VID_NAME, u"speed"), near);
    // With VID 0 and no value, the TID alone decides.
    EXPECT_EQ(VM5_find(first, 100, 0, nullptr), deep);
}

TEST(Search, ComparesTextsAsTheyAreStoredOrInUtf8) {
    TestSession session;
    VM5_ItemHandle ansi = append(session.root(), 100);
    setAnsi(ansi, VID_NAME, "K\xFChler");
    VM5_ItemHandle utf8 = appendNamed(session.root(), 101, "Kühler");

    EXPECT_EQ(VM5_findShallowUtf8(session.root(), 100, VID_NAME, "Kühler"), ansi);
    EXPECT_EQ(VM5_findShallowUtf16(session.root(), 100, VID_NAME, u"Kühler"), ansi);
    // `VM5_findShallow` compares the bytes as they are stored: 0xFC matches the Windows-1252 text,
    // while the two UTF-8 bytes of the same letter don't. The Utf8 and Utf16 forms convert first,
    // so they find it.
    EXPECT_EQ(VM5_findShallow(session.root(), 100, VID_NAME, "K\xFChler"), ansi);
    EXPECT_EQ(VM5_findShallow(session.root(), 100, VID_NAME, "Kühler"), nullptr);
    EXPECT_EQ(VM5_findShallow(session.root(), 101, VID_NAME, "Kühler"), utf8);
    EXPECT_EQ(VM5_findShallowUtf8(session.root(), 101, VID_NAME, "Kühl"), nullptr);
}

TEST(Search, TellsWhatItMetAtTheLastItem) {
    TestSession session;
    VM5_ItemHandle numbered = append(session.root(), 100);
    const uint32_t number = 0x01020304, other = 0x01020305;
    VM5_setValue(numbered, VID_NUMBER, &number, sizeof number);
    EXPECT_EQ(VM5_findShallow(session.root(), 100, VID_NUMBER, &number), numbered);
    EXPECT_EQ(VM5_findShallow(session.root(), 100, VID_NUMBER, &other), nullptr);
    // The item has a number, just a different one, so a search without a result is no error here.
    EXPECT_EQ(session.error(), 0u);

    // The new child has no number. A deep search reaches it last, so error 7 (value not found)
    // remains. With TID 102 no item is examined at all, and the error is 0 again.
    append(numbered, 100);
    EXPECT_EQ(VM5_find(session.root(), 100, VID_NUMBER, &other), nullptr);
    EXPECT_EQ(session.error(), 7u);
    EXPECT_EQ(VM5_find(session.root(), 102, VID_NUMBER, &other), nullptr);
    EXPECT_EQ(session.error(), 0u);

    VM5_ItemHandle data = append(session.root(), 103);
    // The size of such data is a value of its own, which is missing here. The comparison therefore
    // fails with error 16.
    VM5_setValue(data, VID_DATA, "abc", 3);
    EXPECT_EQ(VM5_findShallow(session.root(), 103, VID_DATA, "abc"), nullptr);
    EXPECT_EQ(session.error(), 16u);
}

TEST(Search, KnowsWhichTextsExistWhateverHappensToTheTree) {
    TestSession session;
    const auto contains = [&](const char* text) { return VM5_containsUtf8ForVid(session, VID_NAME, text); };
    const auto containsAs = [&](uint16_t tid, const char* text) {
        return VM5_containsUtf8ForTidAndVid(session, tid, VID_NAME, text);
    };
    VM5_ItemHandle parent = appendNamed(session.root(), 100, "parent");
    VM5_ItemHandle child = appendNamed(parent, 101, "child");
    EXPECT_TRUE(contains("child"));
    // TID 0 stands for items of any type.
    EXPECT_TRUE(containsAs(0, "child"));
    EXPECT_TRUE(containsAs(101, "child"));
    EXPECT_FALSE(containsAs(100, "child"));

    VM5_setUtf8(child, VID_NAME, "renamed");
    EXPECT_FALSE(contains("child"));
    EXPECT_TRUE(contains("renamed"));
    setAnsi(child, VID_NAME, "unmarked");
    EXPECT_TRUE(contains("unmarked"));
    VM5_changeTid(child, 102);
    EXPECT_TRUE(containsAs(102, "unmarked"));
    EXPECT_FALSE(containsAs(101, "unmarked"));

    // Detaching the parent takes the texts of its whole subtree out of the index. A text set in
    // the meantime counts only once the parent is restored.
    VM5_detachItem(parent);
    EXPECT_FALSE(contains("unmarked"));
    VM5_setUtf8(child, VID_NAME, "detached");
    EXPECT_FALSE(contains("detached"));
    VM5_restoreItem(parent);
    EXPECT_TRUE(contains("detached"));
    // The copy under the root keeps the text alive when the original goes with its parent. It is
    // the only child of the root with TID 102, so deleting its value removes the last occurrence.
    VM5_copyItem(child, session.root());
    VM5_deleteItem(parent);
    EXPECT_TRUE(contains("detached"));
    VM5_deleteValue(VM5_getItem(session.root(), 102, 0), VID_NAME);
    EXPECT_FALSE(contains("detached"));

    // 300 letters don't fit behind a length of one byte, so the stored text is cut. Asking for the
    // uncut text must find it nevertheless.
    const std::string tooLong(300, 'x');
    VM5_setUtf8(session.root(), VID_NAME, tooLong.c_str());
    EXPECT_TRUE(contains(tooLong.c_str()));
    EXPECT_FALSE(VM5_containsUtf8ForVid(session, VID_NUMBER, "number"));
}

TEST(Search, FindsTextsThatAreStillInTheFile) {
    TestSession session, reopened;
    const std::string longText = std::string(5000, 'x') + "end";
    VM5_setUtf8(append(session.root(), 100), 4000, longText.c_str());
    const std::string file = saved(session);
    ASSERT_EQ(open(reopened, inMemory(file, VM5_FILE_KEEP_OPEN)), 0u);
    EXPECT_TRUE(VM5_containsUtf8ForVid(reopened, 4000, longText.c_str()));
    // This text has the same end but is one letter shorter, so a comparison of the last bytes
    // alone would be wrong.
    EXPECT_FALSE(VM5_containsUtf8ForVid(reopened, 4000, longText.substr(1).c_str()));
    // The queries must not have loaded the file's values into memory.
    EXPECT_TRUE(VM5_isStreamed(reopened));

    // The index of the old tree must not be used for the new one.
    ASSERT_EQ(open(reopened, inMemory(saved(TestSession()))), 0u);
    EXPECT_FALSE(VM5_containsUtf8ForVid(reopened, 4000, longText.c_str()));
}

// Adds, deletes and renames many items that share few names. The index must always give the same results as a
// search.
TEST(Search, AgreesWithTheIndexAfterManyChanges) {
    TestSession session;
    // The fixed seed repeats the same changes in every run, so a reported step can be reached
    // again.
    std::mt19937 random(5);
    const std::vector<std::string> names{"a", "b", "c", "d", "e", "f"};
    // Asks once while the tree is still empty, so that an index built by the first query has to
    // follow every change below.
    VM5_containsUtf8ForVid(session, VID_NAME, "");
    for (int step = 0; step < 5000; ++step) {
        const uint16_t tid = 100 + random() % 2;
        const std::string& name = names[random() % names.size()];
        // There may be fewer than 16 items of this type. Then the result is null and the step
        // appends one, which refills the tree after deletions.
        VM5_ItemHandle item = VM5_getItem(session.root(), tid, random() % 16);
        switch (item ? random() % 5 : 0) {
            case 0:
                appendNamed(session.root(), tid, name.c_str());
                break;
            case 1:
                VM5_setUtf8(item, VID_NAME, name.c_str());
                break;
            case 2:
                VM5_deleteItem(item);
                break;
            case 3:
                // Swaps the types: 201 - 100 is 101, and 201 - 101 is 100.
                VM5_changeTid(item, 201 - tid);
                break;
            default:
                // The text stays the same here, so the answers must too.
                VM5_invalidateValueHash(item, VID_NAME);
        }
        // A shallow search is enough to compare with, since each item is a direct child of the
        // root.
        for (const std::string& each : names)
            ASSERT_EQ(VM5_containsUtf8ForTidAndVid(session, tid, VID_NAME, each.c_str()),
                      VM5_findShallowUtf8(session.root(), tid, VID_NAME, each.c_str()) != nullptr)
                << "step " << step;
    }
}

TEST(Search, NamesTheTypesThatAreLookedUpByName) {
    std::vector<uint16_t> quick;
    // The counter is wider than a TID, because a `uint16_t` could never exceed 0xFFFF and the loop
    // would not end.
    for (uint32_t tid = 0; tid <= 0xFFFF; ++tid)
        if (VM5_isQuickFind(static_cast<uint16_t>(tid))) quick.push_back(static_cast<uint16_t>(tid));
    EXPECT_EQ(quick,
              (std::vector<uint16_t>{100, 101, 102, 103, 104, 105, 107, 114, 115, 116, 117, 118, 119, 120,
                                     121, 122, 123, 124, 125, 126, 127, 130, 131, 145, 146, 161, 188, 189}));
}
