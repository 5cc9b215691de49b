/*
 * Stores tables that turn the bits of a value into text, reads them back and looks values up in
 * them. The store tests write some values by hand, in the forms older setups have, and check what
 * loading makes of them. The lookup test needs no store and sets up its table directly.
 */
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
    // A 64-bit zero beside a 16-bit 5 is read in two ways. For the sensor the zero counts, so its
    // mask is 0; for an entry it gives way to the narrower value, so its mask is 5.
    sensor.insertValueT<uint64_t>(VID_BITMASK_64, 0);
    SetupItemAdaptor entry = sensor.appendItem(TID_GROUP);
    entry.insertValueT<uint16_t>(VID_BITMASK, 5);
    entry.insertValueT<uint64_t>(VID_BITMASK_64, 0);
    ASSERT_TRUE(table.load(sensor));
    EXPECT_EQ(table.mask, 0u);
    EXPECT_EQ(table.items[0].mask, 5u);

    // Needs 33 bits, so the 32-bit value can keep only the lower part, which is 1.
    table.mask = 0x100000001;
    table.save(sensor);
    EXPECT_EQ(sensor.getValueTP<uint32_t>(VID_LONG_BITMASK), 1u);
    EXPECT_EQ(entry.getValueTP<uint64_t>(VID_BITMASK_64), 5u);
}

TEST(BitStringTable, OfOldSetupsTellByTheirOrderHowToMatch) {
    const Velmora5::Session session;
    for (const bool isDescending : {true, false}) {
        SetupItemAdaptor sensor = SetupItemAdaptor(session.root()).appendItem(TID_BIT_STRING);
        // By priority, "b" comes before "a", so the masks run 2, 1 in the descending case and 0, 1
        // in the other. Without VID_KEY_ID, a descending order is taken to mean matching on the
        // whole value.
        BitStringTable{.items = {{2, 1, "a"}, {1, isDescending ? 2u : 0u, "b"}}}.save(sensor);
        BitStringTable table;
        table.load(sensor);
        EXPECT_FALSE(table.matchOnValue);
        sensor.deleteValue(VID_KEY_ID);
        table.load(sensor);
        EXPECT_EQ(table.matchOnValue, isDescending);
    }
}

TEST(BitStringLookup, TriesEntriesByTheirPriority) {
    BitStringTable table;
    EXPECT_EQ(table.find(0), nullptr);
    // The lowest priority number is tried first. When matching bits, 0x07 contains both 0x03 and
    // 0x01, and "three" wins with priority 1; a mask of 0 fits any value, so "none" has to come
    // last.
    table.items = {{2, 0x01, "one"}, {1, 0x03, "three"}, {3, 0x00, "none"}};
    const struct {
        bool matchOnValue;
        uint64_t mask, value;
        const char* text;
    } cases[] = {{false, 0, 0x07, "three"}, {false, 0, 0x05, "one"},   {false, 0, 0x04, "none"},
                 {true, 0, 0x03, "three"},  {true, 0x0F, 0x11, "one"}, {true, 0, 0x00, "none"}};
    for (const auto& each : cases) {
        table.matchOnValue = each.matchOnValue;
        table.mask = each.mask;
        ASSERT_TRUE(table.find(each.value)) << each.value;
        EXPECT_EQ(*table.find(each.value), each.text) << each.value;
    }
    // Relies on the state left by the last case, which matches whole values without a mask: no
    // entry equals 0x07.
    EXPECT_EQ(table.find(0x07), nullptr);
}
