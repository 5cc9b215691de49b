#include "devices/device_model.h"

#include <algorithm>
#include <set>
#include <tuple>
#include <unordered_map>

#include "devices/device_service.h"
#include "devices/display_error.h"
#include "devices/driver.h"
#include "framework/base/translate.h"
#include "framework/services/desktop_files.h"

namespace Display {

namespace {

/// By model and serial number, of which longer ones are larger.
auto placeOf(const DriverFactory& device) {
    const quor::String& serial = device.serialNumber();
    return std::tuple(device.name(), serial.length(), serial);
}

/// Equal for all links that lead to one display.
std::string displayOf(const DriverFactory& device) {
    const quor::String& serial = device.serialNumber();
    return serial.empty() || serial == quor::String("0") ? device.identity() : serial.toUtf8();
}

class NoDisplayFound final : public DriverFactory {
  public:
    NoDisplayFound() : DriverFactory(nullptr, {}, {}) {}

    quor::String name() const override { return quor::translate("No displays found"); }
    quor::String description() const override {
        return quor::translate("Connect a display, or insert its card.");
    }
    quor::String linkText() const override { return {}; }
    std::unique_ptr<Driver> openDriver(quor::WorkProgress&) const override {
        throw Error(Error::Code::NotOpen);
    }
};

/// Keeps the place of a display that has gone.
class LostDisplay final : public DriverFactory {
  public:
    explicit LostDisplay(DriverFactoryPtr lost) : DriverFactory(nullptr, {}, {}), lost(std::move(lost)) {}

    quor::String name() const override { return lost->name(); }
    quor::String description() const override { return quor::translate("Not connected any more"); }
    quor::String linkText() const override { return {}; }
    std::unique_ptr<Driver> openDriver(quor::WorkProgress&) const override {
        throw Error(Error::Code::NotOpen);
    }

