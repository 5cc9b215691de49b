#pragma once

#include <wx/timer.h>

#include <chrono>

#include "setup/panels/setup_watcher.h"
#include "sim/channels/sim_channels_model.h"
#include "sim/feed/qtr_telemetry.h"
#include "widgets/grid/generic_model_editor.h"
#include "widgets/windows/panel.h"

class SimChannelPropertiesDialog;
class Simulator;

/// The table in which the user sets the simulated values and the waveforms of channels. Scripts and the
/// data-analysis program set values here, too. Waveforms run while the panel is shown and a simulation runs.
class SimChannelsPanel final : public qwx::Panel {
  public:
    explicit SimChannelsPanel(wxWindow* parent);
    ~SimChannelsPanel() override;

    /// Emitted when the data-analysis program has sent values with the lap beacon on.
    const quor::Signal<> beaconReceived;

    void setSetup(const std::shared_ptr<Setup>& newSetup);
    /// Sets the simulator that gets each change at once; null for none. It may be destroyed before the panel.
    void setSimulator(Simulator* newSimulator);

    void setShowPredefined(bool isOn) { setFilter(&SimChannelFilter::showPredefined, isOn); }
    void setShowUsedOnly(bool isOn) { setFilter(&SimChannelFilter::showUsedOnly, isOn); }
    void setShowWatchedOnly(bool isOn) { setFilter(&SimChannelFilter::showWatchedOnly, isOn); }

    /// Lists the channels again. A hidden panel lists them when it is shown.
    void rebuild();
    /// Starts or stops the waveforms. Call it when the page with the panel has been shown or hidden.
    void updateForVisibility();

    /// Sets the value of a channel by its exact name, even if the channel isn't listed. Returns false if
    /// there is no such channel, or if it can't take a value.
    bool setChannelValue(const quor::String& name, double value);
    /// Sets the values of listed channels by their exact names.
    void setChannelValues(const QtrChannelValues& values);

    /// Connects to the data-analysis program. If that fails, tells the user why and returns false.
    bool connectTelemetry();
    void disconnectTelemetry() { telemetry.reset(); }
    bool isTelemetryConnected() const { return telemetry && telemetry->isConnected(); }

    void showProperties();

    SimChannelsModel& model() { return channels; }
    qwx::AbstractModelGrid& grid() const { return table.grid(); }
    bool areWaveformsRunning() const { return timer.IsRunning(); }

  private:
    wxSizer* createTable();
    void setFilter(bool SimChannelFilter::* option, bool isOn);
    void rebuildIfPending();
    bool isSimulating() const;
    void updateTimer();
    void onModelChanged();
    void syncSelectionLater();
    void syncSelection();

    std::shared_ptr<Setup> setup;
    SetupWatcher watcher;
    SimChannelsModel channels;
    qwx::GenericModelEditor table;
    quor::GuardedPtr<Simulator> simulator;
    quor::GuardedPtr<SimChannelPropertiesDialog> propertiesDialog;
    std::unique_ptr<QtrTelemetry> telemetry;
    wxTimer timer;
    std::chrono::steady_clock::time_point timeBase;
    bool isRebuildPending = false;
    bool isSelectionSyncPosted = false;
};
