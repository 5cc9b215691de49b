/*
 * Appends, moves, detaches, copies and deletes items and compares the resulting order with the
 * expected one. Many tests number their items, so that numbers() shows the order within a group,
 * while tids() shows the order of the groups. Body lengths and indices, which the library keeps up
 * to date itself, are checked against measure() and VM5_getItem() during a long run of random
 * changes. Error codes are compared as plain numbers.
 */
#include <gtest/gtest.h>

#include <random>
#include <string>
#include <vector>

#include "store/session.h"

namespace {

constexpr uint16_t VID_NUMBER = 10000, VID_TEXT = 2000;

void setNumber(VM5_ItemHandle item, uint32_t number) {
    VM5_setValue(item, VID_NUMBER, &number, sizeof number);
}

uint32_t number(VM5_ItemHandle item) {
    uint32_t number = 0;
    return VM5_getValue(item, VID_NUMBER, &number, sizeof number) ? number : 0;
}

/// Returns the numbers of the item's children with a TID.
std::vector<uint32_t> numbers(VM5_ItemHandle item, uint16_t tid) {
    std::vector<uint32_t> found;
    for (int at = 0; at < VM5_getItemCount(item, tid); ++at)
        found.push_back(number(VM5_getItem(item, tid, at)));
    return found;
}

std::vector<uint16_t> tids(VM5_ItemHandle item) {
    // The first call, without a buffer, returns the count, and the second fills the list.
    std::vector<uint16_t> found(VM5_getTypeList(item, nullptr, 0));
    VM5_getTypeList(item, found.data(), static_cast<uint32_t>(found.size()));
    return found;
}

VM5_ItemHandle appendNumbered(VM5_ItemHandle item, uint16_t tid, uint32_t number) {
    VM5_ItemHandle child = append(item, tid);
    setNumber(child, number);
    return child;
}

/// Returns the length of an item's body in a file, computed from its parts.
uint64_t measure(VM5_ItemHandle item) {
    // Two bytes end the list of values and groups. A group takes four for its TID and count, even
    // without items, and each child four for its length besides its own body. An item with one
    // empty child thus has 2 + 4 + 4 + 2 = 12 bytes.
    uint64_t length = 2;
    for (const uint16_t tid : tids(item)) {
        length += 4;
        for (int at = 0; at < VM5_getItemCount(item, tid); ++at)
            length += 4 + measure(VM5_getItem(item, tid, at));
    }
    for (int at = 0; at < VM5_getValueList(item, nullptr, 0); ++at) {
        const uint16_t vid = VM5_getValueListItem(item, at);
        length += 2 + VM5_vidSize(vid, VM5_getValueSize(item, vid));
    }
    return length;
}

uint64_t bodyLength(VM5_ItemHandle item) {
    VM5_BlockInfo info;
    VM5_getBlockInfo(item, &info);
    return info.bodyLength;
}

using Numbers = std::vector<uint32_t>;
using Tids = std::vector<uint16_t>;

} // namespace

TEST(Items, AreAppendedToTheGroupOfTheirType) {
    TestSession session;
    EXPECT_EQ(VM5_appendItems(session.root(), 200, 3), 0u);
    // Appending no items still makes the group, and groups stand in the order they were made, not
    // by TID.
    EXPECT_EQ(VM5_appendItems(session.root(), 100, 0), 0u);
    EXPECT_EQ(tids(session.root()), (Tids{200, 100}));
    EXPECT_EQ(VM5_getItemCount(session.root(), 200), 3);
    // An index beyond the end gives the last item here, whereas VM5_groupItem() below returns null
    // and sets an error.
    EXPECT_EQ(VM5_getItem(session.root(), 200, 99), VM5_getItem(session.root(), 200, 2));
    EXPECT_EQ(VM5_getItem(session.root(), 100, 0), nullptr);

    VM5_GroupHandle group = VM5_getGroup(session.root(), 200);
    EXPECT_EQ(VM5_groupParentItem(group), session.root());
    EXPECT_EQ(VM5_groupItem(group, 3), nullptr);
    EXPECT_EQ(session.error(), 23u);
    // The TIDs from 1000 to 13999 are refused, as is 0. The last test below starts right behind
    // them, at 14000.
    for (const uint16_t wrong : {0, 1000, 1500, 13999})
        EXPECT_EQ(VM5_appendItems(session.root(), wrong, 1), 23u) << wrong;
}

