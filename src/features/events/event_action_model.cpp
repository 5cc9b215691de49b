/*
 * Joins three runs of rows into one list: the buttons, then the channels of a filter model, then
 * the removed channels. `entryAt` and `rowOf` convert between a row and an action by the lengths
 * of these runs. `setSetup` fills the buttons and connects to the setup and the channels, whose
 * changes lead to `rebuild`. That drops the icon marks, which `hasEffects` reads again when they
 * are next needed.
 */
#include "features/events/event_action_model.h"

#include <algorithm>

#include "features/events/keypad_events.h"
#include "framework/base/translate.h"
#include "setup/channels/channel_names.h"
#include "setup/channels/unified_channel_model.h"
#include "setup/model/setup.h"
#include "setup/model/setup_pages.h"
#include "widgets/graphics/find_icon.h"
#include "widgets/graphics/variant_graphics.h"

using quor::ModelIndex;
using quor::RCPtr;
using quor::String;

String EventActionEntry::text() const {
    if (!channel && !lostChannel) return buttonEventText(key, kind);
    return quor::translate("%0 actioned")
        .arg(channel ? channelBaseName(*channel) : lostChannelText(lostChannel));
}

void EventActionModel::setSetup(std::shared_ptr<Setup> newSetup) {
    // Both connections end before the pointers are replaced, otherwise the former setup would go
    // on causing rebuilds here.
    if (setup) setup->eventsTold.disconnect(this);
    if (channels) channels->changed.disconnect(this);
    channels.reset();
    buttons.clear();
    setup = std::move(newSetup);
    if (setup) {
        const DisplayTypeInfo& display = setup->getDisplayType();
        // The kinds of one key are adjacent: 3 keys with 2 kinds each give 6 rows, and rows 0 and
        // 1 belong to the first key.
        for (const uint8_t key : display.actionButtons)
            for (const uint8_t kind : display.actionKinds) buttons.push_back({key, EventKind(kind), nullptr});
        channels = setup->part<UnifiedChannelModel>().getChannelFilterModel(eventChannelFilter);
        channels->changed.connect(this, &EventActionModel::rebuild);
        setup->eventsTold.connect(this, &EventActionModel::rebuild);
    }
    rebuild();
}

void EventActionModel::setScreen(std::optional<uint16_t> newScreen) {
    // `std::exchange` returns the former screen, so setting the same screen again costs no
    // rebuild.
    if (std::exchange(screen, newScreen) != newScreen) rebuild();
}

void EventActionModel::rebuild() {
    beginRebuild();
    // The marks depend on the screen and on the setup's events, and either may have changed.
    marks.reset();
    lostChannels.clear();
    if (setup) {
        const KeypadEvents events(*setup);
        for (const RCPtr<SetupItem>& gauge : events.eventGauges())
            if (const auto lost = findLostChannel(*gauge, RID_INPUT))
                lostChannels.push_back({.key = keyOf(*gauge), .lostChannel = lost});
    }
    endRebuild();
}

std::optional<EventActionEntry> EventActionModel::entryAt(int row) const {
    if (row < 0 || row >= rowCount()) return std::nullopt;
    if (row < std::ssize(buttons)) return buttons[row];
    if (row >= firstLostRow()) return lostChannels[row - firstLostRow()];
    // This row lies between the buttons and the removed channels, so `channels` can't be null.
    // With 6 buttons, 4 channels and 1 removed channel, row 7 is channel 1 and row 10 is the
    // removed one.
    return EventActionEntry{.channel = channels->getChannel(row - int(buttons.size()))->item()};
}

int EventActionModel::firstLostRow() const {
    return int(buttons.size()) + (channels ? channels->rowCount() : 0);
}

