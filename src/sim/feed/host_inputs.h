#pragma once

#include <cstdint>
#include <string_view>

namespace quor {
struct CanFrame;
}

/// The wires that lead into a simulated display.
class HostInputs {
  public:
    virtual void sendCanFrame(uint8_t bus, const quor::CanFrame& frame) = 0;
    virtual void sendSerialData(uint8_t port, std::string_view bytes) = 0;
    /// What the display measures at an input. One with a number that no display has is passed over.
    virtual void sendAnalogue(uint16_t number, uint64_t raw) = 0;

  protected:
    ~HostInputs() = default;
};
