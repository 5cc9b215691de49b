#include "widgets/dialogs/transfer_report.h"

#include <algorithm>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/string_list.h"
#include "framework/base/translate.h"
#include "platform/desktop.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/dialogs/write_file_with_progress.h"
#include "widgets/graphics/find_icon.h"

using quor::String;
using quor::translate;
using quor::logging::Level;

namespace {

struct TransferTexts {
    const char *done, *doneNote;
    const char *failed, *failedNote;
};

const TransferTexts& textsOf(TransferKind kind) {
    static constexpr TransferTexts texts[] = {
        {"Setup exported successfully", "The setup was exported but there were errors or warnings.",
         "Failed to export setup", "Some errors were encountered during export."},
        {"Setup imported successfully", "The setup was imported but there were errors or warnings.",
         "Failed to import setup", "Some errors or incompatibilies were encountered during import."},
    };
    return texts[size_t(kind)];
}

/// Writes the log. Returns the reason if that fails, and an empty text otherwise.
String writeTransferLog(wxWindow* window, const TransferLog& messages, const String& path) {
    std::string text;
    for (const auto& [level, message] : messages)
        text +=
            String(quor::logging::levelWord(level)).Upper().utf8_string() + ": " + message.toUtf8() + '\n';
    try {
        return writeFileWithProgress(window, path, text, platform::Links::Replace)
                   ? String()
                   : String(translate("Aborted"));
    } catch (const quor::Exception& error) {
        return error.message();
    }
}

/// Returns the most important messages, the worst first. Without a log, there are more of them.
String mainReasons(TransferLog messages, bool hasLog) {
    constexpr size_t leastShown = 5, longText = 1000;
    std::ranges::stable_sort(messages, {}, &TransferMessage::level);
    quor::StringList lines;
    size_t count = 0, length = 0;
    for (const auto& [level, text] : messages) {
        if (count > 0 && level > Level::Warning) break;
        ++count;
        length += text.length();
        if (count <= leastShown || (!hasLog && length < longText)) lines.push_back(text);
    }
    if (count > lines.size()) lines.push_back(translate("... and %0 more").arg(count - lines.size()));
    return quor::join(lines, "\n");
}

} // namespace

void reportTransferResult(wxWindow* parent, const TransferLog& messages, TransferKind kind, bool hasFailed,
                          const String& path) {
    if (messages.empty() && !hasFailed) return;
    const String logPath = path + ".log";
    const String logFailure = path.empty() ? String() : writeTransferLog(parent, messages, logPath);
    if (!hasFailed &&
        std::ranges::none_of(messages, [](const auto& told) { return told.level <= Level::Warning; }))
        return;

    const TransferTexts& texts = textsOf(kind);
    qwx::TaskDialogDescription outcome{
        .icon = FindThemedPng(hasFailed ? "error.48x48" : "tick.48x48"),
        .mainInstruction = translate(hasFailed ? texts.failed : texts.done),
        .content = translate(hasFailed ? texts.failedNote : texts.doneNote),
        .contentWrapWidth = 600,
        .buttons = {{.id = wxID_CANCEL, .label = translate("Close"), .flags = qwx::DialogButton::Default}}};
    outcome.title = outcome.mainInstruction;
    if (const String reasons = mainReasons(messages, !path.empty()); !reasons.empty())
        outcome.content += "\n\n" + reasons;
    if (!logFailure.empty())
        outcome.content += String("\n\n") + translate("The log could not be written: %0").arg(logFailure);
    else if (!path.empty())
        outcome.commandLinks = {{.id = wxID_OPEN,
                                 .label = translate("Open Log"),
                                 .icon = FindThemedPng("folder-open"),
                                 .note = translate("Open the log file in the default text editor.")}};
    if (qwx::TaskDialog(parent, outcome).ShowModal() == wxID_OPEN)
        platform::openOnDesktop(quor::toSystemPath(logPath));
}
