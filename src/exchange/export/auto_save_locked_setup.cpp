/*
 * Exports setup files as locked setups, one at a time, and moves each result beside its source if
 * an existing file may be replaced. request puts a path into the queue, startNext makes a task of
 * it, endExport decides what becomes of the result, and finishExport releases it and goes on to
 * the next path. `running` owns the current task and marks the service as busy during all of this,
 * including the wait for a busy user and the move of the file.
 */
#include "exchange/export/auto_save_locked_setup.h"

#include <algorithm>

#include <wx/app.h>

#include "exchange/export/build_locked_setup.h"
#include "exchange/setup_saver.h"
#include "framework/base/paths.h"
#include "framework/base/product.h"
#include "framework/base/translate.h"
#include "framework/serial/xml/xml_codec.h"
#include "framework/services/background_task.h"
#include "framework/services/files.h"
#include "framework/services/quick_look.h"
#include "framework/services/run_aside.h"
#include "framework/services/scratch_file.h"
#include "framework/services/timer_service.h"
#include "platform/desktop.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "widgets/dialogs/notification.h"
#include "widgets/dialogs/task_dialog.h"
#include "widgets/graphics/find_icon.h"

using quor::String;
using quor::translate;
using quor::logging::Level;
using qwx::NotificationController;

namespace {

constexpr int autoSaveNoticeTime = 5000;

String asNoticeText(const String& text) {
    // Escaping has to come first, as it would otherwise turn the inserted tags into visible text.
    String html = quor::XmlCodec::escaped(text);
    html.Replace(L"\n", L"<br>");
    return html;
}

void showAutoSaveError(const String& text) {
    NotificationController::showError(asNoticeText(text))->setAutoHide(autoSaveNoticeTime);
}

qwx::TaskDialogDescription overwriteQuestion(const String& fileName) {
    // The preference is read when the question is built, so the wording follows the current
    // setting and not the occasion of the request.
    const String reason =
        autoSaveLockedSetup() == AutoSaveLockedSetup::WhenProgramming
            ? translate(
                  "%0 is configured to automatically save a compiled / locked version\nof the setup when "
                  "programming the display.")
            : translate(
                  "%0 is configured to automatically save a compiled / locked version\nof the setup when "
                  "saving.");
    // Besides the two commands there is a Cancel button, which askToOverwrite treats as a refusal
    // that isn't remembered.
    return {
        .title = quor::product::name,
        .icon = FindThemedPng("question.48x48"),
        .mainInstruction = translate("Overwrite Locked Setup?"),
        .content = String(reason.arg(quor::product::name)) + "\n\n" +
                   translate("This feature can be configured in the application preferences."),
        .commandLinks = {{.id = wxID_YES,
                          .label = translate("Overwrite"),
                          .icon = FindThemedPng("save"),
                          .note = translate("%0 will be overwritten").arg(fileName)},
                         {.id = wxID_NO,
                          .label = translate("Don't Overwrite"),
                          .icon = FindThemedPng("skip"),
                          .note = translate("%0 will not be overwritten").arg(fileName)}},
        .buttons = {{.id = wxID_CANCEL}},
        .checkBoxLabel = translate("Don't ask again this session"),
        .checkBoxToolTip = translate("This can be permanently disabled in the application preferences."),
        .secondCheckBoxLabel = translate("Don't ask again ever"),
        .secondCheckBoxToolTip = translate("This can be re-enabled in the application preferences."),
    };
}

} // namespace

// One export. It leaves its result in a scratch file and never touches the final path; the service
// reads lockedFile and checksum after the task has completed.
class AutoSaveLockedSetupService::Export final : public quor::BackgroundTask {
  public:
    // The naming is read when the task is created, so a change of the preferences during the
    // export has no effect on it.
    Export(const String& setupPath, bool embedsFileName)
        : BackgroundTask(translate("Export Locked Setup")),
          setupPath(setupPath),
          embedsFileName(embedsFileName),
          naming(autoSaveLockedSetupNaming()) {}

    // Needs the checksum for some namings, so the path is final only after build has ended.
    String target() const { return lockedSetupPath(setupPath, checksum, naming); }

    const String setupPath;
    // Set when the export has succeeded.
    std::optional<quor::ScratchFile> lockedFile;
    String checksum;

