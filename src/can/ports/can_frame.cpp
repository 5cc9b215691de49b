#include "can/ports/can_frame.h"

#include "framework/base/exception.h"
#include "framework/base/translate.h"

namespace quor {

namespace {

/// Converts the bits of a CanId into an identifier word, and back.
constexpr uint32_t swapExtendedAndError(uint32_t bits) {
    constexpr uint32_t both = CanId::extendedFlag | CanId::errorFlag;
    return (bits & ~both) | (bits & CanId::extendedFlag) << 2 | (bits & CanId::errorFlag) >> 2;
}

} // namespace

CanFrame CanFrame::of(CanId id, std::span<const uint8_t> bytes) {
    CanFrame frame{id.number(), id.isExtended(), id.isRemoteRequest(), id.isError()};
    frame.length = uint8_t(std::min<size_t>(bytes.size(), fdCapacity));
    frame.isFd = frame.length > classicCapacity;
    std::copy_n(bytes.begin(), frame.length, frame.data.begin());
    return frame;
}

CanId CanFrame::id() const {
    return CanId((identifier & CanId::extendedMask) | (isExtended ? CanId::extendedFlag : 0) |
                 (isRemote ? CanId::remoteRequestFlag : 0) | (isError ? CanId::errorFlag : 0));
}

bool CanFrame::isValid() const {
    const bool lengthFits = isFd ? canLengthCode(length).has_value() : length <= classicCapacity;
    return lengthFits && identifier <= (isExtended ? CanId::extendedMask : CanId::standardMask);
}

void CanFrame::validate() const {
    if (isValid()) return;
    throw Exception(translate("CAN frame ID %0 or length %1 is invalid. Use an 11-bit standard or 29-bit "
                              "extended ID and at most 8 data bytes (64 for CAN FD).")
                        .arg(identifier)
                        .arg(int(length)));
}

std::optional<uint8_t> canLengthCode(size_t length) {
    if (length <= CanFrame::classicCapacity) return uint8_t(length);
    constexpr std::array<size_t, 7> longer = {12, 16, 20, 24, 32, 48, 64};
    const auto found = std::ranges::find(longer, length);
    if (found == longer.end()) return std::nullopt;
    return uint8_t(CanFrame::classicCapacity + 1 + (found - longer.begin()));
}

uint32_t identifierWord(CanId id) {
    return swapExtendedAndError(id.bits());
}

CanId canIdOfIdentifierWord(uint32_t word) {
    return CanId(swapExtendedAndError(word));
}

} // namespace quor
