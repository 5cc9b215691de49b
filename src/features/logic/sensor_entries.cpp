/*
 * Finds the entries of a channel's sensor, and wraps changes to them in undo steps. The readers
 * build on `getSensorEntries`, so a missing sensor turns into null or zero further up.
 */
#include "features/logic/sensor_entries.h"

#include <algorithm>

#include "setup/channels/channel_sensors.h"
#include "setup/channels/setup_channel.h"
#include "setup/model/run_as_step.h"
#include "setup/model/setup_group.h"
#include "setup/store/ids.h"

using quor::RCPtr;

RCPtr<SetupGroup> getSensorEntries(const SetupItem& channel) {
    const RCPtr<SetupItem> sensor = channel.isValid() ? channel.getReference(RID_SENSOR) : nullptr;
    return sensor ? sensor->getGroup(TID_GROUP) : nullptr;
}

RCPtr<SetupItem> getSensorEntry(const SetupItem& channel, uint32_t position) {
    const RCPtr<SetupGroup> entries = getSensorEntries(channel);
    return entries ? entries->itemAt(position) : nullptr;
}

uint32_t countSensorEntries(const SetupItem& channel) {
    const RCPtr<SetupGroup> entries = getSensorEntries(channel);
    return entries ? entries->count() : 0;
}

std::vector<uint32_t> entriesToRemove(const SetupItem& channel, std::vector<uint32_t> positions) {
    std::erase_if(positions,
                  [end = countSensorEntries(channel)](uint32_t position) { return position >= end; });
    // Sorting brings duplicates together, which `unique` needs. With five entries, 1, 7, 3, 3
    // becomes 3, 1.
    std::ranges::sort(positions, std::greater());
    positions.erase(std::ranges::unique(positions).begin(), positions.end());
    return positions;
}

void editOwnSensor(SetupItem& channel, const quor::String& stepName,
                   const std::function<void(SetupItem&)>& edit) {
    if (!getSensorEntries(channel)) return;
    // The sensor is unshared inside the step, so undoing the step also undoes the copy.
    runAsStep(channel.getSetup(), stepName, [&] { edit(*unshareSensor(channel)); });
}

bool isSameChannel(const SetupItem& channel, const SetupItem& other) {
    if (&channel == &other) return true;
    // Companions have items of their own, so the item is traced to its setup channel, whose
    // primary item is compared.
    SetupChannel* const member = other.getChannel();
    const SetupChannel* const primary = member ? member->setupChannel() : nullptr;
    return primary && primary->item() == &channel;
}
