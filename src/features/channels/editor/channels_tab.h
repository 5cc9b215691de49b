#pragma once

#include "features/channels/channel_list_tab.h"

class ChannelEditor;

/// The page "Channels": the channels that have no special page, and the editor of the selected one.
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

/// Registers the windows for channels, so that code in other folders can open them. Called when the program
/// starts.
void plugInChannelWindows();