TEST(Items, FillAGroupOnlyToItsLimit) {
    TestSession session;
    // A file counts the items of a group in two bytes, so 65535 is the most. The request is
    // refused as a whole and leaves no empty group behind.
    EXPECT_EQ(VM5_appendItems(session.root(), 200, 65536), 12u);
    EXPECT_EQ(VM5_getGroup(session.root(), 200), nullptr);
    EXPECT_EQ(VM5_appendItems(session.root(), 200, 65535), 0u);
    EXPECT_EQ(VM5_appendItems(session.root(), 200, 1), 12u);
    EXPECT_EQ(VM5_getItemCount(session.root(), 200), 65535);
    VM5_ItemHandle other = append(session.root(), 201);
    // Items that come from another group or as a copy meet the same limit.
    EXPECT_EQ(VM5_changeTid(other, 200), 12u);
    EXPECT_EQ(VM5_copyItem(VM5_getItem(session.root(), 200, 0), session.root()), nullptr);
    EXPECT_EQ(session.error(), 12u);
}

TEST(Items, KnowTheirPlace) {
    TestSession session;
    int32_t index = 5;
    EXPECT_EQ(VM5_getTid(nullptr, &index), 0);
    EXPECT_EQ(index, -1);
    EXPECT_EQ(VM5_getTid(session.root(), &index), 0);
    EXPECT_EQ(index, 0);
    EXPECT_EQ(VM5_getParent(session.root()), nullptr);

    for (uint32_t at = 0; at < 5; ++at) appendNumbered(session.root(), 200, at);
    VM5_ItemHandle last = VM5_getItem(session.root(), 200, 4);
    EXPECT_EQ(VM5_moveItem(last, 1), 0u);
    EXPECT_EQ(numbers(session.root(), 200), (Numbers{0, 4, 1, 2, 3}));
    // The new index counts after the item has been taken out. Without the 0, the list is 4, 1, 2,
    // 3, and index 3 lies before the 3.
    EXPECT_EQ(VM5_moveItem(VM5_getItem(session.root(), 200, 0), 3), 0u);
    EXPECT_EQ(numbers(session.root(), 200), (Numbers{4, 1, 2, 0, 3}));
    for (int at = 4; at >= 0; --at) {
        EXPECT_EQ(VM5_getTid(VM5_getItem(session.root(), 200, at), &index), 200);
        EXPECT_EQ(index, at);
    }
    // Five items have the indices 0 to 4.
    EXPECT_EQ(VM5_moveItem(last, 5), 12u);
    EXPECT_EQ(VM5_moveItem(session.root(), 0), 5u);
}

TEST(Items, KnowTheirPlaceAfterManyLeft) {
    TestSession session;
    VM5_appendItems(session.root(), 200, 500);
    // The first item is deleted each time, so the rest move forward by 200 in all, and the item
    // once at 499 is now at 299.
    for (int at = 0; at < 200; ++at) VM5_deleteItem(VM5_getItem(session.root(), 200, 0));
    for (const int at : {299, 0, 150}) {
        int32_t index = 0;
        VM5_getTid(VM5_getItem(session.root(), 200, at), &index);
        EXPECT_EQ(index, at);
    }
}

TEST(Items, GroupsAreMovedBothWays) {
    TestSession session;
    for (const uint16_t tid : {1, 2, 3, 4}) append(session.root(), tid);
    // Here too, the index counts without the moved group: 2, 3, 4 remain, and index 2 lies before
    // the 4.
    EXPECT_EQ(VM5_moveGroupIndex(VM5_getGroup(session.root(), 1), 2), 0u);
    EXPECT_EQ(tids(session.root()), (Tids{2, 3, 1, 4}));
    EXPECT_EQ(VM5_moveGroupIndex(VM5_getGroup(session.root(), 4), 0), 0u);
    EXPECT_EQ(tids(session.root()), (Tids{4, 2, 3, 1}));
    EXPECT_EQ(VM5_moveGroupIndex(VM5_getGroup(session.root(), 4), 4), 23u);
}

