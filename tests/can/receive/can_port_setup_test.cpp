/*
 * Checks what the settings of a CAN port store in the setup and how they read back. The tests
 * change ports inside edit(), then look at the port's own answers or at the raw values of its
 * connection item. isOneUndoStep() and changesNothing() watch that a change is one undo step and
 * that a repeated or refused one leaves the setup as it was. The last test clones a setup to see
 * old notes dropped.
 */
#include "can/receive/can_port_setup.h"

#include "can/can_setup.h"
#include "setup/model/can_port_items.h"
#include "support/ui_thread.h"

using quor::CanId;

namespace {
class CanPorts : public UiThread, protected CanSetup {};
} // namespace

TEST_F(CanPorts, KnowTheirBitRatesByExactTexts) {
    edit([&] { port().setBitRateCode(3); });
    // Code 3 has no rate, so it reads as 0 and shows as ?3. A text that is not known exactly, such
    // as 1m, is refused with false.
    EXPECT_EQ(port().bitRate(), 0u);
    EXPECT_EQ(port().bitRateText(), "?3");
    EXPECT_FALSE(port().setBitRateText("1m"));
    edit([&] { EXPECT_TRUE(port().setBitRateText("160k")); });
    EXPECT_EQ(port().bitRateCode(), 1);
    EXPECT_EQ(port().bitRate(), 160000u);
}

TEST_F(CanPorts, StoreIdentifiersAsTheDisplayReadsThem) {
    const auto setAll = [&](const CanPortSetup& each) {
        edit([&] {
            each.setStatusTxId(CanId::extended(0x100));
            each.setAddressMask(CanId(0x7FF));
            each.setNoRxTimeout(0);
            each.setMonitorAny(true);
        });
    };
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { setAll(port()); }));
    EXPECT_TRUE(changesNothing(*setup, [&] { setAll(port()); }));
    EXPECT_TRUE(changesNothing(*setup, [&] { setAll(port(7)); }));
    const SetupItem& connection = *port().item();
    // Bit 31 marks an extended identifier, so 0x100 is stored as 0x80000100. The 11-bit mask is
    // moved to the top of 16 bits: 0x7FF << 5 is 0xFFE0.
    EXPECT_EQ(connection.getInteger(VID_CAN_STATUS_TX_ID), 0x80000100u);
    EXPECT_EQ(connection.getInteger(VID_ADDRESS_MASK_16), 0xFFE0u);
    EXPECT_EQ(port().statusTxId(), CanId::extended(0x100));
    EXPECT_EQ(port().noRxTimeout(), 0u);

    edit([&] {
        port().setStatusTxId(CanId::none());
        port().setAddressMask(std::nullopt);
    });
    EXPECT_FALSE(connection.hasValue(VID_CAN_STATUS_TX_ID) || port().addressMask());
}

TEST_F(CanPorts, AllowXcpOnOnePhysicalPort) {
    const CanId tx(0x7E8), rx(0x7E0);
    edit([&] { EXPECT_EQ(port().enableXcp(tx, rx), ""); });
    EXPECT_EQ(port().xcpError(), "");
    // Each refusal returns its reason and writes nothing. Port 0 already has XCP, 0x800 exceeds
    // the 11 bits of a standard identifier, and the last two are not physical ports of the
    // display.
    EXPECT_TRUE(changesNothing(*setup, [&] {
        EXPECT_EQ(port(1).enableXcp(tx, rx), "XCP can only be enabled on one CAN port.");
        EXPECT_EQ(port().enableXcp(tx, CanId(0x800)), "XCP requires valid device TX and RX CAN IDs.");
        EXPECT_EQ(port(modelCanPort).enableXcp(tx, rx),
                  "XCP is only supported on physical CAN ports of this display.");
        EXPECT_EQ(port(7).enableXcp(tx, rx), "XCP requires a physical CAN port.");
    }));
    // Writing the identifier directly bypasses the checks of enableXcp(), so two ports now have
    // XCP. Once port 0 is disabled, port 1 remains with a TX but no RX identifier.
    edit([&] { port(1).item()->insertValueT<uint32_t>(VID_CAN_XCP_DEVICE_TX_ID, 1); });
    EXPECT_EQ(port().xcpError(), "XCP can only be enabled on one CAN port.");
    edit([&] { port().disableXcp(); });
    EXPECT_FALSE(port().isXcpEnabled());
    EXPECT_EQ(port(1).xcpError(), "XCP requires valid device TX and RX CAN IDs.");
}

