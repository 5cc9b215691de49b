#pragma once

#include <map>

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
/// What the user has selected stays so for as long as its display does. Otherwise a display for the open
/// setup is taken, or else a real one. Where there are several of a type, it is the one that the user chose
/// last for that setup, or from which it was downloaded, or none: nobody's setup goes to another car.
class DeviceModel final : public quor::DequeModel<DriverFactoryPtr, DeviceModelTraits> {
  public:
    /// The enumerator lives until the service has ended, and that outlives the model.
    DeviceModel(DeviceService& service, DriverEnumerator& enumerator);

    /// Null when there is none, or the user has to choose one.
    const DriverFactoryPtr& currentDevice() const { return current; }
    bool hasDevices() const;
    /// Whether displays of its type are attached that are no other way to it.
    bool isOneOfSeveral(const DriverFactory& device) const;
    /// Null and unavailable ones are passed over. Who only sets a clock doesn't choose for the setup.
    void selectDevice(const DriverFactoryPtr& device, bool isForSetup = true);
    /// Goes back to the setup's display from one that was selected for something else.
    void returnToSetup();
    enum class Selection { IsForSetup, Stays };
    /// For which setup a display is wanted: its path, or a number. Another one takes back what was selected.
    /// A selection that stays is only taken back by `returnToSetup`, or for another type.
    void setWanted(uint16_t displayType, const quor::String& setup = {},
                   Selection selection = Selection::IsForSetup);
    const quor::String& wantedSetup() const { return wanted; }
    /// The same setup has got another file, which replaces any that had this path, and keeps its display.
    void renameWanted(const quor::String& setup);
    /// So do all setups whose files have moved.
    void followFiles(const quor::String& from, const quor::String& to);
    /// This setup is that of the display.
    void remember(const quor::String& setup, const DriverFactory& device);
    /// While somebody points at the list, no row moves: what has gone says so in its place, and what comes
    /// stands at the end.
    void holdRows(bool areHeld);
    /// -1 for a display that isn't listed.
    int rowOf(const DriverFactory& device) const;

    /// Lists the displays anew, soon. All requests that come meanwhile make one more scan.
    void requestDeviceListUpdate();
    /// The same, and asks the networks again.
    void refresh();
    /// Asks them, and lists anew only what that finds.
    void search() { enumerator.search(); }
    bool isBusy() const { return isScanning; }
    /// What kept the last scan from finding all displays, in lines.
    const quor::String& errorText() const { return problems; }

    const quor::Signal<const DriverFactoryPtr&> currentDeviceChanged;
    const quor::Signal<bool> busyChanged;
    /// After each scan, when the rows are settled.
    const quor::Signal<> scanned;

  private:
    void finishScan(const DriverEnumerator::Result& result);
    void merge();
    void settleSelection();
    int rankOf(const DriverFactory& device) const;
    bool isUnmistakable(const DriverFactory& device) const;
    DriverFactoryPtr preferredDevice() const;
    void setCurrent(const DriverFactoryPtr& device);

    DeviceService& service;
    DriverEnumerator& enumerator;
    const DriverFactoryPtr placeholder;
    DriverFactoryPtr current;
    std::vector<DriverFactoryPtr> found; // by the last scan
    quor::String problems;
    using Choice = std::pair<quor::String, uint16_t>; // the setup, and the display's type
    std::map<Choice, std::string> chosen;             // among several, as `displayOf` tells it
    uint16_t wantedType = 0;
    quor::String wanted;
    bool areRowsHeld = false;
    bool isChosenByUser = false;
    bool isChosenForSetup = false;
    bool isScanning = false;
    bool isMerging = false;
    bool isRequestedAgain = false;
};

} // namespace Display
