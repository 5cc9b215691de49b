/*
 * Gathers, from the source setup alone, the names of the user's LED rules, single LEDs, events,
 * low side drivers and inputs, then gives one warning for each kind that has names. The helpers
 * each return a list and change nothing, so their order doesn't matter. Most of them rest on
 * isOfUser, which tells an output of the user from a predefined one, and on readsChannelOfUser,
 * which asks the same of a channel's inputs.
 */
#include "checks/conversion/lost_work.h"

#include "checks/conversion/output_conversion.h"
#include "features/events/event_effects.h"
#include "features/leds/led_setup.h"
#include "framework/base/string_list.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_limits.h"
#include "setup/displaytypes/display_type_info.h"
#include "setup/store/ids.h"

using quor::String;
using quor::StringList;
using quor::translate;

namespace {

/// Not what the display measures or receives by itself.
bool isOfUser(const SetupItemAdaptor& channel) {
    // An output without the flag counts as the user's, because the default is false.
    return channel.getTid() == TID_OUTPUT && !channel.getBool(VID_PREDEFINED, false);
}

/// Directly or through stages.
bool readsChannelOfUser(const SetupItemAdaptor& channel) {
    // Looks at what each input reads once stages in between are skipped, so a predefined channel
    // that reads a user's channel through a filter still counts. References numbered outside
    // RID_INPUT to RID_LAST_INPUT, such as the one to the sensor, are no inputs.
    for (const SetupItemAdaptor reference : channel.childRange(TID_REFERENCE)) {
        const auto number = reference.getValueOr<uint16_t>(VID_RID, 0);
        if (number >= RID_INPUT && number <= RID_LAST_INPUT &&
            isOfUser(ChannelLimits{channel, number, {}}.channel()))
            return true;
    }
    return false;
}

StringList ledRules(const SetupItemAdaptor& contents) {
    StringList names;
    for (const SetupItemAdaptor group : contents.childRange(TID_LED_GROUP))
        for (const SetupItemAdaptor rule : group.childRange(TID_LED_RULE))
            names.push_back(rule.getString(VID_NAME));
    return names;
}

/// Those that are set one by one, in a setup that doesn't follow rules. The program keeps a channel for each
/// limit.
StringList singleLeds(const ConversionContext& context) {
    const std::optional<LedLayout>& layout = context.sourceType.leds;
    const SetupItemAdaptor page = findPageOfNumber(context.source, PAGE_ALL_SCREENS);
    StringList names;
    for (const SetupItemAdaptor gauge : page.childRange(TID_GAUGE)) {
        // The layout must be tested before ledGaugeType is read from it. A gauge without
        // VID_ENABLED counts as enabled. In an LED conversion every gauge is passed over, so the
        // list stays empty.
        if (!layout || isLedConversion(context) || !layout->ledGaugeType ||
            gauge.getValueOr<uint16_t>(VID_GAUGE, 0) != layout->ledGaugeType ||
            !gauge.getBool(VID_ENABLED, true))
            continue;
        for (const DisplayLED& led : layout->items) {
            const SetupItemAdaptor channel = gauge.getReference(LEDSetup::driveReference(led));
            // A predefined channel of an LED is listed too if one of its inputs leads to a channel
            // of the user.
            if (isOfUser(channel) || readsChannelOfUser(channel)) names.push_back(led.name.text());
        }
    }
    return names;
}

StringList lowSideDrivers(const SetupItemAdaptor& contents) {
    StringList names;
    for (const SetupItemAdaptor gauge : findPageOfNumber(contents, PAGE_ALL_SCREENS).childRange(TID_GAUGE)) {
        const auto type = gauge.getValueOr<uint16_t>(VID_GAUGE, 0);
        // A driver that reads a predefined channel isn't listed, as only an output of the user
        // makes it the user's work.
        const bool isDriver = type == GAUGE_LOW_SIDE_DRIVER || type == GAUGE_PWM_DRIVER;
        if (isDriver && isOfUser(gauge.getReference(RID_INPUT))) names.push_back(gauge.getString(VID_NAME));
    }
    return names;
}

StringList pagesWithEvents(const SetupItemAdaptor& contents) {
    StringList pages;
    for (const SetupItemAdaptor page : contents.childRange(TID_SCREEN_PAGES)) {
        const auto number = page.getValueOr<uint16_t>(VID_IDNUM, 0);
        bool hasEvents = false;
        for (const SetupItemAdaptor event : page.childRange(TID_KEYPAD_EVENT)) {
            // In every new setup, this button resets timers and counters.
            const bool isOfNewSetup = number == PAGE_ALL_SCREENS &&
                                      event.getInteger(VID_KEY_ID) == EventKey::Reset &&
                                      event.getReference(RID_CHANNEL).getBool(VID_PREDEFINED, false);
            // One event besides the usual one is enough. A page for all screens with just the
            // reset button on a predefined channel isn't listed, but it is once that button acts
            // on a channel of the user.
            hasEvents |= !isOfNewSetup;
        }
        if (!hasEvents) continue;
        const String name = page.getString(VID_NAME);
        // A page without a name is listed by its number, so number 3 gives "Screen 3".
        pages.push_back(!name.empty()                ? name
                        : number == PAGE_ALL_SCREENS ? translate("All Screens")
                                                     : translate("Screen %0").arg(number).text());
    }
    return pages;
}

/// Of the channels that each display has anew. Its LEDs have logic channels, and the event manager is copied.
StringList channelsWithInputs(const SetupItemAdaptor& contents) {
    StringList names;
    for (const SetupItemAdaptor channel : contents.childRange(TID_OUTPUT)) {
        const uint16_t sensor = channel.getReference(RID_SENSOR).getTid();
        // Among outputs, those that aren't the user's are the predefined ones. Hidden ones are
        // left out, as the user wouldn't recognise their names.
        const bool isListed = !isOfUser(channel) && !channel.getBool(VID_HIDDEN, false) &&
                              sensor != TID_ALARM && sensor != TID_EVENT_MGR;
        if (isListed && readsChannelOfUser(channel)) names.push_back(channel.getString(VID_NAME));
    }
    return names;
}

} // namespace

void reportLostWork(const ConversionContext& context) {
    // The order of the rows is the order of the warnings. The texts stay untranslated here, since
    // the loop below passes them to translate.
    const std::pair<const char*, StringList> losses[] = {
        {"LED rules can't be converted: %0", ledRules(context.source)},
        {"LEDs can't be converted: %0", singleLeds(context)},
        {"Events can't be converted: %0", pagesWithEvents(context.source)},
        {"Low side drivers can't be converted: %0", lowSideDrivers(context.source)},
        {"Inputs of the display's own channels can't be converted: %0", channelsWithInputs(context.source)},
    };
    for (const auto& [text, names] : losses)
        if (!names.empty()) context.reportWarning(translate(text).arg(quor::join(names, ", ")));
}
