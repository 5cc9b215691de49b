#pragma once

#include <cstdint>

namespace quor {

/// Identifies a value of an ECU by its size and a code, which is an address or a channel's number. Both are
/// packed into 16, 24 or 32 bits.
struct EcuComCode {
    uint32_t code = 0;
    uint8_t flags = 0; ///< bits 0 to 2 stand for the size, 3 to 5 depend on the ECU, 6 marks a short code

    /// Returns the size in bytes.
    unsigned size() const;
    /// Sets the size, which may be 0 to 4, 8, 16 or 32 bytes. For any other size, changes nothing and returns
    /// false.
    bool setSize(unsigned bytes);
    /// True for a short code, which has one byte. Only the form of 16 bits keeps this mark.
    bool isShort() const { return (flags & shortFlag) != 0; }

    // The packed forms hold the low 13, 16 and 24 bits of the code.

    /// True if the form of 16 bits can hold the size.
    bool fits16() const { return isShort() || size() <= 2; }
    bool fits32() const { return code <= 0xFFFFFF; }
    uint16_t to16() const;
    uint32_t to24() const;
    uint32_t to32() const;
    static EcuComCode from16(uint16_t packed);
    static EcuComCode from24(uint32_t packed);
    static EcuComCode from32(uint32_t packed);

    bool operator==(const EcuComCode&) const = default;

  private:
    static constexpr uint8_t shortFlag = 0x40;
};

} // namespace quor
