#pragma once

#include <functional>

#include "framework/models/settings_properties.h"
#include "setup/panels/app_panel.h"
#include "sim/host/simulator_options.h"
#include "sim/tab/setup_change_notice.h"
#include "sim/tab/simulator_reports.h"

class DisplayButtonStrip;
class SimChannelsPanel;
class SimPluginSelector;
class Simulator;
class SimulatorLaunch;
class SimulatorOptionsDialog;
class SimulatorScreenScrolled;

namespace qwx {
class SizerChain;
class ZoomControls;
} // namespace qwx

/// The page on which the open setup runs in a display's firmware: its screen and buttons, and the channels
/// that feed it.
class SimulatorTab final : public AppPanel {
  public:
    /// Gets why a start has failed, or that it was stopped; an empty text once the host is launched.
    using StartHandler = std::function<void(const quor::String& failure)>;

    explicit SimulatorTab(wxWindow* parent);
    ~SimulatorTab() override;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    bool Show(bool show = true) override;

    /// Ends an earlier run, exports the setup in the background, and then launches the host. Throws a
    /// quor::Exception for what is wrong from the beginning. Otherwise the handler is called once, later;
    /// without one, the user is told of a failure.
    void startSimulator(StartHandler onStarted = {});
    /// The same, unless it starts or runs already: then the handler is called at once.
    void startUnlessLinked(StartHandler onStarted = {});
    /// Never throws.
    void stopSimulator();

    /// Whether it starts or runs.
    bool isActive() const;
    /// Null until the host is launched, and once it is stopped. That of a host that has ended stays.
    Simulator* simulator() const { return run.get(); }
    SimChannelsPanel& channelsPanel() const { return *channels; }

    const SimulatorOptions& options() const { return launchOptions; }
    /// For the next start. Throws a quor::Exception while it is active, and for options that aren't valid.
    void setOptions(const SimulatorOptions& newOptions);

    void showOptionsDialog();
    void showFirmwareReport();

  private:
    wxWindow* createControlPane(wxWindow* parent);
    void addFilters(wxWindow* pane, qwx::SizerChain& column);
    void addTelemetryBox(wxWindow* pane, qwx::SizerChain& column);
    void addRunControls(wxWindow* pane, qwx::SizerChain& column);
    wxWindow* createScreenPane(wxWindow* parent);
    void addOptionSettings();
    void addContextMenuItems(qwx::MenuPopup& menu) override;
    void refreshFirmwareList();
    void updateControls();

    const DisplayTypeInfo* displayType() const;
    void startForUser();
    void onExported();
    void launchHost();
    void setButton(size_t index, bool isPressed);

    SimChannelsPanel* channels;
    wxWindow* startButton;
    wxWindow* stopButton;
    SimPluginSelector* firmware;
    qwx::ZoomControls* zoomControls;
    SimulatorScreenScrolled* view;
    DisplayButtonStrip* buttonStrip;
    quor::SettingsProperties settings;

    SimulatorReports reports;
    SetupChangeNotice changes;
    SimulatorOptions launchOptions;
    std::shared_ptr<SimulatorLaunch> launch; // from a start to the next stop
    bool isExporting = false;
    StartHandler startHandler; // until the host is launched
    std::unique_ptr<Simulator> run;
    quor::GuardedPtr<SimulatorOptionsDialog> optionsDialog;
};
