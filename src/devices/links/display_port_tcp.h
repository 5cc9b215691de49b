#pragma once

#include <optional>

#include "can/ports/port_base.h"
#include "platform/tcp_socket.h"

namespace Display {

/// The connection to a display on the network. It closes itself when it fails.
class DisplayPortTCP : public quor::PortBase {
  public:
    /// Connects to a display within the read time-out. If that fails, `openFailure` returns the reason.
    quor::CommsResult open(const quor::String& name, platform::Endpoint display,
                           const quor::PortCanRunChecker& canRun = {});

    bool isOpen() const override { return socket.has_value(); }
    void close() override { socket.reset(); }
    /// The count of waiting bytes is always 0.
    quor::CommsCount statusAndQueued() override;
    void purgeReceive() override;
    /// Fills the whole buffer. The time-out begins again with each byte.
    quor::CommsCount read(std::span<uint8_t> buffer, const quor::PortCanRunChecker& canRun = {}) override;
    /// Returns soon, with the number of bytes that were sent. It may be 0.
    quor::CommsCount write(std::span<const uint8_t> bytes) override;
    double byteTimeMs() const override { return 0; }
    quor::CommsResult setReadTimeout(std::chrono::milliseconds newTimeout) override;
    std::chrono::milliseconds readTimeout() const override { return timeout; }

  private:
    quor::CommsResult breakOff(const std::system_error& failure);

    std::optional<platform::TcpSocket> socket;
    std::chrono::milliseconds timeout = std::chrono::seconds(5);
};

} // namespace Display
