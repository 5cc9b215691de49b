#pragma once

#include <cstdint>
#include <span>
#include <stdexcept>

namespace quorcom {

/// The bytes of one element, as a calibration holds them.
struct EcuRaw {
    static constexpr unsigned mostBytes = 8;

    uint64_t bytes = 0; ///< the lowest is the first in memory
    uint8_t size = 0;   ///< 0 where there is no data

    EcuRaw() = default;
    /// Throws std::domain_error for more than 8 bytes.
    EcuRaw(uint64_t bytes, uint32_t size) : bytes(bytes), size(uint8_t(size)) {
        if (size > mostBytes) throw std::domain_error("Invalid size for quorcom::EcuRaw");
    }

    /// In the order of memory. It throws as the constructor does.
    static EcuRaw ofBytes(std::span<const uint8_t> memory) {
        EcuRaw raw(0, uint32_t(memory.size()));
        for (size_t place = 0; place < memory.size(); ++place)
            raw.bytes |= uint64_t(memory[place]) << 8 * place;
        return raw;
    }

    /// These bytes, with the bits of the mask taken from the new ones. An empty mask takes all.
    EcuRaw merged(const EcuRaw& value, const EcuRaw& mask) const {
        return mask.size == 0 ? value
                              : EcuRaw((value.bytes & mask.bytes) | (bytes & ~mask.bytes), value.size);
    }

    bool operator==(const EcuRaw&) const = default;
};

/// A calibration keeps a state beside each byte: a code in the low five bits, and flags above.
using ByteState = uint8_t;
/// Of what wasn't read, for want of a calibration or an address.
constexpr ByteState noDataState = 7;
/// Given to a write, it leaves the states as they are.
constexpr ByteState keepState = 31;

/// What was read, with the highest code and all flags of its bytes' states.
template <class Value>
struct Reading {
    Value value{};
    ByteState state = noDataState;
};

} // namespace quorcom
