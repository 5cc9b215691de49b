#pragma once

#include <chrono>
#include <optional>

#include "devices/driver.h"
#include "framework/base/guarded_object.h"

namespace quor {
class PortBase;
}

namespace Display {

/// How long the driver waits for a display.
struct Patience {
    /// The longest time without any byte sent or received.
    std::chrono::milliseconds silence = std::chrono::seconds(10);
    /// The longest time until the display is ready again.
    std::chrono::milliseconds work = std::chrono::minutes(1);
};

/// Communicates with a display by the commands in devices/display_commands.h. Its destructor closes the port.
class DriverV1 final : public Driver {
  public:
    DriverV1(quor::RefCountedGuardedPtr<quor::PortBase> openPort, quor::WorkProgress& progress,
             const Patience& patience = {});
    ~DriverV1() override;

    /// Also fails if the display has refused the last payload, or has received different bytes.
    void waitUntilReady() override;
    DeviceInfo readDeviceInfo() override;
    bool canAnswer() const override { return true; }
    std::string getBootCodeVersion() override;
    bool logDataCheck() override;

  private:
    void send(const Command& command, quor::Stream& payload) override;
    void download(Opcode request, quor::Stream& target) override;

    void write(std::string_view bytes);
    void ask(Opcode request);
    std::string read(size_t count);
    template <class Number>
    Number askForLength(Opcode request);

    const quor::RefCountedGuardedPtr<quor::PortBase> port;
    const Patience patience;
    std::optional<uint32_t> sentCrc; // the CRC of the last payload, until the display has confirmed it
};

} // namespace Display
