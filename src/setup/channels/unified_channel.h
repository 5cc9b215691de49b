#pragma once

#include <array>
#include <optional>
#include <vector>

#include "setup/channels/setup_channel.h"

class UnifiedChannelModel;

/// A channel as the user sees it. Its members are the primary channel, which has the settings, and the
/// companions that the program has added for it. Each member has its own item. The items refer to each other
/// by cross references.
class UnifiedChannel final : public Channel {
  public:
    /// In the order in which `firstMatching` searches them.
    enum class Member : uint8_t {
        Units,   ///< has the value in the units that the user wants
        Primary, ///< has the channel's settings
        Raw,     ///< has the number from which a text channel's text is made
        Revert,  ///< needed by the display for an on-change channel
    };

    UnifiedChannel(UnifiedChannelModel& owner, SetupChannel& primary);

    quor::String displayName() const override { return name(); }
    void rename(const quor::String& newName) override;
    void refresh() override;
    /// Makes the model's next update refresh the channel.
    void markDirty();
    /// True if the model has checked the channel since the last change.
    bool isSettled() const { return settled; }
    /// Stores the channel's present units. True if the display units have changed.
    bool settle();
    /// Returns the quantity of the sensor's units at the last `settle`.
    const quor::String& settledQuantity() const { return quantity; }

    /// `row` returns the channel's row in UnifiedChannelModel. The rows are sorted by `rank`.
    int row() const;
    uint64_t rank() const;

    /// Returns null if there is no such member.
    SetupChannel* member(Member which) const;
    /// Returns the existing members, in the order of the enumeration.
    std::vector<SetupChannel*> liveMembers() const;
    /// Returns the kind of a companion. Nothing if the primary channel doesn't refer to it.
    static std::optional<Member> companionKind(const SetupItem& primary, const SetupItem& companion);
    /// Adds a companion. Throws quor::InternalException if the primary channel doesn't refer to it.
    void insert(SetupChannel& companion);
    /// Makes a channel a companion of this kind, with references between both items.
    void link(Member kind, SetupChannel& companion);
    /// Repairs the references of all companions. Needed after the primary channel was renamed.
    void relink();
    /// Removes a companion from the members. Its item stays.
    void release(SetupChannel& companion);
    bool contains(const SetupChannel& channel) const;

    UnifiedChannel* unifiedChannel() override { return this; }
    SetupChannel* setupChannel() override { return member(Member::Primary); }
    SetupChannel* displayChannel() override;
    SetupChannel* firstMatching(ChannelFilterWord filter) override;
    SetupChannel* channelForItem(const SetupItem& memberItem) override;

    void setSource(uint16_t number, Channel* newSource) override;
    quor::RCPtr<SetupItem> changeSensorType(uint16_t sensorTid) override;

    quor::units::UnitID inputUnits() const override;
    void setInputUnits(const quor::units::UnitID& units) override;
    quor::units::UnitID sensorUnits() const override;
    void setSensorUnits(const quor::units::UnitID& units) override;
    quor::units::UnitID displayUnits() const override;
    void overrideDisplayUnits(const quor::units::UnitID& units) override;
    void setUnitsMode(ChannelUnitsMode mode) override;

    /// Removes the items of all members.
    void remove() override;

  private:
    void changeName(const quor::String& newName);
    bool areNotedUnitsValid() const;
    /// True if the channel has the units of its source.
    bool inheritsUnits() const;
    bool inheritsFromItself() const;
    /// Returns the units of the nearest source that has its own units.
    quor::units::UnitID inheritedUnits() const;

    UnifiedChannelModel& owner;
    std::array<quor::GuardedPtr<SetupChannel>, 4> members;
    bool isDirty = false;
    bool settled = true;
    quor::units::UnitID notedDisplayUnits;
    quor::String quantity;
};
