/*
 * Checks that a new mode for a CAN port removes the channels that the port received, together with
 * their sources, as one undo step. The fixture builds two ports and channels that differ in port,
 * predefined mark and source, so that the names left over show which rule applied.
 */
#include "setup/channels/can_receive.h"

#include <algorithm>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/base/exception.h"
#include "setup/channels/channel_setup.h"

using testing::ElementsAre;

namespace {

class CanReceiveTest : public testing::Test, protected ChannelSetup {
  protected:
    CanReceiveTest() {
        const SetupUndoScope scope(*setup, "Add ports");
        for (int port = 0; port < 2; ++port) {
            info->appendItem(TID_CONNECTION);
            setup->getRoot()->appendItem(EQUIP_EXTERNAL);
        }
        for (const char* const name : {"Rpm", "Gear", "Own"}) {
            // The comparison yields 1 for Gear and 0 for Rpm and Own.
            const uint32_t port = name == std::string("Gear");
            const quor::RCPtr<SetupItem> channel = addChannel(*setup, ChannelKind::Scalar, name);
            channel->setReference(RID_INPUT, addCanSource(*setup, name, port));
            if (name == std::string("Own")) channel->insertValueT<uint8_t>(VID_PREDEFINED, 1);
        }
        addChannel(*setup, ChannelKind::Scalar, "Oil");
    }
    std::vector<std::string> names() const {
        std::vector<std::string> found;
        for (const auto& channel : channels.rows()) found.push_back(channel->name().toUtf8());
        std::ranges::sort(found);
        return found;
    }
};

} // namespace

TEST_F(CanReceiveTest, ChangingAPortsModeRemovesWhatItReceivedInOneStep) {
    ASSERT_THAT(names(), ElementsAre("Gear", "Gear - CAN", "Oil", "Own", "Own - CAN", "Rpm", "Rpm - CAN"));
    const unsigned position = history.position();
    // Neither the mode that the port already has nor a port that doesn't exist adds to the
    // history.
    setPortMode(*setup, 0, CanPortMode::Receive);
    setPortMode(*setup, 5, CanPortMode::Obdii);
    EXPECT_EQ(history.position(), position);
    EXPECT_THROW(setPortMode(*setup, 0, CanPortMode::None), quor::InternalException);

    // Rpm goes with its source. Gear stays because it is on port 1, Own because it is predefined
    // and Oil because it has no CAN source.
    setPortMode(*setup, 0, CanPortMode::Obdii);
    EXPECT_THAT(names(), ElementsAre("Gear", "Gear - CAN", "Oil", "Own", "Own - CAN"));
    EXPECT_EQ(getPortMode(*setup, 0), CanPortMode::Obdii);
    EXPECT_EQ(history.position(), position + 1);
    history.undo();
    EXPECT_THAT(names(), ElementsAre("Gear", "Gear - CAN", "Oil", "Own", "Own - CAN", "Rpm", "Rpm - CAN"));
    EXPECT_EQ(getPortMode(*setup, 0), CanPortMode::Receive);
}
