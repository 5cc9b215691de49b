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

/// One run of a setup in a display's firmware. It starts the host, hands it the exported setup, and then
/// feeds it with the channels' simulated values, ten times a second. host_messages.h tells what both say.
///
/// It belongs to the UI thread, and needs the event loop. A slot may stop it, but not destroy it. What goes
/// wrong after the start ends the run, and stands in `alertText`.
class Simulator final : public quor::GuardedObject {
  public:
    /// The PC's ports carry the display's CAN buses, and outlive the simulator.
    Simulator(std::shared_ptr<Setup> setup, CanPortsManager& ports);
    ~Simulator() override;

    const quor::Signal<> sharedMemoryOpened;
    const quor::Signal<> layoutChanged;
    /// A button has changed the value of its channel.
    const quor::Signal<> buttonChannelChanged;
    /// Of the three states below, except by `stop`.
    const quor::Signal<> stateChanged;
    const quor::Signal<> hostExited;

    /// The image that the host gets. Without one, it starts with what it has.
    void setSetupFile(const quor::String& path) { setupFile = path; }
    void setBackgroundColour(quor::ColourRgba colour);

    /// Once. Throws a std::exception when the CAN ports refuse, or the host can't be started.
    void start(const quor::String& hostExe, const quor::String& firmwareDll, const SimulatorOptions& options);
    /// At any time, and any number of times. Waits a moment for the host, which is killed at the latest when
    /// the simulator goes.
    void stop();

    bool hostRunning() const { return isHostRunning; }
    /// The host is connected, or may still connect.
    bool linkActive() const { return isLinkActive; }
    /// The firmware was told to start. That stays so after the run.
    bool simulationRunning() const { return isSimulationRunning; }
    /// 0 unless the host runs.
    int processId() const { return process.id(); }

    /// What the host has complained of last, and how it has ended.
    const quor::String& alertText() const { return alerts; }
    const InputLayout& inputs() const { return layout; }
    /// Null until the host has named it, and after the run.
    SimulatorFrameArea* sharedMemory() const { return frameArea.get(); }

    /// Both pass over a button that there isn't.
    void setButton(size_t index, bool isPressed);
    quor::String buttonName(size_t index) const;
    void sendBeacon(bool isOn);
    /// On for a tenth of a second.
    void pulseBeacon();
    /// Sends what has changed in the channels without waiting for the next tick.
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

/// What the user reads of a host's end; empty for an orderly one.
quor::String describeHostExit(int exitCode, quor::ProcessStatus status);
