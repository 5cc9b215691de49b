/*
 * Checks that CAN signals keep their setup consistent while they are created, edited and erased. A
 * CanSetupSignal is a handle to items of the setup, and its parts for place, scaling, timing and
 * multiplexing write there; a handle to an erased signal ignores edits. Some edits reach further:
 * signals of one message share a rate, and multiplexed ones hold a copy of the multiplexor's
 * place, which must follow it. Single tests fix these rules with numbers, while a random one mixes
 * the edits, checks the rules after each round and then walks through the whole undo history.
 */
#include "can/receive/can_setup_signal.h"

#include <array>
#include <random>

#include <gmock/gmock.h>

#include "can/can_setup.h"
#include "framework/base/exception.h"
#include "framework/base/hex.h"
#include "setup/channels/channel_sensors.h"
#include "setup/model/can_port_items.h"
#include "setup/store/can_identifiers.h"
#include "support/ui_thread.h"

using quor::CanBitField;
using quor::CanEndian;
using quor::CanId;
using quor::String;
using Mode = CanMultiplexor::Mode;

namespace {

class CanSignals : public UiThread, protected CanSetup {
  protected:
    CanSetupSignal create(const CanSetupSignal& like = {}, uint32_t portNumber = 0) {
        return CanSetupSignal::createOnPort(*setup, like, portNumber);
    }

    /// Adds a signal whose layout only tells its bytes, as in old setups.
    CanSetupSignal addOldSignal(const String& name, uint8_t byteMask, uint32_t dataType = 0) {
        const CanSetupSignal old = addSignal(name);
        // Without the three DBC values, later edits have to derive the layout from the byte mask
        // and the old data type.
        edit([&] {
            for (const uint16_t vid : {VID_CAN_DBC_START_BIT, VID_CAN_DBC_LENGTH, VID_CAN_DBC_DATA_TYPE})
                old.sourceItem()->deleteValue(vid);
            old.sourceItem()->insertValueT<uint8_t>(VID_CANMASK, byteMask);
            old.sourceItem()->insertValueT<uint32_t>(VID_CAN_DATA_TYPE, dataType);
        });
        return old;
    }

    // Reads the copy of the multiplexor's place that the signal's source holds, with -1 for a
    // missing value.
    static std::pair<int, int> linkOf(const CanSetupSignal& multiplexed) {
        const auto read = [&](uint16_t vid) {
            return multiplexed.sourceItem()->hasValue(vid) ? int(multiplexed.sourceItem()->getInteger(vid))
                                                           : -1;
        };
        return {read(VID_CAN_MULTIPLEX_START_BIT), read(VID_CAN_MULTIPLEX_LENGTH)};
    }
    static constexpr std::pair<int, int> noLink{-1, -1};
};

} // namespace

TEST_F(CanSignals, AreNamedByTheirPortAndFillGaps) {
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { create(); }));
    const CanSetupSignal first = signal("CAN1.1");
    EXPECT_EQ(first.canId(), CanId(0x400));
    // The offset names the lowest bit, while DBC names the highest one of a big-endian signal.
    // These 16 bits at offset 8 fill bytes 0 and 1, with the highest at bit 7 of byte 0.
    EXPECT_EQ(first.place().bitField(), (CanBitField{8, 16, CanEndian::Big}));
    EXPECT_EQ(first.place().dbcStartBit(), 7);
    EXPECT_EQ(first.place().dbcDataType(), CanDataType::Unsigned);
    EXPECT_FALSE(first.isCanFd() || first.isReadOnly() || first.hidesLayout());

    // This takes the name CAN1.3 for a source, so the second create() below has to name its own
    // source CAN1.3 (1).
    edit([&] { addCanSource(*setup, "CAN1.3", 0); });
    create();
    EXPECT_EQ(create().sourceItem()->getString(VID_NAME), "CAN1.3 (1)");
    // Erasing must free the name of the source as well, or the gap at 2 could not be filled.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { signal("CAN1.2").erase(); }));
    EXPECT_FALSE(isNameTaken(*setup, TID_SOURCE, "CAN1.2"));
    EXPECT_EQ(create().name(), "CAN1.2");
    EXPECT_EQ(create({}, 1).name(), "CAN2.1");
}

