/*
 * Checks how channels are packed into CAN transmit frames, and how the ready-made GPS messages are
 * added and loaded. An import is first planned: planCanTransmitChannelImport() returns frames,
 * identifiers and byte positions, or the reason for a refusal, and importCanTransmitChannels()
 * carries such a request out in one undo step. Tests of the layout read the plan as a short text,
 * and tests of the result read the messages in the setup. The GPS tests look at the conversion
 * channel behind a signal to learn which number is really sent.
 */
#include "can/transmit/can_transmit_import.h"

#include "can/layout/can_message_layout.h"
#include "can/transmit/conversion_channel.h"
#include "can/transmit/gps_messages.h"
#include "can/transmit/transmit_setup.h"
#include "setup/store/store_items.h"
#include "setup/store/store_values.h"
#include "support/temporary_folder.h"

using quor::CanEndian;
using quor::CanId;
using quor::String;
using testing::ElementsAre;

namespace {

class CanTransmitImports : public testing::Test, protected TransmitSetup {
  protected:
    // The same channel several times is enough here, because an import accepts duplicates.
    std::vector<Item> fuel(size_t count) const { return std::vector(count, channel("Fuel")); }
    /// Returns a text such as "256/8:0,2,;" for each frame: identifier, length and byte positions.
    static std::string framesOf(const ::Setup& of, const CanTransmitImport& import) {
        std::string text;
        for (const CanTransmitImportFrame& frame : planCanTransmitChannelImport(of, import).frames) {
            text += std::to_string(frame.id.number()) + "/" + std::to_string(frame.payloadLength) + ":";
            for (const int byte : frame.bytePositions) text += std::to_string(byte) + ",";
            text += ";";
        }
        return text;
    }
    // Runs the real import instead of the plan, so a case that isn't refused changes the setup of
    // the test.
    String refusal(const CanTransmitImport& import) {
        return refusalOf([&] { importCanTransmitChannels(*setup, import); });
    }
};

TEST_F(CanTransmitImports, FillNewFramesWithFreeIdentifiers) {
    addMessage().setCanId(CanId(257));
    addMessage(Format::Dbc, 1).setCanId(CanId(258));
    // Four values of two bytes fill the first frame. Identifier 257 is used on this port and is
    // skipped, while 258 is used on the other port and is therefore free here.
    EXPECT_EQ(framesOf(*setup, {0, fuel(5)}), "256/8:0,2,4,6,;258/2:0,;");
    EXPECT_EQ(framesOf(*setup, {0, fuel(3), {.type = Type::DoubleBE, .isCanFd = true}}), "256/24:0,8,16,;");
    // Five values of eight bytes need 40 bytes. CAN FD has no such length, so the frame gets the
    // next one, 48.
    EXPECT_EQ(framesOf(*setup, {0, fuel(5), {.type = Type::Int64LE, .isCanFd = true}}),
              "256/48:0,8,16,24,32,;");
    EXPECT_EQ(framesOf(*setup, {0, fuel(5), {.startingId = CanId::extended(2047)}}),
              "2047/8:0,2,4,6,;2048/2:0,;");
    // On the model port the default type is a float, and the byte order option still applies to
    // it.
    EXPECT_EQ(
        planCanTransmitChannelImport(*setup, {modelCanPort, fuel(1), {.byteOrder = CanEndian::Big}}).type,
        Type::FloatBE);

    EXPECT_TRUE(isOneUndoStep(*setup, [&] {
        // The byte order option wins over the order in the type's name, so Int16LE is sent as big
        // endian.
        importCanTransmitChannels(*setup, {0, fuel(5), {.type = Type::Int16LE, .byteOrder = CanEndian::Big}});
    }));
    EXPECT_EQ(lastStep(), "Import CAN transmit channels");
    // The second value lies in the bytes 2 and 3. Its start bit is the highest bit of byte 2,
    // which is 2 * 8 + 7 = 23.
    EXPECT_EQ(message("CAN Tx-1").signalAt(1).summary(), "bit 23, 16 bits, signed, BE");
    EXPECT_EQ(message("CAN Tx-2").signalAt(0).sourceChannel(), channel("Fuel"));
    EXPECT_EQ(message("CAN Tx-2").dlc(), 2);
    EXPECT_EQ(refusal({0, {}, {.startingId = CanId::none()}}), "");
}

TEST_F(CanTransmitImports, SkipIdentifiersThatTheDisplayKeeps) {
    const TransmitSetup other(DISPLAY_WZN_700);
    // Taken from the display type, so that the test follows its list of reserved identifiers.
    const CanId kept = other.setup->getDisplayType().reservedCanIds.at(0).first;
    const auto plan =
        planCanTransmitChannelImport(*other.setup, {0, {other.channel("Fuel")}, {.startingId = kept}});
    // A reserved identifier is passed over like a used one, without a refusal.
    EXPECT_EQ(plan.frames.at(0).id, CanId(kept.bits() + 1));
}

TEST_F(CanTransmitImports, FillTheGapsOfAMessage) {
    const CanTransmitMsg target = addMessage(Format::ByteAligned);
    target.setDlc(4);
    // Takes the bytes 2 and 3, which leaves a gap of two bytes before it and four bytes behind it.
    target.addSignal(-1, Type::UInt16BE).setBytePosition(2);
    // Four channels need eight bytes, but six are free.
    EXPECT_EQ(refusal({0, fuel(4), {}, target}), "The selected channels do not fit in this CAN frame.");
    EXPECT_THAT(importCanTransmitChannels(*setup, {0, fuel(2), {}, target}), ElementsAre(target));
    // The new signals use the default type and not that of the existing signal. They lie at the
    // bytes 0 and 4, around it, and the frame grows from 4 to 6 bytes to hold the second one.
    EXPECT_EQ(target.signalAt(1).summary(), "byte 0, Unsigned Int16 LE");
    EXPECT_EQ(target.signalAt(2).bytePosition(), 4);
    EXPECT_EQ(target.dlc(), 6);
}

TEST_F(CanTransmitImports, AreRefusedForTheFirstReasonAndLeaveNothing) {
    TransmitSetup classic(DISPLAY_JW24);
    const CanTransmitMsg predefined = addMessage(), target = addMessage();
    edit([&] { predefined.setPredefined(); });
    // The length 12 can be set just while CAN FD is on. It stays when CAN FD is turned off, and
    // this makes a classic frame with too long a payload.
    target.setCanFd(true);
    target.setDlc(12);
    target.setCanFd(false);
    const CanTransmitSignal signal = target.addSignal();
    signal.setBitLength(0);
    protectModelPort();

    // At first, everything is wrong. Then one mistake after the other is corrected.
    CanTransmitImport import{
        9, {classic.channel("Fuel")}, {Type::Hour, CanEndian(2), CanId(1u << 30)}, classic.addMessage()};
    // Each text is the refusal expected before its function runs. The function mends that mistake
    // and so uncovers the next one, which means that the order of the steps is the order of the
    // checks. Some of them bring in the next mistake themselves, such as the protected port or the
    // predefined message.
    const std::pair<const char*, std::function<void()>> steps[] = {
        {"Invalid CAN port.", [&] { import.port = modelCanPort; }},
        {"The CAN port is protected.", [&] { import.port = 0; }},
        {"The CAN frame does not belong to this setup and port.", [&] { import.target = predefined; }},
        {"The CAN frame is read-only.", [&] { import.target = target; }},
        {"Invalid CAN byte order.", [&] { import.options.byteOrder = CanEndian::Big; }},
        {"Invalid source channel.", [&] { import.channels = fuel(2); }},
        {"Unsupported channel import data type.", [&] { import.options.type = Type::DoubleLE; }},
        {"The existing payload exceeds the CAN frame capacity.", [&] { target.setDlc(8); }},
        {"An existing signal has an unknown size.", [&] { signal.setBitLength(8), signal.setStartBit(60); }},
        {"An existing signal exceeds the CAN frame capacity.", [&] { signal.setStartBit(0); }},
        {"The selected channels do not fit in this CAN frame.", [&] { import.target = {}; }},
        {"Invalid starting CAN ID.", [&] { import.options.startingId = CanId(0x7FF); }},
        {"Not enough unused CAN IDs remain in the selected ID format.", [] {}}};
    for (const auto& [text, mend] : steps) {
        EXPECT_EQ(refusal(import), text);
        mend();
    }
    // The display is asked before the channels, so even an import without channels is refused.
    EXPECT_EQ(planCanTransmitChannelImport(*classic.setup, {0, {}, {.isCanFd = true}}).refusal,
              "CAN FD is not supported by this display.");
}

TEST_F(CanTransmitImports, AreRefusedInALockedSetup) {
    const TemporaryFolder folder;
    const String path = (folder.path / "locked.setup").string();
    const Velmora5::Session store;
    // The file is made directly in the store, with nothing but a display type in its setup item.
    // The setup opened from it is read-only.
    Velmora5::setValueT<uint16_t>(Velmora5::appendItem(store.root(), TID_SETUP), VID_DISPLAY_TYPE,
                                  DISPLAY_JW24);
    ASSERT_EQ(store.saveFile(path), 0u);
    // Port 9 is invalid as well, so the lock must be checked before the port.
    EXPECT_EQ(planCanTransmitChannelImport(*::Setup::openShared(path), {.port = 9}).refusal,
              "The setup is read-only.");
}

class GpsMessages : public testing::Test, protected TransmitSetup {
  protected:
    GpsMessages() : TransmitSetup(DISPLAY_KLX_JW7) {}

