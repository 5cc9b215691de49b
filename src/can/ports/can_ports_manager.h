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

/// A physical CAN port of a display has wires, a virtual one has none.
enum class DisplayPortKind { Physical, Virtual };

/// The PC's CAN ports, which users know as "CAN1", "CAN2" and so on. Each port captures the frames of one
/// channel of an adapter. Adapters are called on threads of their own, so that only `shutdown` waits for
/// them. If an adapter fails, its port closes, and the port's status has the error.
///
/// Any thread may call the functions that take no Setup and no ISettings. Ports are counted from 0, and are
/// never removed. Failures, such as a wrong index, are thrown as quor::Exception.
class CanPortsManager {
  public:
    /// Returns the program's manager. The first call loads the program's settings, and must come from the UI
    /// thread.
    static CanPortsManager& instance();

    /// Makes a manager with one port.
    CanPortsManager();
    ~CanPortsManager();
    /// Closes all ports for good, and waits for their threads to end.
    void shutdown();

    size_t portCount() const;
    void ensurePorts(size_t count);
    CanPortSettings portSettings(size_t index) const;
    CanPortStatus status(size_t index) const;

    /// Changes a port's settings. An open port is opened again with them. Tests pass a `port` of their own.
    /// Throws if the timing isn't supported, or if another port has the interface.
    void configure(size_t index, const CanPortSettings& settings, const quor::CanPortPtr& port = {});
    /// Opens a port. Throws if the port is blocked or has no interface.
    void open(size_t index);
    void close(size_t index);
    /// Queues a frame on an open port. Throws if the frame isn't valid.
    quor::CanStatus transmit(size_t index, const quor::CanFrame& frame);

    /// Returns the port's capture; null if its file couldn't be created.
    std::shared_ptr<quor::qcap::File> captureFile(size_t index) const;
    /// Clears the port's capture and its counters.
    void clearCapture(size_t index);
    void setCaptureEnabled(size_t index, bool isEnabled);

    /// True if the port can play a trace: it is open, or takes part in a simulation.
    bool canPlay(size_t index) const;
    /// Makes a port for playing traces. It sends frames to the simulated display and to the bus, and must not
    /// outlive the manager.
    quor::CanPortPtr createPlaybackPort(size_t index);

    /// Connects each physical port of a simulated display to the PC's port of the same index. Without
    /// `kinds`, all ports are physical. Throws and changes no port if a timing is refused.
    void simulationStarted(const std::vector<quor::CanBitTiming>& timings,
                           const std::vector<DisplayPortKind>& kinds = {});
    void simulationStopped();
    /// Takes up to 256 frames for the simulated display out of their queue.
    std::vector<quor::CanFrame> takeSimulatorFrames(size_t index);

    /// Closes and blocks the ports on whose buses the setup has protected CAN, and unblocks the others. Null
    /// unblocks all.
    void applyProtectedBuses(const Setup* setup);

    /// Returns the settings of all ports as properties. Setting a property only stores the value: call
    /// `configure` to apply it.
    quor::SettingsProperties settingsProperties();
    void saveSettings(quor::ISettings& store);
    /// Loads the settings and configures the ports. If a port's settings are refused, it gets no interface,
    /// and its status has the reason.
    void loadSettings(const quor::ISettings& store);

  private:
    CanPortSlot& slot(size_t index) const;
    void addProperties(quor::SettingsProperties& properties, size_t index);

    // Guards the list of ports. Release this lock before calling a port.
    mutable std::mutex slotsLock;
    std::vector<std::unique_ptr<CanPortSlot>> slots;
    bool isShuttingDown = false;
    // Keeps two threads from giving the same interface to two ports. Taken before all other locks.
    std::mutex bindingLock;
};

/// True for each direction in which frames pass between the simulated display and the bus.
struct CanPortForwarding {
    bool tx = true;
    bool rx = true;
};

/// Binds a port to the interface with this identifier or this name, opens the port, and saves the ports'
/// settings. An empty text removes the port's interface. Throws a quor::Exception on failure. Only for the UI
/// thread.
void bindCanPortInterface(uint8_t index, const quor::String& interface, CanPortForwarding forwarding,
                          CanPortsManager& ports = CanPortsManager::instance());
