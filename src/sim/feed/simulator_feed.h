#pragma once

#include <vector>

#include "sim/feed/sim_can_bus.h"
#include "sim/feed/sim_gps_receiver.h"

struct InputLayout;

/// An input of the setup, and its number in the display.
struct SimNumberedInput {
    quor::GuardedPtr<SetupChannel> channel;
    uint16_t number;
};

/// The analogue inputs of a simulated display.
class SimA2dFeed {
  public:
    explicit SimA2dFeed(Setup& setup);

    /// Returns the channel of an input; null if there is none.
    SetupChannel* find(uint16_t number) const;
    /// Sends the raw values of those inputs that the host has.
    void sendToHost(HostInputs& host, const InputLayout& layout) const;

  private:
    const std::vector<SimNumberedInput> inputs;
};

/// Sends the simulated values of a setup's inputs to a display in the same ways as a car: by CAN, as
/// voltages, and from a GPS module. Inputs that the setup gets later are ignored.
class SimulatorFeed {
  public:
    static constexpr uint8_t gpsPort = 0;

    SimulatorFeed(Setup& setup, CanPortsManager& pcPorts);

    SimCanBus can;
    SimA2dFeed analogues;

    void fromSerialPort(uint8_t port, std::string_view bytes);
    /// Throws the same exceptions as `SimCanBus::flushToHost`.
    void sendToHost(HostInputs& host, const InputLayout& layout);

  private:
    const std::vector<SimNumberedInput> gpsInputs;
    SimGpsReceiver gps;
};
