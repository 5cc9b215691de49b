/*
 * Exports an open setup in the background and then lets the user save the result.
 * ExportSetupDialog::start asks for the options of a locked setup, and creates a task that first
 * copies the setup, then exports the copy into a scratch file. When the task has finished,
 * onFinished enables the save button, and accept asks for a path and writes the scratch file
 * there. The scratch file belongs to the task, which the dialog keeps, so the same export can be
 * saved several times.
 */
#include "exchange/export/export_setup_dialog.h"

#include <wx/utils.h>

#include "exchange/browse_setup_dialog.h"
#include "exchange/export/build_locked_setup.h"
#include "exchange/export/raw_setup.h"
#include "exchange/locked/locked_setup_options_dialog.h"
#include "exchange/setup_saver.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/background_task.h"
#include "framework/services/files.h"
#include "framework/services/scratch_file.h"
#include "setup/displaytypes/display_type_table.h"
#include "setup/model/setup.h"
#include "setup/model/setup_file.h"
#include "setup/model/setup_pages.h"
#include "widgets/buttons/button.h"
#include "widgets/dialogs/file_dialog.h"
#include "widgets/dialogs/last_folder.h"
#include "widgets/dialogs/task_progress_page.h"
#include "widgets/dialogs/write_file_with_progress.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::String;
using quor::translate;

namespace {

struct ExportKindTexts {
    const char* title;
    const char* saveTitle;
    const char* extension; ///< null if it depends on the display
};

const ExportKindTexts& textsOf(ExportSetupDialog::Kind kind) {
    // Indexed by the value of the kind, so the entries must have the same order as the
    // enumeration.
    static constexpr ExportKindTexts texts[] = {
        {"Export Setup Binary", "Saved Setup Binary", "bin"},
        {"Export Raw Setup", "Save Raw Setup", "rawsetup"},
        {"Export Logger Setup", "Save Logger Setup", "stu"},
        {"Export Locked Setup", "Save Locked Setup", nullptr},
    };
    return texts[size_t(kind)];
}

} // namespace

class ExportSetupDialog::Task final : public quor::BackgroundTask {
  public:
    Task(const Setup& setup, Kind kind, LockedSetupOptions options)
        : BackgroundTask(translate("Preparation")), kind(kind), options(std::move(options)) {
        // Done in the constructor, and so in the thread that creates the task. Later changes to
        // the open setup don't reach the export.
        writeScratchCopy(setup, source->path);
    }

    const quor::ScratchFile output{"export"};

  private:
    void run() override {
        // The copy isn't protected, so it is deleted as soon as the export ends.
        const auto copy = std::move(source);
        const ExportReport report = ExportReport::of(*this);
        if (kind == Kind::LockedSetup) return buildLockedSetup(copy->path, options, report).save(output.path);

        const ExportedSetup exported =
            exportSetup(copy->path, {.withLoggerSetup = kind == Kind::LoggerSetup}, report);
        if (kind == Kind::RawSetup) return saveRawSetup(exported, output.path);
        const std::string& bytes = kind == Kind::LoggerSetup ? exported.loggerSetup : exported.image;
        // This is also how a logger export ends for a display without logging, since its logger
        // setup stays empty.
        if (bytes.empty()) throw quor::Exception(translate("Failed to read exported setup binary"));
        quor::writeFileBytes(output.path, bytes);
    }

    String describeFailure(const String& reason) const override {
        return translate("Export failed: %0").arg(reason);
    }

    const Kind kind;
    const LockedSetupOptions options;
    std::unique_ptr<quor::ScratchFile> source = std::make_unique<quor::ScratchFile>("raw");
};

ExportSetupDialog* ExportSetupDialog::start(wxWindow* parent, const Setup& setup, Kind kind) {
    // Keeps the setup alive while the question below is open, as its event loop could let go of
    // the setup elsewhere.
    const std::shared_ptr<const Setup> kept = setup.shared_from_this();
    LockedSetupOptions options;
    if (kind == Kind::LockedSetup) {
        LockedSetupOptionsDialog question(parent, setup.getDisplayType(), proposedSetupPath(setup));
        if (question.ShowModal() != wxID_OK) return nullptr;
        options = question.options();
    }
    const wxBusyCursor busy;
    const auto task = std::make_shared<Task>(setup, kind, std::move(options));
    // The dialog must exist before the task starts: its constructor connects to the finished
    // signal, which could otherwise be missed.
    auto* const dialog = new ExportSetupDialog(parent, setup, kind, task);
    task->start();
    dialog->Show();
    return dialog;
}

