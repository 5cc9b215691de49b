#pragma once

#include <cstdint>

#include "framework/base/ecu_com_code.h"

namespace quorcom {

/// A range of bytes in an ECU's memory.
struct DataRef {
    static constexpr uint32_t noAddress = 0xFFFFFFFF;

    uint32_t address = noAddress;
    uint32_t size = 1;
    uint16_t extension = 0; ///< the address extension: the number of an address space

    /// Returns the range with this `startKey` and this size.
    static DataRef fromKey(uint64_t key, uint32_t size) { return {uint32_t(key), size, uint16_t(key >> 48)}; }
    /// Returns the bytes that a communication code names.
    static DataRef fromComCode(const quor::EcuComCode& code);
    /// Returns the communication code of the bytes. It is empty if they have no address. Throws
    /// std::domain_error if no code can hold the size.
    quor::EcuComCode toComCode() const;

    bool hasAddress() const { return address != noAddress; }
    bool isEmpty() const { return !hasAddress() || size == 0; }
    /// Returns the position of the first byte as one number, which includes the extension. `endKey` is the
    /// position after the last byte.
    uint64_t startKey() const { return uint64_t(extension) << 48 | address; }
    uint64_t endKey() const { return startKey() + size; }
    bool overlaps(const DataRef& other) const;
    /// Returns a range of the same size that begins so many bytes later. It has no address if it would begin
    /// beyond the last address.
    DataRef movedBy(uint64_t bytes) const;

    bool operator==(const DataRef&) const = default;
};

} // namespace quorcom
