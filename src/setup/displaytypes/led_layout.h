#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "framework/base/can_id.h"
#include "framework/base/colour.h"
#include "framework/base/translate.h"
#include "setup/store/ids.h"

/// The frame that tells the colours of LEDs that are driven over CAN.
inline constexpr quor::CanId ledColoursCanId = quor::CanId::standard(0x410);

/// One LED of a display.
struct DisplayLED {
    /// Some entries of a layout stand for all its LEDs.
    enum class Role : uint32_t { Single = 0, FlashAll = 6, AllOn = 10 };

    uint16_t index = 0; ///< its position in the layout
    quor::TranslatedText name;
    quor::TranslatedText description;    ///< may be empty
    std::string channel;                 ///< drives the LED unless the user says otherwise; may be empty
    uint16_t number = 0;                 ///< from 1, on displays that number their LEDs; else 0
    std::optional<uint16_t> fixedColour; ///< the one colour that it can show, as index into the layout's
    Role role = Role::Single;
};

/// A colour that LEDs can show, or where they get it from. Setups hold its position in the layout.
struct LedColour {
    quor::TranslatedText name;
    quor::ColourRgba colour;
};

/// Where a state stands in a frame on the CAN bus.
struct LedStateBits {
    quor::CanId frame;
    uint16_t offset = 0;
    uint8_t count = 0;
};

/// The LEDs of a display: what they are called, which colours they show, and what the user may do with them.
/// Lists of bytes hold indices of LEDs, in the order in which users see them.
struct LedLayout {
    std::string kind; ///< of the hardware; the gauge that keeps the LEDs' settings is named after it
    uint16_t ledGaugeType = GAUGE_LED;    ///< of the gauge for LEDs that are set one by one; 0 for none
    uint16_t ruleGaugeType = 0;           ///< of the gauge for LEDs that follow rules; 0 for none
    std::set<uint16_t> removedGaugeTypes; ///< of gauges that setups for this display don't keep
    bool isMonochrome = false;            ///< the LEDs have limits alone, no colours and channels

    // How bright the LEDs may be set.
    bool hasBrightnessRange = false;
    double minimumBrightness = 1.0;
    double maximumBrightness = 7.0;

    uint16_t colourVid = VID_FILL_COLOUR; ///< under which each LED keeps its colour
    uint32_t offColour = 0;
    bool has_direct_drive_colour = false;
    uint32_t direct_drive_colour = 0;          ///< the colour comes from a channel
    std::optional<uint32_t> rgb111DriveColour; ///< the same, with a bit each for red, green and blue
    uint16_t defaultColour = 0;                ///< of LEDs without a fixed one; 0 leaves them as they are
    uint16_t flashRateVid = 0;                 ///< a value that the gauge needs; 0 for none
    uint16_t flashRate = 500;                  ///< what it is at first, in milliseconds
    uint16_t flashReferenceBase = 0; ///< the number of the first LED's reference to its flash channel
    bool supports_led_rules = false;

    std::vector<DisplayLED> items;
    std::vector<uint8_t> ruleEditable;  ///< may have rules
    std::vector<uint8_t> grid_editable; ///< stand in the table of LEDs
    std::vector<uint8_t> shift_lights;
    std::vector<uint8_t> trigger_items; ///< alarms can light them
    std::vector<LedColour> colours;

    // LEDs that the display is told over CAN.
    bool hasCanChannels = false;
    std::map<uint16_t, LedStateBits> colourBits; ///< by LED
    std::map<uint16_t, LedStateBits> flashBits;
    std::optional<LedStateBits> brightnessSignal;
};

/// The LEDs of a type of display, or none.
std::optional<LedLayout> ledLayoutOf(uint16_t displayType);
/// LEDs without a display: "LED 1", "LED 2" and so on.
LedLayout genericLedLayout(uint8_t count);
/// Throws quor::Exception when a list names an LED that the layout hasn't, or an LED a wrong index.
void checkLedLayout(const LedLayout& layout);
