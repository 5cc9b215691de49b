#pragma once

#include <memory>
#include <mutex>
#include <vector>

#include "can/ports/can_port_settings.h"
#include "can/ports/can_port_status.h"

class CanPortSlot;
class Setup;

namespace quor {
class ISettings;
class SettingsProperties;
namespace qcap {
class File;
}
} // namespace quor

/// Whether a CAN port of a display has wires.
enum class DisplayPortKind { Physical, Virtual };

/// The PC's CAN ports, which users know as "CAN1", "CAN2" and so on. Each is bound to one adapter's channel
/// at most, has a capture, and has a worker that alone drives the adapter. So no call here waits for one:
/// what goes wrong with it closes the port, and shows in its status.
///
/// Any thread may call all of it that takes no setup and no settings. Ports count from 0, and never go. An
/// index beyond them throws a quor::Exception, as do all other refusals.
class CanPortsManager {
  public:
    /// The first call, which the UI thread makes, loads the program's settings.
    static CanPortsManager& instance();

    /// With one port.
    CanPortsManager();
    ~CanPortsManager();
    /// Closes all ports for good, and waits for their workers.
    void shutdown();

    size_t portCount() const;
    void ensurePorts(size_t count);
    CanPortSettings portSettings(size_t index) const;
    CanPortStatus status(size_t index) const;

    /// An open port opens again with the new settings. Without a port object, the interface makes one.
    /// Refuses a timing that isn't supported, and an interface that another port has.
    void configure(size_t index, const CanPortSettings& settings, const quor::CanPortPtr& port = {});
    /// Refuses a port that is blocked or has no interface.
    void open(size_t index);
    void close(size_t index);
    /// Queues a frame on an open port. Throws for one that isn't valid.
    quor::CanStatus transmit(size_t index, const quor::CanFrame& frame);

    /// Null when the disk has refused one; `clearCapture` tries again.
    std::shared_ptr<quor::qcap::File> captureFile(size_t index) const;
    /// Also the counters.
    void clearCapture(size_t index);
    void setCapturePaused(size_t index, bool isPaused);

    /// Whether played frames have anywhere to go.
    bool canPlay(size_t index) const;
    /// What it transmits reaches the simulated display and the bus. It lives no longer than the manager.
    quor::CanPortPtr createPlaybackPort(size_t index);

    /// Binds each physical port of a simulated display to the PC's port of the same index. Without kinds, all
    /// are physical. When it refuses a timing, no port has changed.
    void simulationStarted(const std::vector<quor::CanBitTiming>& timings,
                           const std::vector<DisplayPortKind>& kinds = {});
    void simulationStopped();
    /// The oldest frames for the simulated display, 256 at most.
    std::vector<quor::CanFrame> takeSimulatorFrames(size_t index);

    /// Closes and blocks the ports on whose buses the setup has protected CAN, and frees the others. Null
    /// frees all.
    void applyProtectedBuses(const Setup* setup);

    /// Of all ports. Setting one only stores it: `configure` makes it work.
    quor::SettingsProperties settingsProperties();
    void saveSettings(quor::ISettings& store);
    /// A port whose stored settings are refused stays without an interface, and its status tells why.
    void loadSettings(const quor::ISettings& store);

  private:
    CanPortSlot& slot(size_t index) const;
    void addProperties(quor::SettingsProperties& properties, size_t index);

    // Never held together with a port's own.
    mutable std::mutex slotsLock;
    std::vector<std::unique_ptr<CanPortSlot>> slots;
    bool isShuttingDown = false;
    // So that two threads can't give one interface to two ports. It is taken before all others.
    std::mutex bindingLock;
};

/// Which directions of a bus the simulated display takes part in.
struct CanPortForwarding {
    bool tx = true;
    bool rx = true;
};

/// Binds a port to the interface of that identifier, or else of that name, opens it and saves the program's
/// settings. An empty text unbinds it. Throws a quor::Exception when there is no such interface, or when the
/// manager refuses. For the UI thread.
void bindCanPortInterface(uint8_t index, const quor::String& interface, CanPortForwarding forwarding,
                          CanPortsManager& ports = CanPortsManager::instance());
