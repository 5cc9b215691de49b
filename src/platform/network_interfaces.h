#pragma once

#include <cstdint>
#include <vector>

#include "platform/poll_set.h"

namespace platform {

struct Ipv4Network {
    std::uint32_t address; ///< this machine's
    std::uint32_t mask;

    std::uint32_t broadcast() const { return address | ~mask; }
    bool operator==(const Ipv4Network&) const = default;
};

/// The first address of each interface that is up and connected, loopback among them. Empty when the system
/// doesn't tell.
std::vector<Ipv4Network> listLocalIpv4Networks();

/// Has input for a `PollSet` when that list may have changed.
class NetworkWatch : public Descriptor {
  public:
    /// Throws a `std::system_error` when the system refuses.
    NetworkWatch();

    /// Whether anything has happened since the last call. Never waits.
    bool takeNews();
};

} // namespace platform
