/*
 * Matches the LEDs of two displays by their place. Each LED's name is reduced to a common form
 * such as "S1" or "L2", and the constructor looks up a source LED for each LED of the target by
 * comparing these forms. The result is kept as one list of origins, which heirsOf searches in the
 * opposite direction.
 */
#include "checks/conversion/led_counterparts.h"

#include <algorithm>
#include <map>
#include <string>

#include "setup/displaytypes/led_layout.h"

namespace {

/// "S1" for the first shift light, "L1" and "R1" for the first LEDs beside them. "M1" stands for both of
/// those.
std::string placeOf(const DisplayLED& led) {
    // The role decides here, whatever the LED is called.
    if (led.role == DisplayLED::Role::FlashAll) return "Flash All";
    // These names don't follow the pattern of a letter and a number, so they are looked up before
    // the general rules below. Names that are missing here pass through those rules.
    static const std::map<std::string, std::string> irregularNames = {{"1 - Green", "S1"},
                                                                      {"2 - Green", "S2"},
                                                                      {"3 - Yellow", "S3"},
                                                                      {"4 - Yellow", "S4"},
                                                                      {"5 - Blue", "S5"},
                                                                      {"6 - Blue", "S6"},
                                                                      {"7 - Blue", "S7"},
                                                                      {"All Flash", "Flash All"},
                                                                      {"Left: Yellow", "L1"},
                                                                      {"Right: Red", "R1"},
                                                                      {"1 - Top Left", "L1"},
                                                                      {"2", "L2"},
                                                                      {"3", "L3"},
                                                                      {"4 - Bottom Left", "L4"},
                                                                      {"5 - TopRight", "R1"},
                                                                      {"6", "R2"},
                                                                      {"7", "R3"},
                                                                      {"8 - Bottom Right", "R4"}};
    std::string name = led.name.english().toUtf8();
    if (const auto found = irregularNames.find(name); found != irregularNames.end()) return found->second;
    // "C3" becomes "S3".
    if (name.starts_with('C')) name.front() = 'S';
    const bool tellsSide = name.starts_with('M') && (name.ends_with('L') || name.ends_with('R'));
    // The side moves to the front in place of the M: "M2L" becomes "L" + "2". "M2" names no side
    // and stays as it is.
    return tellsSide ? name.back() + name.substr(1, name.size() - 2) : name;
}

bool areCounterparts(const std::string& one, const std::string& other) {
    const auto isBesideShiftLights = [](const std::string& place) {
        return place.starts_with('L') || place.starts_with('R');
    };
    // "M1" matches "L1" and "R1" because the rest after the first letter is equal. "L1" and "R1"
    // don't match each other, nor does "M1" match "S1".
    const auto isPairOf = [&](const std::string& pair, const std::string& single) {
        return pair.starts_with('M') && isBesideShiftLights(single) && pair.substr(1) == single.substr(1);
    };
    return one == other || isPairOf(one, other) || isPairOf(other, one);
}

} // namespace

LedCounterparts::LedCounterparts(const LedLayout& from, const LedLayout& to) {
    for (const DisplayLED& led : to.items) {
        // The first match wins. If the source has "L1" and then "R1", an "M1" in the target takes
        // its settings from "L1".
        const auto origin = std::ranges::find_if(from.items, [place = placeOf(led)](const DisplayLED& other) {
            return areCounterparts(placeOf(other), place);
        });
        // An entry is added even without a match. The position in the list stands for the target's
        // LED, and skipping one would shift all that follow.
        origins.push_back(origin == from.items.end() ? std::nullopt : std::optional(origin->index));
    }
}

// The result is in ascending order and can be empty. If the source has "M1" and the target has
// "L1" and "R1", it holds both. Callers use the numbers as positions in the target's list of LEDs.
std::vector<uint16_t> LedCounterparts::heirsOf(uint16_t sourceLed) const {
    std::vector<uint16_t> heirs;
    for (uint16_t led = 0; led < origins.size(); ++led)
        if (origins[led] == sourceLed) heirs.push_back(led);
    return heirs;
}
