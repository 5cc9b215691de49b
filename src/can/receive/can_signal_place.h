#pragma once

#include <optional>
#include <span>

#include "can/receive/can_signal_items.h"
#include "framework/base/can_bit_field.h"
#include "setup/channels/can_signal_layout.h"

/// The bits of a frame that a received signal takes, and the format of the number in them.
class CanSignalPlace final : public CanSignalItems {
  public:
    static constexpr uint16_t mostBits = 64;

    explicit CanSignalPlace(const CanSignalItems& signal) : CanSignalItems(signal) {}

    quor::CanBitField bitField() const;
    quor::CanEndian byteOrder() const;
    void setByteOrder(quor::CanEndian order) const;
    /// The place of the least significant bit, at most the frame's last bit.
    uint16_t bitOffset() const;
    void setBitOffset(uint16_t offset) const;
    /// The number of bits, at most `mostBits`. Floating-point types have a fixed length.
    uint16_t bitLength() const;
    void setBitLength(uint16_t length) const;

    /// Returns the greatest number of bytes that the signal's frame can have.
    int frameBytes() const;
    int dbcStartBit() const { return bitField().dbcStartBit(); }
    CanDataType dbcDataType() const;
    /// Sets the type, and adapts the length or the scaling to it.
    void setDbcDataType(CanDataType type) const;
    bool isFloat() const;

    // The caller of these functions makes the undo step.

    /// Writes the complete layout of an old source, which only has the positions of its bytes.
    void spellOut() const;
    /// Writes the place in the form for classic or for CAN FD frames.
    void write(bool isFd, uint16_t offset, uint16_t length) const;

    /// Writes a value into the signal's bits of a frame, or the nearest value that fits.
    void encode(double value, std::span<uint8_t> frame) const;
};
