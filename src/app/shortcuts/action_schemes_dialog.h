#pragma once

#include "app/shortcuts/action_schemes.h"
#include "widgets/frames/dialog.h"

class ActionGroupModel;

namespace qwx {
class Button;
class ModelGridAuto;
} // namespace qwx

/// Keeps shortcuts under names, and exchanges them with other users. Files change at once.
class ActionSchemesConfigDialog final : public qwx::Dialog {
  public:
    /// The shortcuts are those that are saved.
    ActionSchemesConfigDialog(wxWindow* parent, ActionGroupModel& shortcuts,
                              const std::vector<ActionScheme>& schemes);

  private:
    void layOut();
    void updateButtons();
    /// Null when none is selected.
    ActionScheme* selectedScheme();
    /// Whether a file may be written, which may have to replace another one.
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
