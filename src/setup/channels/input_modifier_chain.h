#pragma once

#include <cstdint>
#include <vector>

#include "setup/model/channel_items.h"
#include "setup/model/new_channels.h"
#include "setup/model/setup_item.h"

struct ColourGradient;
class SetupChannel;

/// What happens to a value on its way to a channel or a gauge: hidden channels, the stages, each of which
/// reads the one before it. The first one reads the chain's source. A units conversion comes first, then the
/// filters, then a colour gradient.
///
/// It is a value that names a reference of an item, the owner. All else is read from the setup. The chain of
/// no owner, or of a removed one, is empty.
///
/// Owners may share stages after they were copied. Whatever edits a chain makes the owner's stages its own
/// first. Edits belong to the caller's undo step.
class InputModifierChain {
  public:
    using Stage = quor::RCPtr<SetupItem>;

    using Kind = ModifierKind;

    InputModifierChain() = default;
    InputModifierChain(quor::RCPtr<SetupItem> owner, uint16_t number)
        : owner(std::move(owner)), number(number) {}

    /// Both chains filter alike, whatever names their stages have.
    bool operator==(const InputModifierChain& other) const;

    const quor::RCPtr<SetupItem>& getOwner() const { return owner; }
    uint16_t getNumber() const { return number; }
    /// Throws quor::InternalException without an owner.
    Setup& getSetup() const;
    /// What the chain belongs to: a gauge, a channel, or else the source.
    quor::String displayName() const;
    /// A name for a further stage, which no channel has.
    quor::String newStageName() const;

    /// What the owner refers to: the last stage, or the source.
    quor::RCPtr<SetupItem> head() const;
    /// Null when there is none, and when the stages lead in a circle.
    quor::RCPtr<SetupItem> source() const { return skipModifiers(head()); }
    SetupChannel* sourceChannel() const;
    /// In the order in which they are applied.
    std::vector<Stage> stages() const;
    std::vector<Stage> filters() const;
    Stage conversionStage() const;
    Stage gradientStage() const;

    static Kind kindOf(const SetupItem& item) { return modifierKindOf(item); }
    static bool isModifier(const SetupItem& item);
    /// The first item that is no stage, on the way from an item to its source.
    static quor::RCPtr<SetupItem> skipModifiers(quor::RCPtr<SetupItem> item);

    /// Without an item, the chain has no source afterwards. Another one comes in the units in which it is
    /// shown.
    void setSource(const quor::RCPtr<SetupItem>& item);

    /// A new stage behind all others of its kind. Throws quor::InternalException without a valid owner.
    Stage addStage(ChannelKind channelKind, Kind kind);
    Stage addFilter() { return addStage(ChannelKind::Filter, Kind::Filter); }
    /// Makes a channel a stage, at the place of its kind.
    void insertChannel(const Stage& channel);
    Stage findOrAddConversionStage();
    void setGradient(const ColourGradient& gradient);

    /// False for an item that is no stage of the chain.
    bool remove(const Stage& stage);
    /// Exchanges neighbours, which are told by their places in `stages`. Throws quor::InternalException for
    /// others.
    void swapStages(size_t first, size_t second);
    void clear();
    /// Replaces the filters by copies of another chain's.
    void copyFiltersFrom(const InputModifierChain& other);

    /// Copies what others use too. Whether there was any.
    bool unshare();
    /// The same for all chains that end in an item, or in one of the entries below it.
    static bool unshareAll(const quor::RCPtr<SetupItem>& item);

  private:
    /// Makes these the chain's stages, in the order in which they are applied.
    void link(const std::vector<Stage>& stages, const quor::RCPtr<SetupItem>& source);
    /// The same with the source that it has. One that is missing stays awaited.
    void relink(const std::vector<Stage>& newStages);

    quor::RCPtr<SetupItem> owner;
    uint16_t number = 0;
};
