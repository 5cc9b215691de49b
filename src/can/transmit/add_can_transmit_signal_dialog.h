#pragma once

#include <optional>

#include "can/transmit/can_transmit_msg.h"
#include "setup/pickers/channel_selection_dialog.h"
#include "widgets/inputs/data_bound_combo_box.h"

namespace qwx {
class RadioButton;
}

/// Asks the user what to add to a message: channels, or one of the display's own values.
class AddCanTransmitSignalDialog final : public ChannelSelectionDialog {
  public:
    AddCanTransmitSignalDialog(wxWindow* parent, const CanTransmitMsg& message);

    /// Centres the dialog on a point of the screen, but keeps it within the screen.
    void placeAround(wxPoint anchor);
    /// Returns the chosen value of the display; empty if the user has chosen channels.
    std::optional<CanTransmitType> specialType() const;

    qwx::RadioButton* const specialButton;
    qwx::DataBoundComboBox<CanTransmitType>* const typeChoice;
    qwx::RadioButton* const channelButton;

  private:
    void choose(qwx::RadioButton& button);
};

/// Returns for each channel the item whose value a signal can send.
std::vector<quor::RCPtr<SetupItem>> canTransmitSourcesOf(const std::vector<UnifiedChannel*>& channels);
