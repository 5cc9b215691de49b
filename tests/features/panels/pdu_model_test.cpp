/*
 * Tests PduModel, which gives each of four units its channels, CAN sources and transmit message,
 * according to a mode: off, monitor or control. The tests switch modes and ports, then read names,
 * identifiers and bit places back from the setup, and one has an independent CAN library decode
 * the exported frames. Mode changes must be single undo steps, must leave the user's own channels
 * alone and must undo everything they made when they are refused halfway.
 */
#include "features/panels/pdu_model.h"

#include <gmock/gmock.h>

#include "can/database/can_export.h"
#include "can/receive/can_setup_signal.h"
#include "can/transmit/can_transmit_msg.h"
#include "setup/model/can_port_items.h"
#include "setup/model/item_references.h"
#include "setup/model/setup_group.h"
#include "support/edit_checks.h"
#include "support/new_setup.h"
#include "support/printed_by.h"
#include "support/temporary_folder.h"

namespace {

using quor::CanId;
using quor::RCPtr;
using quor::String;
using testing::HasSubstr;
using testing::ThrowsMessage;

class Pdus : public testing::Test, protected NewSetup {
  protected:
    Pdus() : NewSetup(DISPLAY_KLX_JW7) {}

    /// Returns the names of the unit's visible channels, in their order.
    std::vector<String> pduNames() {
        // Keeps the order of the output group, which the tests compare, and leaves out items
        // marked automatic as well as channels of other kinds.
        std::vector<String> names;
        for (const RCPtr<SetupItem>& item : info->getGroup(TID_OUTPUT)->items())
            if (item->getString(VID_NAME).StartsWith(L"PDU") && !item->getBool(VID_AUTO, false))
                names.push_back(item->getString(VID_NAME));
        return names;
    }
    CanSetupSignal signal(const String& name) { return CanSetupSignal(*channels.findByName(name)); }
    // Checks two things at once: the message of the exception, and that the setup is the same as
    // before the attempt.
    void expectRefusal(const std::function<void()>& edit, const char* reason) {
        EXPECT_TRUE(changesNothing(
            *setup, [&] { EXPECT_THAT(edit, ThrowsMessage<quor::Exception>(HasSubstr(reason))); }));
    }

    // The index counts from 0 but the names from 1, so these are the units "PDU1" and "PDU4".
    const PduModel first{*setup, 0};
    const PduModel last{*setup, 3};
};

TEST_F(Pdus, AControlledUnitHasItsChannelsInOrder) {
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { last.setModeControl(); }));
    EXPECT_TRUE(last.hasCanOutputs() && last.hasCanSources() && !first.hasCanSources());
    std::vector<String> expected;
    // Status and current alternate for each output, then come the eight controls and the limit: 16
    // + 8 + 1 = 25 names.
    for (int number = 1; number <= 8; ++number)
        for (const char* const kind : {"PDU4.Status%0", "PDU4.Current%0"})
            expected.push_back(String(kind).arg(number));
    for (int number = 1; number <= 8; ++number) expected.push_back(String("PDU4.Control%0").arg(number));
    expected.push_back("PDU4.Limit");
    EXPECT_EQ(pduNames(), expected);

    const CanSetupSignal status = signal("PDU4.Status6");
    const CanSetupSignal current = signal("PDU4.Current6");
    // A unit sends two frames with four outputs each. The fourth unit's start at 0x10 + 2 * 3 =
    // 0x16, so outputs 1 to 4 are in ...16 and 5 to 8 in ...17.
    EXPECT_EQ(signal("PDU4.Status4").canId(), CanId(0x200A0616));
    EXPECT_EQ(status.canId(), CanId(0x200A0617));
    // Output 6 is the second in its frame and has bytes 2 and 3. Its status is the top three bits
    // of byte 2, which begin at bit 21. Its current has its lowest bit at the start of byte 3, bit
    // 24, and reaches into the two lowest bits of byte 2.
    EXPECT_EQ(std::pair(+status.place().bitOffset(), +status.place().bitLength()), std::pair(21, 3));
    EXPECT_EQ(std::pair(+current.place().bitOffset(), +current.place().bitLength()), std::pair(24, 10));
    EXPECT_EQ(getReferenceName(*status.channelItem(), RID_SENSOR), "PDUErrorStatusText");
    EXPECT_EQ(current.scaling().multiplier(), 0.1);
    EXPECT_EQ(current.scaling().units().toText(), "current:A");
    EXPECT_TRUE(status.isPredefined() && current.isPredefined());

    const RCPtr<SetupItem> control = setup->findChannelItem("PDU4.Control6");
    EXPECT_EQ(getReferenceName(*control, RID_SENSOR), "PDUControl");
    // The control refers to the current and status of the same output, so these channels have to
    // exist before it can be linked.
    EXPECT_EQ(getReferenceName(*control, 2), "PDU4.Current6");
    EXPECT_EQ(getReferenceName(*control, 3), "PDU4.Status6");
    EXPECT_EQ(control->getValueTP<uint16_t>(VID_MILLISECS), 2000);
    EXPECT_EQ(control->getValueTP<double>(VID_LIMITER_START), 0);

    const CanTransmitMsg message(setup->findChannelItem("PDU4.Limit"));
    // There is one limit message per unit, from 0x20 for the first to 0x23 for the fourth.
    EXPECT_EQ(message.canId(), CanId(0x200A0623));
    EXPECT_TRUE(message.isPredefined());
    EXPECT_EQ(message.ratePeriodMs(), 100u);
    ASSERT_EQ(message.signalCount(), 8);
    // Each output has one byte in the message, so index 5 is output 6 and takes its value from
    // that output's control.
    EXPECT_EQ(message.signalAt(5).bytePosition(), 5);
    EXPECT_EQ(message.signalAt(5).type(), CanTransmitType(11));
    EXPECT_EQ(message.signalAt(5).scaling().factor, 0.4);
    EXPECT_EQ(message.signalAt(5).sourceChannel(), control);
    // Choosing the mode that is already set must not build anything a second time.
    EXPECT_TRUE(changesNothing(*setup, [&] { last.setModeControl(); }));
}

