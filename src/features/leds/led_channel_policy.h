#pragma once

#include <functional>

#include "setup/pickers/input_channel_property.h"

/// A channel of an LED rule. If the setup lacks the channel, the rule keeps the channel's name: a rule
/// without any channel would always be active.
class LEDChannelPolicy : public InputChannelPolicy {
  public:
    /// Reads and writes the name of the missing channel; empty if none is missing.
    struct LostName {
        std::function<quor::String()> get;
        std::function<void(const quor::String&)> set;
    };

    LEDChannelPolicy(Setup& setup, LostName lostName)
        : InputChannelPolicy(setup), lostName(std::move(lostName)) {}
    /// Makes the policy for a reference of an item.
    LEDChannelPolicy(const quor::RCPtr<SetupItem>& item, uint16_t number);

    void serialize(quor::TypedProperty<Value>& property, quor::Archive& archive) const;

  private:
    LostName lostName;
};

extern template class quor::Property2<LEDChannelPolicy::Value, LEDChannelPolicy>;
