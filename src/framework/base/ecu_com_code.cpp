#include "framework/base/ecu_com_code.h"

#include <algorithm>
#include <iterator>

namespace quor {

namespace {

constexpr unsigned sizes[] = {0, 1, 2, 3, 4, 8, 16, 32};
constexpr uint8_t sizeMask = 0x07;
constexpr uint16_t firstShortCode = 0x7F00;
constexpr uint16_t twoByteFlag = 0x2000;

// Forms of 24 and 32 bits hold, from the lowest bit on: code, size, two unused bits, three flags of the ECU.
uint32_t packAbove(unsigned codeBits, const EcuComCode& code) {
    const uint32_t size = code.flags & sizeMask;
    const uint32_t own = code.flags >> 3 & 0x07;
    return (code.code & ((1u << codeBits) - 1)) | size << codeBits | own << (codeBits + 5);
}

EcuComCode unpackAbove(unsigned codeBits, uint32_t packed) {
    const uint32_t size = packed >> codeBits & 0x07;
    const uint32_t own = packed >> (codeBits + 5) & 0x07;
    return {packed & ((1u << codeBits) - 1), static_cast<uint8_t>(size | own << 3)};
}

} // namespace

unsigned EcuComCode::size() const {
    return sizes[flags & sizeMask];
}

bool EcuComCode::setSize(unsigned bytes) {
    const auto found = std::ranges::find(sizes, bytes);
    if (found == std::end(sizes)) return false;
    flags = static_cast<uint8_t>((flags & ~sizeMask) | (found - std::begin(sizes)));
    return true;
}

uint16_t EcuComCode::to16() const {
    if (isShort()) return static_cast<uint16_t>(firstShortCode | (code & 0xFF));
    if (size() == 0) return 0;
    return static_cast<uint16_t>((code & 0x1FFF) | (size() >= 2 ? twoByteFlag : 0));
}

uint32_t EcuComCode::to24() const {
    return packAbove(16, *this);
}

uint32_t EcuComCode::to32() const {
    return packAbove(24, *this);
}

EcuComCode EcuComCode::from16(uint16_t packed) {
    const bool isNegative = packed >= 0x8000;
    if (packed >= firstShortCode && !isNegative) return {packed & 0xFFu, shortFlag | 1};
    if (packed == 0) return {};
    return {packed & 0x1FFFu, static_cast<uint8_t>(packed & twoByteFlag ? 2 : 1)};
}

EcuComCode EcuComCode::from24(uint32_t packed) {
    return unpackAbove(16, packed);
}

EcuComCode EcuComCode::from32(uint32_t packed) {
    return unpackAbove(24, packed);
}

} // namespace quor
