/*
 * Edits the sources of speed, distance and fuel and shows the settings of one chosen trip below
 * them. showValues fills the pickers from TripInputs and passes the trips to showTrips, which
 * rebuilds the list if needed and ends in showChosenTrip. That method picks an editor page by the
 * trip's scaling kind; pageFor creates a page on first use and keeps it for later trips. When the
 * user chooses another trip, the same path is entered at showChosenTrip.
 */
#include "features/panels/odometer_setup_panel.h"

#include <algorithm>

#include <wx/gbsizer.h>

#include "features/channels/channel_editor_page.h"
#include "features/channels/editor/channel_editor_pages.h"
#include "features/events/timer_editor.h"
#include "framework/base/value_scope.h"
#include "setup/channels/channel_sensors.h"
#include "setup/pickers/channel_picker.h"
#include "setup/sensors/sensor_types.h"
#include "widgets/inputs/model_combo_box.h"
#include "widgets/layout/page_container.h"

namespace {

constexpr ScalingKind tripKinds[] = {ScalingKind::Maths,
                                     ScalingKind::CalibrationFactor,
                                     ScalingKind::DistanceCountdown,
                                     ScalingKind::DistanceTrip,
                                     ScalingKind::Fuel,
                                     ScalingKind::CountdownTimer};

} // namespace

OdometerSetupPanel::OdometerSetupPanel(wxWindow* parent) : DeviceSetupPanel(parent, "OdometerSetupPanel") {
    // Must come first, since it creates tripChoice.
    layOut();
    tripChoice->setModel(&trips);
    tripChoice->indexSignal.connect(this, [this](const quor::ModelIndex& index) {
        // showTrips sets isListing while it rebuilds the list. Without this check, index changes
        // caused by the rebuild could overwrite chosenRow.
        if (isListing) return;
        chosenRow = index.row();
        showChosenTrip();
    });
}

ChannelPicker* OdometerSetupPanel::createInput(const char* key, TripInputs::Input input) {
    ChannelPicker* const picker = createPicker(key);
    picker->channelChanged.connect(this, [this, input](UnifiedChannel* chosen) {
        write([&](Setup& setup) { TripInputs(setup).setSource(input, chosen); });
    });
    return inputs[input] = picker;
}

void OdometerSetupPanel::layOut() {
    using enum TripInputs::Input;
    auto* const table = new wxGridBagSizer(qwx::defaultBorder(), qwx::defaultBorder());
    // Cells without a visible control get no size of their own, so the trip rows collapse when
    // there are no trips.
    table->SetEmptyCellSize({0, 0});
    int row = 0;
    const auto addAcross = [&](wxWindow* window) {
        table->Add(window, {row++, 0}, {1, 2}, wxEXPAND);
        tripControls.push_back(window);
    };
    // Both controls go into the same row; the row number advances only with the second.
    const auto addInput = [&](const char* labelKey, const char* key, TripInputs::Input input) {
        tripControls.push_back(controls.label(labelKey));
        table->Add(tripControls.back(), {row, 0}, wxDefaultSpan, wxALIGN_CENTRE_VERTICAL);
        tripControls.push_back(createInput(key, input));
        table->Add(tripControls.back(), {row++, 1}, wxDefaultSpan, wxEXPAND);
    };
    addAcross(controls.divider("speedDivider"));
    addInput("labelSpeedInput", "speedInput", Speed);
    addAcross(controls.divider("odometerDivider"));
    addInput("labelOdometerSpeed", "odometerSpeed", OdometerSpeed);
    tripControls.clear(); // the controls above are always shown

    addAcross(controls.divider("tripDivider"));
    addInput("tripFuelInputLabel", "tripFuelInput", Fuel);
    addInput("tripDistanceLabel", "tripDistanceInput", Distance);
    addAcross(controls.divider("tripOptionsDivider"));
    tripChoice = controls.make<qwx::ModelComboBox>("tripOption", wxCB_READONLY);
    addAcross(tripChoice);
    table->AddGrowableCol(1);

    editors = new qwx::PageContainer(body());
    auto page = qwx::SizerChain::vertical();
    controls.setContent(page.add(table, 0, wxEXPAND).add(editors, 1, wxEXPAND));
}

// Accepts a node only if TripInputs has an input name for it. A node that isn't a SetupItem
// becomes null in the cast.
bool OdometerSetupPanel::showNode(const quor::RCPtr<SetupNode>& node) {
    return getSetup() && !TripInputs(*getSetup()).inputName(dynamic_cast<SetupItem*>(node.get())).empty();
}

void OdometerSetupPanel::showValues(Setup& setup) {
    const TripInputs stored(setup);
    for (const auto& [input, picker] : inputs)
        picker->setChannel(stored.source(input), stored.lostSource(input));
    showTrips(stored.trips());
}

void OdometerSetupPanel::leaveSetup() {
    // Releases the channel in every page made so far, including those that aren't shown.
    for (const auto& [kind, page] : pages) page->setChannel(nullptr);
    showTrips({});
}

void OdometerSetupPanel::showTrips(std::vector<TripChannel> present) {
    for (wxWindow* const control : tripControls) control->Show(!present.empty());
    // Compares just the targets, so the same trips in the same order keep the list and its
    // selection.
    if (!std::ranges::equal(present, trips.rows(), {}, &TripChannel::target, &TripChannel::target)) {
        const quor::ValueScope listing(isListing, true);
        trips.assign(std::move(present));
        // With no trips, chosenRow stays as it is. If it is 2, an empty list leaves it at 2, a
        // later list of three trips selects row 2 again, and a list of two falls back to row 0.
        if (trips.rowCount() > 0 && !trips.isValid({chosenRow, 0})) chosenRow = 0;
        tripChoice->setSelectedIndex(trips.isValid({chosenRow, 0}) ? quor::ModelIndex(chosenRow, 0)
                                                                   : quor::ModelIndex());
        layOutAgain();
    }
    showChosenTrip();
}

void OdometerSetupPanel::showChosenTrip() {
    Channel* const trip = trips.isValid({chosenRow, 0}) ? trips.rows()[chosenRow].target.get() : nullptr;
    ChannelEditorPage* const page = trip ? pageFor(scalingKindOfChannel(*trip->item())) : nullptr;
    // Avoids setting up a page again that already shows this trip. Without a page, the steps below
    // run and give the editor area a minimum size of zero.
    if (page && page->channel() == trip && page == editors->currentPage()) return;
    if (page) page->setChannel(trip);
    editors->showPage(page);
    editors->SetMinSize(page ? page->GetBestSize() : wxSize(0, 0));
    layOutAgain();
}

ChannelEditorPage* OdometerSetupPanel::pageFor(ScalingKind kind) {
    // Tested before the lookup because pages[kind] inserts a null entry, and leaveSetup uses each
    // entry without a null test.
    if (std::ranges::count(tripKinds, kind) == 0) return nullptr;
    ChannelEditorPage*& page = pages[kind];
    if (!page) {
        page = kind == ScalingKind::CountdownTimer ? new TimerEditor(editors)
                                                   : createChannelEditorPage(editors, kind);
        editors->addPage(page);
    }
    return page;
}
