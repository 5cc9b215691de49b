#pragma once

#include <memory>
#include <utility>

#include "framework/models/variant.h"
#include "setup/channels/channel.h"
#include "setup/channels/channel_names.h"

class MasterChannelModel;
struct ChannelScaling;

/// The channel that stands over one item of the setup. It follows the item: what has changed is read again
/// when the setup's update ends. MasterChannelModel makes one for each item.
class SetupChannel final : public Channel, private SetupNodeListener {
  public:
    /// Throws quor::InternalException when the item has a channel already.
    SetupChannel(const quor::RCPtr<SetupItem>& item, MasterChannelModel& owner);
    ~SetupChannel() override;

    quor::String displayName() const override { return channelDisplayName(*item(), name()); }
    void rename(const quor::String& newName) override;
    void refresh() override;
    /// Has the item read again with the setup's next update.
    void markStale();
    /// Reads the item, whether it has changed or not.
    void reload();
    /// Whether the channels that read this one must be read again, since the last time that this was asked.
    bool takeOutlookChange() { return std::exchange(hasNewOutlook, false); }

    UnifiedChannel* unifiedChannel() override;
    SetupChannel* setupChannel() override;
    SetupChannel* displayChannel() override;
    SetupChannel* firstMatching(ChannelFilterWord filter) override;
    SetupChannel* channelForItem(const SetupItem& memberItem) override;
    /// Whether the channel is a stage on the way to others, which no list shows: see InputModifierChain.
    bool isStage() const { return outlook.isStage; }
    /// Whether the program keeps the channel for another one.
    bool isCompanion() const;
    /// The first channel behind this one that is no stage: itself, unless it is one. Null when a stage leads
    /// nowhere.
    SetupChannel* baseChannel();
    /// Throws quor::InternalException when another family still has the channel. Null lets it go.
    void setUnifiedChannel(UnifiedChannel* newFamily);
    /// The family of which it is a member, which a stage never is.
    UnifiedChannel* ownFamily() const { return family.get(); }

    /// Channels that are listed earlier have lower ranks; 0 until MasterChannelModel lists it.
    uint64_t rank() const { return listRank; }
    void setRank(uint64_t newRank) { listRank = newRank; }

    void setSource(uint16_t number, Channel* newSource) override;
    quor::RCPtr<SetupItem> changeSensorType(uint16_t sensorTid) override;

    quor::units::UnitID inputUnits() const override { return getInputUnits(*item()); }
    void setInputUnits(const quor::units::UnitID& units) override { ::setInputUnits(*item(), units); }
    quor::units::UnitID sensorUnits() const override { return getSensorUnits(*item()); }
    void setSensorUnits(const quor::units::UnitID& units) override { ::setSensorUnits(*item(), units); }
    quor::units::UnitID displayUnits() const override;
    void overrideDisplayUnits(const quor::units::UnitID& units) override;
    void setUnitsMode(ChannelUnitsMode mode) override { ::setUnitsMode(*item(), mode); }
    /// The display units of what the channel reads.
    quor::units::UnitID sourceDisplayUnits() const;

    void remove() override;

    /// How its sensor converts values.
    const ChannelScaling& scaling() const;
    /// What a channel without a source has while the setup is simulated. Empty until then.
    const quor::Variant& simulatedInput() const { return inputValue; }
    void setSimulatedInput(quor::Variant value) { inputValue = std::move(value); }

  private:
    void onNodeEvent(const SetupNodeEvent&) override { markStale(); }
    void changeName(const quor::String& newName);
    /// Listens to an item in place of another one.
    void follow(quor::RCPtr<SetupItem>& followed, quor::RCPtr<SetupItem> current);

    /// What other channels take over from one that they read.
    struct Outlook {
        quor::String name; // readers may have waited for it
        ChannelFlags flags = 0;
        bool isStage = false;
        bool passesUnits = false;
        quor::units::UnitID units;
        quor::RCPtr<SetupItem> input;
        bool operator==(const Outlook&) const = default;
    };
    Outlook readOutlook() const;

    MasterChannelModel& owner;
    bool isStale = false;
    Outlook outlook;
    bool hasNewOutlook = false;
    uint64_t listRank = 0;
    // These are listened to: once they are removed, nothing tells who referred to them.
    quor::RCPtr<SetupItem> sensor;
    quor::RCPtr<SetupItem> input;
    quor::GuardedPtr<UnifiedChannel> family;
    quor::Variant inputValue;
    mutable std::unique_ptr<const ChannelScaling> sensorScaling; // as it was at the change count
    mutable uint64_t scalingChangeCount = 0;
};
