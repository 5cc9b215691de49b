#pragma once

#include <memory>
#include <vector>

#include "widgets/frames/dialog.h"

class ItemForm;
class SimChannel;

/// Edits the waveforms of the selected channels. The dialog isn't modal, and destroys itself when it is
/// closed.
class SimChannelPropertiesDialog final : public qwx::Dialog {
  public:
    explicit SimChannelPropertiesDialog(wxWindow* parent);

    void setChannels(std::vector<std::shared_ptr<SimChannel>> selected);

  private:
    std::vector<std::shared_ptr<SimChannel>> channels;
    wxWindow* const emptyLabel;
    ItemForm* const form;
};
