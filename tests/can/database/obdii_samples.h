/*
 * Gives tests sample data: a DBC text, and functions that build a control unit and, from such
 * units, a scan log block as bytes.
 */
#pragma once

#include <string>
#include <vector>

#include "can/database/obdii_scan_log.h"

/// Two control units, of which only the first has an identifier.
inline constexpr const char* obdiiDbc = R"(BO_ 62476 Revs_OBDXX_M22_L2: 8 Engine
 SG_ Revs : 39|16@0+ (0.25,0) [0|0] "rpm" X
 SG_ MultiFrameMultiplex : 0|8@1+ (1,0) [0|0] "" X
BO_ 1037 Secret: 8 Engine
BO_ 13 Pace: 8 Engine
 SG_ Pace : 24|8@1+ (1,0) [0|0] "km/h" X
BO_ 13 Other_OBDXX_M9_L1: 8 Vector__XXX
 SG_ Other : 32|8@1+ (1,0) [0|0] "" X
BA_DEF_ BU_ "ECU_ADDRESS" INT 0 0;
BA_DEF_ "BUS_SPEED_KHZ" FLOAT 0 0;
BA_ "ECU_ADDRESS" BU_ Engine -1730481904;
BA_ "BUS_SPEED_KHZ" 250.5;
)";

inline ObdiiEcu scannedEcu(quor::CanId id, std::initializer_list<unsigned> pids) {
    ObdiiEcu ecu{id};
    // PID 1 is the highest bit of byte 0, and numbers must start there. PID 12 gives byte 1 and
    // 0x80 >> 3, which is 0x10.
    for (const unsigned pid : pids) ecu.pidMask[(pid - 1) / 8] |= uint8_t(0x80 >> (pid - 1) % 8);
    return ecu;
}

/// Returns a log of one block, as a display writes it.
inline std::string scanLogOf(const std::vector<ObdiiPort>& ports, const std::string& version = "01v02") {
    std::string block("$APPLET_LOGGING$\1", 17);
    // Zero bytes fill up to 35, where the version begins.
    block.resize(35);
    block += version + "....";
    const auto put = [&block](size_t number, int size) {
        for (int byte = 0; byte < size; ++byte) block += char(number >> 8 * byte);
    };
    put(ports.size(), 1);
    for (const ObdiiPort& port : ports) {
        put(port.speedKhz, 2);
        put(port.ecus.size(), 1);
        for (const ObdiiEcu& ecu : port.ecus) {
            // Shifted, an 11-bit identifier fills 16 bits and a 29-bit one 32: 0x7E8 becomes
            // 0xFD00. The two bytes of "01v01" have room for the first kind.
            put(ecu.canId.number() << (ecu.canId.isExtended() ? 3 : 5), version == "01v01" ? 2 : 4);
            block.append(ecu.pidMask.begin(), ecu.pidMask.end());
        }
    }
    block.resize(2048);
    return block;
}
