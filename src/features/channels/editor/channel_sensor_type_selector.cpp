/*
 * Offers the kinds of conversion as one group of radio buttons. The constructor creates them
 * hidden, setSetup() shows those that the display has, and select() marks the one that fits a
 * channel's state. A click emits picked with the button's kind, and nothing here stores it.
 */
#include "features/channels/editor/channel_sensor_type_selector.h"

#include "features/channels/editor/channel_editor_state.h"
#include "framework/base/translate.h"
#include "setup/model/setup.h"
#include "widgets/actions/help_id.h"
#include "widgets/buttons/label.h"
#include "widgets/inputs/radio_button.h"
#include "widgets/layout/scrolled_window.h"
#include "widgets/layout/sizer_chain.h"

ChannelSensorTypeSelector::ChannelSensorTypeSelector(wxWindow* parent, ChannelEditorMode mode)
    : Panel(parent),
      heading(new qwx::LabelDivider(this, quor::translate("Conversion Type"))),
      none(new qwx::RadioButton(this, {}, wxRB_GROUP)) {
    // Created first with wxRB_GROUP, so that the later buttons join its group and marking it
    // clears them.
    none->Hide();
    auto buttons = qwx::SizerChain::vertical(0);
    for (const ConversionChoice& choice : conversionChoices()) {
        if (mode == ChannelEditorMode::CanSignal && !choice.isForCanSignals) continue;
        auto* const button = new qwx::RadioButton(this, scalingKindName(choice.kind));
        quor::AssignHelpId(choice.helpKey, button);
        button->Hide();
        button->clicked.connect(this, [this, kind = choice.kind] { picked.emit(kind); });
        buttons.add(button);
        // Keeps a pointer into the list from conversionChoices(), which must therefore outlive the
        // panel.
        options.push_back({&choice, button});
    }
    auto column = qwx::SizerChain::vertical();
    column.add(heading, 0, wxEXPAND).add(buttons).add(new qwx::LabelDivider(this), 0, wxEXPAND);
    SetSizer(column.build());
}

void ChannelSensorTypeSelector::setSetup(const Setup& setup) {
    bool hasChanged = false;
    for (const Option& option : options)
        hasChanged |= option.button->Show(option.choice->isAvailableOn(setup.getDisplayType()));
    if (!hasChanged) return;
    InvalidateBestSize();
    qwx::layoutFromTop(this);
}

void ChannelSensorTypeSelector::select(const ChannelEditorState& state) {
    qwx::RadioButton* marked = none;
    for (const Option& option : options) {
        // A kind without a button, such as one left out for CAN signals, keeps the hidden button
        // marked.
        if (option.choice->kind == state.kind) marked = option.button;
        if (option.choice->kind == ScalingKind::EcuText) option.button->Enable(state.inputSuppliesEcuText);
    }
    // Also skips the scrolling below, so a refresh with the same kind doesn't move the user's
    // view.
    if (marked->GetValue()) return;
    marked->SetValue(true);
    if (auto* const column = dynamic_cast<qwx::ScrolledWindow*>(GetParent()); column && marked != none)
        column->reveal(*marked);
}

void ChannelSensorTypeSelector::SetLabel(const wxString& text) {
    heading->SetLabel(text);
}
