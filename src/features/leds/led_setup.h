#pragma once

#include <array>
#include <optional>
#include <vector>

#include "framework/base/exception.h"
#include "framework/base/signal.h"
#include "setup/displaytypes/led_layout.h"
#include "setup/model/setup_item.h"
#include "setup/model/setup_update_listener.h"

/// Thrown when a logic channel would get more inputs than it can have.
class NoFreeAlarmSlotsException : public quor::Exception {
  public:
    explicit NoFreeAlarmSlotsException(const quor::String& channelName);
};

/// The LEDs of a setup: their gauges, and the logic channels that the program makes for alarm LEDs and shift
/// lights. Available as `setup.part<LEDSetup>()` in every setup, even if the display has no LEDs.
///
/// Functions return null for missing items.
class LEDSetup final : private SetupUpdateListener {
  public:
    using Item = quor::RCPtr<SetupItem>;
    enum class KlxLedId : uint8_t { Left, Right };

    /// Repairs the channels of the alarm LEDs, unless the setup is a preview.
    explicit LEDSetup(Setup& setup);
    LEDSetup(const LEDSetup&) = delete;
    LEDSetup& operator=(const LEDSetup&) = delete;
    ~LEDSetup() override;

    /// Emitted when the triggers of an alarm LED have changed, also by undo and redo.
    const quor::Signal<> changed;

    /// The layout is empty if the display has no LEDs.
    const LedLayout& layout() const { return leds; }

    // The two gauges of the display's LEDs, of which one is enabled.

    /// Returns the gauge of the LEDs that are set one by one.
    Item ledGauge() const { return ledGaugeOfClass(leds.ledGaugeType); }
    Item ruleLedGauge() const { return ledGaugeOfClass(leds.ruleGaugeType); }
    Item ledGaugeOfClass(uint16_t gaugeType) const;
    /// True if the display uses the rules, and not the settings of single LEDs.
    bool isRuleBased() const;
    /// Enables the gauge of this type, and disables the other. Returns false if the layout lacks the type.
    bool changeType(uint16_t gaugeType);

    // An alarm LED is on while any of its triggers is on. Without triggers, it has no channel.

    bool hasAlarmLeds() const { return leds.isMonochrome; }
    static quor::String alarmLedName(KlxLedId id);
    Item alarmLed(KlxLedId id) const;
    std::vector<Item> ledTriggers(KlxLedId id) const;
    bool isLedTrigger(KlxLedId id, const SetupItem& channel) const;
    /// Adds or removes a trigger in one undo step. Throws a quor::Exception if there are too many triggers,
    /// or if the channel depends on the LED's channel.
    void setLedTrigger(KlxLedId id, SetupItem& channel, bool on);

    // A shift light is on while its input is above its limit. `led` is an index in the layout.

    /// Returns the number of the reference to the channel that switches an LED.
    static uint16_t driveReference(const DisplayLED& led);
    /// Returns the name of the LED's own logic channel.
    static quor::String ownChannelName(const DisplayLED& led);
    /// Returns the LED's own channel, if it is in use.
    Item ledAlarmChannel(size_t led) const;
    /// Returns the channel of the first shift light. All shift lights have the same input.
    Item firstShiftLight() const;
    std::optional<double> shiftLightLimit(size_t led) const;

    // These functions write as a part of the caller's undo step. They throw a quor::Exception if an LED can't
    // use the input.

    /// Sets the limit, and returns the LED's channel. Without an input, removes the channel.
    Item setShiftLightAlarm(const DisplayLED& led, double limit, const Item& input);
    void populateShiftLights(double start, double increment, const Item& input);
    /// Sets the input of all LEDs with a limit.
    void setShiftLightChannel(const Item& input);

  private:
    using Triggers = std::array<std::vector<Item>, 2>;

    Item ownChannel(uint16_t reference, const quor::String& name) const;
    bool isOwn(const SetupItem& channel) const;
    Item findOrCreateChannel(const quor::String& name);
    void removeOwnChannel(uint16_t reference, const quor::String& name);
    Item createAlarmLed(KlxLedId id);
    void ensureAlarmLed(KlxLedId id);
    void refreshAlarmLed(KlxLedId id);
    Triggers allTriggers() const;
    void onEndUpdate(bool hadEvents) override;

    Setup& setup;
    const LedLayout leds;
    Triggers announced;
};

/// Adds an LEDSetup to all setups that are opened from then on.
void plugInLedSetup();