    const DriverFactoryPtr lost;
};

std::string identityIn(const DriverFactoryPtr& row) {
    const auto* const gone = dynamic_cast<const LostDisplay*>(row.get());
    return gone ? gone->lost->identity() : row->identity();
}

DriverFactoryPtr markAsLost(const DriverFactoryPtr& row) {
    return row->isAvailable() ? std::make_shared<LostDisplay>(row) : row;
}

} // namespace

DeviceModelTraits::DeviceModelTraits() {
    Column& column = columns.emplace_back();
    column.textGetter = [](const DriverFactoryPtr& device) { return device->name(); };
    column.secondTextGetter = [](const DriverFactoryPtr&) { return quor::String(); };
    column.textRoleGetters[quor::ValueRole::Description] = [](const DriverFactoryPtr& device) {
        return device->description();
    };
    column.flagsGetter = [](const DriverFactoryPtr& device) {
        return device->isAvailable() ? quor::ModelFlag::OrdinaryCell : 0;
    };
}

DeviceModel::DeviceModel(DeviceService& service, DriverEnumerator& enumerator)
    : service(service), enumerator(enumerator), placeholder(std::make_shared<NoDisplayFound>()) {
    append(placeholder);
    enumerator.changed.connect(this, &DeviceModel::requestDeviceListUpdate);
}

int DeviceModel::rowOf(const DriverFactory& device) const {
    const auto found =
        std::ranges::find_if(rows(), [&device](const auto& row) { return row->isSameDevice(device); });
    return found == rows().end() ? -1 : int(found - rows().begin());
}

bool DeviceModel::hasDevices() const {
    return std::ranges::any_of(rows(), [](const DriverFactoryPtr& row) { return row->isAvailable(); });
}

bool DeviceModel::isOneOfSeveral(const DriverFactory& device) const {
    return std::ranges::any_of(rows(), [&device](const DriverFactoryPtr& other) {
        return other->isAvailable() && other->driverInfo().displayType == device.driverInfo().displayType &&
               other->isFake() == device.isFake() && displayOf(*other) != displayOf(device);
    });
}

/// Of any type, simulated ones beside simulated ones.
bool DeviceModel::hasOthers(const DriverFactory& device) const {
    return std::ranges::any_of(rows(), [&device](const DriverFactoryPtr& other) {
        return other->isAvailable() && other->isFake() == device.isFake() &&
               displayOf(*other) != displayOf(device);
    });
}

void DeviceModel::selectDevice(const DriverFactoryPtr& device) {
    if (!device || !device->isAvailable()) return;
    isChosenByUser = true;
    remember(*wanted, *device);
    setCurrent(device);
}

DeviceModel::Use DeviceModel::lastUse(const quor::String& kind) const {
    const auto use = lastUses.find(kind);
    return use == lastUses.end() ? Use() : use->second;
}

void DeviceModel::noteUse(const quor::String& kind, const DriverFactoryPtr& device) {
    lastUses[kind] = {device, hasOthers(*device)};
}

DriverFactoryPtr DeviceModel::deviceAfter(const Use& last) const {
    DriverFactoryPtr same, first;
    for (const DriverFactoryPtr& device : rows()) {
        if (!device->isAvailable()) continue;
        const bool isSame = last.device && displayOf(*device) == displayOf(*last.device);
        if (isSame && (!same || device->isSameDevice(*last.device))) same = device;
        if (!first || (first->isFake() && !device->isFake())) first = device;
    }
    return same || last.wasOneOfSeveral || !first || hasOthers(*first) ? same : first;
}

void DeviceModel::setWanted(uint16_t displayType, const quor::String& setup) {
    const bool isSameType = std::exchange(wantedType, displayType) == displayType;
    if (*wanted == setup && isSameType) return;
    if (*wanted != setup) wanted = std::make_shared<quor::String>(setup);
    isChosenByUser = false;
    // At once, as the next key may send it. Only before the first scan is there nothing to choose from.
    if (!isScanning || hasDevices()) settleSelection();
    wantedChanged.emit();
}

void DeviceModel::renameWanted(const quor::String& setup) {
    if (setup == *wanted) return;
    const quor::String old = std::exchange(*wanted, setup);
    std::erase_if(chosen, [&setup](const auto& entry) { return entry.first.first == setup; });
    for (const auto& [choice, display] : std::map(chosen))
        if (choice.first == old) chosen[{setup, choice.second}] = display;
}

void DeviceModel::followFiles(const quor::String& from, const quor::String& to) {
    std::erase_if(chosen, [&to](const auto& entry) { return entry.first.first == to; });
    for (const auto& [choice, display] : std::exchange(chosen, {}))
        chosen[{quor::pathAfterMove(choice.first, from, to), choice.second}] = display;
    *wanted = quor::pathAfterMove(*wanted, from, to);
}

void DeviceModel::remember(const quor::String& setup, const DriverFactory& device) {
    // Who has one display at a time chooses none.
    const Choice choice(setup, device.driverInfo().displayType);
    if (chosen.contains(choice) || isOneOfSeveral(device)) chosen[choice] = displayOf(device);
}

void DeviceModel::holdRows(bool areHeld) {
    if (std::exchange(areRowsHeld, areHeld) == areHeld || areHeld) return;
    merge();
    if (!isScanning) settleSelection();
    scanned.emit();
}

void DeviceModel::setCurrent(const DriverFactoryPtr& device) {
    const bool isSame = current && device ? current->isSameDevice(*device) : current == device;
    current = device;
    if (!isSame) currentDeviceChanged.emit(DriverFactoryPtr(current));
}

void DeviceModel::refresh() {
    enumerator.search();
    requestDeviceListUpdate();
}

void DeviceModel::requestDeviceListUpdate() {
    isRequestedAgain = isScanning;
    if (std::exchange(isScanning, true)) return;
    service.worker().post(
        this, [&source = enumerator] { return source.enumerate(); },
        [this](const DriverEnumerator::Result& result) { finishScan(result); },
        [this](const quor::Exception& error) { finishScan({.messages = {error.message()}}); });
    busyChanged.emit(true);
}

void DeviceModel::finishScan(const DriverEnumerator::Result& result) {
    isScanning = false;
    problems.clear();
    for (const quor::String& message : result.messages) problems += (problems.empty() ? "" : "\n") + message;
    found = result.devices.empty() ? std::vector{placeholder} : result.devices;
    merge();
    // What this scan has found may be out of date already.
    if (!isRequestedAgain) settleSelection();
    scanned.emit();
    if (isRequestedAgain) return requestDeviceListUpdate();
    busyChanged.emit(isScanning);
}

void DeviceModel::settleSelection() {
    const int row = current && isChosenByUser ? rowOf(*current) : -1;
    isChosenByUser = row >= 0;
    setCurrent(isChosenByUser ? rows()[row] : preferredDevice());
}

void DeviceModel::merge() {
    isMerging = true;
    std::unordered_map<std::string, DriverFactoryPtr> unlisted;
    for (const DriverFactoryPtr& device : found) unlisted.emplace(device->identity(), device);
    for (int row = rowCount() - 1; row >= 0; --row) {
        // What was found just now knows the present way to the display.
        if (const auto same = unlisted.extract(identityIn(rows()[row]))) {
            rows()[row] = same.mapped();
        } else if (areRowsHeld && rows()[row] != placeholder) {
            rows()[row] = markAsLost(rows()[row]);
        } else {
            removeRow(row);
        }
    }
    const auto byPlace = [](const DriverFactoryPtr& row) { return placeOf(*row); };
    if (!areRowsHeld) std::ranges::stable_sort(rows(), {}, byPlace);
    const int firstMovable = areRowsHeld ? rowCount() : 0;
    for (const DriverFactoryPtr& device : found) {
        if (unlisted.erase(device->identity()) == 0) continue;
        const auto next = std::ranges::upper_bound(rows().begin() + firstMovable, rows().end(),
                                                   placeOf(*device), {}, byPlace);
        insertRow(int(next - rows().begin()), device);
    }
    notifyChanged();
    isMerging = false;
}

int DeviceModel::rankOf(const DriverFactory& device) const {
    const bool isWanted = wantedType != 0 && device.driverInfo().displayType == wantedType;
    return (device.isFake() ? 0 : 2) + (isWanted ? 1 : 0);
}

bool DeviceModel::isUnmistakable(const DriverFactory& device) const {
    const auto last = chosen.find({*wanted, device.driverInfo().displayType});
    return last == chosen.end() ? !isOneOfSeveral(device) : last->second == displayOf(device);
}

DriverFactoryPtr DeviceModel::preferredDevice() const {
    int best = 0;
    std::set<std::pair<uint16_t, std::string>> displays; // of the best rank
    for (const DriverFactoryPtr& device : rows()) {
        const int rank = rankOf(*device);
        if (!device->isAvailable() || rank < best) continue;
        if (rank > std::exchange(best, rank)) displays.clear();
        displays.emplace(device->driverInfo().displayType, displayOf(*device));
    }
    // Nothing tells which of several is meant when none is of the setup's type.
    if (wantedType != 0 && best % 2 == 0 && displays.size() > 1) return nullptr;
    DriverFactoryPtr preferred;
    for (const DriverFactoryPtr& device : rows()) {
        if (!device->isAvailable() || rankOf(*device) != best || !isUnmistakable(*device)) continue;
        if (!preferred || (current && device->isSameDevice(*current))) preferred = device;
    }
    return preferred;
}

} // namespace Display
