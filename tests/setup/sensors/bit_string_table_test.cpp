#include "setup/sensors/bit_string_table.h"

#include <gtest/gtest.h>

#include "setup/store/ids.h"
#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

TEST(BitStringTable, ReadsMasksOfEveryWidth) {
    const Velmora5::Session session;
    SetupItemAdaptor sensor = SetupItemAdaptor(session.root()).appendItem(TID_BIT_STRING);
    BitStringTable table;
    EXPECT_FALSE(table.load(sensor));
    sensor.insertValueT<uint16_t>(VID_BITMASK, 5);
    sensor.insertValueT<uint64_t>(VID_BITMASK_64, 0);
    SetupItemAdaptor entry = sensor.appendItem(TID_GROUP);
    entry.insertValueT<uint16_t>(VID_BITMASK, 5);
    entry.insertValueT<uint64_t>(VID_BITMASK_64, 0);
    ASSERT_TRUE(table.load(sensor));
    EXPECT_EQ(table.mask, 0u);
    EXPECT_EQ(table.items[0].mask, 5u);

    table.mask = 0x100000001;
    table.save(sensor);
    EXPECT_EQ(sensor.getValueTP<uint32_t>(VID_LONG_BITMASK), 1u);
    EXPECT_EQ(entry.getValueTP<uint64_t>(VID_BITMASK_64), 5u);
}

TEST(BitStringTable, OfOldSetupsTellByTheirOrderHowToMatch) {
    const Velmora5::Session session;
    for (const bool isDescending : {true, false}) {
        SetupItemAdaptor sensor = SetupItemAdaptor(session.root()).appendItem(TID_BIT_STRING);
        BitStringTable{.items = {{2, 1, "a"}, {1, isDescending ? 2u : 0u, "b"}}}.save(sensor);
        BitStringTable table;
        table.load(sensor);
        EXPECT_FALSE(table.matchOnValue);
        sensor.deleteValue(VID_KEY_ID);
        table.load(sensor);
        EXPECT_EQ(table.matchOnValue, isDescending);
    }
}
