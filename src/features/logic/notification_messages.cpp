/*
 * Keeps two parallel lists in step: the messages in the sensor's group, and the entries in the
 * channel's own `TID_GROUP`, which hold the inputs and name their message by `VID_IDNUM`. Setters
 * first drop calls that would change nothing, then go through `edit`. That opens the undo step and
 * runs `repairEntries` before the change, so the change can use one position for both lists.
 */
#include "features/logic/notification_messages.h"

#include <algorithm>

#include "features/channels/milliseconds.h"
#include "features/logic/sensor_entries.h"
#include "framework/base/exception.h"
#include "framework/base/translate.h"
#include "framework/models/command_history.h"
#include "setup/model/new_channels.h"
#include "setup/model/setup.h"
#include "setup/model/setup_group.h"

using quor::RCPtr;
using quor::String;
using quor::translate;

namespace {

// The `%0` is left for `namedStep`, which fills in the channel's name.
const char* stepNameOfTime(NotificationMessages::Time which) {
    switch (which) {
        case NotificationMessages::Time::On:
            return "Set notification message 'on time' (%0)";
        case NotificationMessages::Time::Off:
            return "Set notification message 'off time' (%0)";
        case NotificationMessages::Time::MinimumOn:
            break;
    }
    return "Set notification message 'min on time' (%0)";
}

/// Removes entries without a message, and duplicates.
void removeStrayEntries(SetupGroup& entries, uint32_t messageCount) {
    // One flag per message. The first entry with a number keeps it; later ones with the same
    // number, and those with no number or one past the end, are removed.
    std::vector<bool> isKnown(messageCount);
    for (const RCPtr<SetupItem>& entry : entries.items()) {
        const std::optional<uint16_t> position = entry->getValueTP<uint16_t>(VID_IDNUM);
        if (position && *position < messageCount && !isKnown[*position])
            isKnown[*position] = true;
        else
            entry->remove();
    }
}

} // namespace

uint32_t NotificationMessages::count() const {
    return channel ? countSensorEntries(*channel) : 0;
}

RCPtr<SetupItem> NotificationMessages::messageAt(uint32_t position) const {
    return channel ? getSensorEntry(*channel, position) : nullptr;
}

// Dereferences `channel`, so callers must rule out null first; `count()` being 0 does that for the
// setters that take a position. The callback gets the sensor as an argument because it may be a
// fresh copy, so an item fetched from the sensor before this call may belong to the old one.
void NotificationMessages::edit(const String& stepName, const std::function<void(SetupItem&)>& change) const {
    editOwnSensor(*channel, stepName, [&](SetupItem& sensor) {
        repairEntries();
        change(sensor);
    });
}

String NotificationMessages::namedStep(const char* text) const {
    return translate(text).arg(channel->getString(VID_NAME));
}

// ---- One message

String NotificationMessages::text(uint32_t position, Text which) const {
    const RCPtr<SetupItem> message = messageAt(position);
    return message ? message->getString(uint16_t(which)) : String();
}

void NotificationMessages::setText(uint32_t position, Text which, const String& newText) const {
    // The comparison avoids an empty undo step when a field is left without a change.
    if (position >= count() || newText == text(position, which)) return;
    const String title = which == Text::Label ? translate("Label") : translate("Label Input Format");
    edit(translate("Set %0 to %1").arg(title).arg(newText),
         [&](SetupItem& sensor) { sensor.itemAt(TID_GROUP, position)->setString(uint16_t(which), newText); });
}

RCPtr<SetupItem> NotificationMessages::input(uint32_t position, Input which) const {
    if (position >= count()) return nullptr;
    // Searches by number and not by index, because entries may have gaps or another order until
    // the next edit repairs them.
    const RCPtr<SetupItem> entry = channel->findLocal<uint16_t>(TID_GROUP, VID_IDNUM, uint16_t(position));
    return entry ? entry->getReference(uint16_t(which)) : nullptr;
}

