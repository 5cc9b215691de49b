#pragma once

#include "framework/services/background_task.h"
#include "framework/services/scratch_file.h"
#include "sim/host/sim_plugin.h"
#include "sim/host/simulator_options.h"
#include "sim/tab/simulator_firmware_report.h"

class Setup;
class Simulator;

/// Exports a setup for a run of the simulator, and keeps what is needed to start it. This object has to
/// outlive the run, as its destructor deletes the exported files.
class SimulatorLaunch final : public quor::BackgroundTask {
  public:
    /// Copies the setup's present state. Throws a quor::Exception if that fails.
    SimulatorLaunch(Setup& setup, quor::String hostExe, SimPlugin plugin, SimulatorOptions options);

    /// Returns the messages about the export. Call it only when the task has finished.
    const SimulatorFirmwareReport& findings() const { return report; }
    /// Starts the simulator's host with the exported setup. Throws a std::exception if the setup couldn't be
    /// exported, or if the host can't be started.
    void startIn(Simulator& simulator) const;

  private:
    void run() override;

    const quor::String hostExe;
    const SimPlugin plugin;
    const SimulatorOptions options;
    const quor::ScratchFile setupCopy{"setup"};
    const quor::ScratchFile image{"image"};
    SimulatorFirmwareReport report; // belongs to the worker thread until the task has finished
};
