#include "sim/tab/simulator_tab.h"

#include "can/ports/can_ports_manager.h"
#include "framework/base/string_list.h"
#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/setup.h"
#include "setup/panels/current_setup.h"
#include "sim/channels/sim_channels_panel.h"
#include "sim/host/simulator.h"
#include "sim/tab/display_button_strip.h"
#include "sim/tab/sim_plugin_selector.h"
#include "sim/tab/simulator_launch.h"
#include "sim/tab/simulator_options_dialog.h"
#include "sim/tab/simulator_screen.h"
#include "widgets/actions/menu_popup.h"
#include "widgets/actions/with_help_id.h"
#include "widgets/buttons/bitmap_button.h"
#include "widgets/dialogs/message_box.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/check_box.h"
#include "widgets/layout/scrolled_form.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/layout/splitter.h"
#include "widgets/windows/run_guarded.h"

using quor::Exception;
using quor::String;
using quor::translate;
using quor::withHelpId;
using qwx::SizerChain;

namespace {

wxWindow* paneAround(wxWindow* pane, SizerChain& content) {
    pane->SetSizer(SizerChain::vertical().add(content, 1, wxEXPAND | wxALL, qwx::defaultBorder()).build());
    return pane;
}

} // namespace

// ---- The windows

SimulatorTab::SimulatorTab(wxWindow* parent)
    : AppPanel(parent, "SimulatorTab"), reports(*this), changes([this] { return isActive(); }) {
    auto* const splitter = new qwx::Splitter(this);
    settings.append(splitter->stateSetting("SimulatorTab/splitter"));
    wxWindow* const controlPane = createControlPane(splitter);
    splitter->split(controlPane, createScreenPane(splitter), qwx::SplitDirection::SideBySide);
    splitter->panes().setPaneSizes(std::max(FromDIP(200), controlPane->GetBestSize().x), -1);
    SetSizer(SizerChain::vertical().add(splitter, 1, wxEXPAND).build());

    zoomControls->setTarget(view);
    for (const auto* signal : {&view->viewChanged, &view->fitChanged})
        signal->connect(zoomControls, &qwx::ZoomControls::updateControls);
    for (const auto* signal : {&view->screen->buttonChanged, &buttonStrip->buttonChanged})
        signal->connect(this, &SimulatorTab::setButton);
    channels->beaconReceived.connect(this, [this] {
        if (run) run->pulseBeacon();
    });
    changes.stopChosen.connect(this, &SimulatorTab::stopSimulator);
    changes.restartChosen.connect(this, [this] {
        stopSimulator();
        startForUser();
    });
    CurrentSetup::instance().aboutToChange.connect(this, &SimulatorTab::stopSimulator);

    addOptionSettings();
    settings.loadFromApp();
    buttonStrip->setDisplay(nullptr);
    updateControls();
}

SimulatorTab::~SimulatorTab() {
    settings.saveToApp();
    reports.clear();
    stopSimulator();
    changes.follow(nullptr);
    zoomControls->setTarget(nullptr);
}

wxWindow* SimulatorTab::createControlPane(wxWindow* parent) {
    constexpr int scrollStep = 10;
    auto* const pane = new qwx::ScrolledForm(parent, wxVSCROLL | wxBORDER_NONE);
    pane->SetScrollRate(0, scrollStep);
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

/// Adds the box for the connection to the data-analysis program. An empty translation hides the box.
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
    // Unticks the box when the data-analysis program has ended.
    box->Bind(wxEVT_IDLE, [this, box](wxIdleEvent& event) {
        event.Skip();
        if (box->GetValue() && !channels->isTelemetryConnected()) box->SetValue(false);
    });
    column.add(box);
}

void SimulatorTab::addRunControls(wxWindow* pane, SizerChain& column) {
    auto* const beacon = withHelpId("SimulatorTab/beaconPin",
                                    new qwx::MomentaryBitmapButton(pane, FindThemedPng("beacon.48x48")));
    beacon->setHoverIcon(FindThemedPng("beacon-hover.48x48"));
    beacon->setPressedIcon(FindThemedPng("beacon-press.48x48"));
    beacon->pressedChanged.connect(this, [this](bool isOn) {
        if (run) run->sendBeacon(isOn);
    });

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
    buttonStrip = new DisplayButtonStrip(pane);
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
    if (reports.hasReport())
        menu.append(translate("Simulator Firmware Report..."), [this] { showFirmwareReport(); });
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

// ---- The setup

const DisplayTypeInfo* SimulatorTab::displayType() const {
    return getSetup() ? &getSetup()->getDisplayType() : nullptr;
}

void SimulatorTab::setSetup(const std::shared_ptr<Setup>& newSetup) {
    if (newSetup != getSetup()) {
        stopSimulator();
        reports.clear();
        if (optionsDialog) std::exchange(optionsDialog, nullptr)->cancel();
    }
    AppPanel::setSetup(newSetup);
    channels->setSetup(newSetup);
    changes.follow(newSetup);
    buttonStrip->setDisplay(displayType());
    refreshFirmwareList();
    updateControls();
}

// ---- Starting and stopping

bool SimulatorTab::isActive() const {
    return isExporting || (run && (run->hostRunning() || run->linkActive()));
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
    if (!selected) {
        throw Exception(translate("No simulator firmware found") + "\n\n" + translate("Looked in:") + "\n" +
                        quor::join(firmware->folders(), "\n") + "\n\n" +
                        translate("Simulator firmware comes from the display's maker."));
    }
    const SimulatorOptions options = launchOptions.fittedTo(displayType());
    options.validate(displayType());
    const SimPlugin plugin =
        options.firmwareDll.empty() ? *selected : selected->replacedBy(options.firmwareDll);

    stopSimulator();
    reports.begin(plugin);
    launch = std::make_shared<SimulatorLaunch>(*getSetup(), firmware->hostExe(), plugin, options);
    changes.forget();
    launch->finished.connect(this, &SimulatorTab::onExported);
    launch->start();
    isExporting = true;
    startHandler = std::move(onStarted);
    updateControls();
}

void SimulatorTab::onExported() {
    isExporting = false;
    reports.add(launch->findings());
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
    if (launch->state() == SimulatorLaunch::State::Completed) reports.announceWarnings();
    run = std::make_unique<Simulator>(getSetup(), CanPortsManager::instance());
    run->setBackgroundColour(qwx::toColourRgba(view->screen->GetBackgroundColour()));
    view->screen->setSimulator(run.get());
    channels->setSimulator(run.get());
    run->stateChanged.connect(this, &SimulatorTab::updateControls);
    launch->startIn(*run);
}

void SimulatorTab::stopSimulator() {
    view->screen->setSimulator(nullptr);
    channels->setSimulator(nullptr);
    std::exchange(run, nullptr).reset();
    isExporting = false;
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

void SimulatorTab::showFirmwareReport() {
    reports.show();
}
