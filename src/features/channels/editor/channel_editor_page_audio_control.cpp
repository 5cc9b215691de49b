/*
 * Shows and writes the volume settings in a channel's item: a type, and a repeat period whose
 * field is enabled for Up/Down only. refresh() loads the stored properties into the controls. A
 * change in either control runs apply(), which writes both properties together, so the control
 * that the user didn't touch must already hold the current value.
 */
#include "features/channels/editor/channel_editor_page_audio_control.h"

#include "framework/base/translate.h"
#include "setup/sensors/sensor_properties.h"
#include "widgets/buttons/icon_label.h"
#include "widgets/graphics/find_icon.h"

namespace {

constexpr uint32_t volumeUpDown = 0;
constexpr uint32_t volumeAbsolute = 1;

} // namespace

ChannelEditorPageAudioControl::ChannelEditorPageAudioControl(wxWindow* parent)
    : ChannelEditorPage(parent),
      type(controls.make<qwx::DataBoundComboBox<uint32_t>>("type")),
      repeatRateLabel(controls.label("repeatRateLabel")),
      repeatRate(controls.make<qwx::UIntEdit>("repeatRate")) {
    type->appendItems(
        {{quor::translate("Up/Down"), volumeUpDown}, {quor::translate("Absolute"), volumeAbsolute}});
    repeatRate->setAllowEmpty(true);
    repeatRate->SetMinSize({controls.widthOfColumns(1), -1});
    type->valueChanged.connect(this, &ChannelEditorPageAudioControl::apply);
    repeatRate->valueCommitted.connect(this, &ChannelEditorPageAudioControl::apply);

    auto form = controls.form();
    controls.addRow(form, "typeLabel", type);
    form.add(repeatRateLabel, 0, wxALIGN_CENTRE_VERTICAL).add(repeatRate, 0, wxEXPAND);
    auto content = qwx::SizerChain::vertical();
    content.add(controls.divider("dividerInfo"), 0, wxEXPAND);
    content.add(controls.make<qwx::IconLabel>("infoLabel", FindThemedPng("info")));
    controls.setContent(content.add(controls.divider("dividerOptions"), 0, wxEXPAND).add(form));
}

void ChannelEditorPageAudioControl::refresh() {
    const auto item = channelItem();
    // Without an item, the controls keep what they showed last.
    if (!item) return;
    AudioControlSensorProperties values;
    values.type.load(*item);
    values.repeatPeriod.load(*item);
    type->selectValue(values.type.value());
    repeatRate->setValue(values.repeatPeriod.value());
    // The type loaded from the item decides this, not the combo box: 0 enables the period and 1
    // disables it. A disabled field still shows the stored period.
    repeatRateLabel->Enable(values.type.value() == volumeUpDown);
    repeatRate->Enable(values.type.value() == volumeUpDown);
}

void ChannelEditorPageAudioControl::apply() {
    write("Configure Audio Control: %0", [this] {
        AudioControlSensorProperties values;
        // With nothing selected, the type falls back to 0, Up/Down. The period is written for
        // either type, even while its field is disabled.
        values.type.set(*channelItem(), type->value().value_or(volumeUpDown));
        values.repeatPeriod.set(*channelItem(),
                                PageControls::limited<uint16_t>(repeatRate, repeatRate->value()));
    });
}
