#pragma once

#include <cstdint>

#include "framework/base/tagged_number.h"

namespace quor {

/// How an ECU holds a value.
struct RawDataType {
    TaggedNumber::Tag tag = TaggedNumber::None;
    bool isBigEndian = false;
};

// Stores and calibrations keep the type of a raw value as a code.

/// Nothing for a code without a type.
RawDataType fromRawDataType(uint8_t code);
/// The code of a type's little-endian form; 255 for a type without one.
uint8_t toRawDataType(TaggedNumber::Tag tag);

} // namespace quor