TEST_F(CanPorts, HaveTheModeOfTheirSignals) {
    edit([&] {
        port(0).setDataBitRate(0);
        port(1).setDataBitRate(2000000);
    });
    EXPECT_EQ(port(0).signalMode(), CanSignalMode::Can);
    EXPECT_EQ(port(1).signalMode(), CanSignalMode::CanFd);
    EXPECT_EQ(port(modelCanPort).signalMode(), CanSignalMode::CanFd);
    // OBD-II mode takes precedence over the data bit rate set above.
    edit([&] { port(1).setObdiiMode(true); });
    EXPECT_EQ(port(1).signalMode(), CanSignalMode::Obdii);

    const size_t buses = listCanConnections(*setup).size();
    EXPECT_GE(buses, 2u);
    // A connection with the value 3 does not count as a CAN bus, so the list must not grow.
    edit([&] { info->appendItem(TID_CONNECTION)->insertValueT<uint8_t>(VID_CONNECTION, 3); });
    EXPECT_EQ(listCanConnections(*setup).size(), buses);
}

TEST_F(CanPorts, GroupTheirSignalsByMessage) {
    const std::vector first{addSignal("A", 0x100), addSignal("B", 0x200), addSignal("C", 0x100)};
    // The same identifier on another port belongs to another message, so port 0 still has two.
    addSignal("Other port", 0x100, 1);
    edit([&] { first[1].scaling().filters().addFilter(); });
    EXPECT_FALSE(first[1].scaling().filterText().empty());
    const std::vector<CanMessage> messages = port().messages();
    ASSERT_EQ(messages.size(), 2u);
    EXPECT_EQ(messages[0].signals, std::vector({first[0], first[2]}));
    EXPECT_EQ(messages[1].signals, std::vector({first[1]}));
    EXPECT_EQ(messages[1].canId(), CanId(0x200));
}

/// An earlier version stored notes about missing signals, and about the texts by which limits were chosen.
TEST_F(CanPorts, DropNotesOfAnEarlierVersionOnOpening) {
    const quor::RCPtr<SetupItem> oil = addSignal("Oil").sourceItem();
    const quor::RCPtr<SetupItem> reader = add(ChannelKind::Scalar, "Reader").item();
    edit([&] {
        getConnectionItem(*setup, 0)->appendItem(TID_GROUP)->setString(VID_NAME, "Gone");
        oil->setString(VID_LONG_VARSTR, "Of the database");
        reader->setReference(RID_INPUT, oil);
        reader->findReferenceItem(RID_INPUT)->setString(VID_VARSTR, "Wet");
        reader->findReferenceItem(RID_INPUT)->insertValueT<double>(VID_DOUBLE, 1);
        setup->getInfoItem()->setString(VID_EDITOR_VERSION, "2.4.13");
    });
    // The clone has dropped the notes, yet must not count as modified.
    const std::shared_ptr<::Setup> opened = setup->clone();
    EXPECT_FALSE(opened->isModified());
    EXPECT_EQ(getConnectionItem(*opened, 0)->itemCount(TID_GROUP), 0u);
    const quor::RCPtr<SetupItem> read = opened->findChannelItem("Reader");
    EXPECT_FALSE(read->getReference(RID_INPUT)->hasValue(VID_LONG_VARSTR));
    for (const uint16_t vid : {VID_VARSTR, VID_DOUBLE})
        EXPECT_FALSE(read->findReferenceItem(RID_INPUT)->hasValue(vid));
}