/// Decodes random frames. Each output has two bytes: three bits of status at the top, and ten bits with
/// tenths of amperes at the bottom.
constexpr const char* decodeRandomFrames = R"(
import canmatrix.formats, random, sys
matrix = canmatrix.formats.loadp_flat(sys.argv[1])
checked = limits = 0
for frame in matrix.frames:
    assert all(len(bit) <= 1 for bit in frame.get_frame_layout())
    if not frame.arbitration_id.extended:
        continue
    if frame.arbitration_id.id in range(0xA0620, 0xA0624):
        for place, value in enumerate(frame.decode(bytes(range(10, 18))).values()):
            assert abs(float(value.phys_value) - 0.4 * (10 + place)) < 1e-6
            limits += 1
        continue
    unit, half = divmod(frame.arbitration_id.id - 0xA0610, 2)
    for _ in range(50):
        data = bytes(random.randrange(256) for _ in range(8))
        values = frame.decode(data)
        for place in range(4):
            word = int.from_bytes(data[2 * place:2 * place + 2], "big")
            name = "PDU%d_%%s%d" % (unit + 1, 4 * half + place + 1)
            assert values[name % "Status"].raw_value == word >> 13
            assert abs(float(values[name % "Current"].phys_value) - (word & 1023) / 10) < 1e-6
            checked += 1
print(checked, limits, end="")
)";

TEST_F(Pdus, AnotherProgramDecodesTheirFrames) {
    // All four units are needed, since the script derives the unit from the identifier and the
    // totals below count on each of them.
    for (uint8_t unit = 0; unit < PduModel::unitCount; ++unit) PduModel(*setup, unit).setModeControl();
    const TemporaryFolder folder;
    const std::string path = folder.path / "port.dbc";
    exportCanToDbc(String(path), *setup, {});
    // The script stands in single quotes for the shell, so it must not contain one itself. It
    // prints totals because its assertions would also pass with no frames at all: 4 units * 2
    // frames * 50 random payloads * 4 outputs = 1600 checks, and 4 units * 8 limits = 32.
    EXPECT_EQ(printedBy(std::string("/usr/bin/python3 -c '") + decodeRandomFrames + "' '" + path + "'"),
              "1600 32");
}

TEST_F(Pdus, LesserModesTakeTheirChannelsAway) {
    // The counts from before the first mode change are what switching off has to return to.
    const uint32_t outputs = info->itemCount(TID_OUTPUT);
    const uint32_t scalars = info->itemCount(TID_SCALAR);
    const uint32_t sources = getCanPortItem(*setup, 0)->itemCount(TID_SOURCE);
    first.setModeControl();
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { first.setModeMonitor(); }));
    // Monitoring keeps the eight status and eight current channels. The controls and the limit go.
    EXPECT_EQ(pduNames().size(), 16u);
    EXPECT_TRUE(first.hasCanSources() && !first.hasCanOutputs() && !first.hasControlOutputs());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { first.setModeControl(); }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { first.setModeOff(); }));
    EXPECT_EQ(info->itemCount(TID_OUTPUT), outputs);
    EXPECT_LE(info->itemCount(TID_SCALAR), scalars + 1) << "the scalar with the factor 1 may stay";
    EXPECT_EQ(getCanPortItem(*setup, 0)->itemCount(TID_SOURCE), sources);
    // Items that units share, such as the status text and the control sensor, stay after the unit
    // is off.
    EXPECT_TRUE(info->findLocalUtf8(TID_BIT_STRING, VID_NAME, "PDUErrorStatusText"));
    EXPECT_EQ(info->itemCount(TID_PDU_CONTROL), 1u);
}

