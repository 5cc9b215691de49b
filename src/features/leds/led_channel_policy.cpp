/*
 * Saves and loads the channel of an LED rule by its text. Saving writes the text of the channel
 * or, without one, the lost name, so the name survives another round trip.
 */
#include "features/leds/led_channel_policy.h"

#include "framework/serial/archive/archive.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/item_references.h"
#include "setup/store/ids.h"

using quor::String;

LEDChannelPolicy::LEDChannelPolicy(const quor::RCPtr<SetupItem>& item, uint16_t number)
    : LEDChannelPolicy(item->getSetup(),
                       {[=] { return findLostChannel(*item, number).value_or(LostChannel()).name; },
                        [=](const String& name) { setReferenceByName(*item, number, TID_OUTPUT, name); }}) {}

void LEDChannelPolicy::serialize(quor::TypedProperty<Value>& property, quor::Archive& archive) const {
    String name;
    if (!archive.isLoading()) name = property.getValue() ? toText(property.getValue()) : lostName.get();
    if (!archive.serializeAttribute("value", name) || !archive.isLoading()) return;
    const Value channel = fromText(name).value_or(nullptr);
    // An empty name means "no channel" and is assigned as null. A name that can't be resolved goes
    // to `lostName` instead, and the property's value stays as it was.
    if (channel || name.empty())
        property.assignValue(channel);
    else
        lostName.set(name);
}

template class quor::Property2<LEDChannelPolicy::Value, LEDChannelPolicy>;
