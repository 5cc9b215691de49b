#include "features/events/trigger_choice.h"

#include <algorithm>

#include "features/events/trigger_summary.h"
#include "framework/base/translate.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"

using quor::RCPtr;
using quor::translate;

namespace {

bool isOfferedTrigger(const SetupItem& event) {
    const DisplayTypeInfo& display = event.getSetup().getDisplayType();
    const auto kind = uint16_t(kindOf(event));
    return display.triggerButtons.contains(keyOf(event)) && kind <= UINT8_MAX &&
           triggerKindsOf(display).contains(uint8_t(kind));
}

uint16_t numberOf(const SetupItem& page) {
    return page.getValueOr<uint16_t>(VID_IDNUM, PAGE_ALL_SCREENS);
}

} // namespace

ScreenTriggers TriggerChoice::triggersOn(const RCPtr<SetupItem>& page) {
    if (!target || !page) return {};
    Chosen& chosen = pages[page];
    if (!chosen.isChanged) chosen = chosenOf(read(numberOf(*page)));
    return {chosen.buttons, channelsOf(chosen)};
}

void TriggerChoice::setTriggersOn(const RCPtr<SetupItem>& page, const ScreenTriggers& triggers) {
    if (!target || !page) return;
    Chosen chosen = chosenOf(triggers);
    const auto known = pages.find(page);
    chosen.isChanged = known == pages.end() || known->second.isChanged ||
                       known->second.buttons != chosen.buttons ||
                       channelsOf(known->second) != channelsOf(chosen);
    pages[page] = std::move(chosen);
}

TriggerChoice::Chosen TriggerChoice::chosenOf(const ScreenTriggers& triggers) {
    Chosen chosen{triggers.buttons, {}};
    for (const quor::GuardedPtr<Channel>& channel : triggers.channels)
        if (channel) chosen.channels.push_back({channel, channel->name()});
    return chosen;
}

ScreenTriggers TriggerChoice::read(uint16_t screen) const {
    ScreenTriggers triggers;
    const KeypadEvents events(target->getSetup());
    for (const RCPtr<SetupItem>& event : events.keypadEvents(screen, effect, target->item()))
        if (isOfferedTrigger(*event)) triggers.buttons.insert({keyOf(*event), kindOf(*event)});
    for (const RCPtr<SetupItem>& item : TriggerSummary(target->item(), effect).triggerChannels(screen))
        triggers.channels.emplace_back(channelOfItem(item));
    return triggers;
}

std::vector<quor::GuardedPtr<Channel>> TriggerChoice::channelsOf(const Chosen& chosen) const {
    auto& all = target->getSetup().part<UnifiedChannelModel>();
    std::vector<quor::GuardedPtr<Channel>> channels;
    for (const auto& [known, name] : chosen.channels) {
        Channel* const channel = known ? known.get() : all.findChannel(name, eventChannelFilter);
        const auto isSame = [channel](const auto& other) { return other->item() == channel->item(); };
        if (channel && std::ranges::none_of(channels, isSame)) channels.emplace_back(channel);
    }
    return channels;
}

void TriggerChoice::apply() const {
    if (!target) return;
    Setup& setup = target->getSetup();
    const quor::String stepName = translate("Set Trigger");
    SetupUndoScope step(setup, stepName);
    runAsStep(setup, stepName, [&] {
        bool haveButtonsChanged = false;
        bool haveChannelsChanged = false;
        bool haveChannelsStayed = false;
        std::map<uint16_t, const Chosen*> screens;
        for (const auto& [page, chosen] : pages)
            if (chosen.isChanged && page->isValid()) screens[numberOf(*page)] = &chosen;
        for (const auto& [screen, chosen] : screens) {
            haveButtonsChanged |= writeButtons(screen, *chosen);
            if (!writeChannels(screen, *chosen)) continue;
            haveChannelsChanged = true;
            haveChannelsStayed |= !channelsOf(*chosen).empty();
        }
        if (haveButtonsChanged || haveChannelsChanged) KeypadEvents(setup).purgeEventGauges();
        if (haveButtonsChanged || !haveChannelsChanged) return;
        const char* const name =
            haveChannelsStayed ? "Set Trigger Channels on %0" : "Clear Trigger Channels on %0";
        step.setName(translate(name).arg(target->name()));
    });
}

bool TriggerChoice::writeButtons(uint16_t screen, const Chosen& chosen) const {
    KeypadEvents events(target->getSetup());
    std::set<ButtonTrigger> missing = chosen.buttons;
    bool hasRemoved = false;
    for (const RCPtr<SetupItem>& event : events.keypadEvents(screen, effect, target->item())) {
        if (!isOfferedTrigger(*event) || missing.erase({keyOf(*event), kindOf(*event)})) continue;
        event->remove();
        hasRemoved = true;
    }
    for (const auto& [key, kind] : missing)
        events.findOrCreateKeypadEvent(screen, effect, key, kind, target->item());
    return hasRemoved || !missing.empty();
}

bool TriggerChoice::writeChannels(uint16_t screen, const Chosen& chosen) const {
    Setup& setup = target->getSetup();
    KeypadEvents events(setup);
    const uint64_t before = setup.getChangeCount();
    const std::vector<quor::GuardedPtr<Channel>> channels = channelsOf(chosen);

    // Those that go come first: others may need their keys.
    std::set<uint8_t> keptKeys;
    for (const quor::GuardedPtr<Channel>& channel : channels) {
        const KeypadEvents::Items gauges = events.eventGaugesForChannel(*channel->item());
        if (!gauges.empty()) keptKeys.insert(keyOf(*gauges.front()));
    }
    for (const RCPtr<SetupItem>& event : events.userEventTriggers(screen, effect, target->item()))
        if (!keptKeys.contains(keyOf(*event)) && !events.lostChannelOfKey(keyOf(*event))) event->remove();
    if (setup.getChangeCount() != before || keptKeys.size() < channels.size()) events.purgeEventGauges();

    for (const quor::GuardedPtr<Channel>& channel : channels) {
        const uint8_t key = events.userEventForChannel(channel->item());
        events.findOrCreateKeypadEvent(screen, effect, key, EventKind::OutputEvent, target->item());
        addMonitorChannel(channel->item(), true);
    }
    return setup.getChangeCount() != before;
}

void clearTriggers(const RCPtr<SetupItem>& target, EventEffectCode effect,
                   std::optional<uint16_t> onlyScreen) {
    KeypadEvents events(target->getSetup());
    runAsStep(target->getSetup(), translate("Reset Timer Trigger"), [&] {
        for (const uint16_t screen : onlyScreen ? std::vector{*onlyScreen} : events.screens())
            for (const RCPtr<SetupItem>& event : events.keypadEvents(screen, effect, target)) event->remove();
        events.purgeEventGauges();
    });
}

void setTimerTriggerKey(const RCPtr<SetupItem>& target, EventEffectCode effect) {
    constexpr uint16_t priority = 10;
    KeypadEvents events(target->getSetup());
    runAsStep(target->getSetup(), translate("Set Timer Trigger Key"), [&] {
        clearTriggers(target, effect);
        for (const EventKind kind : {EventKind::Click, EventKind::LongClick, EventKind::Hold}) {
            const RCPtr<SetupItem> event =
                events.findOrCreateKeypadEvent(PAGE_ALL_SCREENS, effect, EventKey::Reset, kind, target);
            if (event) event->changeValueT<uint16_t>(VID_PRIORITY, priority);
        }
    });
}
