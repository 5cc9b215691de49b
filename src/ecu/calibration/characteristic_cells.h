#pragma once

#include <cstdint>
#include <map>

#include "ecu/calibration/given_states.h"

namespace quorcom {

/// A byte that is in a characteristic, but in no region of calibration files.
struct CharacteristicCell {
    // Values of `flags`. All other flags and `word` are stored, but not used.
    static constexpr uint8_t referenceValid = 0x01, modified = 0x02, written = 0x04, restored = 0x10,
                             present = 0x40;

    uint8_t value = 0, reference = 0;
    ByteState state = 0;
    uint8_t flags = 0;
    uint32_t word = 0;

    /// Sets the value and the state, unless the cell is locked. Returns true if anything has changed.
    bool write(uint8_t byte, ByteState given);

    bool operator==(const CharacteristicCell&) const = default;
};

/// The cells, by `DataRef::startKey`. A byte without a cell is 0, with `missingState`.
using CharacteristicCells = std::map<uint64_t, CharacteristicCell>;

} // namespace quorcom