TEST_F(CanSignals, TakeAfterTheirTemplateOrTheirMessage) {
    const CanSetupSignal first = create();
    first.setMessageCanFd(true);
    first.timing().setRate(20);
    // Without a template, the new signal takes the CAN FD mode and the rate from the message it
    // joins.
    const CanSetupSignal second = create();
    EXPECT_TRUE(second.isCanFd());
    EXPECT_EQ(second.timing().rate(), 20u);

    second.setCanId(CanId::extended(5));
    second.place().setByteOrder(CanEndian::Little);
    second.place().setBitOffset(300);
    second.place().setDbcDataType(CanDataType::Float);
    const CanSetupSignal third = create(second);
    // Extended identifiers are stored shifted left by 3: 5 << 3 is 40.
    EXPECT_EQ(third.sourceItem()->getInteger(VID_EXT_CAN_OUTPUT), 40u);
    EXPECT_EQ(third.place().bitField(), (CanBitField{300, 32, CanEndian::Little}));
    EXPECT_TRUE(third.place().isFloat());
}

TEST_F(CanSignals, ChangeOnlyWhatIsTyped) {
    const CanSignalPlace place = addSignal("Lambda").place();
    // Each case has a type, the length typed and the length expected. Float and Double have fixed
    // lengths, so a typed one is overruled and must not change the type either.
    const std::tuple<CanDataType, int, int> cases[] = {{CanDataType::Float, 16, 32},
                                                       {CanDataType::Float, 64, 32},
                                                       {CanDataType::Double, 32, 64},
                                                       {CanDataType::Signed, 12, 12}};
    for (const auto& [type, typed, length] : cases) {
        place.setDbcDataType(type);
        place.setBitLength(uint16_t(typed));
        EXPECT_EQ(place.dbcDataType(), type);
        EXPECT_EQ(place.bitLength(), length);
    }
    // A new byte order keeps the numbers of offset and length, so the field then covers other
    // bits.
    for (const CanEndian order : {CanEndian::Little, CanEndian::Big}) {
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { signal("Lambda").place().setByteOrder(order); }));
        EXPECT_EQ(signal("Lambda").place().bitField(), (CanBitField{8, 12, order}));
    }
}

TEST_F(CanSignals, LeaveNothingWhenTheyAreRefused) {
    addSignal("Oil");
    EXPECT_EQ(refusalOf([&] { CanSetupSignal::createNamed(*setup, 0, "Oil"); }),
              "Duplicate channel name: Oil");
    EXPECT_THAT(refusalOf([&] { create({}, 8); }).toUtf8(), testing::HasSubstr("Unhandled port index"));
    edit([&] { port(modelCanPort).item()->insertValueT<bool>(VID_PROTECTED, true); });
    EXPECT_EQ(refusalOf([&] { create({}, modelCanPort); }),
              "Cannot add signals to a protected model IPC port.");

    const CanSetupSignal model = addSignal("Slip", 0x10, modelCanPort);
    model.setComment("secret");
    EXPECT_TRUE(model.isReadOnly() && model.hidesLayout());
    EXPECT_EQ(model.toolTip(), "Slip");
    EXPECT_EQ(create(model).canId(), CanId(0x400)) << "a copy would tell the secret";
}

