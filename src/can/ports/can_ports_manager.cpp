/*
 * Keeps a growing list of port slots and passes each call on to the slot with the given index. The
 * manager itself handles what concerns several ports: no two may share an interface, a simulation
 * starts on all of them or on none that was refused, and their settings are loaded and saved
 * together. `slotsLock` is held just long enough to read or extend the list, while `bindingLock`
 * is held for the whole of a configuration or shutdown. Where both are needed, `bindingLock` is
 * taken first.
 */
#include "can/ports/can_ports_manager.h"

#include "can/ports/can_port_id_model.h"
#include "can/ports/can_port_slot.h"
#include "can/ports/managed_can_playback_port.h"
#include "can/ports/protected_buses.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/models/settings.h"
#include "framework/models/settings_properties.h"
#include "setup/model/setup.h"

using quor::CanBitTiming;
using quor::Exception;
using quor::String;
using quor::translate;

namespace {

constexpr const char* portCountKey = "CanPorts/count";
constexpr uint64_t usualPortCount = 2;
/// The most ports that stored settings can ask for. Each port costs a thread and a file.
constexpr uint64_t mostStoredPorts = 256;

} // namespace

CanPortsManager& CanPortsManager::instance() {
    static CanPortsManager manager;
    static std::once_flag loaded;
    // Loading is kept apart from construction, so that a manager made elsewhere doesn't read the
    // program's settings. If loading throws, the flag stays unset and the next call tries again.
    std::call_once(loaded, [] { manager.loadSettings(quor::appSettings()); });
    return manager;
}

CanPortsManager::CanPortsManager() {
    ensurePorts(1);
}

CanPortsManager::~CanPortsManager() {
    shutdown();
}

void CanPortsManager::shutdown() {
    // Waits for a running `configure` to finish, as it holds the same lock.
    const std::scoped_lock binding(bindingLock);
    {
        const std::scoped_lock locked(slotsLock);
        // From here on `ensurePorts` throws, so the list can't change and the loops below can walk
        // it without `slotsLock`. Holding that lock while joining would block each caller that
        // needs a slot.
        isShuttingDown = true;
    }
    // All ports are asked to stop before the first is waited for, so that they wind down side by
    // side and the wait isn't the sum of their times.
    for (const auto& each : slots) each->requestStop();
    for (const auto& each : slots) each->join();
}

size_t CanPortsManager::portCount() const {
    const std::scoped_lock locked(slotsLock);
    return slots.size();
}

void CanPortsManager::ensurePorts(size_t count) {
    const std::scoped_lock locked(slotsLock);
    // This throws even if there are enough ports already, so no caller goes on as if the manager
    // were still usable.
    if (isShuttingDown)
        throw Exception(
            translate("CAN ports are shutting down. Restart the application before adding ports."));
    while (slots.size() < count) slots.push_back(std::make_unique<CanPortSlot>(slots.size()));
}

// The reference stays valid after the lock is released, because slots are never removed and a
// growing vector moves only the pointers to them.
CanPortSlot& CanPortsManager::slot(size_t index) const {
    const std::scoped_lock locked(slotsLock);
    if (index < slots.size()) return *slots[index];
    throw Exception(
        translate("CAN port index %0 is invalid for %1 retained ports. Select an available CAN port.")
            .arg(index)
            .arg(slots.size()));
}

CanPortSettings CanPortsManager::portSettings(size_t index) const {
    return slot(index).settings();
}

CanPortStatus CanPortsManager::status(size_t index) const {
    return slot(index).status();
}

// The index and the timing are checked first, so a refused call leaves the port as it was.
void CanPortsManager::configure(size_t index, const CanPortSettings& settings, const quor::CanPortPtr& port) {
    CanPortSlot& configured = slot(index);
    if (!isSupportedTiming(settings.timing))
        throw Exception(
            translate("CAN%0 has invalid timing. Use a nominal bitrate of 1..1000000 bit/s, a data "
                      "bitrate of 0 (classic CAN) or nominal..12000000 bit/s, and sample points of "
                      "50..<100 percent.")
                .arg(index + 1));
    // Held from the comparison until the slot has its new settings. Otherwise two threads could
    // both find an interface unused and both take it.
    const std::scoped_lock binding(bindingLock);
    // Ports without an interface don't conflict, so the loop is skipped for them. `portCount` and
    // `portSettings` take `slotsLock` briefly, which is why it can't be held here.
    for (size_t other = 0; other < portCount() && !settings.interface.isNone(); ++other) {
        if (other == index || !portSettings(other).interface.isSameChannel(settings.interface)) continue;
        throw Exception(
            translate("CAN%0 and CAN%1 select the same physical interface '%2'. Select a different "
                      "interface or unbind the other port first.")
                .arg(index + 1)
                .arg(other + 1)
                .arg(settings.interface.name));
    }
    configured.configure(settings, port);
}

void CanPortsManager::open(size_t index) {
    slot(index).open();
}

void CanPortsManager::close(size_t index) {
    slot(index).close();
}

quor::CanStatus CanPortsManager::transmit(size_t index, const quor::CanFrame& frame) {
    // An invalid frame throws here, before it reaches the slot.
    frame.validate();
    return slot(index).transmit(frame);
}

std::shared_ptr<quor::qcap::File> CanPortsManager::captureFile(size_t index) const {
    return slot(index).captureFile();
}

void CanPortsManager::clearCapture(size_t index) {
    slot(index).clearCapture();
}

void CanPortsManager::setCaptureEnabled(size_t index, bool isEnabled) {
    slot(index).setCaptureEnabled(isEnabled);
}

bool CanPortsManager::canPlay(size_t index) const {
    return slot(index).canPlay();
}

