/*
 * Shows the channel model in a sortable table, and runs its waveforms by a timer while the panel
 * is visible and the simulator's link is active. A rebuild of a hidden panel just sets a flag,
 * which is taken up when the panel is shown or when telemetry values arrive. Changes in the model
 * make the simulator do its service at once. The selection goes to the properties dialog, usually
 * by a posted call, so that a burst of events costs one update.
 */
#include "sim/channels/sim_channels_panel.h"

#include "framework/base/translate.h"
#include "framework/models/model_proxy_sort.h"
#include "setup/channels/channel_values.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "sim/channels/sim_channel_properties_dialog.h"
#include "sim/host/simulator.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/grid/header_view.h"
#include "widgets/grid/model_grid.h"
#include "widgets/grid/model_traits_renderer.h"
#include "widgets/layout/sizer_chain.h"
#include "widgets/windows/app.h"

SimChannelsPanel::SimChannelsPanel(wxWindow* parent) : Panel(parent) {
    auto layout = qwx::SizerChain::vertical();
    layout.add(createTable(), 1, wxEXPAND);
    auto* const properties =
        new qwx::Button(this, FindThemedPng("properties"), quor::translate("Properties..."));
    SetSizer(layout.add(properties).build());

    properties->clicked.connect(this, &SimChannelsPanel::showProperties);
    watcher.changed.connect(this, &SimChannelsPanel::rebuild);
    channels.changed.connect(this, &SimChannelsPanel::onModelChanged);
    grid().selectionChanged.connect(this, &SimChannelsPanel::syncSelectionLater);
    timer.Bind(wxEVT_TIMER, [this](wxTimerEvent&) {
        const auto passed = std::chrono::steady_clock::now() - timeBase;
        channels.updateWaveforms(uint32_t(passed / std::chrono::milliseconds(1)));
    });
    // There is no event when a parent window is shown, so this is checked all the time.
    Bind(wxEVT_UPDATE_UI, [this](wxUpdateUIEvent& event) {
        event.Skip();
        if (!IsShownOnScreen()) return;
        rebuildIfPending();
        // Compared first, since updateTimer sets the time base back. Calling it at each event
        // would hold the waveforms at their start.
        if (timer.IsRunning() != isSimulating()) updateTimer();
    });
}

SimChannelsPanel::~SimChannelsPanel() {
    // The signals are disconnected first, so that the steps below don't call back into the panel.
    // The dialog then gives up its channels while they still exist, and writes text that is being
    // typed. The table lets go of the model here because child windows are destroyed after the
    // panel's own members.
    channels.changed.disconnect(this);
    grid().selectionChanged.disconnect(this);
    if (propertiesDialog) propertiesDialog->setChannels({});
    grid().endEdit(false);
    table.setEditorFactory(nullptr);
    table.setModel(nullptr);
}

wxSizer* SimChannelsPanel::createTable() {
    using Editor = qwx::GenericModelEditor;
    wxSizer* const layout = table.create(this, Editor::Header | Editor::Sortable);
    table.setModel(&channels);
    table.setEditorFactory(&channels);
    table.setCellRenderer(new qwx::ModelTraitsRenderer(channels));
    // The proxy does the sorting and the header shows the indicator, so both need the same column
    // and direction.
    table.sortProxy()->setSort(SimChannelsModelTraits::ChannelColumn, quor::ModelSortMode::Ascending);
    table.header()->setSortIndicator(SimChannelsModelTraits::ChannelColumn, quor::ModelSortMode::Ascending);
    grid().setSelectionMode(qwx::SelectionMode::CellOrRows);
    grid().setSelectionPolicy(qwx::SelectionPolicy::Extended);
    grid().setResizeMargin(1);
    grid().setMinimumColumnWidth(48);
    grid().setColumnWidths(std::array{180, 85, 85});
    constexpr int leastRows = 4; // including the title
    grid().SetMinSize({FromDIP(365), leastRows * int(grid().rowAxis().defaultItemSize())});
    grid().look.setAlternateRowColour(qwx::SmartColour("Preferences/AltRowColour"));
    grid().look.setAlternateRows(true);
    return layout;
}

void SimChannelsPanel::setSetup(const std::shared_ptr<Setup>& newSetup) {
    if (newSetup == setup) return;
    // The old setup has to live until its users have let go of it: the edit ends, the rows go, the
    // dialog drops its channels at once instead of by a posted call, and the watcher moves on.
    // Only then is the pointer replaced.
    grid().endEdit(false);
    channels.clear();
    syncSelection();
    watcher.watch(newSetup.get());
    setup = newSetup;
    rebuild();
}

void SimChannelsPanel::setSimulator(Simulator* newSimulator) {
    simulator = newSimulator;
    if (simulator) {
        simulator->buttonChannelChanged.connect(this, [this] { channels.notifyChanged(); });
        simulator->stateChanged.connect(this, &SimChannelsPanel::updateTimer);
    }
    updateTimer();
}

