#include "sim/tab/simulator_reports.h"

#include <algorithm>
#include <iterator>

#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "sim/host/sim_plugin.h"
#include "sim/tab/simulator_firmware_report.h"
#include "widgets/dialogs/notification.h"

using quor::translate;

void SimulatorReports::begin(const SimPlugin& plugin) {
    using quor::logging::Level;
    clear();
    report = std::make_shared<SimulatorFirmwareReport>();
    report->title = translate("Simulator Firmware Report - %0").arg(quor::fileName(plugin.path));
    report->message(Level::Info, translate("Simulator firmware: %0").arg(plugin.path));
    if (plugin.knownVersion()) return;
    report->message(Level::Warning,
                    translate("Cannot determine the firmware version of simulator library '%0', so feature "
                              "compatibility cannot be checked. Select a simulator firmware library with a "
                              "version in its filename.")
                        .arg(plugin.path));
}

void SimulatorReports::add(const SimulatorFirmwareReport& findings) {
    std::ranges::copy(findings.entries, std::back_inserter(report->entries));
}

void SimulatorReports::announceWarnings() {
    if (report->warningCount() == 0) return;
    const auto viewReport = [self = quor::GuardedPtr(this), announced = report] {
        if (self && self->report == announced) self->show();
    };
    const auto posted = qwx::NotificationController::showWarning(
        translate(
            "<b>Simulator firmware warnings</b><br/>%0 warning(s). Some setup features may not be supported.")
            .arg(report->warningCount()),
        {{translate("View Report"), viewReport}});
    posted->key = "simulator-firmware-warnings";
    posted->setAutoHide(10000);
    notice = posted;
}

void SimulatorReports::show() {
    if (!report) return;
    if (!dialog || dialog->hasEnded()) dialog = new SimulatorFirmwareReportDialog(&window, *report);
    dialog->Show();
    dialog->Raise();
}

void SimulatorReports::clear() {
    report.reset();
    qwx::closeNotification(std::exchange(notice, {}));
    if (dialog) std::exchange(dialog, nullptr)->cancel();
}
