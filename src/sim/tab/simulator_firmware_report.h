#pragma once

#include <vector>

#include "framework/base/log.h"
#include "widgets/frames/dialog.h"

/// What was said while a setup was exported for the simulator.
struct SimulatorFirmwareReport {
    struct Entry {
        quor::logging::Level level;
        quor::String text;
    };

    quor::String title = {};
    std::vector<Entry> entries = {};

    /// Goes into the log, too.
    void message(quor::logging::Level level, const quor::String& text);
    int warningCount() const;
};

/// Shows a report as it is now. It destroys itself.
class SimulatorFirmwareReportDialog final : public qwx::Dialog {
  public:
    SimulatorFirmwareReportDialog(wxWindow* parent, const SimulatorFirmwareReport& report);
};
