/*
 * Gives typed access to the display-wide values and references of one hidden channel. The item is
 * looked up once, in the constructor, and each access checks that it still exists. Setters open no
 * undo step, so callers such as `DeviceSetupPanel::write` have to provide it.
 */
#include "features/panels/event_manager_item.h"

#include "features/panels/page_select_channel.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_links.h"
#include "setup/channels/input_modifier_chain.h"
#include "setup/model/setup.h"
#include "setup/sensors/sensor_properties.h"
#include "setup/store/can_identifiers.h"

using quor::RCPtr;

// The header spells out this number, so a mismatch with the store's identifier has to stop the
// build.
static_assert(uint16_t(EventManagerItem::Input::PerformanceHud) == RID_PERFORMANCE_HUD);

EventManagerItem::EventManagerItem(const Setup& setup) : channel(setup.getEventManagerItem()) {}

quor::String EventManagerItem::inputName(const DisplayTypeInfo& display, uint16_t number) {
    // The order of the tests matters, as the last line is the fallback for all other numbers.
    // Number 3 gives "Night Mode" on a display with that mode, and "Brightness" otherwise.
    if (number == uint16_t(Input::Brightness))
        return quor::translate(display.hasNightMode ? "Night Mode" : "Brightness");
    if (number == uint16_t(Input::PerformanceHud)) return quor::translate("Performance HUD");
    if (number == display.variableLEDBrightnessRID) return quor::translate("LED Brightness");
    // `RID_INPUT` counts as the page select only on displays without selectable page numbering; on
    // the others it is named "Event Manager".
    const bool isPageSelect = number == pageSelectReference(display) ||
                              (number == RID_INPUT && !display.hasSelectablePageNumbering);
    return quor::translate(isPageSelect ? "Page Select" : "Event Manager");
}

RCPtr<SetupItem> EventManagerItem::input(Input which) const {
    // Reads the source at the end of the modifier chain, not the directly referenced item.
    return InputModifierChain(channel, uint16_t(which)).source();
}

void EventManagerItem::setInput(Input which, const RCPtr<SetupItem>& source) const {
    if (*this) setDirectInput(*channel, uint16_t(which), source);
}

bool EventManagerItem::hasInputNode(const RCPtr<SetupNode>& node, uint16_t number) const {
    // Compares identity, not contents. The test of `node` matters: without it, null would equal a
    // reference that doesn't exist.
    return node && *this && node.get() == channel->findReferenceItem(number).get();
}

EventManagerItem::Brightness EventManagerItem::brightness() const {
    // Without an item nothing is loaded, and `value()` returns what the property was created with.
    // The parameter is a reference because `load` changes the property.
    const auto read = [this](auto& level) {
        if (*this) level.load(*channel);
        return level.value();
    };
    EventManagerSensorProperties stored;
    return {read(stored.screenBrightnessNormal), read(stored.screenBrightnessNight),
            read(stored.lightsBrightnessNormal), read(stored.lightsBrightnessNight)};
}

void EventManagerItem::setBrightness(const Brightness& levels) const {
    if (!*this) return;
    EventManagerSensorProperties stored;
    stored.screenBrightnessNormal.set(*channel, levels.screenNormal);
    stored.screenBrightnessNight.set(*channel, levels.screenNight);
    stored.lightsBrightnessNormal.set(*channel, levels.lightsNormal);
    stored.lightsBrightnessNight.set(*channel, levels.lightsNight);
}

bool EventManagerItem::usesAimBeacon() const {
    return *this && channel->getValueOr<uint8_t>(VID_USE_AIM_BEACON, 0) != 0;
}

void EventManagerItem::setUsesAimBeacon(bool isAim) const {
    if (*this) channel->changeValueT<uint8_t>(VID_USE_AIM_BEACON, isAim);
}

std::optional<quor::CanId> EventManagerItem::canId(const CanIdPlace& place) const {
    return *this ? readCanId(*channel, place) : std::nullopt;
}

void EventManagerItem::setCanId(const CanIdPlace& place, std::optional<quor::CanId> id) const {
    if (!*this) return;
    // Returns early, so the values are deleted only if `id` is empty. Both the standard and the
    // extended one must go, or the remaining one would still define a message.
    if (id) return writeCanId(*channel, place, *id);
    channel->deleteValue(place.standardVid);
    channel->deleteValue(place.extendedVid);
}

uint8_t EventManagerItem::canPort() const {
    // Port 1 is the default both for a missing item and for a missing value.
    return *this ? channel->getValueOr<uint8_t>(VID_CAN_PORT, 1) : 1;
}

void EventManagerItem::setCanPort(uint8_t port) const {
    if (*this) channel->changeValueT<uint8_t>(VID_CAN_PORT, port);
}
