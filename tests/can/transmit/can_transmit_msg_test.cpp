/*
 * Checks the CAN transmit messages of a setup and their signals: creation, placement, types,
 * scaling and the hidden conversion channels between a source channel and a signal. Messages and
 * signals are light handles over setup items, so the tests often fetch them again, and two handles
 * can describe the same item. Most results are compared through summary(), which puts the place,
 * type, scaling and units of a signal into one line. A random test keeps the rules for conversion
 * channels together with undo and redo, and another compares the bit layout with the canmatrix
 * library in Python.
 */
#include <fstream>
#include <random>
#include <unordered_set>

#include "can/layout/can_message_layout.h"
#include "can/transmit/can_transmit_crc.h"
#include "can/transmit/conversion_channel.h"
#include "can/transmit/transmit_setup.h"
#include "framework/base/hex.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/channel_units.h"
#include "setup/model/setup_pages.h"
#include "support/temporary_folder.h"
#include "support/ui_thread.h"

using quor::CanEndian;
using quor::units::UnitID;

namespace {

class CanTransmitMsgs : public UiThread, protected TransmitSetup {
  protected:
    // Counts by the reserved name and not by the links from signals, so that conversion channels
    // which no signal uses any more are found too.
    int conversionCount() const {
        return int(std::ranges::count_if(getChannelItems(*setup), [](const Item& item) {
            return isConversionChannelName(item->getString(VID_NAME));
        }));
    }
};

TEST_F(CanTransmitMsgs, AreMadeRenamedAndRemovedInOneStepEach) {
    // Without a message to copy from, the new one gets the defaults that are checked below.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { CanTransmitMsg::createOnPort(*setup, {}, 0); }));
    EXPECT_EQ(lastStep(), "Create CAN transmit output");
    EXPECT_EQ(message().format(), Format::ByteAligned);
    EXPECT_EQ(message().canId(), quor::CanId(0x100));
    EXPECT_EQ(message().ratePeriodMs(), 500u);
    EXPECT_TRUE(findMonitorGauge(*message().item()));
    // The message is stored among the channels but isn't offered as an output.
    EXPECT_FALSE(channels.findChannel("CAN Tx1-1", FilterWord::Outputs));

    message().setRate(3);
    // The first message is the pattern here, so the rate comes from it, while the name gets the
    // next free number.
    const CanTransmitMsg second = CanTransmitMsg::createOnPort(*setup, message(), 0);
    EXPECT_EQ(second.name(), "CAN Tx1-2");
    EXPECT_EQ(second.rate(), 3);
    second.setFormat(Format::Dbc);
    second.addSignal().setSourceChannel(channel("Fuel"));
    second.signalAt(0).setInverseScalar(10);
    // The format could be changed while the message was empty. Now it has a signal, and the call
    // does nothing.
    EXPECT_TRUE(changesNothing(*setup, [&] { second.setFormat(Format::ByteAligned); }));
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { second.setName("Fuel Frame"); }));
    EXPECT_EQ(lastStep(), "Set CAN Transmit Message Name");
    // The sensor goes with the format, so it must survive the new name.
    EXPECT_EQ(message("Fuel Frame").item()->getReference(RID_SENSOR)->getString(VID_NAME), "CANOUTDBC");

    EXPECT_TRUE(isOneUndoStep(*setup, [&] { message("Fuel Frame").remove(); }));
    EXPECT_EQ(lastStep(), "Remove CAN Transmit Message Fuel Frame");
    // The inverse scalar of 10 had made a conversion channel. It goes away with the message, but
    // the source channel belongs to the user and stays.
    EXPECT_EQ(conversionCount(), 0);
    EXPECT_TRUE(channel("Fuel"));
    EXPECT_EQ(info->itemCount(TID_CAN_TRANSMIT), 1u);
    EXPECT_EQ(CanTransmitMsg::listOnPort(*setup, 0), std::vector{message()});
    // A handle for a channel that isn't a transmit message counts as empty.
    EXPECT_FALSE(CanTransmitMsg(channel("Fuel")));
}

