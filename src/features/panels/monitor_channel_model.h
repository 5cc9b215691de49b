#pragma once

#include "setup/channels/channel_flags.h"
#include "setup/panels/item_list_model.h"

class UnifiedChannel;

/// The channels by which the display sees that CAN data arrive. Its group holds the hidden gauges of the page
/// for all screens; each one that names a channel which users can see is a row.
///
/// Gauges that keep other settings may name a channel too. Those lose nothing but the channel.
class MonitorChannelModel final : public ItemListModel {
  public:
    /// What can be monitored.
    static constexpr ChannelFilterWord channelFilter = FilterWord::Outputs | FilterWord::Inputs;

    MonitorChannelModel();

    /// Null for a setup without that page.
    static quor::RCPtr<SetupGroup> groupOf(const Setup& setup);
    /// Null when the gauge names none, or one that can't be monitored.
    static UnifiedChannel* channelOf(const SetupItem& gauge);

    /// Null leaves the gauge without a channel, and so takes its row away.
    static void setChannel(SetupItem& gauge, const quor::RCPtr<SetupItem>& channel);
    /// In one undo step. Answers the new gauges: a channel that is monitored already gets none.
    SetupItems addChannels(const std::vector<UnifiedChannel*>& channels) const;

  private:
    void eraseItem(SetupItem& gauge) override;
};
