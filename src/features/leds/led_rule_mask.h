#pragma once

#include "framework/base/string_list.h"
#include "setup/model/setup_item.h"

// A rule only controls the LEDs in its mask, even if its conditions give colours to others.

/// Returns the LEDs that a condition lights, as bits of its rule's mask.
uint64_t litLeds(SetupItem& condition);
/// Returns the names of the LEDs that a condition lights although they aren't in the mask.
quor::StringList undrivenLeds(SetupItem& rule);
/// True if the rule's mask contains none of the LEDs.
bool hasEmptyMask(SetupItem& rule);
/// Returns the names of the LEDs whose colour channel is missing.
quor::StringList ledsWithoutColourChannel(SetupItem& rule);