TEST(Items, DetachedItemsComeBackWithTheirGroup) {
    TestSession session;
    EXPECT_TRUE(VM5_isDeleteItemsEnabled(session));
    // From here on, VM5_deleteItem() detaches items instead of destroying them, so they can be
    // restored.
    VM5_enableDeleteItems(session, false);
    EXPECT_FALSE(VM5_isDeleteItemsEnabled(session));
    EXPECT_FALSE(VM5_isDeleteItemsEnabled(nullptr));
    VM5_ItemHandle item = appendNumbered(session.root(), 200, 7);
    VM5_ItemHandle below = append(item, 201);
    VM5_GroupHandle group = VM5_getGroup(session.root(), 200);
    append(session.root(), 300);

    EXPECT_EQ(VM5_deleteItem(item), 0u);
    EXPECT_TRUE(VM5_isItemDetached(item));
    EXPECT_TRUE(VM5_isItemDetached(below));
    // A group leaves the tree with its last item. Its handle remains usable, reports the index -1
    // and leads to the same group again after the restore.
    EXPECT_EQ(VM5_getGroup(session.root(), 200), nullptr);
    EXPECT_EQ(VM5_groupIndex(group), -1);
    EXPECT_EQ(VM5_moveGroupIndex(group, 0), 23u);
    EXPECT_EQ(VM5_detachItem(item), 23u);
    // This item counts as detached because its parent is. It can be neither detached nor restored
    // by itself.
    EXPECT_EQ(VM5_detachItem(below), 23u);
    EXPECT_EQ(VM5_restoreItem(below), 23u);

    EXPECT_EQ(VM5_restoreItem(item), 0u);
    EXPECT_FALSE(VM5_isItemDetached(below));
    EXPECT_EQ(VM5_getGroup(session.root(), 200), group);
    // The group comes back at the end, not at its former place.
    EXPECT_EQ(tids(session.root()), (Tids{300, 200}));
    EXPECT_EQ(number(item), 7u);
    EXPECT_EQ(VM5_restoreItem(item), 23u);
    EXPECT_EQ(VM5_detachItem(session.root()), 23u);
}

TEST(Items, ADetachedItemKeepsItsIndexAndIsDestroyedAlone) {
    TestSession session;
    for (uint32_t at = 0; at < 4; ++at) appendNumbered(session.root(), 200, at);
    VM5_ItemHandle item = VM5_getItem(session.root(), 200, 2);
    VM5_detachItem(item);
    int32_t index = 0;
    EXPECT_EQ(VM5_getTid(item, &index), 200);
    EXPECT_EQ(index, 2);
    EXPECT_EQ(VM5_moveItem(item, 0), 23u);
    EXPECT_EQ(VM5_changeTid(item, 201), 23u);
    // Deleting is enabled here, so this destroys the detached item for good and leaves its former
    // siblings as they are.
    EXPECT_EQ(VM5_deleteItem(item), 0u);
    EXPECT_EQ(numbers(session.root(), 200), (Numbers{0, 1, 3}));
}

TEST(Items, AreDeletedByType) {
    TestSession session;
    VM5_appendItems(session.root(), 200, 3);
    VM5_appendItems(session.root(), 201, 3);
    EXPECT_EQ(VM5_deleteItem(session.root()), 5u);
    EXPECT_EQ(VM5_deleteItems(session.root(), 202), 0u);
    EXPECT_EQ(VM5_deleteItems(session.root(), 200), 0u);
    EXPECT_EQ(tids(session.root()), (Tids{201}));

    VM5_enableDeleteItems(session, false);
    std::vector<VM5_ItemHandle> items;
    for (int at = 0; at < 3; ++at) items.push_back(VM5_getItem(session.root(), 201, at));
    EXPECT_EQ(VM5_deleteItems(session.root(), 201), 0u);
    EXPECT_EQ(tids(session.root()), Tids{});
    // Restored items are put at the end of their group, so restoring them in their old order
    // brings that order back.
    for (VM5_ItemHandle item : items) EXPECT_EQ(VM5_restoreItem(item), 0u);
    for (int at = 0; at < 3; ++at) EXPECT_EQ(VM5_getItem(session.root(), 201, at), items[at]);
}

