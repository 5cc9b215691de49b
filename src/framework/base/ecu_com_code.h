#pragma once

#include <cstdint>

namespace quor {

/// How a value of an ECU is named on the link: a code, which is an address or a channel's number, and the
/// value's size. The protocols pack it into 16, 24 or 32 bits.
struct EcuComCode {
    uint32_t code = 0;
    uint8_t flags = 0; ///< bits 0 to 2 tell the size, 3 to 5 are the ECU's own, 6 marks a short code

    /// In bytes.
    unsigned size() const;
    /// Sizes are 0 to 4, 8, 16 and 32 bytes. Any other changes nothing and gives false.
    bool setSize(unsigned bytes);
    /// A code of one byte in a range of its own, which only 16 bits can hold.
    bool isShort() const { return (flags & shortFlag) != 0; }

    // The packed forms hold the low 13, 16 and 24 bits of the code.

    /// Whether 16 bits tell the size, which may be 1 or 2 there.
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
