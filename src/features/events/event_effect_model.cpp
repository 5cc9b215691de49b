/*
 * Turns keypad events into effect entries, describes them, and keeps lists of them in step with a
 * setup. Each change that the setup tells runs `rebuild`, which takes a new list from the derived
 * class's `readEffects` and then tells where the former rows went. `EventEffectModel` lists what
 * can be chosen, so its entries have no event.
 */
#include "features/events/event_effect_model.h"

#include <algorithm>
#include <utility>

#include "features/events/keypad_events.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/sensors/sensor_types.h"

using quor::RCPtr;
using quor::String;

std::optional<EventEffectEntry> EventEffectEntry::ofEvent(const RCPtr<SetupItem>& event) {
    if (!event->hasValue(VID_EVENT_TYPE)) return std::nullopt;
    EventEffectEntry entry{.code = effectOf(*event), .event = event};
    // `VID_COUNT` holds the number of the screen to open, so an event without it is incomplete.
    if (entry.code == EventEffectCode::OpenScreen) {
        if (!event->hasValue(VID_COUNT)) return std::nullopt;
        entry.screen = event->getValueOr<uint16_t>(VID_COUNT, 0);
    } else if (!isScreenEffect(entry.code)) {
        // An effect on a channel needs either the channel or the remains of a removed one. With
        // neither, the event is left out.
        entry.target = event->getReference(RID_CHANNEL);
        if (!entry.target) entry.lostTarget = findLostChannel(*event, RID_CHANNEL);
        if (!entry.target && !entry.lostTarget) return std::nullopt;
    }
    return entry;
}

String EventEffectEntry::displayText(const Setup& setup) const {
    if (code != EventEffectCode::OpenScreen)
        return effectText(code, target ? channelBaseName(*target) : lostChannelText(lostTarget));
    const RCPtr<SetupItem> page = getPageItem(setup, screen);
    // A missing page and a page without a name both fall back to the number, so screen 3 is then
    // shown as 3.
    const bool hasName = page && !page->getString(VID_NAME).empty();
    return effectText(code, hasName ? pageTitle(*page) : quor::formatInteger(screen));
}

String EventEffectEntry::toolTip() const {
    const UnifiedChannel* const channel = target ? unifiedChannelOfItem(target) : nullptr;
    const RCPtr<SetupItem> sensor = channel ? channel->sensorItem() : nullptr;
    if (!sensor) return {};
    const ScalingKind kind = scalingKindOfSensor(sensor->getTid());
    if (kind == ScalingKind::None) return {}; // the channel's name says enough
    const String source = channel->sourceName();
    return scalingKindName(kind) + (source.empty() ? String() : ": " + source);
}

void EventEffectBaseModel::setSetup(std::shared_ptr<Setup> newSetup) {
    if (setup) setup->eventsTold.disconnect(this);
    setup = std::move(newSetup);
    if (setup) setup->eventsTold.connect(this, &EventEffectBaseModel::rebuild);
    rebuild();
}

/// Reads the effects again, and keeps the same effects selected in views.
void EventEffectBaseModel::rebuild() {
    // The new list has to be in place before the rows are mapped, and the former one is kept for
    // looking up what each row was.
    const Container before = std::exchange(rows(), setup ? readEffects() : Container());
    // If the list A, B, C becomes A, C, then row 0 stays, row 1 gives -1 because B is gone, and
    // row 2 becomes 1.
    tellMovedRows({}, [&](int row) {
        if (row >= int(before.size())) return row;
        const auto isSame = [&former = before[size_t(row)]](const EventEffectEntry& effect) {
            // Two events can have the same effect, so the event is compared too. An event whose
            // effect was edited counts as gone. For offered effects both events are null, and the
            // effect alone decides.
            return effect.event == former.event && effect.isSameEffect(former);
        };
        const auto found = std::ranges::find_if(rows(), isSame);
        return found == rows().end() ? -1 : int(found - rows().begin());
    });
    notifyChanged();
}

String EventEffectBaseModel::getText(const quor::ModelIndex& index, quor::ValueRole role) const {
    if (!setup || !isValid(index)) return {};
    if (role == quor::ValueRole::SecondText) return rowAt(index).toolTip();
    return role == quor::ValueRole::Text ? rowAt(index).displayText(*setup) : String();
}

String EventEffectBaseModel::getHeaderText(int, const quor::ModelIndex&) const {
    return quor::translate("Effect");
}

EventEffectModel::Container EventEffectModel::readEffects() const {
    Container effects;
    const auto channels = getSetup()->part<UnifiedChannelModel>().getChannelFilterModel(
        ChannelFlag::Stateful | ChannelFlag::Timer);
    for (int row = 0; row < channels->rowCount(); ++row) {
        const UnifiedChannel& channel = *channels->getChannel(row);
        const RCPtr<SetupItem> sensor = channel.sensorItem();
        // A channel takes one row for each code, so one with three codes has three rows and one
        // without codes is absent. A channel without a sensor passes 0 as its type.
        for (const EventEffectCode code : effectsOfChannel(sensor ? sensor->getTid() : 0, channel.name()))
            effects.push_back({.code = code, .target = channel.item()});
    }
    const DisplayTypeInfo& display = getSetup()->getDisplayType();
    // Screens count from 1, unlike rows: a display with 4 screens offers 1 to 4.
    for (uint16_t screen = 1; screen <= display.nScreens; ++screen)
        effects.push_back({.code = EventEffectCode::OpenScreen, .screen = screen});
    effects.push_back({.code = EventEffectCode::RevertToSwitchScreen});
    effects.push_back({.code = EventEffectCode::RevertToPreviousScreen});
    if (display.id == DISPLAY_MVK4) effects.push_back({.code = EventEffectCode::AnalogueCalMode});
    return effects;
}
