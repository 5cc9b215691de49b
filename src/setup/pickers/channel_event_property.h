#pragma once

#include "setup/channels/channel.h"
#include "widgets/properties/typed_property.h"

/// A property for the channel that triggers an event. Its editor changes what the channel triggers on a page,
/// but not the channel.
class ChannelEventPolicy : public quor::PropertyPolicy {
  public:
    using Value = quor::GuardedPtr<Channel>;

    explicit ChannelEventPolicy(uint8_t triggerOption = 0, quor::RCPtr<SetupItem> page = {})
        : triggerOption(triggerOption), page(std::move(page)) {}

    quor::String toText(const Value& channel) const { return channel ? channel->name() : quor::String(); }
    std::optional<Value> fromText(const quor::String&) const { return std::nullopt; }
    /// Returns null if there is no channel, or if several are selected.
    wxWindow* createEditor(quor::TypedProperty<Value>& property, const quor::PropertyEditorContext& context,
                           long style) const;

  private:
    uint8_t triggerOption;
    quor::RCPtr<SetupItem> page;
};

extern template class quor::Property2<ChannelEventPolicy::Value, ChannelEventPolicy>;
