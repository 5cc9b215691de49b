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
    /// Contains only keys and kinds that the display offers for triggers. Events with other keys or kinds
    /// aren't changed.
    std::set<ButtonTrigger> buttons;
    std::vector<quor::GuardedPtr<Channel>> channels;
};

/// The triggers of an effect on a channel while the user edits them for several pages. Stores only what the
/// user has added and removed; all else follows the setup. The setup isn't changed before `apply`. A choice
/// stays with its page, even if the page gets another number.
class TriggerChoice {
  public:
    TriggerChoice(Channel& target, EventEffectCode effect) : target(&target), effect(effect) {}

    /// Returns the triggers on a page. Removed channels stay triggers, but aren't returned.
    ScreenTriggers triggersOn(const quor::RCPtr<SetupItem>& page);
    /// Sets the triggers on a page. Differences from the last result of `triggersOn` are the user's changes.
    void setTriggersOn(const quor::RCPtr<SetupItem>& page, const ScreenTriggers& triggers);

    /// Writes the user's changes in one undo step. Throws a quor::Exception, and changes nothing, if there
    /// are too few keys for the channels. Does nothing if the target was removed.
    void apply() const;

  private:
    /// A channel, and its name to find it again: undo replaces a removed channel by a new one.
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
    /// These functions write the triggers of a screen, and return true if anything has changed.
    bool writeButtons(uint16_t screen, const ScreenTriggers& chosen) const;
    bool writeChannels(uint16_t screen, const ScreenTriggers& chosen) const;

    quor::GuardedPtr<Channel> target;
    EventEffectCode effect;
    std::map<quor::RCPtr<SetupItem>, Choice> pages;
};

// `target` is a channel's item. All functions but the first are undo steps.

/// Returns the events that the cross beside a row of triggers removes: those of channels on any screen, and
/// those of the display's buttons on PAGE_ALL_SCREENS. With `onlyScreen`, returns all events on that screen.
std::vector<quor::RCPtr<SetupItem>> clearableTriggers(const quor::RCPtr<SetupItem>& target,
                                                      EventEffectCode effect,
                                                      std::optional<uint16_t> onlyScreen = {});
void removeTriggers(Setup& setup, const std::vector<quor::RCPtr<SetupItem>>& events);
/// Removes all triggers of an effect on all screens.
void clearTriggers(const quor::RCPtr<SetupItem>& target, EventEffectCode effect);
/// Makes the reset button the only trigger that resets a timer, on all screens and for all ways of pressing
/// it.
void setTimerResetKey(const quor::RCPtr<SetupItem>& timer);
