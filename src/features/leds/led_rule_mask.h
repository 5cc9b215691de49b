#pragma once

#include "framework/base/string_list.h"
#include "setup/model/setup_item.h"

// A rule drives the LEDs of its mask alone, whatever colours its conditions give to others.

/// The LEDs that a condition lights, as bits of its rule's mask.
uint64_t litLeds(SetupItem& condition);
/// The names of the LEDs that stay dark though a condition lights them.
quor::StringList undrivenLeds(SetupItem& rule);
/// Whether a rule lights nothing, as none of its display's LEDs is in its mask.
bool hasEmptyMask(SetupItem& rule);
/// The names of those whose colour shall come from a channel, though none was chosen.
quor::StringList ledsWithoutColourChannel(SetupItem& rule);
