/*
 * Carries copied LED rules over from one display's LED layout to another's. LEDs are matched by
 * place: the constructor gives each target LED the source LED in the same place, and that table
 * then drives the bit masks, the states and the order of patterns. For a condition, the states are
 * replaced first, and then its interpolation or bit pattern is corrected against the order read
 * before the change. What can't be carried over comes back as translated messages, gathered over
 * the rules below the given item and in its groups.
 */
#include "features/leds/led_counterparts.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <set>
#include <string>

#include "features/leds/led_rule_items.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/displaytypes/inputs_elsewhere.h"
#include "setup/displaytypes/led_layout.h"
#include "setup/store/ids.h"
#include "setup/store/velmora_error.h"

using Item = SetupItemAdaptor;

namespace {

constexpr uint16_t colourVids[] = {VID_FILL_COLOUR, VID_FLASH_COLOUR};

/// Returns where an LED is: "S1" for the first shift light, "L1" and "R1" for the first LEDs beside the shift
/// lights, and "M1" for an LED that stands for both "L1" and "R1".
std::string placeOf(const DisplayLED& led) {
    // The role decides before the name, so such an LED matches another layout's "All Flash"
    // whatever it is called.
    if (led.role == DisplayLED::Role::FlashAll) return "Flash All";
    // The bare numbers belong to a layout with LEDs 1 to 4 on the left and 5 to 8 on the right, so
    // "3" is "L3" but "7" is "R3".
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
    // The English name is needed because the keys above are English, whatever language the user
    // sees.
    std::string name = led.name.english().toUtf8();
    if (const auto found = irregularNames.find(name); found != irregularNames.end()) return found->second;
    // "C3" becomes "S3".
    if (name.starts_with('C')) name.front() = 'S';
    const bool tellsSide = name.starts_with('M') && (name.ends_with('L') || name.ends_with('R'));
    // Moves the side to the front: "M2L" becomes "L2". A plain "M2" tells no side and stays as it
    // is, to stand for a pair.
    return tellsSide ? name.back() + name.substr(1, name.size() - 2) : name;
}

// Not transitive: "M1" matches both "L1" and "R1", but these two don't match each other.
bool areCounterparts(const std::string& one, const std::string& other) {
    const auto isBesideShiftLights = [](const std::string& place) {
        return place.starts_with('L') || place.starts_with('R');
    };
    const auto isPairOf = [&](const std::string& pair, const std::string& single) {
        // Compares what follows the first letter, so "M2" pairs with "L2" and "R2", but not with
        // "L3" or "S2".
        return pair.starts_with('M') && isBesideShiftLights(single) && pair.substr(1) == single.substr(1);
    };
    return one == other || isPairOf(one, other) || isPairOf(other, one);
}

} // namespace

// Adds one entry to `origins` for each target LED, in the order of `to.items`, so that a target
// index can be used directly as a subscript.
LedCounterparts::LedCounterparts(const LedLayout& from, const LedLayout& to) : from(from), to(to) {
    for (const DisplayLED& led : to.items) {
        // The first match wins. If the source has "L1" and "R1" but the target just "M1", the one
        // listed first becomes the origin and the other has no heir. In the other direction, "L1"
        // and "R1" both get "M1" as their origin.
        const auto origin = std::ranges::find_if(from.items, [place = placeOf(led)](const DisplayLED& other) {
            return areCounterparts(placeOf(other), place);
        });
        origins.push_back(origin == from.items.end() ? std::nullopt : std::optional(origin->index));
    }
}

std::vector<uint16_t> LedCounterparts::heirsOf(uint16_t sourceLed) const {
    std::vector<uint16_t> heirs;
    // An empty origin never equals a number, so target LEDs without a counterpart are skipped. The
    // result is empty, or holds several LEDs if one source LED stands for a pair.
    for (uint16_t led = 0; led < origins.size(); ++led)
        if (origins[led] == sourceLed) heirs.push_back(led);
    return heirs;
}

std::optional<uint16_t> LedCounterparts::colourFor(const DisplayLED& led, uint16_t code) const {
    // An LED with a fixed colour shows that colour for every code but the off colour, which still
    // has to pass the range check below.
    if (code != to.offColour && led.fixedColour) return led.fixedColour;
    return code < to.colours.size() ? std::optional(code) : std::nullopt;
}