ExportSetupDialog::ExportSetupDialog(wxWindow* parent, const Setup& setup, Kind kind,
                                     std::shared_ptr<Task> started)
    : Dialog(parent, translate(textsOf(kind).title), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER),
      page(new TaskProgressPage(this)),
      saveButton(qwx::createOkButton(this, translate("&Save As..."))),
      kind(kind),
      task(std::move(started)),
      setupPath(proposedSetupPath(setup)),
      displayType(setup.getDisplayType().id),
      notes(getNotes(setup)),
      closeButton(qwx::createCancelButton(this)) {
    setDestroyWhenEnded(true);
    saveButton->Disable();
    page->attachTask(task);
    task->finished.connect(this, &ExportSetupDialog::onFinished);

    auto buttons = qwx::SizerChain::horizontal();
    buttons.addSpacer(0, 1).add(saveButton).add(closeButton);
    auto content = qwx::SizerChain::vertical();
    content.add(page, 1, wxEXPAND).add(buttons, 0, wxEXPAND);
    setContent(content, {640, 420}, "ExportSetupDialog/geometry");
}

ExportSetupDialog::~ExportSetupDialog() {
    // An export that is still running ends with an exception when it next checks for cancellation.
    task->cancel();
}

void ExportSetupDialog::onFinished() {
    const bool hasSucceeded = task->state() == quor::BackgroundTask::State::Completed;
    closeButton->SetLabel(translate("&Close"));
    if (hasSucceeded)
        page->addMessage(quor::logging::Level::Info, translate("Choose where to save the file."));
    // After a failure there is nothing to save, so only closing is left and gets the focus.
    saveButton->Enable(hasSucceeded);
    (hasSucceeded ? saveButton : closeButton)->SetFocus();
    Layout();
}

void ExportSetupDialog::accept() {
    if (task->state() != quor::BackgroundTask::State::Completed) return;
    // The file dialog runs its own event loop, in which this dialog can be destroyed. No member
    // may be used after it until the guard has been asked.
    const quor::Guard self(this);
    const String path = askForPath();
    if (self.isAlive() && !path.empty()) runGuarded(this, [&] { saveTo(path); });
}

String ExportSetupDialog::askForPath() {
    const ExportKindTexts& texts = textsOf(kind);
    // The ending of a locked setup depends on the display type, so the table has none for it.
    const String ending = texts.extension ? String(texts.extension) : packageExtension(displayType);
    const String folder =
        setupPath.empty() ? quor::getLastFolder("last_setup", "Setups") : quor::parentPath(setupPath);
    String stem = setupPath.empty() ? String("Untitled") : quor::fileName(setupPath);
    // Removes only the ending of the setup's own type. If that is "abc", then "Race.abc" becomes
    // "Race.rawsetup" for a raw setup, while "Race.v2" keeps its dot and becomes
    // "Race.v2.rawsetup".
    if (const String own = "." + setupExtension(displayType); stem.EndsWith(own))
        stem.RemoveLast(own.length());
    const String name = stem + "." + ending;
    // Locked setups have their own dialog, as the user can also edit the notes there. The notes
    // are kept only if it is confirmed, and are proposed again at the next save.
    if (kind == Kind::LockedSetup) {
        BrowseSetupDialog browser(this, translate(texts.saveTitle), BrowseSetupMode::SaveLockedSetup,
                                  quor::appendPath(folder, name), displayType);
        browser.setNotes(notes);
        if (browser.ShowModal() != wxID_OK) return {};
        notes = browser.notes();
        return browser.selectedPath();
    }
    qwx::FileDialogOptions file{.path = name,
                                .message = translate(texts.saveTitle),
                                .directory = folder,
                                .defaultExtension = ending,
                                .wildcard = "*." + ending,
                                .style = wxFD_SAVE | wxFD_OVERWRITE_PROMPT};
    return file.show(this) ? file.path : String();
}

void ExportSetupDialog::saveTo(const String& path) {
    // The notes are known only after the export, so they are added to the finished scratch file.
    // Each further save replaces them with the latest ones.
    if (kind == Kind::LockedSetup) {
        Velmora5::Session file;
        openSetupFile(file, task->output.path);
        LockedSetup locked(std::move(file));
        locked.setNotes(notes);
        locked.save(task->output.path);
    }
    const quor::Guard self(this);
    // If writing fails or is cancelled, the scratch file remains and the user can try again. The
    // guard is asked too, since the dialog may be gone when the progress window closes.
    if (!writeFileWithProgress(this, path, quor::readFileBytes(task->output.path)) || !self.isAlive()) return;
    quor::logging::Log::writeInfo("Setup exported to: ", path.toUtf8());
    page->appendSuccess(translate("Exported to %0").arg(path));
    closeButton->SetFocus();
}
