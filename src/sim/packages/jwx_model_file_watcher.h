#pragma once

#include <chrono>
#include <memory>
#include <optional>

#include "framework/services/directory_watcher.h"
#include "setup/panels/setup_watcher.h"
#include "sim/packages/model_notice.h"

class Setup;
class wxWindow;

/// Offers to reload the model of the open setup when a new build has replaced its package.
class JwxModelFileWatcher final : public quor::GuardedObject {
  public:
    /// Errors are shown over the window.
    explicit JwxModelFileWatcher(wxWindow* window);
    ~JwxModelFileWatcher() override;

    struct FileState {
        uint64_t size = 0;
        std::chrono::nanoseconds written{};
        uint64_t inode = 0;

        bool operator==(const FileState&) const = default;
    };
    /// Returns the state of a file; empty if the file doesn't exist on this computer.
    static std::optional<FileState> readState(const quor::String& path);

    /// Installs the model from its package again. If the package is refused, the user sees why. Throws a
    /// quor::Exception if there is no setup.
    void reload();
    /// Watches the package from which a model was just installed. `installed` is the file's state when it was
    /// read.
    void restart(const std::optional<FileState>& installed);

  private:
    void setSetup(const std::shared_ptr<Setup>& newSetup);
    /// Begins to watch the package of the setup's model, and assumes that the model is up to date.
    void restart();
    quor::String wantedPath() const;
    /// Returns the package's folder, or the nearest folder above it that exists.
    quor::String existingFolder() const;
    void watchFolder();
    void onDirectoryChanged();

    wxWindow* const window;
    std::shared_ptr<Setup> setup;
    SetupWatcher setupWatcher;
    quor::String path; // empty if there is no package to watch
    std::optional<FileState> lastState;
    quor::DirectoryWatcher folders;
    quor::SignalConnection folderConnection;
    ModelNotice notice{"jwx-model-file-changed"};
};
