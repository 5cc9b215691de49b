#pragma once

#include <cstdint>
#include <vector>

#include "setup/model/channel_items.h"
#include "setup/model/new_channels.h"
#include "setup/model/setup_item.h"

struct ColourGradient;
class SetupChannel;

/// The filters and conversions between a source and the channel or gauge that reads it. Each is a hidden
/// channel, called a stage, which reads the previous stage. The first stage reads the source. A conversion of
/// units comes first, then the filters, then a colour gradient.
///
/// A chain only stores an owner item and the number of the owner's reference. All other data are read from
/// the setup.
///
/// After an item has been copied, both items may share the same stages. Functions that change a chain copy
/// shared stages first. The changes belong to the caller's undo step.
class InputModifierChain {
  public:
    using Stage = quor::RCPtr<SetupItem>;

    using Kind = ModifierKind;

    InputModifierChain() = default;
    InputModifierChain(quor::RCPtr<SetupItem> owner, uint16_t number)
        : owner(std::move(owner)), number(number) {}

    /// True if both chains have equal filters. Ignores the names of the stages.
    bool operator==(const InputModifierChain& other) const;

    const quor::RCPtr<SetupItem>& getOwner() const { return owner; }
    uint16_t getNumber() const { return number; }
    /// Throws quor::InternalException if there is no owner.
    Setup& getSetup() const;
    /// Returns the name of the gauge or channel that the chain belongs to.
    quor::String displayName() const;
    /// Returns a free name for a new stage.
    quor::String newStageName() const;

    /// Returns the item that the owner refers to: the last stage, or the source.
    quor::RCPtr<SetupItem> head() const;
    /// Returns null if there is no source, or if the stages form a loop.
    quor::RCPtr<SetupItem> source() const { return skipModifiers(head()); }
    SetupChannel* sourceChannel() const;
    /// Returns the stages in the order in which they are applied.
    std::vector<Stage> stages() const;
    std::vector<Stage> filters() const;
    Stage conversionStage() const;
    Stage gradientStage() const;

    static Kind kindOf(const SetupItem& item) { return modifierKindOf(item); }
    static bool isModifier(const SetupItem& item);
    /// Follows the inputs from an item to the first one that isn't a stage.
    static quor::RCPtr<SetupItem> skipModifiers(quor::RCPtr<SetupItem> item);

    /// Sets the source, or removes it if the item is null. A conversion for the old source is removed.
    void setSource(const quor::RCPtr<SetupItem>& item);

    /// Adds a stage after all others of its kind.
    Stage addStage(ChannelKind channelKind, Kind kind);
    Stage addFilter() { return addStage(ChannelKind::Filter, Kind::Filter); }
    /// Makes a channel a stage, and inserts it at the place for its kind.
    void insertChannel(const Stage& channel);
    Stage findOrAddConversionStage();
    void setGradient(const ColourGradient& gradient);

    /// False if the item isn't a stage of this chain.
    bool remove(const Stage& stage);
    /// Exchanges two neighbouring stages, given by their indexes in `stages`.
    void swapStages(size_t first, size_t second);
    void clear();
    /// Replaces the filters by copies of those of another chain.
    void copyFiltersFrom(const InputModifierChain& other);

    /// Copies the stages that others use too. True if there were any.
    bool unshare();
    /// Does the same for all chains that belong to an item, or to one of the entries below it.
    static bool unshareAll(const quor::RCPtr<SetupItem>& item);

  private:
    /// Connects these stages, in the order in which they are applied, with the source and the owner.
    void link(const std::vector<Stage>& stages, const quor::RCPtr<SetupItem>& source);
    void fitFiltersTo(SetupItem& source);
    /// Connects these stages with the present source.
    void relink(const std::vector<Stage>& newStages);

    quor::RCPtr<SetupItem> owner;
    uint16_t number = 0;
};
