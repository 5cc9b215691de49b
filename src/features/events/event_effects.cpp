/*
 * Turns the numeric codes of keys, event kinds and effects into texts for the user, and tells
 * which effects a type of sensor offers. The data sits in constant tables whose rows all have a
 * `key` member. The functions look up a row with `rowWithKey`, and each of them decides for itself
 * what an unknown key yields: a numbered name, an empty text, the bare channel name or an empty
 * list. No function changes any state besides building a table, so they can be called in any
 * order.
 */
#include "features/events/event_effects.h"

#include <algorithm>
#include <vector>

#include "framework/base/translate.h"
#include "setup/displaytypes/display_type_info.h"

using quor::String;
using quor::translate;

namespace {

struct ButtonNames {
    uint8_t key;
    const char* inSelectors;
    const char* inActions;
};

constexpr ButtonNames buttonNames[] = {
    {EventKey::Reset, "Reset Button", "Reset"},
    {EventKey::Select, "Select Button", "Select"},
    {EventKey::Down, "Down Button", "Down"},
    {EventKey::Up, "Up Button", "Up"},
};

struct KindNames {
    EventKind key;
    const char* inSelectors;
    const char* inActions;
};

constexpr KindNames kindNames[] = {
    {EventKind::Click, "Click", "click"},
    {EventKind::LongClick, "Long Click", "long click"},
    {EventKind::Hold, "Hold", "hold"},
    {EventKind::OutputEvent, "Output Event", ""},
    {EventKind::LongHold, "Long Hold", "long hold"},
};

// Decides two things: whether `effectText` puts the channel's name in front, and whether
// `isScreenEffect` is true. A new effect with the wrong wording is therefore also treated as the
// wrong kind of effect.
enum class EffectWording {
    BehindChannel, ///< the effect's text comes after the name of the channel
    ForChannel,    ///< the effect changes a channel, which its text doesn't name
    ForScreen
};

struct EffectInfo {
    EventEffectCode key;
    EffectWording wording;
    const char* text;
};

// The function keeps the two `using enum` declarations away from the rest of the namespace. It
// returns a reference to the array, not a pointer, because `rowWithKey` deduces the number of rows
// from the type.
const auto& effectInfos() {
    using enum EventEffectCode;
    using enum EffectWording;
    // Rows are found by key, so their order doesn't matter. Every code except `None` has a row; a
    // code without one would be shown as the bare channel name.
    static constexpr EffectInfo infos[] = {
        {Start, BehindChannel, "start"},
        {Stop, BehindChannel, "stop"},
        {Reset, BehindChannel, "reset"},
        {Increase, BehindChannel, "increase"},
        {Decrease, BehindChannel, "decrease"},
        {RevertToSwitchScreen, ForScreen, "Revert to switch screen"},
        {OpenScreen, ForScreen, "Open screen %0"},
        {FirstMessage, BehindChannel, "goto first msg"},
        {NextMessage, BehindChannel, "goto next msg"},
        {LastMessage, BehindChannel, "goto last msg"},
        {PreviousMessage, BehindChannel, "goto previous msg"},
        {DeleteCurrentMessage, BehindChannel, "delete current msg"},
        {DeleteAllMessages, BehindChannel, "delete all msgs"},
        {TextMessageUp, ForChannel, "Text Msg Up"},
        {TextMessageDown, ForChannel, "Text Msg Down"},
        {TextMessageDelete, ForChannel, "Text Msg Delete"},
        {HideUrgentPanel, ForChannel, "Text Hide Urgent Panel"},
        {Toggle, BehindChannel, "Toggle"},
        {AnalogueCalMode, ForScreen, "Analogue Cal Mode"},
        {StopUntilReset, BehindChannel, "Stop until reset"},
        {IncrementDay, BehindChannel, "Increment Day"},
        {DecrementDay, BehindChannel, "Decrement Day"},
        {MenuUp, ForChannel, "Menu Up"},
        {MenuDown, ForChannel, "Menu Down"},
        {MenuSelect, ForChannel, "Menu Select"},
        {SetGSensorOffset, ForScreen, "Set g Sensor Offset"},
        {SetGSensorInstallation, ForScreen, "Set g Sensor Installation"},
        {BrightnessIncrease, ForScreen, "Brightness Increase"},
        {BrightnessDecrease, ForScreen, "Brightness Decrease"},
        {RevertToPreviousScreen, ForScreen, "Revert to previous screen"},
        {IncrementHour, BehindChannel, "Increment Hour"},
        {DecrementHour, BehindChannel, "Decrement Hour"},
        {IncrementMinute, BehindChannel, "Increment Minute"},
        {DecrementMinute, BehindChannel, "Decrement Minute"},
    };
    return infos;
}

struct SensorEffects {
    uint16_t key;
    std::vector<EventEffectCode> codes;
};

const auto& sensorEffects() {
    using enum EventEffectCode;
    // Built at the first call and kept until the program ends, which `effectsOfChannel` relies on
    // when it hands out views of the lists. The order within a row is the order in which callers
    // get the effects.
    static const SensorEffects effects[] = {
        {TID_FUEL, {Reset}},
        {TID_LAP_TIME_SSR, {Reset}},
        {TID_DIST_COUNTDOWN, {Reset, Increase, Decrease}},
        {TID_JW99_DISTANCE, {Reset, Increase, Decrease}},
        {TID_TIME_OF_DAY,
         {Reset, Increase, Decrease, IncrementDay, DecrementDay, IncrementHour, DecrementHour,
          IncrementMinute, DecrementMinute}},
        {TID_STOPWATCH, {Start, Stop, Reset, Toggle, StopUntilReset}},
        {TID_USER_MODIFIER, {Increase, Decrease, Reset}},
        {TID_FREEZE, {Stop, Start}},
        {TID_HISTORY_STRING,
         {FirstMessage, NextMessage, LastMessage, PreviousMessage, DeleteCurrentMessage, DeleteAllMessages}},
        {TID_TXT_MSG_SSR, {TextMessageUp, TextMessageDown, TextMessageDelete, HideUrgentPanel}},
        {TID_TOGGLE_SSR, {Toggle}},
        {TID_JW_TIMER_SSR, {Start, Stop, Reset, Toggle, Increase, Decrease}},
        {TID_PERFORMANCE_TIMER, {Reset}},
        {TID_MENU_SSR, {MenuUp, MenuDown, MenuSelect}},
    };
    return effects;
}

/// Returns null if no row has the key.
template <class Row, size_t count>
const Row* rowWithKey(const Row (&table)[count], decltype(Row::key) key) {
    // A linear search that stops at the first match, so a second row with the same key would never
    // be found. The type of `key` comes from the row alone, so arguments convert to it.
    const Row* const found = std::ranges::find(table, key, &Row::key);
    return found == std::end(table) ? nullptr : found;
}

/// True for the co-driver's stopwatch, which shows a lap at `Stop`, and continues to run.
bool takesLaps(const String& channelName) {
    // Ignores case, but compares the whole name: "StopWatch" matches, "Stopwatch 2" doesn't.
    const String name = channelName.lower();
    return name == "stopwatch" || name == "stopwatchlap";
}

} // namespace

