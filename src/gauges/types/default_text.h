#pragma once

#include "framework/base/string.h"

class SetupItem;

/// Returns what the editor, which has no data, shows for a gauge whose channel gives texts: the longest text
/// that the channel can give, or a general word. If the gauge's input is wrong, the text says so.
quor::String getDefaultStringText(const SetupItem& gauge);
