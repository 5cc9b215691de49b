#pragma once

#include "setup/channels/logic_terms.h"
#include "setup/channels/unified_channel_model.h"
#include "widgets/properties/typed_property.h"

/// The channel that an input reads, or none. If the channel is missing from the setup, `lost` describes it.
struct InputChannel : quor::GuardedPtr<SetupChannel> {
    InputChannel(SetupChannel* channel = nullptr, std::optional<LostChannel> lost = std::nullopt)
        : GuardedPtr(channel), lost(std::move(lost)) {}
    /// Returns the channel that a reference of an item leads to.
    static InputChannel ofReference(const quor::RCPtr<SetupItem>& owner, uint16_t number);

    bool operator==(const InputChannel&) const = default;

    std::optional<LostChannel> lost;
};

/// A property for a channel of a setup that passes a filter, or for none. Its text is the channel's name.
///
/// If the user chooses a channel with several members, the value is the first member that passes the filter.
class InputChannelPolicy : public quor::PropertyPolicy {
  public:
    using Value = InputChannel;

    /// The user can't choose `owner`, as a channel can't be its own input.
    explicit InputChannelPolicy(Setup& setup, ChannelFilterWord filter = ChannelFlag::Numeric,
                                Channel* owner = nullptr);

    quor::String toText(const Value& channel) const { return channel ? channel->name() : quor::String(); }
    /// True if the user can choose "no channel".
    bool offersNone = true;

    std::optional<Value> fromText(const quor::String& name) const;
    /// Throws a quor::Exception if the loaded channel is unknown. The property then keeps its channel.
    void serialize(quor::Property& property, quor::Archive& archive) const;
    bool isDefault(const Value& channel) const { return !channel; }
    wxWindow* createEditor(quor::TypedProperty<Value>& property, const quor::PropertyEditorContext& context,
                           long style) const;

  private:
    quor::GuardedPtr<UnifiedChannelModel> channels;
    ChannelFilterWord filter;
    quor::GuardedPtr<Channel> owner;
};

/// Returns an accessor for a reference of an item. The property expires when the item is removed.
quor::PropertyAccessor<InputChannelPolicy::Value> referenceAccessor(const quor::RCPtr<SetupItem>& item,
                                                                    uint16_t number);
/// Returns an accessor for a variable that holds a channel's item. The variable must outlive the property.
quor::PropertyAccessor<InputChannelPolicy::Value> channelAccessor(quor::RCPtr<SetupItem>& variable);

extern template class quor::Property2<InputChannelPolicy::Value, InputChannelPolicy>;
