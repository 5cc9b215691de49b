/*
 * Turns channel layouts into bit operations and runs them on raw words. `append` is called for a
 * source before the channels derived from it, and has `operationOf` combine the byte order from
 * `permutationOf` with the bits from `fieldOf`. `decode` then runs the stored operations in that
 * order, and `toNumber` interprets the resulting bits by the last arithmetic given.
 */
#include "logdata/channels/raw_sample_layout.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

namespace qtr {

using quor::TaggedNumber;

namespace {

using BytePlaces = std::array<uint8_t, 8>;
constexpr uint8_t noPlace = 0xFF;

// Spreads packed bytes back to their places in the message. Mask 0b101 gives places 0, none, 1:
// the second recorded byte goes to byte 2.
uint64_t selectedBytesPermutation(uint8_t mask) {
    BytePlaces places{};
    uint8_t next = 0;
    for (size_t byte = 0; byte < places.size(); ++byte) places[byte] = mask >> byte & 1 ? next++ : noPlace;
    return std::bit_cast<uint64_t>(places);
}

uint64_t permutationOf(const RawLayout& layout, uint32_t wordBytes) {
    const uint64_t given = layout.hasSwizzle()      ? layout.swizzle
                           : layout.byteSelect != 0 ? selectedBytesPermutation(layout.byteSelect)
                                                    : BitOperation::samePlaces;
    if (layout.endian != Endian::Big) return given;
    auto places = std::bit_cast<BytePlaces>(given);
    // A big-endian word of 2 bytes turns places 0, 1 into 1, 0, and the places above become zero
    // bytes. An 8-byte word is reversed as a whole, because spread bytes may lie anywhere in it.
    const auto end = places.begin() + (wordBytes == 8 ? 8 : std::min(layout.rawSize, 8u));
    std::reverse(places.begin(), end);
    std::fill(end, places.end(), noPlace);
    return std::bit_cast<uint64_t>(places);
}

struct BitField {
    uint64_t mask;
    int lowestBit;
};

BitField fieldOf(const RawLayout& layout, uint32_t wordBytes) {
    if (layout.bitlength != 0) {
        // Reversing the bytes moves a big-endian field. In a 2-byte word, bitstart 3 lies in
        // memory byte 0, which becomes byte 1, so the field starts at bit 11.
        const int byteFromEnd = int(std::min(wordBytes, 8u)) - 1 - layout.bitstart / 8;
        const int start =
            layout.endian == Endian::Big ? 8 * byteFromEnd + layout.bitstart % 8 : layout.bitstart;
        // A field outside the word gets an empty mask, which `append` reports as an error if the
        // value is signed.
        if (start < 0 || start >= 64) return {0, 0};
        const uint64_t mask = lowBits(layout.bitlength) << start;
        return {layout.bitmask != 0 ? mask & layout.bitmask : mask, start};
    }
    if (layout.bitmask != 0) return {layout.bitmask, std::countr_zero(layout.bitmask)};
    // A signed value needs a top bit within the raw bytes to find its sign. Unsigned values
    // without a shift keep all 64 bits, so that the operation can stay the default one.
    const bool isCut = layout.arithmetic == Arithmetic::Signed || layout.bitshift != 0;
    return {lowBits(isCut ? 8 * std::min(layout.rawSize, 8u) : 64), 0};
}

BitOperation operationOf(const RawLayout& layout, uint32_t wordBytes) {
    const BitField field = fieldOf(layout, wordBytes);
    // With bitstart 4, bitlength 12 and bitshift 0, the shift is -4: mask 0xFFF0 moves right by 4,
    // and the sign bit becomes 0x800. Shifts of 64 or more are undefined in C++, so they get an
    // empty mask instead.
    const int shift = layout.bitshift - field.lowestBit;
    BitOperation operation{.permutation = permutationOf(layout, wordBytes),
                           .mask = std::abs(shift) < 64 ? field.mask : 0,
                           .shiftLeft = uint8_t(std::clamp(shift, 0, 63)),
                           .shiftRight = uint8_t(std::clamp(-shift, 0, 63))};
    if (layout.arithmetic == Arithmetic::Signed)
        operation.signBit = std::bit_floor(operation.mask >> operation.shiftRight << operation.shiftLeft);
    return operation;
}

float floatOfHalf(uint16_t bits) {
    const int exponent = bits >> 10 & 0x1F, mantissa = bits & 0x3FF;
    using Limits = std::numeric_limits<float>;
    // The exponent's bias of 15 and the 10 mantissa bits make the 25: 0x3C00 has exponent 15 and
    // mantissa 0, so it gives 1024 * 2^-10 = 1. Exponent 0 has no implicit leading bit.
    const float magnitude = exponent == 0x1F ? (mantissa == 0 ? Limits::infinity() : Limits::quiet_NaN())
                            : exponent == 0  ? std::ldexp(float(mantissa), -24)
                                             : std::ldexp(float(mantissa + 0x400), exponent - 25);
    return bits & 0x8000 ? -magnitude : magnitude;
}

} // namespace

void ValueLayout::setValueType(uint8_t code) {
    if (code > 3) return;
    arithmetic = code == 0 ? Arithmetic::Signed : code == 1 ? Arithmetic::Unsigned : Arithmetic::Floating;
    // Code 2 doesn't distinguish half floats, so a length of 16 must be set before this call to
    // survive.
    if (code == 2 && bitlength != 16) bitlength = 32;
    if (code == 3) bitlength = 64;
}

std::optional<uint8_t> ValueLayout::valueType() const {
    if (arithmetic == Arithmetic::Signed) return 0;
    if (arithmetic == Arithmetic::Unsigned) return 1;
    if (arithmetic == Arithmetic::Floating) return bitlength == 64 ? 3 : 2;
    return std::nullopt;
}

void RawLayout::setByteSelect(uint8_t mask, uint64_t givenSwizzle) {
    byteSelect = mask;
    swizzle = givenSwizzle;
    if (mask == 0) return;
    rawSize = uint32_t(std::popcount(mask));
    // Needs the new `rawSize`, as the packed type is derived from it.
    setPackedRawType();
    if (!hasSwizzle()) swizzle = selectedBytesPermutation(mask);
}

uint64_t BitOperation::apply(uint64_t word) const {
    uint64_t ordered = word;
    if (permutation != samePlaces) {
        ordered = 0;
        for (unsigned bit = 0; bit < 64; bit += 8) {
            const auto from = uint8_t(permutation >> bit);
            if (from < 0x80) ordered |= (word >> 8 * (from & 7) & 0xFF) << bit;
        }
    }
    // The mask refers to bits before the shift, the sign bit to bits after it.
    return extendSign((ordered & mask) << shiftLeft >> shiftRight, signBit);
}

void RawSampleLayout::append(const RawLayout& layout, const RawLayout* source, bool givesRawSamples) {
    if (!source) sampleBits = 8 * layout.rawSize;
    // Without a length of its own, a derived channel keeps the bits of its source.
    if (layout.bitlength != 0) sampleBits = layout.bitlength;
    if (layout.arithmetic != Arithmetic::NotGiven) arithmetic = layout.arithmetic;
    declaredType = layout.rawType;
    decodeType = givesRawSamples ? layout.rawType : 0;
    if (givesRawSamples) {
        stride = layout.rawSize;
        byteOffset = layout.recordOffset;
        // Rounds up to whole bytes: 12 bits need 2.
        byteLength = layout.byteCount != 0 ? layout.byteCount : (sampleBits + 7) / 8;
    }

    // Big-endian bit positions depend on the width of the word that arrives here. A source with
    // selected bytes has already spread them over 8 bytes.
    uint32_t wordBytes = !source ? 0 : source->byteSelect != 0 ? 8 : source->rawSize;
    if (wordBytes == 0) wordBytes = layout.rawSize;
    if (!layout.hasSwizzle() && layout.byteSelect != 0) wordBytes = 8;
    const BitOperation operation = operationOf(layout, wordBytes);
    hasError |= layout.arithmetic == Arithmetic::Signed && operation.signBit == 0;
    // Operations that change nothing are dropped, so `fetchSamples` can skip decoding if none are
    // left.
    if (operation != BitOperation()) operations.push_back(operation);
}

uint32_t RawSampleLayout::rawBytes() const {
    if (decodeType == recordRawType) return stride;
    if (decodeType > recordRawType) return decodeType <= packedRawType(8) ? decodeType - recordRawType : 0;
    // Without the signed flag, an integer tag is its size in bytes. Sizes other than 0 to 4 and 8
    // count as no raw samples.
    const uint32_t size = decodeType & ~TaggedNumber::signedFlag;
    return decodeType == TaggedNumber::Float ? 4 : size <= 4 || size == 8 ? size : 0;
}

TaggedNumber RawSampleLayout::toNumber(const TaggedNumber& decoded) const {
    if (decoded.tag == TaggedNumber::None) return decoded;
    if (arithmetic == Arithmetic::Floating) {
        if (sampleBits == 16) return floatOfHalf(uint16_t(decoded.payload));
        // The payload already holds the float's bits, so it gets a new tag and no conversion.
        if (sampleBits == 32) return {uint32_t(decoded.payload), TaggedNumber::Float};
        return sampleBits == 64 ? TaggedNumber(decoded.payload, TaggedNumber::Double)
                                : TaggedNumber::quietNaN();
    }
    TaggedNumber number = decoded;
    if (arithmetic == Arithmetic::Signed) number.makeSigned();
    return number;
}

} // namespace qtr