TEST_F(CanTransmitMsgs, AreLeftAloneWhenPredefinedOrProtected) {
    const CanTransmitMsg own = addMessage(), ofModel = addMessage(Format::Dbc, modelCanPort);
    edit([&] { own.setPredefined(); });
    // The message has no signals yet, so it is the predefined state alone that blocks the change.
    EXPECT_TRUE(changesNothing(*setup, [&] { own.setFormat(Format::ByteAligned); }));
    EXPECT_TRUE(own.addSignal().isReadOnly());
    EXPECT_FALSE(ofModel.isReadOnly());
    protectModelPort();
    // The handle was made before the port was protected, so the state is read from the port at
    // each call.
    EXPECT_TRUE(ofModel.isProtected());
    EXPECT_EQ(refusalOf([&] { addMessage(Format::Dbc, modelCanPort); }),
              "Cannot add messages to a protected model IPC port.");
}

TEST_F(CanTransmitMsgs, HaveLengthsThatTheirFramesCanHave) {
    const CanTransmitMsg frame = addMessage();
    frame.setDlc(12);
    // A classic frame holds at most 8 bytes, so the length is limited and not refused.
    EXPECT_EQ(frame.dlc(), 8);
    frame.setCanFd(true);
    EXPECT_EQ(lastStep(), "Set CAN Transmit Message 'CAN FD': true");
    // CAN FD has no lengths between 8 and 12 or between 32 and 48, so 9 and 33 go up to the next
    // one. Larger numbers end at 64.
    for (const auto& [typed, stored] : {std::pair{0, 0}, {9, 12}, {33, 48}, {200, 64}}) {
        frame.setDlc(uint8_t(typed));
        EXPECT_EQ(frame.dlc(), stored);
    }
    const CanTransmitSignal far = frame.addSignal();
    far.setStartBit(64);
    EXPECT_TRUE(far.isPlacementValid());
    frame.setCanFd(false);
    // The length isn't cut when CAN FD is turned off. The signal in byte 8 is kept as well, but
    // now counts as misplaced.
    EXPECT_EQ(frame.dlc(), 64);
    EXPECT_FALSE(far.isPlacementValid());
}

TEST_F(CanTransmitMsgs, PlaceNewSignalsInTheNextFreeBits) {
    const CanTransmitMsg dbc = addMessage();
    const CanTransmitSignal first = dbc.addSignal();
    EXPECT_EQ(first.summary(), "bit 0, 16 bits, unsigned, LE");
    first.setByteOrder(CanEndian::Big);
    first.setDbcDataType(CanDataType::Signed);
    first.setBitLength(12);
    // Bit 39 is the highest bit of byte 4. The twelve bits fill this byte and the bits 47 to 44 of
    // byte 5.
    first.setStartBit(39);
    // The new signal copies the type of the signal at index 0 and starts at bit 43, the next bit
    // in big endian order.
    EXPECT_EQ(dbc.addSignal(0).summary(), "bit 43, 12 bits, signed, BE");
    EXPECT_EQ(dbc.addSignal(0).startBit(), 7); // there is no free place behind the others
    // It was inserted directly behind index 0, so the signal at bit 43 has moved to index 2.
    EXPECT_EQ(dbc.signalAt(1).startBit(), 7);
    // Without an index, the default of 16 bits in little endian order applies. Byte 0 and the
    // upper half of byte 1 are used, so the first free place is byte 2.
    EXPECT_EQ(dbc.addSignal().startBit(), 16); // searches the frame from its beginning
    dbc.setDlc(3);
    EXPECT_EQ(dbc.addSignal().startBit(), 16); // the frame is full

    const CanTransmitMsg bytes = addMessage(Format::ByteAligned);
    bytes.addSignal(-1, Type::UInt16BE).setBytePosition(4);
    EXPECT_EQ(bytes.addSignal(0).summary(), "byte 6, Unsigned Int16 BE");
    // The signal at index 1 ends with the frame, so the search starts again at byte 0.
    EXPECT_EQ(bytes.addSignal(1).bytePosition(), 0);
    EXPECT_EQ(bytes.addSignal(-1, Type::VersionText).bytePosition(), 0);
    // The version text needs five bytes, and no such gap is left. It is put at the bytes 0 to 4
    // and overlaps the signal at byte 0 and the one at byte 4, but not the one at byte 6.
    EXPECT_THAT(bytes.layout().findOverlapping(), testing::ElementsAre(true, false, true, true));
}

