/*
 * Turns sent CAN messages with a DBC layout into byte-aligned ones, for displays that only know
 * the latter. `isLaidOutAnew` tells which channels need this. `convertSentMessage` copies the
 * message and adds a group for each signal that has a byte-aligned equivalent, and reports the
 * others together as lost. `removeUnusedConversionChannels` belongs after the conversion, when the
 * references that keep a channel in use are in place.
 */
#include "checks/conversion/can_transmit_conversion.h"

#include <algorithm>

#include "can/database/can_tx_import.h"
#include "can/database/signal_properties.h"
#include "can/transmit/can_transmit_types.h"
#include "can/transmit/conversion_channel.h"
#include "framework/base/can_bit_field.h"
#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/store/ids.h"

using quor::String;
using quor::translate;

namespace {

constexpr uint16_t classicTransmitProtocol = 1;

// Missing values mean an unsigned little-endian signal of 8 bits at bit 0.
sdb::SignalProperties propertiesOf(const SetupItemAdaptor& signal) {
    const auto type = signal.getValueOr<CanDataType>(VID_CAN_DBC_DATA_TYPE, CanDataType::Unsigned);
    sdb::SignalProperties told;
    told.startBit = signal.getValueOr<uint16_t>(VID_CAN_DBC_START_BIT_16, 0);
    told.length = signal.getValueOr<uint16_t>(VID_CAN_DBC_LENGTH_16, 8);
    told.bigEndian = !signal.getBool(VID_LITTLE_ENDIAN, true);
    told.isSigned = type == CanDataType::Signed;
    if (type == CanDataType::Float) told.valueType = sdb::SignalValueType::Float;
    if (type == CanDataType::Double) told.valueType = sdb::SignalValueType::Double;
    return told;
}

/// Nothing for one that has no such place in a byte-aligned message.
std::optional<CanTransmitType> byteAlignedTypeOf(const SetupItemAdaptor& signal, int frameBytes) {
    const sdb::SignalProperties told = propertiesOf(signal);
    // A signal on whole bytes may still lie beyond the frame: byte 12 exists in a CAN FD frame,
    // but not in a classic one of 8 bytes.
    if (!byteAlignedPosition(told) || !told.bitField().fitsIn(frameBytes)) return std::nullopt;
    const auto type = signal.getValueOr<CanTransmitType>(VID_DATA_SPEC, CanTransmitType::UInt8);
    const CanTransmitTypeInfo& info = canTransmitTypeInfo(type);
    // For a signal fed by a channel, the layout decides the type. Any other type has to stay what
    // it is, so the signal must already have its length and, beyond one byte, its byte order.
    if (info.isFedByChannel()) return byteAlignedEncoding(told);
    const bool isSame = told.length == 8 * info.byteLength &&
                        (info.byteLength == 1 || told.bitField().endian == info.byteOrder);
    return isSame ? std::optional(type) : std::nullopt;
}

String nameOfSignal(const ConversionContext& context, const SetupItemAdaptor& signal) {
    String name = signal.getString(VID_IDENTIFIER);
    const auto type = signal.getValueOr<CanTransmitType>(VID_DATA_SPEC, CanTransmitType::UInt8);
    if (name.empty() && !canTransmitTypeInfo(type).isFedByChannel()) return canTransmitTypeName(type);
    if (name.empty()) name = signal.findReferenceItem(RID_INPUT).getString(VID_NAME);
    // The user doesn't know the conversion channels, so the message names the channel that feeds
    // this one.
    if (isConversionChannelName(name))
        name = context.source.findChild(TID_OUTPUT, name.toUtf8())
                   .findReferenceItem(RID_INPUT)
                   .getString(VID_NAME);
    return translate("%0 (%1 bits)").arg(name).arg(signal.getValueOr<uint16_t>(VID_CAN_DBC_LENGTH_16, 8));
}

/// All signals of a byte-aligned message need a channel, whether it counts or not.
void ensureChannelOf(const ConversionContext& context, SetupItemAdaptor signal) {
    // Keeps a channel that was copied. Otherwise it takes the first of these names that the target
    // has; if it has none, the signal stays without a channel.
    if (signal.findReferenceItem(RID_INPUT)) return;
    for (const char* const name : {"Time", "A0 Raw", "A00 Raw"})
        if (context.target.findChild(TID_OUTPUT, name))
            return signal.setReferenceByText(RID_INPUT, TID_OUTPUT, VID_NAME, name);
}

SetupItemAdaptor ensureByteAlignedFormat(const ConversionContext& context) {
    // All converted messages share one format item, which the first of them adds.
    if (const SetupItemAdaptor own = context.target.getItem(TID_CAN_OUTPUT_SSR, 0)) return own;
    SetupItemAdaptor added = context.append(context.target, TID_CAN_OUTPUT_SSR);
    added.setUtf8(VID_NAME, "CANOUTSSR");
    return added;
}

} // namespace

