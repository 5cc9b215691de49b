#pragma once

#include <chrono>
#include <optional>

#include "can/ports/can_bit_timing.h"
#include "can/ports/can_frame.h"
#include "can/ports/port.h"

namespace quor {

/// The result of a CAN port's function. Messages to the user show the number. Values can be combined with
/// `|`.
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
constexpr CanStatus operator&(CanStatus left, CanStatus right) {
    return CanStatus(uint32_t(left) & uint32_t(right));
}
constexpr CanStatus operator~(CanStatus status) {
    return CanStatus(~uint32_t(status));
}
/// True if both have a bit in common.
constexpr bool has(CanStatus status, CanStatus wanted) {
    return (status & wanted) != CanStatus::Ok;
}
/// The bits that tell that received frames were lost. The port goes on receiving.
inline constexpr CanStatus lostFrames = CanStatus::Overrun | CanStatus::ReceiveQueueOverrun;

struct CanReception {
    CanStatus status;
    CanFrame frame = {}; ///< only set if the status is `Ok`, apart from `lostFrames`
    /// When the frame was received, by the port's own clock. Empty if the port gives no time.
    std::optional<std::chrono::nanoseconds> time = {};
};

/// A channel of a CAN adapter. A port isn't open at first, and closes when destroyed. Only one thread may use
/// it at a time. Failures of the adapter are returned, not thrown.
class CanPort : public Port {
  public:
    virtual bool isOpen() const = 0;
    /// Returns the adapter's timing that comes nearest to the wanted one.
    virtual CanBitTiming bitTiming(const CanBitTiming& wanted) const = 0;
    /// Opens the port. If it is open already, it is closed first.
    virtual CanStatus open(const CanBitTiming& timing) = 0;
    virtual void close() = 0;
    /// Drops the received frames that haven't been read.
    virtual CanStatus flush() = 0;
    virtual CanStatus busStatus() = 0;
    /// Returns the next frame, or `NothingReceived` if none arrives in time.
    virtual CanReception receive(std::chrono::milliseconds timeout) = 0;
    virtual CanStatus transmit(const CanFrame& frame) = 0;
    /// Makes the port usable again after errors on the bus.
    virtual CanStatus resetBus() { return CanStatus::Ok; }
    /// Ends the wait of the running or the next `receive`. Any thread may call this.
    virtual void wake() = 0;
    virtual bool isReady() { return isOpen(); }
    /// Returns the real timing of an open port. Empty if it can't differ from the wanted timing.
    virtual std::optional<CanBitTiming> runningTiming() const { return std::nullopt; }
};

using CanPortPtr = RefCountedGuardedPtr<CanPort>;

} // namespace quor