TEST_F(CanSignals, AreEditedInNamedSteps) {
    using Signal = const CanSetupSignal&;
    // The edits build on one another, so their order matters: the second step names Message #010
    // because the first has set 0x10, and an initial value can only be cleared once there is one.
    const std::pair<const char*, std::function<void(Signal)>> edits[] = {
        {"Set CAN ID on Oil", [](Signal oil) { oil.setCanId(CanId(0x10)); }},
        {"Set CAN-FD mode on Message #010", [](Signal oil) { oil.setMessageCanFd(true); }},
        {"Set CAN mode on Oil", [](Signal oil) { oil.setCanFd(false); }},
        {"Set Byte Order on Oil", [](Signal oil) { oil.place().setByteOrder(CanEndian::Little); }},
        {"Set Bit Offset on Oil", [](Signal oil) { oil.place().setBitOffset(3); }},
        {"Set Bit Length on Oil", [](Signal oil) { oil.place().setBitLength(5); }},
        {"Set DBC Data Type on Oil", [](Signal oil) { oil.place().setDbcDataType(CanDataType::Signed); }},
        {"Set multiplex mode on Oil",
         [](Signal oil) { oil.multiplexing().set(CanMultiplexor::multiplexed(3)); }},
        {"Set Offset on Oil", [](Signal oil) { oil.scaling().setOffset(-40); }},
        {"Set Multipler on Oil", [](Signal oil) { oil.scaling().setMultiplier(0.5); }},
        {"Set Reciprocal Scaling on Oil", [](Signal oil) { oil.scaling().setReciprocal(true); }},
        {"Set Units on Oil", [](Signal oil) { oil.scaling().setUnits({"bar", "pressure"}); }},
        {"Set Initial Value on Oil", [](Signal oil) { oil.timing().setInitialValueText("1.5"); }},
        {"Clear Initial Value on Oil", [](Signal oil) { oil.timing().setInitialValueText("-"); }},
        {"Set CAN Rx Message Rate on #010", [](Signal oil) { oil.timing().setRate(100); }},
        {"Set Comment on Oil", [](Signal oil) { oil.setComment("Gallery"); }},
        {"Set Request Rate on Oil", [](Signal oil) { oil.obdii().setRate(ObdiiRate::Fast); }},
    };
    addSignal("Oil");
    for (const auto& [name, change] : edits) {
        EXPECT_TRUE(isOneUndoStep(*setup, [&] { change(signal("Oil")); })) << name;
        EXPECT_EQ(lastStep(), name);
        EXPECT_TRUE(changesNothing(*setup, [&] { change(signal("Oil")); })) << name << " again";
        change(CanSetupSignal());
    }
    const CanSetupSignal oil = signal("Oil");
    EXPECT_TRUE(oil.scaling().isSigned());
    EXPECT_EQ(oil.scaling().unitsText(), "bar");
    EXPECT_EQ(oil.toolTip(), "Gallery");
    EXPECT_TRUE(changesNothing(*setup, [&] { EXPECT_FALSE(oil.timing().setInitialValueText("warm")); }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { oil.setName("Oil Pressure"); }));
    EXPECT_EQ(signal("Oil Pressure").scaling().offset(), -40);

    const CanSetupSignal removed = signal("Oil Pressure");
    removed.erase();
    // The handle outlives its signal, but its edits must no longer reach the setup.
    for (const auto& [name, change] : edits) EXPECT_TRUE(changesNothing(*setup, [&] { change(removed); }));
}

TEST_F(CanSignals, StayInsideTheirFrame) {
    const CanSetupSignal each = create();
    each.place().setBitOffset(200);
    each.place().setBitLength(100);
    // A classic frame has 64 bits, so the offset is limited to 63 and the length to 64, each on
    // its own.
    EXPECT_EQ(each.place().bitField(), (CanBitField{63, 64, CanEndian::Big}));
    each.setCanFd(true);
    each.place().setBitOffset(600);
    EXPECT_EQ(each.place().bitOffset(), 511);
    // The offset 511 goes to VID_CAN_DBC_START_BIT_16, and 63 below to VID_CAN_DBC_START_BIT. The
    // value not in use is removed, so the two cannot contradict each other.
    EXPECT_FALSE(each.sourceItem()->hasValue(VID_CAN_DBC_START_BIT));
    each.setCanFd(false);
    EXPECT_EQ(each.place().bitOffset(), 63);
    EXPECT_FALSE(each.sourceItem()->hasValue(VID_CAN_DBC_START_BIT_16));
    each.place().setDbcDataType(CanDataType::Float);
    each.place().setBitLength(40);
    EXPECT_EQ(each.place().bitLength(), 32);
}

