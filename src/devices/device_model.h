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

/// The displays that are attached, and the one of them that is the open setup's. While there are none, a row
/// that can't be chosen says so. They stand by model and serial number. It follows the enumerator, and
/// belongs to the UI thread.
///
/// The setup's display is the one to which it was sent, for as long as that is attached. Otherwise one of its
/// type is taken, or else a real one. Where there are several of a type, it is the one to which that setup
/// went last, or from which it was downloaded, or none: nobody's setup goes to another car.
///
/// What is selected in a window is that window's own (`DeviceListUI`).
class DeviceModel final : public quor::DequeModel<DriverFactoryPtr, DeviceModelTraits> {
  public:
    /// The enumerator lives until the service has ended, and that outlives the model.
    DeviceModel(DeviceService& service, DriverEnumerator& enumerator);

    /// Null when there is none, or the user has to choose one.
    const DriverFactoryPtr& currentDevice() const { return current; }
    bool hasDevices() const;
    /// Whether displays of its type are attached that are no other way to it.
    bool isOneOfSeveral(const DriverFactory& device) const;
    /// The open setup's from now on. Null and unavailable ones are passed over.
    void selectDevice(const DriverFactoryPtr& device);
    struct Use {
        DriverFactoryPtr device;
        bool wasOneOfSeveral = false;
    };
    /// The last one for a task of this kind, which may have been none.
    Use lastUse(const quor::String& kind) const;
    void noteUse(const quor::String& kind, const DriverFactoryPtr& device);
    /// The same display, or else the only one there is. Null among several, and when the one that was chosen
    /// among several has gone.
    DriverFactoryPtr deviceAfter(const Use& last) const;
    /// For which setup a display is wanted: its path, or a number.
    void setWanted(uint16_t displayType, const quor::String& setup = {});
    /// That setup, which is still the same one when it gets another file.
    std::shared_ptr<const quor::String> wantedSetup() const { return wanted; }
    /// The same setup has got another file, which replaces any that had this path, and keeps its display.
    void renameWanted(const quor::String& setup);
    /// So do all setups whose files have moved.
    void followFiles(const quor::String& from, const quor::String& to);
    /// This setup is that of the display.
    void remember(const quor::String& setup, const DriverFactory& device);
    /// While somebody points at the list, no row moves: what has gone says so in its place, and what comes
    /// stands at the end.
    void holdRows(bool areHeld);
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
    void merge();
    void settleSelection();
    bool hasOthers(const DriverFactory& device) const;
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
    std::map<quor::String, Use> lastUses;
    uint16_t wantedType = 0;
    std::shared_ptr<quor::String> wanted = std::make_shared<quor::String>();
    bool areRowsHeld = false;
    bool isChosenByUser = false;
    bool isScanning = false;
    bool isMerging = false;
    bool isRequestedAgain = false;
};

} // namespace Display
