/*
 * Describes in words what triggers an effect on a channel. `screens` picks the screens that have
 * something to tell, `summaryText` reduces them to one line, and `detailsText` lists them one
 * below the other. The text of a screen has three parts, joined by `appendPart`: its buttons, its
 * channels, and its lost channels. Channels are found indirectly: a trigger event carries a key,
 * and `events` leads from that key to the channels.
 */
#include "features/events/trigger_summary.h"

#include <map>

#include "framework/base/shortest_text.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_limits.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "setup/sensors/sensor_value_names.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

/// Appends a part with the separator before it. Does nothing if the part is empty.
void appendPart(String& text, const char* separator, const String& part) {
    // Because an empty text gets no separator, callers can append in a loop without treating the
    // first part differently.
    if (!text.empty() && !part.empty()) text += separator;
    text += part;
}

/// Returns the sensor of a logic channel; null for another channel.
RCPtr<SetupItem> alarmOfTrigger(const SetupItem& channel) {
    // A sensor of another type counts as none, so that callers fall back to the channel's base
    // name.
    const RCPtr<SetupItem> sensor = channel.getReference(RID_SENSOR);
    return sensor && sensor->getTid() == TID_ALARM ? sensor : nullptr;
}

// Prefers the name of the unified channel, then the base name of the item. A condition whose
// reference isn't set is still shown, with a question mark.
String comparedName(const RCPtr<SetupItem>& compared) {
    if (!compared) return "?";
    const UnifiedChannel* const channel = unifiedChannelOfItem(compared);
    return channel && !channel->name().empty() ? channel->name() : channelBaseName(*compared);
}

/// Returns a text such as "Oil Less than 2 AND".
String triggerConditionText(const SetupItem& channel, const SetupItem& condition) {
    // The alarm holds the operators and limits, while the compared items belong to the trigger
    // channel. They are matched by position: the condition with index 2 uses the reference
    // `RID_INPUT + 2`.
    const RCPtr<SetupItem> compared = channel.getReference(uint16_t(RID_INPUT + condition.indexInGroup()));
    const double limit = condition.getValueOr<double>(VID_DOUBLE, 0);
    String text = comparedName(compared) + " " +
                  comparisonOperatorName(condition.getValueOr<Comparator>(VID_COMPARATOR, {})) + " " +
                  quor::typedNumberText(limit);
    const auto logic = condition.getValueOr<LogicOperator>(VID_LOGIC, LogicOperator::None);
    if (logic != LogicOperator::None) text += " " + logicOperatorName(logic);
    return text;
}

// Each condition ends with its own logic operator, so a space as the separator is enough to form
// one line, such as "Oil Less than 2 AND Fuel Less than 5". A line break puts each condition on
// its own line.
String triggerConditionsText(const SetupItem& channel, const SetupItem& alarm, const char* separator) {
    String text;
    for (uint32_t index = 0; index < alarm.itemCount(TID_GROUP); ++index)
        appendPart(text, separator, triggerConditionText(channel, *alarm.itemAt(TID_GROUP, index)));
    return text;
}

String triggerChannelText(const SetupItem& channel) {
    constexpr uint32_t mostConditionsInLine = 2;
    const RCPtr<SetupItem> alarm = alarmOfTrigger(channel);
    if (!alarm) return channelBaseName(channel);
    // Up to two conditions are written out; from three on, the placeholder keeps the line short.
    const String conditions = alarm->itemCount(TID_GROUP) <= mostConditionsInLine
                                  ? triggerConditionsText(channel, *alarm, " ")
                                  : translate("{ multiple conditions }");
    // The name of an automatic channel was made by the program, and means nothing to users.
    return channel.getBool(VID_AUTO, false) ? conditions : channel.getString(VID_NAME) + ": " + conditions;
}

// Unlike `triggerChannelText`, writes out all conditions, however many there are. For an automatic
// channel the text starts empty, so no line break comes before the first condition.
String triggerChannelDetails(const SetupItem& channel) {
    const RCPtr<SetupItem> alarm = alarmOfTrigger(channel);
    if (!alarm) return channelBaseName(channel);
    String text = channel.getBool(VID_AUTO, false) ? String() : channel.getString(VID_NAME) + ":";
    appendPart(text, "\n", triggerConditionsText(channel, *alarm, "\n"));
    return text;
}

} // namespace

// `target` must not be null, because its setup is read at once.
TriggerSummary::TriggerSummary(const RCPtr<SetupItem>& target, EventEffectCode effect,
                               std::optional<uint16_t> shownScreen)
    : target(target), effect(effect), shownScreen(shownScreen), events(target->getSetup()) {}

