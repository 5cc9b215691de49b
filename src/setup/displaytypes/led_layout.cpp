/*
 * Describes the LEDs of each display that has any, and how they can be configured. `ledLayoutOf`
 * picks a function that builds a new layout on each call; all but the monochrome one start from
 * `colourLayout` and then append LEDs with `addLed`. An LED is identified by its position, which
 * the lists of editable LEDs and the CAN bits refer to, so LEDs can't be reordered without
 * adapting those. Steps that go through all LEDs, such as `numberLeds` and `putOnCanBus`, must
 * follow the last `addLed`. `checkLedLayout` finds indices that don't fit.
 */
#include "setup/displaytypes/led_layout.h"

#include <numeric>

#include "framework/base/exception.h"

namespace {

// The indices of some colours that are the same in all layouts.
enum Colour : uint16_t { Red = 1, Blue = 3, Yellow = 6, FromChannel = 9, FromRgb111Channel = 10 };

// Setups store positions in this list, and `Colour` repeats some of them: Red is 1, Blue 3 and
// Yellow 6. The nine entries take 0 to 8, so that the next one appended gets 9, which is
// `FromChannel`. A colour inserted here would shift all that follow.
std::vector<LedColour> plainColours(const char* offName) {
    return {
        {offName, {0, 0, 0}},      {"Red", {255, 0, 0}},      {"Green", {0, 255, 0}},
        {"Blue", {0, 0, 255}},     {"Orange", {255, 127, 0}}, {"Magenta", {255, 0, 255}},
        {"Yellow", {255, 255, 0}}, {"Cyan", {0, 255, 255}},   {"White", {255, 255, 255}},
    };
}

// The second argument is a count, not the last index: `indices(2, 9)` gives 2 to 10.
std::vector<uint8_t> indices(uint8_t first, uint8_t count) {
    std::vector<uint8_t> list(count);
    std::iota(list.begin(), list.end(), first);
    return list;
}

// The returned reference is valid only until the next call, since the vector may move its items
// when it grows. Callers therefore set further fields at once.
DisplayLED& addLed(LedLayout& layout, quor::TranslatedText name, quor::TranslatedText description = {}) {
    DisplayLED& led = layout.items.emplace_back();
    led.index = static_cast<uint16_t>(layout.items.size() - 1);
    led.name = std::move(name);
    led.description = std::move(description);
    return led;
}

// Names count from 1 but indices from 0: "S1" gets index 0 if the layout was empty.
void addShiftLeds(LedLayout& layout, int count) {
    for (int number = 1; number <= count; ++number) addLed(layout, {"S%1", number}, {"Shift LED %1", number});
}

// Adds two entries that stand for all LEDs. They take up indices like real LEDs, for instance 10
// and 11 after the ten shift LEDs of `jw6Layout`.
void addLedsForAll(LedLayout& layout, const char* allOnDescription) {
    addLed(layout, "Flash All", "Flash All").role = DisplayLED::Role::FlashAll;
    addLed(layout, "All ON", allOnDescription).role = DisplayLED::Role::AllOn;
}

// Layouts that don't call this keep the number 0, for LEDs without numbers.
void numberLeds(LedLayout& layout) {
    for (DisplayLED& led : layout.items) led.number = led.index + 1;
}

// Makes a layout for LEDs with many colours. One of the colours comes from a channel.
LedLayout colourLayout(const char* kind, uint16_t ledGaugeType, uint16_t ruleGaugeType) {
    LedLayout layout;
    layout.kind = kind;
    layout.ledGaugeType = ledGaugeType;
    layout.ruleGaugeType = ruleGaugeType;
    layout.hasBrightnessRange = true;
    layout.colours = plainColours("OFF");
    // Must come right after the plain colours to get the index `FromChannel`.
    layout.colours.push_back({"Channel", {0, 0, 0}});
    layout.has_direct_drive_colour = true;
    layout.direct_drive_colour = FromChannel;
    layout.supports_led_rules = true;
    return layout;
}

// Adds no LEDs; it is the common base for three other layouts.
LedLayout jw35Layout() {
    LedLayout layout = colourLayout("JW35_LED_GAUGE", GAUGE_LED, GAUGE_RULE_LED);
    // Gets index 10, `FromRgb111Channel`, because `colourLayout` ends with index 9.
    layout.colours.push_back({"Channel RGB111", {0, 0, 0}});
    layout.rgb111DriveColour = FromRgb111Channel;
    layout.flashRateVid = VID_MILLISECS;
    layout.flashReferenceBase = 1000;
    return layout;
}

LedLayout jw6Layout() {
    LedLayout layout = jw35Layout();
    addShiftLeds(layout, 10);
    addLedsForAll(layout, "All On");
    // Rules can use the ten shift LEDs only, while the grid also shows "Flash All" and "All ON".
    layout.ruleEditable = indices(0, 10);
    layout.grid_editable = indices(0, 12);
    return layout;
}

LedLayout wzn700GtLayout() {
    LedLayout layout = jw35Layout();
    addShiftLeds(layout, 15);
    const struct {
        int number;
        Colour colour;
    } pairs[] = {{1, Yellow}, {2, Red}, {3, Blue}};
    // Left and right LEDs alternate, so L1, R1, L2, R2, L3 and R3 get the indices 15 to 20. This
    // is why the order on the display has to be spelled out below.
    for (const auto& [number, colour] : pairs) {
        addLed(layout, {"L%1", number}, {"Left LED %1", number}).fixedColour = colour;
        addLed(layout, {"R%1", number}, {"Right LED %1", number}).fixedColour = colour;
    }
    addLedsForAll(layout, "All ON");
    // in the order from left to right on the display
    layout.ruleEditable = {15, 17, 19, 0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 16, 18, 20};
    layout.grid_editable = layout.ruleEditable;
    // 21 and 22 are "Flash All" and "All ON", which can be set in the grid but have no rules.
    layout.grid_editable.insert(layout.grid_editable.end(), {21, 22});
    return layout;
}

// Assigns bits of CAN frames to the LEDs. Each shift LED has three bits for the colour and one for flashing.
// The marshalling LEDs follow with one bit each.
void putOnCanBus(LedLayout& layout, uint16_t shiftLeds) {
    const quor::CanId brightness = quor::CanId::standard(0x409);
    layout.hasCanChannels = true;
    // The LED with index 2 has its colour in bits 8 to 10 and its flash bit at 11. Fifteen shift
    // LEDs fill the bits 0 to 59.
    for (uint16_t led = 0; led < shiftLeds; ++led) {
        const auto offset = static_cast<uint16_t>(4 * led);
        layout.colourBits[led] = {ledColoursCanId, offset, 3};
        layout.flashBits[led] = {ledColoursCanId, static_cast<uint16_t>(offset + 3), 1};
    }
    // The offset is 4 * shiftLeds + (led - shiftLeds) in short form. With 15 shift LEDs, the LEDs
    // 15, 16 and 17 get the bits 60, 61 and 62, which still fit into the 64 bits of a classic CAN
    // frame. They get no flash bits.
    for (uint16_t led = shiftLeds; led < layout.items.size(); ++led)
        layout.colourBits[led] = {ledColoursCanId, static_cast<uint16_t>(3 * shiftLeds + led), 1};
    layout.brightnessSignal = {brightness, 48, 8};
}

LedLayout wzn700Layout() {
    LedLayout layout = jw35Layout();
    // Takes back the support for rules that `jw35Layout` brings along, and has gauges with rules
    // removed from setups.
    layout.supports_led_rules = false;
    layout.ruleGaugeType = 0;
    layout.removedGaugeTypes = {GAUGE_RULE_LED};
    // Applies to the shift LEDs, as the marshalling LEDs have fixed colours. A source of three
    // bits suits the three colour bits that each shift LED gets in `putOnCanBus`.
    layout.defaultColour = FromRgb111Channel;
    addShiftLeds(layout, 15);
    addLed(layout, "M1", "Marshalling LED 1").fixedColour = Yellow;
    addLed(layout, "M2", "Marshalling LED 2").fixedColour = Red;
    addLed(layout, "M3", "Marshalling LED 3").fixedColour = Blue;
    layout.ruleEditable = indices(0, 15);
    layout.grid_editable = indices(0, 18);
    putOnCanBus(layout, 15);
    return layout;
}

LedLayout wzn510Layout() {
    // Without a gauge for single LEDs, these are configured by rules alone.
    LedLayout layout = colourLayout("", 0, GAUGE_RULE_LED);
    addShiftLeds(layout, 15);
    for (int number = 1; number <= 3; ++number)
        addLed(layout, {"M%1L", number}, {"Marshalling LED %1 Left", number});
    for (int number = 1; number <= 3; ++number)
        addLed(layout, {"M%1R", number}, {"Marshalling LED %1 Right", number});
    // Covers 15 shift LEDs, then three marshalling LEDs on the left (15 to 17) and three on the
    // right (18 to 20).
    layout.ruleEditable = indices(0, 21);
    return layout;
}

// A row of similar LEDs. "%1" in both texts is replaced by the LED's number within the group,
// counted from 1.
struct LedGroup {
    const char* name;
    const char* description;
    int count;
};

LedLayout wheelLayout(std::initializer_list<LedGroup> groups) {
    LedLayout layout = colourLayout("WHEELLED", GAUGE_LED, GAUGE_RULE_LED);
    for (const LedGroup& group : groups) {
        for (int number = 1; number <= group.count; ++number) {
            DisplayLED& led = addLed(layout, {group.name, number}, {group.description, number});
            // Built from the English name, such as "LED.L1", so that the channel is the same in
            // every language.
            led.channel = "LED." + led.name.english().toUtf8();
        }
    }
    numberLeds(layout);
    layout.ruleEditable = indices(0, static_cast<uint8_t>(layout.items.size()));
    layout.grid_editable = layout.ruleEditable;
    // These are the nine central LEDs. The indices hold only if the first group has two LEDs and
    // the second nine, as with both displays that use this function.
    layout.shift_lights = indices(2, 9);
    return layout;
}

LedLayout ovxLayout() {
    LedLayout layout = colourLayout("OVXLED", GAUGE_LED, GAUGE_RULE_LED);
    for (int number = 1; number <= 7; ++number) addLed(layout, {"S%1", number});
    numberLeds(layout);
    layout.ruleEditable = layout.grid_editable = layout.shift_lights = indices(0, 7);
    return layout;
}

LedLayout hvx1Layout() {
    LedLayout layout = colourLayout("HVX1LED", GAUGE_LED, 0);
    layout.supports_led_rules = false;
    for (const char* const name :
         {"1 - Top Left", "2", "3", "4 - Bottom Left", "5 - TopRight", "6", "7", "8 - Bottom Right"})
        addLed(layout, name);
    numberLeds(layout);
    layout.grid_editable = indices(0, 8);
    return layout;
}

LedLayout monochromeLayout() {
    // The channel names are also listed in predefined_channel_names.cpp, so a change has to be
    // made in both places.
    constexpr struct {
        const char* name;
        const char* channel;
    } leds[] = {
        {"1 - Green", "Auto_Shift_Light_1"},  {"2 - Green", "Auto_Shift_Light_2"},
        {"3 - Yellow", "Auto_Shift_Light_3"}, {"4 - Yellow", "Auto_Shift_Light_4"},
        {"5 - Blue", "Auto_Shift_Light_5"},   {"6 - Blue", "Auto_Shift_Light_6"},
        {"7 - Blue", "Auto_Shift_Light_7"},   {"All Flash", "Auto_Shift_Light_Flash"},
        {"Left: Yellow", "Alarm LED Left"},   {"Right: Red", "Alarm LED Right"},
    };
    LedLayout layout;
    layout.kind = "MONOCHROMELED";
    layout.ledGaugeType = GAUGE_MONO_LED;
    layout.isMonochrome = true;
    layout.colours = plainColours("Off");
    for (const auto& [name, channel] : leds) addLed(layout, name).channel = channel;
    numberLeds(layout);
    // Covers the seven shift lights and "All Flash" at index 7. The two alarm LEDs follow at 8 and
    // 9.
    layout.grid_editable = layout.shift_lights = indices(0, 8);
    layout.trigger_items = {8, 9};
    return layout;
}

// Throws at the first index that isn't below `count`. An empty list passes.
void checkIndices(const std::vector<uint8_t>& list, size_t count, const char* message) {
    for (const uint8_t index : list)
        if (index >= count) throw quor::Exception(quor::translate(message).arg(index));
}

} // namespace

