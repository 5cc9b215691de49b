#pragma once

#include <memory>
#include <unordered_map>
#include <vector>

#include "framework/models/model.h"
#include "setup/channels/channel_name_index.h"
#include "setup/channels/setup_channel.h"
#include "setup/model/new_channels.h"

/// All channels of a setup, one for each item that stores a channel. The model owns the channel objects.
/// UnifiedChannelModel tells it when to update them.
class MasterChannelModel final : public quor::Model, private SetupNodeListener {
  public:
    explicit MasterChannelModel(Setup& setup);
    ~MasterChannelModel() override;

    /// Returns all channels. Measured and received ones come first.
    const std::vector<SetupChannel*>& channels() const { return order; }
    SetupChannel* findByName(const quor::String& name) const { return names.find(name); }
    std::span<SetupChannel* const> findAllByName(const quor::String& name) const {
        return names.findAll(name);
    }
    /// Returns null if the item isn't a channel.
    SetupChannel* channelOfItem(const quor::RCPtr<SetupItem>& item);
    /// Throws like `addChannel`.
    SetupChannel& createChannel(ChannelKind kind, const quor::String& name);

    // An update after changes of the setup consists of these steps, in this order.

    /// True if channels were added, removed, moved or changed.
    bool hasChanges() const { return needsListing || !arrivals.empty() || !changed.empty(); }
    /// Returns the channels whose items have been removed.
    std::vector<std::unique_ptr<SetupChannel>> takeRemoved();
    /// Adds the new channels to the list. True if the order of the others may have changed.
    bool updateOrder();
    /// Updates the channels whose items have changed, and then those that are computed from them.
    void reloadStale();
    /// Returns the new and changed channels. Some may be listed several times.
    std::vector<SetupChannel*> takeChanged();

    // Called by the channels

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
    /// Returns the rank of the last listed channel before this place in the group, or 0 if there is none.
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
    bool needsListing = true; // all channels have to be listed again
};
