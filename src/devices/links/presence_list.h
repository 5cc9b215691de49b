#pragma once

#include <map>
#include <tuple>
#include <vector>

#include "devices/links/ethernet_presence_info.h"

/// Replies to the discovery, each once, in the order in which they first came. Anybody on the network may
/// send any number of them, so only some are kept of each address, and of all.
class PresenceList {
  public:
    using Presence = quor::EthernetPresenceInfo;
    enum class Outcome { New, Known, Refused };

    static constexpr size_t mostOfOneAddress = 8;
    static constexpr size_t most = 256;

    /// A known one only gets the new time. A display that was restarted takes its tasks at another port, and
    /// its former reply goes.
    Outcome add(const Presence& reply);
    const std::vector<Presence>& all() const { return replies; }
    /// Answers them.
    std::vector<Presence> removeBefore(std::chrono::milliseconds oldest);

  private:
    using Identity = std::tuple<std::string, uint16_t, decltype(Presence::reply)>;

    static Identity identityOf(const Presence& reply) { return {reply.address, reply.port, reply.reply}; }
    void index();

    std::vector<Presence> replies;
    std::map<Identity, size_t> places;
    std::map<std::string, size_t> countsOfAddresses;
};
