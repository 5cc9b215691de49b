/*
 * Keeps the list of attached displays up to date and derives the open setup's display from it. A
 * request posts enumerate() to the service's worker; finishScan() then merges the result into the
 * rows, and settleSelection() works out `current` from the user's choice or, without one, from
 * onlyDevice(). Requests during a scan are gathered into a single further scan. Signals are
 * emitted after the state they report has been stored, so listeners can query the model.
 */
#include "devices/device_model.h"

#include <algorithm>
#include <functional>
#include <vector>

#include "devices/device_service.h"
#include "devices/display_error.h"
#include "devices/driver.h"
#include "framework/base/translate.h"

namespace Display {

namespace {

// The row shown while nothing is attached. There is nothing to open, so openDriver() throws.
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

bool isReal(const DriverFactoryPtr& device) {
    return !device->isFake();
}

} // namespace

DeviceModelTraits::DeviceModelTraits() {
    Column& column = columns.emplace_back();
    column.textGetter = [](const DriverFactoryPtr& device) { return device->name(); };
    column.secondTextGetter = [](const DriverFactoryPtr&) { return quor::String(); };
    column.textRoleGetters[quor::ValueRole::Description] = [](const DriverFactoryPtr& device) {
        return device->description();
    };
    // Unavailable rows get no flags, so the grid doesn't treat them as ordinary cells.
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

// Simulated displays are compared only with simulated ones, and real ones with real ones. A second
// entry for the same display doesn't count.
bool DeviceModel::isOneOfSeveral(const DriverFactory& device) const {
    return std::ranges::any_of(rows(), [&device](const DriverFactoryPtr& other) {
        return other->isAvailable() && other->driverInfo().displayType == device.driverInfo().displayType &&
               other->isFake() == device.isFake() && !other->isSameDisplay(device);
    });
}

void DeviceModel::selectDevice(const DriverFactoryPtr& device) {
    const auto isOther = [&device](const DriverFactoryPtr& row) {
        return row->isAvailable() && !row->isSameDisplay(*device);
    };
    // Sending to the only display isn't a choice, but replaces an earlier one.
    if (!device || chosen || std::ranges::any_of(rows(), isOther)) chosen = device;
    settleSelection();
}

void DeviceModel::setWanted(uint16_t displayType) {
    wantedType = displayType;
    chosen = nullptr;
    settleSelection();
    wantedChanged.emit();
}

void DeviceModel::setCurrent(const DriverFactoryPtr& device) {
    const bool isSame = current && device ? current->isSameDevice(*device) : current == device;
    // Stored even if the device is the same, as its new entry may have another address. Only a
    // different device is announced.
    current = device;
    // Passes a copy, so the argument stays the same if a listener changes `current`.
    if (!isSame) currentDeviceChanged.emit(DriverFactoryPtr(current));
}

void DeviceModel::refresh() {
    enumerator.search();
    requestDeviceListUpdate();
}

void DeviceModel::requestDeviceListUpdate() {
    // True only if a scan is already running. Three requests during one scan thus lead to one more
    // scan, not three.
    isRequestedAgain = isScanning;
    if (std::exchange(isScanning, true)) return;
    // The first function runs on the worker and therefore captures the enumerator, not the model,
    // which belongs to the UI thread. An exception becomes a result without devices, so
    // `isScanning` is reset after a failure too.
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
    merge(result.devices.empty() ? std::vector{placeholder} : result.devices);
    // If another scan was requested, this result may already be out of date.
    if (!isRequestedAgain) settleSelection();
    scanned.emit();
    if (isRequestedAgain) return requestDeviceListUpdate();
    // A listener of `scanned` may have started a new scan, so this reports the present state
    // instead of a fixed false.
    busyChanged.emit(isScanning);
}

// If the chosen display is off, the result is null and not another display, so that a setup isn't
// sent to one that the user didn't choose.
void DeviceModel::settleSelection() {
    setCurrent(chosen ? findAttached(chosen) : onlyDevice());
}

// Keeps the order of the rows that remain and appends new ones: rows A, B and a scan that found C,
// B become B, C.
void DeviceModel::merge(std::vector<DriverFactoryPtr> found) {
    std::ranges::stable_partition(found, isReal);
    isMerging = true;
    // Runs backwards, so that removing a row doesn't shift those still to be visited.
    for (int row = rowCount() - 1; row >= 0; --row) {
        const auto same =
            std::ranges::find_if(found, [&](const auto& each) { return each->isSameDevice(*rows()[row]); });
        // The new entry replaces the old one, as the display's address may have changed.
        if (same == found.end()) {
            removeRow(row);
        } else {
            rows()[row] = *same;
        }
    }
    // rowOf() also sees the rows just appended, so a device that was found twice is listed once.
    for (const DriverFactoryPtr& device : found)
        if (rowOf(*device) < 0) append(device);
    notifyChanged();
    isMerging = false;
}

// Prefers the very same device, then takes another entry of the same display, such as one with
// another link.
DriverFactoryPtr DeviceModel::findAttached(const DriverFactoryPtr& device) const {
    if (!device) return nullptr;
    if (const int row = rowOf(*device); row >= 0) return rows()[row];
    const auto found =
        std::ranges::find_if(rows(), [&device](const auto& row) { return row->isSameDisplay(*device); });
    return found == rows().end() ? nullptr : *found;
}

DriverFactoryPtr DeviceModel::onlyDevice() const {
    std::vector<DriverFactoryPtr> candidates(rows().begin(), rows().end());
    std::erase_if(candidates, [](const DriverFactoryPtr& each) { return !each->isAvailable(); });
    // Narrows the candidates only if at least one of them qualifies, so a preference never empties
    // the list.
    const auto prefer = [&candidates](auto isBetter) {
        if (std::ranges::any_of(candidates, isBetter)) std::erase_if(candidates, std::not_fn(isBetter));
    };
    prefer(isReal);
    // With types 5 and 7 attached and 7 wanted, only 7 remains. With 9 wanted, both remain and the
    // result is null. A single display is returned even if its type differs.
    prefer([this](const DriverFactoryPtr& each) { return each->driverInfo().displayType == wantedType; });
    const auto isFirst = [&candidates](const DriverFactoryPtr& each) {
        return each->isSameDisplay(*candidates.front());
    };
    // Several entries may remain if they all belong to one display. The test for an empty list
    // also protects the calls of front().
    if (candidates.empty() || !std::ranges::all_of(candidates, isFirst)) return nullptr;
    // Takes a network link only if there is no other one, as anybody can answer on a network.
    prefer([](const DriverFactoryPtr& each) { return !each->isOnNetwork(); });
    return candidates.front();
}

} // namespace Display
