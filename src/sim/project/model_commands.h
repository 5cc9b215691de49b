#pragma once

#include <functional>

#include "sim/packages/jwx_model_file_watcher.h"
#include "sim/project/jwx_project_dialog.h"

/// What the user does with the model of the open setup. Commands that need one that can be changed do
/// nothing without it.
class ModelCommands final : public quor::GuardedObject {
  public:
    /// What the commands need of the main window.
    struct Host {
        wxWindow* window = nullptr;
        std::function<void()> showModelPage{};
        /// The bytes are those of a package, or empty when the user is to choose a file.
        std::function<void(std::string_view firmware)> showFirmwareDialog{};
        JwxProjectDialog::SerialChooser chooseSerial{};
    };

    explicit ModelCommands(Host host);

    /// Asks for the file.
    void loadModelPackage();
    /// Shows whatever keeps it from being installed.
    void installModelPackage(const quor::String& path);
    void reloadModelPackage() { watcher.reload(); }
    void removeModelPackage();
    void showModelProject();
    void programModelFirmware();

    /// Whether the program may end. While a command of the project runs, the user is told why not.
    bool mayClose();

  private:
    void install(const quor::String& path);
    bool confirm(const quor::String& question) const;

    const Host host;
    JwxModelFileWatcher watcher;
    quor::GuardedPtr<JwxProjectDialog> project;
};
