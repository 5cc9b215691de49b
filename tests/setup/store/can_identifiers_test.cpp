/*
 * Checks how CAN identifiers are stored in items. Each place has one value ID for standard and one
 * for extended identifiers, and its own bit shift and byte order. Writing one form removes the
 * other, and reading returns the identifier with its form.
 */
#include "setup/store/can_identifiers.h"

#include <gtest/gtest.h>

#include "setup/store/session.h"
#include "setup/store/setup_item_adaptor.h"

TEST(CanIdentifiers, AreKeptInTheFormOfTheirPlace) {
    const struct {
        CanIdPlace place;
        // The bit 0x20000000 marks an extended identifier. It isn't stored, as the value ID
        // already tells the form.
        uint32_t id;
        uint16_t vid, otherVid;
        // Outputs are shifted: 0x100 << 5 is 0x2000. Respond identifiers are shifted and the bytes
        // of each 16-bit half swapped: 0x123 << 5 is 0x2460, stored as 0x6024. The last two places
        // are only swapped, so 0x1ABCDEF1 becomes 0xBC1AF1DE.
        uint64_t stored;
    } cases[] = {
        {canOutputId, 0x100, VID_CAN_OUTPUT, VID_EXT_CAN_OUTPUT, 0x2000},
        {canOutputId, 0x3ABCDEF1, VID_EXT_CAN_OUTPUT, VID_CAN_OUTPUT, 0xD5E6F788},
        {respondToCanId, 0x123, VID_RESPOND_TO_CAN_CODE, VID_RESPOND_TO_EXT_CAN_CODE, 0x6024},
        {respondToCanId, 0x20000123, VID_RESPOND_TO_EXT_CAN_CODE, VID_RESPOND_TO_CAN_CODE, 0x1809},
        {pageSelectCanId, 0x123, VID_CANCODE, VID_EXT_CAN_CODE, 0x2301},
        {externalButtonsCanId, 0x20000123, VID_EXT_EXTERNAL_BUTTONS, VID_EXTERNAL_BUTTONS, 0x2301},
        {externalButtonsCanId, 0x3ABCDEF1, VID_EXT_EXTERNAL_BUTTONS, VID_EXTERNAL_BUTTONS, 0xBC1AF1DE},
    };
    const Velmora5::Session session;
    for (const auto& each : cases) {
        SCOPED_TRACE(each.id);
        SetupItemAdaptor item = SetupItemAdaptor(session.root()).appendItem(TID_OUTPUT);
        EXPECT_FALSE(readCanId(item, each.place));
        // Puts a value of the other form there first, so the test shows that writeCanId removes
        // it.
        item.setInteger(each.otherVid, 1);
        writeCanId(item, each.place, quor::CanId(each.id));
        EXPECT_EQ(item.getInteger(each.vid), each.stored);
        EXPECT_FALSE(item.hasValue(each.otherVid));
        EXPECT_EQ(readCanId(item, each.place), quor::CanId(each.id));
    }
}

TEST(CanIdentifiers, OfItemsWithBothFormsAreTheExtendedOnes) {
    const Velmora5::Session session;
    for (const CanIdPlace& place : {canOutputId, respondToCanId, protectedCanId, pageSelectCanId}) {
        SetupItemAdaptor item = SetupItemAdaptor(session.root()).appendItem(TID_OUTPUT);
        writeCanId(item, place, quor::CanId::extended(0x123));
        const auto extended = uint32_t(item.getInteger(place.extendedVid));
        writeCanId(item, place, quor::CanId::standard(0x7));
        // writeCanId never leaves both forms, so the extended value is saved above and put back by
        // hand.
        item.insertValueT<uint32_t>(place.extendedVid, extended);
        // The place with VID_CANCODE is the exception: there the standard identifier wins.
        EXPECT_EQ(readCanId(item, place).value().isExtended(), place.standardVid != VID_CANCODE);
    }
}
