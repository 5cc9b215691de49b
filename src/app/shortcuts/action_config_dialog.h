#pragma once

#include "app/shortcuts/action_groups.h"
#include "app/shortcuts/action_schemes.h"
#include "widgets/frames/dialog.h"

namespace qwx {
class Button;
class ComboBox;
class Label;
class ModelGridAuto;
} // namespace qwx

/// Lets the user change the shortcuts of commands. They take effect with "OK". The dialog isn't modal, and
/// deletes itself when it ends.
class ActionConfigDialog final : public qwx::Dialog {
  public:
    /// The actions must outlive the dialog.
    ActionConfigDialog(wxWindow* parent, MainFrameActions& actions);

    /// Saves and applies the shortcuts. If that fails, shows the reason and returns false, so that the dialog
    /// stays open.
    bool TransferDataFromWindow() override;

  private:
    void layOut();
    void fillSchemes();
    void onSchemeChosen(int index);
    void configureSchemes();
    void showGroup();
    void onActionSelected();
    ActionInfo* selectedAction() const;
    void changeShortcut(const wxAcceleratorEntry& shortcut);
    void captureShortcut();
    void refresh();

    ActionGroupModel groups;
    std::vector<ActionScheme> schemes;
    quor::RCPtr<ActionGroup> shownGroup;
    qwx::ComboBox* const schemeBox;
    qwx::ModelGridAuto* const groupGrid;
    qwx::ModelGridAuto* const actionGrid;
    qwx::Label* const shortcut;
    qwx::Button* const setupButton;
    qwx::Button* const clearButton;
};
