#pragma once

#include <cstdint>
#include <span>
#include <stdexcept>

namespace quorcom {

/// The bytes of one element, as a calibration holds them.
struct EcuRaw {
    static constexpr unsigned mostBytes = 8;

    uint64_t bytes = 0; ///< the lowest byte is the first one in memory
    uint8_t size = 0;   ///< 0 if there is no data

    EcuRaw() = default;
    /// Throws std::domain_error for more than 8 bytes.
    EcuRaw(uint64_t bytes, uint32_t size) : bytes(bytes), size(uint8_t(size)) {
        if (size > mostBytes) throw std::domain_error("Invalid size for quorcom::EcuRaw");
    }

    /// Takes the bytes in the order of the memory. Throws as the constructor does.
    static EcuRaw ofBytes(std::span<const uint8_t> memory) {
        EcuRaw raw(0, uint32_t(memory.size()));
        for (size_t place = 0; place < memory.size(); ++place)
            raw.bytes |= uint64_t(memory[place]) << 8 * place;
        return raw;
    }

    /// Returns these bytes, with the bits of the mask replaced by those of `value`. If the mask is empty,
    /// returns `value`.
    EcuRaw merged(const EcuRaw& value, const EcuRaw& mask) const {
        return mask.size == 0 ? value
                              : EcuRaw((value.bytes & mask.bytes) | (bytes & ~mask.bytes), value.size);
    }

    bool operator==(const EcuRaw&) const = default;
};

/// The state that a calibration has for each byte: a code in the low five bits, and flags in the others.
using ByteState = uint8_t;
/// The state of a value that couldn't be read, such as one without an address.
constexpr ByteState noDataState = 7;
/// A write with this state keeps the state codes of the bytes.
constexpr ByteState keepState = 31;

/// A value that was read, and its state.
template <class Value>
struct Reading {
    Value value{};
    ByteState state = noDataState;
};

} // namespace quorcom
