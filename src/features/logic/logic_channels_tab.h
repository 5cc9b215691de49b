#pragma once

#include "features/logic/logic_editor_tab.h"
#include "framework/base/signal.h"

/// The page "Logic Channels": the setup's logic channels, and the editor of the selected one. If the display
/// has alarm LEDs, the list has a column for each.
class LogicChannelsTab final : public LogicEditorTab {
  public:
    explicit LogicChannelsTab(wxWindow* parent);

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;

  private:
    quor::SignalConnection ledsChanged;
};
