/*
 * Lets the user pick a JWX project, edit its settings and run the build tool on it. The fields
 * themselves hold the settings: currentSettings() reads them, and showSettings() writes them under
 * isFilling, so that their signals don't start another load. A run passes from run() through
 * start() and mayRun() to the process; a timer shows its output until onFinished() fetches the
 * rest, sets the status and offers a built package. loadedFolder is filled only by a successful
 * load, and updateControls() derives from it, the process and the pipeline what the user may do.
 */
#include "sim/project/jwx_project_dialog.h"

#include <algorithm>

#include <wx/clipbrd.h>
#include <wx/display.h>

#include "framework/base/exception.h"
#include "framework/base/log.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/base/value_scope.h"
#include "framework/services/desktop_files.h"
#include "framework/services/files.h"
#include "framework/services/quick_look.h"
#include "framework/services/temporary_files.h"
#include "setup/model/installed_model.h"
#include "sim/packages/model_changes.h"
#include "sim/packages/run_reported.h"
#include "sim/project/tool_output_view.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/button.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/buttons/label.h"
#include "widgets/dialogs/dir_browse_edit.h"
#include "widgets/dialogs/file_browse_edit.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/message_colours.h"
#include "widgets/graphics/theme.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/text_edit.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/run_guarded.h"

using quor::Exception;
using quor::String;
using quor::translate;
using qwx::SizerChain;

namespace {

template <class Window>
Window* projectControl(const char* key, Window* window) {
    // Returns the window with its own type, so that a control can be created, given its help ID
    // and stored in one expression.
    return quor::withHelpId(std::string("JwxProjectDialog/") + key, window);
}

} // namespace

// ---- The controls

JwxProjectDialog::JwxProjectDialog(wxWindow* parent, const std::shared_ptr<Setup>& setup,
                                   SerialChooser chooseSerial)
    : Dialog(parent, translate("JWX Project Tools"), wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER,
             "JwxProjectDialog"),
      chooseSerial(std::move(chooseSerial)) {
    auto content = SizerChain::vertical();
    content.add(createProjectForm(), 0, wxEXPAND);
    content.add(new qwx::LabelDivider(this, translate("Actions")), 0, wxEXPAND).add(createActions());
    content.add(new qwx::LabelDivider(this, translate("Build")), 0, wxEXPAND)
        .add(createPipeline(), 0, wxEXPAND);
    content.add(createOutput(), 1, wxEXPAND);
    // Joins the project buttons, so that updateControls() enables it only when idle with a loaded
    // project. The layout below relies on it being the last one in the list.
    projectButtons.push_back(createButton("save", "save", [this] { savePreferences(); }));
    close = projectControl("close", qwx::createCancelButton(this, translate("Close")));
    content.add(SizerChain::horizontal().add(projectButtons.back()).addSpacer(0, 1).add(close), 0, wxEXPAND);

    // One call of readOutput() then returns the error output together with the normal output.
    process.setMergeErrorOutput();
    // Output is read with pauses. Otherwise a tool that prints all the time would block the program's
    // windows.
    process.outputReady.connect(this, [this] { outputTimer.StartOnce(50); });
    outputTimer.Bind(wxEVT_TIMER, [this](wxTimerEvent&) { showOutput(lines.add(process.readOutput())); });
    process.finished.connect(this, &JwxProjectDialog::onFinished);
    watcher.changed.connect(this, [this] {
        // The constructor's parameter of the same name hides the member, hence this->. The box
        // follows the location stored in the setup, even if something else changes it.
        remembers->SetValue(this->setup && !getModelProjectFolder(*this->setup).empty());
        updateControls();
    });
    qwx::systemColoursChanged().connect(this, &JwxProjectDialog::colourStatus);

    // Has to follow the creation of the controls, because it fills them. With a null setup it
    // returns at once, as the member is null too, so the first status, the output buttons and the
    // controls are set separately below.
    setSetup(setup);
    if (project->text().empty()) showStatus(Status::Information, translate("Select a project to begin."));
    showOutput({});
    updateControls();
    setContent(content, wxDefaultSize);
    // Needs the size that the finished layout has given the dialog.
    growOutput();
    remember("JwxProjectDialog/geometry");
}

