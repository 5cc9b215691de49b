#pragma once

#include <chrono>
#include <memory>
#include <optional>

#include "framework/services/directory_watcher.h"
#include "setup/panels/setup_watcher.h"
#include "sim/packages/model_notice.h"

class Setup;
class wxWindow;

/// Offers to reload the model of the open setup when a new build has replaced its package. It follows
/// `CurrentSetup`, and what undo does to it.
class JwxModelFileWatcher final : public quor::GuardedObject {
  public:
    /// Problems are shown over the window.
    explicit JwxModelFileWatcher(wxWindow* window);
    ~JwxModelFileWatcher() override;

    struct FileState {
        uint64_t size = 0;
        std::chrono::nanoseconds written{};
        uint64_t inode = 0;

        bool operator==(const FileState&) const = default;
    };
    /// Nothing for a missing file, and for a path of another system.
    static std::optional<FileState> readState(const quor::String& path);

    /// Shows why a package is refused. Throws a quor::Exception without a setup.
    void reload();
    /// The setup has got its model from the file as it was then.
    void restart(const std::optional<FileState>& installed);

  private:
    void setSetup(const std::shared_ptr<Setup>& newSetup);
    /// Takes the file, as it is now, for what the setup holds.
    void restart();
    quor::String wantedPath() const;
    /// The package's folder. While a clean build has taken that away, the nearest one above it.
    quor::String existingFolder() const;
    void watchFolder();
    void onDirectoryChanged();

    wxWindow* const window;
    std::shared_ptr<Setup> setup;
    SetupWatcher setupWatcher;
    quor::String path; // empty while nothing is watched
    std::optional<FileState> lastState;
    quor::DirectoryWatcher folders;
    quor::SignalConnection folderConnection;
    ModelNotice notice{"jwx-model-file-changed"};
};
