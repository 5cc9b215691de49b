#pragma once

#include <atomic>

#include "can/ports/can_port.h"
#include "can/ports/capture_record.h"
#include "can/ports/ftdi_port.h"

namespace quor {

/// A Shiftec adapter for classic CAN, which is connected through an FTDI converter. It sends remote frames as
/// data frames. Any thread may call it.
class ShiftecCanPort : public CanPort {
  public:
    /// Returns the Shiftec CAN adapters among the converters.
    static FtdiDevices listAdapters(FtdiDevices converters = listFtdiDevices());

    explicit ShiftecCanPort(uint32_t deviceIndex, FtdiDeviceLister listDevices = listFtdiDevices);

    bool isOpen() const override { return isConnected; }
    CanBitTiming bitTiming(const CanBitTiming& wanted) const override;
    CanStatus open(const CanBitTiming& timing) override;
    void close() override;
    CanStatus flush() override;
    /// Returns the state that the adapter has reported last.
    CanStatus busStatus() override;
    CanReception receive(std::chrono::milliseconds timeout) override;
    CanStatus transmit(const CanFrame& frame) override;
    CanStatus resetBus() override;
    void wake() override { woken.signal(); }
    std::optional<CanBitTiming> runningTiming() const override;

  private:
    using Clock = std::chrono::steady_clock;

    CommsResult sendConfiguration(bool restarts);
    void keepAlive();
    CanReception awaitFrame(Clock::time_point end);
    CanReception takeFrame();
    std::optional<CanFrame> frameOf(qcap::Bytes message) const;
    void takeStatus(qcap::Bytes message);

    const uint32_t deviceIndex;
    const platform::WakeEvent woken;
    mutable std::recursive_mutex lock;
    FtdiPort converter;
    std::atomic<bool> isConnected = false;
    uint64_t bitRate = 0;
    Clock::time_point lastKeepAlive;
    std::vector<uint8_t> unread;

    // From the adapter's last status message.
    CanStatus state = CanStatus::NotOpen;
    bool knowsRemoteFrames = false;
    std::chrono::milliseconds adapterTime{};
};

} // namespace quor