TEST_F(CanTransmitMsgs, SendNewChannelsLikeTheSelectedOne) {
    // Adds a channel behind the selected signal and describes the result, which should repeat the
    // selected signal's type at the next free place.
    const auto addedBehind = [&](const CanTransmitSignal& selected) {
        const CanTransmitMsg frame = selected.message();
        const CanTransmitSignal added =
            frame.addChannelSignals(selected.item()->indexInGroup(), std::array{channel("Fuel")}).front();
        EXPECT_EQ(added.sourceChannel(), channel("Fuel"));
        return added.summary();
    };
    const CanTransmitSignal torque = addMessage().addChannelSignals(-1, std::array{channel("Fuel")}).front();
    EXPECT_EQ(torque.summary(), "bit 0, 16 bits, unsigned, LE");
    torque.setBitLength(12);
    torque.setDbcDataType(CanDataType::Signed);
    EXPECT_EQ(addedBehind(torque), "bit 12, 12 bits, signed, LE");
    torque.setByteOrder(CanEndian::Big);
    // With the new byte order, torque uses bit 0, byte 1 and the top three bits of byte 2. The
    // signal added before it still fills the rest of byte 2. The next free start is therefore the
    // highest bit of byte 3, which is 31.
    EXPECT_EQ(addedBehind(torque), "bit 31, 12 bits, signed, BE");

    const auto firstBytes = [&] {
        return addMessage(Format::ByteAligned).addChannelSignals(-1, std::array{channel("Fuel")}).front();
    };
    EXPECT_EQ(firstBytes().summary(), "byte 0, Unsigned Int16 LE");
    const CanTransmitSignal bytes = firstBytes();
    bytes.setType(Type::Int8);
    EXPECT_EQ(addedBehind(bytes), "byte 1, Signed Int8");

    // These signals don't send the value of a channel.
    EXPECT_EQ(addedBehind(addMessage().addSpecialSignal(-1, Type::Counter)), "bit 8, 16 bits, unsigned, LE");
    EXPECT_EQ(addedBehind(addMessage(Format::ByteAligned).addSpecialSignal(-1, Type::Hour)),
              "byte 1, Unsigned Int16 LE");
}

TEST_F(CanTransmitMsgs, SendValuesOfTheDisplayWhole) {
    const std::pair<Type, const char*> cases[] = {{Type::SetupName, "bit 7, 64 bits, Setup Name, BE"},
                                                  {Type::VersionText, "bit 7, 40 bits, Version Text, BE"},
                                                  {Type::ThousandthsLE, "bit 0, 16 bits, Thousandths LE, LE"},
                                                  {Type::Hour, "bit 0, 8 bits, Hour, LE"}};
    // A new signal and a changed one must end up the same, so changeType() has to replace the
    // width and byte order that the signal had before.
    for (const auto& [type, summary] : cases) {
        const CanTransmitMsg frame = addMessage();
        EXPECT_EQ(frame.addSpecialSignal(-1, type).summary(), summary);
        const CanTransmitSignal changed = addMessage().addSignal();
        changed.changeType(type);
        EXPECT_EQ(changed.summary(), summary);
        changed.setBitLength(4);
        // Choosing the same type again must not bring back the full width over the 4 bits that the
        // user has set.
        EXPECT_TRUE(changesNothing(*setup, [&] { changed.changeType(type); }));
    }
}

TEST_F(CanTransmitMsgs, KeepTheirStartBitInTheOtherByteOrder) {
    const CanTransmitSignal signal = addMessage().addSignal();
    signal.setStartBit(8);
    // The start bit is the lowest bit in little endian order and the highest in big endian order.
    // The number stays, so the signal covers other bits afterwards: bit 8, then byte 2, then the
    // upper seven bits of byte 3.
    EXPECT_TRUE(isOneUndoStep(*setup, [&] { message().signalAt(0).setByteOrder(CanEndian::Big); }));
    EXPECT_EQ(message().signalAt(0).summary(), "bit 8, 16 bits, unsigned, BE");
}

