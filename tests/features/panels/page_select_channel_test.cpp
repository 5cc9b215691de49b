/*
 * Checks how a page select channel is attached to the event manager item, and how that item stores
 * CAN identifiers. A channel that counts pages as the display does is referenced directly;
 * otherwise a stage with a linear sensor stands between them and adds or subtracts one. The tests
 * read the result both through the helper functions and from the raw references, and compare
 * hashes or undo steps to show that refused, repeated and cleared choices leave nothing behind.
 */
#include "features/panels/page_select_channel.h"

#include <gmock/gmock.h>

#include "features/panels/display_types.h"
#include "features/panels/event_manager_item.h"
#include "setup/channels/channel_sensors.h"
#include "setup/store/can_identifiers.h"
#include "support/edit_checks.h"
#include "support/new_setup.h"
#include "support/printed_by.h"

namespace {

using quor::CanId;
using quor::RCPtr;
using testing::HasSubstr;
using testing::ThrowsMessage;

// The members are initialised in this order after the NewSetup base, so both channels exist before
// a test takes its first hash or counts an undo step.
struct SetupWithSwitch : NewSetup {
    using NewSetup::NewSetup;
    const RCPtr<SetupItem> manager = setup->getEventManagerItem();
    const RCPtr<SetupItem> dial = add(ChannelKind::Scalar, "Dial").item();
    const RCPtr<SetupItem> paddle = add(ChannelKind::Scalar, "Paddle").item();