EventActionEntry EventActionModel::actionOf(const SetupItem& event) const {
    const KeypadEvents events(event.getSetup());
    EventActionEntry action{.key = keyOf(event), .kind = kindOf(event)};
    if (!events.isUserEvent(action.key)) return action;
    // If several channels raise the key, the first stands for the action. Key and kind keep their
    // defaults, as in the channel entries of `entryAt`, so that the two compare equal.
    if (const KeypadEvents::Items raising = events.channelsOfKey(action.key); !raising.empty())
        return {.channel = raising.front()};
    // No channel raises the key now. If no removed channel is found either, the entry is treated
    // as a button's.
    action.lostChannel = events.lostChannelOfKey(action.key);
    return action;
}

int EventActionModel::rowOf(const EventActionEntry& action) const {
    if (action.lostChannel) {
        const auto found = std::ranges::find(lostChannels, action);
        return found == lostChannels.end() ? -1 : firstLostRow() + int(found - lostChannels.begin());
    }
    if (!action.channel) {
        const auto found = std::ranges::find(buttons, action);
        return found == buttons.end() ? -1 : int(found - buttons.begin());
    }
    // Channels are looked up in the filter model instead of by comparing entries. With 6 buttons,
    // its row 2 becomes row 8 here; a channel that the filter leaves out gives -1.
    const ModelIndex index = channels ? channels->indexOf(action.channel->getChannel()) : ModelIndex();
    return index.isValid() ? int(buttons.size()) + index.row() : -1;
}

// Works in two passes, since a screen's events give a key and the gauges link that key to a
// channel. The first pass collects the keys, the second finds the channels that raise them.
// Without a screen nothing is marked.
EventActionModel::Marks EventActionModel::readMarks() const {
    Marks found;
    if (!screen) return found;
    // `setup` is set here, because `hasEffects` first needs an existing row, and there are no rows
    // without a setup.
    const KeypadEvents events(*setup);
    std::set<uint8_t> userEvents;
    for (const RCPtr<SetupItem>& event : events.keypadEvents(*screen)) {
        const uint8_t key = keyOf(*event);
        if (!event->hasValue(VID_EVENT_TYPE)) continue;
        found.keys.emplace(key, kindOf(*event));
        if (events.isUserEvent(key) && kindOf(*event) == EventKind::OutputEvent) userEvents.insert(key);
    }
    for (const RCPtr<SetupItem>& gauge : events.eventGauges())
        if (userEvents.contains(keyOf(*gauge))) found.channels.insert(gauge->getReference(RID_INPUT).get());
    return found;
}

bool EventActionModel::hasEffects(int row) const {
    const std::optional<EventActionEntry> action = entryAt(row);
    if (!action) return false;
    if (!marks) marks = readMarks();
    return action->channel ? marks->channels.contains(action->channel.get())
                           : marks->keys.contains({action->key, action->kind});
}

int EventActionModel::rowCount(const ModelIndex& parent) const {
    return parent.isNull() ? firstLostRow() + int(lostChannels.size()) : 0;
}

bool EventActionModel::isValid(const ModelIndex& index) const {
    return index.isValid() && index.row() >= 0 && index.row() < rowCount() && index.column() < 1;
}

String EventActionModel::getText(const ModelIndex& index, quor::ValueRole role) const {
    const std::optional<EventActionEntry> action = entryAt(index.row());
    if (!action || role != quor::ValueRole::Text) return {};
    // Rows show the bare name of a channel, without the "actioned" that `text` adds.
    if (action->lostChannel) return lostChannelText(action->lostChannel);
    return action->channel ? channelBaseName(*action->channel) : action->text();
}

quor::Variant EventActionModel::getValue(const ModelIndex& index, quor::ValueRole role) const {
    if (role != quor::ValueRole::Icon) return Model::getValue(index, role);
    return qwx::toVariant(hasEffects(index.row()) ? FindThemedPng("events") : FindThemedPng("empty"));
}

String EventActionModel::getHeaderText(int, const ModelIndex&) const {
    return quor::translate("Action");
}