/// Makes the dialog higher if the screen has room, so that more lines of the output are visible.
void JwxProjectDialog::growOutput() {
    // Adds ten text lines, but stays within 90 percent of the first screen's height and never
    // shrinks the dialog. With a height of 600 and characters of 16, a screen of 1000 gives 760,
    // one of 800 gives 720, and one of 600 leaves it at 600.
    const int room = wxDisplay(0U).GetClientArea().height * 9 / 10;
    const wxSize least = GetSize();
    SetSize(least.x, std::clamp(least.y + 10 * GetCharHeight(), least.y, std::max(least.y, room)));
    CentreOnParent();
}

JwxProjectDialog::~JwxProjectDialog() {
    // The edits emit these signals when they are destroyed, and the dialog's members are gone by then.
    project->edit->valueChanged.disconnect(this);
    project->edit->textChanged.disconnect(this);
    for (qwx::FileBrowseEdit* const tool : tools) tool->pathChanged.disconnect(this);
    // A signal that came during destruction would otherwise run onFinished() on controls and
    // members that may be gone.
    process.finished.disconnect(this);
}

qwx::Button* JwxProjectDialog::createButton(const char* key, const char* icon,
                                            std::function<void()> command) {
    auto* const button = projectControl(key, new qwx::Button(this, FindThemedPng(icon)));
    // An exception from a command ends in runGuarded() and doesn't reach the event loop, so
    // commands such as copyOutput() can simply throw.
    button->clicked.connect(this, [this, command = std::move(command)] { runGuarded(this, command); });
    return button;
}

SizerChain JwxProjectDialog::createProjectForm() {
    // The form has two columns, so a label and its control must be added in turn.
    auto form = SizerChain::flex(0, 2);
    form.growColumn(1);
    const auto addLabel = [&](const char* key) {
        auto* const label = new qwx::Label(this);
        quor::AssignHelpId(std::string("JwxProjectDialog/") + key, label);
        form.add(label, 0, wxALIGN_CENTER_VERTICAL);
    };

    addLabel("project");
    project = projectControl("project", new qwx::DirBrowseEdit(this));
    project->message = translate("Select JWX project folder");
    project->edit->textChanged.connect(this, [this] { updateControls(); });
    project->edit->valueChanged.connect(this, [this] {
        // showSettings() writes this field too, and without the first test that could load the
        // project again from within a load. During a run the loaded project stays as it is.
        if (isFilling || isBusy()) return;
        loadProject();
        // While the box is checked, a newly loaded folder goes into the setup at once.
        if (remembers->GetValue()) runGuarded(this, [this] { storeLocation(); });
    });
    openProject = createButton("openProject", "folder-open", [this] { openProjectFolder(); });
    form.add(SizerChain::horizontal().add(project, 1, wxEXPAND).add(openProject, 0, wxEXPAND), 0, wxEXPAND);
    remembers = projectControl("remember", new qwx::CheckBox(this));
    remembers->clicked.connect(this, [this] { runGuarded(this, [this] { storeLocation(); }); });
    // The spacer fills the label's cell, so that the box lands in the column of the controls.
    form.addSpacer(0).add(remembers);

    // The fields and the table of tools share their index here, in currentSettings() and in
    // showSettings(), so both must keep the same order.
    for (size_t index = 0; index < tools.size(); ++index) {
        addLabel(jwxTools[index].key);
        auto* const tool = tools[index] = projectControl(jwxTools[index].key, new qwx::FileBrowseEdit(this));
        tool->options.wildcard = translate("Executables") + "|*";
        tool->options.style = wxFD_OPEN | wxFD_FILE_MUST_EXIST;
        tool->SetMinSize({430, -1});
        // Shows which executable PATH gives while the field is empty. It is looked up once, when
        // the dialog is made.
        tool->setHint(findOnPath(jwxTools[index].fileName));
        tool->pathChanged.connect(this, [this] {
            // Writes a newly chosen path back in its relative form and updates the folder for
            // browsing. showSettings() sets the path itself, so without the test this would call
            // itself again.
            if (!isFilling) showSettings(currentSettings());
        });
        form.add(tool, 0, wxEXPAND);
    }
    addLabel("preset");
    preset = new qwx::TextEdit(this);
    preset->SetName(L"JwxProjectDialog/preset");
    form.add(preset, 0, wxEXPAND);
    return form;
}

