#include "sim/tab/simulator_firmware_report.h"

#include "framework/base/translate.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/label.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/message_colours.h"
#include "widgets/inputs/rich_text_edit.h"
#include "widgets/layout/sizer_chain.h"

using quor::logging::Level;

namespace {

void writeReport(qwx::RichTextEdit& log, const SimulatorFirmwareReport& report) {
    wxTextAttr warning(qwx::warningTextColour());
    warning.SetFontWeight(wxFONTWEIGHT_BOLD);
    std::vector<wxRichTextRange> warnings;
    for (const auto& [level, text] : report.entries) {
        const long start = log.GetLastPosition();
        log.AppendText(level == Level::Warning ? quor::translate("Warning: %0").arg(text).text() : text);
        if (level == Level::Warning) warnings.emplace_back(start, log.GetLastPosition());
        log.AppendText(wxS("\n"));
    }
    // The styles are set at the end. Otherwise text that is appended later would get them, too.
    for (const wxRichTextRange& range : warnings) log.SetStyle(range, warning);
    log.SetInsertionPoint(0);
    log.ShowPosition(0);
}

} // namespace

void SimulatorFirmwareReport::message(Level level, const quor::String& text) {
    quor::logging::Log::write(level, text);
    entries.push_back({level, text});
}

int SimulatorFirmwareReport::warningCount() const {
    return int(std::ranges::count(entries, Level::Warning, &Entry::level));
}

SimulatorFirmwareReportDialog::SimulatorFirmwareReportDialog(wxWindow* parent,
                                                             const SimulatorFirmwareReport& report)
    : Dialog(parent, report.title, wxDEFAULT_DIALOG_STYLE | wxMINIMIZE_BOX | wxRESIZE_BORDER,
             "SimulatorFirmwareReportDialog") {
    setDestroyWhenEnded(true);
    auto* const summary = quor::withHelpId("SimulatorFirmwareReportDialog/summary", new qwx::Label(this));
    summary->Wrap(FromDIP(680));
    auto* const log = quor::withHelpId("SimulatorFirmwareReportDialog/log",
                                       new qwx::RichTextEdit(this, {}, wxRE_MULTILINE | wxRE_READONLY));
    auto* const close =
        quor::withHelpId("SimulatorFirmwareReportDialog/close", qwx::createCancelButton(this));
    close->setIcon(FindThemedPng("close"));
    writeReport(*log, report);

    auto content = qwx::SizerChain::vertical();
    content.add(summary).add(log, 1, wxEXPAND).add(close, 0, wxALIGN_RIGHT);
    setContent(content, FromDIP(wxSize(720, 440)), "SimulatorFirmwareReportDialog/geometry");
}
