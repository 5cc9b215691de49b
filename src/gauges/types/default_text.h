#pragma once

#include "framework/base/string.h"

class SetupItem;

/// What a gauge shows in the editor for a channel that gives texts, since there are no data: the longest text
/// that the channel can give, or a word for it. Tells too what is wrong with the gauge's input.
quor::String getDefaultStringText(const SetupItem& gauge);
