#pragma once

#include <span>

#include "can/ports/can_port_id.h"

namespace quor {
class Variant;
}

/// The user's settings for one of the PC's CAN ports.
struct CanPortSettings {
    quor::CanPortID interface = {};
    quor::CanBitTiming timing = {.dataBitRate = 0};
    bool tx = true;               ///< true if the simulated display's frames are sent to the bus
    bool rx = true;               ///< true if the simulated display receives the frames of the bus
    bool matchSetup = true;       ///< true if a simulation sets the port's timing
    bool followSimulator = false; ///< true if the port opens and closes with a simulation
    bool captureEnabled = true;

    bool operator==(const CanPortSettings&) const = default;
};

// In bit/s.
constexpr uint64_t highestNominalBitRate = 1'000'000;
constexpr uint64_t highestDataBitRate = 12'000'000;
/// True if a port can be configured with this timing.
bool isSupportedTiming(const quor::CanBitTiming& timing);

/// The name of a setting in the stored settings, and the functions that read and write it.
struct CanPortSettingField {
    const char* name;
    quor::Variant (*get)(const CanPortSettings& settings);
    void (*set)(CanPortSettings& settings, const quor::Variant& value);
};
std::span<const CanPortSettingField> canPortSettingFields();