void SimChannelsPanel::setFilter(bool SimChannelFilter::* option, bool isOn) {
    if (std::exchange(channels.filter.*option, isOn) != isOn) rebuild();
}

void SimChannelsPanel::rebuild() {
    isRebuildPending = true;
    if (IsShownOnScreen()) rebuildIfPending();
}

void SimChannelsPanel::rebuildIfPending() {
    // The flag is cleared even if there is no setup, as setSetup asks for a rebuild again.
    if (!std::exchange(isRebuildPending, false) || !setup) return;
    // This is a copy, as the rebuild may replace the model's rows.
    const auto before = channels.rows();
    quor::ModelSelection selection = grid().modelSelection();
    channels.rebuild(*setup);
    if (channels.rows() != before) {
        // Selects the same channels as before.
        selection.moveRows(channels.index(0, 0), [&](int row) {
            // Compares row objects, which works because the model keeps them in a rebuild. If A,
            // B, C become A, C, then row 2 moves to row 1, and row 1 gives -1 because B has gone.
            const auto& rows = channels.rows();
            const auto found = std::ranges::find(rows, before.at(size_t(row)));
            return found == rows.end() ? -1 : int(found - rows.begin());
        });
        grid().setModelSelection(selection);
    }
    syncSelectionLater();
}

void SimChannelsPanel::updateForVisibility() {
    if (IsShownOnScreen()) rebuildIfPending();
    updateTimer();
}

bool SimChannelsPanel::isSimulating() const {
    return simulator && simulator->linkActive();
}

void SimChannelsPanel::updateTimer() {
    // Each call starts the waveforms' time again at 0. The timer ticks every 100 ms, so a waveform
    // with a shorter rate skips values but doesn't fall behind: its value follows from the time,
    // not from the number of ticks.
    timeBase = std::chrono::steady_clock::now();
    if (isSimulating() && IsShownOnScreen())
        timer.Start(100);
    else
        timer.Stop();
}

bool SimChannelsPanel::setChannelValue(const quor::String& name, double value) {
    Channel* const channel =
        setup ? setup->part<UnifiedChannelModel>().findChannel(name, FilterWord::Outputs) : nullptr;
    SetupChannel* const made = channel ? channel->setupChannel() : nullptr;
    if (!made || !takesValue(*made) || !isSimulatable(*made)) return false;
    setCurrentValue(*made, value);
    // The value was set without going through a row, so the model has to be told. This also brings
    // the change to the simulator, by onModelChanged.
    channels.notifyChanged();
    return true;
}

void SimChannelsPanel::setChannelValues(const QtrChannelValues& values) {
    // Done even if the panel is hidden, as the values reach just the listed channels.
    rebuildIfPending();
    channels.setChannelValues(values.channels);
    if (values.beacon) beaconReceived.emit();
}

bool SimChannelsPanel::connectTelemetry() {
    telemetry = std::make_unique<QtrTelemetry>();
    // Connected before the connection is made, so that the first values aren't missed.
    telemetry->valuesChanged.connect(this, &SimChannelsPanel::setChannelValues);
    return telemetry->connect();
}

void SimChannelsPanel::onModelChanged() {
    if (simulator) simulator->service();
    // The list is rebuilt later, as the row may still be handling a click.
    if (channels.filter.showWatchedOnly && !std::ranges::all_of(channels.rows(), &SimChannel::isWatched))
        qwx::App::postToMainThread(this, [this] { rebuild(); });
}

void SimChannelsPanel::showProperties() {
    // An ended dialog may still exist for a while before it destroys itself, so it is replaced,
    // too.
    if (!propertiesDialog || propertiesDialog->hasEnded())
        propertiesDialog = new SimChannelPropertiesDialog(this);
    // Synced at once, so that the dialog already has its channels when it appears.
    syncSelection();
    propertiesDialog->Show();
    propertiesDialog->Raise();
}

void SimChannelsPanel::syncSelectionLater() {
    if (std::exchange(isSelectionSyncPosted, true)) return;
    qwx::App::postToMainThread(this, [this] {
        // Cleared before the sync, so that a change of the selection from here on posts a new
        // call.
        isSelectionSyncPosted = false;
        syncSelection();
    });
}

void SimChannelsPanel::syncSelection() {
    if (!propertiesDialog) return;
    std::vector<std::shared_ptr<SimChannel>> selected;
    // The grid may still have rows selected that the model has dropped, as when setSetup has just
    // cleared it.
    for (const int row : grid().modelSelection().rows())
        if (row < channels.rowCount()) selected.push_back(channels.rows()[row]);
    propertiesDialog->setChannels(std::move(selected));
}
