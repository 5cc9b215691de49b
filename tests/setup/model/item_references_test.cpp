/*
 * Checks the references between setup items. A reference is a child item of the one that refers,
 * and it holds a number, the type of its target and a key such as the target's name, UUID or ID
 * number. The target is looked up by that key, so a reference can break when the target goes or
 * its key changes, and can work again once a matching item appears. The tests cover setting,
 * finding, following, copying and removing references, and the separate cross-references.
 */
#include "setup/model/item_references.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/model/open_setup.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/item_uuid.h"

using quor::RCPtr;
using testing::ElementsAre;

namespace {

class ItemReferencesTest : public testing::Test, protected OpenSetup {
  protected:
    RCPtr<SetupItem> addChannel(const std::string& name) {
        const RCPtr<SetupItem> channel = info->appendItem(TID_OUTPUT);
        channel->setUtf8(VID_NAME, name);
        return channel;
    }

    // Must stay ahead of the items below: members are initialised in order of declaration, and the
    // items are appended inside this undo scope.
    const SetupUndoScope step{*setup, "Edit"};
    const RCPtr<SetupItem> gauge = info->appendItem(TID_GAUGE);
    const RCPtr<SetupItem> oil = addChannel("Oil");
    const RCPtr<SetupItem> fuel = addChannel("Fuel");
};

} // namespace

TEST_F(ItemReferencesTest, AReferenceIsFoundFromBothEnds) {
    gauge->setReference(3, oil);
    const uint64_t written = setup->getChangeCount();
    gauge->setReference(3, oil);
    // Setting the target that is already there writes nothing.
    EXPECT_EQ(setup->getChangeCount(), written);
    EXPECT_EQ(gauge->getReference(3), oil);
    EXPECT_EQ(getReferenceTid(*gauge, 3), TID_OUTPUT);
    EXPECT_EQ(getReferenceName(*gauge, 3), "Oil");
    EXPECT_EQ(findReferenceItemTo(*gauge, *oil), gauge->findReferenceItem(3));
    EXPECT_THAT(oil->getReferrers(), ElementsAre(gauge->findReferenceItem(3)));
    EXPECT_TRUE(fuel->isUnreferenced());

    gauge->setReference(3, fuel);
    // A new target takes over the number instead of adding a second reference.
    EXPECT_EQ(gauge->itemCount(TID_REFERENCE), 1u);
    EXPECT_TRUE(oil->isUnreferenced());
    gauge->setReference(3, nullptr);
    EXPECT_TRUE(fuel->isUnreferenced());
}

TEST_F(ItemReferencesTest, ANewReferenceTakesThePlaceOfAllThatAFileHasOfItsNumber) {
    // Builds two references with the number 3 by hand, one to a name that no item has and one to
    // Oil. Setting number 3 must clear both, or the count below would be 2.
    for (const char* const name : {"Gone", "Oil"}) {
        const RCPtr<SetupItem> reference = gauge->appendItem(TID_REFERENCE);
        reference->insertValueT<uint16_t>(VID_RID, 3);
        reference->insertValueT<uint16_t>(VID_REF, TID_OUTPUT);
        reference->setUtf8(VID_NAME, name);
    }
    gauge->setReference(3, fuel);
    EXPECT_EQ(gauge->getReference(3), fuel);
    EXPECT_EQ(gauge->itemCount(TID_REFERENCE), 1u);
}

TEST_F(ItemReferencesTest, ReferencesFollowANewName) {
    gauge->setReference(1, oil);
    gauge->createReference(2, VID_NAME, *oil);
    // setName carries the new name into the references that use it as their key, both the one made
    // by setReference and the one made by createReference.
    oil->setName("Oil temperature");
    EXPECT_EQ(gauge->getReference(1), oil);
    EXPECT_EQ(gauge->getReference(2), oil);
    EXPECT_EQ(oil->getReferrers().size(), 2u);
}

TEST_F(ItemReferencesTest, OneOfManyItemsOfANameIsMeant) {
    // This second Oil has the same type and name but lies one level deeper, inside another
    // channel. Only the Oil directly under the info item is taken as the target.
    const RCPtr<SetupItem> other = addChannel("Group")->appendItem(TID_OUTPUT);
    other->setUtf8(VID_NAME, "Oil");
    gauge->setReference(1, oil);
    EXPECT_EQ(oil->getReferrers().size(), 1u);
    EXPECT_TRUE(other->isUnreferenced());
}

TEST_F(ItemReferencesTest, BrokenReferencesStayUntilTheyAreRemoved) {
    gauge->setReference(1, oil);
    gauge->setReference(2, fuel);
    setReferenceByName(*gauge, 66, TID_OUTPUT, "Water");
    oil->remove();
    // hasReference tells only that a reference with this number exists, not that its target does.
    EXPECT_TRUE(gauge->hasReference(1));
    EXPECT_TRUE(isReferenceBroken(*gauge, 1));
    EXPECT_TRUE(isReferenceBroken(*gauge, 66));
    EXPECT_FALSE(isReferenceBroken(*gauge, 2));
    // Number 66 is left out of this list although its reference exists.
    EXPECT_THAT(getReferenceNumbers(*gauge), ElementsAre(1, 2));

    // The name is looked up anew each time, so adding an item called Water mends reference 66
    // without touching it.
    addChannel("Water");
    EXPECT_FALSE(isReferenceBroken(*gauge, 66));
    EXPECT_TRUE(removeBrokenReferences(*gauge));
    // The result tells whether anything was removed, so a second call gives false.
    EXPECT_FALSE(removeBrokenReferences(*gauge));
    EXPECT_THAT(getReferenceNumbers(*gauge), ElementsAre(2));
}

