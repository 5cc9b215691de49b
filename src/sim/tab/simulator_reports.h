#pragma once

#include <memory>

#include "framework/base/guarded_object.h"

class wxWindow;
struct SimPlugin;
struct SimulatorFirmwareReport;

namespace qwx {
class Dialog;
class Notification;
} // namespace qwx

/// Shows the messages from the simulator's last start. A notification tells the number of warnings, and a
/// dialog shows all messages.
class SimulatorReports final : public quor::GuardedObject {
  public:
    /// The dialog is shown over the window, which must outlive this object.
    explicit SimulatorReports(wxWindow& window) : window(window) {}
    ~SimulatorReports() override { clear(); }

    /// Begins the report of a new start, and discards the previous report.
    void begin(const SimPlugin& plugin);
    void add(const SimulatorFirmwareReport& findings);
    void announceWarnings();

    bool hasReport() const { return report != nullptr; }
    /// Shows the dialog. Does nothing if there is no report.
    void show();
    void clear();

  private:
    wxWindow& window;
    std::shared_ptr<SimulatorFirmwareReport> report;
    quor::GuardedPtr<qwx::Dialog> dialog;
    std::weak_ptr<qwx::Notification> notice;
};
