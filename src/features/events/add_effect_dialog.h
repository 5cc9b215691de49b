#pragma once

#include <vector>

#include "features/events/event_effect_model.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class AbstractModelGrid;
}

/// Lets the user choose some of the effects that a setup offers.
class AddEffectDialog final : public qwx::Dialog {
  public:
    AddEffectDialog(wxWindow* parent, std::shared_ptr<Setup> setup);

    /// Returns the selected effects in the order of the list.
    std::vector<EventEffectEntry> selectedEffects() const;

    qwx::AbstractModelGrid* const grid;
    qwx::Button* const okButton;

  private:
    EventEffectModel offered;
};
