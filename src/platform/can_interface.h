#pragma once

#include <array>
#include <chrono>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "platform/poll_set.h"

namespace platform {

/// A bit in time quanta.
struct CanSegments {
    std::uint32_t prescaler, beforeSample, afterSample, jumpWidth;
    bool operator==(const CanSegments&) const = default;
};

struct CanPhase {
    std::uint32_t bitRate = 0;
    double samplePoint = 0; ///< in percent
    /// For the interface's own clock. Without them the kernel chooses.
    std::optional<CanSegments> segments = {};
};

struct CanRates {
    CanPhase nominal;
    std::optional<CanPhase> data = {}; ///< for CAN FD
};

enum class CanBusState { Active, Warning, Passive, BusOff, Stopped };

/// A channel of an adapter that the kernel drives, as it is at one moment.
struct CanInterface {
    std::string name;         ///< such as "can0"
    std::string driver = {};  ///< such as "peak_usb"
    std::string product = {}; ///< what a USB adapter calls itself
    int index = 0;
    bool isVirtual = false; ///< it connects programs, and has no bit rate
    bool isUp = false;
    bool supportsFd = false;
    std::uint32_t clock = 0; ///< in hertz
    CanRates rates = {};
    /// After which it comes back when it has been driven off the bus, in milliseconds; 0 for never.
    std::uint32_t restartDelay = 0;
    CanBusState state = CanBusState::Stopped;
};

struct CanMessage {
    enum class Error {
        None,
        Bus,
        Overrun,
        Passive, ///< so many that the controller only listens, or nobody does
        BusOff
    };

    std::uint32_t identifier = 0;
    bool isExtended = false;
    bool isRemote = false;
    bool isFd = false;
    bool switchesBitRate = false;
    std::uint8_t length = 0;
    std::array<std::uint8_t, 64> data = {};
    Error error = Error::None; ///< a report of the controller instead of a frame
};

/// The frames of one interface, without those that were sent here. Failures are `std::system_error`s: ENODEV
/// and ENETDOWN when the interface is gone or down, EINVAL for a frame that it can't carry.
class CanSocket {
  public:
    virtual ~CanSocket() = default;

    /// Nothing when the time is over or the event is signalled.
    virtual std::optional<CanMessage> receive(std::chrono::milliseconds timeout, const WakeEvent& wake) = 0;
    /// False when the interface's queue stays full for that time.
    virtual bool send(const CanMessage& message, std::chrono::milliseconds timeout) = 0;
};

/// The kernel's CAN interfaces. Failures are `std::system_error`s. Whatever changes one needs rights that few
/// users have, and fails with EPERM without them.
class CanInterfaces {
  public:
    static CanInterfaces& system();
    virtual ~CanInterfaces() = default;

    /// In the order of their names.
    virtual std::vector<CanInterface> list() = 0;
    /// Puts an interface on the bus or takes it off, for all programs.
    virtual void setUp(const CanInterface& interface, bool isUp) = 0;
    /// For one that is off the bus. A part of it may have been taken over when it fails.
    virtual void configure(const CanInterface& interface, const CanRates& rates,
                           std::uint32_t restartDelay) = 0;
    /// For one that has been driven off the bus.
    virtual void restart(const CanInterface& interface) = 0;
    virtual std::unique_ptr<CanSocket> open(const CanInterface& interface) = 0;
};

} // namespace platform
