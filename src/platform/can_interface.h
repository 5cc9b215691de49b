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

/// The segments of a bit, in time quanta. Each quantum has `prescaler` ticks of the interface's clock.
struct CanSegments {
    std::uint32_t prescaler, beforeSample, afterSample, jumpWidth;
    bool operator==(const CanSegments&) const = default;
};

struct CanPhase {
    std::uint32_t bitRate = 0;
    double samplePoint = 0; ///< in percent
    /// Segments for the interface's own clock. Without them, the kernel chooses the timing.
    std::optional<CanSegments> segments = {};
};

struct CanRates {
    CanPhase nominal;
    std::optional<CanPhase> data = {}; ///< for CAN FD
};

enum class CanBusState { Active, Warning, Passive, BusOff, Stopped };

/// The state of one of the kernel's CAN interfaces at one moment.
struct CanInterface {
    std::string name;         ///< such as "can0"
    std::string driver = {};  ///< such as "peak_usb"
    std::string product = {}; ///< the product name of a USB adapter
    int index = 0;
    bool isVirtual = false; ///< connects only programs, and has no bit rate
    bool isUp = false;
    bool supportsFd = false;
    std::uint32_t clock = 0; ///< in hertz
    CanRates rates = {};
    /// The milliseconds after which the interface restarts by itself when errors have stopped it; 0 for
    /// never.
    std::uint32_t restartDelay = 0;
    CanBusState state = CanBusState::Stopped;
};

struct CanMessage {
    enum class Error {
        None,
        Bus,
        Overrun,
        Passive, ///< the controller has counted many errors; also if no other node is on the bus
        BusOff
    };

    std::uint32_t identifier = 0;
    bool isExtended = false;
    bool isRemote = false;
    bool isFd = false;
    bool switchesBitRate = false;
    std::uint8_t length = 0;
    std::array<std::uint8_t, 64> data = {};
    Error error = Error::None; ///< if set, this is an error report instead of a frame
};

/// Sends and receives the frames of one interface. Doesn't receive its own frames. Failures throw a
/// `std::system_error`: ENODEV or ENXIO if the interface is gone, ENETDOWN if it is down, EINVAL for a frame
/// that the interface can't carry.
class CanSocket {
  public:
    virtual ~CanSocket() = default;

    /// Waits for a frame. Returns nothing when the time is over, or when the event is signalled.
    virtual std::optional<CanMessage> receive(std::chrono::milliseconds timeout, const WakeEvent& wake) = 0;
    /// Sends a frame. Returns false if the interface's queue stays full until the time is over.
    virtual bool send(const CanMessage& message, std::chrono::milliseconds timeout) = 0;
};

/// Lists and configures the kernel's CAN interfaces. Failures throw a `std::system_error`. Functions that
/// change an interface need rights that few users have, and fail with EPERM without them.
class CanInterfaces {
  public:
    static CanInterfaces& system();
    virtual ~CanInterfaces() = default;

    /// Returns all CAN interfaces, sorted by name.
    virtual std::vector<CanInterface> list() = 0;
    /// Puts an interface on the bus or takes it off, for all programs.
    virtual void setUp(const CanInterface& interface, bool isUp) = 0;
    /// Configures an interface that is off the bus. If this fails, some of the settings may have changed.
    virtual void configure(const CanInterface& interface, const CanRates& rates,
                           std::uint32_t restartDelay) = 0;
    /// Restarts an interface that errors have driven off the bus.
    virtual void restart(const CanInterface& interface) = 0;
    virtual std::unique_ptr<CanSocket> open(const CanInterface& interface) = 0;
};

} // namespace platform
