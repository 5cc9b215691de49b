#pragma once

#include "setup/channels/channel_flags.h"
#include "setup/panels/item_list_model.h"

class UnifiedChannel;

/// The channels that the display monitors to detect missing CAN data. The model's group contains the hidden
/// gauges of the page for all screens. Each gauge with a channel that users can see is a row.
///
/// A gauge that also stores other settings loses only its channel when its row is removed.
class MonitorChannelModel final : public ItemListModel {
  public:
    /// The channels that can be monitored.
    static constexpr ChannelFilterWord channelFilter = FilterWord::Outputs | FilterWord::Inputs;

    MonitorChannelModel();

    /// Returns null if the setup has no page for all screens.
    static quor::RCPtr<SetupGroup> groupOf(const Setup& setup);
    /// Returns null if the gauge has no channel, or one that can't be monitored.
    static UnifiedChannel* channelOf(const SetupItem& gauge);

    /// Sets the gauge's channel. Null removes the channel and the row.
    static void setChannel(SetupItem& gauge, const quor::RCPtr<SetupItem>& channel);
    /// Adds channels in one undo step, except for those that are monitored already. Returns the new gauges.
    SetupItems addChannels(const std::vector<UnifiedChannel*>& channels) const;

  private:
    void eraseItem(SetupItem& gauge) override;
};
