#pragma once

#include <optional>

#include "can/transmit/can_transmit_msg.h"
#include "setup/pickers/channel_selection_dialog.h"
#include "widgets/inputs/data_bound_combo_box.h"

namespace qwx {
class RadioButton;
}

/// Asks what a message is to send more: channels, or one of the display's own values.
class AddCanTransmitSignalDialog final : public ChannelSelectionDialog {
  public:
    AddCanTransmitSignalDialog(wxWindow* parent, const CanTransmitMsg& message);

    /// Centres it on a point of the screen, as far as the screen has room.
    void placeAround(wxPoint anchor);
    /// Nothing when the user wants channels.
    std::optional<CanTransmitType> specialType() const;

    qwx::RadioButton* const specialButton;
    qwx::DataBoundComboBox<CanTransmitType>* const typeChoice;
    qwx::RadioButton* const channelButton;

  private:
    void choose(qwx::RadioButton& button);
};

/// Of each channel, the item that a signal reads.
std::vector<quor::RCPtr<SetupItem>> canTransmitSourcesOf(const std::vector<UnifiedChannel*>& channels);