TEST_F(CanSignals, KeepTheRestOfAnOldLayoutWhenAPartChanges) {
    // The mask 0b1100 means bytes 2 and 3, thus 16 bits. In big-endian order the lowest bit is bit
    // 0 of byte 3, which is 3 * 8 = 24.
    const CanSetupSignal typed = addOldSignal("Typed", 0b1100);
    typed.place().setDbcDataType(CanDataType::Signed);
    EXPECT_EQ(typed.sourceItem()->getInteger(VID_CAN_DBC_START_BIT), 24u);
    EXPECT_EQ(typed.place().bitLength(), 16);

    const CanSetupSignal shortened = addOldSignal("Shortened", 0b1100);
    shortened.place().setBitLength(12);
    EXPECT_EQ(shortened.place().bitOffset(), 24);
    EXPECT_EQ(shortened.place().dbcDataType(), CanDataType::Unsigned);

    // The old data type 0x100 reads as Float and the mask 0b1111 as bytes 0 to 3, so the lowest
    // bit is again at 24. Changing the mode must not lose either.
    const CanSetupSignal real = addOldSignal("Real", 0b1111, 0x100);
    real.setCanFd(true);
    EXPECT_EQ(real.place().dbcDataType(), CanDataType::Float);
    EXPECT_EQ(real.place().bitField(), (CanBitField{24, 32, CanEndian::Big}));
}

TEST_F(CanSignals, CopyASharedScalingBeforeTheyChangeIt) {
    const CanSetupSignal left = addSignal("Left");
    const CanSetupSignal right = addSignal("Right");
    setSharedSensor(*right.channelItem(), *left.scalingItem());
    // This edit leaves the shared scaling alone; only a change of the scaling itself gives the
    // right signal a copy. Writing into the shared item would change the left signal too.
    right.place().setDbcDataType(CanDataType::Unsigned);
    EXPECT_EQ(right.scalingItem(), left.scalingItem());
    right.scaling().setMultiplier(2);
    EXPECT_EQ(right.scaling().multiplier(), 2);
    EXPECT_EQ(left.scaling().multiplier(), 1);
}

TEST_F(CanSignals, ShareTheRateOfTheirMessage) {
    const CanSetupSignal own = addSignal("Own");
    const CanSetupSignal preset = addSignal("Preset");
    const CanSetupSignal elsewhere = addSignal("Elsewhere", 0x400, 1);
    own.timing().setRate(50);
    EXPECT_EQ(preset.timing().rate(), 50u);
    // The rate belongs to an identifier on one port, so the same identifier on port 1 is not
    // affected.
    EXPECT_EQ(elsewhere.timing().rate(), 0u);

    preset.setPredefined();
    EXPECT_EQ(refusalOf([&] { own.timing().setRate(100); }),
              "Cannot change Rate [ms] for CAN ID #400 because signal 'Preset - CAN' is read-only. Choose a "
              "different "
              "CAN ID or edit an unprotected message.");
    // The message already has this rate, so the read-only signal would not change and nothing is
    // refused.
    EXPECT_EQ(refusalOf([&] { own.timing().setRate(50); }), "");

    edit([&] { elsewhere.sourceItem()->insertValueT<uint64_t>(VID_RATE_64, 2147483648); });
    EXPECT_EQ(
        refusalOf([&] { elsewhere.timing().ensureRate(elsewhere.timing().rate()); }),
        "CAN Rx signal 'Elsewhere' (CAN ID #400) has Rate [ms] 2147483648. Enter a whole number from 0 to "
        "2147483647 milliseconds; use 0 for an unspecified rate.");
    elsewhere.timing().setRate(0);
    EXPECT_FALSE(elsewhere.sourceItem()->hasValue(VID_RATE_64));
}

TEST_F(CanSignals, KnowWhereTheirMultiplexorIs) {
    const CanSetupSignal page = addSignal("Page");
    const CanSetupSignal value = addSignal("Value");
    value.multiplexing().set(CanMultiplexor::multiplexed(300));
    // No signal of the message is a multiplexor yet, so there is no place to link to.
    EXPECT_EQ(linkOf(value), noLink);
    EXPECT_EQ(value.multiplexing().text(), "m=300");
    EXPECT_EQ(value.multiplexing().toolTip(), "Multiplex Index: 300 (0x012C)");
    // An index shows 4 hex digits, or 8 if it needs more than 16 bits, as 70000 does.
    EXPECT_EQ(CanMultiplexor::multiplexed(70000).description(), "Multiplex Index: 70000 (0x00011170)");

    page.multiplexing().set({Mode::Multiplexor});
    page.setMessageCanFd(true);
    page.place().setBitOffset(200);
    // The link follows when the multiplexor moves. An offset of 256 is too large for a link, so
    // the link goes missing instead of naming a wrong bit, and the cut to 63 by the classic mode
    // brings it back.
    EXPECT_EQ(linkOf(value), std::pair(200, 16));
    page.place().setBitOffset(256);
    EXPECT_TRUE(value.multiplexing().isLinkMissing());
    page.setMessageCanFd(false);
    EXPECT_EQ(linkOf(value), std::pair(63, 16));
    page.erase();
    EXPECT_EQ(linkOf(value), std::pair(63, 16)) << "the multiplexor is still sent";
    const CanSetupSignal later = addSignal("Later");
    later.multiplexing().set(CanMultiplexor::multiplexed(301));
    value.multiplexing().set(CanMultiplexor::multiplexed(302));
    // With the multiplexor erased, a new link can only come from a signal of the message that
    // still has one.
    EXPECT_EQ(linkOf(later), std::pair(63, 16));
    EXPECT_EQ(linkOf(value), std::pair(63, 16));
    value.setCanId(CanId(9));
    EXPECT_EQ(linkOf(value), std::pair(63, 16));
}

