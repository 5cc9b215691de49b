#pragma once

#include "app/shortcuts/action_schemes.h"
#include "widgets/frames/dialog.h"

class ActionGroupModel;

namespace qwx {
class Button;
class ModelGridAuto;
} // namespace qwx

/// Manages schemes of shortcuts, and exports and imports them. All changes are saved at once.
class ActionSchemesConfigDialog final : public qwx::Dialog {
  public:
    /// `shortcuts` are stored in the schemes that the user saves here.
    ActionSchemesConfigDialog(wxWindow* parent, ActionGroupModel& shortcuts,
                              const std::vector<ActionScheme>& schemes);

  private:
    void layOut();
    void updateButtons();
    /// Returns null if no scheme is selected.
    ActionScheme* selectedScheme();
    /// True if the file doesn't exist, or if the user agrees to replace it.
    bool mayReplace(const quor::String& path, const quor::String& question);

    void saveNew();
    void save();
    void rename();
    void remove();
    void importScheme();
    void exportScheme();
    void addScheme(const ActionScheme& scheme);

    ActionGroupModel& shortcuts;
    ActionSchemeModel schemes;
    qwx::ModelGridAuto* const grid;
    std::vector<qwx::Button*> selectionButtons;
};
