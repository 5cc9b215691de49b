/*
 * Checks how the values of a CAN source are read as a signal layout and gathered into a message.
 * The tests write values to one source item, then read it with CanDbcData::read or hand it to
 * CanDbcMessage::addSignal. They cover byte masks, explicit bit positions, protected values and
 * 16-bit values for long frames.
 */
#include "setup/channels/can_signal_layout.h"

#include <gtest/gtest.h>

#include "setup/store/ids.h"
#include "setup/store/session.h"

class CanSignalLayoutTest : public testing::Test {
  protected:
    Velmora5::Session session;
    // Needs the session, so it must be declared after it.
    SetupItemAdaptor source = SetupItemAdaptor(session.root()).appendItem(TID_SOURCE);
};

// The lowest mask bit gives the first byte: 0b1100 starts at byte 2, which is bit 16. In
// big-endian order the start lies in the last byte, so the same mask gives 24.
TEST_F(CanSignalLayoutTest, OlderSourcesTellTheirBytes) {
    const struct {
        uint8_t mask;
        // A code for the data type, not a number of bits: 0x100 gives 32 bits.
        uint32_t width;
        bool isLittleEndian;
        uint16_t startBit;
        uint16_t length;
        CanDataType type;
    } cases[] = {
        {0b100, 0, true, 16, 8, CanDataType::Unsigned},    {0b1100, 0, true, 16, 16, CanDataType::Unsigned},
        {0b1100, 0, false, 24, 16, CanDataType::Unsigned}, {0b10, 0x100, true, 8, 32, CanDataType::Float},
        {0b1, 0x200, false, 56, 64, CanDataType::Double},  {0b1, 0x300, true, 0, 32, CanDataType::Unsigned},
        {0b1, 0x400, true, 0, 64, CanDataType::Unsigned},
    };
    EXPECT_FALSE(CanDbcData::read(source));
    for (const auto& each : cases) {
        source.insertValueT<uint8_t>(VID_CANMASK, each.mask);
        source.insertValueT<uint32_t>(VID_CAN_DATA_TYPE, each.width);
        source.insertValueT<uint8_t>(VID_BOOL, each.isLittleEndian);
        const std::optional<CanDbcData> signal = CanDbcData::read(source);
        ASSERT_TRUE(signal);
        EXPECT_EQ(signal->startBit, each.startBit);
        EXPECT_EQ(signal->length, each.length);
        EXPECT_EQ(signal->dataType, each.type);
    }
}

TEST_F(CanSignalLayoutTest, SignalsBringTheirMessage) {
    CanDbcMessage message;
    source.insertValueT<uint8_t>(VID_CAN_DBC_START_BIT, 12);
    source.insertValueT<uint8_t>(VID_CAN_DBC_LENGTH, 10);
    EXPECT_FALSE(message.addSignal(source)) << "without an identifier";
    // 0x2460 shifted right by 5 bits is the standard identifier 0x123.
    source.insertValueT<uint16_t>(VID_CAN_OUTPUT, 0x2460);
    source.insertValueT<uint32_t>(VID_CAN_DBC_MULTIPLEX_INDEX, 3);
    source.insertValueT<uint8_t>(VID_CAN_MULTIPLEX_LENGTH, 4);
    ASSERT_TRUE(message.addSignal(source));
    EXPECT_EQ(message.id, quor::CanId::standard(0x123));
    EXPECT_TRUE(message.isMultiplexed);
    EXPECT_EQ(message.multiplexIndex, 3u);
    EXPECT_EQ(message.multiplexLength, 4);
    EXPECT_FALSE(message.rate || message.parameter);
    EXPECT_EQ(message.signals.at(0).startBit, 12);
    EXPECT_EQ(message.signals.at(0).length, 10);
}

TEST_F(CanSignalLayoutTest, ProtectedSourcesHaveValuesOfTheirOwn) {
    source.insertValueT<uint8_t>(VID_CAN_DBC_START_BIT, 1);
    source.insertValueT<uint8_t>(VID_PROTECTED_CAN_DBC_START_BIT, 20);
    source.insertValueT<uint8_t>(VID_PROTECTED_CAN_DBC_LENGTH, 7);
    // Swapping the bytes in each half gives 0xC7F78800, and shifting that right by 3 bits gives
    // 0x18FEF100.
    source.insertValueT<uint32_t>(VID_PROTECTED_EXT_CAN_CODE, 0xF7C70088);
    CanDbcMessage message;
    ASSERT_TRUE(message.addSignal(source));
    EXPECT_EQ(message.id, quor::CanId::extended(0x18FEF100));
    EXPECT_EQ(message.signals.at(0).startBit, 20);
}

TEST_F(CanSignalLayoutTest, LongFramesHaveSignalsBeyondTheFirstBytes) {
    // 500 doesn't fit in 8 bits. These values win over the mask, which would give byte 0.
    source.insertValueT<uint16_t>(VID_CAN_DBC_START_BIT_16, 500);
    source.insertValueT<uint16_t>(VID_CAN_DBC_LENGTH_16, 12);
    source.insertValueT<uint8_t>(VID_CANMASK, 1);
    EXPECT_EQ(CanDbcData::read(source)->startBit, 500);
    EXPECT_EQ(CanDbcData::read(source)->length, 12);
}