TEST_F(CanSignals, WithSecretIdentifiersKeepToTheirOwnMessage) {
    const auto addSecret = [&](const char* name, uint32_t id, uint16_t offset, CanMultiplexor multiplex) {
        const CanSetupSignal added = addSignal(name, id);
        added.place().setBitOffset(offset);
        added.multiplexing().set(multiplex);
        edit([&] {
            // Moves the identifier into the protected values, so canId() can no longer tell the
            // two messages apart.
            SetupItem& source = *added.sourceItem();
            source.deleteValue(VID_CAN_OUTPUT);
            writeCanId(source, protectedCanId, CanId(id));
            source.insertValueT<uint8_t>(VID_PROTECTED_CAN_DBC_START_BIT, uint8_t(offset));
            source.insertValueT<uint8_t>(VID_PROTECTED_CAN_DBC_LENGTH, 4);
        });
        return added;
    };
    addSecret("Page 1", 1, 8, {Mode::Multiplexor});
    addSecret("Page 2", 2, 16, {Mode::Multiplexor});
    const CanSetupSignal value = addSecret("Value 2", 2, 40, CanMultiplexor::multiplexed(1));
    edit([&] { value.multiplexing().refreshLink(); });
    // The link names Page 2 at bit 16 and not Page 1 at bit 8. Matching by the visible identifier,
    // which is empty, could not tell them apart.
    EXPECT_EQ(linkOf(value), std::pair(16, 4));
    EXPECT_EQ(value.canId(), CanId());
    EXPECT_EQ(value.multiplexing().text(), "-");
}

TEST_F(CanSignals, KeepTheirMessagesSoundThroughRandomEdits) {
    // States what must hold after each edit. A multiplexed signal whose message has no multiplexor
    // is left out, since it may have kept an old link. A failed assertion only leaves this lambda,
    // so the loop below also looks at HasFailure().
    const auto expectSound = [&] {
        for (const CanMessage& message : port().messages()) {
            for (const CanSetupSignal& each : message.signals) {
                ASSERT_EQ(each.timing().rate(), message.signals.front().timing().rate());
                const CanSetupSignal multiplexor(
                    each.multiplexing().isMultiplexed() ? each.multiplexing().findMultiplexor() : nullptr);
                const std::pair<int, int> place(multiplexor.place().bitOffset(),
                                                multiplexor.place().bitLength());
                if (multiplexor || !each.multiplexing().isMultiplexed())
                    ASSERT_EQ(linkOf(each), multiplexor ? place : noLink) << each.name().toUtf8();
            }
        }
    };
    std::mt19937 random(7);
    const auto below = [&](size_t limit) { return uint16_t(random() % limit); };
    // Lets the edits below avoid moving a second multiplexor into a message, where links would be
    // ambiguous.
    const auto hasMultiplexor = [&](CanId id) {
        return std::ranges::any_of(port().signals(), [&](const auto& each) {
            return each.canId() == id && each.multiplexing().isMultiplexor();
        });
    };
    // Holds one hash for each undo position, beginning with the setup before the first edit.
    std::vector<uint64_t> hashes{treeHash(*setup)};
    for (int round = 0; round < 600 && !HasFailure(); ++round) {
        const std::vector<CanSetupSignal> all = port().signals();
        CanSetupSignal one = all.empty() ? CanSetupSignal() : all[below(all.size())];
        CanSourceIndex index(*setup, 0);
        // In odd rounds the edits go through an index of the sources, and the same rules must hold
        // as without it.
        if (round % 2) one = one.with(index);
        // Three neighbouring identifiers, with the default 0x400 in the middle, make signals share
        // messages often.
        const CanId id(0x3FF + below(3));
        const std::function<void()> edits[] = {
            [&] { all.size() < 12 ? void(create(below(2) ? one : CanSetupSignal())) : one.erase(); },
            [&] { one.multiplexing().isMultiplexor() && hasMultiplexor(id) ? void() : one.setCanId(id); },
            [&] { one.timing().setRate(below(3) * 10); },
            [&] { one.setMessageCanFd(below(2)); },
            [&] { one.place().setBitOffset(below(256)); },
            [&] { one.place().setBitLength(below(70)); },
            [&] { one.place().setDbcDataType(CanDataType(below(4))); },
            [&] {
                // If the message has a multiplexor, only the modes 0 and 2 are drawn, so that the
                // signal does not become a second one.
                one.multiplexing().set(
                    {Mode(one.multiplexing().findMultiplexor() ? 2 * below(2) : below(3)), below(3)});
            },
        };
        const int position = setup->getUndoPosition();
        edits[below(std::size(edits))]();
        // An edit without effect adds no undo step, so it must add no hash either, or the steps
        // below would be compared with the wrong states.
        if (setup->getUndoPosition() != position) hashes.push_back(treeHash(*setup));
        expectSound();
    }
    for (size_t step = hashes.size() - 1; step > 0; --step) {
        history.undo();
        ASSERT_EQ(treeHash(*setup), hashes[step - 1]);
    }
    for (size_t step = 1; step < hashes.size(); ++step) history.redo();
    EXPECT_EQ(treeHash(*setup), hashes.back());
    expectSound();
}

