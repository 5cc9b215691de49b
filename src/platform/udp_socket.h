#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <system_error>

#include "platform/poll_set.h"

namespace platform {

// An address is a number: 127.0.0.1 is 0x7F000001.
constexpr std::uint32_t anyAddress = 0;
constexpr std::uint32_t loopbackAddress = 0x7F000001;
constexpr std::uint32_t broadcastAddress = 0xFFFFFFFF;

/// Returns a text such as "192.168.0.1".
std::string addressText(std::uint32_t address);

struct ResolvedHost {
    std::optional<std::uint32_t> address;
    int error = 0; ///< the resolver's error number if there is no address
};
/// Returns the first IPv4 address for a host's name or address. This may take seconds.
ResolvedHost resolveHost(const std::string& host);

struct Endpoint {
    std::uint32_t address = anyAddress;
    std::uint16_t port = 0;

    bool operator==(const Endpoint&) const = default;
};

/// An IPv4 datagram socket. It never waits for input: use a `PollSet` for that. All failures throw a
/// `std::system_error`.
class UdpSocket : public Descriptor {
  public:
    UdpSocket();

    /// Call this before `bind`.
    void allowAddressReuse();
    void allowBroadcast();
    /// If the port is 0, the system chooses one.
    void bind(Endpoint local);
    std::uint16_t localPort() const;

    struct Datagram {
        std::size_t size; ///< the size as it was sent; bytes that don't fit the buffer are lost
        Endpoint sender;
    };
    /// Returns nothing if no datagram is waiting.
    std::optional<Datagram> receiveFrom(std::span<std::uint8_t> buffer);
    void sendTo(std::span<const std::uint8_t> bytes, Endpoint receiver);
};

/// Returns a text such as "error 98: Address already in use".
std::string socketErrorText(const std::system_error& failure);

} // namespace platform
