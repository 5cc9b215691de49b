#pragma once

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>

#include "platform/udp_socket.h"

namespace platform {

/// One end of an IPv4 connection. Unix signals may end a wait early. All failures throw a
/// `std::system_error`: ECONNRESET if the other end is gone.
class TcpSocket : public Descriptor {
  public:
    /// Begins to connect.
    explicit TcpSocket(Endpoint remote);

    /// Returns false if it is still connecting.
    bool waitUntilConnected(std::chrono::milliseconds timeout);
    /// These return how many bytes were read or written; 0 if the time is over.
    std::size_t read(std::span<std::uint8_t> buffer, std::chrono::milliseconds timeout);
    std::size_t write(std::span<const std::uint8_t> bytes, std::chrono::milliseconds timeout);

  private:
    friend class TcpListener;
    explicit TcpSocket(int answer);
};

/// Accepts connections. Has input for a `PollSet` while a connection is waiting. Failures throw a
/// `std::system_error`.
class TcpListener : public Descriptor {
  public:
    /// If the port is 0, the system chooses one.
    explicit TcpListener(Endpoint local);

    std::uint16_t localPort() const;
    /// Returns a waiting connection, or nothing if there is none.
    std::optional<TcpSocket> accept();
};

} // namespace platform