    // Opens no undo scope of its own, so setPageSelectChannel itself must make exactly one step.
    testing::AssertionResult selects(const RCPtr<SetupItem>& channel, bool isOneBased) {
        return isOneUndoStep(*setup, [&] { setPageSelectChannel(manager, channel, isOneBased); });
    }
};

TEST(PageSelect, TheOtherNumberingAddsOrSubtractsOne) {
    // Counts the displays tested for each native numbering: index 0 for those that count from 0,
    // index 1 for those that count from 1. The last check then fails if either branch below was
    // never run.
    int natives[2] = {};
    for (const uint16_t type : testedDisplayTypes()) {
        const DisplayTypeInfo& display = displayTypeInfo(type);
        if (!display.hasSelectablePageNumbering) continue;
        SCOPED_TRACE(display.name);
        SetupWithSwitch s(type);
        const bool native = isNativelyOneBased(display);
        ++natives[native];
        const uint64_t first = treeHash(*s.setup);

        EXPECT_TRUE(s.selects(s.dial, !native));
        // Displays that count from 1 use reference 4, the others reference 1. The unused one must
        // be empty.
        const RCPtr<SetupItem> stage = s.manager->getReference(native ? 4 : 1);
        ASSERT_TRUE(stage);
        EXPECT_FALSE(s.manager->hasReference(native ? 1 : 4));
        EXPECT_EQ(stage->getValueTP<int8_t>(VID_NJ_MOD_TYPE), 3);
        EXPECT_EQ(stage->getReference(RID_SENSOR)->getValueTP<double>(VID_MULTIPLIER), 1);
        // A channel that counts from 0 needs 1 added on a display that counts from 1, so 0 becomes
        // page 1. The other way round 1 is subtracted, and 1 becomes page 0.
        EXPECT_EQ(stage->getReference(RID_SENSOR)->getValueTP<double>(VID_OFFSET), native ? 1 : -1);
        EXPECT_EQ(pageSelectChannel(s.manager), s.dial);
        EXPECT_EQ(isPageSelectOneBased(s.manager), !native);
        EXPECT_TRUE(changesNothing(*s.setup, [&] { setPageSelectChannel(s.manager, s.dial, !native); }));

        EXPECT_TRUE(s.selects(s.paddle, !native));
        // Another channel with the same numbering reuses the stage instead of making a second one.
        EXPECT_EQ(pageSelectConversion(s.manager), stage);
        EXPECT_EQ(pageSelectChannel(s.manager), s.paddle);

        // In the display's own numbering no stage is needed, so the reference leads straight to
        // the channel.
        EXPECT_TRUE(s.selects(s.paddle, native));
        EXPECT_EQ(s.manager->getReference(native ? 4 : 1), s.paddle);
        EXPECT_EQ(isPageSelectOneBased(s.manager), native);

        EXPECT_TRUE(s.selects(s.dial, !native));
        EXPECT_TRUE(s.selects(nullptr, !native));
        EXPECT_EQ(treeHash(*s.setup), first) << "no stage and no sensor is left";
    }
    EXPECT_TRUE(natives[0] && natives[1]);
}

TEST(PageSelect, WhatIsRefusedChangesNothing) {
    SetupWithSwitch plain(DISPLAY_JW24);
    EXPECT_TRUE(changesNothing(*plain.setup, [&] {
        EXPECT_THAT([&] { setPageSelectChannel(plain.manager, plain.dial, false); },
                    ThrowsMessage<quor::Exception>(
                        HasSubstr("The display 'JW24' does not support 0-based page selection.")));
    }));

    SetupWithSwitch s(DISPLAY_JW6);
    setPageSelectChannel(s.manager, s.dial, true);
    {
        const SetupUndoScope scope(*s.setup, "Damage");
        // With its sensor no longer linear, the stage has no offset to rely on, so the next choice
        // is refused and the setup stays as it is.
        changeSensorType(*pageSelectConversion(s.manager), TID_FUNCTION);
        s.manager->setReference(RID_PAGE_SELECT, s.paddle);
    }
    EXPECT_TRUE(changesNothing(*s.setup, [&] {
        EXPECT_THAT([&] { setPageSelectChannel(s.manager, s.paddle, true); },
                    ThrowsMessage<quor::Exception>(HasSubstr("must use a linear sensor")));
    }));
}

TEST(PageSelect, DisplaysWithoutAChoiceGetBothReferences) {
    SetupWithSwitch s(DISPLAY_JW34);
    // Here an empty choice means the built-in "Screen selector". Passing null therefore changes
    // nothing now, and later brings that channel back.
    EXPECT_EQ(s.manager->getReference(1), s.setup->findChannelItem("Screen selector"));
    EXPECT_TRUE(changesNothing(*s.setup, [&] { setPageSelectChannel(s.manager, nullptr, true); }));

    EXPECT_TRUE(s.selects(s.dial, true));
    EXPECT_EQ(s.manager->getReference(1), s.dial);
    EXPECT_EQ(s.manager->getReference(4), s.dial);
    EXPECT_TRUE(s.selects(nullptr, true));
    EXPECT_EQ(s.manager->getReference(1), s.setup->findChannelItem("Screen selector"));
    EXPECT_FALSE(s.manager->hasReference(4));
}

TEST(PageSelect, IdentifiersAreStoredWithTheBytesOfEachHalfExchanged) {
    NewSetup s(DISPLAY_JW34);
    const EventManagerItem manager(*s.setup);
    // Standard and extended identifiers alternate, so each one has to clear the value the one
    // before it left. 0x118 fits a standard identifier but is marked extended, so its size must
    // not decide where it goes, and 0 must still count as an identifier.
    for (const CanIdPlace& place : {pageSelectCanId, externalButtonsCanId}) {
        for (const CanId id : {CanId::standard(0x123), CanId::extended(0x1ABCDEF0), CanId::standard(0x7FF),
                               CanId::extended(0x118), CanId::standard(0)}) {
            EXPECT_TRUE(isOneUndoStep(*s.setup, [&] {
                const SetupUndoScope scope(*s.setup, "Set");
                manager.setCanId(place, id);
            }));
            // Python works out the expected number independently. For 0x123 the bytes are 01 23 00
            // 00, read from the low end as 0x2301 or 8961; 0x1ABCDEF0 becomes 0xBC1AF0DE.
            const std::string expected = printedBy(
                "python3 -c 'n = " + std::to_string(id.number()) +
                "; print(int.from_bytes((n & 65535).to_bytes(2, \"big\") + (n >> 16).to_bytes(2, \"big\"), "
                "\"little\"), end=\"\")'");
            EXPECT_EQ(std::to_string(manager.item()->getInteger(id.isExtended() ? place.extendedVid
                                                                                : place.standardVid)),
                      expected);
            EXPECT_FALSE(manager.item()->hasValue(id.isExtended() ? place.standardVid : place.extendedVid));
            EXPECT_EQ(manager.canId(place), id);
        }
        // A removed identifier also stays away when the setup is opened again.
        EXPECT_TRUE(isOneUndoStep(*s.setup, [&] {
            const SetupUndoScope scope(*s.setup, "Clear");
            manager.setCanId(place, std::nullopt);
        }));
        EXPECT_FALSE(manager.canId(place));
    }
}

} // namespace