quor::CanPortPtr CanPortsManager::createPlaybackPort(size_t index) {
    return new ManagedCanPlaybackPort(slot(index));
}

void CanPortsManager::simulationStarted(const std::vector<CanBitTiming>& timings,
                                        const std::vector<DisplayPortKind>& kinds) {
    // An empty `kinds` is allowed and makes every port physical; otherwise both lists must match,
    // as they are read with the same index.
    if (!kinds.empty() && kinds.size() != timings.size())
        throw Exception(
            translate("CAN simulation has %0 bitrates but %1 port types. Supply one port type for each "
                      "display CAN port.")
                .arg(timings.size())
                .arg(kinds.size()));
    ensurePorts(timings.size());
    // Gives no timing for virtual ports and for ports beyond the display's. With two timings, the
    // kinds Physical and Virtual, and three ports, port 0 gets its timing and ports 1 and 2 get
    // none.
    const auto displayTiming = [&](size_t index) {
        const bool isWired =
            index < timings.size() && (kinds.empty() || kinds[index] == DisplayPortKind::Physical);
        return isWired ? std::optional(timings[index]) : std::nullopt;
    };
    // A separate pass before any port is started: a timing refused for the last port must not
    // leave the first ones already in the simulation.
    for (size_t index = 0; index < timings.size(); ++index)
        if (const auto timing = displayTiming(index)) slot(index).checkDisplayTiming(*timing);
    for (size_t index = 0; index < portCount(); ++index) slot(index).startSimulation(displayTiming(index));
}

void CanPortsManager::simulationStopped() {
    for (size_t index = 0; index < portCount(); ++index) slot(index).stopSimulation();
}

std::vector<quor::CanFrame> CanPortsManager::takeSimulatorFrames(size_t index) {
    return slot(index).takeSimulatorFrames();
}

void CanPortsManager::applyProtectedBuses(const Setup* setup) {
    if (setup) ensurePorts(setup->getDisplayType().nCAN);
    // Without a setup the test ends before the pointer is used, and each port is unblocked.
    for (size_t index = 0; index < portCount(); ++index)
        slot(index).setBlocked(setup && hasProtectedCan(*setup, uint32_t(index)));
}

quor::SettingsProperties CanPortsManager::settingsProperties() {
    quor::SettingsProperties properties;
    for (size_t index = 0; index < portCount(); ++index) addProperties(properties, index);
    return properties;
}

void CanPortsManager::addProperties(quor::SettingsProperties& properties, size_t index) {
    for (const CanPortSettingField& field : canPortSettingFields()) {
        // The functions look up the port at each call, and they keep `this`, so the properties
        // must not outlive the manager.
        properties.add(
            String("CanPorts/%0/%1").arg(index).arg(field.name),
            [this, index, &field] { return field.get(portSettings(index)); },
            [this, index, &field](const quor::Variant& value) {
                // Edits one field within the slot's settings, so setting one property leaves the
                // port's other fields alone.
                slot(index).editSettings([&](CanPortSettings& settings) { field.set(settings, value); });
            });
    }
}

void CanPortsManager::saveSettings(quor::ISettings& store) {
    store.setValue(portCountKey, uint64_t(portCount()));
    settingsProperties().saveAll(store);
}

void CanPortsManager::loadSettings(const quor::ISettings& store) {
    // A missing or unreadable count gives 2 ports. A stored 1000 is cut to 256, and a stored 0
    // leaves the ports that exist.
    const uint64_t count = store.getValue(portCountKey, usualPortCount).tryUInt64().value_or(usualPortCount);
    ensurePorts(std::min(count, mostStoredPorts));
    // If two ports have the same interface, the first one keeps it.
    for (size_t index = 0; index < portCount(); ++index) {
        // Each port has its own try block, so that a refusal for one doesn't keep the next from
        // loading.
        try {
            quor::SettingsProperties properties;
            addProperties(properties, index);
            properties.loadAll(store);
            // Loading only stored the values; this checks and applies them.
            configure(index, portSettings(index));
        } catch (const Exception& refusal) {
            // Only the interface is dropped, and the timing if it isn't supported, while the
            // port's other settings survive. An unsupported timing has to go, or the second
            // `configure` would throw out of this handler.
            CanPortSettings unbound = portSettings(index);
            unbound.interface = {};
            if (!isSupportedTiming(unbound.timing)) unbound.timing = CanPortSettings().timing;
            configure(index, unbound);
            slot(index).reportError(refusal.message());
        }
    }
}

void bindCanPortInterface(uint8_t index, const String& interface, CanPortForwarding forwarding,
                          CanPortsManager& ports) {
    // Starts from the present settings, so that the timing and the capture setting are kept.
    CanPortSettings settings = ports.portSettings(index);
    settings.tx = forwarding.tx;
    settings.rx = forwarding.rx;
    settings.interface = {};
    if (!interface.empty()) {
        quor::CanPortIDModel available;
        available.refresh();
        // An identifier takes precedence. Only if none matches are the names compared, and the
        // first equal name wins.
        settings.interface = available.find(interface.toUtf8());
        for (const quor::CanPortID& each : available.rows())
            if (settings.interface.isNone() && each.name == interface) settings.interface = each;
        // Thrown before `configure`, so an unknown interface leaves the port's old binding in
        // place.
        if (settings.interface.isNone())
            throw Exception(
                translate("CAN%0 interface '%1' was not found. Connect the interface and check its name "
                          "or identifier in CAN Ports.")
                    .arg(index + 1)
                    .arg(interface));
    }
    ports.configure(index, settings);
    // Saving comes last, so the stored settings aren't touched if the port refuses the settings or
    // doesn't open.
    if (!interface.empty()) ports.open(index);
    ports.saveSettings(quor::appSettings());
}
