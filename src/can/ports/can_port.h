#pragma once

#include <chrono>
#include <optional>

#include "can/ports/can_bit_timing.h"
#include "can/ports/can_frame.h"
#include "can/ports/port.h"

namespace quor {

/// What a CAN port answers. Users see the numbers in messages. The small ones combine.
enum class CanStatus : uint32_t {
    Ok = 0,
    TransmitBufferFull = 0x1,
    Overrun = 0x2,
    ErrorWarning = 0x4,
    ErrorPassive = 0x8,
    BusOff = 0x10,
    NothingReceived = 0x20,
    ReceiveQueueOverrun = 0x40,
    TransmitQueueFull = 0x80,
    NotOpen = 0x200,
    DeviceRefused = 0x400,
    LocalPortRefused = 0x800,
    HardwareMissing = 0x1400,
    HostUnknown = 0x1800,
    OutOfResources = 0x2000,
    InvalidParameter = 0x8000,
    UnknownError = 0x10000,
    NeedsOpenPort = 0x80000,
    NotInitialised = 0x4000000,
    IllegalOperation = 0x8000000,
};

constexpr CanStatus operator|(CanStatus left, CanStatus right) {
    return CanStatus(uint32_t(left) | uint32_t(right));
}
/// Whether they have a bit in common.
constexpr bool has(CanStatus status, CanStatus wanted) {
    return (uint32_t(status) & uint32_t(wanted)) != 0;
}

struct CanReception {
    CanStatus status;
    CanFrame frame = {}; ///< when the status is `Ok`
    /// From whenever the adapter counts, if it does.
    std::optional<std::chrono::nanoseconds> time = {};
};

/// A channel of a CAN adapter. It is made closed, and closes when it is destroyed. One thread drives it at a
/// time. What goes wrong with the adapter is answered, never thrown.
class CanPort : public Port {
  public:
    virtual bool isOpen() const = 0;
    /// What the adapter makes of a wish.
    virtual CanBitTiming bitTiming(const CanBitTiming& wanted) const = 0;
    /// Closes it first.
    virtual CanStatus open(const CanBitTiming& timing) = 0;
    virtual void close() = 0;
    /// Drops the frames that wait.
    virtual CanStatus flush() = 0;
    virtual CanStatus busStatus() = 0;
    /// Takes one frame, or answers `NothingReceived` once the time is over.
    virtual CanReception receive(std::chrono::milliseconds timeout) = 0;
    virtual CanStatus transmit(const CanFrame& frame) = 0;
    /// Brings it back after errors on the bus.
    virtual CanStatus resetBus() { return CanStatus::Ok; }
    /// Ends the wait of the `receive` that runs, or of the next. Any thread may call it at any time.
    virtual void wake() = 0;
    virtual bool isReady() { return isOpen(); }
    /// What an open port runs at, with a data rate of 0 for classic CAN. Nothing where that is always what
    /// was asked for.
    virtual std::optional<CanBitTiming> runningTiming() const { return std::nullopt; }
};

using CanPortPtr = RefCountedGuardedPtr<CanPort>;

} // namespace quor