TEST_F(CanSignals, WriteValuesIntoFrames) {
    struct Case {
        CanDataType type;
        uint16_t length;
        double value;
        const char* frame;
    };
    // The raw number is (value + 40) / 0.5, limited to the range of an integer field: 90 gives 260
    // = 0x0104, 1000 gives 2080 and is cut to 0xFF, and -41 gives -2, which is 0xFFE in 12 bits.
    // For Float, -39.25 gives 1.5 = 0x3FC00000. The 0xAA around a field must stay, even the half
    // byte before those 12 bits.
    constexpr Case cases[] = {
        {CanDataType::Unsigned, 16, 90, "aaaa0104"},  {CanDataType::Unsigned, 8, 1000, "aaaaaaff"},
        {CanDataType::Unsigned, 8, -100, "aaaaaa00"}, {CanDataType::Signed, 12, -41, "aaaaaffe"},
        {CanDataType::Signed, 8, -1000, "aaaaaa80"},  {CanDataType::Unsigned, 24, 50000, "aa0186f0"},
        {CanDataType::Float, 32, -39.25, "3fc00000"},
    };
    const CanSetupSignal water = addSignal("Water");
    // This is the lowest bit, in the last of the 4 bytes, so longer fields grow towards the front.
    water.place().setBitOffset(24);
    water.scaling().setMultiplier(0.5);
    water.scaling().setOffset(-40);
    for (const Case& each : cases) {
        water.place().setDbcDataType(each.type);
        water.place().setBitLength(each.length);
        std::array<uint8_t, 4> frame{0xAA, 0xAA, 0xAA, 0xAA};
        water.place().encode(each.value, frame);
        EXPECT_EQ(quor::toHex(frame), each.frame) << each.value;
    }
}

TEST_F(CanSignals, KnowTheIdentifiersThatTheDisplayReserves) {
    CanSetup other(DISPLAY_WZN_700);
    const CanId reserved = other.setup->getDisplayType().reservedCanIds.front().first;
    const CanSetupSignal lights = other.addSignal("Lights", reserved.bits());
    EXPECT_TRUE(lights.isReservedId());
    // The same number with the extended flag flipped is another identifier, and that one is not
    // reserved.
    EXPECT_FALSE(other.addSignal("Other kind", reserved.bits() ^ CanId::extendedFlag).isReservedId());
    lights.setPredefined();
    // A predefined signal is not reported, even though it uses a reserved identifier.
    EXPECT_FALSE(lights.isReservedId());
}
