#include "sim/tab/simulator_tab.h"

#include "can/ports/can_ports_manager.h"
#include "exchange/export/export_setup.h"
#include "framework/base/paths.h"
#include "framework/base/translate.h"
#include "framework/services/background_task.h"
#include "framework/services/files.h"
#include "framework/services/scratch_file.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "sim/channels/sim_channels_panel.h"
#include "sim/host/simulator.h"
#include "sim/tab/sim_plugin_selector.h"
#include "sim/tab/simulator_firmware_report.h"
#include "sim/tab/simulator_options_dialog.h"
#include "sim/tab/simulator_screen.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/bitmap_button.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/dialogs/notification.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter.h"
#include "widgets/windows/run_guarded.h"

using quor::Exception;
using quor::String;
using quor::translate;
using quor::withHelpId;
using qwx::SizerChain;

namespace {

/// A button of the display: on for as long as it is held, wherever the mouse goes.
class StripButton final : public qwx::Button {
  public:
    using Button::Button;

    const quor::Signal<bool> pressedChanged;

  private:
    void heldChanged(bool held) override { pressedChanged.emit(held); }
};

String stripButtonName(const DisplayButton& button, size_t index) {
    if (!button.name.empty()) return button.name;
    return button.output_name.empty() ? String("B%0").arg(index + 1).text() : String(button.output_name);
}

String shortButtonName(const String& name) {
    if (name == "Paddle L") return "PL";
    if (name == "Paddle R") return "PR";
    const std::wstring_view prefix = L"Button ";
    return name.view().starts_with(prefix) ? String(name.view().substr(prefix.size())) : name;
}

wxWindow* paneAround(wxWindow* pane, SizerChain& content) {
    pane->SetSizer(SizerChain::vertical().add(content, 1, wxEXPAND | wxALL, qwx::defaultBorder()).build());
    return pane;
}

} // namespace

/// Exports the setup for a run, and keeps what that is started with. Its files go with it.
class SimulatorTab::Launch final : public quor::BackgroundTask {
  public:
    Launch(String hostExe, SimPlugin plugin, SimulatorOptions options)
        : BackgroundTask(translate("Simulator")),
          hostExe(std::move(hostExe)),
          plugin(std::move(plugin)),
          options(std::move(options)) {}

    const String hostExe;
    const SimPlugin plugin;
    const SimulatorOptions options;
    const quor::ScratchFile setupCopy{"setup"};
    const quor::ScratchFile image{"image"};
    SimulatorFirmwareReport findings; ///< the worker's, until it has finished
    bool isExporting = true;

  private:
    void run() override {
        const ExportReport told{std::bind_front(&SimulatorFirmwareReport::message, &findings),
                                &workProgress()};
        quor::writeFileBytes(image.path,
                             exportSetup(setupCopy.path, {.firmware = plugin.knownVersion()}, told).image);
    }
};

// ---- Its windows

SimulatorTab::SimulatorTab(wxWindow* parent) : AppPanel(parent, "SimulatorTab") {
    auto* const splitter = new qwx::Splitter(this);
    settings.append(splitter->stateSetting("SimulatorTab/splitter"));
    wxWindow* const controlPane = createControlPane(splitter);
    splitter->split(controlPane, createScreenPane(splitter), qwx::SplitDirection::SideBySide);
    splitter->panes().setPaneSizes(std::max(FromDIP(200), controlPane->GetBestSize().x), -1);
    SetSizer(SizerChain::vertical().add(splitter, 1, wxEXPAND).build());

    zoomControls->setTarget(view);
    for (const auto* signal : {&view->viewChanged, &view->fitChanged})
        signal->connect(zoomControls, &qwx::ZoomControls::updateControls);
    view->screen->buttonChanged.connect(this, &SimulatorTab::setButton);
    channels->beaconReceived.connect(this, &SimulatorTab::pulseBeacon);
    CurrentSetup::instance().aboutToChange.connect(this, &SimulatorTab::stopSimulator);

    addOptionSettings();
    settings.loadFromApp();
    rebuildButtonStrip();
    updateControls();
}

SimulatorTab::~SimulatorTab() {
    settings.saveToApp();
    clearFirmwareReport();
    stopSimulator();
    qwx::closeNotification(changeNotice);
    follow(nullptr);
    zoomControls->setTarget(nullptr);
}

