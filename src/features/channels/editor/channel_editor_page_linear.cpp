/*
 * Shows the multiplier, the offset and two flags of a linear scaling, writes edits into the
 * channel's sensor and draws the scaling over an input range. Edits of the sensor, also those from
 * the dialog in calculate(), go through change(), which wraps them in a named step. refresh()
 * fills the fields from the sensor and then calls showChart(). The range isn't part of the sensor:
 * takeRange() stores it with the input channel if there is one, and showChart() reads it from
 * there or else from `rangeWithoutInput`.
 */
#include "features/channels/editor/channel_editor_page_linear.h"

#include <wx/wrapsizer.h>

#include "features/channels/editor/calculate_scalar_dialog.h"
#include "features/channels/editor/channel_conversion.h"
#include "features/channels/editor/conversion_chart.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_sensors.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/setup_channel.h"
#include "setup/sensors/sensor_items.h"
#include "widgets/buttons/button.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/inputs/check_box.h"
#include "widgets/inputs/double_edit.h"
#include "widgets/windows/run_guarded.h"

using qwx::SizerChain;

ChannelEditorPageLinear::ChannelEditorPageLinear(wxWindow* parent)
    : ChannelEditorPage(parent),
      calculateButton(controls.make<qwx::Button>("calculate", FindThemedPng("calculate"))),
      scalar(controls.number("scalar", 1)),
      offset(controls.number("offset")),
      isReciprocal(controls.make<qwx::CheckBox>("isReciprocal")),
      isSigned(controls.make<qwx::CheckBox>("isSigned")),
      chart(controls.make<ConversionChart>("chart")),
      minimum(controls.number("inputRangeMinimum")),
      maximum(controls.number("inputRangeMaximum", 1)) {
    layOut();
    // The kinds are asked for through functions, so the fields follow whichever channel is shown.
    // The ends of the range are input values, while the offset is in terms of the output.
    for (qwx::DoubleEdit* const end : {minimum, maximum})
        qwx::setNumberKind(*end, [this] { return inputKind(channelItem()); });
    qwx::setNumberKind(*offset, [this] { return outputKind(channelItem()); });
    // The unnamed last argument only carries a type: double() makes a handler for a number and
    // bool() one for a check box. `stepName` is kept as a bare pointer, so it must be a literal or
    // live as long as the connection.
    const auto writer = [this]<class Value>(const char* stepName, uint16_t vid, Value) {
        return [=, this](Value value) {
            change(stepName, [&](SetupItem& sensor) { sensor.changeValueT<Value>(vid, value); });
        };
    };
    scalar->valueCommitted.connect(this, writer("Change scale on %0", VID_MULTIPLIER, double()));
    offset->valueCommitted.connect(this, writer("Change offset on %0", VID_OFFSET, double()));
    isReciprocal->clicked.connect(this, writer("Change reciprocal on %0", VID_RECIPROCAL, bool()));
    isSigned->clicked.connect(this, writer("Change signed on %0", VID_SIGNED, bool()));
    minimum->valueCommitted.connect(this, &ChannelEditorPageLinear::takeRange);
    maximum->valueCommitted.connect(this, &ChannelEditorPageLinear::takeRange);
    calculateButton->clicked.connect(this, &ChannelEditorPageLinear::calculate);
}

void ChannelEditorPageLinear::layOut() {
    constexpr int centred = wxALIGN_CENTRE_VERTICAL;
    auto numbers = SizerChain::horizontal();
    numbers.add(calculateButton, 0, centred);
    numbers.add(controls.label("scalarLabel"), 0, centred).add(scalar, 0, centred);
    numbers.add(controls.label("offsetLabel"), 0, centred).add(offset, 0, centred);
    auto boxes = SizerChain::horizontal();
    boxes.add(isReciprocal, 0, centred).add(isSigned, 0, centred);
    auto* const values = new wxWrapSizer(wxHORIZONTAL, 0); // becomes two rows in a small window
    values->Add(numbers.build(), 0, wxRIGHT, qwx::defaultBorder());
    values->Add(boxes.build(), 0, centred);
    auto range = SizerChain::horizontal();
    // The spacer takes the free width and pushes the maximum to the right edge.
    range.add(SizerChain::vertical(0).add(minimum).add(controls.label("inputRangeMinimumLabel")))
        .addSpacer(0, 1);
    range.add(
        SizerChain::vertical(0).add(maximum).add(controls.label("inputRangeMaximumLabel"), 0, wxALIGN_RIGHT));
    auto content = SizerChain::vertical();
    content.add(controls.divider("box"), 0, wxEXPAND)
        .add(values, 0, wxEXPAND)
        .add(chart, 1, wxEXPAND)
        .add(range, 0, wxEXPAND);
    controls.setContent(content);
}

