/*
 * Lets the user pick two input channels and shows a units label beside each picker. Inputs are
 * numbered from 1, as are the references in the channel item, whereas `pickers` and `units` are
 * indexed from 0. A pick is written through `setSource`; `refresh` sets which channels can be
 * picked and then calls `followSetup`, which shows the current inputs.
 */
#include "features/channels/editor/channel_editor_pages_inputs.h"

#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/pickers/channel_picker.h"
#include "setup/pickers/kept_units_label.h"

ChannelEditorPageInputs::ChannelEditorPageInputs(wxWindow* parent, const char* helpGroup,
                                                 const std::array<Input, 2>& inputs)
    : ChannelEditorPage(parent), controls(this, helpGroup) {
    auto form = controls.form();
    for (const Input& input : inputs) {
        auto* const picker =
            pickers.emplace_back(controls.make<ChannelPicker>(input.pickerKey, 0, wxBORDER_THEME));
        picker->SetMinSize({controls.widthOfColumns(2), -1});
        auto field = qwx::SizerChain::horizontal();
        field.add(picker).add(units.emplace_back(new KeptUnitsLabel(this)), 0, wxALIGN_CENTRE_VERTICAL);
        form.add(controls.label(input.labelKey), 0, wxALIGN_CENTRE_VERTICAL).add(field, 0, wxEXPAND);
        // Read after the picker was appended, so the first gets 1 and the second 2. The handler
        // copies the number, as it runs long after this loop.
        const auto number = uint16_t(pickers.size());
        picker->channelChanged.connect(
            this, [this, number, stepName = input.stepName](UnifiedChannel* picked) {
                // Ignores picks that change nothing. An empty pick is compared with the reference
                // and not with `inputChannel`, which is also null if a reference leads to no
                // channel; clearing such a reference is still written.
                const bool isSame = picked ? picked == inputChannel(number)
                                           : !channelItem() || !channelItem()->hasReference(number);
                if (!isSame) write(stepName, [&] { channel()->setSource(number, picked); });
            });
    }
    controls.setContent(qwx::SizerChain::vertical().add(controls.divider("divider"), 0, wxEXPAND).add(form));
}

UnifiedChannel* ChannelEditorPageInputs::inputChannel(uint16_t number) const {
    SetupChannel* const source = channelItem() ? channel()->source(number) : nullptr;
    return source ? source->unifiedChannel() : nullptr;
}

void ChannelEditorPageInputs::refresh() {
    for (ChannelPicker* const picker : pickers) {
        picker->setModel(channelItem()
                             ? channel()->getSetup().part<UnifiedChannelModel>().getChannelFilterModel(
                                   ChannelFlag::Numeric)
                             : nullptr);
        // Keeps the edited channel from being picked as its own input.
        picker->setExcludedChannel(channel());
    }
    followSetup();
}

/// Updates the pickers, as undo may have restored an input.
void ChannelEditorPageInputs::followSetup() {
    uint16_t number = 0;
    for (ChannelPicker* const picker : pickers) {
        UnifiedChannel* const input = inputChannel(++number);
        // Null covers both an input that was never set and a reference without a channel, so the
        // picker gets the item and the number to tell them apart. A picker that already shows the
        // right channel is left alone.
        if (!input)
            picker->setReferenceOf(channelItem(), number);
        else if (picker->channel() != input)
            picker->setChannel(input);
        units[number - 1]->showInput(channelItem(), number);
    }
}
