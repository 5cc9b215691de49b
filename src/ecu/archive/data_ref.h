#pragma once

#include <cstdint>

#include "framework/base/ecu_com_code.h"

namespace quorcom {

/// Some bytes in an ECU's memory.
struct DataRef {
    static constexpr uint32_t noAddress = 0xFFFFFFFF;

    uint32_t address = noAddress;
    uint32_t size = 1;
    uint16_t extension = 0; ///< each has addresses of its own

    /// The way back from `startKey`.
    static DataRef fromKey(uint64_t key, uint32_t size) { return {uint32_t(key), size, uint16_t(key >> 48)}; }
    /// A short code has no address.
    static DataRef fromComCode(const quor::EcuComCode& code);
    /// The empty code without an address. Throws std::domain_error for a size that codes can't tell.
    quor::EcuComCode toComCode() const;

    bool hasAddress() const { return address != noAddress; }
    bool isEmpty() const { return !hasAddress() || size == 0; }
    /// The first byte and the one behind the last, as numbers that order the bytes of all extensions.
    uint64_t startKey() const { return uint64_t(extension) << 48 | address; }
    uint64_t endKey() const { return startKey() + size; }
    bool overlaps(const DataRef& other) const;
    /// As many bytes, further on; without an address when that would lie beyond the last one.
    DataRef movedBy(uint64_t bytes) const;

    bool operator==(const DataRef&) const = default;
};

} // namespace quorcom
