#pragma once

#include "setup/channels/logic_terms.h"
#include "setup/channels/unified_channel_model.h"
#include "widgets/properties/typed_property.h"

/// What an input reads: a channel, or none, in place of which one may be missing.
struct InputChannel : quor::GuardedPtr<SetupChannel> {
    InputChannel(SetupChannel* channel = nullptr, std::optional<LostChannel> lost = std::nullopt)
        : GuardedPtr(channel), lost(std::move(lost)) {}
    /// What a reference of an item leads to.
    static InputChannel ofReference(const quor::RCPtr<SetupItem>& owner, uint16_t number);

    bool operator==(const InputChannel&) const = default;

    std::optional<LostChannel> lost;
};

/// A channel of a setup that a list with a filter has, or none. Texts are its name; an unknown one is none.
///
/// Of the members of a channel, the value is the first that the filter admits.
class InputChannelPolicy : public quor::PropertyPolicy {
  public:
    using Value = InputChannel;

    /// The owner is the channel to which the value belongs: it can't be its own input.
    explicit InputChannelPolicy(Setup& setup, ChannelFilterWord filter = ChannelFlag::Numeric,
                                Channel* owner = nullptr);

    quor::String toText(const Value& channel) const { return channel ? channel->name() : quor::String(); }
    /// Whether the user can choose none in a cell.
    bool offersNone = true;

    std::optional<Value> fromText(const quor::String& name) const;
    /// Throws a quor::Exception for an unknown channel: the property keeps its own.
    void serialize(quor::Property& property, quor::Archive& archive) const;
    bool isDefault(const Value& channel) const { return !channel; }
    wxWindow* createEditor(quor::TypedProperty<Value>& property, const quor::PropertyEditorContext& context,
                           long style) const;

  private:
    quor::GuardedPtr<UnifiedChannelModel> channels;
    ChannelFilterWord filter;
    quor::GuardedPtr<Channel> owner;
};

/// Reads and writes a reference of an item as a channel. The property expires when the item is removed.
quor::PropertyAccessor<InputChannelPolicy::Value> referenceAccessor(const quor::RCPtr<SetupItem>& item,
                                                                    uint16_t number);
/// Reads and writes a variable that holds a channel's item. It must outlive the property.
quor::PropertyAccessor<InputChannelPolicy::Value> channelAccessor(quor::RCPtr<SetupItem>& variable);

extern template class quor::Property2<InputChannelPolicy::Value, InputChannelPolicy>;
