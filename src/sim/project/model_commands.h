#pragma once

#include <functional>

#include "sim/packages/jwx_model_file_watcher.h"
#include "sim/project/jwx_project_dialog.h"

/// The user's commands for the model of the open setup. `loadModelPackage` and `removeModelPackage` do
/// nothing if the setup's model can't be changed.
class ModelCommands final : public quor::GuardedObject {
  public:
    /// The main window's functions that the commands need.
    struct Host {
        wxWindow* window = nullptr;
        std::function<void()> showModelPage{};
        /// Shows the dialog for programming firmware. If `firmware` is empty, the user has to choose a file.
        std::function<void(std::string_view firmware)> showFirmwareDialog{};
        JwxProjectDialog::SerialChooser chooseSerial{};
    };

    explicit ModelCommands(Host host);

    /// Asks the user for a package, and installs it.
    void loadModelPackage();
    /// Installs a package. If that fails, the user sees why.
    void installModelPackage(const quor::String& path);
    void reloadModelPackage() { watcher.reload(); }
    void removeModelPackage();
    void showModelProject();
    void programModelFirmware();

    /// Returns true if the program may end. If the build tool is still running, tells the user and returns
    /// false.
    bool mayClose();

  private:
    void install(const quor::String& path);
    bool confirm(const quor::String& question) const;

    const Host host;
    JwxModelFileWatcher watcher;
    quor::GuardedPtr<JwxProjectDialog> project;
};
