#pragma once

#include <bitset>
#include <cstdint>
#include <span>

namespace quor {

enum class CanEndian : uint8_t {
    Little, ///< more significant bits continue in the next byte
    Big     ///< more significant bits continue in the byte before
};

/// The place of a signal's bits in the data of a CAN frame. Bit b of a frame is bit b % 8 of its byte b / 8.
///
/// A field may extend beyond either end of its frame. The bits outside are read as 0, and aren't written.
struct CanBitField {
    static constexpr int classicBytes = 8;
    static constexpr int fdBytes = 64;
    using Mask = std::bitset<8 * fdBytes>;

    int offset = 0; ///< the position of the least significant bit
    int length = 0;
    CanEndian endian = CanEndian::Little;

    /// Creates a field from the start bit of a DBC file: the most significant bit if the field is big-endian.
    static CanBitField fromDbcStartBit(int startBit, int length, CanEndian endian);
    int dbcStartBit() const { return endian == CanEndian::Big ? mostSignificantBit() : offset; }

    /// Returns the position of a bit of the value. Bit 0 is the least significant.
    int position(int valueBit) const;
    int mostSignificantBit() const { return position(length - 1); }
    /// Returns the bits of a byte that belong to the field.
    uint8_t bitsInByte(int byte) const;
    Mask mask() const;
    bool overlaps(const CanBitField& other) const { return (mask() & other.mask()).any(); }
    /// True if the field has bits, and all of them lie in a frame with this number of bytes.
    bool fitsIn(int byteCount) const;

    /// These read and write the low 64 bits of a value. Other bits of the frame stay as they are.
    uint64_t read(std::span<const uint8_t> frame) const;
    void write(std::span<uint8_t> frame, uint64_t value) const;

    bool operator==(const CanBitField&) const = default;
};

} // namespace quor
