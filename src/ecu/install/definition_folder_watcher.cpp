/*
 * Keeps the installed ECU definitions in step with the files in a folder. The constructor and each
 * reported change request a scan, which runs on the worker. A scan installs new and modified
 * files, then uninstalls those that it knew and that are gone. Clearing isRunning stops the work
 * between two files, be it through the destructor or an exception. The file records are used only
 * within scans, so they need no lock as long as the worker runs one task at a time.
 */
#include "ecu/install/definition_folder_watcher.h"

#include "ecu/install/ecu_install_handler.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "framework/services/folder_scan.h"

namespace quorcom {

using quor::String;
using quor::translate;
using quor::logging::Log;

namespace {

String exitText(const char* reason) {
    return String("ECU definition installer exited due to exception: %0").arg(reason);
}

} // namespace

DefinitionFolderWatcher::DefinitionFolderWatcher(EcuInstallHandler& handler, String folder)
    : handler(handler), folder(std::move(folder)) {
    // The parameter has been moved from and hides the member, hence this->folder.
    const auto connection = watcher.watch(
        this->folder, this, [this](const String&) { requestScan(); },
        quor::DirectoryWatcher::Depth::FolderAlone);
    if (!connection.isConnected()) handler.log(exitText("Invalid find handle"));
    // Files that are already in the folder cause no event, so the first scan is requested here.
    requestScan();
}

DefinitionFolderWatcher::~DefinitionFolderWatcher() {
    if (isRunning.exchange(false)) Log::writeInfo("Auto install exited normally");
}

void DefinitionFolderWatcher::requestScan() {
    // A scan that hasn't begun yet will see this change too, so one waiting request is enough.
    if (!isRunning || isScanWaiting.exchange(true)) return;
    worker.post([this] {
        // This is cleared before the scan, so that a change during the scan requests another one.
        isScanWaiting = false;
        try {
            scan();
        } catch (const std::exception& error) {
            // The stop is final: later requests return at once, and the destructor doesn't report
            // a normal exit.
            isRunning = false;
            handler.log(exitText(error.what()));
        } catch (...) {
            isRunning = false;
            handler.log("ECU definition installer exited due to exception");
        }
    });
}

void DefinitionFolderWatcher::scan() {
    bool isComplete = true;
    const auto files = quor::scanFolder(folder, {.onEntry = [this] { return isRunning.load(); },
                                                 .onError = [&](const String&) { isComplete = false; }});
    // Files missing from an incomplete list would be taken for deleted and uninstalled.
    if (!files || !isComplete) return;
    if (!std::exchange(hasScanned, true)) handler.removeMissingInstallations();
    for (const String& path : *files)
        if (isRunning && quor::isRegularFile(path)) installFile(path);
    uninstallAllBut(*files);
}

void DefinitionFolderWatcher::installFile(const String& path) {
    const uint64_t time = quor::getFileModifiedTime(path);
    const auto [known, isNew] = knownTimes.try_emplace(path, time);
    if (isNew)
        Log::writeInfo("Auto install checking: ", path);
    else if (std::exchange(known->second, time) != time)
        handler.log(translate("ECU definition file modified: %0").arg(path));
    else
        return;
    // A modified file that is installed has to be installed again, so it must not be skipped. Its
    // new time is already stored, and a failed install isn't repeated until the file changes.
    install(path, isNew || !handler.isInstalledFile(path));
}

void DefinitionFolderWatcher::install(const String& path, bool skipsInstalled) {
    skippedFiles.erase(path);
    try {
        const auto result = handler.install({.originalPath = path}, {.skipsInstalled = skipsInstalled});
        if (result && result->skipped) skippedFiles.insert(path);
    } catch (const quor::Exception&) {
        // The error is in the log. The other files can still be installed.
    }
}

void DefinitionFolderWatcher::uninstallAllBut(const quor::StringList& files) {
    const std::set<String> seen(files.begin(), files.end());
    const size_t goneCount = std::erase_if(knownTimes, [&](const auto& known) {
        // After a stop, the remaining files are kept.
        if (!isRunning || seen.contains(known.first)) return false;
        handler.log(translate("Uninstalling deleted ECU definition: %0").arg(known.first));
        handler.uninstall({.originalPath = quor::absolutePath(known.first)});
        return true;
    });
    // The loop below walks a set that was moved out of skippedFiles, because install() erases and
    // inserts there.
    if (goneCount == 0) return;
    // Skipped files may be copies of the deleted ones, and are tried again.
    for (const String& path : std::exchange(skippedFiles, {}))
        if (isRunning && seen.contains(path)) install(path, true);
}

} // namespace quorcom
