#pragma once

#include <deque>

#include "can/ports/can_port.h"
#include "platform/udp_socket.h"

namespace quor {

/// A bus that is a display or a program on the network. Frames travel in datagrams:
///
///     "zCAN", version 0 (1), number of records (1), and for each: type (1), length (2), content
///
/// Type 2 is a classic frame: its identifier word (4) and data. Type 3 has a byte of flags between the two: 1
/// for CAN FD, 2 for a switched bit rate.
class CanPortUDP : public CanPort {
  public:
    static constexpr uint16_t usualRemotePort = 26384;

    /// Without a host or a remote port, it answers whoever has last sent to it. The system chooses local port
    /// 0, which stays the same while it is free, so that others find it again.
    CanPortUDP(std::string host, uint16_t remotePort, uint16_t localPort)
        : host(std::move(host)), remote{platform::anyAddress, remotePort}, localPort(localPort) {}

    bool isOpen() const override { return socket.has_value(); }
    CanBitTiming bitTiming(const CanBitTiming& wanted) const override { return wanted; }
    CanStatus open(const CanBitTiming& timing) override;
    void close() override;
    CanStatus flush() override;
    CanStatus busStatus() override;
    /// A damaged datagram is dropped from the damage on.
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
    uint16_t chosenPort = 0; ///< by the system, for local port 0
    const platform::WakeEvent woken;
    std::optional<platform::UdpSocket> socket;
    std::optional<platform::Endpoint> lastSender;
    std::deque<CanFrame> received;
};

} // namespace quor
