#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "framework/base/can_bit_field.h"
#include "framework/base/string.h"

/// The places of a message's signals in its frame. The functions identify a field by its index in `fields`.
struct CanMessageLayout {
    struct Field {
        quor::String name;
        quor::CanBitField bits;
        quor::String comment{};
        /// The multiplexor's value in the frames that have this signal. Empty if the signal isn't
        /// multiplexed.
        std::optional<uint32_t> multiplexValue{};

        quor::String toolTip() const { return comment.empty() ? name : name + "\n\n" + comment; }
        bool operator==(const Field&) const = default;
    };

    std::vector<Field> fields;
    bool isCanFd = false;
    /// The length of the frame's data in bytes. Empty if there is no message.
    std::optional<int> usedBytes{};

    /// Returns the greatest length that a frame of this kind can have.
    int byteCount() const { return isCanFd ? quor::CanBitField::fdBytes : quor::CanBitField::classicBytes; }

    // Two fields overlap if they share a bit. Multiplexed fields with different values don't overlap, as no
    // frame has both.

    /// Returns the other fields that a field overlaps.
    std::vector<int> overlapsOf(int field) const;
    /// True if each of two overlapping fields has bits that the other lacks. False if one field is a part of
    /// the other.
    bool cross(int field, int other) const;
    /// Returns for each field whether it overlaps another one. This is faster than `overlapsOf` for each
    /// field.
    std::vector<bool> findOverlapping() const;

    bool operator==(const CanMessageLayout&) const = default;
};
