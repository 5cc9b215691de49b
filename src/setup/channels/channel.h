#pragma once

#include <cstdint>

#include "framework/base/guarded_object.h"
#include "framework/base/signal.h"
#include "framework/base/string.h"
#include "framework/units/unit_id.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/channel_units.h"
#include "setup/channels/channel_values.h"
#include "setup/model/setup_item.h"
#include "setup/store/ids.h"

class SetupChannel;
class UnifiedChannel;

/// A named value of the setup that the display measures, receives or computes. The user sees one channel, a
/// UnifiedChannel; the setup may hold several items for it, and a SetupChannel stands over each.
///
/// Channels go with their items: keep them in a GuardedPtr. What one answers about a removed item is empty.
/// All changes are undo steps of their own, or parts of the step that is open. More that can be asked of a
/// channel, and done to it, is told of its item: see the other headers here.
class Channel : public quor::GuardedObject {
  public:
    Channel(const Channel&) = delete;
    Channel& operator=(const Channel&) = delete;

    /// The channel is about to go.
    quor::Signal<Channel&> removed;

    Setup& getSetup() const { return channelItem->getSetup(); }
    /// The item that holds the channel's settings, and whose sensor computes it. Never null.
    const quor::RCPtr<SetupItem>& item() const { return channelItem; }

    /// As other items refer to it.
    const quor::String& name() const { return channelName; }
    /// As the user reads it.
    virtual quor::String displayName() const = 0;
    /// Its name, with the sign of its units in brackets when they have one.
    quor::String label() const;
    /// Doesn't ask whether the name is free: UnifiedChannelModel::renameChannel does.
    virtual void rename(const quor::String& newName) = 0;
    ChannelFlags flags() const { return channelFlags; }
    /// Takes in what has changed in the setup since the channel was last read.
    virtual void refresh() = 0;

    // Its family

    /// The channel that the user sees; null for one that isn't listed.
    virtual UnifiedChannel* unifiedChannel() = 0;
    /// The channel that the user made, among those of the family.
    virtual SetupChannel* setupChannel() = 0;
    /// The one that gauges show: in the units that the user wants.
    virtual SetupChannel* displayChannel() = 0;
    /// The first one that a list with the filter has; null when there is none.
    virtual SetupChannel* firstMatching(ChannelFilterWord filter) = 0;
    /// The one that stands over an item, or null.
    virtual SetupChannel* channelForItem(const SetupItem& memberItem) = 0;

    // What it reads

    /// The channel behind an input and its stages, or null.
    SetupChannel* source(uint16_t number = 1) const;
    /// What the display measures or receives, at the far end of all sources; the channel itself without any.
    SetupChannel* rootSource() const;
    /// Null removes the source. Throws a quor::Exception for one that is itself computed from this channel.
    virtual void setSource(uint16_t number, Channel* newSource) = 0;
    quor::String sourceName() const;
    quor::String sourceDisplayName() const;
    bool isSourceCan() const;

    // Its sensor. setup/channels/channel_sensors.h has more.

    /// Null without one.
    quor::RCPtr<SetupItem> sensorItem() const { return channelItem->getReference(RID_SENSOR); }
    virtual quor::RCPtr<SetupItem> changeSensorType(uint16_t sensorTid) = 0;

    // Its units. setup/channels/channel_units.h tells them apart. The user's channel refuses, by a
    // quor::Exception, those to which its values can't be converted.

    virtual quor::units::UnitID inputUnits() const = 0;
    virtual void setInputUnits(const quor::units::UnitID& units) = 0;
    virtual quor::units::UnitID sensorUnits() const = 0;
    virtual void setSensorUnits(const quor::units::UnitID& units) = 0;
    virtual quor::units::UnitID displayUnits() const = 0;
    virtual void overrideDisplayUnits(const quor::units::UnitID& units) = 0;
    ChannelUnitsMode unitsMode() const { return getUnitsMode(*channelItem); }
    virtual void setUnitsMode(ChannelUnitsMode mode) = 0;

    /// Removes its items from the setup, and what only they used.
    virtual void remove() = 0;

  protected:
    explicit Channel(quor::RCPtr<SetupItem> item) : channelItem(std::move(item)) {}

    quor::String channelName;
    ChannelFlags channelFlags = 0;

  private:
    const quor::RCPtr<SetupItem> channelItem;
};