SizerChain JwxProjectDialog::createActions() {
    const auto action = [this](const char* key, const char* icon, JwxWorkflow workflow) {
        // Registers the button for updateControls() and also returns it for the layout. These
        // buttons run one fixed workflow and ignore the pipeline's boxes.
        return projectButtons.emplace_back(createButton(key, icon, [this, workflow] { run(workflow); }));
    };
    auto preparing = SizerChain::horizontal();
    preparing.add(action("doctor", "diagnostics", JwxWorkflow::Doctor));
    preparing.add(action("configure", "cog", JwxWorkflow::Configure));
    preparing.add(action("configureFresh", "reset-default", JwxWorkflow::ConfigureFresh));
    preparing.add(action("clean", "delete", JwxWorkflow::Clean));
    auto generating = SizerChain::horizontal();
    generating.add(action("ipc", "code", JwxWorkflow::Ipc));
    generating.add(action("codegen", "cogs", JwxWorkflow::Codegen));
    generating.add(action("stage", "copy", JwxWorkflow::Stage));
    auto rows = SizerChain::vertical();
    rows.add(preparing).add(generating);
    return rows;
}

SizerChain JwxProjectDialog::createPipeline() {
    const auto step = [this](const char* key, JwxWorkflow which) {
        auto* const box = projectControl(key, new qwx::CheckBox(this));
        box->clicked.connect(this, [this, which](bool isOn) {
            // The pipeline is the authority, not the box: updateControls() then sets every box
            // from it, including those that this click has affected indirectly.
            pipeline.set(which, isOn);
            updateControls();
        });
        return steps.emplace_back(which, box).second;
    };
    constexpr int centred = wxALIGN_CENTER_VERTICAL;
    auto rows = SizerChain::vertical();
    rows.add(step("incremental", JwxWorkflow::Build));
    auto chosen = SizerChain::horizontal();
    chosen.add(step("generate", JwxWorkflow::Matlab), 0, centred);
    chosen.add(step("compile", JwxWorkflow::Compile), 0, centred);
    chosen.add(step("embed", JwxWorkflow::Embed), 0, centred);
    chosen.add(step("deploy", JwxWorkflow::Deploy), 0, centred);
    // The workflow is worked out at the click, from the steps chosen by then.
    build = createButton("run", "play", [this] { run(pipeline.workflow()); });
    rows.add(chosen.addSpacer(0, 1).add(build), 0, wxEXPAND);

    auto* const label = new qwx::Label(this);
    quor::AssignHelpId("JwxProjectDialog/serial", label);
    serial = new qwx::TextEdit(this);
    serial->SetName(L"JwxProjectDialog/serial");
    checksType = projectControl("checkType", new qwx::CheckBox(this));
    // Checked by default; start() passes the inverse on, so only unchecking it allows a mismatch.
    checksType->SetValue(true);
    selectDisplay = createButton("selectDisplay", "display", [this] {
        // The chooser may keep the user busy for a while, and this dialog may be destroyed
        // meanwhile. Without a choice, the typed number stays.
        const quor::Guard self(this);
        const std::optional<String> chosenSerial = chooseSerial(this);
        if (self.isAlive() && chosenSerial) serial->setText(*chosenSerial);
    });
    rows.add(SizerChain::horizontal()
                 .add(label, 0, centred)
                 .add(serial, 1, centred)
                 .add(checksType, 0, centred)
                 .add(selectDisplay, 0, centred),
             0, wxEXPAND);
    return rows;
}