  private:
    void run() override {
        try {
            build();
        } catch (const quor::OperationAbortedException&) {
            // An abort is passed on unchanged and writes no log, so it doesn't get the text of a
            // failed export.
            throw;
        } catch (const std::exception& error) {
            // The same text goes to the log and into the new exception. The log has to be written
            // here, as the throw skips the call at the end.
            const String reason = translate("Export failed: %0").arg(String(error.what()));
            note(Level::Error, reason);
            writeLog();
            throw quor::Exception(reason);
        }
        writeLog();
    }

    void build() {
        // The export works on a copy, as the user may save again meanwhile.
        const quor::ScratchFile copy("source");
        quor::writeFileBytes(copy.path, quor::readFileBytes(setupPath));
        const ExportReport report{[this](Level level, const String& text) { note(level, text); },
                                  &workProgress()};
        // The embedded name is that of the user's file and not that of the scratch copy.
        LockedSetup locked = buildLockedSetup(
            copy.path, {.fileName = embedsFileName ? std::optional(setupPath) : std::nullopt}, report);
        // The notes come from the copy too, so they belong to the same state of the setup as the
        // export.
        const std::shared_ptr<Setup> source = Setup::openPreview(copy.path);
        locked.setNotes(getNotes(*source));
        locked.save(lockedFile.emplace("locked").path);
        // Read last, when the notes are in and the file is saved.
        checksum = locked.checksum();
    }

    void note(Level level, const String& text) {
        log += std::string(quor::logging::levelWord(level)) + ": " + text.toUtf8() + '\n';
    }

    void writeLog() const {
        try {
            // A log that can't be written doesn't make the export fail; the problem only goes to
            // the program's own log.
            quor::writeFileBytes(setupPath + ".log", log, platform::Links::Replace);
        } catch (const quor::Exception& error) {
            quor::logging::Log::writeError("The log of the locked setup can't be written: ", error.what());
        }
    }

    const bool embedsFileName;
    const AutoSaveLockedSetupNaming naming;
    std::string log;
};

AutoSaveLockedSetupService& AutoSaveLockedSetupService::instance() {
    static AutoSaveLockedSetupService service;
    return service;
}

AutoSaveLockedSetupService::~AutoSaveLockedSetupService() {
    cancelAll();
}

bool AutoSaveLockedSetupService::requestAutoSaveOnSave(const String& setupPath) {
    return request(setupPath, AutoSaveLockedSetup::OnSave);
}

bool AutoSaveLockedSetupService::requestAutoSaveWhenProgramming(const String& setupPath) {
    return request(setupPath, AutoSaveLockedSetup::WhenProgramming);
}

void AutoSaveLockedSetupService::cancelAll() {
    // The queue is emptied first, so that startNext finds no waiting path when the cancelled task
    // has ended. `running` isn't reset here, as that is left to startNext.
    queue.clear();
    if (running) running->cancel();
}

String AutoSaveLockedSetupService::lockedSetupPath(const String& setupPath, const String& checksum,
                                                   AutoSaveLockedSetupNaming naming) {
    // For a setup "race" with the checksum "12ab", the name is "12ab.qvnp" with MD5,
    // "race.12ab.qvnp" with MatchSetupDotMD5, and "race.qvnp" otherwise.
    String stem = quor::fileStem(setupPath);
    if (naming == AutoSaveLockedSetupNaming::MD5) stem = checksum;
    if (naming == AutoSaveLockedSetupNaming::MatchSetupDotMD5) stem += "." + checksum;
    return quor::appendPath(quor::parentPath(setupPath), stem + ".qvnp");
}

bool AutoSaveLockedSetupService::request(const String& path, AutoSaveLockedSetup occasion) {
    // Files with the extension of locked setups are refused, and so is any occasion other than the
    // one chosen in the preferences.
    if (path.empty() || quor::hasExtension(path, "qvnp") || autoSaveLockedSetup() != occasion) return false;
    // A path that waits isn't added twice. The path being exported has already left the queue, so
    // saving it again meanwhile leads to another export.
    if (std::ranges::count(queue, path) == 0) queue.push_back(path);
    if (!running) startNext();
    return true;
}

void AutoSaveLockedSetupService::startNext() {
    // Marks the service as idle. If nothing waits, the next request then starts its export at
    // once.
    running.reset();
    if (queue.empty()) return;
    const auto task = std::make_shared<Export>(queue.front(), autoSaveLockedSetupEmbedFilename());
    queue.pop_front();
    // The reference stays valid because `running` owns the task until startNext is called again,
    // which happens only at the end of finishExport.
    task->finished.connect(this, [this, &done = *task] { endExport(done); });
    running = task;
    task->start();
}

