#pragma once

#include <cstdint>
#include <map>

#include "ecu/calibration/given_states.h"

namespace quorcom {

/// One byte of a characteristic that lies in no region's image. Files hold all its members.
struct CharacteristicCell {
    // The flags. The others, and the word, are only kept.
    static constexpr uint8_t referenceValid = 0x01, modified = 0x02, written = 0x04, restored = 0x10,
                             present = 0x40;

    uint8_t value = 0, reference = 0;
    ByteState state = 0;
    uint8_t flags = 0;
    uint32_t word = 0;

    /// Unless it is locked. Answers whether anything changed.
    bool write(uint8_t byte, ByteState given);

    bool operator==(const CharacteristicCell&) const = default;
};

/// By `DataRef::startKey`. A byte without a cell is zero and missing.
using CharacteristicCells = std::map<uint64_t, CharacteristicCell>;

} // namespace quorcom