wxWindow* SimulatorTab::createControlPane(wxWindow* parent) {
    auto* const pane = new qwx::Panel(parent);
    auto column = SizerChain::vertical();
    channels = withHelpId("SimulatorTab/channels", new SimChannelsPanel(pane));
    column.add(channels, 1, wxEXPAND);
    addFilters(pane, column);
    addTelemetryBox(pane, column);
    addRunControls(pane, column);

    firmware = withHelpId("SimulatorTab/firmwareSelector", new SimPluginSelector(pane));
    auto* const options =
        withHelpId("SimulatorTab/launchOptions", new qwx::Button(pane, FindThemedPng("cog")));
    options->clicked.connect(this, &SimulatorTab::showOptionsDialog);
    column.add(SizerChain::horizontal().add(firmware, 1, wxALIGN_CENTRE_VERTICAL).add(options), 0, wxEXPAND);
    zoomControls = new qwx::ZoomControls(pane);
    return paneAround(pane, column.add(zoomControls, 0, wxEXPAND));
}

void SimulatorTab::addFilters(wxWindow* pane, SizerChain& column) {
    const auto add = [&](const char* helpKey, const char* settingKey, bool isOn, auto apply) {
        auto* const box = withHelpId(helpKey, new qwx::CheckBox(pane));
        box->SetValue(isOn);
        (channels->*apply)(isOn);
        box->clicked.connect(channels, apply);
        box->valueChanged.connect(channels, apply);
        settings.append(qwx::CheckBoxSetting(box, settingKey));
        column.add(box);
    };
    add("SimulatorTab/showPredefinedChannels", "SimulatorTab/showPredefined", false,
        &SimChannelsPanel::setShowPredefined);
    add("SimulatorTab/showUsedOnly", "SimulatorTab/showUsedOnly", true, &SimChannelsPanel::setShowUsedOnly);
    add("SimulatorTab/showWatchedOnly", "SimulatorTab/showWatchedOnly", false,
        &SimChannelsPanel::setShowWatchedOnly);
}

/// A translation without the text has no such program.
void SimulatorTab::addTelemetryBox(wxWindow* pane, SizerChain& column) {
    if (translate("Connect to QTR").empty()) return;
    auto* const box = withHelpId("SimulatorTab/connectToTR", new qwx::CheckBox(pane));
    box->clicked.connect(this, [this, box](bool isOn) {
        const quor::Guard self(this);
        if (!isOn)
            channels->disconnectTelemetry();
        else if (!channels->connectTelemetry() && self.isAlive())
            box->SetValue(false);
    });
    column.add(box);
}

void SimulatorTab::addRunControls(wxWindow* pane, SizerChain& column) {
    auto* const beacon = withHelpId("SimulatorTab/beaconPin",
                                    new qwx::MomentaryBitmapButton(pane, FindThemedPng("beacon.48x48")));
    beacon->setHoverIcon(FindThemedPng("beacon-hover.48x48"));
    beacon->setPressedIcon(FindThemedPng("beacon-press.48x48"));
    beacon->pressedChanged.connect(this, &SimulatorTab::sendBeacon);

    auto* const start =
        withHelpId("SimulatorTab/start", new qwx::BitmapButton(pane, FindThemedPng("play.48x48")));
    start->setHoverIcon(FindThemedPng("play-hover.48x48"));
    start->clicked.connect(this, &SimulatorTab::startForUser);
    startButton = start;

    auto* const stop =
        withHelpId("SimulatorTab/stop", new qwx::BitmapButton(pane, FindThemedPng("stop.48x48")));
    stop->setHoverIcon(FindThemedPng("stop-hover.48x48"));
    stop->clicked.connect(this, &SimulatorTab::stopSimulator);
    stopButton = stop;

    column.add(SizerChain::horizontal().add(beacon).addSpacer(0, 1).add(start).add(stop), 0, wxEXPAND);
}

wxWindow* SimulatorTab::createScreenPane(wxWindow* parent) {
    auto* const pane = new qwx::Panel(parent);
    view = withHelpId("SimulatorTab/screen", new SimulatorScreenScrolled(pane));
    buttonStrip = new qwx::Panel(pane);
    buttonStrip->SetSizer(SizerChain::horizontal(0).build());
    auto column = SizerChain::vertical();
    return paneAround(pane, column.add(view, 1, wxEXPAND).add(buttonStrip, 0, wxEXPAND));
}

void SimulatorTab::addOptionSettings() {
    const auto addPath = [this](const char* key, String& path) {
        settings.add(
            key, [&path] { return path; }, [&path](const quor::Variant& value) { path = value.toString(); });
    };
    addPath("SimulatorTab/modelDll", launchOptions.modelDll);
    addPath("SimulatorTab/modelImage", launchOptions.modelImage);
    settings.add(
        "SimulatorTab/startupDelay", [this] { return launchOptions.startupDelay; },
        [this](const quor::Variant& value) { launchOptions.startupDelay = value.tryUInt().value_or(0); });
}

void SimulatorTab::addContextMenuItems(qwx::MenuPopup& menu) {
    menu.append(translate("Simulator Options..."), [this] { showOptionsDialog(); });
    if (report) menu.append(translate("Simulator Firmware Report..."), [this] { showFirmwareReport(); });
}

