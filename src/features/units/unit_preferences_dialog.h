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

/// Edits the user's preferred unit for each quantity in a setup. Every change takes effect at once, and can
/// be undone.
///
/// The dialog isn't modal, deletes itself when it ends, and keeps the setup alive until then.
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
