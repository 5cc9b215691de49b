/*
 * Checks which items a setup gains when a data set is chosen for a Z800 on a CAN port, and what
 * stays when the choice changes. The tests make a choice through choose() and then read the setup
 * itself: item counts, source positions, bit masks and scaling. The z800 member is made before the
 * first choice, so its later answers show that it reads the setup live.
 */
#include "can/receive/dudaz_z800.h"

#include "can/can_setup.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_scaling.h"
#include "setup/sensors/sensor_items.h"

using quor::CanId;
using quor::String;

namespace {

class DudazZ800s : public testing::Test, protected CanSetup {
  protected:
    DudazZ800s() : CanSetup(DISPLAY_KLX_JW7) {}

    void choose(uint8_t type, uint32_t portNumber = 1) {
        edit([&] { DudazZ800(*setup, portNumber).setDataSet(type, DudazZ800::usualCanId(type)); });
    }
    // Channel names count ports from one, so port number 1 has the suffix P2. Channels of port 0
    // can't be found with this.
    quor::RCPtr<SetupItem> channel(const String& name) const {
        return setup->findChannelItem(name + "_Z800_P2");
    }
    uint64_t positionOf(const String& name) const {
        return getRootSourceItem(channel(name))->getInteger(VID_IDNUM);
    }

    const DudazZ800 z800{*setup, 1};
    // Taken before a choice is made, so that a difference from it counts just the added channels.
    const uint32_t ownOutputs = info->itemCount(TID_OUTPUT);
};

TEST_F(DudazZ800s, HaveAChannelForEachValueAndFlag) {
    EXPECT_EQ(z800.canId(), CanId(256));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { choose(1); }));
    EXPECT_EQ(info->itemCount(TID_DUDAZ_CAN_SOURCE), 70u);
    EXPECT_EQ(info->itemCount(TID_OUTPUT) - ownOutputs, 70u + 111 + 49 + 8);
    EXPECT_EQ(channel("RPM")->getReference(RID_INPUT)->getString(VID_NAME), "RPM_Z800_P2_Raw");
    EXPECT_EQ(channel("RPM")->getReference(RID_INPUT)->getInteger(VID_CANCODE), 190u);
    // The last number is a bit number, not a mask. Bit 8 gives 256, so the masks are wider than
    // one byte.
    const std::tuple<const char*, unsigned, int> flags[] = {{"Diag_EGT3_ERR", 65, 6},
                                                            {"Stat_RPM Limit Exceeded", 65, 8},
                                                            {"Stat_ORB Table 2 Active", 66, 6},
                                                            {"Stat_Digital Input 1", 66, 8},
                                                            {"Diag_RESET_EXT", 60, 7}};
    for (const auto& [name, position, bit] : flags) {
        EXPECT_EQ(positionOf(name), position) << name;
        EXPECT_EQ(getSensorBitmask(*channel(name)->getReference(RID_SENSOR)), 1u << bit) << name;
    }
    // 0x1234 is 4660. The two duty cycles share position 46: one takes the high byte 0x12, the
    // other the low byte 0x34. Fuel Used is scaled by 0.01 to 46.6, and Gear keeps the number as
    // it is.
    const std::tuple<const char*, unsigned, double> values[] = {{"Auxiliary O/P 3 Duty Cycle", 46, 0x12},
                                                                {"Auxiliary O/P 4 Duty Cycle", 46, 0x34},
                                                                {"Fuel Used", 44, 46.6},
                                                                {"Gear", 52, 4660}};
    for (const auto& [name, position, value] : values) {
        EXPECT_EQ(positionOf(name), position) << name;
        EXPECT_DOUBLE_EQ(ChannelScaling(channel(name)->getReference(RID_SENSOR).get()).rawToValue(0x1234),
                         value);
    }

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { choose(3); }));
    EXPECT_EQ(info->itemCount(TID_DUDAZ_CAN_SOURCE), 84u);
    // The 219 channels of set 3 replace the 238 of set 1 instead of joining them.
    EXPECT_EQ(info->itemCount(TID_OUTPUT) - ownOutputs, 84u + 93 + 42);
    EXPECT_EQ(std::tuple(z800.dataSetType(), z800.canId(), positionOf("Stat_SW Input 6")),
              std::tuple(3, CanId(232), 82u));
    edit([&] { // some files have both forms of the identifier
        for (uint32_t index = 0; index < info->itemCount(TID_DUDAZ_CAN_SOURCE); ++index)
            info->itemAt(TID_DUDAZ_CAN_SOURCE, index)->insertValueT<uint32_t>(VID_EXT_CAN_CODE, 0x400);
        z800.setCanId(CanId(2047));
    });
    // The extended code that each source got above must not win over the identifier set after it.
    EXPECT_EQ(z800.canId(), CanId(2047));
    // 2047 is 0x7FF. Shifted left by five bits it is 0xFFE0, and with its two bytes swapped
    // 0xE0FF.
    EXPECT_EQ(getRootSourceItem(channel("Gear"))->getInteger(VID_CANCODE), 0xE0FFu);
    EXPECT_THROW(choose(2), quor::InternalException);
    EXPECT_EQ(info->itemCount(TID_OUTPUT), ownOutputs);
}

TEST_F(DudazZ800s, ShareTheirSensorsAndLeaveTheUsersChannels) {
    choose(1);
    history.undo();
    choose(1);
    const uint32_t scalars = info->itemCount(TID_SCALAR);
    choose(1, 0);
    // The second port uses the scalar items that the first one made.
    EXPECT_EQ(info->itemCount(TID_SCALAR), scalars);
    edit([&] { addChannel(*setup, ChannelKind::Logic, "Shift")->setReference(RID_INPUT, channel("RPM")); });
    choose(3);
    // RPM is looked up after the change to set 3, so the user's channel must point to the RPM
    // channel that exists now.
    EXPECT_EQ(setup->findChannelItem("Shift")->getReference(RID_INPUT), channel("RPM"));
    choose(0);
    EXPECT_EQ(DudazZ800(*setup, 0).dataSetType(), 1);
    choose(0, 0);
    // The one output left over is Shift, which no data set made.
    EXPECT_EQ(info->itemCount(TID_OUTPUT), ownOutputs + 1);
    EXPECT_EQ(info->itemCount(TID_SCALAR), scalars);
}

} // namespace
