// Functions that take raw values apart and put them together.

#include "logdata/evaluation/math_call.h"
#include "logdata/evaluation/math_operations.h"
#include "maths/math_errors.h"

namespace qtr {

namespace {

/// Counts wrap around at 64, so that 0 stands for all bits.
uint64_t maskOfWidth(uint64_t count) {
    // A count of 0 wraps to the largest number, whose remainder is 63, so `lowBits` gets 64. A
    // count of 8 gives 7 + 1 = 8, and 65 gives 1. The width passed on thus stays between 1 and 64.
    return lowBits(unsigned((count - 1) % 64) + 1);
}

uint64_t joinedBits(uint64_t high, uint64_t low, uint64_t lowCount) {
    // With `lowCount` 8, high 0xAB and low 0x1CD give 0xAB00 | 0xCD = 0xABCD. The remainder keeps
    // the shift below 64, where it is defined. A count of 0 therefore doesn't shift `high` and
    // keeps the whole of `low`, so both are simply ORed.
    return high << lowCount % 64 | (low & maskOfWidth(lowCount));
}

double realOfFloatBits(uint64_t bits) {
    // The upper 32 bits are dropped. A double can hold the value of a float exactly, so widening
    // loses nothing.
    return std::bit_cast<float>(uint32_t(bits));
}

void makeMask(MathCall& call) {
    const MathValueBlock& count = call.unsigneds(0);
    // The shift is optional, and without it the mask starts at bit 0.
    const MathValueBlock* const shift = call.argumentCount() > 1 ? &call.unsigneds(1) : nullptr;
    call.give(
        [&](size_t lane) { return maskOfWidth(count.bits(lane)) << (shift ? shift->bits(lane) % 64 : 0); });
}

void combineBits(MathCall& call) {
    const MathValueBlock &high = call.raws(0), &low = call.raws(1), &count = call.unsigneds(2);
    call.give([&](size_t lane) { return joinedBits(high.bits(lane), low.bits(lane), count.bits(lane)); });
}

template <uint64_t lowCount>
void combineFixed(MathCall& call) {
    const MathValueBlock &high = call.raws(0), &low = call.raws(1);
    call.give([&](size_t lane) { return joinedBits(high.bits(lane), low.bits(lane), lowCount); });
}

void reinterpretAsFloat(MathCall& call) {
    const MathValueBlock& value = call.raws(0);
    call.give([&](size_t lane) { return realOfFloatBits(value.bits(lane)); });
}

void combineToFloat(MathCall& call) {
    // The second step reads argument 0 again, so it relies on `give` having put the joined bits
    // there. Words 0x3F80 and 0x0000 become 0x3F800000, which is 1.0.
    combineFixed<16>(call);
    reinterpretAsFloat(call);
}

template <MathValueKind kind>
void reinterpretAs(MathCall& call) {
    // Just the kind of the lanes changes, and their bits stay as they are. Hence there is no call
    // of `give`.
    call.raws(0).kinds.fill(kind);
}

void twosComplement(MathCall& call) {
    const MathValueBlock &value = call.raws(0), &count = call.integers(1);
    call.give([&](size_t lane) {
        // `bit_floor` keeps the highest bit of the mask, which is the sign bit: a count of 8 gives
        // the mask 0xFF and the sign bit 0x80. A count of 0 means 64 bits, as in `maskOfWidth`.
        return int64_t(extendSign(value.bits(lane), std::bit_floor(maskOfWidth(count.bits(lane)))));
    });
}

template <unsigned width>
void reverseBytes(MathCall& call) {
    const MathValueBlock& value = call.raws(0);
    call.give([&](size_t lane) {
        // Swapping all eight bytes moves the low ones to the top, and the shift brings them back
        // down. For width 16, 0x1234 becomes 0x3412 and higher input bits fall out. The result
        // keeps the kind of the input.
        return MathValue(value.kinds[lane], __builtin_bswap64(value.bits(lane)) >> (64 - width));
    });
}

template <unsigned width>
void reverseBits(MathCall& call) {
    const MathValueBlock& value = call.raws(0);
    call.give([&](size_t lane) {
        return MathValue(value.kinds[lane], __builtin_bitreverse64(value.bits(lane)) >> (64 - width));
    });
}

template <Endian order>
void decodeCanSignal(MathCall& call) {
    // Arguments 0 and 1 are the bit offset and count, 2 to 5 the four words of the frame, and 6
    // the flag for swapped words.
    constexpr size_t firstWord = 2, wordCount = 4;
    const MathValueBlock& areWordsSwapped = call.truths(firstWord + wordCount);
    for (size_t word = wordCount; word-- > 0;) call.raws(firstWord + word);
    const MathValueBlock &counts = call.integers(1), &offsets = call.integers(0);
    call.give([&](size_t lane) {
        // Cutting to 16 bits turns a negative count into a large one, so that the check below
        // rejects it too: -1 becomes 65535.
        const unsigned offset = uint16_t(offsets.bits(lane)), count = uint16_t(counts.bits(lane));
        if (count == 0 || count > 64)
            throw MathVMException(quor::translate("Invalid CAN bit count (%0)").arg(count));
        uint64_t frame = 0;
        for (size_t word = 0; word < wordCount; ++word) {
            const auto bits = uint16_t(call.argument(firstWord + word).bits(lane));
            // The first word lands in the lowest 16 bits. Widening has to come before the shift,
            // which goes up to 48.
            frame |= uint64_t(areWordsSwapped.bits(lane) ? __builtin_bswap16(bits) : bits) << 16 * word;
        }
        if (order == Endian::Little) return int64_t(frame >> offset % 64 & lowBits(count));
        // Here the offset names the highest bit of the signal, as byte * 8 + bit, and the byte
        // swap puts byte 0 at the top. Offset 7 with count 16 gives 7 - 0 - 16 + 57 = 48, which
        // selects bytes 0 and 1 with byte 0 as the higher. Unsigned wrapping does no damage to the
        // remainder, since 64 divides the range of `unsigned`.
        const unsigned shift = (offset & 7) - (offset & ~7u) - count + 57;
        return int64_t(__builtin_bswap64(frame) >> shift % 64 & lowBits(count));
    });
}

constexpr MathOperationRow bitRows[] = {
    {MathOperation::Mask, makeMask},
    {MathOperation::Combine, combineBits},
    {MathOperation::Combine8, combineFixed<8>},
    {MathOperation::Combine16, combineFixed<16>},
    {MathOperation::Combine16Float32, combineToFloat},
    {MathOperation::ReinterpretFloat32, reinterpretAsFloat},
    {MathOperation::ReinterpretFloat64, reinterpretAs<MathValueKind::F64>},
    {MathOperation::ReinterpretInt, reinterpretAs<MathValueKind::Int>},
    {MathOperation::ReinterpretUInt, reinterpretAs<MathValueKind::UInt>},
    {MathOperation::Complement, twosComplement},
    {MathOperation::Eswap16, reverseBytes<16>},
    {MathOperation::Eswap32, reverseBytes<32>},
    {MathOperation::Eswap64, reverseBytes<64>},
    {MathOperation::Bitrev8, reverseBits<8>},
    {MathOperation::Bitrev16, reverseBits<16>},
    {MathOperation::Bitrev32, reverseBits<32>},
    {MathOperation::Bitrev64, reverseBits<64>},
    {MathOperation::CanDecodeLe, decodeCanSignal<Endian::Little>},
    {MathOperation::CanDecodeBe, decodeCanSignal<Endian::Big>},
};

} // namespace

std::span<const MathOperationRow> bitOperations() {
    return bitRows;
}

} // namespace qtr
