#pragma once

#include <memory>
#include <utility>

#include "framework/models/variant.h"
#include "setup/channels/channel.h"
#include "setup/channels/channel_names.h"

class MasterChannelModel;
struct ChannelScaling;

/// The channel object of one item of the setup. Changes of the item are read when the setup's update ends.
/// MasterChannelModel creates one object for each item.
class SetupChannel final : public Channel, private SetupNodeListener {
  public:
    /// Throws quor::InternalException if the item already has a channel object.
    SetupChannel(const quor::RCPtr<SetupItem>& item, MasterChannelModel& owner);
    ~SetupChannel() override;

    quor::String displayName() const override { return channelDisplayName(*item(), name()); }
    void rename(const quor::String& newName) override;
    void refresh() override;
    /// Makes the setup's next update read the item again.
    void markStale();
    /// Reads the item, even if it hasn't changed.
    void reload();
    /// True if the channels that read this one must be read again. The next call returns false until there is
    /// another change.
    bool takeOutlookChange() { return std::exchange(hasNewOutlook, false); }

    UnifiedChannel* unifiedChannel() override;
    SetupChannel* setupChannel() override;
    SetupChannel* displayChannel() override;
    SetupChannel* firstMatching(ChannelFilterWord filter) override;
    SetupChannel* channelForItem(const SetupItem& memberItem) override;
    /// True if the channel is a stage between other channels. Lists don't show stages: see
    /// InputModifierChain.
    bool isStage() const { return outlook.isStage; }
    /// True if the program has created the channel as a companion of another one.
    bool isCompanion() const;
    /// Follows the inputs to the first channel that isn't a stage. Returns this channel if it isn't one
    /// itself. Null if a stage has no input.
    SetupChannel* baseChannel();
    /// Sets the UnifiedChannel that this channel belongs to, or none if it is null. Throws
    /// quor::InternalException if the channel still belongs to another one.
    void setUnifiedChannel(UnifiedChannel* newFamily);
    /// Returns the UnifiedChannel of which this channel is a member. Always null for stages.
    UnifiedChannel* ownFamily() const { return family.get(); }

    /// Returns the position in the setup's order: channels that are listed earlier have lower ranks. 0 if
    /// MasterChannelModel hasn't listed the channel yet.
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
    /// Returns the value that a channel without a source has in a simulation. Empty at first.
    const quor::Variant& simulatedInput() const { return inputValue; }
    void setSimulatedInput(quor::Variant value) { inputValue = std::move(value); }

  private:
    void onNodeEvent(const SetupNodeEvent&) override { markStale(); }
    void changeName(const quor::String& newName);
    /// Stops listening to one item, and listens to another one.
    void follow(quor::RCPtr<SetupItem>& followed, quor::RCPtr<SetupItem> current);

    /// The properties of a channel that also affect the channels that read it.
    struct Outlook {
        quor::String name; // other items may refer to a missing channel of this name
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
    // The channel listens to these items. After their removal, their references can't be found any more.
    quor::RCPtr<SetupItem> sensor;
    quor::RCPtr<SetupItem> input;
    quor::GuardedPtr<UnifiedChannel> family;
    quor::Variant inputValue;
    mutable std::unique_ptr<const ChannelScaling> sensorScaling; // as of `scalingChangeCount`
    mutable uint64_t scalingChangeCount = 0;
};