SizerChain JwxProjectDialog::createOutput() {
    output = projectControl("output", new ToolOutputView(this));
    // Kept apart from the project buttons because they depend only on whether there is output, so
    // they also work during a run.
    outputButtons = {createButton("copyOutput", "copy", [this] { copyOutput(); }),
                     createButton("openOutput", "pencil", [this] { openOutput(); })};
    statusIcon = new qwx::ImageWidget(this, FindThemedPng("info"));
    statusText = projectControl("status", new qwx::Label(this));
    statusText->setWrapToWidth(true);
    auto rows = SizerChain::vertical();
    rows.add(output, 1, wxEXPAND).add(SizerChain::horizontal().add(outputButtons[0]).add(outputButtons[1]));
    rows.add(SizerChain::horizontal().add(statusIcon).add(statusText, 1), 0, wxEXPAND);
    return rows;
}

void JwxProjectDialog::updateControls() {
    // While showSettings() is writing, the fields are a mixture of old and new values.
    // loadProject() calls this again afterwards.
    if (isFilling) return;
    const bool isIdle = !isBusy(), isLoaded = !loadedFolder.empty();
    project->Enable(isIdle);
    // Any existing folder can be opened, even without a project in it or during a run.
    openProject->Enable(quor::lookQuickly(project->text()).findsFolder);
    // A checked box stays usable without a loaded project, so that a location that no longer works
    // can be removed from the setup.
    remembers->Enable(isIdle && (isLoaded || remembers->GetValue()) && canChangeModel(setup.get()));
    for (qwx::FileBrowseEdit* const tool : tools) tool->Enable(isIdle);
    preset->Enable(isIdle);
    // The path may have been edited since the project was loaded. start() and savePreferences()
    // therefore compare it again through isProjectLoaded().
    for (qwx::Button* const button : projectButtons) button->Enable(isIdle && isLoaded);
    for (const auto& [step, box] : steps) {
        box->SetValue(pipeline.has(step));
        // A step that the pipeline forces can't be changed by hand.
        box->Enable(isIdle && !pipeline.isForced(step));
    }
    build->Enable(isIdle && isLoaded && pipeline.workflow() != JwxWorkflow::None);
    const bool needsSerial = isIdle && isDeploying(pipeline.workflow());
    serial->Enable(needsSerial);
    checksType->Enable(needsSerial);
    // Without a chooser there is nothing to call, so the button stays disabled.
    selectDisplay->Enable(needsSerial && chooseSerial);
    close->Enable(isIdle);
}

void JwxProjectDialog::showStatus(Status kind, const String& text) {
    // The value of Status is the index, so the order must match that of its enumerators.
    constexpr const char* icons[] = {"info", "refresh", "success", "warning", "error"};
    status = kind;
    statusIcon->setIcon(FindThemedPng(icons[int(kind)]));
    // A label takes an ampersand as the mark of a shortcut key, so a path with "R&D" must be
    // passed as "R&&D".
    statusText->SetLabel(wxControl::EscapeMnemonics(text));
    colourStatus();
    // The text wraps, so a new one may need a different height.
    Layout();
}

void JwxProjectDialog::colourStatus() {
    // Reads the stored status because a change of the system's colours calls this without a new
    // message. Information and Running go back to the default colour.
    statusText->SetForegroundColour(status == Status::Error     ? qwx::errorTextColour()
                                    : status == Status::Warning ? qwx::warningTextColour()
                                    : status == Status::Success ? qwx::successTextColour()
                                                                : wxNullColour);
}

void JwxProjectDialog::cancel() {
    // The disabled button alone wouldn't stop a call that comes another way, and the dialog has to
    // stay until the process has ended.
    if (isBusy()) return;
    notice.reset();
    Dialog::cancel();
}

// ---- The project

