#pragma once

#include <map>
#include <optional>
#include <set>
#include <vector>

#include "features/events/event_effects.h"
#include "setup/channels/channel.h"

/// A button, pressed in one way.
struct ButtonTrigger {
    uint8_t key;
    EventKind kind;
    auto operator<=>(const ButtonTrigger&) const = default;
};

/// What triggers an effect on one screen.
struct ScreenTriggers {
    /// Of the keys and kinds that the display offers for triggers. Events of others stay as they are.
    std::set<ButtonTrigger> buttons;
    std::vector<quor::GuardedPtr<Channel>> channels;
};

/// The triggers of an effect on a channel while the user chooses them, page by page. It keeps what he has
/// added and taken away. The rest follows the setup, which isn't written before `apply`. The choice stays
/// with its page, which may get another number meanwhile.
class TriggerChoice {
  public:
    TriggerChoice(Channel& target, EventEffectCode effect) : target(&target), effect(effect) {}

    /// Channels that are gone are left out, and stay triggers.
    ScreenTriggers triggersOn(const quor::RCPtr<SetupItem>& page);
    /// What differs from the last answer of `triggersOn` is the user's choice.
    void setTriggersOn(const quor::RCPtr<SetupItem>& page, const ScreenTriggers& triggers);

    /// Writes what differs, in one undo step. Throws a quor::Exception, and writes nothing, when the keys
    /// don't suffice for the channels. Does nothing once the target is gone.
    void apply() const;

  private:
    /// Undo brings a new channel for a removed one, which the name finds.
    struct ChosenChannel {
        quor::GuardedPtr<Channel> channel;
        quor::String name;
        bool isAdded;
    };
    struct Choice {
        std::map<ButtonTrigger, bool> buttons; ///< whether they were added
        std::vector<ChosenChannel> channels;
        ScreenTriggers shown;
    };

    ScreenTriggers read(uint16_t screen) const;
    ScreenTriggers read(const SetupItem& page, const Choice& choice) const;
    Channel* find(const ChosenChannel& chosen) const;
    /// Both answer whether anything differed.
    bool writeButtons(uint16_t screen, const ScreenTriggers& chosen) const;
    bool writeChannels(uint16_t screen, const ScreenTriggers& chosen) const;

    quor::GuardedPtr<Channel> target;
    EventEffectCode effect;
    std::map<quor::RCPtr<SetupItem>, Choice> pages;
};

// The target is a channel's item. All but the first are undo steps.

/// The events that the button beside a row of triggers removes: those that channels raise on any screen, and
/// those of buttons that count on all screens. With a screen, all that stand there.
std::vector<quor::RCPtr<SetupItem>> clearableTriggers(const quor::RCPtr<SetupItem>& target,
                                                      EventEffectCode effect,
                                                      std::optional<uint16_t> onlyScreen = {});
void removeTriggers(Setup& setup, const std::vector<quor::RCPtr<SetupItem>>& events);
/// Removes all that triggers an effect, on every screen.
void clearTriggers(const quor::RCPtr<SetupItem>& target, EventEffectCode effect);
/// Makes the reset button the only trigger: on all screens, and however it is pressed.
void setTimerTriggerKey(const quor::RCPtr<SetupItem>& target, EventEffectCode effect);
