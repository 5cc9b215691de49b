#pragma once

#include "setup/channels/channel_flags.h"
#include "setup/panels/item_list_model.h"

class UnifiedChannel;

/// The channels that the display monitors to detect missing CAN data. Each row is a hidden gauge on
/// PAGE_ALL_SCREENS.
class MonitorChannelModel final : public ItemListModel {
  public:
    /// The channels that can be monitored.
    static constexpr ChannelFilterWord channelFilter = FilterWord::Outputs | FilterWord::Inputs;

    MonitorChannelModel();

    /// Returns the gauges on PAGE_ALL_SCREENS, or null if the setup doesn't have that page.
    static quor::RCPtr<SetupGroup> groupOf(const Setup& setup);
    /// Returns null if the gauge has no channel that can be monitored.
    static UnifiedChannel* channelOf(const SetupItem& gauge);

    /// Sets the gauge's channel. Null removes the channel and the row.
    static void setChannel(SetupItem& gauge, const quor::RCPtr<SetupItem>& channel);
    /// Adds channels in one undo step, except for those that are monitored already. Returns the new gauges.
    SetupItems addChannels(const std::vector<UnifiedChannel*>& channels) const;

  private:
    void eraseItem(SetupItem& gauge) override;
};
