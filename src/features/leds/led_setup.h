#pragma once

#include <array>
#include <optional>
#include <vector>

#include "framework/base/exception.h"
#include "framework/base/signal.h"
#include "setup/displaytypes/led_layout.h"
#include "setup/model/setup_item.h"
#include "setup/model/setup_update_listener.h"

/// An alarm LED has as many triggers as a logic channel can have inputs.
class NoFreeAlarmSlotsException : public quor::Exception {
  public:
    explicit NoFreeAlarmSlotsException(const quor::String& channelName);
};

/// The LEDs of a setup: their gauges, and the logic channels that the program keeps for alarm LEDs and shift
/// lights. Every setup but a locked one has it as `setup.part<LEDSetup>()`, also where the display has no
/// LEDs.
///
/// Every question is answered from the setup as it is now. What is missing is null.
class LEDSetup final : private SetupUpdateListener {
  public:
    using Item = quor::RCPtr<SetupItem>;
    enum class KlxLedId : uint8_t { Left, Right };

    /// Mends the channels of the alarm LEDs, unless the setup is only looked at.
    explicit LEDSetup(Setup& setup);
    LEDSetup(const LEDSetup&) = delete;
    LEDSetup& operator=(const LEDSetup&) = delete;
    ~LEDSetup() override;

    /// An alarm LED has other triggers, also after undo and redo.
    const quor::Signal<> changed;

    /// One without LEDs and gauges for a display that has none.
    const LedLayout& layout() const { return leds; }

    // The gauges. One of the two is enabled.

    /// That of the LEDs that are set one by one.
    Item ledGauge() const { return ledGaugeOfClass(leds.ledGaugeType); }
    Item ruleLedGauge() const { return ledGaugeOfClass(leds.ruleGaugeType); }
    Item ledGaugeOfClass(uint16_t gaugeType) const;
    /// Whether the display follows the rules, and not the settings of single LEDs.
    bool isRuleBased() const;
    /// Enables the gauges of one of the layout's two types, and disables the others. False for another type.
    bool changeType(uint16_t gaugeType);

    // Alarm LEDs are on while any of their triggers is. One without triggers has no channel.

    bool hasAlarmLeds() const { return leds.isMonochrome; }
    static quor::String alarmLedName(KlxLedId id);
    Item alarmLed(KlxLedId id) const;
    std::vector<Item> ledTriggers(KlxLedId id) const;
    bool isLedTrigger(KlxLedId id, const SetupItem& channel) const;
    /// One step. Throws NoFreeAlarmSlotsException, or a quor::Exception for a channel that is computed from
    /// the LED's, and changes nothing then.
    void setLedTrigger(KlxLedId id, SetupItem& channel, bool on);

    // A shift light is on while its input is above its limit. LEDs are told by their index in the layout.

    /// The number of the gauge's reference to the channel that drives an LED.
    static uint16_t driveReference(const DisplayLED& led);
    /// What the LED's own logic channel is called. Some displays name none.
    static quor::String ownChannelName(const DisplayLED& led);
    /// That channel, while it drives the LED.
    Item ledAlarmChannel(size_t led) const;
    /// That of the first LED with a limit. Its input is the channel of all shift lights.
    Item firstShiftLight() const;
    /// Nothing for an LED that another channel drives, and for one that tells of alarms.
    std::optional<double> shiftLightLimit(size_t led) const;

    // These write into the caller's step. They throw a quor::Exception when an LED's channel is no logic
    // channel, or when the input is computed from it.

    /// Answers the LED's channel. Without an input, that is removed.
    Item setShiftLightAlarm(const DisplayLED& led, double limit, const Item& input);
    void populateShiftLights(double start, double increment, const Item& input);
    /// LEDs without a limit stay as they are.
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

/// Gives setups their LEDSetup.
void plugInLedSetup();