TEST(Items, ChangeTheirType) {
    TestSession session;
    VM5_ItemHandle item = appendNumbered(session.root(), 200, 1);
    appendNumbered(session.root(), 201, 2);
    EXPECT_EQ(VM5_changeTid(item, 1500), 23u);
    EXPECT_EQ(VM5_changeTid(item, 0), 23u);
    EXPECT_EQ(VM5_changeTid(session.root(), 200), 5u);
    // The item goes to the end of the other group. It was the last one of group 200, which
    // therefore disappears and is made anew, behind 201, on the way back.
    EXPECT_EQ(VM5_changeTid(item, 201), 0u);
    EXPECT_EQ(numbers(session.root(), 201), (Numbers{2, 1}));
    EXPECT_EQ(tids(session.root()), (Tids{201}));
    EXPECT_EQ(VM5_changeTid(item, 200), 0u);
    EXPECT_EQ(tids(session.root()), (Tids{201, 200}));
}

TEST(Items, AreCopiedBetweenSessions) {
    TestSession session, other;
    VM5_ItemHandle item = appendNumbered(session.root(), 200, 1);
    VM5_setUtf8(item, VID_TEXT, "Ölpumpe");
    appendNumbered(item, 201, 2);
    // A detached child isn't copied with its parent.
    VM5_detachItem(appendNumbered(item, 201, 3));

    VM5_ItemHandle copy = VM5_copyItem(item, other.root());
    ASSERT_NE(copy, nullptr);
    EXPECT_EQ(VM5_getItemSession(copy), other);
    EXPECT_EQ(VM5_getParent(copy), other.root());
    EXPECT_TRUE(VM5_areValuesEqual(item, copy));
    EXPECT_EQ(numbers(copy, 201), (Numbers{2}));

    setNumber(session.root(), 9);
    // A copied root doesn't become a child: its values and children are added to the other root,
    // which is also the result. The earlier copy stays, so there are two items with the number 1.
    EXPECT_EQ(VM5_copyItem(session.root(), other.root()), other.root());
    EXPECT_EQ(number(other.root()), 9u);
    EXPECT_EQ(numbers(other.root(), 200), (Numbers{1, 1}));
}

TEST(Items, CopiedIntoThemselvesHoldWhatTheyHeldBefore) {
    TestSession session;
    VM5_ItemHandle item = appendNumbered(session.root(), 200, 1);
    VM5_ItemHandle child = appendNumbered(item, 200, 2);

    // The source is a part of the target here. Just what it held before the call is copied, so the
    // one child becomes two and the copying comes to an end.
    EXPECT_EQ(VM5_copyContents(item, item), 0u);
    EXPECT_EQ(numbers(item, 200), (Numbers{2, 2}));
    VM5_ItemHandle copy = VM5_copyItem(item, child);
    EXPECT_EQ(VM5_getParent(copy), child);
    EXPECT_EQ(numbers(copy, 200), (Numbers{2, 2}));
    // The copy was put below this child's original, but it doesn't contain itself.
    EXPECT_EQ(VM5_getItemCount(VM5_getItem(copy, 200, 0), 200), 0);
    // The root's child is the item itself, so a third child with its number 1 is added.
    EXPECT_EQ(VM5_copyContents(session.root(), item), 0u);
    EXPECT_EQ(numbers(item, 200), (Numbers{2, 2, 1}));
    EXPECT_EQ(bodyLength(session.root()), measure(session.root()));
}

