#pragma once

#include "features/channels/channel_list_tab.h"

class ChannelEditor;

/// The page "Channels": all channels that the user computes with, and the editor of the selected one.
class ChannelsTab final : public ChannelListTab {
  public:
    explicit ChannelsTab(wxWindow* parent);

    ChannelEditor* const editor;

    void setSetup(const std::shared_ptr<Setup>& newSetup) override;
    bool copySensor() override;
    bool pasteSensor() override;
    bool Show(bool show = true) override;

  private:
    void showSelection() override;
};

/// Lets pickers and properties of other folders open the windows for channels. Called at program start.
void plugInChannelWindows();
