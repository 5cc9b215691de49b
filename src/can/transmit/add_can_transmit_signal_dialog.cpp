/*
 * Puts two radio buttons and a list of special types above the channel grid of
 * `ChannelSelectionDialog`. Every way of choosing, by button, list or grid, ends in `choose`,
 * which keeps the buttons and OK in step. Afterwards the caller asks `specialType`, and if that is
 * empty, takes the selected channels, which `canTransmitSourcesOf` turns into setup items.
 */
#include "can/transmit/add_can_transmit_signal_dialog.h"

#include <wx/display.h>

#include "can/transmit/can_transmit_signal_properties.h"
#include "framework/base/translate.h"
#include "setup/channels/setup_channel.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "widgets/buttons/button.h"
#include "widgets/grid/empty_notice.h"
#include "widgets/grid/model_grid.h"
#include "widgets/inputs/radio_button.h"
#include "widgets/layout/sizer_chain.h"

AddCanTransmitSignalDialog::AddCanTransmitSignalDialog(wxWindow* parent, const CanTransmitMsg& message)
    : ChannelSelectionDialog(parent,
                             message.item()->getSetup().part<UnifiedChannelModel>().getChannelFilterModel(
                                 canTransmitSourceFilter),
                             {.isMultiple = true}),
      specialButton(new qwx::RadioButton(this, quor::translate("Special Type"), wxRB_GROUP)),
      typeChoice(new qwx::DataBoundComboBox<CanTransmitType>(this)),
      channelButton(new qwx::RadioButton(this, quor::translate("Channel"))) {
    new qwx::EmptyNotice(
        channelGrid(),
        quor::translate("No matching channel can be sent. For a text channel, send its Primary Input."));
    // The special types on offer depend on whether the message has the DBC format.
    typeChoice->appendItems(specialTypeChoices(message.isDbcFormat()));
    typeChoice->setSelection(0);
    choose(*channelButton);
    typeChoice->valueChanged.connect(this, [this] { choose(*specialButton); });
    // Opening the list chooses "Special Type", as the user may want the type that is already shown.
    typeChoice->Bind(wxEVT_COMBOBOX_DROPDOWN, [this](wxEvent& event) {
        event.Skip();
        choose(*specialButton);
    });
    // Selecting a row switches back to "Channel", so the grid can be used without clicking the
    // button first.
    channelGrid().gridSelectionChanged.connect(this, [this] { choose(*channelButton); });
    for (qwx::RadioButton* const button : {specialButton, channelButton})
        button->clicked.connect(this, [this, button] { choose(*button); });

    auto top = qwx::SizerChain::vertical();
    top.add(qwx::SizerChain::horizontal().add(specialButton, 0, wxALIGN_CENTRE_VERTICAL).add(typeChoice, 1),
            0, wxEXPAND);
    GetSizer()->Insert(0, top.add(channelButton).build(), 0, wxEXPAND | wxLEFT | wxTOP | wxRIGHT,
                       qwx::defaultBorder());
    // Grows the window only as far as the inserted rows need it. A window that is already large
    // enough keeps its size.
    wxSize size = GetSize();
    size.IncTo(GetSizer()->ComputeFittingWindowSize(this));
    SetSize(size);
    Layout();
}

// The one place that sets the state of OK: a special type can be accepted at once, but channels
// only when the grid has a selection.
void AddCanTransmitSignalDialog::choose(qwx::RadioButton& button) {
    button.SetValue(true);
    acceptButton().Enable(&button == specialButton || !channelGrid().selection().isEmpty());
}

void AddCanTransmitSignalDialog::placeAround(wxPoint anchor) {
    // `GetFromPoint` gives a negative number for a point outside all screens. The first screen is
    // used then.
    const wxRect room = wxDisplay(unsigned(std::max(wxDisplay::GetFromPoint(anchor), 0))).GetClientArea();
    const wxSize size = GetSize();
    const wxPoint corner = anchor - size / 2;
    // The outer `max` comes last, so a dialog larger than the screen keeps its top left corner
    // visible. For example, on a screen from 0 to 1920, a dialog 600 wide around x = 1800 would
    // start at 1500, and is moved to 1320.
    Move(std::max(room.x, std::min(corner.x, room.x + room.width - size.x)),
         std::max(room.y, std::min(corner.y, room.y + room.height - size.y)));
}

std::optional<CanTransmitType> AddCanTransmitSignalDialog::specialType() const {
    return specialButton->GetValue() ? typeChoice->value() : std::nullopt;
}

// Takes the first member of each channel that passes the filter. A channel without one is skipped,
// so the result can be shorter than the input, and positions in the two lists needn't match.
// Duplicates are kept.
std::vector<quor::RCPtr<SetupItem>> canTransmitSourcesOf(const std::vector<UnifiedChannel*>& channels) {
    std::vector<quor::RCPtr<SetupItem>> items;
    for (UnifiedChannel* const channel : channels)
        if (const SetupChannel* const member = channel->firstMatching(canTransmitSourceFilter))
            items.push_back(member->item());
    return items;
}
