/*
 * Collects the triggers that a user picks for one effect on a target, and writes them to the setup
 * later. For each page it stores only the differences from what was shown, as decisions to add or
 * remove. `triggersOn` lays these over the triggers in the setup, `setTriggersOn` derives new
 * ones, and `apply` writes the merged result in one undo step. The free functions at the end
 * remove triggers directly, or give a timer its reset key.
 */
#include "features/events/trigger_choice.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "features/events/trigger_summary.h"
#include "framework/base/translate.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/event_keys.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/model/setup_undo_scope.h"

using quor::RCPtr;
using quor::translate;

namespace {

// The range is checked before the cast, which would otherwise turn a kind of 257 into 1 and let it
// match.
bool isOfferedTrigger(const SetupItem& event) {
    const DisplayTypeInfo& display = event.getSetup().getDisplayType();
    const auto kind = uint16_t(kindOf(event));
    return display.triggerButtons.contains(keyOf(event)) && kind <= UINT8_MAX &&
           triggerKindsOf(display).contains(uint8_t(kind));
}

// A page without a number stands for all screens.
uint16_t numberOf(const SetupItem& page) {
    return page.getValueOr<uint16_t>(VID_IDNUM, PAGE_ALL_SCREENS);
}

using Channels = std::vector<quor::GuardedPtr<Channel>>;

// Compares the items, so two Channel objects for one item count as the same; a null pointer
// matches nothing. The result refers to `channel` and must not outlive it.
auto isSameAs(const Channel& channel) {
    return [&channel](const quor::GuardedPtr<Channel>& other) {
        return other && other->item() == channel.item();
    };
}

bool contains(const Channels& channels, const Channel& channel) {
    return std::ranges::any_of(channels, isSameAs(channel));
}

} // namespace

// Also stores the result as `shown`, the baseline from which `setTriggersOn` tells what the user
// has changed.
ScreenTriggers TriggerChoice::triggersOn(const RCPtr<SetupItem>& page) {
    if (!target || !page) return {};
    Choice& choice = pages[page];
    return choice.shown = read(*page, choice);
}

