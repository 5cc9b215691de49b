#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "setup/model/setup_item.h"

// Functions for logic channels and notifications, whose sensors both have a list of entries: conditions or
// messages. All take the channel's item.

/// Returns null if the channel has no sensor or was removed.
quor::RCPtr<SetupGroup> getSensorEntries(const SetupItem& channel);
/// Returns null if there is no such entry.
quor::RCPtr<SetupItem> getSensorEntry(const SetupItem& channel, uint32_t position);
uint32_t countSensorEntries(const SetupItem& channel);
/// Returns the positions that have an entry, from last to first.
std::vector<uint32_t> entriesToRemove(const SetupItem& channel, std::vector<uint32_t> positions);

/// Changes the channel's sensor in one undo step. If `edit` throws, nothing is changed. A sensor that other
/// channels share is copied first. Does nothing if there is no sensor.
void editOwnSensor(SetupItem& channel, const quor::String& stepName,
                   const std::function<void(SetupItem& sensor)>& edit);

/// True if the item belongs to the channel or to one of its companions.
bool isSameChannel(const SetupItem& channel, const SetupItem& other);
