/*
 * Converts the LED settings in two phases. Before the channels are copied, the source's LED
 * channels are renamed to suit the target or removed if nothing needs them. Once the target has
 * its channels, the losses are reported, and LedConversion copies rules, single LEDs and
 * brightness and then selects the mode. LedCounterparts tells in both phases which LEDs share a
 * place. A display may lack LEDs or one of the two gauges that hold their settings, so empty items
 * and layouts are handled throughout.
 */
#include "checks/conversion/led_conversion.h"

#include <algorithm>

#include "checks/conversion/conversion_context.h"
#include "features/leds/led_counterparts.h"
#include "features/leds/led_setup.h"
#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/model/unique_name.h"
#include "setup/predefined/default_screens.h"
#include "setup/sensors/sensor_value_names.h"
#include "setup/store/ids.h"

using quor::StringList;
using quor::translate;
using Item = SetupItemAdaptor;

namespace {

// A gauge without a stored flag counts as enabled, a missing gauge as disabled.
bool isEnabled(const Item& gauge) {
    return gauge && gauge.getBool(VID_ENABLED, true);
}

// A layout without such a gauge has type 0, which gives an empty item. Callers test for that.
Item ledGaugeOf(const Item& contents, uint16_t gaugeType) {
    return gaugeType ? findGaugeOfType(findPageOfNumber(contents, PAGE_ALL_SCREENS), gaugeType) : Item();
}

/// True if the channels that control single LEDs can be converted.
bool areSinglesOfUser(const ConversionContext& context) {
    // Unless the first condition holds, this reads the LED layouts of both displays, so callers
    // have to make sure that both exist.
    return isLedConversion(context) ||
           (!context.sourceType.leds->hasCanChannels && !context.targetType.leds->hasCanChannels);
}

// ---- The channels of single LEDs

/// True for a logic channel that compares its input with one limit, as the tables of LEDs show it.
bool isPlainLimit(const Item& channel) {
    const Item sensor = channel.getReference(RID_SENSOR);
    return sensor.getTid() == TID_ALARM && sensor.itemCount(TID_GROUP) == 1 &&
           sensor.getGroupItem(0).getValueTP<Comparator>(VID_COMPARATOR) == Comparator::Greater;
}

/// True if the program has made the channel for this LED.
bool isOwnChannel(const Item& channel, const DisplayLED& led) {
    // The name alone isn't enough. Without the predefined flag, the channel must still be a plain
    // limit; one that has been given further conditions is treated as the user's.
    return channel.getReference(RID_SENSOR).getTid() == TID_ALARM &&
           channel.getString(VID_NAME) == LEDSetup::ownChannelName(led) &&
           (channel.getBool(VID_PREDEFINED, false) || isPlainLimit(channel));
}

/// True if the target's table of LEDs shows the limit of this channel. Otherwise, only the user can edit the
/// channel.
bool hasLimitInTable(const ConversionContext& context, const Item& channel, const DisplayLED& led,
                     const DisplayLED& own) {
    const LedLayout &from = *context.sourceType.leds, &to = *context.targetType.leds;
    // Both LEDs have to be editable in the table of their display, each looked up by its own
    // index.
    return !to.shift_lights.empty() && std::ranges::count(from.grid_editable, led.index) &&
           std::ranges::count(to.grid_editable, own.index) && isPlainLimit(channel);
}

/// True if anything but its LED needs the channel.
bool isReadElsewhere(const Item& channel, const Item& singles) {
    return std::ranges::any_of(findUsersInStore(channel), [&](const Item& user) {
        // The gauge of single LEDs is the LED's own use of the channel, and hidden gauges don't
        // count either.
        return user != singles && user.getValueOr<uint16_t>(VID_GAUGE, 0) != GAUGE_HIDDEN;
    });
}

/// Returns the name for an LED's channel in the target. `own` is the LED in the same place, or null.
quor::String nameInTarget(const ConversionContext& context, const Item& channel, const DisplayLED& led,
                          const DisplayLED* own) {
    if (own && hasLimitInTable(context, channel, led, *own)) return LEDSetup::ownChannelName(*own);
    // The display would take over a channel with the name of one of its own.
    std::vector<quor::String> names = {channel.getString(VID_NAME), "LED." + led.name.english()};
    // The names are tried in this order: that of the target's LED, the current one, then one made
    // from the source's LED. The first that isn't predefined on the target wins.
    if (own) names.insert(names.begin(), LEDSetup::ownChannelName(*own));
    const auto isFree = [&](const quor::String& name) {
        return !context.targetType.isPredefinedName(name.toUtf8());
    };
    return *std::ranges::find_if(names, isFree);
}

/// Returns the code of an LED's colour.
uint16_t colourOf(const LedLayout& layout, const Item& singles, const DisplayLED& led) {
    // LEDs with adjustable colours store the code in the group item of their index. A missing
    // value gives 0.
    if (!layout.isMonochrome)
        return singles.getGroupItem(led.index).getValueOr<uint16_t>(layout.colourVid, 0);
    // The names tell it, such as "Left: Yellow".
    const auto known = std::ranges::find_if(layout.colours, [&](const LedColour& colour) {
        return led.name.english().Contains(colour.name.english());
    });
    // The code is the position in the list of colours: if Yellow comes third there, "Left: Yellow"
    // gives 2. A name without a known colour gives 0.
    return known == layout.colours.end() ? 0 : uint16_t(known - layout.colours.begin());
}

/// Converts the LEDs. Both displays must have some.
class LedConversion {
  public:
    // Keeps references to the context and its layouts, so it must not outlive them. The context's
    // display types must both have a layout, as both are dereferenced here.
    explicit LedConversion(const ConversionContext& context)
        : context(context),
          from(*context.sourceType.leds),
          to(*context.targetType.leds),
          counterparts(from, to),
          singles(ledGaugeOf(context.source, from.ledGaugeType)),
          ownSingles(ledGaugeOf(context.target, to.ledGaugeType)),
          rules(ledGaugeOf(context.source, from.ruleGaugeType)),
          ownRules(ledGaugeOf(context.target, to.ruleGaugeType)) {}