void JwxProjectDialog::setSetup(const std::shared_ptr<Setup>& newSetup) {
    // Keeps the user's edits in the fields if the same setup is set again.
    if (newSetup == setup) return;
    // A pending offer was meant for the former setup.
    notice.reset();
    watcher.watch(newSetup.get());
    setup = newSetup;
    // The fields still describe the running command, so the new setup's location waits until
    // onFinished() sees this flag.
    if (isBusy())
        hasSetupChangedInRun = true;
    else
        loadLocationOfSetup();
}

JwxProjectSettings JwxProjectDialog::currentSettings() const {
    JwxProjectSettings settings{.projectFolder = project->text(), .preset = preset->text()};
    for (size_t index = 0; index < tools.size(); ++index)
        settings.*jwxTools[index].path = tools[index]->text();
    return settings;
}

bool JwxProjectDialog::isProjectLoaded() const {
    // The text differs from the loaded folder while a new path is being typed; the other fields
    // then still belong to the old project.
    return !loadedFolder.empty() && loadedFolder == project->text();
}

void JwxProjectDialog::showSettings(const JwxProjectSettings& settings) {
    // The flag gets its former value back at the end of the scope, even after an exception.
    const quor::ValueScope filling(isFilling, true);
    project->setText(settings.projectFolder);
    for (size_t index = 0; index < tools.size(); ++index) {
        const String path = settings.resolve(settings.*jwxTools[index].path);
        // The edit's text is set after the path, so that the field shows the relative form
        // although the control was given the full path.
        tools[index]->setPath(path);
        tools[index]->edit->setText(settings.relativeForm(path));
        // Browsing starts beside the current tool, or in the project if no tool is set.
        tools[index]->options.directory = path.empty() ? settings.projectFolder : quor::parentPath(path);
    }
    preset->setText(settings.preset);
}

void JwxProjectDialog::loadProject() {
    notice.reset();
    // Cleared before the attempt, so that after a failure no project counts as loaded and the
    // actions stay disabled.
    loadedFolder.clear();
    const String folder = project->text();
    // If nothing can be loaded, these settings are shown: the folder stays, while the tools and
    // the preset are emptied.
    JwxProjectSettings settings{.projectFolder = folder};
    try {
        if (JwxProjectSettings{.projectFolder = JwxProjectSettings().resolve(folder)}.hasProjectFile()) {
            settings = loadJwxProjectSettings(folder);
            // showSettings() writes this same folder into the field below, so the comparison in
            // isProjectLoaded() holds right after a load.
            loadedFolder = settings.projectFolder;
            showStatus(Status::Information, translate("Project loaded."));
        } else {
            showStatus(
                folder.empty() ? Status::Information : Status::Warning,
                translate(
                    "Select a project folder containing jwx-project.json. Fields update automatically."));
        }
    } catch (const Exception& error) {
        // The error is shown and logged here because the folder field's signal calls this without
        // a guard.
        showStatus(Status::Error, error.message());
        quor::logging::Log::writeError(error.message());
    }
    showSettings(settings);
    updateControls();
}

void JwxProjectDialog::loadLocationOfSetup() {
    const String location = setup ? getModelProjectFolder(*setup) : String();
    remembers->SetValue(!location.empty());
    // Has to come first, since loadProject() reads the folder from the field. Setting the field
    // doesn't load it, because isFilling is on meanwhile.
    showSettings({.projectFolder = location});
    loadProject();
}

void JwxProjectDialog::storeLocation() {
    // A setup that can't be changed unchecks the box, and an unchecked box clears the stored
    // location. If the box is checked but no project is loaded, the stored location stays as it
    // was.
    if (!canChangeModel(setup.get()))
        remembers->SetValue(false);
    else if (!remembers->GetValue())
        JwModelPackageLocal::changeProjectLocation(*setup, {});
    else if (!loadedFolder.empty())
        JwModelPackageLocal::changeProjectLocation(*setup, loadedFolder);
    updateControls();
}