TEST_F(CanTransmitMsgs, TakeChannelsAndValuesOfTheDisplay) {
    const CanTransmitMsg dbc = addMessage();
    // A counter and the year have no source channel, while the seconds and the setup name are read
    // from one.
    EXPECT_FALSE(dbc.addSpecialSignal(-1, Type::Counter).sourceChannel());
    EXPECT_FALSE(dbc.addSpecialSignal(-1, Type::Year).sourceChannel());
    EXPECT_TRUE(dbc.addSpecialSignal(-1, Type::Seconds).sourceChannel());
    EXPECT_TRUE(addMessage(Format::ByteAligned).addSpecialSignal(-1, Type::SetupName).sourceChannel());
    // Inserted behind index 0, so the three channels come before Year and Seconds, which were
    // added earlier.
    dbc.addChannelSignals(0, std::vector{channel("Oil Temp"), channel("Fuel"), channel("Fuel")});
    EXPECT_THAT(dbc.dbcIdentifiers(),
                testing::ElementsAre("Counter", "Oil_Temp", "Fuel", "Fuel_2", "Year", "Seconds"));

    dbc.signalAt(0).setIdentifier("Fuel");
    // An identifier set by the user has priority. The two Fuel channels move on to Fuel_2 and
    // Fuel_3, so the identifiers in a message stay unique.
    EXPECT_EQ(dbc.signalAt(3).dbcIdentifier(), "Fuel_3");
    EXPECT_THAT(refusalOf([&] { dbc.signalAt(0).setIdentifier("2nd"); }).toUtf8(),
                testing::StartsWith("Invalid DBC signal identifier."));
}

TEST_F(CanTransmitMsgs, KeepSettingsOnlyWhileTheTypeHasThem) {
    const CanTransmitSignal signal = addMessage().addSignal();
    signal.setSourceChannel(channel("Fuel"));
    signal.setDbcDataType(CanDataType::Double);
    // A CRC is no number from a channel, so the source and the double type have to go. The width
    // falls back to 8 bits.
    signal.changeType(Type::Crc);
    EXPECT_EQ(signal.summary(), "bit 0, 8 bits, CRC, LE");
    EXPECT_FALSE(signal.isFloat());
    EXPECT_FALSE(signal.sourceChannel());
    edit([&] {
        CanTransmitCrcDefinition{.polynomial = 0x1D, .ranges = {{1, 0}}}.write(*signal.item());
        signal.setCrcPreset(addCrcPreset(*setup, "Shared"));
    });
    // Setting the same type must not clear the polynomial, the ranges and the preset that were
    // just written.
    EXPECT_TRUE(changesNothing(*setup, [&] { signal.setType(Type::Crc); }));

    signal.setType(Type::Counter);
    EXPECT_FALSE(signal.item()->hasValue(VID_CRC_POLY_64) ||
                 signal.item()->hasValue(VID_CRC_USE_PRESET_RANGES));
    // The link to the preset is a reference item below the signal, so no references may remain.
    // The preset itself belongs to the setup and stays for other signals.
    EXPECT_EQ(signal.item()->itemCount(TID_CRC_RANGE) + signal.item()->itemCount(TID_REFERENCE), 0u);
    EXPECT_EQ(listCrcPresets(*setup).size(), 1u);
    signal.setCounterName("Alive");
    signal.setType(Type::Counter);
    EXPECT_EQ(signal.counterName(), "Alive");
    signal.setType(Type::Hour);
    EXPECT_EQ(signal.counterName(), "");
}

TEST_F(CanTransmitMsgs, TellWhatDoesNotFit) {
    const CanTransmitSignal signal = addMessage().addSignal();
    using enum CanEndian;
    using enum CanDataType;
    // The first big endian case fills the bytes 0 and 1, while 16 bits from bit 63 would run on
    // into byte 8. In little endian order, 57 + 8 = 65 is one bit too many. A length of 0 is
    // invalid, and so is a float with 16 bits.
    const std::tuple<int, int, CanEndian, CanDataType, bool> cases[] = {
        {7, 16, Big, Signed, true},     {63, 16, Big, Signed, false},  {63, 8, Big, Signed, true},
        {57, 8, Little, Signed, false}, {0, 0, Little, Signed, false}, {0, 64, Little, Double, true},
        {0, 16, Little, Float, false},  {64, 1, Little, Signed, false}};
    for (const auto& [start, length, order, dataType, isValid] : cases) {
        signal.setDbcDataType(dataType);
        signal.setStartBit(uint16_t(start));
        // The length is set after the data type, so the length of the case is the final one.
        signal.setBitLength(uint16_t(length));
        signal.setByteOrder(order);
        EXPECT_EQ(signal.isPlacementValid(), isValid) << signal.summary();
    }

    const CanTransmitMsg old = addMessage(Format::ByteAligned);
    // An empty group stands for a signal without values. The first call of fillDefaults() reports
    // that it added something, and the second finds nothing to do.
    edit([&] { old.item()->appendItem(TID_GROUP); });
    EXPECT_TRUE(old.signalAt(0).fillDefaults());
    EXPECT_FALSE(old.signalAt(0).fillDefaults());
    old.signalAt(0).setBytePosition(7);
    EXPECT_TRUE(old.signalAt(0).isPlacementValid());
    // One byte fits at position 7, but the second byte of an Int16 would be byte 8.
    old.signalAt(0).setType(Type::Int16LE);
    EXPECT_FALSE(old.signalAt(0).isPlacementValid());
}

