#pragma once

#include "framework/services/background_task.h"
#include "framework/services/scratch_file.h"
#include "sim/host/sim_plugin.h"
#include "sim/host/simulator_options.h"
#include "sim/tab/simulator_firmware_report.h"

class Setup;
class Simulator;

/// Exports a setup for a run, and keeps what that is started with. The files go with it, so it outlives the
/// run.
class SimulatorLaunch final : public quor::BackgroundTask {
  public:
    /// Copies the setup as it is now. Throws a quor::Exception when that fails.
    SimulatorLaunch(Setup& setup, quor::String hostExe, SimPlugin plugin, SimulatorOptions options);

    /// What was said of the firmware, once it has finished.
    const SimulatorFirmwareReport& findings() const { return report; }
    /// Throws a std::exception when the setup couldn't be exported, or the host can't be started.
    void startIn(Simulator& simulator) const;

  private:
    void run() override;

    const quor::String hostExe;
    const SimPlugin plugin;
    const SimulatorOptions options;
    const quor::ScratchFile setupCopy{"setup"};
    const quor::ScratchFile image{"image"};
    SimulatorFirmwareReport report; // the worker's, until it has finished
};
