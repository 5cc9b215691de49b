#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "framework/base/can_bit_field.h"
#include "framework/base/string.h"

/// Where the signals of a message lie in its frame, wherever they come from. Fields are told by their places
/// in `fields`.
struct CanMessageLayout {
    struct Field {
        quor::String name;
        quor::CanBitField bits;
        quor::String comment{};
        /// Of a multiplexed signal: the multiplexor's value in the frames that hold it.
        std::optional<uint32_t> multiplexValue{};

        quor::String toolTip() const { return comment.empty() ? name : name + "\n\n" + comment; }
        bool operator==(const Field&) const = default;
    };

    std::vector<Field> fields;
    bool isCanFd = false;
    /// The length of the frame's data. Nothing for no message at all.
    std::optional<int> usedBytes{};

    /// The most that such a frame can have.
    int byteCount() const { return isCanFd ? quor::CanBitField::fdBytes : quor::CanBitField::classicBytes; }

    // Two fields overlap when they share a bit, unless they are multiplexed and have different values.

    /// The others that a field overlaps.
    std::vector<int> overlapsOf(int field) const;
    /// Whether of two fields that overlap each has bits that the other lacks. One may well be a part of the
    /// other, but so only one of them can be sent.
    bool cross(int field, int other) const;
    /// For each field, whether there is one. It doesn't compare each with each.
    std::vector<bool> findOverlapping() const;

    bool operator==(const CanMessageLayout&) const = default;
};