void JwxProjectDialog::savePreferences() {
    try {
        if (!isProjectLoaded())
            throw Exception(translate(
                "Select a valid project folder containing jwx-project.json before saving its preferences."));
        saveJwxPreferences(currentSettings());
    } catch (...) {
        // The status says which file is affected; the exception goes on to the button's guard,
        // which deals with the cause.
        showStatus(
            Status::Error,
            translate("Could not save JWX preferences in '%0'. Correct the reported problem and try again.")
                .arg(project->text() + "/.jwx/varneth.json"));
        throw;
    }
    showStatus(
        Status::Success,
        translate(
            "Preferences saved in .jwx/varneth.json. Keep this machine-local file out of version control."));
}

void JwxProjectDialog::openProjectFolder() {
    const String folder = project->text();
    if (!quor::isDirectory(folder))
        throw Exception(translate("Project folder '%0' does not exist. Select an existing folder before "
                                  "opening it in the file manager.")
                            .arg(folder));
    if (!quor::openOnDesktop(folder))
        throw Exception(translate("Cannot open project folder '%0' in the file manager. Check that the "
                                  "folder is accessible and try again.")
                            .arg(folder));
}

// ---- A run

void JwxProjectDialog::run(JwxWorkflow workflow) {
    // start() can open dialogs, and this one may be destroyed while they are open, so the members
    // are used again only after the check.
    const quor::Guard self(this);
    // The button has a guard of its own, but this one tells whether the start has failed, which
    // the status needs.
    const bool hasFailed = runGuarded(this, [&] { start(workflow); });
    if (!self.isAlive()) return;
    if (hasFailed)
        showStatus(
            Status::Error,
            translate("The JWX command could not be started. Correct the reported problem and try again."));
    updateControls();
}

void JwxProjectDialog::start(JwxWorkflow workflow) {
    if (isBusy()) return;
    if (!isProjectLoaded())
        throw Exception(
            translate("Select a valid project folder containing jwx-project.json before running a command."));
    // A copy of the fields, so that the check, the question and the run all use the same values.
    // The box says that the type is checked, so its value is inverted.
    const JwxCommand command{currentSettings(), workflow, serial->text(), !checksType->GetValue()};
    const quor::Guard self(this);
    // mayRun() can open dialogs, so whether this one is still alive is asked after it.
    if (!mayRun(command) || !self.isAlive()) return;

    process.setEnvironmentVariable("PATH", toolSearchPath(command.settings));
    process.setWorkingFolder(command.settings.projectFolder);
    // onFinished() looks for the package with these settings, since the fields may show another
    // setup's project by then.
    lastCommand = command;
    hasSetupChangedInRun = false;
    notice.reset();
    // Also forgets the worst message of the previous run, which would otherwise spoil the result
    // of this one.
    lines.reset();
    output->clear();
    // The command line goes straight to the view and not through lines, so it can't count as an
    // error or a warning of the tool.
    showOutput({{command.commandLine().toUtf8() + "\n\n"}});
    process.start(command.arguments());
    showStatus(Status::Running, translate("Running. Waiting for JWX to finish; see output below."));
}

bool JwxProjectDialog::mayRun(const JwxCommand& command) {
    const bool isValid = runReported(this, translate("JWX Command Settings Errors"), [&](auto& reporter) {
        if (command.validate(reporter)) return true;
        // Set within the operation, so that the status is already right while the modal dialog
        // shows the problems.
        showStatus(
            Status::Error,
            translate("JWX command settings are invalid. Correct the reported fields before running again."));
        return false;
    });
    // Only a run that programs a display needs the user's consent; the others start at once.
    if (!isValid || !isDeploying(command.workflow)) return isValid;
    String question = translate("Program the setup?\n\nDevice Serial %0").arg(command.serial);
    if (command.allowsDisplayMismatch)
        question += translate(
            "\n\nDisplay-type checking is disabled. A mismatched setup may not function on this display.");
    // No is the default, so pressing Enter by habit doesn't program the display.
    return AppMessageBox(question, wxYES_NO | wxNO_DEFAULT | wxICON_QUESTION, this) == wxID_YES;
}