void NotificationMessages::setInput(uint32_t position, Input which, const RCPtr<SetupItem>& newInput) const {
    if (position >= count() || !newInput || !newInput->isValid()) return;
    if (isSameChannel(*channel, *newInput) || newInput == input(position, which)) return;
    // The index is valid here because `edit` has just repaired the entries, so entry n belongs to
    // message n.
    edit(translate("Set condition input channel"),
         [&](SetupItem&) { channel->itemAt(TID_GROUP, position)->setReference(uint16_t(which), newInput); });
}

// ---- Times

double NotificationMessages::seconds(Time which) const {
    const RCPtr<SetupGroup> messages = channel ? getSensorEntries(*channel) : nullptr;
    // The times are values of the sensor itself, which is the parent of the group of messages.
    // They are stored in milliseconds: 1500 is returned as 1.5.
    return messages ? messages->getParent()->getValueOr<double>(uint16_t(which), 0) / 1000 : 0;
}

void NotificationMessages::setSeconds(Time which, double newSeconds) const {
    // Converts before comparing, so that an input which ends up as the stored number of
    // milliseconds makes no undo step.
    const double time = toMilliseconds<uint32_t>(newSeconds);
    if (!channel || time / 1000 == seconds(which)) return;
    edit(namedStep(stepNameOfTime(which)),
         [&](SetupItem& sensor) { sensor.insertValueT<double>(uint16_t(which), time); });
}

// ---- Adding and removing

RCPtr<SetupItem> NotificationMessages::addMessage() const {
    if (!channel) return nullptr;
    // The count before the change is the position of the appended message. Without a sensor `edit`
    // does nothing, and the lookup at this position then returns null.
    const uint32_t position = count();
    edit(namedStep("Add notification message (%0)"), [&](SetupItem&) { addNotificationMessage(*channel); });
    return messageAt(position);
}

void NotificationMessages::removeMessages(std::vector<uint32_t> positions) const {
    // Drops positions without a message and sorts the rest from last to first, so that a removal
    // doesn't shift the positions still to come.
    if (channel) positions = entriesToRemove(*channel, std::move(positions));
    if (!channel || positions.empty()) return;

    edit(namedStep("Remove logic condition(s) (%0)"), [&](SetupItem& sensor) {
        const RCPtr<SetupGroup> entries = channel->getGroup(TID_GROUP);
        for (const uint32_t position : positions) {
            // Message and entry are removed at the same index, which relies on the repair in
            // `edit`.
            sensor.removeItemAt(TID_GROUP, position);
            entries->remove(position);
        }
        // Closes the gaps in the numbers. After removing 3 and 1 of five messages, the entries
        // numbered 0, 2 and 4 become 0, 1 and 2.
        for (uint32_t position = 0; position < entries->count(); ++position)
            entries->itemAt(position)->changeValueT<uint16_t>(VID_IDNUM, uint16_t(position));
    });
}

void NotificationMessages::repairEntries() const {
    if (!channel || !channel->isValid()) return;
    const quor::UndoHandler* const history = channel->getSetup().getUndoHistory();
    // The repair changes items, so outside an open step it would leave changes that don't belong
    // to any step. A setup without a history is exempt.
    if (history && !history->isMacroOpen()) throw quor::InternalException("Active undo scope expected.");

    const RCPtr<SetupGroup> entries = channel->getGroup(TID_GROUP);
    const uint32_t messageCount = count();
    removeStrayEntries(*entries, messageCount);
    // The loop below compares numbers with indexes, which works only on entries in ascending
    // order.
    entries->sortByNumber(VID_IDNUM, UINT16_MAX);
    for (uint32_t position = 0; position < messageCount; ++position) {
        const RCPtr<SetupItem> entry = entries->itemAt(position);
        // A different number here means that this message has no entry. With three messages and
        // entries 0 and 2, position 1 finds number 2 and inserts a new entry before it, so
        // position 2 then matches.
        if (!entry || entry->getValueTP<uint16_t>(VID_IDNUM) != position)
            entries->insert(position)->insertValueT<uint16_t>(VID_IDNUM, uint16_t(position));
    }
}