void SimulatorTab::rebuildButtonStrip() {
    buttonStrip->GetSizer()->Clear(true);
    if (const DisplayTypeInfo* display = displayType())
        for (size_t index = 0; index < display->buttons.size(); ++index)
            addStripButton(index, stripButtonName(display->buttons[index], index));
    buttonStrip->Show(!buttonStrip->GetChildren().empty());
    buttonStrip->GetParent()->Layout();
    buttonStrip->Layout();
}

void SimulatorTab::addStripButton(size_t index, const String& name) {
    auto* const button = new StripButton(buttonStrip, shortButtonName(name));
    button->SetToolTip(name);
    button->pressedChanged.connect(this, [this, index](bool isPressed) { setButton(index, isPressed); });
    buttonStrip->GetSizer()->Add(button, 0, wxALL, FromDIP(2));
}

void SimulatorTab::refreshFirmwareList() {
    if (displayType()) firmware->refresh(*displayType());
}

void SimulatorTab::updateControls() {
    startButton->Enable(!isActive());
    stopButton->Enable(isActive());
    buttonStrip->Enable(isActive());
    if (optionsDialog) optionsDialog->setEditable(!isActive());
}

bool SimulatorTab::Show(bool show) {
    if (!AppPanel::Show(show)) return false;
    if (show) refreshFirmwareList();
    channels->updateForVisibility();
    return true;
}

// ---- Its setup

const DisplayTypeInfo* SimulatorTab::displayType() const {
    return getSetup() ? &getSetup()->getDisplayType() : nullptr;
}

void SimulatorTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    if (newSetup != followed) {
        stopSimulator();
        clearFirmwareReport();
        qwx::closeNotification(changeNotice);
        if (optionsDialog) std::exchange(optionsDialog, nullptr)->cancel();
    }
    AppPanel::setSetup(newSetup);
    channels->setSetup(newSetup);
    follow(newSetup);
    rebuildButtonStrip();
    refreshFirmwareList();
    updateControls();
}

void SimulatorTab::follow(const std::shared_ptr<Setup>& next) {
    if (followed) {
        followed->removeUpdateListener(this);
        if (followed->getRoot()) followed->getRoot()->removeListener(this);
    }
    followed = next;
    hasSetupChanged = false;
    if (!followed) return;
    followed->addUpdateListener(this);
    followed->getRoot()->addListener(this);
}

void SimulatorTab::onNodeEvent(const SetupNodeEvent& event) {
    if (!isWaveformEvent(event)) hasSetupChanged = true;
}

void SimulatorTab::onEndUpdate(bool) {
    if (!std::exchange(hasSetupChanged, false)) return;
    if (const auto notice = changeNotice.lock(); notice && notice->isShown() && isActive()) return;
    qwx::closeNotification(std::exchange(changeNotice, {}));
    if (!isActive()) return;
    const quor::GuardedPtr self(this);
    const auto stop = [self] {
        if (self) self->stopSimulator();
    };
    const auto restart = [self, stop] {
        stop();
        if (self) self->startForUser();
    };
    const auto notice = qwx::NotificationController::showInfo(
        translate("<h4>Setup Changed</h4><p>The simulation may not match the current setup.</p>"),
        {{translate("Restart Simulator"), restart}, {translate("Stop Simulator"), stop}});
    notice->setAutoHide(0);
    changeNotice = notice;
}

// ---- Starting and stopping

bool SimulatorTab::isActive() const {
    return (launch && launch->isExporting) || (run && (run->hostRunning() || run->linkActive()));
}

void SimulatorTab::startForUser() {
    runGuarded(this, [this] { startUnlessLinked(); });
}

void SimulatorTab::startUnlessLinked(StartHandler onStarted) {
    if (!isActive()) return startSimulator(std::move(onStarted));
    if (onStarted) onStarted({});
}

void SimulatorTab::startSimulator(StartHandler onStarted) {
    if (!getSetup()) throw Exception(translate("Open a display setup before starting the simulator."));
    const SimPlugin* const selected = firmware->selectedPlugin();
    if (!selected) throw Exception(translate("No simulator firmware found"));
    const SimulatorOptions options = launchOptions.fittedTo(displayType());
    options.validate(displayType());
    const SimPlugin plugin =
        options.firmwareDll.empty() ? *selected : selected->replacedBy(options.firmwareDll);

    stopSimulator();
    beginReport(plugin);
    const auto next = std::make_shared<Launch>(firmware->hostExe(), plugin, options);
    getSetup()->saveCopy(next->setupCopy.path);
    next->finished.connect(this, &SimulatorTab::onExported);
    next->start();
    launch = next;
    startHandler = std::move(onStarted);
    updateControls();
}

