#pragma once

#include <vector>

#include "sim/feed/sim_can_bus.h"
#include "sim/feed/sim_gps_receiver.h"

struct InputLayout;

/// An input of the setup, and the number by which a display knows it.
struct SimNumberedInput {
    quor::GuardedPtr<SetupChannel> channel;
    uint16_t number;
};

/// The analogue inputs of a simulated display.
class SimA2dFeed {
  public:
    explicit SimA2dFeed(Setup& setup);

    /// The channel of an input; null without one.
    SetupChannel* find(uint16_t number) const;
    /// The raw values of those that the host has.
    void sendToHost(HostInputs& host, const InputLayout& layout) const;

  private:
    const std::vector<SimNumberedInput> inputs;
};

/// Brings the simulated values of a setup's inputs into a display as the car would: by CAN, as voltages, and
/// from a GPS module. It knows the inputs that the setup has when it is made.
class SimulatorFeed {
  public:
    static constexpr uint8_t gpsPort = 0;

    SimulatorFeed(Setup& setup, CanPortsManager& pcPorts);

    SimCanBus can;
    SimA2dFeed analogues;

    void fromSerialPort(uint8_t port, std::string_view bytes);
    /// Throws as `SimCanBus::flushToHost` does.
    void sendToHost(HostInputs& host, const InputLayout& layout);

  private:
    const std::vector<SimNumberedInput> gpsInputs;
    SimGpsReceiver gps;
};
