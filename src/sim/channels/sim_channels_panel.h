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

/// The table in which the user gives channels their simulated values and waveforms. Scripts and the
/// data-analysis program set values here, too. Waveforms run while it is shown and a simulation runs.
class SimChannelsPanel final : public qwx::Panel {
  public:
    explicit SimChannelsPanel(wxWindow* parent);
    ~SimChannelsPanel() override;

    /// Values have come with the lap beacon on.
    const quor::Signal<> beaconReceived;

    void setSetup(const std::shared_ptr<Setup>& newSetup);
    /// It gets each change at once. It may die first; null is none.
    void setSimulator(Simulator* newSimulator);

    void setShowPredefined(bool isOn) { setFilter(&SimChannelFilter::showPredefined, isOn); }
    void setShowUsedOnly(bool isOn) { setFilter(&SimChannelFilter::showUsedOnly, isOn); }
    void setShowWatchedOnly(bool isOn) { setFilter(&SimChannelFilter::showWatchedOnly, isOn); }

    /// While the panel is hidden, that waits until it is shown or a value is set.
    void rebuild();
    /// For the page around it, when that is shown or hidden.
    void updateForVisibility();

    /// Of any channel, listed or not, by its exact name. False when there is none that takes a value.
    bool setChannelValue(const quor::String& name, double value);
    /// Of listed channels, by their exact names.
    void setChannelValues(const QtrChannelValues& values);

    /// Tells the user why it fails, and answers false then.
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
