#pragma once

#include <cstdint>
#include <span>
#include <vector>

/// A value of 16 bits, and its position in the stream.
struct DudazValue {
    uint16_t position;
    uint16_t value;
};

/// Returns the bytes in which a DuDaZ control unit sends its values. The higher byte of each value comes
/// first.
///
///     type 1: the values, their number of bytes, FC FB FA, the sum of all bytes before
///     type 3: 82 81 80, the number of values, the values, the CRC-32 of all bytes before
///
/// Empty for any other type. Throws a quor::narrow_cast_error for more than 127 values.
std::vector<uint8_t> encodeDudazStream(uint8_t type, std::span<const DudazValue> values);
