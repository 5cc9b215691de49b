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

/// The triggers of an effect on a channel while the user chooses them, page by page. The setup isn't written
/// before `apply`, and a page on which nothing was changed isn't touched then. The choice stays with its
/// page, which may get another number meanwhile.
class TriggerChoice {
  public:
    TriggerChoice(Channel& target, EventEffectCode effect) : target(&target), effect(effect) {}

    /// Reads the setup until something else is set. Channels that are gone are left out, and stay
    /// triggers.
    ScreenTriggers triggersOn(const quor::RCPtr<SetupItem>& page);
    void setTriggersOn(const quor::RCPtr<SetupItem>& page, const ScreenTriggers& triggers);

    /// Writes what differs, in one undo step. Throws a quor::Exception, and writes nothing, when the keys
    /// don't suffice for the channels. Does nothing once the target is gone.
    void apply() const;

  private:
    /// Undo brings a new channel for a removed one, which the name finds.
    struct ChosenChannel {
        quor::GuardedPtr<Channel> channel;
        quor::String name;
    };
    struct Chosen {
        std::set<ButtonTrigger> buttons;
        std::vector<ChosenChannel> channels;
        bool isChanged = false;
    };

    static Chosen chosenOf(const ScreenTriggers& triggers);
    ScreenTriggers read(uint16_t screen) const;
    std::vector<quor::GuardedPtr<Channel>> channelsOf(const Chosen& chosen) const;
    /// Both answer whether anything differed.
    bool writeButtons(uint16_t screen, const Chosen& chosen) const;
    bool writeChannels(uint16_t screen, const Chosen& chosen) const;

    quor::GuardedPtr<Channel> target;
    EventEffectCode effect;
    std::map<quor::RCPtr<SetupItem>, Chosen> pages;
};

// Each of these is an undo step. The target is a channel's item.

/// Removes all that triggers an effect: on one screen, or on every one.
void clearTriggers(const quor::RCPtr<SetupItem>& target, EventEffectCode effect,
                   std::optional<uint16_t> onlyScreen = {});
/// Makes the reset button the only trigger: on all screens, and however it is pressed.
void setTimerTriggerKey(const quor::RCPtr<SetupItem>& target, EventEffectCode effect);
