#pragma once

#include <memory>
#include <vector>

#include "framework/models/model.h"
#include "setup/channels/channel_name_index.h"
#include "setup/channels/setup_channel.h"
#include "setup/model/new_channels.h"

/// All channels of a setup, one for each item that is measured, received or computed. It owns them and
/// follows the setup: UnifiedChannelModel tells it when to.
class MasterChannelModel final : public quor::Model, private SetupNodeListener {
  public:
    explicit MasterChannelModel(Setup& setup);
    ~MasterChannelModel() override;

    /// What is measured or received comes first.
    const std::vector<SetupChannel*>& channels() const { return order; }
    SetupChannel* findByName(const quor::String& name) const { return names.find(name); }
    /// Null for an item that is no channel.
    SetupChannel* channelOfItem(const quor::RCPtr<SetupItem>& item);
    /// Throws as `addChannel` does.
    SetupChannel& createChannel(ChannelKind kind, const quor::String& name);

    /// Whether channels came, went or moved since the last `updateOrder`.
    bool isOrderStale() const { return orderIsStale; }
    void updateOrder();
    StaleChannels& staleChannels() { return stale; }
    /// For channels: keeps the names findable.
    void reportName(SetupChannel& channel, const quor::String& oldName);

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    int rowCount(const quor::ModelIndex& parent = {}) const override;

  private:
    void onNodeEvent(const SetupNodeEvent& event) override;
    SetupChannel& findOrCreate(const quor::RCPtr<SetupItem>& item);
    void dropRemoved();

    Setup& setup;
    const quor::RCPtr<SetupItem> root;
    StaleChannels stale;
    ChannelNameIndex<SetupChannel> names;
    std::vector<std::unique_ptr<SetupChannel>> owned;
    std::vector<SetupChannel*> order;
    bool orderIsStale = true;
};
