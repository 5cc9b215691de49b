/*
 * Lists the machine's IPv4 networks and watches for changes to them. The list is a snapshot from
 * `getifaddrs`. The watch is a netlink socket that becomes readable when links or IPv4 addresses
 * change, after which the caller empties it and lists again.
 */
#include "platform/network_interfaces.h"

#include <ifaddrs.h>
#include <linux/rtnetlink.h>
#include <net/if.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include <memory>
#include <set>
#include <string>

#include "platform/system_error.h"

namespace platform {

namespace {

std::uint32_t ipv4NumberOf(const sockaddr* address) {
    // Interfaces without an address or mask have null here. 0 stands for "no IPv4 address".
    if (!address || address->sa_family != AF_INET) return 0;
    return ntohl(reinterpret_cast<const sockaddr_in*>(address)->sin_addr.s_addr);
}

} // namespace

std::vector<Ipv4Network> listLocalIpv4Networks() {
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return {};
    const std::unique_ptr<ifaddrs, void (*)(ifaddrs*)> owner(first, freeifaddrs);

    constexpr unsigned working = IFF_UP | IFF_RUNNING;
    std::vector<Ipv4Network> networks;
    std::set<std::string> listed;
    for (const ifaddrs* entry = first; entry; entry = entry->ifa_next) {
        const std::uint32_t address = ipv4NumberOf(entry->ifa_addr);
        // `insert` comes last, so an entry that is skipped, such as an IPv6 one, doesn't use up
        // its interface's name.
        if (address != 0 && (entry->ifa_flags & working) == working && listed.insert(entry->ifa_name).second)
            networks.push_back({address, ipv4NumberOf(entry->ifa_netmask)});
    }
    return networks;
}

NetworkWatch::NetworkWatch()
    : Descriptor(socket(AF_NETLINK, SOCK_RAW | SOCK_CLOEXEC | SOCK_NONBLOCK, NETLINK_ROUTE)) {
    sockaddr_nl news = {};
    news.nl_family = AF_NETLINK;
    news.nl_groups = RTMGRP_IPV4_IFADDR | RTMGRP_LINK;
    if (bind(get(), reinterpret_cast<const sockaddr*>(&news), sizeof news) != 0) throwSystemError();
}

bool NetworkWatch::takeNews() {
    // Empties the whole queue, or else the next poll would return at once. Reading one byte
    // discards the rest of a message.
    bool hasNews = false;
    char ignored = 0;
    // ENOBUFS: so many messages have come that some were lost.
    while (recv(get(), &ignored, 1, 0) >= 0 || errno == ENOBUFS) hasNews = true;
    return hasNews;
}

} // namespace platform
