#pragma once

#include <vector>

#include "features/events/keypad_events.h"

/// Tells in words what triggers an effect on a channel. It reads the setup whenever it is asked, and is made
/// where it is needed. Texts are empty where nothing triggers the effect.
class TriggerSummary {
  public:
    /// The target is a channel's item that still belongs to its setup. With a screen, only what triggers the
    /// effect there counts, which includes PAGE_ALL_SCREENS.
    TriggerSummary(const quor::RCPtr<SetupItem>& target, EventEffectCode effect,
                   std::optional<uint16_t> shownScreen = {});

    /// Those on which something triggers it.
    std::vector<uint16_t> screens() const;

    /// One line for all screens: "3: Race: Up Button [Click, Hold] Oil Low".
    quor::String summaryText() const;
    /// A paragraph for each screen, with all conditions of its channels.
    quor::String detailsText() const;
    /// The items of the channels that trigger it on a screen.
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
