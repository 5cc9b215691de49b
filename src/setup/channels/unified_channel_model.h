#pragma once

#include <map>
#include <memory>
#include <unordered_set>
#include <vector>

#include "framework/models/random_access_model.h"
#include "setup/channels/channel_filter_model.h"
#include "setup/channels/default_channel_names.h"
#include "setup/channels/master_channel_model.h"
#include "setup/channels/unified_channel.h"

/// A single column with the names of the channels. Editing a name renames the channel.
class UnifiedChannelModelTraits : public quor::FieldTraitsColumns<std::unique_ptr<UnifiedChannel>> {
  public:
    UnifiedChannelModelTraits();
};

/// The channels of a setup as the user sees them: `setup.part<UnifiedChannelModel>()`. The model finds, adds,
/// renames and removes channels. Each edit is one undo step, and updates only the affected channels.
class UnifiedChannelModel final
    : public quor::VectorModel<std::unique_ptr<UnifiedChannel>, UnifiedChannelModelTraits> {
  public:
    explicit UnifiedChannelModel(Setup& setup);
    ~UnifiedChannelModel() override;

    Setup& getSetup() const { return setup; }

    /// Updates the model and the companions after changes of the setup.
    void update();
    /// Gives all channels the units that the user prefers.
    void applyUnitPreferences();

    MasterChannelModel& master() { return allChannels; }

    // These functions return null or an invalid index if there is no such channel.

    UnifiedChannel* findByName(const quor::String& name) const { return names.find(name); }
    /// Returns all channels with this name. An input and an output may have the same one.
    std::span<UnifiedChannel* const> findAllByName(const quor::String& name) const {
        return names.findAll(name);
    }
    /// Returns the channel with this name if it passes the filter.
    UnifiedChannel* findChannel(const quor::String& name, ChannelFilterWord filter);
    SetupChannel* channelOfItem(const quor::RCPtr<SetupItem>& item);
    UnifiedChannel* unifiedChannelOfItem(const quor::RCPtr<SetupItem>& item);
    /// Returns the row of the channel to which this member belongs.
    quor::ModelIndex indexOf(Channel* channel) const;
    /// Returns the list for a filter. All callers share the same one.
    quor::RefCountedGuardedPtr<ChannelFilterModel> getChannelFilterModel(ChannelFilterWord filter);

    /// Returns a free name for a new channel.
    quor::String defaultChannelName(ChannelKind kind) const;
    UnifiedChannel* createChannel(ChannelKind kind) { return createChannel(kind, defaultChannelName(kind)); }
    UnifiedChannel* createChannel(ChannelKind kind, const quor::String& name);
    /// Throws a quor::Exception if the channel can't have this name.
    void renameChannel(UnifiedChannel& channel, const quor::String& newName);
    void setPrimarySource(Channel& channel, Channel* source);
    /// Removes the selected channels. If one of them can't be removed, throws a quor::Exception and removes
    /// none.
    bool eraseSelection(const quor::ModelSelection& selection) override;
    bool eraseRow(int row) override { return eraseSelection(quor::ModelSelection(index(row, 0))); }

    // Called by the channels

    void reportDirty(UnifiedChannel& channel) { dirtyChannels.emplace_back(&channel); }
    void reportName(UnifiedChannel& channel, const quor::String& oldName);
    /// True if the channels can use their stored units.
    bool isUpToDate() const;

    // Signals for the lists. `changed` is emitted after them.

    /// Emitted before these channels are destroyed.
    quor::Signal<const std::vector<UnifiedChannel*>&> leaving;
    /// Emitted for new channels, and for those whose flags may have changed.
    quor::Signal<const std::vector<UnifiedChannel*>&> refreshed;
    /// Emitted if any row may have changed.
    quor::Signal<> reordered;

  private:
    void followChannels();
    void followPreferences();
    void followProtection();
    void regroup(std::vector<SetupChannel*> channels);
    void dissolve(const std::vector<UnifiedChannel*>& families);
    void settleDirtyChannels(bool isUpkeepDue);
    /// True if the channels that read this one have to be updated.
    bool settle(UnifiedChannel& channel, bool isUpkeepDue);
    /// Returns the reason why a channel can't have a name. Empty if it can.
    quor::String refusalOfName(const quor::String& name) const;

    Setup& setup;
    MasterChannelModel allChannels;
    ChannelNameIndex<UnifiedChannel> names;
    std::map<ChannelFilterWord, quor::GuardedPtr<ChannelFilterModel>> filterModels;
    std::vector<quor::GuardedPtr<UnifiedChannel>> dirtyChannels;
    mutable DefaultChannelNames defaultNames;

    std::map<quor::String, std::unordered_set<UnifiedChannel*>> channelsByQuantity;
    std::map<quor::String, quor::String> preferredUnits; // by quantity
    bool arePreferencesStale = true;
    bool hadBatch = false; // true after a batch of changes, in which channels kept their units
    bool isModelPortProtected = false;

    uint64_t knownChangeCount = 0;
    int round = 0; // the depth of nested updates
    bool isUpdating = false;
    bool hasNews = false; // true if `changed` has to be emitted
};

/// Returns the channel object of an item, or null if the item isn't a channel.
SetupChannel* channelOfItem(const quor::RCPtr<SetupItem>& item);
UnifiedChannel* unifiedChannelOfItem(const quor::RCPtr<SetupItem>& item);
/// Returns the channel's name and units. Empty if the item isn't a channel.
quor::String channelLabelOfItem(const quor::RCPtr<SetupItem>& item);

/// Makes all setups that are opened from now on create their channels. Called once, at program start.
void plugInChannels();
