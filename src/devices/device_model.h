#pragma once

#include "devices/driver_enumerator.h"
#include "framework/models/random_access_model.h"

namespace Display {

class DeviceService;

class DeviceModelTraits final : public quor::FieldTraitsColumns<DriverFactoryPtr> {
  public:
    DeviceModelTraits();
};

/// Lists the attached displays, and knows which of them belongs to the open setup. If there are no displays,
/// a single row says so. Only the UI thread may use the model.
///
/// The setup's display is the user's choice. Without a choice, it is the only display of the setup's type, or
/// the only display at all. Simulated displays only count if there are no real ones.
class DeviceModel final : public quor::DequeModel<DriverFactoryPtr, DeviceModelTraits> {
  public:
    /// The service must outlive the model. The enumerator must exist until the service has ended.
    DeviceModel(DeviceService& service, DriverEnumerator& enumerator);

    /// The open setup's display; null if there is none, or if the user has to choose one.
    const DriverFactoryPtr& currentDevice() const { return current; }
    /// The display that the user has chosen for the setup, even while it is off; null if there was no choice.
    const DriverFactoryPtr& choice() const { return chosen; }
    bool hasDevices() const;
    /// True if other displays of the same type are attached.
    bool isOneOfSeveral(const DriverFactory& device) const;
    /// Stores the display to which the user sends the open setup. Null takes the choice back.
    void selectDevice(const DriverFactoryPtr& device);
    /// Sets the display type of the setup that was opened, and removes the user's choice.
    void setWanted(uint16_t displayType);
    /// Returns the list's entry for a display; null while the display is off.
    DriverFactoryPtr findAttached(const DriverFactoryPtr& device) const;
    /// True while rows are added and removed. Selections then change without the user.
    bool isMovingRows() const { return isMerging; }
    /// Returns -1 if the display isn't listed.
    int rowOf(const DriverFactory& device) const;

    /// Starts a scan for displays. If a scan is running, another one follows it.
    void requestDeviceListUpdate();
    /// Searches the networks again, and starts a scan.
    void refresh();
    bool isBusy() const { return isScanning; }
    /// The problems of the last scan, one on each line.
    const quor::String& errorText() const { return problems; }

    const quor::Signal<const DriverFactoryPtr&> currentDeviceChanged;
    const quor::Signal<bool> busyChanged;
    /// Emitted after each scan, when the rows are up to date.
    const quor::Signal<> scanned;
    /// Emitted when another setup was opened, or the open one was saved under another name.
    const quor::Signal<> wantedChanged;

  private:
    void finishScan(const DriverEnumerator::Result& result);
    void merge(std::vector<DriverFactoryPtr> found);
    void settleSelection();
    DriverFactoryPtr onlyDevice() const;
    void setCurrent(const DriverFactoryPtr& device);

    DeviceService& service;
    DriverEnumerator& enumerator;
    const DriverFactoryPtr placeholder;
    DriverFactoryPtr current;
    quor::String problems;
    DriverFactoryPtr chosen;
    uint16_t wantedType = 0;
    bool isScanning = false;
    bool isMerging = false;
    bool isRequestedAgain = false;
};

} // namespace Display
