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

/// What the last start has said of its firmware: a notice counts the warnings, and a dialog shows all.
class SimulatorReports final : public quor::GuardedObject {
  public:
    /// The dialog stands over the window, which outlives this.
    explicit SimulatorReports(wxWindow& window) : window(window) {}
    ~SimulatorReports() override { clear(); }

    /// For another start, in place of the last one's.
    void begin(const SimPlugin& plugin);
    void add(const SimulatorFirmwareReport& findings);
    void announceWarnings();

    bool hasReport() const { return report != nullptr; }
    /// Does nothing without a report.
    void show();
    void clear();

  private:
    wxWindow& window;
    std::shared_ptr<SimulatorFirmwareReport> report;
    quor::GuardedPtr<qwx::Dialog> dialog;
    std::weak_ptr<qwx::Notification> notice;
};
