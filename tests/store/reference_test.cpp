/*
 * Checks how references find their targets. A reference is a child item that holds a number, the
 * target's TID and a copy of one of its values, and it leads to an item that matches these. The
 * tests follow references, change the tree and follow them again, as a remembered target must not
 * outlast a change. session.error() is read right after the call it belongs to, so keep other VM5
 * calls from coming between.
 */
#include <gtest/gtest.h>

#include <random>
#include <set>
#include <vector>

#include "store/files.h"

namespace {

constexpr uint16_t TID_REFERENCE = 112, VID_NAME = 1002, VID_REF = 1024, VID_RID = 1052;

VM5_ItemHandle appendNamed(VM5_ItemHandle item, uint16_t tid, const char* name) {
    VM5_ItemHandle child = append(item, tid);
    VM5_setUtf8(child, VID_NAME, name);
    return child;
}

// Collects the parents of the references, so a parent with two references to the target appears
// once. If the call leaves the count at -1, the loop doesn't run and the pointer isn't read.
std::set<VM5_ItemHandle> referrers(VM5_ItemHandle target, VM5_ItemHandle subtree = nullptr) {
    const VM5_ItemHandle* references = nullptr;
    int32_t count = -1;
    EXPECT_EQ(VM5_findAllReferences(target, &references, &count, subtree), 0u);
    std::set<VM5_ItemHandle> found;
    for (int32_t at = 0; at < count; ++at) found.insert(VM5_getParent(references[at]));
    return found;
}

} // namespace

TEST(Reference, LeadsToItsTargetThroughSavingAndRenaming) {
    TestSession session;
    VM5_ItemHandle target = appendNamed(session.root(), 100, "speed");
    VM5_ItemHandle referrer = append(session.root(), 107);
    // The referrer keeps the reference under the number 7, and VID_NAME selects the value by which
    // the target is found.
    VM5_ItemHandle reference = VM5_createReference(referrer, 7, VID_NAME, target);
    ASSERT_NE(reference, nullptr);
    EXPECT_EQ(VM5_getParent(reference), referrer);
    EXPECT_EQ(VM5_getReference(referrer, 7), target);
    EXPECT_EQ(VM5_getReferenceVid(referrer, 7), VID_NAME);

    TestSession reopened;
    const std::string file = saved(session);
    ASSERT_EQ(open(reopened, inMemory(file, VM5_FILE_KEEP_OPEN)), 0u);
    EXPECT_EQ(VM5_getReference(VM5_getItem(reopened.root(), 107, 0), 7),
              VM5_getItem(reopened.root(), 100, 0));

    // The reference still holds "speed", so nothing matches. The error stays 0 here, while a
    // number without a reference gives 11.
    VM5_setUtf8(target, VID_NAME, "renamed");
    EXPECT_EQ(VM5_getReference(referrer, 7), nullptr);
    EXPECT_EQ(session.error(), 0u);
    VM5_ItemHandle successor = appendNamed(session.root(), 100, "speed");
    EXPECT_EQ(VM5_getReference(referrer, 7), successor);

    // The reference itself changes after it was followed.
    appendNamed(session.root(), 101, "speed");
    const uint16_t otherTid = 101;
    // VID_REF holds the target's TID. The item with TID 101 was added first so that the changed
    // reference has a target.
    VM5_setValue(reference, VID_REF, &otherTid, sizeof otherTid);
    EXPECT_EQ(VM5_getReference(referrer, 7), VM5_getItem(session.root(), 101, 0));
}

TEST(Reference, IsReplacedUnderItsNumber) {
    TestSession session;
    VM5_ItemHandle speed = appendNamed(session.root(), 100, "speed");
    VM5_ItemHandle rpm = appendNamed(session.root(), 100, "rpm");
    VM5_ItemHandle referrer = append(session.root(), 107);
    VM5_createReference(referrer, 1, VID_NAME, speed);
    VM5_createReference(referrer, 2, VID_NAME, speed);
    // Number 1 is taken, so its reference is replaced and the count stays at two. Number 2 had the
    // same target and must keep it.
    VM5_createReference(referrer, 1, VID_NAME, rpm);
    EXPECT_EQ(VM5_getItemCount(referrer, TID_REFERENCE), 2);
    EXPECT_EQ(VM5_getReference(referrer, 1), rpm);
    EXPECT_EQ(VM5_getReference(referrer, 2), speed);
    EXPECT_EQ(VM5_removeReference(referrer, 1), 0u);
    EXPECT_EQ(VM5_removeReference(referrer, 1), 10u);
    EXPECT_EQ(VM5_getReference(referrer, 2), speed);
}

