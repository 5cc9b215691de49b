#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "setup/model/setup_item.h"

// What logic channels and notifications have in common: a sensor with a list of entries, which are conditions
// or messages. All take the channel's item.

/// Null for a channel without a sensor, and for one that was removed.
quor::RCPtr<SetupGroup> getSensorEntries(const SetupItem& channel);
/// Null past the end.
quor::RCPtr<SetupItem> getSensorEntry(const SetupItem& channel, uint32_t position);
uint32_t countSensorEntries(const SetupItem& channel);
/// Those positions that the channel has an entry at, each once and the last one first: in the order in which
/// they can be removed.
std::vector<uint32_t> entriesToRemove(const SetupItem& channel, std::vector<uint32_t> positions);

/// Changes the channel's sensor in one undo step, all or nothing. One that others use too is copied first, in
/// the same step. Nothing happens without a sensor.
void editOwnSensor(SetupItem& channel, const quor::String& stepName,
                   const std::function<void(SetupItem& sensor)>& edit);

/// Whether an item is the channel's own, or that of one of its companions.
bool isSameChannel(const SetupItem& channel, const SetupItem& other);