    /// Returns what the display sends for a value in the signal's units.
    static double sent(const CanTransmitSignal& signal, double value) {
        // The summary of a signal shows how a receiver gets the value back. The sensor of the
        // conversion channel holds the opposite direction, which is the one applied before
        // sending. A missing multiplier counts as 0, so it can't pass for a factor of 1.
        const Item sensor = conversionChannelOf(*signal.item())->getReference(RID_SENSOR);
        return value * sensor->getValueOr<double>(VID_MULTIPLIER, 0) +
               sensor->getValueOr<double>(VID_OFFSET, 0);
    }
};

TEST_F(GpsMessages, SendHundredthsOfMilesAndTheYearInItsCentury) {
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { addGpsMessages(*setup, 0, "Add GPSi"); }));
    const CanTransmitMsg orientation = message("GPSi Orientation Tx1"), date = message("GPSi Date Time Tx1");
    EXPECT_EQ(message("GPSi Position Tx1").signalCount() + orientation.signalCount() + date.signalCount(),
              13);
    EXPECT_EQ(orientation.canId(), CanId(0x200A0001));
    EXPECT_EQ(orientation.signalAt(0).summary(), "byte 0, Unsigned Int16 BE; x 0.01 + 0 [mph]");
    // The receiver multiplies by 0.01, so the display has to send 100 mph as 10000.
    EXPECT_EQ(sent(orientation.signalAt(0), 100), 10000);
    // The year is sent without its century: 2024 - 2000 = 24.
    EXPECT_EQ(sent(date.signalAt(1), 2024), 24);
    for (const CanTransmitMsg& each : CanTransmitMsg::listAll(*setup))
        EXPECT_THAT(each.layout().findOverlapping(), testing::Each(false));

    // Just the date message is left. The refusal must name it, so it isn't enough to look for the
    // first message.
    message("GPSi Position Tx1").remove();
    orientation.remove();
    EXPECT_EQ(refusalOf([&] { addGpsMessages(*setup, 0, "Add GPSi"); }),
              "\"GPSi Date Time Tx1\" already exists");
}

TEST_F(GpsMessages, OfAnOlderFileAreHiddenWhileItLoads) {
    const CanTransmitMsg orientation = addGpsMessages(*setup, 0, "Add GPSi").at(1);
    // Takes away the value that older files don't have, before the copy is written.
    edit([&] { orientation.item()->deleteValue(VID_HIDDEN); });
    const TemporaryFolder folder;
    const String path = (folder.path / "car.klxjw7.qvn").string();
    setup->saveCopy(path);

    const std::shared_ptr<::Setup> opened = ::Setup::openShared(path);
    EXPECT_TRUE(opened->getDisplayType().hasUbloxGPS);
    const CanTransmitMsg loaded(opened->findChannelItem(orientation.name()));
    // The checks below read the item of the message, so the test can't go on without it.
    ASSERT_TRUE(loaded);
    // The value was deleted before saving, so loading has put it back.
    EXPECT_TRUE(loaded.item()->getBool(VID_HIDDEN, false));
    EXPECT_EQ(sent(loaded.signalAt(0), 100), 10000);
}

} // namespace
