#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

#include "platform/udp_socket.h"

namespace platform {

/// One end of an IPv4 connection, which sends at once what it is given. No call waits longer than it is told
/// to, and a signal may end a wait early. All failures are `std::system_error`s: ECONNRESET when the other
/// end has gone.
class TcpSocket : public Descriptor {
  public:
    /// Begins to connect.
    explicit TcpSocket(Endpoint remote);

    /// False while it is still connecting.
    bool waitUntilConnected(std::chrono::milliseconds timeout);
    /// Both answer how many bytes they have moved: none when the time is over.
    std::size_t read(std::span<std::uint8_t> buffer, std::chrono::milliseconds timeout);
    std::size_t write(std::span<const std::uint8_t> bytes, std::chrono::milliseconds timeout);

  private:
    friend class TcpListener;
    explicit TcpSocket(int answer);
};

/// Has input for a `PollSet` while a connection waits. Failures are `std::system_error`s.
class TcpListener : public Descriptor {
  public:
    /// With port 0, the system chooses one.
    explicit TcpListener(Endpoint local);

    std::uint16_t localPort() const;
    /// Never waits.
    std::optional<TcpSocket> accept();
};

} // namespace platform
