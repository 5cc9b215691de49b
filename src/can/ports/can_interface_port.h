#pragma once

#include "can/ports/can_port.h"
#include "platform/can_interface.h"

namespace quor {

enum class CanAdapterFamily { Peak, Kvaser };

struct CanChannel {
    /// PEAK's count from 0x41 on cards and from 0x51 on USB, eight of each. Kvaser's count from 0, and the
    /// virtual interfaces, which stand with them, from 128.
    int number;
    String name;
    platform::CanInterface interface;
};

/// Those that are there now, by their numbers. None when the kernel doesn't tell.
std::vector<CanChannel> listCanChannels(CanAdapterFamily family,
                                        platform::CanInterfaces& kernel = platform::CanInterfaces::system());

/// A channel of an adapter that the kernel drives. Classic CAN runs at the nearest of the family's rates, CAN
/// FD on those of PEAK's adapters that have it. For a user who may not set the interface up, it opens at the
/// rates that the interface has already.
///
/// Other programs use the same interface. One that runs at the wanted rates is only listened to, and any
/// other is put back as it was when the port closes or can't open.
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
    /// Answers `ErrorPassive` or `BusOff` when there are so many errors on the bus that its rate or its
    /// wiring must be wrong. Single ones are no failures.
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
    std::optional<platform::CanInterface> formerInterface; // while it is changed
    std::unique_ptr<platform::CanSocket> socket;
    std::chrono::steady_clock::time_point silentSince;
    bool hasOverrun = false;
};

} // namespace quor
