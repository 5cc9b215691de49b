#pragma once

#include "can/ports/can_port.h"
#include "platform/can_interface.h"

namespace quor {

enum class CanAdapterFamily { Peak, Kvaser };

struct CanChannel {
    /// The channel's number in its family. PEAK's cards have 0x41 to 0x48, and its USB adapters 0x51 to 0x58.
    /// Kvaser's adapters count from 0. The kernel's virtual interfaces belong to Kvaser's family, and count
    /// from 128.
    int number;
    String name;
    platform::CanInterface interface;
};

/// Returns the family's channels that are connected, sorted by number. Empty if the kernel can't list them.
std::vector<CanChannel> listCanChannels(CanAdapterFamily family,
                                        platform::CanInterfaces& kernel = platform::CanInterfaces::system());

/// A channel of an adapter that has a driver in the kernel. Classic CAN runs at the family's bit rate nearest
/// to the wanted one. CAN FD needs an adapter of PEAK's that supports it. If the user may not configure the
/// interface, it must be up already, and keeps its rates.
///
/// Other programs may use the same interface. If it runs at the wanted rates, the port doesn't change it.
/// Otherwise the port configures it, and restores its old state when closing, or if opening fails.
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
    /// Returns `ErrorPassive` or `BusOff` if the bus has so many errors that its bit rate or its wiring must
    /// be wrong. Single errors are ignored.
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
