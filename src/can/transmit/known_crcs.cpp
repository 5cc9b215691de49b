/*
 * Keeps a constant table of CRC parameters and matches definitions with it in both directions.
 * `appliedTo` writes the numbers of an entry into a definition. `findKnownCrc` uses the same
 * method to recognize one: a definition that stays equal when an entry is applied to it already
 * has the numbers of that CRC.
 */
#include "can/transmit/known_crcs.h"

#include "can/transmit/can_transmit_crc.h"

CanTransmitCrcDefinition KnownCrc::appliedTo(CanTransmitCrcDefinition definition) const {
    definition.polynomial = polynomial;
    definition.initialValue = initialValue;
    definition.xorOut = xorOut;
    definition.reflectInput = reflectInput;
    definition.reflectOutput = reflectOutput;
    return definition;
}

std::span<const KnownCrc> knownCrcs() {
    // Static, as the returned span points into the array. The order also decides the indexes that
    // `findKnownCrc` returns.
    static constexpr KnownCrc crcs[] = {
        {"CRC-8/SMBUS", 8, 0x07, 0x00, 0x00, false, false},
        {"CRC-8/SAE-J1850", 8, 0x1D, 0xFF, 0xFF, false, false},
        {"CRC-8/AUTOSAR", 8, 0x2F, 0xFF, 0xFF, false, false},
        {"CRC-8/MAXIM-DOW", 8, 0x31, 0x00, 0x00, true, true},
        {"CRC-16/IBM-3740 (CCITT-FALSE)", 16, 0x1021, 0xFFFF, 0x0000, false, false},
        {"CRC-16/XMODEM", 16, 0x1021, 0x0000, 0x0000, false, false},
        {"CRC-16/KERMIT", 16, 0x1021, 0x0000, 0x0000, true, true},
        {"CRC-16/IBM-SDLC (X-25)", 16, 0x1021, 0xFFFF, 0xFFFF, true, true},
        {"CRC-16/SPI-FUJITSU (AUG-CCITT)", 16, 0x1021, 0x1D0F, 0x0000, false, false},
        {"CRC-16/GENIBUS", 16, 0x1021, 0xFFFF, 0xFFFF, false, false},
        {"CRC-16/ARC", 16, 0x8005, 0x0000, 0x0000, true, true},
        {"CRC-16/MODBUS", 16, 0x8005, 0xFFFF, 0x0000, true, true},
        {"CRC-16/USB", 16, 0x8005, 0xFFFF, 0xFFFF, true, true},
        {"CRC-32/ISO-HDLC", 32, 0x04C11DB7, 0xFFFFFFFF, 0xFFFFFFFF, true, true},
        {"CRC-32/MPEG-2", 32, 0x04C11DB7, 0xFFFFFFFF, 0x00000000, false, false},
        {"CRC-32/BZIP2", 32, 0x04C11DB7, 0xFFFFFFFF, 0xFFFFFFFF, false, false},
        {"CRC-32/ISCSI (CRC-32C)", 32, 0x1EDC6F41, 0xFFFFFFFF, 0xFFFFFFFF, true, true},
        {"CRC-64/ECMA-182", 64, 0x42F0E1EBA9EA3693, 0, 0, false, false},
        {"CRC-64/XZ", 64, 0x42F0E1EBA9EA3693, 0xFFFFFFFFFFFFFFFF, 0xFFFFFFFFFFFFFFFF, true, true},
    };
    return crcs;
}

std::optional<int> findKnownCrc(int width, const CanTransmitCrcDefinition& definition) {
    for (int place = 0; const KnownCrc& crc : knownCrcs()) {
        // `appliedTo` doesn't carry the width, so it is compared separately. The pad byte and the
        // ranges can't prevent a match, because both sides take them from the same definition.
        if (crc.width == width && crc.appliedTo(definition) == definition) return place;
        ++place;
    }
    return {};
}
