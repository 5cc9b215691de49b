/*
 * Checks how LoggerChannel reads and sets the logging rate of a channel through the sources that
 * it is computed from. Setting a rate passes it on to the sources, and reading gives the slowest
 * of theirs, so a derived channel has no rate of its own to keep in step. Tests that edit items
 * directly open a SetupUndoScope for it, whereas setRate() is called outside one.
 */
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
            // Each channel reads a CAN source of its own, and Sum reads the two channels as inputs
            // 1 and 2.
            channel->setReference(RID_INPUT, addCanSource(*setup, quor::String(name) + "_raw", 0));
            sum->setReference(number++, channel);
        }
    }

    LoggerChannel logged(const char* name) { return LoggerChannel(channels.findByName(name)); }
};

TEST_F(LoggerChannels, HaveTheRateOfTheirSlowestSource) {
    logged("Oil").setRate(3);
    // One source without a rate is enough for Sum not to be logged. Once both have one, the higher
    // code, 5, is the slower rate and counts.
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
    // A channel that reads itself never leads to a source, and the search for one has to end all
    // the same.
    setup->findChannelItem("Oil")->setReference(RID_INPUT, setup->findChannelItem("Oil"));
    EXPECT_FALSE(logged("Oil"));
    EXPECT_EQ(logged("Oil").name(), "");
}

class LoggedChannels : public testing::Test, protected LoggingSetup {};

TEST_F(LoggedChannels, GiveTheirRateToAllTheirSources) {
    addDerived("Sum", TID_MATHS, {"Oil", "Water"});
    logged("Sum").setRate(8);
    EXPECT_THAT(rates(), testing::ElementsAre(8, 8, 255));

    // The if statement limits the undo scope to this one edit, so that it is closed before
    // setRate() is called.
    if (const SetupUndoScope scope(*setup, "Index"); true)
        input("Oil")->insertValueT<uint8_t>(VID_LOG_INDEX, 1);
    logged("Sum").setRate(LoggerChannel::notLogged);
    EXPECT_FALSE(input("Oil")->hasValue(VID_ABS_RATE) || input("Oil")->hasValue(VID_LOG_INDEX));
    EXPECT_FALSE(input("Water")->hasValue(VID_ABS_RATE));
}

TEST_F(LoggedChannels, StayLoggedWithOtherInputs) {
    addDerived("Sum", TID_MATHS, {"Oil"});
    const auto read = [&](const char* input) {
        const SetupUndoScope scope(*setup, "Choose input");
        keepLogged(item("Sum"), [&] { item("Sum")->setReference(2, item(input)); });
    };
    logged("Fuel").setRate(5);
    read("Water");
    EXPECT_THAT(rates(), testing::ElementsAre(255, 255, 5)) << "Sum wasn't logged";
    logged("Sum").setRate(3);
    read("Fuel");
    EXPECT_THAT(rates(), testing::ElementsAre(3, 3, 5)) << "Fuel had a rate already";
    // Without a rate for Fuel, Sum isn't logged and has nothing to pass on. Reading Water again
    // makes it logged at 3, and only then does the change to Fuel give Fuel that rate.
    logged("Fuel").setRate(LoggerChannel::notLogged);
    read("Water");
    read("Fuel");
    EXPECT_THAT(rates(), testing::ElementsAre(3, 3, 3));
}

TEST_F(LoggedChannels, AreListedWhenALogCanTellThem) {
    addDerived("Timer", TID_STOPWATCH, {"Oil"});
    addDerived("Mixed", TID_MATHS, {"Oil", "Timer"});
    addDerived("Table", TID_FUNCTION, {"Water"});
    addDerived("Loop", TID_SCALAR, {});
    addDerived("Economy", TID_MATHS, {"Oil", "Fuel"});
    if (const SetupUndoScope scope(*setup, "Edit"); true) {
        item("Loop")->setReference(RID_INPUT, item("Loop"));
        InputModifierChain(item("Oil"), RID_INPUT).addFilter();
        input("Fuel")->insertValueT<uint16_t>(VID_IDNUM, 300);
    }
    std::vector<std::string> names;
    for (const LoggerChannel& channel : LoggerChannel::listAll(*setup))
        if (!channel.getChannel()->item()->isPredefined()) names.push_back(channel.name().toUtf8());
    // One unsuitable input is enough to leave a channel out: Mixed goes with Timer, and Economy
    // with Fuel. Oil stays in spite of its filter.
    EXPECT_THAT(names, testing::ElementsAre("Oil", "Water", "Table"));
}

} // namespace