TEST(Reference, IsRefusedWithTheReason) {
    TestSession session;
    // It has no name yet, so there is no value for a reference by VID_NAME to copy.
    VM5_ItemHandle target = append(session.root(), 100);
    EXPECT_EQ(VM5_createReference(session.root(), 1, VID_NAME, target), nullptr);
    EXPECT_EQ(session.error(), 7u);
    EXPECT_EQ(VM5_getReference(session.root(), 1), nullptr);
    EXPECT_EQ(session.error(), 11u);
    EXPECT_EQ(VM5_getReferenceVid(session.root(), 1), 0);
    EXPECT_EQ(session.error(), 11u);

    VM5_setUtf8(target, VID_NAME, "target");
    VM5_ItemHandle reference = VM5_createReference(session.root(), 1, VID_NAME, target);
    // The new reference would lead to the one that it replaces.
    EXPECT_EQ(VM5_createReference(session.root(), 1, VID_NAME, reference), nullptr);
    EXPECT_EQ(session.error(), 23u);
    // VID_RID and VID_REF can't name a target.
    EXPECT_EQ(VM5_createReference(session.root(), 2, VID_RID, reference), nullptr);
    // Number 2 is free, so the reason can't be a replaced target as above.
    EXPECT_EQ(session.error(), 23u);

    // Removes the copied name but leaves the reference item. Following it now gives 11, like a
    // missing reference, but asking for its VID gives 7.
    VM5_deleteValue(reference, VID_NAME);
    EXPECT_EQ(VM5_getReference(session.root(), 1), nullptr);
    EXPECT_EQ(session.error(), 11u);
    EXPECT_EQ(VM5_getReferenceVid(session.root(), 1), 0);
    EXPECT_EQ(session.error(), 7u);
}

// root ── 300 car ──┬─ 301 dash ─┬─ 107 referrer
//                   │            └─ 302 page ── 100 speed (own)
//                   ├─ 100 speed (near)
//                   └─ 100 speed (later)
//        300 spare ─── 100 speed (far)
TEST(Reference, PrefersTheNearestOfEqualTargets) {
    TestSession session;
    VM5_ItemHandle car = append(session.root(), 300), spare = append(session.root(), 300);
    VM5_ItemHandle dash = append(car, 301);
    VM5_ItemHandle referrer = append(dash, 107);
    VM5_ItemHandle own = appendNamed(append(dash, 302), 100, "speed");
    VM5_ItemHandle near = appendNamed(car, 100, "speed"), later = appendNamed(car, 100, "speed");
    VM5_ItemHandle far = appendNamed(spare, 100, "speed");
    // Though made with far, the reference keeps just TID and name, so an equal item nearer to the
    // referrer is preferred.
    VM5_createReference(referrer, 1, VID_NAME, far);
    const auto target = [&] { return VM5_getReference(referrer, 1); };

    EXPECT_EQ(target(), own);
    // A subtree limits the search and includes its top item, as own shows. The referrer's subtree
    // has no item with TID 100.
    EXPECT_EQ(VM5_getReferenceSubtree(referrer, 1, spare), far);
    EXPECT_EQ(VM5_getReferenceSubtree(referrer, 1, own), own);
    EXPECT_EQ(VM5_getReferenceSubtree(referrer, 1, referrer), nullptr);
    EXPECT_EQ(referrers(own), std::set<VM5_ItemHandle>{referrer});
    EXPECT_TRUE(referrers(near).empty());

    VM5_deleteItem(own);
    EXPECT_EQ(target(), near);
    EXPECT_EQ(referrers(near), std::set<VM5_ItemHandle>{referrer});
    // near and later are equally close, so the first in order wins. Index 0 puts later ahead.
    VM5_moveItem(later, 0);
    EXPECT_EQ(target(), later);
    VM5_setUtf8(later, VID_NAME, "rpm");
    EXPECT_EQ(target(), near);
    // A detached item isn't found, so the search goes on beyond car and reaches far. The handle
    // stays usable for restoring.
    VM5_detachItem(near);
    EXPECT_EQ(target(), far);
    VM5_restoreItem(near);
    EXPECT_EQ(target(), near);
}

TEST(Reference, KnowsAllWhoReferToAnItem) {
    TestSession session;
    VM5_ItemHandle speed = appendNamed(session.root(), 100, "speed");
    VM5_ItemHandle rpm = appendNamed(session.root(), 100, "rpm");
    VM5_ItemHandle first = append(session.root(), 107), second = append(session.root(), 107);
    VM5_createReference(first, 1, VID_NAME, speed);
    VM5_createReference(second, 1, VID_NAME, speed);
    VM5_createReference(second, 2, VID_NAME, rpm);
    EXPECT_EQ(referrers(speed), (std::set<VM5_ItemHandle>{first, second}));
    EXPECT_EQ(referrers(rpm), std::set<VM5_ItemHandle>{second});
    EXPECT_TRUE(referrers(speed, second).empty()) << "the target isn't in that subtree";
    // Both references of second go with it, so speed keeps one referrer.
    VM5_deleteItem(second);
    EXPECT_EQ(referrers(speed), std::set<VM5_ItemHandle>{first});
    EXPECT_EQ(VM5_findAllReferences(speed, nullptr, nullptr, nullptr), 0u);
}

