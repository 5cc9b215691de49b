#pragma once

#include "can/ports/can_bit_timing.h"
#include "framework/base/string.h"

/// The present state of one of the PC's CAN ports.
struct CanPortStatus {
    bool open = false;
    bool busy = false;    ///< true while commands are waiting or running
    bool active = false;  ///< true if the port is open or is to be opened
    bool blocked = false; ///< true if the setup has protected CAN on this bus
    /// The timing at the last opening. It may differ from the timing that was asked for.
    quor::CanBitTiming openedTiming;
    uint64_t framesReceived = 0;
    uint64_t framesTransmitted = 0;
    uint64_t framesDropped = 0;
    quor::String lastError;
};