String buttonName(const DisplayTypeInfo& display, uint8_t key) {
    // Must come before the lookup, which would find the row of `Up` and return "Up Button".
    if (key == EventKey::Up && !display.hasPerScreenTimerTriggers) return translate("Page Button");
    const ButtonNames* const names = rowWithKey(buttonNames, key);
    // A key without a row still gets a distinct name: 7 becomes "Button7". The cast passes a
    // number, as uint8_t is a character type.
    return names ? translate(names->inSelectors) : translate("Button%0").arg(int(key)).text();
}

String triggerKindName(EventKind kind) {
    const KindNames* const names = rowWithKey(kindNames, kind);
    // A kind without a row is shown as its number, so that a selector never has a blank entry for
    // it.
    return names ? translate(names->inSelectors) : quor::formatInteger(int(kind));
}

String buttonKeyName(uint8_t key) {
    const ButtonNames* const names = rowWithKey(buttonNames, key);
    // Unlike `buttonName`, gives no substitute for an unknown key; callers can test for the empty
    // text.
    return names ? translate(names->inActions) : String();
}

String eventKindName(EventKind kind) {
    const KindNames* const names = rowWithKey(kindNames, kind);
    return names ? translate(names->inActions) : String();
}

String buttonEventText(uint8_t key, EventKind kind) {
    return translate("%0 %1").arg(buttonKeyName(key)).arg(eventKindName(kind));
}

bool isScreenEffect(EventEffectCode code) {
    const EffectInfo* const info = rowWithKey(effectInfos(), code);
    // Codes without a row, such as `None`, don't count as screen effects.
    return info && info->wording == EffectWording::ForScreen;
}

String effectText(EventEffectCode code, const String& name) {
    const EffectInfo* const info = rowWithKey(effectInfos(), code);
    if (!info) return name;
    // This text is the only one with a placeholder. With the name "3" it becomes "Open screen 3".
    if (code == EventEffectCode::OpenScreen) return translate(info->text).arg(name);
    // Must precede the general case, which would return "Stopwatch : stop" for a channel that goes
    // on running.
    if (code == EventEffectCode::Stop && takesLaps(name)) return name + " : lap";
    // For a channel "Fuel", `Reset` gives "Fuel : reset", while `MenuUp` gives just "Menu Up" and
    // drops the name.
    return info->wording == EffectWording::BehindChannel ? name + " : " + info->text : String(info->text);
}

std::span<const EventEffectCode> effectsOfChannel(uint16_t sensorTid, const String& channelName) {
    const SensorEffects* const effects = rowWithKey(sensorEffects(), sensorTid);
    // An empty result has two causes: the sensor type has no row, or the channel is the one text
    // message channel that is excluded by its name.
    if (!effects || (sensorTid == TID_TXT_MSG_SSR && channelName == "NEW SMS ALERT")) return {};
    // The span points into the static table, so callers may keep it without copying the codes.
    return effects->codes;
}
