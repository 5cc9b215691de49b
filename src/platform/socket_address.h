#pragma once

#include <netinet/in.h>
#include <sys/socket.h>

#include "platform/system_error.h"
#include "platform/udp_socket.h"

// Functions that tcp_socket.cpp and udp_socket.cpp share.
namespace platform {

inline sockaddr_in toSocketAddress(Endpoint endpoint) {
    sockaddr_in address = {};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(endpoint.address);
    address.sin_port = htons(endpoint.port);
    return address;
}

inline void switchOn(const Descriptor& socket, int option, int level = SOL_SOCKET) {
    const int on = 1;
    if (setsockopt(socket.get(), level, option, &on, sizeof on) != 0) throwSystemError();
}

inline void bindSocket(const Descriptor& socket, Endpoint local) {
    const sockaddr_in address = toSocketAddress(local);
    if (bind(socket.get(), reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0)
        throwSystemError();
}

inline std::uint16_t localPortOf(const Descriptor& socket) {
    sockaddr_in address = {};
    socklen_t size = sizeof address;
    if (getsockname(socket.get(), reinterpret_cast<sockaddr*>(&address), &size) != 0) throwSystemError();
    return ntohs(address.sin_port);
}

} // namespace platform
