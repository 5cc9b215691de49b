#pragma once

#include <memory>
#include <unordered_map>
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
    std::span<SetupChannel* const> findAllByName(const quor::String& name) const {
        return names.findAll(name);
    }
    /// Null for an item that is no channel.
    SetupChannel* channelOfItem(const quor::RCPtr<SetupItem>& item);
    /// Throws as `addChannel` does.
    SetupChannel& createChannel(ChannelKind kind, const quor::String& name);

    // Following the setup takes these steps, in this order.

    /// Whether channels came, went, moved or changed.
    bool hasChanges() const { return needsListing || !arrivals.empty() || !changed.empty(); }
    /// Hands over the channels whose items are gone. Their ranks count until the next step.
    std::vector<std::unique_ptr<SetupChannel>> takeRemoved();
    /// Lists the new channels. Answers whether the others may have another order now.
    bool updateOrder();
    /// Reads the channels whose items have changed, and all that are computed from them, each after those
    /// that it reads.
    void reloadStale();
    /// The channels that are new or have changed, some of them repeatedly.
    std::vector<SetupChannel*> takeChanged();

    // For the channels

    void reportStale(SetupChannel& channel);
    void reportName(SetupChannel& channel, const quor::String& oldName);

    quor::String getText(const quor::ModelIndex& index,
                         quor::ValueRole role = quor::ValueRole::Text) const override;
    int rowCount(const quor::ModelIndex& parent = {}) const override;

  private:
    void onNodeEvent(const SetupNodeEvent& event) override;
    SetupChannel& findOrCreate(const quor::RCPtr<SetupItem>& item);
    void listAll();
    void listArrival(const SetupItem& item);
    /// Of the last listed channel before an item's place in its group; 0 when there is none.
    uint64_t rankBefore(const SetupGroup& group, uint32_t index) const;
    void spreadRanks();

    Setup& setup;
    const quor::RCPtr<SetupItem> root;
    ChannelNameIndex<SetupChannel> names;
    std::unordered_map<const SetupChannel*, std::unique_ptr<SetupChannel>> owned;
    std::vector<SetupChannel*> order;
    std::vector<quor::RCPtr<SetupItem>> arrivals;
    std::vector<quor::GuardedPtr<SetupChannel>> stale;
    std::vector<quor::GuardedPtr<SetupChannel>> changed;
    bool needsListing = true; // of all channels anew
};
