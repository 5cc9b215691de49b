#pragma once

#include "features/events/event_effect_selected_model.h"
#include "framework/models/settings_properties.h"
#include "screens/library/screens_list_grid_ui.h"
#include "setup/panels/app_panel.h"
#include "widgets/grid/generic_model_editor.h"

/// The page "Events", on which the user decides what buttons and channels do. It has three lists side by
/// side: the screens, the actions, and the effects of the selected action on the selected screen.
class EventsTab final : public AppPanel {
  public:
    explicit EventsTab(wxWindow* parent);
    ~EventsTab() override;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    /// Selects the screen, the action and the effect of a keypad event.
    bool showNode(const quor::RCPtr<SetupNode>& node) override;
    bool canDelete() override;
    bool deleteSelection() override;

    ScreensListGridUI screens;
    qwx::AbstractModelGrid& actionsGrid() const { return *actionList; }
    qwx::GenericModelEditor effectsEditor;

  private:
    wxSizer* createScreens();
    void createActions();
    wxSizer* createEffects();
    void layOut(wxSizer* screensColumn, wxSizer* effectsColumn);

    void onScreenSelected();
    void designScreen();
    void onActionSelected();
    void selectActionAgain();
    void updateButtons();
    void addEffects();

    EventActionModel actions;
    EventEffectSelectedModel effects;
    qwx::AbstractModelGrid* actionList = nullptr;
    bool areActionsChanging = false;
    quor::SettingsProperties settings;
};
