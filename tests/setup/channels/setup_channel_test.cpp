/*
 * Checks how a setup item and its channel belong together and how channels find what they are
 * computed from. Sources are set as references inside undo scopes, and the channels are then asked
 * for their direct source, their root source and their flags. The last test writes references in
 * an old layout and clones the setup to see them converted.
 */
#include "setup/channels/setup_channel.h"

#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/channels/channel_setup.h"
#include "setup/model/item_references.h"

using quor::RCPtr;

namespace {

class SetupChannelTest : public testing::Test, protected ChannelSetup {
  protected:
    UnifiedChannel& oil = add(ChannelKind::Scalar, "Oil");
    UnifiedChannel& fuel = add(ChannelKind::Scalar, "Fuel");
};

} // namespace

TEST_F(SetupChannelTest, AnItemHasOneChannel) {
    EXPECT_THROW(SetupChannel(oil.item(), channels.master()), quor::InternalException);
    EXPECT_EQ(oil.item()->getChannel(), oil.setupChannel());
}

TEST_F(SetupChannelTest, WhatIsComputedFromAChannelFollowsIt) {
    const RCPtr<SetupItem> source = addItem(TID_SOURCE, "Source");
    {
        const SetupUndoScope scope(*setup, "Connect");
        oil.setSource(1, channelOfItem(source));
        fuel.setSource(1, &oil);
    }
    EXPECT_EQ(oil.source(), source->getChannel());
    // The root source is found through Oil, while the displayed name is that of the direct source.
    EXPECT_EQ(fuel.rootSource(), source->getChannel());
    EXPECT_EQ(fuel.sourceDisplayName(), "Oil");
    EXPECT_FALSE(oil.flags() & ChannelFlag::Can);
    {
        const SetupUndoScope scope(*setup, "Receive");
        // Only the source changes here, yet Oil has to gain the CAN flag, so flags must follow
        // later edits of a source.
        source->setInteger(VID_CAN_OUTPUT, 0x100);
    }
    EXPECT_TRUE(oil.flags() & ChannelFlag::Can);
    EXPECT_TRUE(oil.isSourceCan());
    EXPECT_EQ(oil.sourceDisplayName(), "Source - CAN");
}

TEST_F(SetupChannelTest, OnlyNumbersAndInputsAreSources) {
    const SetupUndoScope scope(*setup, "Connect");
    oil.setSource(1, &fuel);
    EXPECT_EQ(oil.source(), fuel.setupChannel());
    oil.setSource(1, &add(ChannelKind::Text, "Text"));
    EXPECT_EQ(oil.source(), nullptr);
}

TEST_F(SetupChannelTest, OldReferencesOfAFamilyAreMoved) {
    oil.changeSensorType(TID_BIT_STRING);
    {
        // Fuel is made the raw companion of Oil through a reference held by Oil. In the clone the
        // link is held by the companion instead and points back to Oil, while ordinary reference 2
        // stays where it was.
        const SetupUndoScope scope(*setup, "Write as an old program did");
        oil.item()->setReference(RID_RAW_COMPANION, fuel.item());
        oil.item()->setReference(2, fuel.item());
    }
    const std::shared_ptr<::Setup> copy = setup->clone();
    const RCPtr<SetupItem> primary = copy->getInfoItem()->itemAt(TID_OUTPUT, 0);
    const RCPtr<SetupItem> raw = copy->getInfoItem()->itemAt(TID_OUTPUT, 1);
    EXPECT_EQ(getXref(*primary, RID_RAW_COMPANION), raw);
    EXPECT_EQ(getXref(*raw, RID_SENSOR_OUTPUT), primary);
    EXPECT_FALSE(primary->hasReference(RID_RAW_COMPANION));
    EXPECT_EQ(primary->getReference(2), raw);
    EXPECT_EQ(unifiedChannelOfItem(raw), unifiedChannelOfItem(primary));
}
