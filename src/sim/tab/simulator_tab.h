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

/// The page on which the open setup runs in a display's firmware. It shows the display's screen and buttons,
/// and the channels that feed the display.
class SimulatorTab final : public AppPanel {
  public:
    /// Called with an empty text after the simulator's host was launched, or with the reason why it wasn't.
    using StartHandler = std::function<void(const quor::String& failure)>;

    explicit SimulatorTab(wxWindow* parent);
    ~SimulatorTab() override;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    bool Show(bool show = true) override;

    /// Ends an earlier run, exports the setup in the background, and then launches the host. Throws a
    /// quor::Exception if the start is impossible. Without a handler, later failures are shown to the user.
    void startSimulator(StartHandler onStarted = {});
    /// Calls `startSimulator`. If the simulator starts or runs already, calls the handler at once instead.
    void startUnlessLinked(StartHandler onStarted = {});
    /// Never throws.
    void stopSimulator();

    /// True while the simulator starts or runs.
    bool isActive() const;
    /// Returns null until the host is launched, and after `stopSimulator`.
    Simulator* simulator() const { return run.get(); }
    SimChannelsPanel& channelsPanel() const { return *channels; }

    const SimulatorOptions& options() const { return launchOptions; }
    /// Sets the options for the next start. Throws a quor::Exception if the simulator is active, or if the
    /// options aren't valid.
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
    std::shared_ptr<SimulatorLaunch> launch; // null before a start, and after a stop
    bool isExporting = false;
    StartHandler startHandler; // empty once the host is launched
    std::unique_ptr<Simulator> run;
    quor::GuardedPtr<SimulatorOptionsDialog> optionsDialog;
};
