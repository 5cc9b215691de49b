#include "checks/conversion/led_conversion.h"

#include "checks/conversion/conversion_context.h"
#include "checks/conversion/output_conversion.h"
#include "features/leds/led_counterparts.h"
#include "features/leds/led_setup.h"
#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/predefined/default_screens.h"
#include "setup/store/ids.h"

using quor::StringList;
using quor::translate;
using Item = SetupItemAdaptor;

namespace {

bool isEnabled(const Item& gauge) {
    return gauge && gauge.getBool(VID_ENABLED, true);
}

Item ledGaugeOf(const Item& contents, uint16_t gaugeType) {
    return gaugeType ? findGaugeOfType(findPageOfNumber(contents, PAGE_ALL_SCREENS), gaugeType) : Item();
}

/// True if the channels that control single LEDs can be converted.
bool areSinglesOfUser(const ConversionContext& context) {
    return isLedConversion(context) ||
           (!context.sourceType.leds->hasCanChannels && !context.targetType.leds->hasCanChannels);
}

/// Converts the LEDs. Both displays must have some.
class LedConversion {
  public:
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
        if (to.supports_led_rules) convertRules();
        if (singles && ownSingles && areSinglesOfUser(context)) convertSingles();
        for (const Item& own : {ownSingles, ownRules}) convertBrightness(own);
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
    const LedLayout &from, &to;
    const LedCounterparts counterparts;
    const Item singles, ownSingles; // the gauges of single LEDs; may be missing
    Item rules, ownRules;
};

// ---- Rules

void LedConversion::convertRules() {
    if (context.source.itemCount(TID_LED_GROUP) == 0) return;
    Item(context.target).setItemCount(TID_LED_GROUP, 0);
    for (const Item group : context.source.childRange(TID_LED_GROUP))
        for (const Item rule : context.appendCopy(group, context.target).childRange(TID_LED_RULE))
            if (const StringList lost = counterparts.adaptRule(rule); !lost.empty())
                context.reportLostWork(translate("LEDs of the rule '%0' can't be converted: %1")
                                           .arg(rule.getString(VID_NAME))
                                           .arg(listOfNames(lost)));
}

// ---- Single LEDs

void LedConversion::convertSingles() {
    if (from.flashRateVid && to.flashRateVid)
        if (const auto rate = singles.getValueTP<uint16_t>(from.flashRateVid))
            Item(ownSingles).insertValueT<uint16_t>(to.flashRateVid, *rate);
    for (const DisplayLED& own : to.items)
        if (const auto origin = counterparts.originOf(own.index)) convertSingle(from.items[*origin], own);
}

void LedConversion::convertSingle(const DisplayLED& led, const DisplayLED& own) {
    convertDrive(led, own);
    if (from.flashReferenceBase && to.flashReferenceBase)
        context.copyReference(singles, uint16_t(from.flashReferenceBase + led.index), ownSingles,
                              uint16_t(to.flashReferenceBase + own.index));
    Item entry = ownSingles.getGroupItem(own.index);
    if (!entry || to.isMonochrome || own.fixedColour) return;
    std::optional<uint16_t> colour;
    if (!from.isMonochrome) {
        colour = singles.getGroupItem(led.index).getValueOr<uint16_t>(from.colourVid, 0);
    } else { // uses the colour in the name, such as "Left: Yellow"
        for (size_t code = 1; code < to.colours.size() && !colour; ++code)
            if (led.name.english().Contains(to.colours[code].name.english())) colour = uint16_t(code);
    }
    if (colour) colour = counterparts.colourFor(own, *colour);
    if (colour) entry.insertValueT<uint16_t>(to.colourVid, *colour);
}

/// Copies the channel of an LED.
void LedConversion::convertDrive(const DisplayLED& led, const DisplayLED& own) {
    const uint16_t reference = LEDSetup::driveReference(led), ownReference = LEDSetup::driveReference(own);
    const Item channel = singles.getReference(reference);
    if (!isKeptForLed(context, channel))
        return void(context.copyReference(singles, reference, ownSingles, ownReference));
    const auto areBoth = [&](const std::vector<uint8_t> LedLayout::* kind) {
        return std::ranges::count(from.*kind, led.index) && std::ranges::count(to.*kind, own.index);
    };
    const bool isKept = areBoth(&LedLayout::grid_editable) || areBoth(&LedLayout::trigger_items);
    const Item copy = convertKeptChannel(context, channel, LEDSetup::ownChannelName(own), isKept);
    Item(ownSingles).createReference(ownReference, VID_NAME, copy);
}

// ---- All LEDs

void LedConversion::convertBrightness(Item own) {
    const Item& used = isEnabled(rules) || !singles ? rules : singles;
    if (!own || !used || !from.hasBrightnessRange || !to.hasBrightnessRange) return;
    for (const uint16_t vid : {VID_MIN, VID_MAX})
        if (const auto level = used.getValueTP<double>(vid)) own.insertValueT<double>(vid, *level);
}

void LedConversion::chooseMode() {
    if (!ownSingles || !ownRules || !areSinglesOfUser(context)) return;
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
    StringList flashing; ///< LEDs that are converted, but don't flash
};

LostSingles findLostSingles(const ConversionContext& context) {
    const LedLayout& from = *context.sourceType.leds;
    const Item gauge = ledGaugeOf(context.source, from.ledGaugeType);
    LostSingles lost;
    if (!isEnabled(gauge) || from.hasCanChannels) return lost;
    const LedLayout to = context.targetType.leds.value_or(LedLayout{.ledGaugeType = 0});
    const LedCounterparts counterparts(from, to);
    const bool hasSingles = to.ledGaugeType && !to.hasCanChannels;
    for (const DisplayLED& led : from.items) {
        const auto colour = gauge.getGroupItem(led.index).getValueOr<uint16_t>(from.colourVid, 0);
        const auto showsIt = [&](uint16_t heir) {
            return to.isMonochrome || counterparts.colourFor(to.items[heir], colour);
        };
        const bool isKept = hasSingles && std::ranges::any_of(counterparts.heirsOf(led.index), showsIt);
        const auto isSet = [&](int number) { return bool(gauge.findReferenceItem(uint16_t(number))); };
        if (!isKept && isSet(LEDSetup::driveReference(led)))
            lost.leds.push_back(led.name.text());
        else if (from.flashReferenceBase && !to.flashReferenceBase &&
                 isSet(from.flashReferenceBase + led.index))
            lost.flashing.push_back(led.name.text());
    }
    return lost;
}

void reportLostLeds(const ConversionContext& context) {
    if (!context.sourceType.leds) return;
    const auto report = [&](const char* text, const StringList& names) {
        if (!names.empty()) context.reportLostWork(translate(text).arg(listOfNames(names)));
    };
    if (!context.targetType.leds || !context.targetType.leds->supports_led_rules)
        report("LED rules can't be converted: %0", namesOfRules(context.source));
    const LostSingles lost = findLostSingles(context);
    report("LEDs can't be converted: %0", lost.leds);
    report("The flashing of LEDs can't be converted: %0", lost.flashing);
}

} // namespace

bool isLedConversion(const ConversionContext& context) {
    return context.sourceType.id == DISPLAY_WZN_700 && context.targetType.id == DISPLAY_WZN_700GT;
}

void convertLeds(const ConversionContext& context) {
    reportLostLeds(context);
    if (context.sourceType.leds && context.targetType.leds) LedConversion(context).run();
}
