#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "framework/base/can_id.h"

namespace quor {

/// One frame of classic CAN or of CAN FD.
struct CanFrame {
    static constexpr uint8_t classicCapacity = 8;
    static constexpr uint8_t fdCapacity = 64;

    uint32_t identifier = 0; ///< without flags
    bool isExtended = false;
    bool isRemote = false; ///< it asks for `length` bytes, and has none
    bool isError = false;
    bool isFd = false;
    bool switchesBitRate = false;
    uint8_t length = 0;
    std::array<uint8_t, fdCapacity> data = {};

    /// One of CAN FD when the bytes need that. Those beyond 64 are dropped.
    static CanFrame of(CanId id, std::span<const uint8_t> bytes = {});

    /// With the flags for extended, remote and error frames.
    CanId id() const;
    std::span<const uint8_t> bytes() const { return {data.data(), std::min(length, fdCapacity)}; }

    /// Whether a bus can carry its identifier and its length.
    bool isValid() const;
    /// Throws an Exception unless it can.
    void validate() const;

    bool operator==(const CanFrame&) const = default;
};

/// 0 to 15 for the lengths that CAN FD has.
std::optional<uint8_t> canLengthCode(size_t length);

/// How captures and datagrams hold an identifier: bit 31 marks an extended frame, bit 30 a remote one and bit
/// 29 an error frame.
uint32_t identifierWord(CanId id);
CanId canIdOfIdentifierWord(uint32_t word);

} // namespace quor
