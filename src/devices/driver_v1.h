#pragma once

#include <chrono>
#include <optional>

#include "devices/driver.h"
#include "framework/base/guarded_object.h"

namespace quor {
class PortBase;
}

namespace Display {

/// How long a display is waited for.
struct Patience {
    std::chrono::milliseconds silence = std::chrono::seconds(10); ///< in which no byte moves
    std::chrono::milliseconds work = std::chrono::minutes(1);     ///< until it is ready again
};

/// Speaks the language of devices/display_commands.h over a stream of bytes, which it closes at its end.
class DriverV1 final : public Driver {
  public:
    DriverV1(quor::RefCountedGuardedPtr<quor::PortBase> openPort, quor::WorkProgress& progress,
             const Patience& patience = {});
    ~DriverV1() override;

    /// Also fails when the display has refused the last payload, or has got other bytes.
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
    std::optional<uint32_t> sentCrc; // until the display has confirmed it
};

} // namespace Display
