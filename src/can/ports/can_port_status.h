#pragma once

#include "can/ports/can_bit_timing.h"
#include "framework/base/string.h"

/// How one of the PC's CAN ports is at one moment.
struct CanPortStatus {
    bool open = false;
    bool busy = false;    ///< not all that was asked of it is done yet
    bool active = false;  ///< it is wanted open
    bool blocked = false; ///< the setup protects its bus
    /// What it ran at when it was last opened, which may not be what was asked for.
    quor::CanBitTiming openedTiming;
    uint64_t framesReceived = 0;
    uint64_t framesTransmitted = 0;
    uint64_t framesDropped = 0;
    quor::String lastError;
};
