#pragma once

#include <vector>

#include "framework/base/log.h"
#include "widgets/frames/dialog.h"

/// The messages about the export of a setup for the simulator.
struct SimulatorFirmwareReport {
    struct Entry {
        quor::logging::Level level;
        quor::String text;
    };

    quor::String title = {};
    std::vector<Entry> entries = {};

    /// Adds a message, and also writes it to the log.
    void message(quor::logging::Level level, const quor::String& text);
    int warningCount() const;
};

/// Shows a report. Messages that are added later don't appear. The dialog destroys itself when it is closed.
class SimulatorFirmwareReportDialog final : public qwx::Dialog {
  public:
    SimulatorFirmwareReportDialog(wxWindow* parent, const SimulatorFirmwareReport& report);
};
