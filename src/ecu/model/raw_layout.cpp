#include "ecu/model/raw_layout.h"

#include <algorithm>
#include <bit>

#include "framework/base/tagged_number_text.h"

namespace quorcom {

using quor::TaggedNumber;

namespace {

constexpr double floatingLimit = 1e10;

uint64_t shiftedDown(uint64_t bits, int count) {
    if (count <= -64 || count >= 64) return 0;
    return count >= 0 ? bits >> count : bits << -count;
}

} // namespace

void ValueRange::widen(const TaggedNumber& number) {
    if (number.tag == TaggedNumber::None) return;
    if (minimum.tag == TaggedNumber::None || number < minimum) minimum = number;
    if (maximum.tag == TaggedNumber::None || number > maximum) maximum = number;
}

RawLayout::RawLayout(TaggedNumber::Tag type, quor::ByteOrder order, uint64_t bitMask, int bitShift)
    : rawType(type),
      size(std::min<unsigned>(type & TaggedNumber::sizeMask, EcuRaw::mostBytes)),
      valueMask(maskOfBytes(size) & (bitMask != 0 ? bitMask : ~uint64_t(0))),
      bitShift(bitShift),
      isMasked(bitMask != 0) {
    if ((type & TaggedNumber::signedFlag) != 0) signBit = std::bit_floor(valueMask);
    const uint64_t permutation = quor::byteOrderPermutation(order, size);
    for (unsigned place = 0; place < size; ++place) {
        significance[place] = uint8_t(permutation >> 8 * place);
        // If the number of bytes is odd, orders of swapped pairs leave out the last byte.
        if (significance[place] >= size)
            significance[place] = uint8_t(order == quor::ByteOrder::BigOfSwappedPairs ? 0 : size - 1);
    }
}

TaggedNumber RawLayout::decode(const EcuRaw& raw) const {
    uint64_t bits = 0;
    for (unsigned place = 0; place < size; ++place)
        bits |= (raw.bytes >> 8 * place & 0xFF) << 8 * significance[place];
    return signExtendToField({shiftedDown(bits, bitShift), rawType});
}

EcuRaw RawLayout::encode(const TaggedNumber& number) const {
    const uint64_t bits = shiftedDown(number.payload & valueMask, -bitShift);
    uint64_t bytes = 0;
    for (unsigned place = 0; place < size; ++place)
        bytes |= (bits >> 8 * significance[place] & 0xFF) << 8 * place;
    return {bytes, rawType & TaggedNumber::sizeMask};
}

EcuRaw RawLayout::writeMask() const {
    return isMasked ? encode(valueMask) : EcuRaw();
}

ValueRange RawLayout::limits() const {
    if (rawType == TaggedNumber::Float) return {float(-floatingLimit), float(floatingLimit)};
    if (rawType == TaggedNumber::Double) return {-floatingLimit, floatingLimit};
    const uint64_t highest = rawType == TaggedNumber::Bool ? unit() : valueMask & ~signBit;
    return {{0 - signBit, rawType}, {highest, rawType}};
}

TaggedNumber RawLayout::clampToRawType(const TaggedNumber& number) const {
    if (number.isInvalid() && (number.tag == TaggedNumber::None || !isFloating())) return {};
    // True is the lowest bit of the mask.
    if (rawType == TaggedNumber::Bool) return {number > 0 ? unit() : 0, rawType};
    if (rawType == TaggedNumber::Double) return number.convertedTo(rawType);
    const TaggedNumber lowest = TaggedNumber::lowest(rawType), highest = TaggedNumber::highest(rawType);
    if (number < lowest) return lowest;
    // The highest integer of 64 bits is rounded up when it is converted to a double.
    if (number.isFloating() ? number.toDouble() >= highest.toDouble() : number > highest) return highest;
    return number.convertedTo(rawType);
}

TaggedNumber RawLayout::signExtendToField(const TaggedNumber& number) const {
    const uint64_t bits = number.payload & valueMask;
    return {bits | (0 - (bits & signBit)), number.tag};
}

} // namespace quorcom
