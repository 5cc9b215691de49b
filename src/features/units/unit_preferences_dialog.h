#pragma once

#include <memory>

#include "widgets/frames/dialog.h"

class Setup;
class UnitPreferences;

namespace qwx {
class AbstractModelGrid;
class Button;
class CheckBox;
} // namespace qwx

/// Shows the unit that the user of a setup prefers for each quantity. Every change is made at once, and can
/// be undone.
///
/// It isn't modal, destroys itself when it ends, and keeps the setup until then.
class UnitPreferencesDialog final : public qwx::Dialog {
  public:
    UnitPreferencesDialog(wxWindow* parent, std::shared_ptr<Setup> setup);
    ~UnitPreferencesDialog() override;

  private:
    void layOut();
    void choosePreset();
    void setAutoApply(bool isOn);
    bool confirmAutoApply();
    void showAutoApply();

    const std::shared_ptr<Setup> setup;
    UnitPreferences& preferences;
    qwx::AbstractModelGrid* const grid;
    qwx::CheckBox* const autoApply;
    qwx::Button* const presets;
};
