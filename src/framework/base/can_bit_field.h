#pragma once

#include <bitset>
#include <cstdint>
#include <span>

namespace quor {

enum class CanEndian : uint8_t {
    Little, ///< more significant bits go on in the next byte
    Big     ///< in the byte before
};

/// The bits of a signal in the data of a CAN frame. Bit b of a frame is bit b % 8 of its byte b / 8.
///
/// A field may reach out of its frame at either end. What lies outside reads as 0 and isn't written.
struct CanBitField {
    static constexpr int classicBytes = 8;
    static constexpr int fdBytes = 64;
    using Mask = std::bitset<8 * fdBytes>;

    int offset = 0; ///< of the least significant bit
    int length = 0;
    CanEndian endian = CanEndian::Little;

    /// DBC files tell where a big-endian field's most significant bit is.
    static CanBitField fromDbcStartBit(int startBit, int length, CanEndian endian);
    int dbcStartBit() const { return endian == CanEndian::Big ? mostSignificantBit() : offset; }

    /// Where a bit of the value lies, counted from the least significant one. Negative before the frame.
    int position(int valueBit) const;
    int mostSignificantBit() const { return position(length - 1); }
    /// Which bits of a byte belong to it. They are neighbours.
    uint8_t bitsInByte(int byte) const;
    Mask mask() const;
    bool overlaps(const CanBitField& other) const { return (mask() & other.mask()).any(); }
    /// Whether it has bits, and all lie in a frame of so many bytes.
    bool fitsIn(int byteCount) const;

    /// Both know the low 64 bits of a value. Other bits of the frame stay as they are.
    uint64_t read(std::span<const uint8_t> frame) const;
    void write(std::span<uint8_t> frame, uint64_t value) const;

    bool operator==(const CanBitField&) const = default;
};

} // namespace quor
