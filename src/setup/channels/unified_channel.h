#pragma once

#include <array>
#include <optional>
#include <vector>

#include "setup/channels/setup_channel.h"

class UnifiedChannelModel;

/// A channel as the user sees it: the channel that the user made, and the companions that the program keeps
/// for it. All have items of their own, which name one another by cross references.
class UnifiedChannel final : public Channel {
  public:
    /// In the order in which they are asked.
    enum class Member : uint8_t {
        Units,   ///< the value in the units that the user wants
        Primary, ///< the channel that the user made
        Raw,     ///< the number behind a text
        Revert,  ///< what an on-change channel needs on the display
    };

    UnifiedChannel(UnifiedChannelModel& owner, SetupChannel& primary);

    quor::String displayName() const override { return name(); }
    void rename(const quor::String& newName) override;
    void refresh() override;
    /// Makes the next refresh read the members again, and the model's next update look at its companions and
    /// units.
    void markDirty();
    /// Whether the model has done so since.
    bool isSettled() const { return settled; }
    /// For the model: notes the units, for those that read the channel. Answers whether those of the display
    /// are others than before.
    bool settle();
    /// Of its sensor's units, as they were noted.
    const quor::String& settledQuantity() const { return quantity; }

    /// Its row in UnifiedChannelModel, and what it is found by there: see ChannelOrder.
    int row() const;
    uint64_t rank() const;

    /// Null when there is none.
    SetupChannel* member(Member which) const;
    /// In the order in which they are asked.
    std::vector<SetupChannel*> liveMembers() const;
    /// As what the primary channel refers to another one; nothing when it doesn't.
    static std::optional<Member> companionKind(const SetupItem& primary, const SetupItem& companion);
    /// Takes in a companion. Throws quor::InternalException when the primary channel doesn't refer to it.
    void insert(SetupChannel& companion);
    /// Makes a channel the companion of a kind: both items refer to one another from now on.
    void link(Member kind, SetupChannel& companion);
    /// The same for all companions, whose references go by names, after the primary channel got another one.
    void relink();
    /// Lets a companion go.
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

    /// Removes all members.
    void remove() override;

  private:
    void changeName(const quor::String& newName);
    bool areNotedUnitsValid() const;
    /// Whether the units are those of the source, stages included.
    bool inheritsUnits() const;
    bool inheritsFromItself() const;
    /// Those of the first channel on the way to the root source that has units of its own.
    quor::units::UnitID inheritedUnits() const;

    UnifiedChannelModel& owner;
    std::array<quor::GuardedPtr<SetupChannel>, 4> members;
    bool isDirty = false;
    bool settled = true;
    quor::units::UnitID notedDisplayUnits;
    quor::String quantity;
};
