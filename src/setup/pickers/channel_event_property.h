#pragma once

#include "setup/channels/channel.h"
#include "widgets/properties/typed_property.h"

/// The channel that triggers an event. Its editor tells what the channel reacts to on a screen, and can
/// change that, but never which channel it is.
class ChannelEventPolicy : public quor::PropertyPolicy {
  public:
    using Value = quor::GuardedPtr<Channel>;

    explicit ChannelEventPolicy(uint8_t triggerOption = 0, uint16_t screen = 0)
        : triggerOption(triggerOption), screen(screen) {}

    quor::String toText(const Value& channel) const { return channel ? channel->name() : quor::String(); }
    std::optional<Value> fromText(const quor::String&) const { return std::nullopt; }
    /// Null while the program has no window for triggers.
    wxWindow* createEditor(quor::TypedProperty<Value>& property, const quor::PropertyEditorContext& context,
                           long style) const;

  private:
    uint8_t triggerOption;
    uint16_t screen;
};

extern template class quor::Property2<ChannelEventPolicy::Value, ChannelEventPolicy>;