TEST_F(CanTransmitMsgs, ScaleBothWays) {
    const CanTransmitSignal signal = addMessage().addSignal();
    signal.setScaling({0, 5});
    // A factor of 0 counts as 1 here, while setDbcFactor() refuses it.
    EXPECT_EQ(signal.inverseScaling(), (CanScaling{1, -5}));
    signal.setDbcFactor(2);
    EXPECT_NE(refusalOf([&] { signal.setDbcFactor(0); }), "");
    signal.setScaling({0.5, 10});
    // The inverse factor is 1 / 0.5 = 2, and the inverse offset is -10 / 0.5 = -20.
    EXPECT_EQ(signal.inverseScaling(), (CanScaling{2, -20}));
    signal.setInverseScalar(4);
    EXPECT_EQ(lastStep(), "Set CAN transmit signal multiplier to 4");
    // The inverse offset of -20 is kept when the multiplier changes, so the offset becomes 20 / 4
    // = 5.
    EXPECT_EQ(signal.scaling(), (CanScaling{0.25, 5}));
    signal.setInverseOffset(2);
    signal.setUnits(UnitID::fromText("speed:mph"));
    // The offset follows from the inverse one: -2 * 0.25 = -0.5.
    EXPECT_EQ(signal.summary(), "bit 0, 16 bits, unsigned, LE; x 0.25 - 0.5 [mph]");
    signal.setInverseOffset(0);
    signal.setInverseScalar(0);
    signal.setExportUnits("furlongs");
    // An inverse scalar of 0 counts as 1 too, so the summary shows no scaling. The export units
    // may be free text and replace mph.
    EXPECT_EQ(signal.summary(), "bit 0, 16 bits, unsigned, LE [furlongs]");
}

TEST_F(CanTransmitMsgs, HaveAConversionChannelExactlyWhereOneIsNeeded) {
    for (const Format format : {Format::Dbc, Format::ByteAligned}) {
        const CanTransmitMsg added = addMessage(format);
        added.addSignal();
        added.addSignal();
    }
    // Undo must not go back beyond this point, or the messages and signals that the rounds need
    // would disappear.
    const int first = setup->getUndoPosition();
    // The fixed seed gives the same sequence in each run, so a failing round can be repeated.
    std::mt19937 random(45);
    const auto pick = [&](auto... choices) { return std::array{choices...}[random() % sizeof...(choices)]; };
    for (int round = 0; round < 600; ++round) {
        const CanTransmitSignal signal = message(pick("CAN Tx1-1", "CAN Tx1-2")).signalAt(pick(0, 1));
        const int before = setup->getUndoPosition();
        switch (random() % 8) {
            case 0:
                // Values that stand twice in a list are drawn twice as often. This brings signals
                // back to no scaling, where their conversion channel has to go.
                signal.setScaling({pick(1.0, 1.0, 0.0, 0.5), pick(0.0, 0.0, 3.0)});
                break;
            case 1:
                signal.setInverseScalar(pick(1.0, 0.0, 8.0));
                break;
            case 2:
                signal.setUnits(UnitID::fromText(pick("", "", "unitless:%", "speed:mph")));
                break;
            case 3:
            case 4:
                signal.setSourceChannel(channel(pick("Fuel", "Oil Temp", "None")));
                break;
            case 5:
                signal.changeType(pick(Type::UInt8, Type::Hour, Type::Crc));
                break;
            case 6:
                if (before > first) history.undo();
                break;
            default:
                if (history.canRedo()) history.redo();
        }
        // A change and its effect on the conversion channel must share one undo step. Otherwise an
        // undo could leave one without the other.
        ASSERT_LE(setup->getUndoPosition(), before + 1);
        int needed = 0;
        for (const CanTransmitMsg& each : CanTransmitMsg::listAll(*setup)) {
            for (const CanTransmitSignal& sent : each.signals()) {
                const Item conversion = conversionChannelOf(*sent.item());
                // A conversion channel must exist when a source channel needs scaling or units,
                // and must be missing in the other cases.
                ASSERT_EQ(bool(conversion), sent.sourceChannel() && sent.needsConversionChannel()) << round;
                ASSERT_EQ(sent.item()->hasReference(RID_INPUT), bool(sent.sourceChannel()));
                if (!conversion) continue;
                ++needed;
                const Item sensor = conversion->getReference(RID_SENSOR);
                ASSERT_EQ(sensor->getValueOr<double>(VID_MULTIPLIER, 0), sent.inverseScaling().factor);
                // The default of -1 makes a missing offset visible. A default of 0 would look like
                // the common case without an offset.
                ASSERT_EQ(sensor->getValueOr<double>(VID_OFFSET, -1), sent.inverseScaling().offset);
                ASSERT_EQ(getInputUnits(*conversion), sent.hasUnits() ? sent.units() : UnitID());
            }
        }
        // More channels than needed would be leftovers. Fewer would mean that two signals share
        // one.
        ASSERT_EQ(conversionCount(), needed) << round;
    }
    EXPECT_TRUE(reopensUnmodified(*setup));
}

