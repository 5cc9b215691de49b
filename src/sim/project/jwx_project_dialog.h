#pragma once

#include <array>
#include <functional>
#include <memory>

#include <wx/timer.h>

#include "framework/services/process.h"
#include "setup/panels/setup_watcher.h"
#include "sim/packages/model_notice.h"
#include "sim/project/jwx_command.h"
#include "sim/project/tool_output.h"
#include "widgets/frames/dialog.h"

class Setup;
class ToolOutputView;
namespace qwx {
class CheckBox;
class DirBrowseEdit;
class FileBrowseEdit;
class ImageWidget;
class Label;
class TextEdit;
} // namespace qwx

/// Runs the build tool on a model's project, shows its output, and offers the package that it has built. The
/// dialog isn't modal. It can't be closed while a command runs.
class JwxProjectDialog final : public qwx::Dialog {
  public:
    /// Lets the user choose an attached display, and returns its serial number. Empty if the user cancels.
    using SerialChooser = std::function<std::optional<quor::String>(wxWindow* parent)>;

    /// `setup` may be null, and `chooseSerial` may be empty.
    JwxProjectDialog(wxWindow* parent, const std::shared_ptr<Setup>& setup, SerialChooser chooseSerial = {});
    ~JwxProjectDialog() override;

    void setSetup(const std::shared_ptr<Setup>& newSetup);
    bool isBusy() const { return process.isRunning(); }
    void cancel() override;

    /// Emitted when the user wants to load the package with this path into the setup.
    const quor::Signal<const quor::String&> loadModelRequested;

  private:
    enum class Status { Information, Running, Success, Warning, Error };

    qwx::SizerChain createProjectForm();
    qwx::SizerChain createActions();
    qwx::SizerChain createPipeline();
    qwx::SizerChain createOutput();
    void growOutput();
    qwx::Button* createButton(const char* key, const char* icon, std::function<void()> command);
    void updateControls();
    void showStatus(Status kind, const quor::String& text);
    void colourStatus();

    JwxProjectSettings currentSettings() const;
    bool isProjectLoaded() const;
    void showSettings(const JwxProjectSettings& settings);
    void loadProject();
    void loadLocationOfSetup();
    void storeLocation();
    void savePreferences();
    void openProjectFolder();

    void run(JwxWorkflow workflow);
    void start(JwxWorkflow workflow);
    bool mayRun(const JwxCommand& command);
    void showOutput(const std::vector<ToolOutput::Line>& lines);
    void onFinished(int exitCode, quor::ProcessStatus how);
    void notifyBuiltModel();
    void copyOutput();
    void openOutput();

    const SerialChooser chooseSerial;
    std::shared_ptr<Setup> setup;
    SetupWatcher watcher;
    quor::String loadedFolder; // empty while no project is loaded
    JwxPipeline pipeline;
    JwxCommand lastCommand;
    bool hasSetupChangedInRun = false;
    bool isFilling = false;
    Status status = Status::Information;
    ToolOutput lines;
    wxTimer outputTimer;
    ModelNotice notice{"jwx-project-model-built"};

    qwx::DirBrowseEdit* project = nullptr;
    qwx::CheckBox *remembers = nullptr, *checksType = nullptr;
    std::array<qwx::FileBrowseEdit*, std::size(jwxTools)> tools{};
    qwx::TextEdit *preset = nullptr, *serial = nullptr;
    std::vector<std::pair<JwxWorkflow, qwx::CheckBox*>> steps;
    std::vector<qwx::Button*> projectButtons, outputButtons;
    qwx::Button *openProject = nullptr, *build = nullptr, *selectDisplay = nullptr, *close = nullptr;
    ToolOutputView* output = nullptr;
    qwx::ImageWidget* statusIcon = nullptr;
    qwx::Label* statusText = nullptr;

    quor::Process process; // the last member, so that its program ends before the others are destroyed
};
