#include <gtest/gtest.h>

#include "setup/model/open_setup.h"
#include "setup/model/setup_group.h"
#include "setup/model/setup_undo_scope.h"
#include "setup/store/store_items.h"

using quor::RCPtr;

namespace {

/// Whether the nodes below an item are those of its store's items, in the same order.
testing::AssertionResult mirrorsStore(const RCPtr<SetupItem>& item) {
    for (const uint16_t tid : item->getTypeList()) {
        const RCPtr<SetupGroup> group = item->findGroup(tid);
        if (!group || group->count() != VM5_getItemCount(item->storeItem(), tid))
            return testing::AssertionFailure() << "other items of TID " << tid;
        for (uint32_t index = 0; index < group->count(); ++index) {
            const RCPtr<SetupItem> child = group->itemAt(index);
            if (child->storeItem() != Velmora5::getItemAt(item->storeItem(), tid, index))
                return testing::AssertionFailure() << "another item at " << tid << ":" << index;
            if (const auto below = mirrorsStore(child); !below) return below;
        }
    }
    return testing::AssertionSuccess();
}

class SetupNodesTest : public testing::Test, protected OpenSetup {};

} // namespace

TEST_F(SetupNodesTest, AStepIsUndoneAndRedoneAsOne) {
    EXPECT_FALSE(setup->isModified());
    {
        const SetupUndoScope scope(*setup, "Add channel");
        const RCPtr<SetupItem> channel = info->appendItem(TID_OUTPUT);
        channel->setName("Oil");
        info->insertItem(TID_OUTPUT, 0)->setName("Fuel");
        info->setReference(1, channel);
    }
    EXPECT_TRUE(setup->isModified());
    EXPECT_EQ(history.position(), 1u);
    EXPECT_EQ(info->getReference(1), info->itemAt(TID_OUTPUT, 1));
    EXPECT_TRUE(mirrorsStore(setup->getRoot()));
    history.undo();
    EXPECT_EQ(info->itemCount(TID_OUTPUT), 0u);
    EXPECT_FALSE(setup->isModified());
    EXPECT_TRUE(mirrorsStore(setup->getRoot()));
    history.redo();
    EXPECT_TRUE(mirrorsStore(setup->getRoot()));
    ASSERT_EQ(info->itemCount(TID_OUTPUT), 2u);
    EXPECT_EQ(info->getReference(1), info->itemAt(TID_OUTPUT, 1));
    EXPECT_EQ(info->itemAt(TID_OUTPUT, 1)->getReferrers().size(), 1u);
}

TEST_F(SetupNodesTest, CopiesHoldAllThatTheirOriginalsHold) {
    const SetupUndoScope scope(*setup, "Copy");
    const RCPtr<SetupItem> original = info->appendItem(TID_OUTPUT);
    original->setString(VID_NAME, L"Öl °C");
    original->setRawString(VID_UNITS,
                           "\xB0"
                           "C");
    original->setUtf8(VID_FORMAT, "");
    original->insertValueT<double>(VID_MAX, 0.1);
    original->insertData(std::string(100000, 'x'));
    original->appendItem(TID_GROUP)->appendItem(TID_GROUP)->setUtf8(VID_NAME, "deep");

    const RCPtr<SetupItem> copy = info->appendItem(TID_OUTPUT);
    copy->copyFrom(*original);
    EXPECT_TRUE(copy->isEqual(*original));
    EXPECT_TRUE(info->appendCopyOf(*original)->isEqual(*original));
    EXPECT_TRUE(mirrorsStore(setup->getRoot()));
}
