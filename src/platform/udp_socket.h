#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <system_error>

#include "platform/poll_set.h"

namespace platform {

// An address is a number whose highest byte is written first.
constexpr std::uint32_t anyAddress = 0;
constexpr std::uint32_t loopbackAddress = 0x7F000001;
constexpr std::uint32_t broadcastAddress = 0xFFFFFFFF;

/// As "192.168.0.1".
std::string addressText(std::uint32_t address);

struct ResolvedHost {
    std::optional<std::uint32_t> address;
    int error = 0; ///< the resolver's number for why there is none
};
/// The first IPv4 address of a host's name or address. It may take seconds.
ResolvedHost resolveHost(const std::string& host);

struct Endpoint {
    std::uint32_t address = anyAddress;
    std::uint16_t port = 0;

    bool operator==(const Endpoint&) const = default;
};

/// An IPv4 datagram socket that never waits for input: a `PollSet` does. All failures are
/// `std::system_error`s.
class UdpSocket : public Descriptor {
  public:
    UdpSocket();

    /// Before `bind`.
    void allowAddressReuse();
    void allowBroadcast();
    /// With port 0, the system chooses one.
    void bind(Endpoint local);
    std::uint16_t localPort() const;

    struct Datagram {
        std::size_t size; ///< as it was sent: what doesn't fit the buffer is lost
        Endpoint sender;
    };
    /// Nothing when none waits.
    std::optional<Datagram> receiveFrom(std::span<std::uint8_t> buffer);
    void sendTo(std::span<const std::uint8_t> bytes, Endpoint receiver);
};

/// As "error 98: Address already in use".
std::string socketErrorText(const std::system_error& failure);

} // namespace platform
