#pragma once

#include <span>

#include "can/ports/can_port_id.h"

namespace quor {
class Variant;
}

/// What the user has chosen for one of the PC's CAN ports.
struct CanPortSettings {
    quor::CanPortID interface = {};
    quor::CanBitTiming timing = {.dataBitRate = 0};
    bool tx = true;               ///< what the simulated display sends goes onto the bus
    bool rx = true;               ///< what comes from the bus goes into the simulated display
    bool matchSetup = true;       ///< a simulation brings the bit rates of its setup
    bool followSimulator = false; ///< a simulation opens and closes the port
    bool captureEnabled = true;

    bool operator==(const CanPortSettings&) const = default;
};

// In bit/s.
constexpr uint64_t highestNominalBitRate = 1'000'000;
constexpr uint64_t highestDataBitRate = 12'000'000;
/// Whether a port can be configured with it.
bool isSupportedTiming(const quor::CanBitTiming& timing);

/// How one setting is remembered.
struct CanPortSettingField {
    const char* name;
    quor::Variant (*get)(const CanPortSettings& settings);
    void (*set)(CanPortSettings& settings, const quor::Variant& value);
};
std::span<const CanPortSettingField> canPortSettingFields();