void JwxProjectDialog::showOutput(const std::vector<ToolOutput::Line>& newLines) {
    output->append(newLines);
    // Called with no lines, this only brings the buttons up to date.
    for (qwx::Button* const button : outputButtons) button->Enable(output->GetLength() > 0);
}

void JwxProjectDialog::onFinished(int exitCode, quor::ProcessStatus how) {
    // Stopped first, because the rest is read here, and a late timer would add output after
    // lines.finish().
    outputTimer.Stop();
    showOutput(lines.add(process.readOutput()));
    showOutput(lines.finish());
    // Comes before the result is shown, since loading sets a status of its own that would replace
    // it.
    if (hasSetupChangedInRun) loadLocationOfSetup();
    // Both are needed: an exit code of 0 doesn't count if the process ended in another way.
    const bool hasSucceeded = how == quor::ProcessStatus::Ended && exitCode == 0;
    // The gravest finding wins: a failed process, then reported errors, then warnings. An exit
    // code of 0 with an error line thus gives an error status, but still counts as a success for
    // the offer below.
    if (!hasSucceeded)
        showStatus(Status::Error, translate("JWX command failed (exit code %0). Review the diagnostics "
                                            "above, correct the problem and run again.")
                                      .arg(exitCode));
    else if (lines.worst() == ToolOutput::Kind::Error)
        showStatus(Status::Error, translate("JWX command completed, but errors were reported. Review the "
                                            "output and correct the errors before using its results."));
    else if (lines.worst() == ToolOutput::Kind::Warning)
        showStatus(
            Status::Warning,
            translate("JWX command completed with warnings. Review the output before using its results."));
    else
        showStatus(Status::Success, translate("JWX command completed successfully."));
    updateControls();

    // If the setup was replaced during the run, the package doesn't belong to it and isn't
    // offered.
    if (!hasSucceeded || hasSetupChangedInRun) return;
    const quor::Guard self(this);
    // runGuarded() returns true if the call has failed. Only then is the status replaced, and only
    // if the dialog still exists.
    if (runGuarded(this, [this] { notifyBuiltModel(); }) && self.isAlive())
        showStatus(
            Status::Error,
            translate("JWX build completed, but its package could not be offered for loading. Correct the "
                      "reported metadata or package problem, then rebuild or load the package manually."));
}

void JwxProjectDialog::notifyBuiltModel() {
    if (!producesPackage(lastCommand.workflow) || !canChangeModel(setup.get())) return;
    // Throws if there is no usable package; onFinished() turns that into a status.
    const String package = builtPackage(lastCommand.settings);
    notice.post(
        translate("JWX build completed. Model package '%0' is ready to load. Choose 'Load Model...' to open "
                  "the model loading options; the current setup is unchanged until you load it.")
            .arg(package),
        translate("Load Model..."), [this, package] {
            // The notice can be answered much later, when another run has started or the dialog is
            // hidden. The request is ignored then.
            if (isBusy() || !IsShown()) return;
            notice.reset();
            loadModelRequested.emit(package);
        });
}

void JwxProjectDialog::copyOutput() {
    // Keeps the clipboard open until the end of the function. If it can't be opened, the data
    // object isn't even created; otherwise the clipboard takes ownership of it, so it isn't
    // deleted here.
    const wxClipboardLocker clipboard;
    if (!clipboard || !wxTheClipboard->SetData(new wxTextDataObject(output->GetText())))
        throw Exception(
            translate("Cannot copy JWX output to the clipboard. Close any application holding the clipboard "
                      "and try again."));
}

void JwxProjectDialog::openOutput() {
    // The extension lets the desktop pick the program for text files. The file isn't removed here,
    // because that program reads it after this function has returned.
    const String path = quor::temporaryFileName("jwx-output") + ".txt";
    quor::writeFileBytes(path, String(output->GetText()).toUtf8());
    if (!quor::openOnDesktop(path))
        throw Exception(translate("Cannot open JWX output '%0' in an external editor. Configure a default "
                                  "application for .txt files, or open this file manually.")
                            .arg(path));
}
