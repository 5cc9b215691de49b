#pragma once

#include <vector>

#include "features/events/keypad_events.h"

/// Describes the triggers of an effect on a channel. Texts are empty if nothing triggers the effect.
class TriggerSummary {
  public:
    /// `target` is the item of a channel that still belongs to its setup. With `shownScreen`, only triggers
    /// on that screen and on PAGE_ALL_SCREENS count.
    TriggerSummary(const quor::RCPtr<SetupItem>& target, EventEffectCode effect,
                   std::optional<uint16_t> shownScreen = {});

    /// Returns the screens that have triggers.
    std::vector<uint16_t> screens() const;

    /// Returns one line for all screens, such as "3: Race: Up Button [Click, Hold] Oil Low".
    quor::String summaryText() const;
    /// Returns a paragraph for each screen, with all conditions of its channels.
    quor::String detailsText() const;
    /// Returns the items of the channels that trigger the effect on a screen.
    std::vector<quor::RCPtr<SetupItem>> triggerChannels(uint16_t screen) const;

  private:
    quor::String buttonsText(uint16_t screen) const;
    quor::String lostChannelsText(uint16_t screen) const;
    quor::String screenSummaryText(uint16_t screen) const;
    quor::String screenDetailsText(uint16_t screen) const;

    const quor::RCPtr<SetupItem> target;
    const EventEffectCode effect;
    const std::optional<uint16_t> shownScreen;
    const KeypadEvents events;
};
