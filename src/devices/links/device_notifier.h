#pragma once

#include <memory>
#include <set>
#include <string>
#include <thread>

#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "platform/device_watch.h"

/// Emits signals when devices are plugged in and out, and when volumes are mounted and unmounted. Only the UI
/// thread may use it, and the signals are emitted there.
class DeviceNotifier final : public quor::GuardedObject {
  public:
    /// The ids of vendor and product, the device's path, and its class: "usb" for a whole device, "tty" for
    /// one of its serial lines, "block" for a disk.
    using InterfaceSignal = quor::Signal<uint16_t, uint16_t, const quor::String&, const std::string&>;

    ~DeviceNotifier() override { stop(); }

    /// Starts to watch. Volumes are announced from then on, and devices once they are registered. Throws a
    /// quor::SystemException if the system refuses.
    void start();
    void start(std::unique_ptr<platform::DeviceWatch> source);
    /// Ends watching and removes all registrations. No signal is emitted afterwards.
    void stop();

    // These functions return false if they registered nothing.
    bool registerNotifyAllInterfaces();
    bool registerNotifyInterfaceClass(const std::string& deviceClass);

    /// Emitted for USB devices and their parts.
    const InterfaceSignal interfaceArrived;
    const InterfaceSignal interfaceRemoved;
    /// Emitted with the folder where the volume is mounted. Network volumes are left out.
    const quor::Signal<const quor::String&> volumeArrived;
    const quor::Signal<const quor::String&> volumeRemoved;
    /// Emitted after the signals above, and also for network volumes and other registered devices.
    const quor::Signal<> arrived;
    const quor::Signal<> removed;
    /// Emitted before all other signals, for any device, even if it isn't registered.
    const quor::Signal<> devNodesChanged;

  private:
    bool registerClass(const std::string& deviceClass, const char* operation);
    void announce(const platform::DeviceChange& change);

    std::shared_ptr<platform::DeviceWatch> watch;
    std::thread waiter;
    std::set<std::string> registered; // an empty text stands for all devices
};