TEST_F(Pdus, TheirChannelsSurviveAChangeOfPort) {
    first.setModeControl();
    // Makes the unit and a user's channel depend on each other: "Fan" reads a current of the unit
    // and in turn controls its third output. Both links have to outlast the move.
    add(ChannelKind::Scalar, "Fan").setSource(1, channels.findByName("PDU1.Current2"));
    first.output(2).setControlInput(channels.findByName("Fan"));
    channels.findByName("PDU1.Current3")->overrideDisplayUnits({.unit = "mA", .quantity = "current"});
    // The scope is declared in the condition so that it lasts for exactly this one statement.
    if (const SetupUndoScope scope(*setup, "Log"); true)
        signal("PDU1.Current3").sourceItem()->insertValueT<uint8_t>(VID_ABS_RATE, 3);
    const std::vector<String> names = pduNames();
    // These are the item objects themselves, not their names. Finding the same ones in the same
    // order after the move shows that the channels were kept, not made again.
    const std::vector<RCPtr<SetupItem>> items = info->getGroup(TID_OUTPUT)->items();

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { first.setCanPort(1); }));
    EXPECT_EQ(first.canPort(), 1);
    // The port belongs to a unit, so the other unit stays where it was.
    EXPECT_EQ(last.canPort(), 0);
    EXPECT_EQ(info->getGroup(TID_OUTPUT)->items(), items);
    EXPECT_EQ(pduNames(), names);
    EXPECT_EQ(channels.findByName("Fan")->sourceName(), "PDU1.Current2");
    EXPECT_EQ(channels.findByName("PDU1.Current3")->displayUnits().unit, "mA");
    const CanSetupSignal current = signal("PDU1.Current3");
    // The source item now sits below the other port, but its own settings, such as the rate of 3,
    // have come along.
    EXPECT_EQ(current.sourceItem()->getParent(), getCanPortItem(*setup, 1));
    EXPECT_EQ(current.sourceItem()->getInteger(VID_ABS_RATE), 3u);
    EXPECT_EQ(current.canId(), first.rxId1());
    EXPECT_EQ(CanTransmitMsg(setup->findChannelItem("PDU1.Limit")).port(), 1u);
    EXPECT_TRUE(reopensUnmodified(*setup));
}

TEST_F(Pdus, AUnitWorksInOtherUnitsToo) {
    first.setModeControl();
    channels.findByName("PDU1.Current1")->overrideDisplayUnits({.unit = "mA", .quantity = "current"});
    // Confirms that the name leads to a different item than the channel's own one. Switching off
    // has to remove both.
    ASSERT_NE(setup->findChannelItem("PDU1.Current1"), channels.findByName("PDU1.Current1")->item());
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { first.setModeOff(); }));
    EXPECT_THAT(pduNames(), testing::IsEmpty());
    EXPECT_FALSE(setup->findChannelItem("PDU1.Current1"));
}

TEST_F(Pdus, WhatIsRefusedHalfWayLeavesNothing) {
    // Each pair is a name that a user's channel already has and the refusal it causes. The names
    // come from different stages of building a unit, so the work is broken off at different
    // points.
    const std::pair<const char*, const char*> clashes[] = {
        {"PDU1.Control3", "PDU Control Channel called PDU1.Control3 already exists"},
        {"PDU1.Control1", "PDU Control Channel PDU1.Control2 not created"},
        {"PDU1.Current8", "Channel called PDU1.Current8 already exists"},
        {"PDU1.Limit", "CAN TX Channel called PDU1.Limit already exists"}};
    for (const auto& [name, reason] : clashes) {
        add(ChannelKind::Scalar, name);
        expectRefusal([&] { first.setModeControl(); }, reason);
        // The status channels are not among the clashing names, so finding the first one would
        // mean that part of the refused work was left.
        EXPECT_FALSE(channels.findByName("PDU1.Status1"));
        EXPECT_TRUE(changesNothing(*setup, [&] { first.setModeOff(); })) << "the user's channel stays";
        // Frees the name again, so that each round meets just its own clash.
        channels.findByName(name)->remove();
    }

    first.setModeControl();
    // Control5 belongs to output(4), as outputs count from 0. Without it, setting an input is
    // refused with an exception, while enabling the output does nothing.
    channels.findByName("PDU1.Control5")->remove();
    expectRefusal([&] { first.output(4).setControlInput(nullptr); },
                  "Cannot set input: PDU configuration is invalid");
    EXPECT_TRUE(changesNothing(*setup, [&] { first.output(4).setEnabled(true); }));

    // The clash can also come from a transmit message on the port and not from a channel. It names
    // the fourth unit, so that is the one tried here.
    CanTransmitMsg::create(*setup, 0, "PDU4.Duty", CanId::standard(1));
    expectRefusal([&] { last.setModeControl(); }, "CAN TX Channel called PDU4.Duty already exists");
}

} // namespace
