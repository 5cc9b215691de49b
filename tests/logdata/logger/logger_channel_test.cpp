#include "logdata/logger/logger_channel.h"

#include <gmock/gmock.h>

#include "logdata/logger/logging_setup.h"
#include "setup/channels/input_modifier_chain.h"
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
    EXPECT_EQ(logged("Sum").rate(), LoggerChannel::notLogged);
    EXPECT_EQ(logged("Oil").rate(), 3);
    EXPECT_EQ(logged("Water").rate(), 5);
}

TEST_F(LoggerChannels, AreEmptyUnlessEveryInputLeadsToASource) {
    const SetupUndoScope scope(*setup, "Break");
    setup->findChannelItem("Water")->removeReference(RID_INPUT);
    EXPECT_FALSE(logged("Sum"));
    setup->findChannelItem("Oil")->setReference(RID_INPUT, setup->findChannelItem("Oil"));
    EXPECT_FALSE(logged("Oil"));
    EXPECT_EQ(logged("Oil").name(), "");
}

class LoggedChannels : public testing::Test, protected LoggingSetup {};

TEST_F(LoggedChannels, GiveTheirRateToAllTheirSources) {
    addDerived("Sum", TID_MATHS, {"Oil", "Water"});
    logged("Sum").setRate(8);
    EXPECT_THAT(rates(), testing::ElementsAre(8, 8, 255));

    if (const SetupUndoScope scope(*setup, "Index"); true)
        input("Oil")->insertValueT<uint8_t>(VID_LOG_INDEX, 1);
    logged("Sum").setRate(LoggerChannel::notLogged);
    EXPECT_FALSE(input("Oil")->hasValue(VID_ABS_RATE) || input("Oil")->hasValue(VID_LOG_INDEX));
    EXPECT_FALSE(input("Water")->hasValue(VID_ABS_RATE));
}

TEST_F(LoggedChannels, RaiseTheirInputsAndLeaveThemWhatTheUserChose) {
    addDerived("Sum", TID_MATHS, {"Oil", "Water"});
    addDerived("Oil F", TID_SCALAR, {"Oil"});
    constexpr int off = LoggerChannel::notLogged;
    const struct {
        const char* channel;
        int rate;
        std::vector<int> after; // of Oil, Water and Sum
    } choices[] = {
        {"Oil", 0, {0, off, off}},   {"Sum", 7, {0, 7, 7}},   {"Water", 9, {0, 7, 7}},
        {"Sum", 3, {0, 3, 3}},       {"Oil F", 4, {3, 3, 3}}, {"Sum", off, {4, 9, off}},
        {"Oil", off, {off, 9, off}},
    };
    for (const auto& choice : choices) {
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { logged(choice.channel).setRate(uint8_t(choice.rate)); }));
        EXPECT_EQ((std::vector<int>{logged("Oil").rate(), logged("Water").rate(), logged("Sum").rate()}),
                  choice.after)
            << choice.channel << " at " << choice.rate;
    }
}

TEST_F(LoggedChannels, AreListedWhenALogCanTellThem) {
    addDerived("Timer", TID_STOPWATCH, {"Oil"});
    addDerived("Mixed", TID_MATHS, {"Oil", "Timer"});
    addDerived("Table", TID_FUNCTION, {"Water"});
    addDerived("Loop", TID_SCALAR, {});
    if (const SetupUndoScope scope(*setup, "Edit"); true) {
        item("Loop")->setReference(RID_INPUT, item("Loop"));
        InputModifierChain(item("Oil"), RID_INPUT).addFilter();
        input("Fuel")->insertValueT<uint16_t>(VID_IDNUM, 300);
    }
    std::vector<std::string> names;
    for (const LoggerChannel& channel : LoggerChannel::listAll(*setup))
        if (!channel.getChannel()->item()->isPredefined()) names.push_back(channel.name().toUtf8());
    EXPECT_THAT(names, testing::ElementsAre("Oil", "Water", "Table"));
}

} // namespace
