/*
 * Shows a setup's lap timing through LapTimingSetup and writes it back as a whole. Whichever
 * control the user changes, apply() reads them together and stores them in one write() step.
 * showValues() goes the other way, and also enables the controls that suit the chosen mode. The
 * places in the array of pickers correspond to the numbers of LapTimingSetup::Input, so both
 * methods can loop over the inputs.
 */
#include "features/panels/lap_timing_setup_panel.h"

#include <cmath>

#include "features/panels/lap_timing_setup.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_picker.h"
#include "widgets/inputs/radio_button.h"
#include "widgets/inputs/spin_box.h"

using quor::String;
using qwx::RadioButton;
using qwx::SizerChain;

namespace {

// In seconds. The timeout is stored as milliseconds in 32 bits, so 4294967.295 is the largest that
// fits.
constexpr double longestBeaconTimeout = UINT32_MAX / 1000.0;
constexpr int widestTrack = 10000;

// The inputs are numbered from 1, so place 0 is Speed (1) and place 3 is Course (4).
LapTimingSetup::Input lapInputAt(size_t place) {
    return LapTimingSetup::Input(place + 1);
}

} // namespace

// wxRB_GROUP begins a new group of radio buttons, and the next button joins it. The order of
// creation therefore keeps the choice of mode apart from the choice of beacon type.
LapTimingSetupPanel::LapTimingSetupPanel(wxWindow* parent)
    : DeviceSetupPanel(parent, "LapTimingSetupPanel"),
      byBeacon(controls.make<RadioButton>("modeBeacon", String(), wxRB_GROUP)),
      byGps(controls.make<RadioButton>("modeGps")),
      beaconHeading(controls.divider("beaconTypeBox")),
      standardBeacon(controls.make<RadioButton>("beaconTypeStandard", String(), wxRB_GROUP)),
      aimBeacon(controls.make<RadioButton>("beaconTypeAIM")),
      timeoutLabel(controls.label("labelBeaconTimeout")),
      timeout(controls.make<qwx::SpinBoxDouble>("editBeaconTimeout", 0, longestBeaconTimeout, 15, 1)),
      inputs{createPicker("channelSpeed"), createPicker("channelGpsLongitude"),
             createPicker("channelGpsLatitude"), createPicker("channelGpsCourse")},
      trackWidth(controls.make<qwx::SpinBox>("editTrackWidth", 1, widestTrack, 10)) {
    layOut();
    for (RadioButton* const choice : {byBeacon, byGps, standardBeacon, aimBeacon})
        choice->clicked.connect(this, &LapTimingSetupPanel::apply);
    for (ChannelPicker* const input : inputs) input->channelChanged.connect(this, [this] { apply(); });
    timeout->valueChanged.connect(this, [this] { apply(); });
    trackWidth->valueChanged.connect(this, [this] { apply(); });
}

void LapTimingSetupPanel::layOut() {
    // The names are bound by place, so they have to follow the order in which the constructor
    // fills the array.
    const auto [speed, longitude, latitude, course] = inputs;
    auto gps = PageControls::form();
    controls.addRow(gps, "labelGpsLongitude", longitude);
    controls.addRow(gps, "labelGpsLatitude", latitude);
    controls.addRow(gps, "labelGpsCourse", course);
    controls.addRow(gps, "labelTrackWidth", trackWidth);

    auto page = SizerChain::vertical();
    page.add(new qwx::LabelDivider(body(), quor::translate("Lap Timing Mode")), 0, wxEXPAND);
    page.add(SizerChain::horizontal().add(byBeacon).add(byGps));
    page.add(beaconHeading, 0, wxEXPAND).add(SizerChain::horizontal().add(standardBeacon).add(aimBeacon));
    page.add(SizerChain::horizontal().add(timeoutLabel, 0, wxALIGN_CENTRE_VERTICAL).add(timeout));
    page.add(controls.divider("averageSpeedSetupBox"), 0, wxEXPAND);
    page.add(controls.label("labelSpeed"), 0, wxEXPAND).add(speed, 0, wxEXPAND);
    page.add(controls.divider("gpsModeSetupBox"), 0, wxEXPAND).add(gps, 0, wxEXPAND);
    controls.setContent(page);
}

bool LapTimingSetupPanel::showNode(const quor::RCPtr<SetupNode>& node) {
    // The collator is null if lap timing isn't available. Without the test of node, a null node
    // would match it.
    return node && getSetup() && node.get() == LapTimingSetup(*getSetup()).collator().get();
}

void LapTimingSetupPanel::offer(const DisplayTypeInfo& display) {
    // A timeout that is hidden here is also left out by apply(), so the stored value stays.
    for (wxWindow* const control : std::array<wxWindow*, 2>{timeoutLabel, timeout}) {
        control->Show(display.beaconTimeout.canBeAvailable());
        quor::setToolTipNote(*control, display.beaconTimeout.description());
    }
}

void LapTimingSetupPanel::showValues(Setup& setup) {
    const LapTimingSetup laps(setup);
    // Unset and Beacon both select the beacon button.
    const bool isGps = laps.lapPredictMode() == LapTimingSetup::Mode::Gps;
    (isGps ? byGps : byBeacon)->SetValue(true);
    (laps.useAimBeacon() ? aimBeacon : standardBeacon)->SetValue(true);
    for (wxWindow* const control : std::array<wxWindow*, 3>{beaconHeading, standardBeacon, aimBeacon})
        control->Enable(!isGps);
    // Stored milliseconds are shown as seconds: 15000 becomes 15.0.
    timeout->showValue(laps.beaconTimeout() / 1000.0);
    trackWidth->showValue(laps.trackWidth());
    trackWidth->Enable(isGps);
    for (size_t place = 0; place < inputs.size(); ++place) {
        ChannelPicker& input = *inputs[place];
        input.setReferenceOf(laps.collator(), uint16_t(lapInputAt(place)));
        const bool isForGps = lapInputAt(place) != LapTimingSetup::Input::Speed;
        input.Enable(isGps || !isForGps || input.showsMissingChannel()); // a missing channel can be removed
    }
}

void LapTimingSetupPanel::apply() {
    write(quor::translate("Change lap timing setup"), [this](Setup& setup) {
        const LapTimingSetup laps(setup);
        // Has to come first, as most setters do nothing while there is no collator.
        laps.ensureItems();
        laps.setTrackWidth(uint32_t(trackWidth->value()));
        laps.setUseAimBeacon(aimBeacon->GetValue());
        // Rounds to the nearest millisecond. Plain truncation would turn a product just below
        // 15100 into 15099.
        if (timeout->IsShown()) laps.setBeaconTimeout(uint32_t(std::llround(timeout->value() * 1000)));
        // Unset isn't written back: a setup that had it gets Beacon with the first change on this
        // page.
        laps.setLapPredictMode(byGps->GetValue() ? LapTimingSetup::Mode::Gps : LapTimingSetup::Mode::Beacon);
        // The place is tested before it's decremented, so the body sees 3, 2, 1 and 0, and the
        // unsigned counter isn't used after it wraps. A picker that shows a missing channel is
        // skipped, which leaves its reference untouched when another control changes.
        for (size_t place = inputs.size(); place-- > 0;)
            if (!inputs[place]->showsMissingChannel())
                laps.setInput(lapInputAt(place), chosenItem(*inputs[place], laps.input(lapInputAt(place))));
    });
}
