#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "features/events/event_effects.h"
#include "setup/channels/channel_flags.h"
#include "setup/channels/logic_terms.h"
#include "setup/model/setup_item.h"

/// The channels that can raise events.
inline constexpr ChannelFilterWord eventChannelFilter = ChannelFlag::Alarm | ChannelFlag::OnChange;

/// What a keypad event holds; `None` where it lacks the value. An event gauge has a key, too.
uint8_t keyOf(const SetupItem& event);
EventKind kindOf(const SetupItem& event);
EventEffectCode effectOf(const SetupItem& event);

/// Finds, makes and removes what buttons and channels do in a setup. Make one wherever it is needed.
///
/// A keypad event stands under a screen, and says which effect follows on which target when a key fires. A
/// key is a button or a user event. A channel raises its user event through an event gauge on
/// PAGE_ALL_SCREENS: it has one key, whatever it triggers.
///
/// Changes are parts of the caller's undo step. A screen that doesn't exist has no events, and takes none.
class KeypadEvents {
  public:
    using Item = quor::RCPtr<SetupItem>;
    using Items = std::vector<Item>;

    explicit KeypadEvents(Setup& setup) : setup(setup) {}

    /// The numbers of all pages that can have events, in ascending order.
    std::vector<uint16_t> screens() const;

    // Keys

    uint8_t firstUserEventKey() const;
    bool isUserEvent(uint8_t key) const { return key >= firstUserEventKey() && key != EventKey::None; }
    static bool isButtonKey(uint8_t key) { return key < EventKey::FirstOfChannels; }
    /// Whether a keypad event of any screen has it.
    bool isKeyUsed(uint8_t key) const;
    /// The lowest one that no gauge and no event has. Throws a quor::Exception when there is none.
    uint8_t allocateUserEvent() const;
    /// The channel's key. One without gets a free key and its event gauge, or the same exception.
    uint8_t userEventForChannel(const Item& channel);
    /// The first child of a TID with the key, or null.
    static Item findChildByKey(const SetupItem& parent, uint16_t tid, uint8_t key);

    // Keypad events, in the screen's order. The target is null for effects on the display itself.

    Items keypadEvents(uint16_t screen) const;
    Items keypadEvents(uint16_t screen, EventEffectCode effect, const Item& target) const;
    Items keypadEventsForKey(uint16_t screen, EventEffectCode effect, const Item& target, uint8_t key) const;
    /// Those that channels raise.
    Items userEventTriggers(uint16_t screen, EventEffectCode effect, const Item& target) const;
    /// Those of buttons on PAGE_ALL_SCREENS.
    Items buttonEvents(EventEffectCode effect, const Item& target) const;

    static bool matches(const SetupItem& event, EventEffectCode effect, uint8_t key, EventKind kind,
                        const Item& target);
    /// The first one that matches, or null.
    static Item findKeypadEvent(const SetupItem& screen, EventEffectCode effect, uint8_t key, EventKind kind,
                                const Item& target);
    /// A new one has a priority above all others of the screen, and so comes last.
    Item findOrCreateKeypadEvent(uint16_t screen, EventEffectCode effect, uint8_t key, EventKind kind,
                                 const Item& target);
    /// The same, whether or not there is one that matches.
    static Item appendKeypadEvent(SetupItem& screen, EventEffectCode effect, uint8_t key, EventKind kind,
                                  const Item& target);
    /// Removes the first one with the key.
    static void removeKeypadEventForKey(SetupItem& screen, uint8_t key);
    /// Removes, in a step of its own, those whose user event no gauge raises. Whether there were any.
    bool removeInvalidUserEvents(uint16_t screen);

    // Event gauges

    /// Those on PAGE_ALL_SCREENS that raise user events: of all channels, or of one.
    Items eventGauges() const;
    Items eventGaugesForChannel(const SetupItem& channel) const;
    /// The channels that raise a key: one in a sound setup.
    Items channelsOfKey(uint8_t key) const;
    /// The channel that should raise a user event and is gone; nothing when there is one that does.
    std::optional<LostChannel> lostChannelOfKey(uint8_t key) const;
    /// Whether a gauge of any kind on PAGE_ALL_SCREENS has the key.
    bool hasEventGauge(uint8_t key) const;
    /// A gauge of any kind that has the key already is answered as it is.
    Item findOrCreateEventGauge(uint16_t screen, uint8_t key, const std::optional<quor::String>& name);
    /// The same, and makes the channel raise it.
    Item createEventGauge(const Item& channel, uint16_t screen, uint8_t key);
    /// Removes an event gauge, and the first keypad event of its screen with its key. False for other items.
    static bool removeEventGauge(SetupItem& item);
    /// The same for all that refer to a channel. Whether there were any.
    static bool removeEventGauges(const SetupItem& channel);
    /// Removes the event gauges whose user events nothing uses, which frees their keys.
    void purgeEventGauges();

    // Events with a fixed key and no target, such as those that open the alarm screen

    /// `count` is the screen that is opened.
    void setOutputEvent(uint16_t screen, EventEffectCode effect, uint8_t key, uint16_t priority,
                        uint16_t count);
    /// The same with the event gauge, on that screen.
    void createOutputEvent(const Item& channel, uint16_t screen, EventEffectCode effect, uint8_t key,
                           uint16_t priority, uint16_t count);
    /// Removes the screen's first gauge and its first keypad event with the key.
    void removeUserEvent(uint16_t screen, uint8_t key);

    /// Gives a page of the KLX JW7 what its page button must do there, and leaves all other events alone.
    /// Whether anything was amiss; never on other displays.
    bool repairButtonEvents(uint16_t screen);

  private:
    Items childrenOf(uint16_t screen, uint16_t tid) const;

    Setup& setup;
};
