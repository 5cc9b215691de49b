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

/// Return a value of a keypad event, or `None`. `keyOf` also takes event gauges.
uint8_t keyOf(const SetupItem& event);
EventKind kindOf(const SetupItem& event);
EventEffectCode effectOf(const SetupItem& event);

/// Finds, makes and removes the events of buttons and channels in a setup.
///
/// A keypad event belongs to a screen, and says which effect a key has on which target. A key is a button or
/// a user event. Channels raise user events through event gauges on PAGE_ALL_SCREENS.
///
/// Changes are parts of the caller's undo step.
class KeypadEvents {
  public:
    using Item = quor::RCPtr<SetupItem>;
    using Items = std::vector<Item>;

    explicit KeypadEvents(Setup& setup) : setup(setup) {}

    /// Returns the numbers of all pages that can have events, in ascending order.
    std::vector<uint16_t> screens() const;

    // Keys

    uint8_t firstUserEventKey() const;
    bool isUserEvent(uint8_t key) const { return key >= firstUserEventKey() && key != EventKey::None; }
    static bool isButtonKey(uint8_t key) { return key < EventKey::FirstOfChannels; }
    /// True if a keypad event of any screen has the key.
    bool isKeyUsed(uint8_t key) const;
    /// Returns the lowest free key. Throws a quor::Exception if there is none.
    uint8_t allocateUserEvent() const;
    /// Returns the channel's key, or gives the channel a free key. Throws a quor::Exception if no key is
    /// free.
    uint8_t userEventForChannel(const Item& channel);
    /// Returns the first child of this type with the key, or null.
    static Item findChildByKey(const SetupItem& parent, uint16_t tid, uint8_t key);

    // Keypad events, in their stored order. The target is null for effects on the display itself.

    Items keypadEvents(uint16_t screen) const;
    Items keypadEvents(uint16_t screen, EventEffectCode effect, const Item& target) const;
    Items keypadEventsForKey(uint16_t screen, EventEffectCode effect, const Item& target, uint8_t key) const;
    /// Returns the events that channels raise.
    Items userEventTriggers(uint16_t screen, EventEffectCode effect, const Item& target) const;
    /// Returns the events of buttons on PAGE_ALL_SCREENS.
    Items buttonEvents(EventEffectCode effect, const Item& target) const;

    static bool matches(const SetupItem& event, EventEffectCode effect, uint8_t key, EventKind kind,
                        const Item& target);
    /// Returns the first event that matches, or null.
    static Item findKeypadEvent(const SetupItem& screen, EventEffectCode effect, uint8_t key, EventKind kind,
                                const Item& target);
    /// Returns the event that matches, or makes one.
    Item findOrCreateKeypadEvent(uint16_t screen, EventEffectCode effect, uint8_t key, EventKind kind,
                                 const Item& target);
    /// Makes a new event, even if there is one that matches.
    static Item appendKeypadEvent(SetupItem& screen, EventEffectCode effect, uint8_t key, EventKind kind,
                                  const Item& target);
    /// Removes the first keypad event with the key.
    static void removeKeypadEventForKey(SetupItem& screen, uint8_t key);
    /// Removes the user events that no gauge raises. Returns true if there were any.
    bool removeInvalidUserEvents(uint16_t screen);

    // Event gauges

    /// Return the gauges on PAGE_ALL_SCREENS that raise user events: of all channels, or of one.
    Items eventGauges() const;
    Items eventGaugesForChannel(const SetupItem& channel) const;
    /// Returns the channels that raise a key. In a valid setup, there is only one.
    Items channelsOfKey(uint8_t key) const;
    /// Returns the removed channel that had the key; nothing if an existing channel has the key.
    std::optional<LostChannel> lostChannelOfKey(uint8_t key) const;
    /// True if a gauge of any kind on PAGE_ALL_SCREENS has the key.
    bool hasEventGauge(uint8_t key) const;
    /// Returns the gauge with the key, or makes one.
    Item findOrCreateEventGauge(uint16_t screen, uint8_t key, const std::optional<quor::String>& name);
    /// Makes the channel raise the key through an event gauge.
    Item createEventGauge(const Item& channel, uint16_t screen, uint8_t key);
    /// Removes event gauges whose user events have no effect.
    void purgeEventGauges();

    // Events with a fixed key and no target, such as those that open the alarm screen

    /// Adds or changes an event. `count` is the screen that the event opens.
    void setOutputEvent(uint16_t screen, EventEffectCode effect, uint8_t key, uint16_t priority,
                        uint16_t count);
    /// Adds or changes an event, and its event gauge on the same screen.
    void createOutputEvent(const Item& channel, uint16_t screen, EventEffectCode effect, uint8_t key,
                           uint16_t priority, uint16_t count);
    /// Removes the screen's first gauge and first keypad event with the key.
    void removeUserEvent(uint16_t screen, uint8_t key);

    /// Repairs the effects of the page button on a page of the KLX JW7. Returns true if something was wrong.
    bool repairButtonEvents(uint16_t screen);

  private:
    Items childrenOf(uint16_t screen, uint16_t tid) const;

    Setup& setup;
};
