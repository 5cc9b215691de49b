/*
 * Stores a CAN identifier in one of two values of an item, 16 bits wide for a standard and 32 for
 * an extended one. The place says which values these are and how the bits are arranged. encode
 * shifts and then swaps, so decode must swap back before it shifts.
 */
#include "setup/store/can_identifiers.h"

using quor::CanId;

namespace {

// The unused low bits after alignment to the top: 5 for 11 bits in 16, and 3 for 29 bits in 32.
// The standard identifier 0x123 becomes 0x2460, and 0x6024 if it is also swapped.
constexpr unsigned standardShift = 16 - 11;
constexpr unsigned extendedShift = 32 - 29;

// Exchanges the bytes within each half: 0x11223344 becomes 0x22114433. A 16-bit number stays in
// the lower half.
constexpr uint32_t swapPairs(uint32_t bytes) {
    return (bytes & 0x00FF00FF) << 8 | (bytes >> 8 & 0x00FF00FF);
}

uint32_t encode(uint32_t number, const CanIdPlace& place, unsigned shift) {
    if (place.isShifted) number <<= shift;
    return place.isSwapped ? swapPairs(number) : number;
}

uint32_t decode(uint32_t stored, const CanIdPlace& place, unsigned shift) {
    if (place.isSwapped) stored = swapPairs(stored);
    return place.isShifted ? stored >> shift : stored;
}

} // namespace

std::optional<CanId> readCanId(const ValueInterface& item, const CanIdPlace& place) {
    const auto standard = item.getValueTP<uint16_t>(place.standardVid);
    const auto extended = item.getValueTP<uint32_t>(place.extendedVid);
    // An extended identifier comes first, except in event managers, whose identifiers aren't shifted.
    if (extended && (place.isShifted || !standard))
        return CanId::extended(decode(*extended, place, extendedShift));
    if (standard) return CanId::standard(decode(*standard, place, standardShift));
    return std::nullopt;
}

void writeCanId(ValueInterface& item, const CanIdPlace& place, CanId id) {
    if (id.isExtended()) {
        item.changeValueT<uint32_t>(place.extendedVid, encode(id.number(), place, extendedShift));
        item.deleteValue(place.standardVid);
    } else {
        const uint32_t stored = encode(id.number(), place, standardShift);
        item.changeValueT<uint16_t>(place.standardVid, static_cast<uint16_t>(stored));
        item.deleteValue(place.extendedVid);
    }
}
