#include "sim/tab/simulator_launch.h"

#include "exchange/export/export_setup.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"
#include "sim/host/simulator.h"

using quor::String;
using quor::translate;

SimulatorLaunch::SimulatorLaunch(Setup& setup, String hostExe, SimPlugin plugin, SimulatorOptions options)
    : BackgroundTask(translate("Simulator")),
      hostExe(std::move(hostExe)),
      plugin(std::move(plugin)),
      options(std::move(options)) {
    writeScratchCopy(setup, setupCopy.path);
}

void SimulatorLaunch::run() {
    const ExportReport told{std::bind_front(&SimulatorFirmwareReport::message, &report), &workProgress()};
    quor::writeFileBytes(image.path,
                         exportSetup(setupCopy.path, {.firmware = plugin.knownVersion()}, told).image);
}

void SimulatorLaunch::startIn(Simulator& simulator) const {
    if (state() != State::Completed) {
        String reason = error();
        if (reason.view().ends_with(L'.')) reason.RemoveLast(); // the text below has its own full stop
        throw quor::Exception(
            translate("Cannot export the setup for the simulator: %0. Correct the setup and start the "
                      "simulator again.")
                .arg(reason));
    }
    simulator.setSetupFile(image.path);
    simulator.start(hostExe, plugin.path, options);
}
