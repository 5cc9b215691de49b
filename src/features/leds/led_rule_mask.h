#pragma once

#include "framework/base/string_list.h"
#include "setup/model/setup_item.h"

// A rule only controls the LEDs in its mask, even if its conditions give colours to others.

/// Returns the LEDs that a condition lights, as bits of its rule's mask.
uint64_t litLeds(SetupItem& condition);
/// Returns the names of the LEDs that a condition lights, but that stay dark because they aren't in the mask.
quor::StringList undrivenLeds(SetupItem& rule);
/// True if a rule lights nothing, as its mask contains none of the LEDs.
bool hasEmptyMask(SetupItem& rule);
/// Returns the names of the LEDs whose colour should come from a channel, but that have no such channel.
quor::StringList ledsWithoutColourChannel(SetupItem& rule);
