/*
 * Adds an initial state to the triggered page, written to `VID_BOOL` as soon as it is picked, and
 * a single row of triggers that toggle the channel.
 */
#include "features/channels/editor/channel_editor_page_toggle.h"

#include "framework/base/translate.h"

ChannelEditorPageToggle::ChannelEditorPageToggle(wxWindow* parent)
    : ChannelEditorPageTriggered(parent, "ChannelEditorPageToggle"),
      initialState(controls.make<qwx::DataBoundComboBox<bool>>("initialState")) {
    initialState->appendItems({{quor::translate("false"), false}, {quor::translate("true"), true}});
    initialState->valueChanged.connect(this, [this](bool isOn) {
        write("Change initial state on %0", [&] { channelItem()->changeValueT<bool>(VID_BOOL, isOn); });
    });
    auto values = controls.form();
    controls.addRow(values, "initialStateLabel", initialState);
    layOut(values, {{"triggerToggleLabel", EventEffectCode::Toggle}});
}

void ChannelEditorPageToggle::showValues() {
    // An item without a stored `VID_BOOL` is shown as true.
    initialState->selectValue(channelItem()->getBool(VID_BOOL, true));
}
