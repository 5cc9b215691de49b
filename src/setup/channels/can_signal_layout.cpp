/*
 * Translates between the values in a channel's item and the place of its signal in a CAN frame.
 * `CanDbcMessage::addSignal` collects signals through `CanDbcData::read`, which takes a position
 * in bits if there is one, and else derives it from an older mask of bytes.
 * `insertCompatibleCanMask` writes such a mask for a signal whose position is known in bits. Which
 * VIDs are read depends on whether the source holds protected values.
 */
#include "setup/channels/can_signal_layout.h"

#include <algorithm>
#include <bit>
#include <iterator>

#include "framework/base/exception.h"
#include "setup/store/can_identifiers.h"

namespace {

/// The VIDs of a source's values. Sources from model packages use other VIDs, whose values the user can't
/// see.
struct SignalVids {
    uint16_t littleEndian;
    uint16_t startBit;
    uint16_t length;
    uint16_t dataType;
    uint16_t multiplexIndex;
    CanIdPlace id;
};
// The fields are filled by position, so both tables must keep the order of the struct. Here the
// byte order is stored under VID_BOOL.
constexpr SignalVids plainVids = {
    VID_BOOL,   VID_CAN_DBC_START_BIT, VID_CAN_DBC_LENGTH, VID_CAN_DBC_DATA_TYPE, VID_CAN_DBC_MULTIPLEX_INDEX,
    canOutputId};
constexpr SignalVids protectedVids = {VID_PROTECTED_LITTLE_ENDIAN,           VID_PROTECTED_CAN_DBC_START_BIT,
                                      VID_PROTECTED_CAN_DBC_LENGTH,          VID_PROTECTED_CAN_DBC_DATA_TYPE,
                                      VID_PROTECTED_CAN_DBC_MULTIPLEX_INDEX, protectedCanId};

const SignalVids& vidsOf(const SetupItemAdaptor& source) {
    constexpr uint16_t marks[] = {VID_PROTECTED_CANCODE, VID_PROTECTED_EXT_CAN_CODE,
                                  VID_PROTECTED_CAN_DBC_START_BIT, VID_PROTECTED_CAN_DBC_LENGTH,
                                  VID_PROTECTED_CAN_DBC_DATA_TYPE};
    // One protected value is enough to read the whole set from the protected VIDs; the two sets
    // aren't mixed.
    const bool isProtected = std::ranges::any_of(marks, [&](uint16_t vid) { return source.hasValue(vid); });
    return isProtected ? protectedVids : plainVids;
}

/// Reads a start bit or a length. CAN FD has other VIDs for them, as a byte is too small.
std::optional<uint16_t> readPosition(const SetupItemAdaptor& source, uint16_t canFdVid, uint16_t vid) {
    // The wide value wins if both are stored. A CAN FD frame has up to 512 bits, so a start bit of
    // 300 doesn't fit the narrow one.
    if (const auto position = source.getValueTP<uint16_t>(canFdVid)) return position;
    return source.getValueTP<uint8_t>(vid);
}

// Types of numbers in VID_CAN_DATA_TYPE, for sources with a mask of bytes.
constexpr uint32_t shortWidth = 0;
constexpr uint32_t floatWidth = 0x100;
constexpr uint32_t doubleWidth = 0x200;
constexpr uint32_t int32Width = 0x300;
constexpr uint32_t int64Width = 0x400;

/// Reads the position of an older channel, which has a mask of bytes. If the number has more than 16 bits,
/// its type tells the length.
bool readByteMask(CanDbcData& signal) {
    const std::optional<uint8_t> mask = signal.item.getValueTP<uint8_t>(VID_CANMASK);
    if (!mask) return false;
    // For a zero mask, `std::countr_zero` would return 8, a byte behind the end of a classic
    // frame, so byte 0 is taken.
    const int firstByte = *mask == 0 ? 0 : std::countr_zero(*mask);
    // For the mask 0x0C, the first byte is 2, and 0x0C >> 2 is 3: two adjacent bytes, thus 16
    // bits.
    const bool areTwoBytes = *mask >> firstByte == 3;
    signal.dataType = CanDataType::Unsigned;
    // The low byte of the type is ignored, so 0x301 is read like 0x300.
    switch (signal.item.getValueOr<uint32_t>(VID_CAN_DATA_TYPE, 0) & 0xFF00) {
        case floatWidth:
            signal.dataType = CanDataType::Float;
            signal.length = 32;
            break;
        case doubleWidth:
            signal.dataType = CanDataType::Double;
            signal.length = 64;
            break;
        case int32Width:
            signal.length = 32;
            break;
        case int64Width:
            signal.length = 64;
            break;
        default:
            signal.length = areTwoBytes ? 16 : 8;
    }
    signal.startBit = static_cast<uint16_t>(8 * firstByte);
    // In big-endian order the least significant bit is in the last byte. The mask 0x0C gives 16 +
    // 16 - 8 = 24, the first bit of byte 3; little-endian stays at 16.
    if (!signal.isLittleEndian) signal.startBit += signal.length - 8;
    return true;
}

} // namespace

