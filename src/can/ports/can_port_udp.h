#pragma once

#include <deque>

#include "can/ports/can_port.h"
#include "platform/udp_socket.h"

namespace quor {

/// A CAN port that exchanges frames with a display or a program over UDP. A datagram holds (sizes in bytes):
///
///     "zCAN", version 0 (1), number of records (1), and for each: type (1), length (2), content
///
/// A record of type 2 is a classic frame: its identifier word (4) and its data. Type 3 has a flag byte before
/// the data: 1 for CAN FD, 2 for a switched bit rate.
class CanPortUDP : public CanPort {
  public:
    static constexpr uint16_t usualRemotePort = 26384;

    /// Without a host or a remote port, frames are sent to the last sender. With local port 0, the system
    /// chooses a port, which later openings use again.
    CanPortUDP(std::string host, uint16_t remotePort, uint16_t localPort)
        : host(std::move(host)), remote{platform::anyAddress, remotePort}, localPort(localPort) {}

    bool isOpen() const override { return socket.has_value(); }
    CanBitTiming bitTiming(const CanBitTiming& wanted) const override { return wanted; }
    CanStatus open(const CanBitTiming& timing) override;
    void close() override;
    CanStatus flush() override;
    CanStatus busStatus() override;
    CanReception receive(std::chrono::milliseconds timeout) override;
    CanStatus transmit(const CanFrame& frame) override;
    CanStatus resetBus() override;
    void wake() override { woken.signal(); }

  private:
    bool resolveHost();
    CanStatus bindSocket();
    bool bindAgain();
    CanStatus awaitFrames(std::chrono::milliseconds timeout);

    const std::string host;
    platform::Endpoint remote;
    const uint16_t localPort;
    uint16_t chosenPort = 0; ///< the port that the system has chosen for local port 0
    const platform::WakeEvent woken;
    std::optional<platform::UdpSocket> socket;
    std::optional<platform::Endpoint> lastSender;
    std::deque<CanFrame> received;
};

} // namespace quor
