#pragma once

#include "can/ports/port_base.h"
#include "platform/serial_line.h"

namespace quor {

struct SerialSettings {
    enum class StopBits { One, OneAndAHalf, Two };
    /// How long a transfer may take.
    struct Timeout {
        std::chrono::milliseconds constant{40};
        std::chrono::milliseconds perByte{3};
    };

    uint32_t baudRate = 0;
    int dataBits = 8;
    platform::Parity parity = platform::Parity::None;
    bool ignoresParityErrors = false;
    StopBits stopBits = StopBits::One;
    platform::FlowControl flowControl = platform::FlowControl::None;
    Timeout readTimeout = {};
    Timeout writeTimeout = {};
};

/// A serial line as a port.
class SerialPort : public PortBase {
  public:
    explicit SerialPort(const SerialSettings& settings) : settings(settings) {}

    /// It stays closed when its settings are refused.
    CommsResult open(const std::filesystem::path& path);
    /// A parity that the line hasn't closes it.
    virtual CommsResult configure(const SerialSettings& newSettings);
    /// Takes what is there. When nothing is, it waits for the first byte, the time-out or the event, and none
    /// of these is a failure.
    CommsCount readAvailable(std::span<uint8_t> buffer, std::chrono::milliseconds timeout,
                             const platform::WakeEvent* wake = nullptr);

    bool isOpen() const override { return line.has_value(); }
    void close() override;
    CommsCount statusAndQueued() override;
    void purgeReceive() override;
    /// A failure drops all that has arrived.
    CommsCount read(std::span<uint8_t> buffer, const PortCanRunChecker& canRun = {}) override;
    CommsCount write(std::span<const uint8_t> bytes) override;
    /// In whole milliseconds, rounded down.
    double byteTimeMs() const override;
    CommsResult setReadTimeout(std::chrono::milliseconds timeout) override;
    std::chrono::milliseconds readTimeout() const override { return settings.readTimeout.constant; }

  protected:
    const SerialSettings& currentSettings() const { return settings; }
    std::optional<platform::SerialLine> line;

  private:
    CommsCount fill(std::span<uint8_t> buffer, const PortCanRunChecker& canRun);
    CommsResult takeErrors();

    SerialSettings settings;
};

} // namespace quor
