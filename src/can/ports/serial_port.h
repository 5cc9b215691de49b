#pragma once

#include "can/ports/port_base.h"
#include "platform/serial_line.h"

namespace quor {

struct SerialSettings {
    enum class StopBits { One, OneAndAHalf, Two };
    /// How long a transfer may take: a constant time, and a time for each byte.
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

    /// Opens the line. The port stays closed if its settings are refused.
    CommsResult open(const std::filesystem::path& path);
    /// Changes the settings. Closes the port if the line doesn't support the parity.
    virtual CommsResult configure(const SerialSettings& newSettings);
    /// Reads the bytes that have arrived. If there are none, waits for the first byte, the time-out or
    /// `wake`. It is no failure if nothing arrives.
    CommsCount readAvailable(std::span<uint8_t> buffer, std::chrono::milliseconds timeout,
                             const platform::WakeEvent* wake = nullptr);

    bool isOpen() const override { return line.has_value(); }
    void close() override;
    CommsCount statusAndQueued() override;
    void purgeReceive() override;
    /// Fills the buffer. After a failure, all received bytes are dropped.
    CommsCount read(std::span<uint8_t> buffer, const PortCanRunChecker& canRun = {}) override;
    CommsCount write(std::span<const uint8_t> bytes) override;
    /// Returns whole milliseconds, rounded down.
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