std::optional<LedLayout> ledLayoutOf(uint16_t displayType) {
    switch (displayType) {
        case DISPLAY_KLX_JW7:
            return monochromeLayout();
        case DISPLAY_HVX1:
            return hvx1Layout();
        case DISPLAY_QHW_43:
            return wheelLayout(
                {{"L%1", "Left LED %1", 2}, {"C%1", "Central LED %1", 9}, {"R%1", "Right LED %1", 2}});
        case DISPLAY_JW6:
            return jw6Layout();
        case DISPLAY_WZN_700:
            return wzn700Layout();
        case DISPLAY_WZN_700GT:
            return wzn700GtLayout();
        case DISPLAY_WZN_510:
            return wzn510Layout();
        case DISPLAY_HFRW_43:
            return wheelLayout({{"L%1", "Left LED %1", 2},
                                {"C%1", "Central LED %1", 9},
                                {"R%1", "Right LED %1", 2},
                                {"BL%1", "Button L%1", 4},
                                {"BR%1", "Button R%1", 4},
                                {"RY%1", "Rotary %1", 3}});
        case DISPLAY_OVX_L:
        case DISPLAY_OVX_P:
            return ovxLayout();
        default:
            return {};
    }
}

LedLayout genericLedLayout(uint8_t count) {
    LedLayout layout = colourLayout("", 0, GAUGE_RULE_LED);
    // `colourLayout` has switched this on, but there is no display here whose brightness could be
    // set.
    layout.hasBrightnessRange = false;
    for (int number = 1; number <= count; ++number) addLed(layout, {"LED %1", number});
    layout.ruleEditable = indices(0, count);
    return layout;
}

void checkLedLayout(const LedLayout& layout) {
    // The lists below refer to LEDs by position, so each LED's own index has to agree with it.
    for (size_t position = 0; position < layout.items.size(); ++position)
        if (layout.items[position].index != position)
            throw quor::Exception(quor::translate("LED at position %0 has the index %1")
                                      .arg(position)
                                      .arg(layout.items[position].index));
    const size_t count = layout.items.size();
    checkIndices(layout.grid_editable, count, "LED grid editable index out of range %0");
    checkIndices(layout.ruleEditable, count, "LED rule editable index out of range %0");
    checkIndices(layout.shift_lights, count, "LED shift light index out of range %0");
    checkIndices(layout.trigger_items, count, "LED trigger index out of range %0");
}