quor::StringList LedCounterparts::adaptRule(Item rule) const {
    if (const auto mask = rule.getValueTP<uint64_t>(VID_BITMASK_64)) {
        // Builds the mask anew from the target's side, so bits of source LEDs without an heir
        // disappear, and one source bit can set two target bits.
        uint64_t adapted = 0;
        for (const uint8_t led : to.ruleEditable)
            if (origins[led] && *mask & ledBit(*origins[led])) adapted |= ledBit(led);
        rule.insertValueT<uint64_t>(VID_BITMASK_64, adapted);
    }
    std::map<Fate, std::set<uint16_t>> ledsOfFate;
    bool isInOrder = true;
    for (const Item condition : rule.childRange(TID_CONDITION)) {
        // Must be read before the states are replaced, as it holds the source's indices in their
        // old order.
        const std::vector<uint16_t> before = patternLeds(condition, from.items.size());
        // Collects the states first, as the next loop adds states to the same condition and
        // removes others.
        std::vector<Item> states;
        for (const Item state : condition.childRange(TID_STATE)) states.push_back(state);
        for (Item& state : states) {
            // The copies are made from the state while it still exists. Its LED number is a source
            // index here, which the messages need later.
            ledsOfFate[adaptState(state, condition)].insert(state.getValueOr<uint16_t>(VID_IDNUM, 0));
            // The original goes even if it has no heir, so that no source index is left to be
            // taken for a target LED.
            state.remove();
        }
        const LEDPatternMode mode = patternModeOf(condition);
        if (mode == LEDPatternMode::Interpolate) isInOrder &= adaptInterpolation(condition, before);
        if (mode == LEDPatternMode::BitPattern)
            for (const uint16_t led : adaptBits(condition, before)) {
                // An LED that the bits can't reach isn't lit at all, so the loss replaces the
                // milder message about its colour.
                ledsOfFate[Fate::OtherColour].erase(led);
                ledsOfFate[Fate::Lost].insert(led);
            }
    }
    const quor::String name = rule.getString(VID_NAME);
    quor::StringList losses;
    // Kept LEDs aren't reported. The sets remove duplicates when several conditions name the same
    // LED.
    for (const auto& [fate, text] :
         {std::pair(Fate::Lost, "The rule '%0' can't light these LEDs on this display: %1"),
          {Fate::OtherColour, "The rule '%0' lights these LEDs in another colour on this display: %1"}}) {
        quor::StringList names;
        // A state's number can lie beyond the source layout, and then there is no name to show.
        for (const uint16_t led : ledsOfFate[fate])
            if (led < from.items.size()) names.push_back(from.items[led].name.text());
        if (!names.empty()) losses.push_back(quor::translate(text).arg(name).arg(quor::join(names, ", ")));
    }
    if (!isInOrder)
        losses.push_back(
            quor::translate("The rule '%0' lights its LEDs in another order on this display").arg(name));
    return losses;
}

/// Adds a state for each corresponding LED of the target.
LedCounterparts::Fate LedCounterparts::adaptState(const Item& state, const Item& condition) const {
    const bool isLit = state.getInteger(VID_FILL_COLOUR) || state.getInteger(VID_FLASH_COLOUR);
    // A state without any colour lights nothing, so it counts as kept even if no LED corresponds
    // to it.
    Fate fate = isLit ? Fate::Lost : Fate::Kept;
    for (const uint16_t heir : heirsOf(state.getValueOr<uint16_t>(VID_IDNUM, 0))) {
        // Rules can't address this LED on the target, so it doesn't count as an heir.
        if (std::ranges::count(to.ruleEditable, heir) == 0) continue;
        std::map<uint16_t, uint16_t> colours;
        bool isSameColour = true;
        for (const uint16_t vid : colourVids)
            if (const auto code = state.getValueTP<uint16_t>(vid)) {
                const auto known = colourFor(to.items[heir], *code);
                if (known) colours[vid] = *known;
                // An unsupported colour gives nothing and a fixed colour gives another code. Both
                // differ from `code`: if 5 turns into a fixed 3, the LED is reported as having
                // another colour.
                isSameColour &= known == code;
            }
        // A lit state that would end up dark here isn't copied, so the LED stays lost unless
        // another heir can show it.
        if (isLit && std::ranges::none_of(colours, [](const auto& colour) { return colour.second != 0; }))
            continue;
        Item copy = VM5_copyItem(state.storeItem(), condition.storeItem());
        if (!copy) throw VelmoraError(Velmora5::Session(VM5_getItemSession(condition.storeItem())));
        copy.insertValueT<uint16_t>(VID_IDNUM, heir);
        // Both colours are deleted before the converted ones are written. Otherwise a colour that
        // the target doesn't support would survive in the copy.
        for (const uint16_t vid : colourVids) copy.deleteValue(vid);
        for (const auto& [vid, code] : colours) copy.insertValueT<uint16_t>(vid, code);
        fate = isSameColour ? Fate::Kept : Fate::OtherColour;
    }
    return fate;
}

