#pragma once

#include "devices/driver_enumerator.h"
#include "framework/models/random_access_model.h"

namespace Display {

class DeviceService;

class DeviceModelTraits final : public quor::FieldTraitsColumns<DriverFactoryPtr> {
  public:
    DeviceModelTraits();
};

/// The displays that are attached, and the one of them that is the open setup's. While there are none, a row
/// that can't be chosen says so. It follows the enumerator, and belongs to the UI thread.
///
/// The setup's display is the one among several to which the user last began to send it. While that is off,
/// the setup has none. Without such a choice it is the only one of the setup's type, or the only one at all.
/// Real displays count before simulated ones, and one on several links counts once.
class DeviceModel final : public quor::DequeModel<DriverFactoryPtr, DeviceModelTraits> {
  public:
    /// The enumerator lives until the service has ended, and that outlives the model.
    DeviceModel(DeviceService& service, DriverEnumerator& enumerator);

    /// Null when there is none, or the user has to choose one.
    const DriverFactoryPtr& currentDevice() const { return current; }
    /// The display that the user has chosen for the setup, also while it is off.
    const DriverFactoryPtr& choice() const { return chosen; }
    bool hasDevices() const;
    /// Whether displays of its type are attached that are no other way to it.
    bool isOneOfSeveral(const DriverFactory& device) const;
    /// The user sends the open setup to this display. Null takes the choice back.
    void selectDevice(const DriverFactoryPtr& device);
    /// Another setup is open, for displays of this type. Nothing has been chosen for it.
    void setWanted(uint16_t displayType);
    /// The same display as it is attached now, on the same link if possible. Null while it is off.
    DriverFactoryPtr findAttached(const DriverFactoryPtr& device) const;
    /// Views move their selections meanwhile, and that is nobody's choice.
    bool isMovingRows() const { return isMerging; }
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
    /// Another setup is open now.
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
