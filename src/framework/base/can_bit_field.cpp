#include "framework/base/can_bit_field.h"

#include <algorithm>

namespace quor {

namespace {

constexpr int valueBitCount = 64;

/// Counts the bits of each byte from the other end, so that the bits of a big-endian field follow one
/// another.
constexpr int mirrorInByte(int bit) {
    return bit ^ 7;
}

bool liesInFrame(int bit, size_t byteCount) {
    return bit >= 0 && size_t(bit / 8) < byteCount;
}

} // namespace

CanBitField CanBitField::fromDbcStartBit(int startBit, int length, CanEndian endian) {
    const bool isBig = endian == CanEndian::Big;
    return {isBig ? mirrorInByte(mirrorInByte(startBit) + length - 1) : startBit, length, endian};
}

int CanBitField::position(int valueBit) const {
    return endian == CanEndian::Big ? mirrorInByte(mirrorInByte(offset) - valueBit) : offset + valueBit;
}

uint8_t CanBitField::bitsInByte(int byte) const {
    const int bytesOn = endian == CanEndian::Big ? (offset >> 3) - byte : byte - (offset >> 3);
    const int start = (offset & 7) - 8 * bytesOn;
    const int begin = std::clamp(start, 0, 8);
    const int end = std::clamp(start + length, begin, 8);
    return uint8_t((1 << end) - (1 << begin));
}

CanBitField::Mask CanBitField::mask() const {
    Mask bits;
    const int lowByte = offset >> 3;
    const int highByte = mostSignificantBit() >> 3;
    const int last = std::min(std::max(lowByte, highByte), fdBytes - 1);
    for (int byte = std::max(std::min(lowByte, highByte), 0); byte <= last; ++byte)
        bits |= Mask(bitsInByte(byte)) << size_t(8 * byte);
    return bits;
}

bool CanBitField::fitsIn(int byteCount) const {
    const auto bytes = size_t(std::max(byteCount, 0));
    return length > 0 && liesInFrame(offset, bytes) && liesInFrame(mostSignificantBit(), bytes);
}

uint64_t CanBitField::read(std::span<const uint8_t> frame) const {
    uint64_t value = 0;
    for (int valueBit = 0; valueBit < std::min(length, valueBitCount); ++valueBit) {
        const int bit = position(valueBit);
        if (liesInFrame(bit, frame.size())) value |= uint64_t(frame[bit / 8] >> bit % 8 & 1) << valueBit;
    }
    return value;
}

void CanBitField::write(std::span<uint8_t> frame, uint64_t value) const {
    for (int valueBit = 0; valueBit < std::min(length, valueBitCount); ++valueBit) {
        const int bit = position(valueBit);
        if (!liesInFrame(bit, frame.size())) continue;
        uint8_t& byte = frame[bit / 8];
        byte = uint8_t((byte & ~(1u << bit % 8)) | (value >> valueBit & 1) << bit % 8);
    }
}

} // namespace quor