void ChannelEditorPageLinear::change(const char* stepName, const std::function<void(SetupItem&)>& edit) {
    if (!sensorItem()) return;
    write(stepName, [&] {
        SetupItem& item = *channelItem();
        // This must be read before the edit, which can turn an identity scalar into another one.
        const bool wasPassedOn = isIdentityScalar(sensorItem().get());
        // A common scalar is replaced by the channel's own one first; otherwise the edit would
        // reach other channels that use it.
        edit(hasCommonScalar(item) ? *unshareSensor(item) : *sensorItem());
        const quor::units::UnitID output = getNamedUnits(item);
        // The channel's named units go into the sensor only if the scalar wasn't the identity
        // before and the channel owns the sensor.
        if (!wasPassedOn && !output.isEmpty() && ownsSensor(item)) channel()->setSensorUnits(output);
    });
}

void ChannelEditorPageLinear::refresh() {
    const auto sensor = sensorItem();
    if (!sensor) return;
    scalar->setValue(getSensorMultiplier(*sensor));
    offset->setValue(getSensorOffset(*sensor));
    isReciprocal->SetValue(isSensorReciprocal(*sensor));
    isSigned->SetValue(isSensorSigned(*sensor));
    showChart();
}

void ChannelEditorPageLinear::showChart() {
    const auto sensor = sensorItem();
    if (!sensor) return;
    const SetupChannel* const input = sourceChannel();
    const EditorRange range = input ? getEditorRange(*input->item()) : rangeWithoutInput;
    // If the user has typed the greater number first, the fields stay as they are.
    if (const EditorRange typed = typedRange(); typed.low != range.low || typed.high != range.high) {
        minimum->setValue(range.low);
        maximum->setValue(range.high);
    }
    chart->setTitles(inputName(), channelName());
    chart->showScaling(ChannelScaling(sensor.get()), range);
}

EditorRange ChannelEditorPageLinear::typedRange() const {
    // The braces matter: minmax() of a list returns copies, while its form with two arguments
    // returns references. Fields with 5 and 0 give low 0 and high 5, so showChart() finds them
    // equal to a stored range of 0 to 5 and doesn't swap them.
    const auto [low, high] = std::minmax({minimum->value(), maximum->value()});
    return {low, high};
}

void ChannelEditorPageLinear::takeRange() {
    if (!mayWrite()) return;
    // The range is kept here even if there is an input, so it still applies when the input is
    // taken away later.
    rangeWithoutInput = typedRange();
    // Storing the range can lead to the deletion of this page, so showChart() runs only if the
    // page is still there.
    const quor::Guard self(this);
    if (const SetupChannel* const input = sourceChannel())
        runGuarded(this, [&] { setEditorRange(*input->item(), rangeWithoutInput); });
    if (self.isAlive()) showChart();
}

void ChannelEditorPageLinear::calculate() {
    const auto sensor = sensorItem();
    if (!sensor) return;
    CalculateScalarDialog dialog(this, ChannelScaling(sensor.get()), inputKind(channelItem()),
                                 outputKind(channelItem()));
    const quor::Guard self(this);
    // While the dialog is open, the page can go away or get another sensor, and then the result is
    // dropped. isAlive() is asked before sensorItem(), which needs the page.
    if (dialog.ShowModal() != wxID_OK || !self.isAlive() || sensor != sensorItem()) return;
    // Both numbers are set in one step, so they're undone together. `own` needn't be `sensor`, as
    // change() may have given the channel its own scalar.
    change("Changed scaling on %0", [&](SetupItem& own) {
        setSensorMultiplier(own, dialog.scaling().multiplier);
        setSensorOffset(own, dialog.scaling().offset);
    });
}