TEST(Reference, IsCheckedForIntegrity) {
    TestSession session;
    VM5_ItemHandle speed = appendNamed(session.root(), 100, "speed");
    VM5_ItemHandle rpm = appendNamed(session.root(), 100, "rpm");
    VM5_createReference(session.root(), 1, VID_NAME, speed);
    VM5_createReference(rpm, 1, VID_NAME, rpm);
    // Starts at a number that is wrong for this tree, so a count left unwritten would show.
    uint32_t count = 99;
    EXPECT_EQ(VM5_checkIntegrity(session, &count), 0u);
    EXPECT_EQ(count, 2u);
    // Now the root's reference has no target, while rpm still refers to itself. The count drops to
    // 1, so it leaves out the reference without a target.
    VM5_deleteItem(speed);
    EXPECT_EQ(VM5_checkIntegrity(session, &count), 11u);
    EXPECT_EQ(session.error(), 11u);
    EXPECT_EQ(count, 1u);
    EXPECT_EQ(VM5_checkIntegrity(session, nullptr), 11u);
}

// References remember their targets, which may become wrong after changes. In a copy of the tree, all targets
// are searched anew.
TEST(Reference, LeadsWhereItWouldInACopyWhateverWasChanged) {
    constexpr uint16_t TID_PART = 300;
    const char* const names[] = {"speed", "rpm", "oil"};
    std::mt19937 random(63);
    const auto upTo = [&](int32_t count) { return static_cast<uint16_t>(random() % count); };

    TestSession session;
    std::vector<VM5_ItemHandle> parts;
    // Makes two chains: part 1 lies in part 0, and part 3 in part 2. The changes below delete only
    // items with TID 100 or 101, so these handles stay valid.
    for (int part = 0; part < 4; ++part)
        parts.push_back(append(part % 2 ? parts.back() : session.root(), TID_PART));
    const auto change = [&] {
        VM5_ItemHandle part = parts[upTo(4)];
        const uint16_t tid = 100 + upTo(2);
        // There may be no item at this index. A new one is then made, which refills the tree after
        // deletions.
        VM5_ItemHandle item = VM5_getItem(part, tid, upTo(6));
        if (!item) item = appendNamed(part, tid, names[upTo(3)]);
        switch (upTo(7)) {
            case 0:
                return void(VM5_setUtf8(item, VID_NAME, names[upTo(3)]));
            case 1:
                return void(VM5_deleteItem(item));
            case 2:
                return void(VM5_moveItem(item, 0));
            case 3:
                // Swaps the two TIDs, as 201 - 100 = 101 and 201 - 101 = 100.
                return void(VM5_changeTid(item, 201 - tid));
            case 4:
                return void(VM5_copyItem(item, parts[upTo(4)]));
            case 5:
                return void(VM5_moveItem(parts[upTo(4)], 0));
            default:
                // Numbers run from 1 to 3, the same ones that are compared after each step.
                VM5_createReference(parts[upTo(4)], 1 + upTo(3), VID_NAME, item);
        }
    };
    // Lists TID and index of each item up to the root, because handles from two trees can't be
    // compared. Null gives an empty list, so two references without a target count as equal.
    const auto placesOf = [](VM5_ItemHandle item) {
        std::vector<int32_t> places;
        for (; item; item = VM5_getParent(item)) {
            int32_t index = 0;
            places.push_back(VM5_getTid(item, &index));
            places.push_back(index);
        }
        return places;
    };
    for (int step = 0; step < 1'000; ++step) {
        change();
        TestSession copy;
        VM5_copyItem(session.root(), copy.root());
        for (VM5_ItemHandle part : parts) {
            VM5_ItemHandle twin = copy.root();
            const std::vector<int32_t> places = placesOf(part);
            // Walks down from the root, whose own pair is last and is skipped. Part 1 has six
            // numbers: at = 4 reads the pair at 2 for part 0, then at = 2 reads the pair at 0 for
            // part 1.
            for (size_t at = places.size() - 2; at > 0; at -= 2)
                twin = VM5_getItem(twin, static_cast<uint16_t>(places[at - 2]), places[at - 1]);
            // Following the references in the original also makes them remember targets again,
            // which the next change can then make wrong.
            for (uint16_t number = 1; number <= 3; ++number)
                ASSERT_EQ(placesOf(VM5_getReference(part, number)), placesOf(VM5_getReference(twin, number)))
                    << "step " << step;
        }
    }
}
