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

/// One column with the channels' names. Writing a name renames the channel.
class UnifiedChannelModelTraits : public quor::FieldTraitsColumns<std::unique_ptr<UnifiedChannel>> {
  public:
    UnifiedChannelModelTraits();
};

/// The channels of a setup as the user sees them: `setup.part<UnifiedChannelModel>()`. Here they are added,
/// found, renamed and removed, each in one undo step. An edit costs what it touches, however many
/// channels there are.
class UnifiedChannelModel final
    : public quor::VectorModel<std::unique_ptr<UnifiedChannel>, UnifiedChannelModelTraits> {
  public:
    explicit UnifiedChannelModel(Setup& setup);
    ~UnifiedChannelModel() override;

    Setup& getSetup() const { return setup; }

    /// Takes in all that the setup has changed since the last time. The setup's events call it. After an edit
    /// it keeps up the companions, in the edit's step; after undo and redo it writes nothing.
    void update();
    /// Gives all channels the units that the user prefers now.
    void applyUnitPreferences();

    MasterChannelModel& master() { return allChannels; }

    // What isn't found is null or the invalid index.

    UnifiedChannel* findByName(const quor::String& name) const { return names.find(name); }
    /// An input and an output may have the same one.
    std::span<UnifiedChannel* const> findAllByName(const quor::String& name) const {
        return names.findAll(name);
    }
    /// The channel of a name, if a list with the filter has it.
    UnifiedChannel* findChannel(const quor::String& name, ChannelFilterWord filter);
    SetupChannel* channelOfItem(const quor::RCPtr<SetupItem>& item);
    UnifiedChannel* unifiedChannelOfItem(const quor::RCPtr<SetupItem>& item);
    /// Any member of a channel finds its row.
    quor::ModelIndex indexOf(Channel* channel) const;
    /// One list for each filter, for all who ask.
    quor::RefCountedGuardedPtr<ChannelFilterModel> getChannelFilterModel(ChannelFilterWord filter);

    /// A free name for a new channel.
    quor::String defaultChannelName(ChannelKind kind) const;
    UnifiedChannel* createChannel(ChannelKind kind) { return createChannel(kind, defaultChannelName(kind)); }
    UnifiedChannel* createChannel(ChannelKind kind, const quor::String& name);
    /// Throws a quor::Exception for a name that can't be had, and changes nothing then.
    void renameChannel(UnifiedChannel& channel, const quor::String& newName);
    void setPrimarySource(Channel& channel, Channel* source);
    /// Throws a quor::Exception, and removes none, when one of them must stay.
    bool eraseSelection(const quor::ModelSelection& selection) override;
    bool eraseRow(int row) override { return eraseSelection(quor::ModelSelection(index(row, 0))); }

    // For the channels

    void reportDirty(UnifiedChannel& channel) { dirtyChannels.emplace_back(&channel); }
    void reportName(UnifiedChannel& channel, const quor::String& oldName);
    /// Whether the units that settled channels have noted are still theirs.
    bool isUpToDate() const;

    // For the lists. `changed` follows.

    /// These are about to go.
    quor::Signal<const std::vector<UnifiedChannel*>&> leaving;
    /// These are new, or may have other flags.
    quor::Signal<const std::vector<UnifiedChannel*>&> refreshed;
    /// Any row may have changed.
    quor::Signal<> reordered;

  private:
    void followChannels();
    void followPreferences();
    void followProtection();
    void regroup(std::vector<SetupChannel*> channels);
    void dissolve(const std::vector<UnifiedChannel*>& families);
    void settleDirtyChannels(bool isUpkeepDue);
    /// Whether its readers have to follow.
    bool settle(UnifiedChannel& channel, bool isUpkeepDue);
    /// Why a channel can't have a name; empty when it can.
    quor::String refusalOfName(const quor::String& name) const;

    Setup& setup;
    MasterChannelModel allChannels;
    ChannelNameIndex<UnifiedChannel> names;
    std::map<ChannelFilterWord, quor::GuardedPtr<ChannelFilterModel>> filterModels;
    std::vector<quor::GuardedPtr<UnifiedChannel>> dirtyChannels;
    mutable DefaultChannelNames defaultNames;

    std::map<quor::String, std::unordered_set<UnifiedChannel*>> channelsByQuantity;
    std::map<quor::String, quor::String> preferredUnits; // by quantity, as far as channels follow them
    bool arePreferencesStale = true;
    bool hadBatch = false; // in which channels kept their units
    bool isModelPortProtected = false;

    uint64_t knownChangeCount = 0;
    int round = 0; // what an update writes calls for another one, within the first
    bool isUpdating = false;
    bool hasNews = false; // that `changed` hasn't told yet
};

/// The channel that stands over an item of a setup; null for an item that is no channel.
SetupChannel* channelOfItem(const quor::RCPtr<SetupItem>& item);
UnifiedChannel* unifiedChannelOfItem(const quor::RCPtr<SetupItem>& item);
/// Its name and units; empty for an item that is no channel.
quor::String channelLabelOfItem(const quor::RCPtr<SetupItem>& item);

/// Gives the setups that are opened from now on their channels. Called once, at program start.
void plugInChannels();