// Lengths are only corrected by differences, and positions are searched near the last known ones. Both must
// be right after any sequence of changes.
TEST(Items, LengthsAndPlacesStayRightThroughManyChanges) {
    TestSession session;
    // The fixed seed repeats the same steps in each run, so a failure can be found again by its
    // step number.
    std::mt19937 random(1);
    // The count must not be 0, as it is a divisor.
    const auto below = [&](size_t count) { return static_cast<uint32_t>(random() % count); };
    std::vector<VM5_ItemHandle> detached;
    // Walks down from the root, going on with a chance of three in four. An index beyond the end
    // gives the last item, and an empty group ends the walk.
    const auto any = [&] {
        VM5_ItemHandle item = session.root();
        while (below(4) != 0) {
            const Tids types = tids(item);
            if (types.empty()) break;
            VM5_ItemHandle child = VM5_getItem(item, types[below(types.size())], below(6));
            if (!child) break;
            item = child;
        }
        return item;
    };
    for (int step = 0; step < 5000; ++step) {
        VM5_ItemHandle item = any();
        const auto tid = static_cast<uint16_t>(100 + below(3));
        // Appending has three cases of ten, so that the tree grows in spite of the removals.
        // Results are mostly ignored, as a refused change must keep lengths and places right too.
        switch (below(10)) {
            case 0:
            case 1:
            case 2:
                VM5_appendItems(item, tid, below(3));
                break;
            case 3:
                VM5_setUtf8(item, static_cast<uint16_t>(VID_TEXT + below(3)),
                            std::string(below(20), 'x').c_str());
                break;
            case 4:
                VM5_deleteValue(item, static_cast<uint16_t>(VID_TEXT + below(3)));
                break;
            case 5:
                VM5_moveItem(item, below(4));
                break;
            case 6:
                VM5_changeTid(item, tid);
                break;
            case 7:
                if (VM5_detachItem(item) == 0) detached.push_back(item);
                break;
            case 8:
                if (!detached.empty()) {
                    // The item detached last is restored first. If a parent was detached after its
                    // child, it is thus back in the tree before the child follows.
                    VM5_restoreItem(detached.back());
                    detached.pop_back();
                }
                break;
            case 9:
                // Deleting the item would also destroy the detached items below it.
                if (detached.empty()) VM5_deleteItem(item);
                break;
        }
        ASSERT_EQ(bodyLength(session.root()), measure(session.root())) << "after step " << step;
        VM5_ItemHandle other = any();
        int32_t index = 0;
        const uint16_t type = VM5_getTid(other, &index);
        // The root has the TID 0 and no parent to look it up in.
        if (type) {
            ASSERT_EQ(VM5_getItem(VM5_getParent(other), type, index), other) << "after step " << step;
        }
    }
    // Shows that the run ended with a real tree and not with a nearly empty one.
    EXPECT_GT(bodyLength(session.root()), 100u);
}

TEST(StoreItemsWithManyGroups, FindThemAndTheirValuesWhileTheyComeAndGo) {
    const TestSession session;
    const VM5_ItemHandle root = session.root();
    // The last TID is 14000 + 49,999 = 63999, which still fits into 16 bits.
    constexpr uint16_t firstTid = 14000, count = 50'000;
    for (uint16_t at = 0; at < count; ++at) appendNumbered(root, firstTid + at, at);
    for (uint32_t at = 0; at < 100; ++at) VM5_setValue(root, VID_NUMBER + at, &at, sizeof at);
    for (const uint16_t at : {3, 90}) {
        // Each group has one item, so deleting it removes the group, and the one appended next
        // makes a new group at the end. All groups behind the old place move forward and must
        // still be found.
        VM5_deleteItem(VM5_getItem(root, firstTid + at, 0));
        EXPECT_EQ(VM5_getItemCount(root, firstTid + at), 0);
        appendNumbered(root, firstTid + at, at);
        uint32_t value = 0;
        VM5_deleteValue(root, VID_NUMBER + at);
        EXPECT_FALSE(VM5_getValue(root, VID_NUMBER + at, &value, sizeof value));
        VM5_setValue(root, VID_NUMBER + at, &value, sizeof value);
        EXPECT_TRUE(VM5_getValue(root, VID_NUMBER + at, &value, sizeof value));
    }
    for (uint16_t at = 0; at < count; ++at)
        ASSERT_EQ(numbers(root, firstTid + at), std::vector<uint32_t>{at});
}
