#pragma once

#include "features/logic/logic_editor_tab.h"

/// The page "Notifications": the setup's notification channels, and the editor of the selected one.
class NotificationsTab final : public LogicEditorTab {
  public:
    explicit NotificationsTab(wxWindow* parent);
};
