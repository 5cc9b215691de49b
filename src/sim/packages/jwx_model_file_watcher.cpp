/*
 * Keeps the size, modification time and inode of the package behind the open setup's model, and
 * posts a notice with a Reload button once the file on disk differs from them. A new setup, or an
 * edit that changes the package's path, leads to restart(), which records the present state and
 * watches the folder. A folder event runs watchFolder() again, which reconnects and then compares
 * states in onDirectoryChanged(). These steps share `path` and `lastState`, so both must be set
 * before the folder is watched.
 */
#include "sim/packages/jwx_model_file_watcher.h"

#include <cerrno>

#include "framework/base/exception.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/files.h"
#include "framework/services/quick_look.h"
#include "platform/file.h"
#include "setup/model/installed_model.h"
#include "setup/panels/current_setup.h"
#include "sim/packages/model_installer.h"
#include "sim/packages/run_reported.h"
#include "widgets/windows/run_guarded.h"

using quor::Exception;
using quor::translate;

namespace {

[[noreturn]] void throwUnchecked(const quor::String& path, int error) {
    throw Exception(translate("Cannot check JWX Model file '%0' for changes (error %1). Check file "
                              "permissions and that its drive is available, then load the model again.")
                        .arg(path)
                        .arg(error));
}

} // namespace

JwxModelFileWatcher::JwxModelFileWatcher(wxWindow* window) : window(window) {
    CurrentSetup::instance().changed.connect(this, &JwxModelFileWatcher::setSetup);
    // Other edits leave the watch alone, since restart() would drop a pending notice and take the
    // changed file as up to date.
    setupWatcher.changed.connect(this, [this] {
        if (wantedPath() != path) restart();
    });
    setSetup(CurrentSetup::instance().get());
}

JwxModelFileWatcher::~JwxModelFileWatcher() = default;

void JwxModelFileWatcher::setSetup(const std::shared_ptr<Setup>& newSetup) {
    if (newSetup == setup) return;
    // The watcher gets a bare pointer, so it is switched while `setup` still keeps the old setup
    // alive.
    setupWatcher.watch(newSetup.get());
    setup = newSetup;
    restart();
}

// An empty path turns watching off. canChangeModel must return false for null, as the setup is
// dereferenced right after it.
quor::String JwxModelFileWatcher::wantedPath() const {
    return canChangeModel(setup.get()) ? modelPackagePath(*setup) : quor::String();
}

void JwxModelFileWatcher::restart() {
    folderConnection.disconnect();
    notice.reset();
    path = wantedPath();
    lastState.reset();
    runGuarded(window, [this] {
        if (path.StartsWith(L"/") && !quor::lookQuickly(path).isAnswered) throwUnchecked(path, ETIMEDOUT);
        lastState = readState(path);
        // If the setup comes from another computer, the folder may not exist here.
        if (path.StartsWith(L"/") && quor::isDirectory(quor::directoryOf(path))) watchFolder();
    });
}

void JwxModelFileWatcher::restart(const std::optional<FileState>& installed) {
    restart();
    if (!folderConnection.isConnected()) return;
    // restart() has just recorded the file as it is now. With the state from the installation
    // instead, a build that finished in between is noticed: if 100 bytes were installed and the
    // file now has 120, the notice appears at once.
    lastState = installed;
    runGuarded(window, [this] { onDirectoryChanged(); });
}

std::optional<JwxModelFileWatcher::FileState> JwxModelFileWatcher::readState(const quor::String& path) {
    if (!path.StartsWith(L"/")) return std::nullopt;
    const std::filesystem::path file = quor::toSystemPath(path);
    if (const auto status = platform::fileStatus(file))
        return FileState{status->size, status->modified.time_since_epoch(), status->inode};
    // Asks again to tell a missing file from one that can't be checked. The type is tested too,
    // because a missing file may also set the error. A denied folder, for example, throws and
    // isn't taken for a deleted package.
    std::error_code error;
    if (std::filesystem::status(file, error).type() == std::filesystem::file_type::not_found || !error)
        return std::nullopt;
    throwUnchecked(path, error.value());
}

quor::String JwxModelFileWatcher::existingFolder() const {
    quor::String folder = quor::directoryOf(path);
    while (!quor::isDirectory(folder)) folder = quor::parentPath(folder);
    return folder;
}

void JwxModelFileWatcher::watchFolder() {
    folderConnection.disconnect();
    // After each change, the folder is watched again, as a build may have replaced it.
    const auto check = [this](const quor::String&) { runGuarded(window, [this] { watchFolder(); }); };
    // If /b/out is missing, /b is watched; when `out` is created, `check` moves the watch down to
    // it.
    folderConnection =
        folders.watch(existingFolder(), this, check, quor::DirectoryWatcher::Depth::FolderAlone);
    if (!folderConnection.isConnected())
        throw Exception(
            translate("Cannot watch JWX Model file '%0' for changes. Check that its folder is accessible, "
                      "then load the model again. You can still use Reload to read the file manually.")
                .arg(path));
    // Compares only after connecting, so that a change made while the watch was being set up isn't
    // missed.
    onDirectoryChanged();
}

void JwxModelFileWatcher::onDirectoryChanged() {
    const std::optional<FileState> state = readState(path);
    // Other files in the folder cause events too. Storing the new state below makes each change
    // post one notice.
    if (state == lastState) return;
    lastState = state;
    notice.post(translate("JWX Model file '%0' has changed on disk. Reload it to update the model and IPC "
                          "signals in this setup.")
                    .arg(path),
                translate("Reload"), [this] { runGuarded(window, [this] { reload(); }); });
}

void JwxModelFileWatcher::reload() {
    if (!setup)
        throw Exception(
            translate("No setup is open. Open an editable JW6 setup and load a JWX Model before reloading."));
    path = wantedPath();
    // Reads the file's state first, as a build may replace the file meanwhile.
    const std::optional<FileState> state = readState(path);
    const auto reinstall = [&](auto& reporter) { return JwModelPackageLocal::reloadModel(*setup, reporter); };
    // After a refusal, the old state and the notice stay, so the user can try again.
    if (!runReported(window, translate("JWX Model Reload Errors"), reinstall)) return;
    lastState = state;
    notice.reset();
    // A clean build may have created the folder again.
    runGuarded(window, [this] { watchFolder(); });
}
