#include "logdata/logger/logger_channel.h"

#include <gtest/gtest.h>

#include "support/edit_checks.h"
#include "support/new_setup.h"

namespace {

class LoggerChannels : public testing::Test, protected NewSetup {
  protected:
    LoggerChannels() {
        const SetupUndoScope scope(*setup, "Add channels");
        const auto sum = addChannelWithTID(*setup, TID_MATHS, "Sum");
        for (uint16_t number = 1; const char* name : {"Oil", "Water"}) {
            const auto channel = addChannel(*setup, ChannelKind::Scalar, name);
            channel->setReference(RID_INPUT, addCanSource(*setup, quor::String(name) + "_raw", 0));
            sum->setReference(number++, channel);
        }
    }

    LoggerChannel logged(const char* name) { return LoggerChannel(channels.findByName(name)); }
};

TEST_F(LoggerChannels, HaveTheRateOfTheirSlowestSource) {
    logged("Oil").setRate(3);
    EXPECT_EQ(logged("Sum").rate(), LoggerChannel::notLogged);
    logged("Water").setRate(5);
    EXPECT_EQ(logged("Sum").rate(), 5);
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { logged("Sum").setRate(LoggerChannel::notLogged); }));
    EXPECT_EQ(logged("Oil").rate(), LoggerChannel::notLogged);
}

TEST_F(LoggerChannels, AreEmptyUnlessEveryInputLeadsToASource) {
    const SetupUndoScope scope(*setup, "Break");
    setup->findChannelItem("Water")->removeReference(RID_INPUT);
    EXPECT_FALSE(logged("Sum"));
    setup->findChannelItem("Oil")->setReference(RID_INPUT, setup->findChannelItem("Oil"));
    EXPECT_FALSE(logged("Oil"));
    EXPECT_EQ(logged("Oil").name(), "");
}

} // namespace