TEST_F(CanTransmitMsgs, NeverChangeTheConversionOfAnotherSignal) {
    const CanTransmitMsg frame = addMessage();
    const CanTransmitSignal signal = frame.addSignal();
    signal.setSourceChannel(channel("Fuel"));
    signal.setInverseScalar(2);
    // The copied item also copies the link, so both signals now refer to one conversion channel.
    edit([&] { frame.item()->appendCopyOf(*signal.item()); });
    frame.signalAt(1).setSourceChannel(channel("Oil Temp"));
    EXPECT_EQ(signal.sourceChannelDisplayName(), "Fuel");
    // The second signal got a channel of its own. Changing the shared one would have given the
    // first signal Oil Temp as its source.
    EXPECT_EQ(conversionCount(), 2);

    // When a conversion channel is removed, the next one gets its name.
    channels.findByName("Fuel")->remove();
    signal.setInverseScalar(1);
    frame.addChannelSignals(-1, std::vector{channel("Oil Temp")}).front().setInverseScalar(3);
    // The new conversion channel may have the name of the old one. The signal must not find it by
    // that name and so get a source again.
    EXPECT_FALSE(signal.sourceChannel());
}

TEST_F(CanTransmitMsgs, FindFreeNamesForConversionsAmongGaps) {
    const CanTransmitMsg frame = addMessage();
    // Eleven signals bring the numbers to two digits, where an order by text would differ from the
    // order by number.
    const auto signals = frame.addChannelSignals(-1, std::vector(11, channel("Fuel")));
    for (int number = 0; const CanTransmitSignal& signal : signals) {
        signal.setInverseScalar(2);
        EXPECT_EQ(conversionChannelOf(*signal.item())->getString(VID_NAME),
                  "__cantx_signal_" + quor::toString(++number));
    }
    // A factor of 1 needs no conversion, so the names with the numbers 1, 3, 4 and 8 become free.
    for (const int index : {0, 2, 3, 7}) signals[index].setInverseScalar(1);
    // The factors are 3 to 13, so each signal needs a conversion again. Four are made anew and
    // have to avoid the names of the seven that remain.
    for (int factor = 2; const CanTransmitSignal& signal : signals) signal.setInverseScalar(++factor);
    std::unordered_set<Item> conversions;
    for (const CanTransmitSignal& signal : signals) conversions.insert(conversionChannelOf(*signal.item()));
    // A conversion channel used by two signals would be in the set just once and make it smaller.
    EXPECT_EQ(conversions.size(), signals.size());
    EXPECT_EQ(conversionCount(), 11);
}

