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

/// A named value of the setup that the display measures, receives or computes. The user sees a
/// UnifiedChannel. The setup may store it in several items, each with a SetupChannel.
///
/// A channel object is destroyed soon after its item, so keep it in a GuardedPtr. Each change is an undo
/// step, or a part of the open step. The other headers in this folder have more functions.
class Channel : public quor::GuardedObject {
  public:
    Channel(const Channel&) = delete;
    Channel& operator=(const Channel&) = delete;

    /// Emitted before the channel is destroyed.
    quor::Signal<Channel&> removed;

    Setup& getSetup() const { return channelItem->getSetup(); }
    /// Returns the item with the channel's settings and its sensor. Never null.
    const quor::RCPtr<SetupItem>& item() const { return channelItem; }

    /// The stored name. For a UnifiedChannel, its `displayName`.
    const quor::String& name() const { return channelName; }
    /// The name that is shown to the user.
    virtual quor::String displayName() const = 0;
    /// Returns the name, followed by the units in brackets if there are any.
    quor::String label() const;
    /// Renames the channel. Only UnifiedChannelModel::renameChannel checks whether the name is free.
    virtual void rename(const quor::String& newName) = 0;
    ChannelFlags flags() const { return channelFlags; }
    /// Updates the channel after changes of the setup.
    virtual void refresh() = 0;

    // The channel's members: a SetupChannel for each of its items

    /// Returns the channel that the user sees, or null if there is none.
    virtual UnifiedChannel* unifiedChannel() = 0;
    /// Returns the primary member, which has the channel's settings.
    virtual SetupChannel* setupChannel() = 0;
    /// Returns the member that gauges show. It has the units that the user wants.
    virtual SetupChannel* displayChannel() = 0;
    /// Returns the first member that passes the filter, or null.
    virtual SetupChannel* firstMatching(ChannelFilterWord filter) = 0;
    /// Returns the member that belongs to an item, or null.
    virtual SetupChannel* channelForItem(const SetupItem& memberItem) = 0;

    // The channel's inputs

    /// Returns the channel that an input reads through its filters and conversions. Null if there is none.
    SetupChannel* source(uint16_t number = 1) const;
    /// Follows the sources to the channel that the display measures or receives. Returns this channel if it
    /// has no source.
    SetupChannel* rootSource() const;
    /// Sets an input, or removes it if the source is null. Throws a quor::Exception if the source is itself
    /// computed from this channel.
    virtual void setSource(uint16_t number, Channel* newSource) = 0;
    quor::String sourceName() const;
    quor::String sourceDisplayName() const;
    bool isSourceCan() const;

    // The channel's sensor. setup/channels/channel_sensors.h has more.

    /// Returns null if there is no sensor.
    quor::RCPtr<SetupItem> sensorItem() const { return channelItem->getReference(RID_SENSOR); }
    virtual quor::RCPtr<SetupItem> changeSensorType(uint16_t sensorTid) = 0;

    // The channel's units. setup/channels/channel_units.h explains the kinds of units.

    virtual quor::units::UnitID inputUnits() const = 0;
    virtual void setInputUnits(const quor::units::UnitID& units) = 0;
    virtual quor::units::UnitID sensorUnits() const = 0;
    virtual void setSensorUnits(const quor::units::UnitID& units) = 0;
    virtual quor::units::UnitID displayUnits() const = 0;
    virtual void overrideDisplayUnits(const quor::units::UnitID& units) = 0;
    ChannelUnitsMode unitsMode() const { return getUnitsMode(*channelItem); }
    virtual void setUnitsMode(ChannelUnitsMode mode) = 0;

    /// Removes the channel's items, and the items that only this channel used.
    virtual void remove() = 0;

  protected:
    explicit Channel(quor::RCPtr<SetupItem> item) : channelItem(std::move(item)) {}

    quor::String channelName;
    ChannelFlags channelFlags = 0;

  private:
    const quor::RCPtr<SetupItem> channelItem;
};
