/*
 * Reads and writes where a signal lies in its frame, and encodes a value into those bits. The
 * place is stored in a 16-bit form for CAN FD or in an 8-bit form for classic frames; for a source
 * with neither, it is decoded from the layout. The setters for offset, length and type first call
 * `spellOut`, which stores the decoded layout in full, and then change their part. If the signal
 * is the multiplexor, a new place is also passed on to the multiplexed sources.
 */
#include "can/receive/can_signal_place.h"

#include <algorithm>
#include <bit>
#include <cmath>

#include "can/receive/can_signal_multiplexing.h"
#include "can/receive/can_signal_scaling.h"
#include "setup/channels/channel_scaling.h"
#include "setup/model/setup_undo_scope.h"

using quor::CanBitField;
using quor::CanEndian;
using quor::RCPtr;

namespace {

int bytesOfFrame(bool isFd) {
    return isFd ? CanBitField::fdBytes : CanBitField::classicBytes;
}

uint16_t lastBitOfFrame(bool isFd) {
    // Bits count from 0: a frame of 8 bytes ends at bit 63, one of 64 bytes at bit 511.
    return uint16_t(8 * bytesOfFrame(isFd) - 1);
}

uint16_t readPlaceOfSource(const RCPtr<SetupItem>& source, uint16_t fdVid, uint16_t classicVid,
                           uint16_t CanDbcData::* decoded) {
    if (!source || !source->isValid()) return 0;
    // The 16-bit value wins over the 8-bit one, whatever the protocol is.
    if (const auto value = source->getValueTP<uint16_t>(fdVid)) return *value;
    if (const auto value = source->getValueTP<uint8_t>(classicVid)) return *value;
    const std::optional<CanDbcData> layout = CanDbcData::read(source.get());
    return layout ? (*layout).*decoded : 0;
}

/// Returns the nearest number that this many bits can hold, in two's complement.
uint64_t nearestInteger(double number, int bitCount, bool isSigned) {
    if (std::isnan(number) || bitCount <= 0) return 0;
    // The sign takes one bit: 8 signed bits leave 7, so `largest` is 127 and `limit` is 128. Then
    // 200 gives 127, and -200 gives `~127`, which is -128 in two's complement. With 8 unsigned
    // bits, 300 gives 255 and -5 gives 0.
    const int valueBits = std::min<int>(bitCount, CanSignalPlace::mostBits) - (isSigned ? 1 : 0);
    // A signed field of one bit has no value bits, and a shift by 64 would be undefined.
    const uint64_t largest = valueBits == 0 ? 0 : ~uint64_t(0) >> (CanSignalPlace::mostBits - valueBits);
    const double limit = std::ldexp(1.0, valueBits);
    const double rounded = std::round(number);
    // Compared as a double before the cast, because converting a number that the integer can't
    // hold is undefined.
    if (rounded >= limit) return largest;
    if (rounded >= 0) return uint64_t(rounded);
    if (!isSigned) return 0;
    return rounded <= -limit ? ~largest : uint64_t(int64_t(rounded));
}

} // namespace

void CanSignalPlace::write(bool isFd, uint16_t offset, uint16_t length) const {
    if (isFd) {
        source->changeValueT<uint16_t>(VID_CAN_DBC_START_BIT_16, offset);
        source->changeValueT<uint16_t>(VID_CAN_DBC_LENGTH_16, length);
    } else {
        // A place from a CAN FD frame may not fit a classic one: offset 300 becomes 63.
        source->changeValueT<uint8_t>(VID_CAN_DBC_LENGTH, uint8_t(std::min(length, mostBits)));
        source->changeValueT<uint8_t>(VID_CAN_DBC_START_BIT, uint8_t(std::min(offset, lastBitOfFrame(isFd))));
    }
    // The other form has to go, as a leftover 16-bit value would hide a new 8-bit one from the
    // getters.
    source->deleteValue(isFd ? VID_CAN_DBC_START_BIT : VID_CAN_DBC_START_BIT_16);
    source->deleteValue(isFd ? VID_CAN_DBC_LENGTH : VID_CAN_DBC_LENGTH_16);
}

