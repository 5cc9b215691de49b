#include "logdata/stf/can_transmit_setup.h"

#include <gtest/gtest.h>

#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

using qtr::CanTransmitSetup;

namespace {

CanTransmitSetup sampleOfBothBuses() {
    CanTransmitSetup setup{.isEnabled = true, .messagesByBus = {}};
    setup.messagesByBus[1] = {{.name = "Status",
                               .id = quor::CanId::extended(0x1ABCDEF0),
                               .length = 8,
                               .periodMs = 500,
                               .signals = {{.name = "Gear",
                                            .loggerChannel = -3,
                                            .startBit = 12,
                                            .length = 4,
                                            .valueType = 1,
                                            .isLittleEndian = true,
                                            .aliases = {{"Neutral", 0}, {"Reverse", ~uint64_t(0)}}},
                                           {.name = "Oil", .aliases = {}}}},
                              {.name = "Lap", .id = quor::CanId::standard(0x7FF), .signals = {}}};
    setup.messagesByBus[0] = {};
    return setup;
}

} // namespace

TEST(CanTransmitSetups, AreReadBackFromALog) {
    const Velmora5::Session session;
    const CanTransmitSetup setup = sampleOfBothBuses();
    EXPECT_EQ(CanTransmitSetup::load(session.root()), CanTransmitSetup());
    setup.save(session.root());
    EXPECT_EQ(CanTransmitSetup::load(session.root()), setup);

    CanTransmitSetup changed = setup;
    changed.messagesByBus[1].pop_back();
    changed.save(session.root());
    EXPECT_EQ(CanTransmitSetup::load(session.root()), changed);
    CanTransmitSetup().save(session.root());
    EXPECT_EQ(CanTransmitSetup::load(session.root()), CanTransmitSetup());
}

TEST(CanTransmitSetups, AreNotWrittenWithoutAChange) {
    const Velmora5::Session session;
    CanTransmitSetup().save(session.root());
    EXPECT_TRUE(Velmora5::getTypeList(session.root()).empty());

    sampleOfBothBuses().save(session.root());
    SetupItemAdaptor message = SetupItemAdaptor(session.root())
                                   .getItem(TID_CAN_TRANSMIT, 0)
                                   .getItem(TID_CHANNEL, 1)
                                   .getItem(TID_MESSAGE, 0);
    ASSERT_TRUE(message.setString(VID_COMMENT, "Only newer programs know this"));
    CanTransmitSetup::load(session.root()).save(session.root());
    EXPECT_EQ(message.getString(VID_COMMENT), "Only newer programs know this");
}
