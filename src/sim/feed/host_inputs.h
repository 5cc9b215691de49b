#pragma once

#include <cstdint>
#include <string_view>

namespace quor {
struct CanFrame;
}

/// The inputs of a simulated display, to which its CAN buses, serial ports and sensors are connected.
class HostInputs {
  public:
    virtual void sendCanFrame(uint8_t bus, const quor::CanFrame& frame) = 0;
    virtual void sendSerialData(uint8_t port, std::string_view bytes) = 0;
    /// Sets the raw value that the display measures at an input.
    virtual void sendAnalogue(uint16_t number, uint64_t raw) = 0;

  protected:
    ~HostInputs() = default;
};
