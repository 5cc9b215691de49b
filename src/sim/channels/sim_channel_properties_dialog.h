#pragma once

#include <memory>
#include <vector>

#include "widgets/frames/dialog.h"

class ItemForm;
class SimChannel;

/// The waveforms of the selected channels. It stays open beside their table, and destroys itself.
class SimChannelPropertiesDialog final : public qwx::Dialog {
  public:
    explicit SimChannelPropertiesDialog(wxWindow* parent);

    void setChannels(std::vector<std::shared_ptr<SimChannel>> selected);

  private:
    std::vector<std::shared_ptr<SimChannel>> channels;
    wxWindow* const emptyLabel;
    ItemForm* const form;
};
