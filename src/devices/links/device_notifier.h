#pragma once

#include <memory>
#include <set>
#include <string>
#include <thread>

#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "platform/device_watch.h"

/// Tells when devices are plugged in and out, and when volumes come and go. It belongs to the UI thread,
/// where its signals are emitted.
class DeviceNotifier final : public quor::GuardedObject {
  public:
    /// The vendor's and the product's id, a path that is the same when the device comes and goes, and its
    /// class: "usb" for a whole device, "tty" for a serial line of one, "block" for a disk.
    using InterfaceSignal = quor::Signal<uint16_t, uint16_t, const quor::String&, const std::string&>;

    ~DeviceNotifier() override { stop(); }

    /// Stops first. Volumes are told from then on, devices once they are registered. Throws a
    /// quor::SystemException when the system refuses.
    void start();
    void start(std::unique_ptr<platform::DeviceWatch> source);
    /// Forgets the registrations. No signal comes afterwards.
    void stop();

    // False before the start, for what is registered already, and when the system tells of no devices, which
    // is logged.
    bool registerNotifyAllInterfaces();
    bool registerNotifyInterfaceClass(const std::string& deviceClass);

    /// For USB devices and what belongs to them.
    const InterfaceSignal interfaceArrived;
    const InterfaceSignal interfaceRemoved;
    /// With the folder where it is mounted. Those of the network aren't told.
    const quor::Signal<const quor::String&> volumeArrived;
    const quor::Signal<const quor::String&> volumeRemoved;
    /// After those, and also for the devices and volumes that they leave out.
    const quor::Signal<> arrived;
    const quor::Signal<> removed;
    /// Before all others, for any device, whether it is registered or not.
    const quor::Signal<> devNodesChanged;

  private:
    bool registerClass(const std::string& deviceClass, const char* operation);
    void announce(const platform::DeviceChange& change);

    std::shared_ptr<platform::DeviceWatch> watch;
    std::thread waiter;
    std::set<std::string> registered; // the empty text for all
};
