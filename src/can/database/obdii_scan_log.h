#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "framework/base/can_id.h"

/// A unit of the car that answers on OBD-II.
struct ObdiiEcu {
    quor::CanId canId{};               ///< of its answers; 0 while it isn't known
    std::array<uint8_t, 32> pidMask{}; ///< the highest bit of the first byte stands for the parameter 1

    /// In ascending order, without those that only tell which of the next 32 there are.
    std::vector<uint32_t> supportedPids() const;
};

struct ObdiiPort {
    uint16_t speedKhz = 0;
    std::vector<ObdiiEcu> ecus{};

    bool hasEcus() const { return speedKhz != 0 && !ecus.empty(); }
};

/// What the last scan in a display's log found on each port. Throws a quor::Exception for any other file, and
/// when nothing has answered.
std::vector<ObdiiPort> readObdiiScanLog(const quor::String& path);
