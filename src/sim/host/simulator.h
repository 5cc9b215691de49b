#pragma once

#include <wx/timer.h>

#include <memory>

#include "framework/base/colour.h"
#include "framework/base/signal.h"
#include "framework/services/process.h"
#include "framework/services/timer_service.h"
#include "sim/feed/input_layout.h"
#include "sim/feed/simulator_feed.h"
#include "sim/host/frame_area.h"
#include "sim/host/simulator_options.h"

class Setup;

namespace Message {
class Record;
}

/// One run of a setup in a display's firmware. This class starts the host, sends it the exported setup, and
/// then the simulated values of the channels, ten times a second. The messages are described in
/// host_messages.h.
///
/// It belongs to the UI thread, and needs the event loop. A slot may stop the simulator, but must not destroy
/// it. An error after the start ends the run, and is added to `alertText`.
class Simulator final : public quor::GuardedObject {
  public:
    /// `ports` are the PC's ports, which are connected with the display's CAN buses. They must outlive the
    /// simulator.
    Simulator(std::shared_ptr<Setup> setup, CanPortsManager& ports);
    ~Simulator() override;

    const quor::Signal<> sharedMemoryOpened;
    const quor::Signal<> layoutChanged;
    /// Emitted when a button has changed the value of its channel.
    const quor::Signal<> buttonChannelChanged;
    /// Emitted when `hostRunning`, `linkActive` or `simulationRunning` has changed, but not by `stop`.
    const quor::Signal<> stateChanged;
    const quor::Signal<> hostExited;

    /// Sets the file with the exported setup that the host gets. Without a file, the host starts with the
    /// setup that it has.
    void setSetupFile(const quor::String& path) { setupFile = path; }
    void setBackgroundColour(quor::ColourRgba colour);

    /// Starts the host. Call it only once. Throws a std::exception for an impossible CAN bit rate, or if the
    /// host can't be started.
    void start(const quor::String& hostExe, const quor::String& firmwareDll, const SimulatorOptions& options);
    /// Ends the run, and waits a moment for the host to end. May be called at any time.
    void stop();

    bool hostRunning() const { return isHostRunning; }
    /// True if the host is connected, or may still connect.
    bool linkActive() const { return isLinkActive; }
    /// True if the firmware was told to start. It stays true after the run.
    bool simulationRunning() const { return isSimulationRunning; }
    /// Returns the id of the host's process; 0 if it isn't running.
    int processId() const { return process.id(); }

    /// Returns the last alerts of the host, and how it has ended.
    const quor::String& alertText() const { return alerts; }
    const InputLayout& inputs() const { return layout; }
    /// Returns null until the host has named the memory, and after the run.
    SimulatorFrameArea* sharedMemory() const { return frameArea.get(); }

    /// Presses or releases a button. Does nothing if there is no button with this index.
    void setButton(size_t index, bool isPressed);
    quor::String buttonName(size_t index) const;
    void sendBeacon(bool isOn);
    /// Switches the beacon on for a tenth of a second.
    void pulseBeacon();
    /// Sends changed values of channels without waiting for the next tick.
    void service();

  private:
    class HostLink;

    void bindCanPorts();
    void handleMessage(Message::Record& record);
    void showAlert(Message::Record& record);
    void openSharedMemory(const std::string& name);
    void configure(const std::string& json);
    void uploadSetup(const quor::String& hostPath);
    void uploadSetupBlock(const std::shared_ptr<const std::string>& image, size_t offset);
    void startSimulation();
    void sendBackgroundColour();
    void sendButtonState(size_t index);
    void sendAllButtonStates();
    void tick();
    void feedHost();
    void fail(const std::exception& error);
    void takeOutput();
    void onHostStatus(int exitCode, quor::ProcessStatus status);

    const std::shared_ptr<Setup> setup;
    CanPortsManager& ports;
    InputLayout layout;
    SimulatorFeed feed;
    quor::Process process;
    const std::unique_ptr<HostLink> link;
    std::unique_ptr<SimulatorFrameArea> frameArea;
    wxTimer timer;
    quor::RCPtr<quor::TimerSingleShot> beaconPulse;
    quor::String setupFile;
    quor::String alerts;
    std::string output;
    int alertCount = 0;
    uint32_t backgroundColour = 0;
    bool areCanPortsBound = false;
    bool isHostRunning = false;
    bool isLinkActive = false;
    bool isSimulationRunning = false;
};

/// Returns a text that tells the user how a host has ended; empty if nothing was wrong.
quor::String describeHostExit(int exitCode, quor::ProcessStatus status);
