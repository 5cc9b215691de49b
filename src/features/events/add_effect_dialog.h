#pragma once

#include <vector>

#include "features/events/event_effect_model.h"
#include "framework/models/model_proxy_hide.h"
#include "widgets/frames/dialog.h"
#include "widgets/inputs/model_search_ui.h"

namespace qwx {
class AbstractModelGrid;
}

/// Lets the user search the effects that a setup offers, and choose some.
class AddEffectDialog final : public qwx::Dialog {
  public:
    AddEffectDialog(wxWindow* parent, std::shared_ptr<Setup> setup);
    ~AddEffectDialog() override;

    /// In the order of the list.
    std::vector<EventEffectEntry> selectedEffects() const;

  private:
    EventEffectModel offered;
    quor::ModelProxyHide found;
    qwx::ModelSearchUI search;
    wxSizer* const searchRow;

  public:
    qwx::AbstractModelGrid* const grid;
    qwx::Button* const okButton;
};
