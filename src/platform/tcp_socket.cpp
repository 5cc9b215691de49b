#include "platform/tcp_socket.h"

#include <netinet/tcp.h>
#include <poll.h>

#include "platform/socket_address.h"

namespace platform {

namespace {

constexpr int neverWaiting = SOCK_CLOEXEC | SOCK_NONBLOCK;

bool becomesReady(const Descriptor& socket, short event, std::chrono::milliseconds timeout) {
    pollfd asked = {socket.get(), event, 0};
    return poll(&asked, 1, int(timeout.count())) > 0;
}

std::size_t countMoved(ssize_t answer) {
    if (answer >= 0) return std::size_t(answer);
    if (errno != EAGAIN && errno != EINTR) throwSystemError(errno == EPIPE ? ECONNRESET : errno);
    return 0;
}

} // namespace

TcpSocket::TcpSocket(int answer) : Descriptor(answer) {
    switchOn(*this, TCP_NODELAY, IPPROTO_TCP);
}

TcpSocket::TcpSocket(Endpoint remote) : TcpSocket(socket(AF_INET, SOCK_STREAM | neverWaiting, 0)) {
    const sockaddr_in address = toSocketAddress(remote);
    if (connect(get(), reinterpret_cast<const sockaddr*>(&address), sizeof address) != 0 &&
        errno != EINPROGRESS)
        throwSystemError();
}

bool TcpSocket::waitUntilConnected(std::chrono::milliseconds timeout) {
    if (!becomesReady(*this, POLLOUT, timeout)) return false;
    int error = 0;
    socklen_t size = sizeof error;
    if (getsockopt(get(), SOL_SOCKET, SO_ERROR, &error, &size) != 0) throwSystemError();
    if (error != 0) throwSystemError(error);
    return true;
}

std::size_t TcpSocket::read(std::span<std::uint8_t> buffer, std::chrono::milliseconds timeout) {
    if (buffer.empty() || !becomesReady(*this, POLLIN, timeout)) return 0;
    const ssize_t answer = recv(get(), buffer.data(), buffer.size(), 0);
    if (answer == 0) throwSystemError(ECONNRESET);
    return countMoved(answer);
}

std::size_t TcpSocket::write(std::span<const std::uint8_t> bytes, std::chrono::milliseconds timeout) {
    if (!becomesReady(*this, POLLOUT, timeout)) return 0;
    return countMoved(send(get(), bytes.data(), bytes.size(), MSG_NOSIGNAL));
}

TcpListener::TcpListener(Endpoint local) : Descriptor(socket(AF_INET, SOCK_STREAM | neverWaiting, 0)) {
    switchOn(*this, SO_REUSEADDR);
    bindSocket(*this, local);
    if (listen(get(), SOMAXCONN) != 0) throwSystemError();
}

std::uint16_t TcpListener::localPort() const {
    return localPortOf(*this);
}

std::optional<TcpSocket> TcpListener::accept() {
    const int answer = accept4(get(), nullptr, nullptr, neverWaiting);
    if (answer < 0 && (errno == EAGAIN || errno == EINTR || errno == ECONNABORTED)) return std::nullopt;
    return TcpSocket(answer);
}

} // namespace platform
