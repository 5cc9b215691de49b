#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "features/events/event_effects.h"
#include "setup/channels/channel.h"

/// A button that is pressed in one way.
struct ButtonTrigger {
    uint8_t key;
    EventKind kind;
    auto operator<=>(const ButtonTrigger&) const = default;
};

/// The triggers of an effect on one screen.
struct ScreenTriggers {
    /// Contains only triggers that the display offers.
    std::set<ButtonTrigger> buttons;
    std::vector<quor::GuardedPtr<Channel>> channels;
};

/// The triggers of an effect on a channel while the user edits them for several pages. Stores only what the
/// user has added and removed. The setup isn't changed before `apply`.
class TriggerChoice {
  public:
    TriggerChoice(Channel& target, EventEffectCode effect) : target(&target), effect(effect) {}

    /// Returns the triggers on a page, without removed channels.
    ScreenTriggers triggersOn(const quor::RCPtr<SetupItem>& page);
    /// Sets the triggers that the user has chosen on a page.
    void setTriggersOn(const quor::RCPtr<SetupItem>& page, const ScreenTriggers& triggers);

    /// Writes the user's changes in one undo step. Throws a quor::Exception if there are too few keys.
    void apply() const;

  private:
    /// A channel. After undo, the channel is found again by its name.
    struct ChosenChannel {
        quor::GuardedPtr<Channel> channel;
        quor::String name;
        bool isAdded;
    };
    struct Choice {
        std::map<ButtonTrigger, bool> buttons; ///< true for added buttons, false for removed ones
        std::vector<ChosenChannel> channels;
        ScreenTriggers shown;
    };

    ScreenTriggers read(uint16_t screen) const;
    ScreenTriggers read(const SetupItem& page, const Choice& choice) const;
    Channel* find(const ChosenChannel& chosen) const;
    /// Write the triggers of a screen, and return true if anything has changed.
    bool writeButtons(uint16_t screen, const ScreenTriggers& chosen) const;
    bool writeChannels(uint16_t screen, const ScreenTriggers& chosen) const;

    quor::GuardedPtr<Channel> target;
    EventEffectCode effect;
    std::map<quor::RCPtr<SetupItem>, Choice> pages;
};

// `target` is a channel's item. Each change is one undo step.

/// Returns the triggers that the cross beside a row removes.
std::vector<quor::RCPtr<SetupItem>> clearableTriggers(const quor::RCPtr<SetupItem>& target,
                                                      EventEffectCode effect,
                                                      std::optional<uint16_t> onlyScreen = {});
void removeTriggers(Setup& setup, const std::vector<quor::RCPtr<SetupItem>>& events);
/// Removes all triggers of an effect on all screens.
void clearTriggers(const quor::RCPtr<SetupItem>& target, EventEffectCode effect);
/// Makes the reset button the only trigger that resets a timer.
void setTimerResetKey(const quor::RCPtr<SetupItem>& timer);
