#pragma once

#include "framework/base/string.h"

class SetupItem;

/// Returns what the editor shows for a gauge whose channel gives texts: the longest text, or a general word.
quor::String getDefaultStringText(const SetupItem& gauge);