TEST_F(ItemReferencesTest, AReferenceNeedsAKey) {
    gauge->setReference(1, oil);
    // Fuel has no UUID yet, so there is no key to store. The call must fail before it harms the
    // existing reference to Oil.
    EXPECT_THROW(gauge->createReference(1, VID_UUID_STR, *fuel), quor::Exception);
    EXPECT_EQ(gauge->getReference(1), oil);
    // The first argument has to be the reference item itself, not the item that owns it.
    EXPECT_THROW(updateReference(*gauge, *oil), quor::InternalException);

    oil->setUtf8(VID_UUID_STR, newUuidText());
    gauge->createReference(1, VID_UUID_STR, *oil);
    // This plain write does not reach the reference, which keeps the old UUID and breaks until
    // updateReference copies the new one.
    oil->setUtf8(VID_UUID_STR, newUuidText());
    EXPECT_TRUE(isReferenceBroken(*gauge, 1));
    updateReference(*gauge->findReferenceItem(1), *oil);
    EXPECT_EQ(gauge->getReference(1), oil);
}

TEST_F(ItemReferencesTest, AChannelIsRecognisedByWhateverNamesIt) {
    EXPECT_FALSE(refersTo(*gauge, *oil));
    // The same reference number is given a name, a UUID and an ID number as its key in turn, and
    // refersTo has to recognise the target by each.
    gauge->createReference(RID_CHANNEL, VID_NAME, *oil);
    EXPECT_TRUE(refersTo(*gauge, *oil));
    EXPECT_FALSE(refersTo(*gauge, *fuel));
    oil->setUtf8(VID_UUID_STR, newUuidText());
    gauge->createReference(RID_CHANNEL, VID_UUID_STR, *oil);
    EXPECT_TRUE(refersTo(*gauge, *oil));
    fuel->insertValueT<uint16_t>(VID_IDNUM, 7);
    gauge->createReference(RID_CHANNEL, VID_IDNUM, *fuel);
    EXPECT_TRUE(refersTo(*gauge, *fuel));
    EXPECT_FALSE(refersTo(*gauge, *gauge));
}

TEST_F(ItemReferencesTest, ReferencesMayLeadInCircles) {
    const RCPtr<SetupItem> water = addChannel("Water");
    // Oil and Fuel refer to each other, so the search has to remember where it has been or it
    // would never end.
    oil->setReference(1, fuel);
    fuel->setReference(1, oil);
    EXPECT_FALSE(isReachable(*oil, *water));
    fuel->setReference(64, water);
    // The way leads from Oil over Fuel to Water. It does not lead back, but an item always reaches
    // itself.
    EXPECT_TRUE(isReachable(*oil, *water));
    EXPECT_FALSE(isReachable(*water, *oil));
    EXPECT_TRUE(isReachable(*water, *water));
}

TEST_F(ItemReferencesTest, ReferencesAreCopiedAndRemovedWithTheirReasons) {
    const RCPtr<SetupItem> second = info->appendItem(TID_GAUGE);
    gauge->setReference(1, oil);
    second->setReference(2, fuel);
    // Copying replaces the whole set: second loses its own number 2 and gets number 1. The result
    // tells whether anything changed.
    EXPECT_TRUE(copyReferencesFrom(*second, *gauge));
    EXPECT_FALSE(copyReferencesFrom(*second, *gauge));
    EXPECT_THAT(getReferenceNumbers(*second), ElementsAre(1));

    EXPECT_EQ(oil->getReferrers().size(), 2u);
    // An item stays as long as something refers to it, so the referrers have to go first.
    EXPECT_FALSE(oil->removeIfUnreferenced());
    EXPECT_TRUE(oil->removeReferrers());
    EXPECT_TRUE(oil->removeIfUnreferenced());
    // The pointer still holds the object after its removal, and isValid is what tells that it has
    // left the setup.
    EXPECT_FALSE(oil->isValid());
}

TEST_F(ItemReferencesTest, CrossReferencesHaveAHolderOfTheirOwn) {
    setXref(*gauge, 1, VID_NAME, *oil);
    EXPECT_EQ(getXref(*gauge, 1), oil);
    // Cross-references lie under a TID_XREF item, so their numbers do not clash with those of
    // plain references. That holder goes with its last entry.
    EXPECT_FALSE(gauge->hasReference(1));
    removeXref(*gauge, 1);
    EXPECT_FALSE(getXref(*gauge, 1));
    EXPECT_EQ(gauge->itemCount(TID_XREF), 0u);
}