TEST_F(CanTransmitMsgs, LieInTheBitsThatCanmatrixSets) {
    const CanTransmitMsg frame = addMessage(Format::ByteAligned);
    frame.setCanFd(true);
    frame.setDlc(64);
    const CanTransmitSignal signal = frame.addSignal();
    const TemporaryFolder folder;
    std::ofstream fields(folder.path / "fields");
    for (const Type type : numericCanTransmitTypes()) {
        signal.setType(type);
        // The last position is the one where the type still fits, which gives 64 places for one
        // byte and 57 for eight. The script counts the rows with the same numbers, so a missing
        // type or position is noticed.
        for (uint16_t byte = 0; byte + signal.byteLength() <= 64; ++byte) {
            signal.setBytePosition(byte);
            std::array<uint8_t, 64> painted{};
            // The eight bytes of this number are all different, so swapped or shifted bytes can't
            // look right by chance. Shorter types use its lowest bits, which the script gets with
            // a modulo.
            frame.layout().fields[0].bits.write(painted, 0xB5A7C3D1E9F28647);
            fields << canTransmitTypeName(type).toUtf8() << ',' << byte << ',' << signal.startBit() << ','
                   << signal.bitLength() << ',' << signal.isBigEndian() << ',' << signal.isSigned() << ','
                   << signal.isFloat() << ',' << quor::toHex(painted) << '\n';
        }
    }
    // The rows have to be on the disk before Python reads them.
    fields.close();
    // The script takes the length, the byte order and the kind of number from the type's name.
    std::ofstream(folder.path / "check.py") << R"(
import canmatrix, re
rows = [line.strip().split(",") for line in open("fields")]
assert len(rows) == 3 * 64 + 4 * 63 + 6 * 61 + 6 * 57, len(rows)
for name, byte, start, length, big, signed, real, painted in rows:
    size = 64 if "Double" in name else 32 if "Float" in name else int(re.search(r"\d+", name)[0])
    assert (size, "LE" not in name) == (int(length), big == "1"), name
    assert (name.startswith("Signed"), name[0] in "DF") == (signed == "1", real == "1"), name
    signal = canmatrix.Signal("s", size=size, is_little_endian=big == "0", is_signed=False)
    signal.set_startbit(int(start), bitNumbering=1)
    value = 0xB5A7C3D1E9F28647 % 2 ** size
    data = canmatrix.Frame("f", size=64, signals=[signal]).signals_to_bytes({"s": value})
    assert data.hex() == painted, (name, byte)
    assert data[int(byte):][:size // 8] == value.to_bytes(size // 8, "big" if big == "1" else "little")
)";
    // The script opens its input by a relative name, so it has to run in the folder. A failed
    // assertion ends Python with another code than 0.
    EXPECT_EQ(std::system(("cd '" + folder.path.string() + "' && /usr/bin/python3 check.py").c_str()), 0);
}

TEST_F(CanTransmitMsgs, OfOlderDisplaysTellTheirBytesInAMask) {
    using enum CanDataType;
    const Item source = addItem(TID_SOURCE, "Old");
    // With a width of 0 the mask has one bit for each byte: start bit 16 is byte 2 and gives 0x04.
    // The big endian signal of 9 bits has its lowest bit at 56 and reaches back into byte 6, which
    // gives 0xC0. For 32-bit integers a mask bit covers four bytes, so start bit 32 gives 0x02,
    // and 17 bits already need this width. Signals behind byte 7 get an empty mask.
    const std::tuple<int, int, CanDataType, bool, int, uint32_t> cases[] = {
        {16, 8, Unsigned, true, 0x04, 0},   {8, 16, Unsigned, false, 0x03, 0},
        {56, 9, Signed, false, 0xC0, 0},    {32, 32, Signed, true, 0x02, 768},
        {0, 17, Signed, true, 0x01, 768},   {56, 32, Float, false, 0x80, 256},
        {56, 64, Double, false, 0x01, 512}, {8, 33, Unsigned, true, 0x01, 1024},
        {64, 8, Signed, true, 0, 0},        {256, 16, Signed, true, 0, 0}};
    for (const auto& [start, length, dataType, isLittle, mask, width] : cases) {
        const CanDbcData data{.startBit = uint16_t(start),
                              .length = uint16_t(length),
                              .dataType = dataType,
                              .isLittleEndian = isLittle};
        // The same source takes all cases in turn, so a mask or width left over from the case
        // before would be noticed.
        edit([&] { data.insertCompatibleCanMask(source.get()); });
        EXPECT_EQ(source->getValueTP<uint8_t>(VID_CANMASK), mask) << start << " " << length;
        EXPECT_EQ(source->getValueTP<uint32_t>(VID_CAN_DATA_TYPE), width);
    }
    EXPECT_THAT(refusalOf([&] {
                    // A number outside the known data types must lead to an error and not to some
                    // mask.
                    CanDbcData{.dataType = CanDataType(4)}.insertCompatibleCanMask(source.get());
                }).toUtf8(),
                testing::HasSubstr("Unhandled DBC Data Type"));
}

} // namespace
