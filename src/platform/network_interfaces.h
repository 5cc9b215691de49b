#pragma once

#include <cstdint>
#include <vector>

#include "platform/poll_set.h"

namespace platform {

struct Ipv4Network {
    std::uint32_t address; ///< of this machine
    std::uint32_t mask;

    std::uint32_t broadcast() const { return address | ~mask; }
    bool operator==(const Ipv4Network&) const = default;
};

/// Returns the first address of each interface that is up and connected, including loopback.
std::vector<Ipv4Network> listLocalIpv4Networks();

/// Ends the wait of a `PollSet` when the result of `listLocalIpv4Networks` may have changed.
class NetworkWatch : public Descriptor {
  public:
    /// Throws a `std::system_error` when the system refuses.
    NetworkWatch();

    /// True if there was input since the last call. Never waits.
    bool takeNews();
};

} // namespace platform
