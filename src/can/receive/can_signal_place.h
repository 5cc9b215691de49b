#pragma once

#include <optional>
#include <span>

#include "can/receive/can_signal_items.h"
#include "framework/base/can_bit_field.h"
#include "setup/channels/can_signal_layout.h"

/// Which bits of a frame a received signal takes, and how they hold its number.
class CanSignalPlace final : public CanSignalItems {
  public:
    static constexpr uint16_t mostBits = 64;

    explicit CanSignalPlace(const CanSignalItems& signal) : CanSignalItems(signal) {}

    quor::CanBitField bitField() const;
    quor::CanEndian byteOrder() const;
    void setByteOrder(quor::CanEndian order) const;
    /// Of the least significant bit. Larger ones than the frame has become its last.
    uint16_t bitOffset() const;
    void setBitOffset(uint16_t offset) const;
    /// At most `mostBits`. Floating-point types keep their own.
    uint16_t bitLength() const;
    void setBitLength(uint16_t length) const;

    /// That a frame of its kind can have.
    int frameBytes() const;
    int dbcStartBit() const { return bitField().dbcStartBit(); }
    CanDataType dbcDataType() const;
    /// Sets the length of floating-point types, and the sign of the others' scaling.
    void setDbcDataType(CanDataType type) const;
    bool isFloat() const;

    // These belong to the caller's step.

    /// The layout of an old source, which only tells its bytes.
    void spellOut() const;
    /// As sources of that kind of frame hold it.
    void write(bool isFd, uint16_t offset, uint16_t length) const;

    /// Writes the bits that the display reads as a value, or as the nearest one that they can hold.
    void encode(double value, std::span<uint8_t> frame) const;
};