// True only for a channel sent by CAN, if the target can transmit in the byte-aligned format but
// not in the DBC one.
bool isLaidOutAnew(const DisplayTypeInfo& targetType, const SetupItemAdaptor& channel) {
    return channel.getReference(RID_SENSOR).getTid() == TID_CAN_TRANSMIT && targetType.hasCanTransmit &&
           !targetType.canTransmitDbc.canBeAvailable() && targetType.canTransmitByteAligned.canBeAvailable();
}

void convertSentMessage(const ConversionContext& context, const SetupItemAdaptor& message) {
    const int frameBytes =
        context.targetType.hasCANFD ? quor::CanBitField::fdBytes : quor::CanBitField::classicBytes;
    SetupItemAdaptor own = context.append(context.target, TID_OUTPUT);
    context.copyValues(message, own);
    own.createReference(RID_SENSOR, VID_NAME, ensureByteAlignedFormat(context));
    if (!context.targetType.hasCANFD) {
        own.insertValueT<uint16_t>(VID_PROTOCOL_TYPE, classicTransmitProtocol);
        // Length codes above 8 stand for longer frames in CAN FD, which a classic frame can't
        // hold: 15 becomes 8.
        own.insertValueT<uint8_t>(VID_CAN_DLC, std::min<uint8_t>(own.getValueOr<uint8_t>(VID_CAN_DLC, 8), 8));
    }
    quor::StringList lost;
    for (const SetupItemAdaptor signal : message.childRange(TID_SIGNAL)) {
        const std::optional<CanTransmitType> type = byteAlignedTypeOf(signal, frameBytes);
        // A signal that can't be placed doesn't stop the conversion. Its name is kept for the
        // report, and the others still go into the message.
        if (!type) {
            lost.push_back(nameOfSignal(context, signal));
            continue;
        }
        SetupItemAdaptor added = context.append(own, TID_GROUP);
        for (const uint16_t vid : {VID_UNITS, VID_UNITS_OVERRIDE, VID_IDENTIFIER})
            VM5_copyValue(vid, signal.storeItem(), added.storeItem());
        // Written even if the source has none, so that each group states its scaling: 1 and 0
        // change nothing.
        added.insertValueT<double>(VID_MULTIPLIER, signal.getValueOr<double>(VID_MULTIPLIER, 1));
        added.insertValueT<double>(VID_OFFSET, signal.getValueOr<double>(VID_OFFSET, 0));
        added.insertValueT<CanTransmitType>(VID_DATA_SPEC, *type);
        // The start bit lies in the first byte for both byte orders: bit 16 of a little-endian
        // signal and bit 23 of a big-endian one both give byte 2.
        added.insertValueT<uint16_t>(VID_POS, uint16_t(propertiesOf(signal).startBit / 8));
        context.copyReference(signal, RID_INPUT, added, RID_INPUT);
        // Has to follow the copying of the reference, as it only fills in a channel where none has
        // arrived.
        ensureChannelOf(context, added);
    }
    const String name = message.getString(VID_NAME);
    // A message that has lost all its signals is removed, but one that had none from the start
    // stays.
    if (own.itemCount(TID_GROUP) == 0 && !lost.empty()) own.remove();
    if (!lost.empty())
        context.reportLostWork(translate("%0: This display can't send %1").arg(name).arg(listOfNames(lost)));
}

void removeUnusedConversionChannels(const ConversionContext& context) {
    // The channels are collected first, because removing them within the loop would change the
    // range it goes through.
    std::vector<SetupItemAdaptor> unused;
    for (const SetupItemAdaptor channel : context.target.childRange(TID_OUTPUT))
        if (isConversionChannelName(channel.getString(VID_NAME)) && findUsersInStore(channel).empty())
            unused.push_back(channel);
    for (SetupItemAdaptor& channel : unused) channel.remove();
}
