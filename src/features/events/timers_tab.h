#pragma once

#include "features/channels/channel_list_tab.h"

class TimerEditor;

/// The page that lists the timers of the setup, and edits the selected one.
class TimersTab final : public ChannelListTab {
  public:
    explicit TimersTab(wxWindow* parent);

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;

    TimerEditor* const editor;

  private:
    void showSelection() override;
};