    void run() {
        // Each step checks for itself what the two displays have in common, so rules can be
        // converted even if the single LEDs can't.
        if (to.supports_led_rules) convertRules();
        if (singles && ownSingles && areSinglesOfUser(context)) convertSingles();
        for (const Item& own : {ownSingles, ownRules}) convertBrightness(own);
        // The cycle time is copied if the source has stored one; otherwise the target keeps its
        // own.
        if (rules && ownRules)
            if (const auto cycle = rules.getValueTP<uint16_t>(VID_MILLISECS))
                ownRules.insertValueT<uint16_t>(VID_MILLISECS, *cycle);
        chooseMode();
    }

  private:
    void convertRules();
    void convertSingles();
    void convertSingle(const DisplayLED& led, const DisplayLED& own);
    void convertDrive(const DisplayLED& led, const DisplayLED& own);
    void convertBrightness(Item own);
    void chooseMode();

    const ConversionContext& context;
    // Members are initialised in the order of their declaration. The layouts have to stay above
    // the counterparts and gauges, whose initialisers read them.
    const LedLayout &from, &to;
    const LedCounterparts counterparts;
    const Item singles, ownSingles; // the gauges of single LEDs; may be missing
    Item rules, ownRules;
};

// ---- Rules

void LedConversion::convertRules() {
    // Without this return, a source that has no rules would clear the ones that the target already
    // has.
    if (context.source.itemCount(TID_LED_GROUP) == 0) return;
    // The groups of the source replace those of the target rather than being added to them.
    Item(context.target).setItemCount(TID_LED_GROUP, 0);
    for (const Item group : context.source.childRange(TID_LED_GROUP))
        for (const Item rule : context.appendCopy(group, context.target).childRange(TID_LED_RULE))
            for (const quor::String& loss : counterparts.adaptRule(rule)) context.reportLostWork(loss);
}

// ---- Single LEDs

void LedConversion::convertSingles() {
    // An ID of 0 means that the layout has no flash rate.
    if (from.flashRateVid && to.flashRateVid)
        if (const auto rate = singles.getValueTP<uint16_t>(from.flashRateVid))
            Item(ownSingles).insertValueT<uint16_t>(to.flashRateVid, *rate);
    // The loop runs over the target's LEDs, as one source LED can serve several of them: "M1"
    // supplies both "L1" and "R1". LEDs without an origin stay as they are.
    for (const DisplayLED& own : to.items)
        if (const auto origin = counterparts.originOf(own.index)) convertSingle(from.items[*origin], own);
}

void LedConversion::convertSingle(const DisplayLED& led, const DisplayLED& own) {
    convertDrive(led, own);
    // The flash channels are numbered by LED from a base. With bases 10 and 20, for example, the
    // link of LED 2 for LED 3 goes from 12 to 23. A base of 0 means that there are none.
    if (from.flashReferenceBase && to.flashReferenceBase)
        context.copyReference(singles, uint16_t(from.flashReferenceBase + led.index), ownSingles,
                              uint16_t(to.flashReferenceBase + own.index));
    Item entry = ownSingles.getGroupItem(own.index);
    // There is no colour to store if the display has one colour or this LED's colour is fixed.
    if (!entry || to.isMonochrome || own.fixedColour) return;
    // If the target has no matching colour, the entry keeps the one it has.
    if (const auto colour = counterparts.colourFor(own, colourOf(from, singles, led)))
        entry.insertValueT<uint16_t>(to.colourVid, *colour);
}

/// Copies the channel of an LED.
void LedConversion::convertDrive(const DisplayLED& led, const DisplayLED& own) {
    const uint16_t reference = LEDSetup::driveReference(led), ownReference = LEDSetup::driveReference(own);
    // The channel is read back through this new link below, so the target must already have its
    // channels.
    context.copyReference(singles, reference, ownSingles, ownReference);
    Item channel = ownSingles.getReference(ownReference);
    // prepareLedChannels has cleared the flag and may have given the channel the name of the
    // target's LED. If the table there can show its limit, it becomes a predefined channel again.
    if (isOwnChannel(channel, own) && hasLimitInTable(context, channel, led, own))
        channel.insertValueT<uint8_t>(VID_PREDEFINED, 1);
}

// ---- All LEDs

void LedConversion::convertBrightness(Item own) {
    // The levels come from the gauge in use: the rules if they are enabled or there are no single
    // LEDs, otherwise the single LEDs. Both gauges of the target get the same levels.
    const Item& used = isEnabled(rules) || !singles ? rules : singles;
    if (!own || !used || !from.hasBrightnessRange || !to.hasBrightnessRange) return;
    for (const uint16_t vid : {VID_MIN, VID_MAX})
        if (const auto level = used.getValueTP<double>(vid)) own.insertValueT<double>(vid, *level);
}

void LedConversion::chooseMode() {
    if (!ownSingles || !ownRules || !areSinglesOfUser(context)) return;
    // Exactly one of the two gauges ends up enabled. If the source has both enabled, the rules
    // win.
    const bool usesRules = isEnabled(rules) || !singles;
    Item(ownSingles).insertValueT<uint8_t>(VID_ENABLED, !usesRules);
    ownRules.insertValueT<uint8_t>(VID_ENABLED, usesRules);
}

// ---- Losses

StringList namesOfRules(const Item& contents) {
    StringList names;
    for (const Item group : contents.childRange(TID_LED_GROUP))
        for (const Item rule : group.childRange(TID_LED_RULE)) names.push_back(rule.getString(VID_NAME));
    return names;
}

/// The losses of a setup whose LEDs are configured one by one.
struct LostSingles {
    StringList leds;
    StringList flashing;   ///< LEDs that are converted, but don't flash
    StringList recoloured; ///< LEDs that are converted, but have a colour of their own there
};

// The source must have a layout; reportLostLeds checks this before the call. Nothing is lost if
// the single LEDs are missing or switched off.
LostSingles findLostSingles(const ConversionContext& context) {
    const LedLayout& from = *context.sourceType.leds;
    const Item gauge = ledGaugeOf(context.source, from.ledGaugeType);
    LostSingles lost;
    if (!isEnabled(gauge) || from.hasCanChannels) return lost;
    // A target without LEDs gets an empty layout. Its gauge type 0 makes hasSingles false, so no
    // LED has heirs and each one with a channel is reported.
    const LedLayout to = context.targetType.leds.value_or(LedLayout{.ledGaugeType = 0});
    const LedCounterparts counterparts(from, to);
    const bool hasSingles = to.ledGaugeType && !to.hasCanChannels;
    for (const DisplayLED& led : from.items) {
        const uint16_t colour = colourOf(from, gauge, led);
        const auto showsIt = [&](uint16_t heir) {
            return to.isMonochrome || counterparts.colourFor(to.items[heir], colour);
        };
        const std::vector<uint16_t> heirs =
            hasSingles ? counterparts.heirsOf(led.index) : std::vector<uint16_t>();
        // One heir that can show the colour is enough to keep the LED.
        const bool isKept = std::ranges::any_of(heirs, showsIt);
        const auto isSet = [&](int number) { return bool(gauge.findReferenceItem(uint16_t(number))); };
        const bool isDriven = isSet(LEDSetup::driveReference(led));
        // An LED that is lost altogether is listed once, not also for its colour or flashing.
        if (isDriven && !isKept) {
            lost.leds.push_back(led.name.text());
            continue;
        }
        const auto hasOtherColour = [&](uint16_t heir) {
            // An LED with an adjustable colour falls back to the source's colour and so doesn't
            // differ. With colour 2 in the source and a fixed colour 1, it does.
            return to.items[heir].fixedColour.value_or(colour) != colour;
        };
        if (isDriven && std::ranges::any_of(heirs, hasOtherColour))
            lost.recoloured.push_back(led.name.text());
        if (from.flashReferenceBase && !to.flashReferenceBase && isSet(from.flashReferenceBase + led.index))
            lost.flashing.push_back(led.name.text());
    }
    return lost;
}

void reportLostLeds(const ConversionContext& context) {
    if (!context.sourceType.leds) return;
    const auto report = [&](const char* text, const StringList& names) {
        if (!names.empty()) context.reportLostWork(translate(text).arg(listOfNames(names)));
    };
    // Rules are listed even if their gauge is switched off, as they are part of the setup all the
    // same.
    if (!context.targetType.leds || !context.targetType.leds->supports_led_rules)
        report("LED rules can't be converted: %0", namesOfRules(context.source));
    const LostSingles lost = findLostSingles(context);
    report("LEDs can't be converted: %0", lost.leds);
    report("The flashing of LEDs can't be converted: %0", lost.flashing);
    report("LEDs have another colour on the target display: %0", lost.recoloured);
}

} // namespace

