/*
 * Shows a form with the properties of the selected channels that can be set, or a label if there
 * are none. A new selection first empties the form, then replaces the shared channel list, then
 * fills the form again. The form knows just the items, so its callback searches that list for the
 * channel behind an item.
 */
#include "sim/channels/sim_channel_properties_dialog.h"

#include "framework/base/translate.h"
#include "setup/panels/item_form.h"
#include "sim/channels/sim_channel.h"
#include "widgets/buttons/label.h"
#include "widgets/layout/sizer_chain.h"

SimChannelPropertiesDialog::SimChannelPropertiesDialog(wxWindow* parent)
    : Dialog(parent, quor::translate("Simulator Channel Properties"),
             wxDEFAULT_DIALOG_STYLE | wxRESIZE_BORDER, "SimChannelPropertiesDialog"),
      emptyLabel(new qwx::Label(this, quor::translate("No channels selected."))),
      form(new ItemForm(this, [this](Properties& set, const ItemForm::Item& item) {
          const auto found = std::ranges::find(channels, item, &SimChannel::item);
          if (found != channels.end()) (*found)->defineProperties(set);
      })) {
    setDestroyWhenEnded(true);
    form->Hide();
    auto content = qwx::SizerChain::vertical();
    content.add(emptyLabel).add(form, 1, wxEXPAND);
    setContent(content, FromDIP(wxSize(400, 300)), "SimChannelPropertiesDialog/geometry");
}

void SimChannelPropertiesDialog::setChannels(std::vector<std::shared_ptr<SimChannel>> selected) {
    if (selected == channels) return;
    form->setItems({}); // text that is being typed is still written to its channel
    // The new list must be in place before the form gets its items, as the form's callback
    // searches it. An item that isn't found there gets no properties.
    channels = std::move(selected);
    std::vector<ItemForm::Item> items;
    for (const auto& channel : channels)
        if (channel->isSettable()) items.push_back(channel->item());
    form->setItems(items);
    emptyLabel->SetLabel(
        quor::translate(channels.empty() ? "No channels selected." : "Computed channels have no waveform."));
    emptyLabel->Show(form->items().empty());
    form->Show(!form->items().empty());
    Layout();
}
