#pragma once

#include "devices/driver_enumerator.h"
#include "framework/models/random_access_model.h"

namespace Display {

class DeviceService;

class DeviceModelTraits final : public quor::FieldTraitsColumns<DriverFactoryPtr> {
  public:
    DeviceModelTraits();
};

/// The displays that are attached, and the one of them that is selected for tasks. While there are none, a
/// row that can't be chosen says so. They stand by model and serial number. It follows the enumerator, and
/// belongs to the UI thread.
///
/// A selection stays for as long as its display does. Without one the first real display is taken, or else
/// the last simulated one, until a real one comes.
class DeviceModel final : public quor::DequeModel<DriverFactoryPtr, DeviceModelTraits> {
  public:
    /// The enumerator lives until the service has ended, and that outlives the model.
    DeviceModel(DeviceService& service, DriverEnumerator& enumerator);

    /// Null when there is none.
    const DriverFactoryPtr& currentDevice() const { return current; }
    /// Null and unavailable ones are passed over.
    void selectDevice(const DriverFactoryPtr& device);
    /// -1 for a display that isn't listed.
    int rowOf(const DriverFactory& device) const;

    /// Lists the displays anew, soon. All requests that come meanwhile make one more scan.
    void requestDeviceListUpdate();
    /// The same, and asks the networks again.
    void refresh();
    bool isBusy() const { return isScanning; }
    /// What kept the last scan from finding all displays, in lines.
    const quor::String& errorText() const { return problems; }

    const quor::Signal<const DriverFactoryPtr&> currentDeviceChanged;
    const quor::Signal<bool> busyChanged;
    /// After each scan, when the rows are settled.
    const quor::Signal<> scanned;

  private:
    void finishScan(const DriverEnumerator::Result& result);
    void merge(const std::vector<DriverFactoryPtr>& found);
    void settleSelection();
    DriverFactoryPtr preferredDevice() const;
    void setCurrent(const DriverFactoryPtr& device);

    DeviceService& service;
    DriverEnumerator& enumerator;
    const DriverFactoryPtr placeholder;
    DriverFactoryPtr current;
    quor::String problems;
    bool isChosenByUser = false;
    bool isScanning = false;
    bool isMerging = false;
    bool isRequestedAgain = false;
};

} // namespace Display