// If A was shown and B is passed, A is recorded as removed and B as added. Triggers that were in
// both get no new decision, so later changes to them in the setup still show through.
void TriggerChoice::setTriggersOn(const RCPtr<SetupItem>& page, const ScreenTriggers& triggers) {
    if (!target || !page) return;
    // Without a baseline, every trigger passed would look like an addition, and none like a
    // removal.
    if (!pages.contains(page)) triggersOn(page);
    Choice& choice = pages.at(page);
    const ScreenTriggers former = std::exchange(choice.shown, triggers);
    for (const ButtonTrigger& button : former.buttons)
        if (!triggers.buttons.contains(button)) choice.buttons[button] = false;
    for (const ButtonTrigger& button : triggers.buttons)
        if (!former.buttons.contains(button)) choice.buttons[button] = true;

    // Drops earlier decisions on a channel, so that only the latest one counts. The returned
    // number matters below: a channel with an earlier decision is appended again even if it was
    // shown already, which puts the decisions into the order of the new list.
    const auto forget = [&](const Channel& channel) {
        return std::erase_if(choice.channels,
                             [&](const ChosenChannel& each) { return isSameAs(channel)(each.channel); });
    };
    for (const quor::GuardedPtr<Channel>& channel : former.channels) {
        if (!channel || contains(triggers.channels, *channel)) continue;
        forget(*channel);
        // The name is kept so that `find` can look the channel up again if the pointer has become
        // null.
        choice.channels.push_back({channel, channel->name(), false});
    }
    // Added channels keep the order that the user has given them.
    for (const quor::GuardedPtr<Channel>& channel : triggers.channels)
        if (channel && (forget(*channel) > 0 || !contains(former.channels, *channel)))
            choice.channels.push_back({channel, channel->name(), true});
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

// Decisions that the setup already meets change nothing: inserting a present button or erasing an
// absent one has no effect, and a channel is added only if it isn't listed yet. A channel that
// can't be found is passed over.
ScreenTriggers TriggerChoice::read(const SetupItem& page, const Choice& choice) const {
    ScreenTriggers triggers = read(numberOf(page));
    for (const auto& [button, isAdded] : choice.buttons)
        if (isAdded)
            triggers.buttons.insert(button);
        else
            triggers.buttons.erase(button);
    for (const ChosenChannel& chosen : choice.channels) {
        Channel* const channel = find(chosen);
        if (channel && !chosen.isAdded) std::erase_if(triggers.channels, isSameAs(*channel));
        if (channel && chosen.isAdded && !contains(triggers.channels, *channel))
            triggers.channels.emplace_back(channel);
    }
    return triggers;
}

Channel* TriggerChoice::find(const ChosenChannel& chosen) const {
    if (chosen.channel) return chosen.channel.get();
    return target->getSetup().part<UnifiedChannelModel>().findChannel(chosen.name, eventChannelFilter);
}

void TriggerChoice::apply() const {
    if (!target) return;
    Setup& setup = target->getSetup();
    const quor::String stepName = translate("Set Trigger");
    // The scope encloses the step, so that the name can still be changed once it is known what was
    // written.
    SetupUndoScope step(setup, stepName);
    runAsStep(setup, stepName, [&] {
        bool haveButtonsChanged = false;
        bool haveChannelsChanged = false;
        bool haveChannelsStayed = false;
        // All screens are read before the first write, so that writing one can't affect what is
        // read for another. Deleted pages and pages without decisions are left out.
        std::map<uint16_t, ScreenTriggers> screens;
        for (const auto& [page, choice] : pages)
            if (page->isValid() && !(choice.buttons.empty() && choice.channels.empty()))
                screens[numberOf(*page)] = read(*page, choice);
        for (const auto& [screen, chosen] : screens) {
            haveButtonsChanged |= writeButtons(screen, chosen);
            if (!writeChannels(screen, chosen)) continue;
            haveChannelsChanged = true;
            haveChannelsStayed |= !chosen.channels.empty();
        }
        if (haveButtonsChanged || haveChannelsChanged) KeypadEvents(setup).purgeEventGauges();
        // The general name stays if buttons have changed. If only channels have, the name says
        // "Clear" when none of the changed screens has a channel left, and "Set" otherwise.
        if (haveButtonsChanged || !haveChannelsChanged) return;
        const char* const name =
            haveChannelsStayed ? "Set Trigger Channels on %0" : "Clear Trigger Channels on %0";
        step.setName(translate(name).arg(target->name()));
    });
}

bool TriggerChoice::writeButtons(uint16_t screen, const ScreenTriggers& chosen) const {
    KeypadEvents events(target->getSetup());
    // Starts with all chosen buttons and loses those found in the setup. With A and B stored and B
    // and C chosen, B is struck off and stays, A is removed, and C is left over to be created.
    // Events that aren't offered to the user are kept.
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

bool TriggerChoice::writeChannels(uint16_t screen, const ScreenTriggers& chosen) const {
    Setup& setup = target->getSetup();
    KeypadEvents events(setup);
    // The change count tells at the end whether anything was really written, so choosing the same
    // channels again returns false.
    const uint64_t before = setup.getChangeCount();

    // Removes triggers first, as others may need their keys.
    std::set<uint8_t> keptKeys;
    // Channels that already have an event gauge keep its key; those without one make `keptKeys`
    // smaller than the list, which leads to the purge below.
    for (const quor::GuardedPtr<Channel>& channel : chosen.channels) {
        const KeypadEvents::Items gauges = events.eventGaugesForChannel(*channel->item());
        if (!gauges.empty()) keptKeys.insert(keyOf(*gauges.front()));
    }
    // Triggers whose channel was lost stay, since the choice can't list them and so their absence
    // from it is no wish to remove them.
    for (const RCPtr<SetupItem>& event : events.userEventTriggers(screen, effect, target->item()))
        if (!keptKeys.contains(keyOf(*event)) && !events.lostChannelOfKey(keyOf(*event))) event->remove();
    if (setup.getChangeCount() != before || keptKeys.size() < chosen.channels.size())
        events.purgeEventGauges();

    for (const quor::GuardedPtr<Channel>& channel : chosen.channels) {
        const uint8_t key = events.userEventForChannel(channel->item());
        events.findOrCreateKeypadEvent(screen, effect, key, EventKind::OutputEvent, target->item());
        addMonitorChannel(channel->item(), true);
    }
    return setup.getChangeCount() != before;
}

// With a screen, this takes all its events for the effect. Without one, it joins the button events
// with the user event triggers of each screen.
KeypadEvents::Items clearableTriggers(const RCPtr<SetupItem>& target, EventEffectCode effect,
                                      std::optional<uint16_t> onlyScreen) {
    const KeypadEvents events(target->getSetup());
    if (onlyScreen) return events.keypadEvents(*onlyScreen, effect, target);
    KeypadEvents::Items clearable = events.buttonEvents(effect, target);
    for (const uint16_t screen : events.screens())
        std::ranges::copy(events.userEventTriggers(screen, effect, target), std::back_inserter(clearable));
    return clearable;
}

void removeTriggers(Setup& setup, const KeypadEvents::Items& events) {
    runAsStep(setup, translate("Reset Timer Trigger"), [&] {
        for (const RCPtr<SetupItem>& event : events) event->remove();
        // Purged after the removal, when the gauges have lost these triggers.
        KeypadEvents(setup).purgeEventGauges();
    });
}

void clearTriggers(const RCPtr<SetupItem>& target, EventEffectCode effect) {
    const KeypadEvents events(target->getSetup());
    // Collects the events of all screens before any is removed, so the search doesn't run over a
    // setup that is changing.
    KeypadEvents::Items all;
    for (const uint16_t screen : events.screens())
        std::ranges::copy(events.keypadEvents(screen, effect, target), std::back_inserter(all));
    removeTriggers(target->getSetup(), all);
}

void setTimerResetKey(const RCPtr<SetupItem>& timer) {
    constexpr uint16_t priority = 10;
    KeypadEvents events(timer->getSetup());
    runAsStep(timer->getSetup(), translate("Set Timer Trigger Key"), [&] {
        // Has to precede the loop, as it would also remove the new events.
        clearTriggers(timer, EventEffectCode::Reset);
        // One event for each kind of press, so the key resets the timer however long it is held.
        for (const EventKind kind : {EventKind::Click, EventKind::LongClick, EventKind::Hold}) {
            const RCPtr<SetupItem> event = events.findOrCreateKeypadEvent(
                PAGE_ALL_SCREENS, EventEffectCode::Reset, EventKey::Reset, kind, timer);
            if (event) event->changeValueT<uint16_t>(VID_PRIORITY, priority);
        }
    });
}
