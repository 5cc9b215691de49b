/*
 * Switches a timer to another kind and brings back what an earlier switch took from it. Before the
 * switch, the performance values and the triggers of the present kind are copied into a record for
 * this timer. The new settings are then written, and remembered triggers that only the new kind
 * can have are applied after them, in the same undo step.
 */
#include "features/events/timer_kinds.h"

#include <algorithm>
#include <utility>

#include "features/events/trigger_summary.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"

namespace {

/// Nothing when there are none.
std::optional<TriggerChoice> allTriggers(Channel& timer, EventEffectCode effect) {
    // Buttons and channels are gathered separately: a channel triggers through a user event key,
    // so such keys are left out of the buttons and the channels come from the summary.
    TriggerChoice choice(timer, effect);
    const KeypadEvents events(timer.getSetup());
    const TriggerSummary summary(timer.item(), effect);
    bool hasAny = false;
    for (const uint16_t screen : events.screens()) {
        ScreenTriggers triggers;
        for (const quor::RCPtr<SetupItem>& event : events.keypadEvents(screen, effect, timer.item()))
            if (!events.isUserEvent(keyOf(*event))) triggers.buttons.insert({keyOf(*event), kindOf(*event)});
        for (const quor::RCPtr<SetupItem>& channel : summary.triggerChannels(screen))
            triggers.channels.emplace_back(channelOfItem(channel));
        if (triggers.buttons.empty() && triggers.channels.empty()) continue;
        choice.addTriggersOn(getPageItem(timer.getSetup(), screen), triggers);
        hasAny = true;
    }
    return hasAny ? std::optional(std::move(choice)) : std::nullopt;
}

// The time values belong to every kind, so edits made to them since the performance values were
// remembered have to survive their return.
TimerSettings withTimeOf(const TimerSettings& present, TimerSettings settings) {
    settings.hours = present.hours;
    settings.minutes = present.minutes;
    settings.seconds = present.seconds;
    settings.milliseconds = present.milliseconds;
    settings.adjustDelta = present.adjustDelta;
    return settings;
}

} // namespace

// The reference points into a vector, so it is valid only until the next call adds or `tidy`
// removes a record.
TimerKinds::Former& TimerKinds::formerOf(Channel& timer) {
    const auto known = std::ranges::find_if(all, [&](const Former& each) { return each.timer == &timer; });
    return known == all.end() ? all.emplace_back(Former{.timer = &timer}) : *known;
}

void TimerKinds::tidy() {
    std::erase_if(all, [](const Former& each) { return !each.timer; });
}

void TimerKinds::change(Channel& timer, TimerKind kind) {
    const TimerSettings present = TimerSettings::read(timer);
    // Writing isn't pointless here: a timer without a known sensor reads as a countdown, and this
    // gives it the sensor of one.
    if (present.kind == kind) return present.write(timer);
    Former& former = formerOf(timer);
    TimerSettings settings = present;
    const bool isBack = kind == TimerKind::Performance && former.performance;
    if (isBack) settings = withTimeOf(present, *former.performance);
    if (present.kind == TimerKind::Performance) {
        former.performance = present;
        // Has to be read before the write below, which removes the input when the timer stops
        // being a performance timer.
        former.limitUnits = ChannelLimits{timer.item().get(), RID_INPUT, {}}.units();
    }
    settings.kind = kind;

    const DisplayTypeInfo& display = timer.getSetup().getDisplayType();
    // Suppose only countdowns have Increase. Leaving the countdown stores its Increase triggers;
    // on the way back the stopwatch lacks the effect and has no such triggers, so the stored ones
    // are queued here.
    std::vector<TriggerChoice> returning;
    for (const EventEffectCode effect : timerEffects) {
        std::optional<TriggerChoice> triggers = allTriggers(timer, effect);
        if (hasTimerTrigger(display, present.kind, effect)) {
            // Erased first, because `emplace` would keep an older entry, and because triggers that
            // the user has cleared must not come back.
            former.triggers.erase(effect);
            if (triggers) former.triggers.emplace(effect, *std::move(triggers));
        } else if (hasTimerTrigger(display, kind, effect) && !triggers && former.triggers.contains(effect)) {
            returning.push_back(former.triggers.at(effect));
        }
    }
    try {
        runAsStep(timer.getSetup(), quor::translate("Modified Timer Channel"), [&] {
            settings.write(timer);
            // The input may have other units by now, to which a check converts the limits.
            if (const quor::RCPtr<SetupItem> input = timer.item()->findReferenceItem(RID_INPUT);
                isBack && input)
                labelLimits(input.get(), former.limitUnits);
            for (const TriggerChoice& triggers : returning) triggers.apply();
        });
    } catch (const quor::Exception&) {
        former = {.timer = &timer};
        throw;
    }
}
