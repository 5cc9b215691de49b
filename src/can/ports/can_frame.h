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
    bool isRemote = false; ///< a remote frame asks for `length` bytes, and has no data
    bool isError = false;
    bool isFd = false;
    bool switchesBitRate = false;
    uint8_t length = 0;
    std::array<uint8_t, fdCapacity> data = {};

    /// Makes a frame: a CAN FD frame if there are more than 8 bytes. Bytes beyond 64 are dropped.
    static CanFrame of(CanId id, std::span<const uint8_t> bytes = {});

    /// Returns the identifier with the flags for extended, remote and error frames.
    CanId id() const;
    std::span<const uint8_t> bytes() const { return {data.data(), std::min(length, fdCapacity)}; }

    /// True if frames on a bus can have this identifier and this length.
    bool isValid() const;
    /// Throws an Exception if the frame isn't valid.
    void validate() const;

    bool operator==(const CanFrame&) const = default;
};

/// Returns the code for a length in a frame's header. Empty for a length that CAN FD doesn't have.
std::optional<uint8_t> canLengthCode(size_t length);

/// Returns an identifier as captures and UDP datagrams store it: bit 31 marks an extended frame, bit 30 a
/// remote frame and bit 29 an error frame.
uint32_t identifierWord(CanId id);
CanId canIdOfIdentifierWord(uint32_t word);

} // namespace quor
