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

/// The CAN frame with the colours of LEDs that are controlled over CAN.
inline constexpr quor::CanId ledColoursCanId = quor::CanId::standard(0x410);

struct DisplayLED {
    /// The entries FlashAll and AllOn stand for all LEDs of a layout.
    enum class Role : uint32_t { Single = 0, FlashAll = 6, AllOn = 10 };

    uint16_t index = 0; ///< the LED's position in the layout
    quor::TranslatedText name;
    quor::TranslatedText description;    ///< may be empty
    std::string channel;                 ///< the name of the LED's own logic channel; may be empty
    uint16_t number = 0;                 ///< counted from 1; 0 if the display doesn't number its LEDs
    std::optional<uint16_t> fixedColour; ///< the LED's only colour, as an index into the layout's colours
    Role role = Role::Single;
};

/// A colour of LEDs, or a source from which they get their colour. Setups store the index of the entry in
/// `LedLayout::colours`.
struct LedColour {
    quor::TranslatedText name;
    quor::ColourRgba colour;
};

/// The bits of a CAN frame that hold an LED's colour, whether it flashes, or the brightness.
struct LedStateBits {
    quor::CanId frame;
    uint16_t offset = 0;
    uint8_t count = 0;
};

/// The LEDs of a display, and how the user can configure them. The lists of `uint8_t` contain indices of
/// LEDs, in the order in which users see them.
struct LedLayout {
    std::string kind; ///< the kind of hardware; the gauge with the LEDs' settings has this name
    uint16_t ledGaugeType = GAUGE_LED;    ///< the gauge for LEDs that are configured one by one; 0 for none
    uint16_t ruleGaugeType = 0;           ///< the gauge for LEDs that follow rules; 0 for none
    std::set<uint16_t> removedGaugeTypes; ///< gauges of these types are removed from setups for this display
    bool isMonochrome = false;            ///< the user can set only limits, no colours or channels

    // The range in which the user can set the brightness
    bool hasBrightnessRange = false;
    double minimumBrightness = 1.0;
    double maximumBrightness = 7.0;

    uint16_t colourVid = VID_FILL_COLOUR; ///< the VID of an LED's colour
    uint32_t offColour = 0;
    bool has_direct_drive_colour = false;
    uint32_t direct_drive_colour = 0;          ///< the index for a colour that comes from a channel
    std::optional<uint32_t> rgb111DriveColour; ///< the same for a channel of three bits: red, green, blue
    uint16_t defaultColour = 0;                ///< for LEDs without a fixed colour; 0 leaves them unchanged
    uint16_t flashRateVid = 0;                 ///< the VID for the flash rate; 0 if the gauge needs none
    uint16_t flashRate = 500;                  ///< the initial flash rate in milliseconds
    uint16_t flashReferenceBase = 0; ///< the number of the first LED's reference to its flash channel
    bool supports_led_rules = false;

    std::vector<DisplayLED> items;
    std::vector<uint8_t> ruleEditable;  ///< the LEDs that may have rules
    std::vector<uint8_t> grid_editable; ///< the LEDs in the table of LEDs
    std::vector<uint8_t> shift_lights;
    std::vector<uint8_t> trigger_items; ///< the LEDs that alarms can light
    std::vector<LedColour> colours;

    // For LEDs whose states the display receives over CAN
    bool hasCanChannels = false;
    std::map<uint16_t, LedStateBits> colourBits; ///< the keys are indices of LEDs
    std::map<uint16_t, LedStateBits> flashBits;
    std::optional<LedStateBits> brightnessSignal;
};

/// Returns the LEDs of a type of display, or nothing if it has none.
std::optional<LedLayout> ledLayoutOf(uint16_t displayType);
/// Returns a layout that doesn't belong to a display, with the names "LED 1", "LED 2" and so on.
LedLayout genericLedLayout(uint8_t count);
/// Throws quor::Exception if the layout contains wrong indices of LEDs.
void checkLedLayout(const LedLayout& layout);
