#pragma once

#include <memory>
#include <utility>

#include "framework/models/variant.h"
#include "setup/channels/channel.h"
#include "setup/channels/channel_names.h"

class MasterChannelModel;
struct ChannelScaling;

/// The channel object of an item that stores a channel. MasterChannelModel creates it, and updates it after
/// changes of the item.
class SetupChannel final : public Channel, private SetupNodeListener {
  public:
    /// Throws quor::InternalException if the item already has a channel object.
    SetupChannel(const quor::RCPtr<SetupItem>& item, MasterChannelModel& owner);
    ~SetupChannel() override;

    quor::String displayName() const override { return channelDisplayName(*item(), name()); }
    void rename(const quor::String& newName) override;
    void refresh() override;
    /// Makes the model's next update read the item again.
    void markStale();
    /// Reads the item, even if it hasn't changed.
    void reload();
    /// True if a change since the last call also affects the channels that read this one.
    bool takeOutlookChange() { return std::exchange(hasNewOutlook, false); }

    UnifiedChannel* unifiedChannel() override;
    SetupChannel* setupChannel() override;
    SetupChannel* displayChannel() override;
    SetupChannel* firstMatching(ChannelFilterWord filter) override;
    SetupChannel* channelForItem(const SetupItem& memberItem) override;
    /// True if the channel is a stage of an InputModifierChain.
    bool isStage() const { return outlook.isStage; }
    /// True if the program has created the channel as a companion of another one.
    bool isCompanion() const;
    /// Returns this channel. For a stage, returns the channel that the stage leads to, or null.
    SetupChannel* baseChannel();
    /// Sets the UnifiedChannel that this channel belongs to. Throws quor::InternalException if the channel
    /// still belongs to another one.
    void setUnifiedChannel(UnifiedChannel* newFamily);
    /// Returns the UnifiedChannel of which this channel is a member. Always null for stages.
    UnifiedChannel* ownFamily() const { return family.get(); }

    /// Returns a number that orders the channels of a setup. 0 until the channel has been listed.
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
    /// Returns the display units of the channel's source.
    quor::units::UnitID sourceDisplayUnits() const;

    void remove() override;

    /// Returns the conversion of the channel's sensor.
    const ChannelScaling& scaling() const;
    /// Returns the raw value that a channel without a source has in a simulation. Empty at first.
    const quor::Variant& simulatedInput() const { return inputValue; }
    void setSimulatedInput(quor::Variant value) { inputValue = std::move(value); }

  private:
    void onNodeEvent(const SetupNodeEvent&) override { markStale(); }
    void changeName(const quor::String& newName);
    /// Listens to the item `current` instead of `followed`.
    void follow(quor::RCPtr<SetupItem>& followed, quor::RCPtr<SetupItem> current);

    /// The properties of a channel that also affect the channels that read it.
    struct Outlook {
        quor::String name; // references to a missing channel may look for this name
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
    // Other items that the channel listens to, kept here as references don't lead to removed items.
    quor::RCPtr<SetupItem> sensor;
    quor::RCPtr<SetupItem> input;
    quor::GuardedPtr<UnifiedChannel> family;
    quor::Variant inputValue;
    mutable std::unique_ptr<const ChannelScaling> sensorScaling; // as of `scalingChangeCount`
    mutable uint64_t scalingChangeCount = 0;
};