void SimulatorTab::onExported() {
    launch->isExporting = false;
    std::ranges::copy(launch->findings.entries, std::back_inserter(report->entries));
    const StartHandler onStarted = std::exchange(startHandler, {});
    String failure;
    try {
        launchHost();
    } catch (const std::exception& error) {
        failure = error.what();
        stopSimulator();
    }
    updateControls();
    if (onStarted)
        onStarted(failure);
    else if (!failure.empty())
        showErrorMessageBox(failure, this);
}

void SimulatorTab::launchHost() {
    if (launch->state() != Launch::State::Completed) {
        String reason = launch->error();
        if (reason.view().ends_with(L'.')) reason.RemoveLast(); // the text has its own
        throw Exception(
            translate("Cannot export the setup for the simulator: %0. Correct the setup and start the "
                      "simulator again.")
                .arg(reason));
    }
    announceWarnings();
    run = std::make_unique<Simulator>(getSetup(), CanPortsManager::instance());
    run->setBackgroundColour(qwx::toColourRgba(view->screen->GetBackgroundColour()));
    view->screen->setSimulator(run.get());
    channels->setSimulator(run.get());
    run->stateChanged.connect(this, &SimulatorTab::updateControls);
    run->setSetupFile(launch->image.path);
    run->start(launch->hostExe, launch->plugin.path, launch->options);
}

void SimulatorTab::stopSimulator() {
    view->screen->setSimulator(nullptr);
    channels->setSimulator(nullptr);
    std::exchange(run, nullptr).reset();
    if (const auto ended = std::exchange(launch, nullptr)) {
        ended->finished.disconnect(this);
        ended->cancel();
    }
    updateControls();
    if (const StartHandler onStarted = std::exchange(startHandler, {}))
        onStarted(quor::OperationAbortedException().message());
}

void SimulatorTab::setButton(size_t index, bool isPressed) {
    if (run) run->setButton(index, isPressed);
}

void SimulatorTab::sendBeacon(bool isOn) {
    if (run) run->sendBeacon(isOn);
}

void SimulatorTab::pulseBeacon() {
    if (!run) return;
    sendBeacon(true);
    if (beaconPulse) beaconPulse->fired.disconnect(this);
    beaconPulse = quor::TimerService::instance().singleShot(std::chrono::milliseconds(100));
    beaconPulse->fired.connect(this, [this] { sendBeacon(false); });
}

// ---- Options and report

void SimulatorTab::setOptions(const SimulatorOptions& newOptions) {
    if (isActive()) throw Exception(translate("Stop the simulator before changing its launch options."));
    newOptions.validate(displayType());
    launchOptions = newOptions;
}

void SimulatorTab::showOptionsDialog() {
    if (!optionsDialog || optionsDialog->hasEnded())
        optionsDialog = new SimulatorOptionsDialog(*this, launchOptions.fittedTo(displayType()),
                                                   simulatesModels(displayType()));
    updateControls();
    optionsDialog->Show();
    optionsDialog->Raise();
}

void SimulatorTab::beginReport(const SimPlugin& plugin) {
    using quor::logging::Level;
    clearFirmwareReport();
    report = std::make_shared<SimulatorFirmwareReport>();
    report->title = translate("Simulator Firmware Report - %0").arg(quor::fileName(plugin.path));
    report->message(Level::Info, translate("Simulator firmware: %0").arg(plugin.path));
    if (plugin.knownVersion()) return;
    report->message(Level::Warning,
                    translate("Cannot determine the firmware version of simulator library '%0', so feature "
                              "compatibility cannot be checked. Select a simulator firmware library with a "
                              "version in its filename.")
                        .arg(plugin.path));
}

void SimulatorTab::announceWarnings() {
    if (report->warningCount() == 0) return;
    const auto viewReport = [self = quor::GuardedPtr(this), announced = report] {
        if (self && self->report == announced) self->showFirmwareReport();
    };
    const auto notice = qwx::NotificationController::showWarning(
        translate(
            "<b>Simulator firmware warnings</b><br/>%0 warning(s). Some setup features may not be supported.")
            .arg(report->warningCount()),
        {{translate("View Report"), viewReport}});
    notice->key = "simulator-firmware-warnings";
    notice->setAutoHide(10000);
    warningsNotice = notice;
}

void SimulatorTab::showFirmwareReport() {
    if (!report) return;
    if (!reportDialog || reportDialog->hasEnded())
        reportDialog = new SimulatorFirmwareReportDialog(this, *report);
    reportDialog->Show();
    reportDialog->Raise();
}

void SimulatorTab::clearFirmwareReport() {
    report.reset();
    qwx::closeNotification(std::exchange(warningsNotice, {}));
    if (reportDialog) std::exchange(reportDialog, nullptr)->cancel();
}
