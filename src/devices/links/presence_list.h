#pragma once

#include <map>
#include <tuple>
#include <vector>

#include "devices/links/ethernet_presence_info.h"

/// The different replies to the discovery, in the order in which they first came. Their number is limited, as
/// anybody on the network may send any number of them.
class PresenceList {
  public:
    using Presence = quor::EthernetPresenceInfo;
    enum class Outcome { New, Known, Refused };

    static constexpr size_t mostOfOneAddress = 8;
    static constexpr size_t most = 256;

    /// Adds a reply, or updates the time of a known reply. After a restart, a display's new reply replaces
    /// its former reply.
    Outcome add(const Presence& reply);
    const std::vector<Presence>& all() const { return replies; }
    /// Removes the replies that came before this time, and returns them.
    std::vector<Presence> removeBefore(std::chrono::milliseconds oldest);

  private:
    using Identity = std::tuple<std::string, uint16_t, decltype(Presence::reply)>;

    static Identity identityOf(const Presence& reply) { return {reply.address, reply.port, reply.reply}; }
    void index();

    std::vector<Presence> replies;
    std::map<Identity, size_t> places;
    std::map<std::string, size_t> countsOfAddresses;
};
