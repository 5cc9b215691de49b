#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "framework/base/can_id.h"

/// A control unit of the car that answers on OBD-II.
struct ObdiiEcu {
    quor::CanId canId{}; ///< the identifier of its answers; 0 if it isn't known
    /// The supported parameters; the highest bit of the first byte stands for parameter 1.
    std::array<uint8_t, 32> pidMask{};

    /// Returns the numbers of the supported parameters in ascending order. Every 32nd parameter is left out,
    /// as it only tells which of the next 32 are supported.
    std::vector<uint32_t> supportedPids() const;
};

struct ObdiiPort {
    uint16_t speedKhz = 0;
    std::vector<ObdiiEcu> ecus{};

    bool hasEcus() const { return speedKhz != 0 && !ecus.empty(); }
};

/// Returns what the last scan in a display's log has found on each port. Throws a quor::Exception if the file
/// is no such log, or if no unit has answered.
std::vector<ObdiiPort> readObdiiScanLog(const quor::String& path);