bool isLedConversion(const ConversionContext& context) {
    return context.sourceType.id == DISPLAY_WZN_700 && context.targetType.id == DISPLAY_WZN_700GT;
}

void prepareLedChannels(const ConversionContext& context) {
    const std::optional<LedLayout>& from = context.sourceType.leds;
    const Item singles = from ? ledGaugeOf(context.source, from->ledGaugeType) : Item();
    if (!singles) return;
    // The gauge type 0 stands for a target without LEDs, as in findLostSingles.
    const LedLayout to = context.targetType.leds.value_or(LedLayout{.ledGaugeType = 0});
    const LedCounterparts counterparts(*from, to);
    // The order matters: areSinglesOfUser may dereference the target's layout, which the first
    // operand has shown to exist.
    const bool hasSingles = to.ledGaugeType && areSinglesOfUser(context);
    for (const DisplayLED& led : from->items) {
        Item channel = singles.getReference(LEDSetup::driveReference(led));
        if (!isOwnChannel(channel, led)) continue;
        const auto heirs = hasSingles ? counterparts.heirsOf(led.index) : std::vector<uint16_t>();
        // Nothing will use this channel in the target. It is removed if it is marked as predefined
        // and is otherwise left under its name.
        if (heirs.empty() && !isReadElsewhere(channel, singles)) {
            if (channel.getBool(VID_PREDEFINED, false)) channel.remove();
            continue;
        }
        // If the LED has several heirs, the first one gives the channel its name.
        const quor::String name =
            nameInTarget(context, channel, led, heirs.empty() ? nullptr : &to.items[heirs.front()]);
        const auto isTaken = [&](const quor::String& wanted) {
            const Item namesake = context.source.findChild(TID_OUTPUT, wanted.toUtf8());
            // The channel's own name is no conflict in the source. In the target any channel of
            // that name is one, since the channel has yet to be copied there.
            return (namesake && namesake != channel) || context.target.findChild(TID_OUTPUT, wanted.toUtf8());
        };
        renameInStore(channel, makeUniqueName({.prefix = name + ".", .baseName = name}, isTaken));
        // Without the flag, the channel passes as one of the user's. convertDrive can set it again
        // in the target.
        channel.insertValueT<uint8_t>(VID_PREDEFINED, 0);
    }
}

void convertLeds(const ConversionContext& context) {
    // Losses are reported even if the target has no LEDs at all, whereas LedConversion needs both
    // layouts.
    reportLostLeds(context);
    if (context.sourceType.leds && context.targetType.leds) LedConversion(context).run();
}
