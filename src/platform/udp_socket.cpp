#include "platform/udp_socket.h"

#include <netdb.h>
#include <netinet/in.h>
#include <sys/socket.h>

#include "platform/socket_address.h"

namespace platform {

std::string addressText(std::uint32_t address) {
    std::string text = std::to_string(address >> 24);
    for (const int shift : {16, 8, 0}) text += '.' + std::to_string(address >> shift & 0xFF);
    return text;
}

ResolvedHost resolveHost(const std::string& host) {
    addrinfo wanted = {};
    wanted.ai_family = AF_INET;
    wanted.ai_socktype = SOCK_DGRAM;
    wanted.ai_protocol = IPPROTO_UDP;
    addrinfo* found = nullptr;
    const int error = getaddrinfo(host.c_str(), nullptr, &wanted, &found);
    if (error != 0) return {std::nullopt, error};
    const std::uint32_t address =
        ntohl(reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr.s_addr);
    freeaddrinfo(found);
    return {address};
}

UdpSocket::UdpSocket() : Descriptor(socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, IPPROTO_UDP)) {
    // Asks for a large buffer, for datagrams that arrive while the reader can't run.
    const int bytes = 4 << 20;
    setsockopt(get(), SOL_SOCKET, SO_RCVBUF, &bytes, sizeof bytes);
}

void UdpSocket::allowAddressReuse() {
    switchOn(*this, SO_REUSEADDR);
}

void UdpSocket::allowBroadcast() {
    switchOn(*this, SO_BROADCAST);
}

void UdpSocket::bind(Endpoint local) {
    bindSocket(*this, local);
}

std::uint16_t UdpSocket::localPort() const {
    return localPortOf(*this);
}

std::optional<UdpSocket::Datagram> UdpSocket::receiveFrom(std::span<std::uint8_t> buffer) {
    sockaddr_in sender = {};
    socklen_t senderSize = sizeof sender;
    const ssize_t size = recvfrom(get(), buffer.data(), buffer.size(), MSG_DONTWAIT | MSG_TRUNC,
                                  reinterpret_cast<sockaddr*>(&sender), &senderSize);
    if (size >= 0)
        return Datagram{std::size_t(size), {ntohl(sender.sin_addr.s_addr), ntohs(sender.sin_port)}};
    if (errno != EAGAIN && errno != EINTR) throwSystemError();
    return std::nullopt;
}

void UdpSocket::sendTo(std::span<const std::uint8_t> bytes, Endpoint receiver) {
    const sockaddr_in address = toSocketAddress(receiver);
    while (sendto(get(), bytes.data(), bytes.size(), 0, reinterpret_cast<const sockaddr*>(&address),
                  sizeof address) < 0)
        if (errno != EINTR) throwSystemError();
}

std::string socketErrorText(const std::system_error& failure) {
    return "error " + std::to_string(failure.code().value()) + ": " + failure.code().message();
}

} // namespace platform