CanBitField CanSignalPlace::bitField() const {
    return {bitOffset(), bitLength(), byteOrder()};
}

int CanSignalPlace::frameBytes() const {
    return bytesOfFrame(isCanFd());
}

CanEndian CanSignalPlace::byteOrder() const {
    return sourceValue<uint8_t>(VID_BOOL, 0) != 0 ? CanEndian::Little : CanEndian::Big;
}

void CanSignalPlace::setByteOrder(CanEndian order) const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Set Byte Order on %0"));
    source->changeValueT<bool>(VID_BOOL, order == CanEndian::Little);
    CanSignalMultiplexing(*this).updateOthers(); // the start bit of an old source depends on the order
}

uint16_t CanSignalPlace::bitOffset() const {
    return readPlaceOfSource(source, VID_CAN_DBC_START_BIT_16, VID_CAN_DBC_START_BIT, &CanDbcData::startBit);
}

uint16_t CanSignalPlace::bitLength() const {
    return readPlaceOfSource(source, VID_CAN_DBC_LENGTH_16, VID_CAN_DBC_LENGTH, &CanDbcData::length);
}

void CanSignalPlace::spellOut() const {
    if (!*this) return;
    // Read before the write: a type that isn't stored is decoded from the same source, whose
    // values the write changes.
    const CanDataType type = dbcDataType();
    write(isCanFd(), bitOffset(), bitLength());
    source->changeValueT<CanDataType>(VID_CAN_DBC_DATA_TYPE, type);
}

void CanSignalPlace::setBitOffset(uint16_t offset) const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Set Bit Offset on %0"));
    spellOut();
    write(isCanFd(), std::min(offset, lastBitOfFrame(isCanFd())), bitLength());
    CanSignalMultiplexing(*this).updateOthers();
}

void CanSignalPlace::setBitLength(uint16_t length) const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Set Bit Length on %0"));
    spellOut();
    // The requested length is ignored for floating-point types: 12 on a `Float` stores 32.
    if (isFloat()) length = dbcDataType() == CanDataType::Float ? 32 : 64;
    write(isCanFd(), bitOffset(), std::min(length, mostBits));
    CanSignalMultiplexing(*this).updateOthers();
}

CanDataType CanSignalPlace::dbcDataType() const {
    if (!*this) return CanDataType::Signed;
    if (const auto type = source->getValueTP<CanDataType>(VID_CAN_DBC_DATA_TYPE)) return *type;
    const std::optional<CanDbcData> layout = CanDbcData::read(source.get());
    return layout ? layout->dataType : CanDataType::Signed;
}

void CanSignalPlace::setDbcDataType(CanDataType type) const {
    if (!*this) return;
    const SetupUndoScope scope(*source, stepName("Set DBC Data Type on %0"));
    spellOut();
    source->changeValueT<CanDataType>(VID_CAN_DBC_DATA_TYPE, type);
    // `isFloat` sees the type just stored. Passing the old length is enough for a floating-point
    // type, as `setBitLength` replaces it by 32 or 64. An integer type keeps the length it finds.
    if (isFloat())
        setBitLength(bitLength());
    else
        CanSignalScaling(*this).setSigned(type == CanDataType::Signed);
}

bool CanSignalPlace::isFloat() const {
    const CanDataType type = dbcDataType();
    return type == CanDataType::Float || type == CanDataType::Double;
}

void CanSignalPlace::encode(double value, std::span<uint8_t> frame) const {
    const Item sensor = scalingItem();
    ChannelScaling scaling = sensor ? ChannelScaling(sensor.get()) : ChannelScaling();
    scaling.gainCode = ChannelScaling().gainCode; // the layout already selects the bits
    const double raw = scaling.valueToRaw(value);
    const CanBitField field = bitField();
    const CanDataType type = dbcDataType();
    // Floating-point fields take the bit pattern of the number; only integers are rounded and
    // limited to the field's range.
    if (type == CanDataType::Float)
        field.write(frame, std::bit_cast<uint32_t>(float(raw)));
    else if (type == CanDataType::Double)
        field.write(frame, std::bit_cast<uint64_t>(raw));
    else
        field.write(frame, nearestInteger(raw, field.length, type == CanDataType::Signed));
}