std::vector<uint16_t> TriggerSummary::screens() const {
    std::vector<uint16_t> triggered = events.screens();
    std::erase_if(triggered, [this](uint16_t screen) {
        // If `shownScreen` is 5, both screen 5 and the page for all screens count, so a row with
        // its own page also shows triggers that are set for all screens.
        const bool counts = !shownScreen || screen == PAGE_ALL_SCREENS || screen == shownScreen;
        // `events.screens()` isn't told the effect, so a screen may be listed for other events
        // only. Its text is then empty, and it is dropped.
        return !counts || screenSummaryText(screen).empty();
    });
    return triggered;
}

String TriggerSummary::summaryText() const {
    const std::vector<uint16_t> triggered = screens();
    if (triggered.empty()) return {};
    String summary = screenSummaryText(triggered.front());
    if (triggered.size() == 1)
        return translate("%0: %1").arg(pageName(target->getSetup(), triggered.front())).arg(summary);
    // Texts "A", "A" give "A", while "A", "B" give the placeholder. Once set, the placeholder
    // stays, because a later screen with another text only sets it again.
    for (const uint16_t screen : triggered)
        if (screenSummaryText(screen) != summary) summary = translate("{ Mixed Configurations }");
    return translate("Multiple Screens: %0").arg(summary);
}

String TriggerSummary::detailsText() const {
    String details;
    for (const uint16_t screen : screens()) {
        const String heading = translate("%0:\n").arg(pageName(target->getSetup(), screen));
        appendPart(details, "\n\n", heading + screenDetailsText(screen));
    }
    return details;
}

// Duplicates aren't removed: a channel that is reached through two events is listed twice and
// counts as two in the summary.
std::vector<RCPtr<SetupItem>> TriggerSummary::triggerChannels(uint16_t screen) const {
    std::vector<RCPtr<SetupItem>> channels;
    for (const RCPtr<SetupItem>& event : events.userEventTriggers(screen, effect, target))
        for (const RCPtr<SetupItem>& channel : events.channelsOfKey(keyOf(*event)))
            channels.push_back(channel);
    return channels;
}

String TriggerSummary::buttonsText(uint16_t screen) const {
    // Gathers the kinds of each key, so that a button with two events appears once with both kinds
    // in its brackets. The map also orders the buttons by key.
    std::map<uint8_t, String> kindsByKey;
    for (const RCPtr<SetupItem>& event : events.keypadEvents(screen, effect, target)) {
        if (!event->hasValue(VID_IDNUM) || !event->hasValue(VID_KEY_ID)) continue;
        // Keys of user events stand for channels, which `triggerChannels` and `lostChannelsText`
        // describe. Here they would appear again as buttons.
        if (events.isUserEvent(keyOf(*event))) continue;
        appendPart(kindsByKey[keyOf(*event)], ", ", triggerKindName(kindOf(*event)));
    }
    String text;
    for (const auto& [key, kinds] : kindsByKey)
        appendPart(text, ", ", buttonName(target->getSetup().getDisplayType(), key) + " [" + kinds + "]");
    return text;
}

// Goes through the same events as `triggerChannels`, but asks for the lost channel of each key. A
// screen whose only trigger is a lost channel thus still has a text, and `screens` keeps it.
String TriggerSummary::lostChannelsText(uint16_t screen) const {
    String text;
    for (const RCPtr<SetupItem>& event : events.userEventTriggers(screen, effect, target))
        appendPart(text, ", ", lostChannelText(events.lostChannelOfKey(keyOf(*event))));
    return text;
}

String TriggerSummary::screenSummaryText(uint16_t screen) const {
    String text = buttonsText(screen);
    const std::vector<RCPtr<SetupItem>> channels = triggerChannels(screen);
    // A single channel is described in full; several are replaced by a placeholder, as the summary
    // has to fit on one line.
    if (channels.size() == 1) appendPart(text, " ", triggerChannelText(*channels.front()));
    if (channels.size() > 1) appendPart(text, " ", translate("{ Multiple Alarms }"));
    appendPart(text, " ", lostChannelsText(screen));
    return text;
}

// Has the same parts in the same order as `screenSummaryText`, with each channel written out. A
// new kind of trigger has to be added to both: `screens` decides by the summary alone, so a screen
// that has text only here would be left out.
String TriggerSummary::screenDetailsText(uint16_t screen) const {
    String text = buttonsText(screen);
    for (const RCPtr<SetupItem>& channel : triggerChannels(screen))
        appendPart(text, "\n", triggerChannelDetails(*channel));
    appendPart(text, "\n", lostChannelsText(screen));
    return text;
}