void AutoSaveLockedSetupService::endExport(Export& done) {
    const bool isDone = done.state() == quor::BackgroundTask::State::Completed;
    // Here the user would have to be asked but is busy, so the same check is repeated when the
    // timer fires. `!overwrites()` is true if there is no decision yet, not if the decision is
    // false. As `running` stays set, other exports wait too.
    if (isDone && !overwrites() && isUserBusy() && quor::pathExists(done.target())) {
        quor::TimerService::instance().singleShot()->fired.connect(this, [this, &done] { endExport(done); });
        return;
    }
    if (done.state() == quor::BackgroundTask::State::Failed) showAutoSaveError(done.error());
    const String target = isDone ? done.target() : String();
    // A cancelled or failed export ends here without a file; only the failed one has shown a
    // message.
    if (!isDone || !mayWrite(done, target)) return finishExport(done);
    // Both functions share ownership of the task, so its scratch file exists until the move has
    // ended and finishExport gets a valid reference.
    quor::runAside(
        this,
        [task = running, target] {
            return quor::moveFile(task->lockedFile->path, target, quor::MovedFile::InheritsPermissions);
        },
        [this, task = running, target](bool isMoved) {
            tellSaved(target, isMoved);
            finishExport(*task);
        });
}

void AutoSaveLockedSetupService::finishExport(Export& done) {
    done.lockedFile.reset();
    // startNext resets `running` and may thereby destroy `done`, so the path has to be copied
    // before.
    const String path = done.setupPath;
    startNext();
    finished.emit(path);
}

bool AutoSaveLockedSetupService::mayWrite(const Export& done, const String& target) {
    // The locked version must not replace the setup it was made from; the result is dropped
    // without a message.
    if (target == done.setupPath) return false;
    const quor::QuickLook look = quor::lookQuickly(target);
    if (!look.isAnswered) tellSaved(target, false);
    // Without an answer, the message for a failed move has been shown and the result is false. If
    // the look was answered and found nothing, the path is free. Only an existing file needs the
    // decision below.
    if (!look.finds) return look.isAnswered;
    const std::optional<bool> known = overwrites();
    // The comparison also holds if there is no decision yet, so a read-only file is reported
    // before the user is asked in vain. If existing files are to be kept anyway, it is passed over
    // silently.
    if (known != false && look.findsReadOnlyFile) {
        showAutoSaveError(
            translate("Failed to save locked setup\n\n%0\n\nThe file is read-only.").arg(target));
        return false;
    }
    return known ? *known : askToOverwrite(target);
}

void AutoSaveLockedSetupService::tellSaved(const String& target, bool isMoved) {
    if (!isMoved)
        return showAutoSaveError(
            translate("Failed to save locked setup\n\n%0\n\nFile move failed.").arg(target));
    // The target is captured by value, as the button can be clicked long after this function has
    // returned.
    const auto explore = [target] { platform::revealOnDesktop(quor::toSystemPath(target)); };
    NotificationController::showInfo(asNoticeText(translate("Locked setup saved to %0").arg(target)),
                                     {{translate("Explore"), explore}})
        ->setAutoHide(autoSaveNoticeTime);
}

std::optional<bool> AutoSaveLockedSetupService::overwrites() const {
    const OverwriteAutoSave policy = autoSaveLockedSetupOverwrite();
    // The answer for the session counts only under this policy, and is empty until the user has
    // checked one of the boxes.
    if (policy == OverwriteAutoSave::AlwaysAsk) return overwritesInThisSession;
    return policy == OverwriteAutoSave::AlwaysOverwrite;
}

bool AutoSaveLockedSetupService::askToOverwrite(const String& target) {
    qwx::TaskDialog question(wxTheApp->GetTopWindow(), overwriteQuestion(quor::fileName(target)));
    const int answer = question.ShowModal();
    // Cancel keeps the existing file this once and remembers nothing, even if a box is checked.
    if (answer != wxID_YES && answer != wxID_NO) return false;
    const bool overwrites = answer == wxID_YES;
    // Either box keeps the answer for the session, and the second also changes the preference:
    // "Don't Overwrite" with the second box checked stores Never.
    if (question.isChecked() || question.isSecondChecked()) overwritesInThisSession = overwrites;
    if (question.isSecondChecked())
        setAutoSaveLockedSetupOverwrite(
            quor::appSettings(), overwrites ? OverwriteAutoSave::AlwaysOverwrite : OverwriteAutoSave::Never);
    return overwrites;
}