/// Lets an interpolation begin at the same end, given the LEDs that it lit `before`. False if the target's
/// LEDs have another order.
bool LedCounterparts::adaptInterpolation(Item condition, std::vector<uint16_t> before) const {
    std::vector<uint16_t> now;
    // Translates the new order back into source indices to make it comparable with `before`. The
    // states were created for heirs, so their LEDs have origins.
    for (const uint16_t led : patternLeds(condition, to.items.size())) now.push_back(*origins[led]);
    // LEDs that are gone don't count as a change of order; they are reported as lost already.
    std::erase_if(before, [&](uint16_t led) { return std::ranges::count(now, led) == 0; });
    if (now == before) return true;
    std::ranges::reverse(now);
    if (now != before) return false;
    // If 0, 1, 2 has become 2, 1, 0, the other direction restores the old order.
    condition.insertValueT<uint8_t>(VID_DIRECTION, !condition.getBool(VID_DIRECTION, false));
    return true;
}

/// Leaves a bit pattern only those LEDs that the same bits can light there, as a bit belongs to a place in
/// the order of the lit LEDs. Returns the other ones of `before`.
std::span<const uint16_t> LedCounterparts::adaptBits(Item condition,
                                                     const std::vector<uint16_t>& before) const {
    const std::vector<uint16_t> lit = patternLeds(condition, to.items.size());
    std::vector<uint16_t> row;
    for (const uint16_t led : before) {
        const auto heir = std::ranges::find(lit, led, [&](uint16_t own) { return origins[own]; });
        // Stops at the first gap, since closing it would give every later LED the bit of its
        // predecessor. If the third of four LEDs has no heir, the row keeps two.
        if (heir == lit.end()) break;
        row.push_back(*heir);
    }
    // Each iterator marks the end of the longest beginning that runs in one direction.
    const auto rising = std::ranges::is_sorted_until(row),
               falling = std::ranges::is_sorted_until(row, std::greater());
    const bool isReversed = condition.getBool(VID_DIRECTION, false);
    // The longer run decides. For 5, 4, 3, 7 the falling run has three LEDs and the rising run
    // one, so the pattern is reversed and 7 is dropped. Equal runs, as with a single LED, leave
    // the direction alone.
    const bool staysReversed = rising == falling ? isReversed : falling > rising;
    if (staysReversed != isReversed) condition.insertValueT<uint8_t>(VID_DIRECTION, staysReversed);
    row.erase(std::max(rising, falling), row.end());
    std::vector<Item> others;
    // Removes lit LEDs outside the row, such as the second heir of a pair, as they would take up
    // places in the order and shift the bits.
    for (const Item state : condition.childRange(TID_STATE))
        if (const auto led = state.getValueOr<uint16_t>(VID_IDNUM, 0);
            std::ranges::count(lit, led) && !std::ranges::count(row, led))
            others.push_back(state);
    for (Item& state : others) state.remove();
    // The row matches the beginning of `before` one to one, so the rest is what was lost. The span
    // points into the caller's vector, which must outlive it.
    return std::span(before).subspan(row.size());
}

quor::StringList adaptLedRules(const Item& copies, uint16_t fromDisplay, uint16_t toDisplay) {
    const std::optional<LedLayout> from = ledLayoutOf(fromDisplay), to = ledLayoutOf(toDisplay);
    quor::StringList losses;
    // Nothing is changed if the displays are the same or one of them has no known layout.
    if (fromDisplay == toDisplay || !from || !to) return losses;
    leaveOtherInputs(copies, displayTypeInfo(fromDisplay), displayTypeInfo(toDisplay));
    // Refers to the two local layouts, which live until the end of this function.
    const LedCounterparts counterparts(*from, *to);
    const auto adaptRulesOf = [&](const Item& owner) {
        for (const Item rule : owner.childRange(TID_LED_RULE))
            std::ranges::move(counterparts.adaptRule(rule), std::back_inserter(losses));
    };
    adaptRulesOf(copies);
    // Rules lie directly below the item or one level deeper in a group, so both places are
    // visited.
    for (const Item group : copies.childRange(TID_LED_GROUP)) adaptRulesOf(group);
    return losses;
}