std::optional<CanDbcData> CanDbcData::read(const SetupItemAdaptor& source) {
    const SignalVids& vids = vidsOf(source);
    CanDbcData signal;
    signal.item = source;
    // Must be set before `readByteMask` is called, which needs the byte order to place the start
    // bit.
    signal.isLittleEndian = source.getValueTP<uint8_t>(vids.littleEndian).value_or(0) != 0;
    const std::optional<uint16_t> startBit = readPosition(source, VID_CAN_DBC_START_BIT_16, vids.startBit);
    if (!startBit) return readByteMask(signal) ? std::optional(signal) : std::nullopt;
    signal.startBit = *startBit;
    signal.length = readPosition(source, VID_CAN_DBC_LENGTH_16, vids.length).value_or(0);
    // A missing type means signed here, whereas integers with a mask of bytes are read as
    // unsigned.
    signal.dataType = source.getValueTP<CanDataType>(vids.dataType).value_or(CanDataType::Signed);
    return signal;
}

void CanDbcData::insertCompatibleCanMask(SetupItemAdaptor target) const {
    const auto write = [&](unsigned bytes, int firstByte, uint32_t width) {
        // The mask has one bit for each of the first eight bytes. A signal that starts behind
        // them, such as 8 bits at bit 70, gets an empty mask.
        target.insertValueT<uint8_t>(VID_CANMASK,
                                     static_cast<uint8_t>(firstByte < 8 ? bytes << firstByte : 0));
        target.insertValueT<uint32_t>(VID_CAN_DATA_TYPE, width);
    };
    const int byteOfLong = (isLittleEndian ? std::max(startBit - 24, 0) : startBit) / 8;
    // The type may come straight from a stored byte, so it can be outside the enum. The check
    // relies on `Double` being the last enumerator.
    if (dataType > CanDataType::Double)
        throw quor::InternalException("CanDbcData::insertCompatibleCanMask: Unhandled DBC Data Type");
    // A double fills all eight bytes of a classic frame, so it can start just at byte 0.
    if (dataType == CanDataType::Double) return write(1, 0, doubleWidth);
    if (dataType == CanDataType::Float) return write(1, byteOfLong, floatWidth);
    // 8 bits at bit 16 are in byte 2, which gives the mask 0x04.
    if (length <= 8) return write(1, startBit / 8, shortWidth);
    // Rounds down to an even byte: start bit 24 gives 24 / 16 * 2 = 2 and the mask 0x0C.
    if (length <= 16) return write(3, startBit / 16 * 2, shortWidth);
    if (length <= 32) return write(1, byteOfLong, int32Width);
    write(1, 0, int64Width);
}

bool CanDbcMessage::addSignal(const SetupItemAdaptor& source) {
    const SignalVids& vids = vidsOf(source);
    std::optional<CanDbcData> signal = CanDbcData::read(source);
    const std::optional<quor::CanId> canId = readCanId(source, vids.id);
    // Returns before the first member is written, so a source that isn't received by CAN leaves
    // the message unchanged.
    if (!signal || !canId) return false;
    // Settings of the frame are taken from the signal that was added last, so the sources of one
    // message should belong to the same frame.
    id = *canId;
    if (const auto code = source.getValueTP<uint8_t>(VID_ABS_RATE)) rate = code;
    if (const auto index = source.getValueTP<uint32_t>(vids.multiplexIndex)) {
        isMultiplexed = true;
        multiplexIndex = *index;
        // If the source doesn't store the multiplexor's position, the one from earlier signals
        // stays, or else bit 0 with length 1.
        multiplexStartBit =
            source.getValueTP<uint8_t>(VID_CAN_MULTIPLEX_START_BIT).value_or(multiplexStartBit);
        multiplexLength = source.getValueTP<uint8_t>(VID_CAN_MULTIPLEX_LENGTH).value_or(multiplexLength);
    }
    const auto pid = source.getValueTP<uint8_t>(VID_OBDII_PID);
    const auto widePid = source.getValueTP<uint16_t>(VID_EXTENDED_OBDII_PID);
    // The extended PID wins if both are stored. A plain PID of 12 without a mode gives mode 1, PID
    // 12.
    if (pid || widePid)
        parameter = {source.getValueOr<uint8_t>(VID_OBDII_MODE, 1), widePid.value_or(pid.value_or(0))};
    signals.push_back(std::move(*signal));
    return true;
}
