#pragma once

#include "can/ports/can_port.h"
#include "platform/can_interface.h"

namespace quor {

enum class CanAdapterFamily { Peak, Kvaser };

struct CanChannel {
    /// The channel's number in its family. The kernel's virtual interfaces belong to Kvaser's family.
    int number;
    String name;
    platform::CanInterface interface;
};

/// Returns the family's channels that are connected, sorted by number.
std::vector<CanChannel> listCanChannels(CanAdapterFamily family,
                                        platform::CanInterfaces& kernel = platform::CanInterfaces::system());

/// A channel of an adapter that has a driver in the kernel. Only adapters of PEAK's can use CAN FD.
///
/// Other programs may use the same interface. The port changes the interface only if necessary, and restores
/// its old state when closing.
class CanInterfacePort : public CanPort {
  public:
    CanInterfacePort(CanAdapterFamily family, int channel,
                     platform::CanInterfaces& kernel = platform::CanInterfaces::system())
        : family(family), channel(channel), kernel(kernel) {}
    ~CanInterfacePort() override { close(); }

    bool isOpen() const override { return socket != nullptr; }
    CanBitTiming bitTiming(const CanBitTiming& wanted) const override;
    CanStatus open(const CanBitTiming& timing) override;
    void close() override;
    CanStatus flush() override;
    CanStatus busStatus() override;
    /// Returns `ErrorPassive` or `BusOff` if the bus has many errors. Single errors are ignored.
    CanReception receive(std::chrono::milliseconds timeout) override;
    CanStatus transmit(const CanFrame& frame) override;
    CanStatus resetBus() override;
    void wake() override { woken.signal(); }
    bool isReady() override;
    std::optional<CanBitTiming> runningTiming() const override;

  private:
    std::optional<platform::CanRates> ratesFor(const CanBitTiming& timing);
    CanStatus start(const platform::CanRates& rates);
    void changeInterface(const platform::CanRates& rates);
    void putBack();
    std::optional<platform::CanInterface> lookAgain() const;
    CanStatus restart();
    CanStatus statusOfSilence();

    const CanAdapterFamily family;
    const int channel;
    platform::CanInterfaces& kernel;
    const platform::WakeEvent woken;
    platform::CanInterface interface;
    // The state to restore; empty if nothing was changed.
    std::optional<platform::CanInterface> formerInterface;
    std::unique_ptr<platform::CanSocket> socket;
    std::chrono::steady_clock::time_point silentSince;
    bool hasOverrun = false;
};

} // namespace quor
